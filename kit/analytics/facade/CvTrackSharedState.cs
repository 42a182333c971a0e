using Corvane.Analytics;
using Corvane.Tracking;

namespace Corvane.CvTrack;

public sealed record CvTrackSettings(string AppId, string AppVersion, bool DisableDataModelTwoTracking = false);

/// <summary>What the core and all modules work with.</summary>
public sealed class CvTrackSharedState(
    CvTrackSettings settings, TrackServiceBase trackService, PreferencesBase preferences, ServiceClientBase client)
{
    public static readonly DateTime ZeroUtcValue = Stamps.ZeroUtcValue;

    public CvTrackSettings Settings => settings;
    public TrackServiceBase TrackService => trackService;
    public PreferencesBase Preferences => preferences;
    public ServiceClientBase ServiceClient => client;

    /// <summary>From the start of the application until its shutdown. Outside of it, modules take no events.</summary>
    public bool HasStarted { get; internal set; }

    public Func<DateTime> UtcNowFunction { get; set; } = TimeUtil.DeviceDateTime;
    public DateTime UtcNow => UtcNowFunction();

    public string GetPrefsKey(string subKey) => $"Corvane_Metrics_CvTrack_{subKey}_{settings.AppId}";

    public static int DateTimeToTimestampUtc(DateTime dateTimeUtc) => Stamps.Of(dateTimeUtc);
}
