/*
 * Sends load times to the kit's log and counts return visits on certain days after the install.
 * The three public methods differ only in the metric that they pass to LogLoadTime, while
 * Initialise starts TrackRetention, once InstallTimeSeconds is set and the player is there.
 */
using Corvane.RemoteLog;

namespace Pictaro.App;

// How long the start has taken, and whether the player has come back.
public sealed partial class SessionManager
{
    const string PREFS_TRACKED_DX = "px_tracked_d";

    public void LogPerformanceMetricFirstClick() => LogLoadTime(new PerformanceMetricFirstClick());
    public void LogPerformanceMetricLobby() => LogLoadTime(new PerformanceMetricLobby());
    public void LogPerformanceMetricComplete() => LogLoadTime(new PerformanceMetricComplete());

    static void LogLoadTime(PerformanceMetricWithLoadTime metric)
    {
        var device = Game.Cvk.DeviceInfoBase;
        metric.SkillLevel = "1";
        metric.LoadTierId = "1";
        metric.LoadDataType = "synchronous";
        metric.SessionId = "12345";
        metric.DeviceModel = device.DeviceModel;
        metric.DeviceMemoryMB = ConvertInvariant.ToString(device.DeviceMemoryMB);
        metric.NetworkCarrier = device.CarrierName;
        // Read at the moment of the call, so a caller has to report a milestone just when it is
        // reached.
        metric.LoadTimeMS = ConvertInvariant.ToString(PXTimers.MilestoneTime());
        // Nobody waits for the report, and a failed one is dropped.
        Game.Cvk.Log.Service.LogPerformance(metric).IgnoreErrors();
    }

    /// <summary>Each of these days counts once, and only if the game is opened on it.</summary>
    void TrackRetention()
    {
        // Whole days, rounded down: 2 days and 23 hours are 255,600 seconds and give 2, which is
        // not counted, while 259,200 give 3. On the day of the install it is 0.
        var days = (TimeUtil.CurrentTimestamp() - InstallTimeSeconds) / TimeSpan.SecondsPerDay;
        var preferences = Game.Cvk.Preferences;
        if (days is not (1 or 3 or 5 or 7 or 30) || preferences.HasKey(PREFS_TRACKED_DX + days)) return;
        // The event goes out before the mark is saved, under a key such as px_tracked_d3, which
        // keeps further starts on that day from counting.
        UAManager.Instance.LogCustomEvent($"d{days}");
        preferences.SetBool(PREFS_TRACKED_DX + days, true);
        preferences.Save();
    }
}
