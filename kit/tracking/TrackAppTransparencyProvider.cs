/*
 * Settles the time of the first start once, in the constructor, and keeps it in the preferences
 * for later runs. The logging methods are empty and virtual, so a derived class can fill them in.
 */
namespace Corvane.Tracking;

/// <summary>
/// Speaks to the system's advertising framework. A desktop has none, so it only notes the first start.
/// </summary>
public class TrackAppTransparencyProvider
{
    public const string AuthorizationStatus = "notDetermined";
    const string firstStartKey = "Corvane_CVK_Services_Track_install_app_load_timestamp_seconds";

    public TrackAppTransparencyProvider(PreferencesBase prefs, bool initializeForServer)
    {
        // The single & evaluates both checks even when the first fails. On a failed check the
        // timestamp stays 0 and nothing is stored.
        if (!(Given.All((prefs, "prefs")) & Preconditions.False(initializeForServer, "initializeForServer"))) return;
        try
        {
            // The current time is the default for a missing key, so it is written back below; a
            // stored time is kept and the constructor returns without saving.
            FirstColdStartInstallTimestampInSecondsSinceEpoch =
                prefs.GetLong(firstStartKey, TimeUtil.DeviceTimestamp());
            if (prefs.HasKey(firstStartKey)) return;
            prefs.SetLong(firstStartKey, FirstColdStartInstallTimestampInSecondsSinceEpoch);
            prefs.Save();
        }
        catch (Exception e)
        {
            Log<TrackAppTransparencyProvider>.Error(e, "InitializeAppTransparency() failed");
        }
    }

    public long FirstColdStartInstallTimestampInSecondsSinceEpoch { get; }

    public virtual void LogConversionValue(TrackServiceBase trackService, int value) { }
    public virtual void LogIosAppTrackingTransparencyConsent(TrackServiceBase trackService, string attAuthStatus,
        string attSurface) { }
    public virtual void LogIosAppTrackingTransparencyConsent(TrackServiceBase trackService, string attSurface) { }
    public virtual void LogIosAdNetworkAttributionRegistration(TrackServiceBase trackService) { }
    public virtual void LogWindowsAdTracking(TrackServiceBase trackService) { }
}
