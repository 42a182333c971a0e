using System.Runtime.CompilerServices;
using Corvane.Analytics;

namespace Corvane.CvTrack;

/// <summary>
/// Follows the life of the application: keeps the app load id current, and reports visits and the install.
/// </summary>
public sealed class CvTrackCore(CvTrackSharedState sharedState, CvTrackVisit visit, CvTrackInstall install)
    : IDisposable
{
    const string PREFS_INSTALL_KEY = "Corvane_CVK_20_Services_Track_Install";

    bool isGameActive;
    bool disposed;

    public bool OnAppStarted()
    {
        sharedState.HasStarted = true;
        if (IsUsable("InitializeAppLoadId"))
            sharedState.TrackService.InitializeAppLoadId("CvTrackCore.OnAppStarted", analyticsTriggered: true);
        TriggerVisit();
        return true;
    }

    public bool OnAppShutdown()
    {
        RefreshAppLoadId();
        sharedState.HasStarted = false;
        return true;
    }

    public bool OnAppPaused() => RefreshAppLoadId();

    public bool OnAppResumed()
    {
        RefreshAppLoadId();
        TriggerVisit();
        return true;
    }

    public bool OnStartInteractive(string? userData = null)
    {
        isGameActive = true;
        return RefreshAppLoadId();
    }

    public bool OnStopInteractive()
    {
        isGameActive = false;
        return RefreshAppLoadId();
    }

    public bool OnCrash(string? crashInfo) => RefreshAppLoadId();

    public bool OnAppLocaleUpdate(string? localeType, string? locale) =>
        new CvTrackLocale(sharedState)
            .LogEvent(new CvTrackGameLocaleEvent { LocaleType = localeType, Locale = locale });

    /// <summary>The install is reported once for each network and kind of device.</summary>
    public bool OnUserAuthenticated()
    {
        if (sharedState.ServiceClient.Session?.Snid.ToName() is not { } network) return true;
        var clientId = (long)DeviceInfo.Instance.GetClientId();
        var key = $"{PREFS_INSTALL_KEY}_{network}_{ConvertInvariant.ToString(clientId)}";
        if (sharedState.Preferences.GetString(key) != "") return true;
        if (install.LogEvent(new() { ClientId = clientId, Channel = network }))
            sharedState.Preferences.SetString(key, "1");
        return true;
    }

    public void Dispose() => disposed = true;

    void TriggerVisit()
    {
        if (sharedState.ServiceClient.Session is { } session)
            visit.LogEvent(new() { Active = isGameActive, SNUId = session.Snid.ToName() });
    }

    /// <summary>The moment counts as taken, also when the id stays as it is.</summary>
    bool RefreshAppLoadId([CallerMemberName] string moment = "")
    {
        if (IsUsable(nameof(RefreshAppLoadId)))
            sharedState.TrackService.RefreshAppLoadId("CvTrackCore." + moment, analyticsTriggered: true);
        return true;
    }

    bool IsUsable(string operation) =>
        Operation<CvTrackCore>.IsAlive(disposed, operation)
        & Preconditions.True(sharedState.HasStarted, "mSharedState.HasStarted");
}
