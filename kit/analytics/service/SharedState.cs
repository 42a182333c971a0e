/*
 * Gives the analytics classes one view of the settings, tracking, clock and session, and copies
 * the common facts into log builders. LoadTimer and TelemetryTables have their builders filled
 * here, and TelemetryTables also sends its counters through Count, which passes the task on to
 * Watch. The session members start with their defaults and can be set only inside the assembly.
 */
using Corvane.Tracking;

namespace Corvane.Analytics;

/// <summary>What the service and the telemetry both work with.</summary>
public sealed class SharedState(AnalyticsSettings settings, TrackServiceBase trackService, PreferencesBase preferences)
{
    public AnalyticsSettings Settings => settings;
    public TrackServiceBase TrackService => trackService;
    public PreferencesBase Preferences => preferences;
    public Adapters.LogServiceBase? LogServiceFacade => settings.LogServiceFacade;

    /// <summary>When off, a call before the start is refused in silence.</summary>
    public bool EnableLoggerError { get; set; } = true;
    /// <summary>
    /// UtcNow calls this function at every read, so a replaced clock takes effect at once.
    /// </summary>
    public Func<DateTime> UtcNowFunction { get; set; } = TimeUtil.DeviceDateTime;
    public DateTime UtcNow => UtcNowFunction();

    public bool HasStarted { get; internal set; }
    public bool IsOffline { get; internal set; }
    public string? SessionId { get; internal set; }
    public GamePhase CurrentGamePhase { get; internal set; }

    /// <summary>The game's own words for the screen or mode.</summary>
    public string CurrentUserData { get; internal set; } = "";

    /// <summary>
    /// The cached device facts are read once per instance, unlike the current memory, which
    /// FillBuilder reads anew each time.
    /// </summary>
    internal string CachedDeviceModel { get; } = DeviceInfo.Instance.DeviceModel;
    internal ClientId CachedClientId { get; } = DeviceInfo.Instance.ClientId;
    internal double CachedDeviceMemoryMB { get; } = DeviceInfo.Instance.DeviceMemoryMB;
    internal string CachedCarrierName { get; } = DeviceInfo.Instance.CarrierName;

    public static string GetCurrentGamePhase(GamePhase phase, string? userData) =>
        Join(phase.ToString(), '-', userData);

    /// <summary>
    /// Leaves out the joint when nothing follows: "A" with null stays "A", while "A", '-' and "b"
    /// give "A-b".
    /// </summary>
    internal static string Join(string text, char joint, string? addition) =>
        string.IsNullOrEmpty(addition) ? text : text + joint + addition;

    /// <summary>
    /// Does not throw, so a caller has to stop by itself when it gets false.
    /// </summary>
    internal bool CheckStarted(string methodName)
    {
        if (!HasStarted && EnableLoggerError)
            Log<SharedState>.Error("{0}() has been called before OnAppStarted().", methodName);
        return HasStarted;
    }

    internal T FillBuilder<T>(T builder) where T : Adapters.LogBuilderBase =>
        FillBuilder(builder, CurrentGamePhase, CurrentUserData);

    /// <summary>
    /// Writes into the caller's builder and returns that same object. Whatever the caller put into
    /// these fields before is overwritten, so changes to them belong after this call.
    /// </summary>
    internal T FillBuilder<T>(T builder, GamePhase phase, string userData) where T : Adapters.LogBuilderBase
    {
        builder.GamePhase = GetCurrentGamePhase(phase, userData);
        builder.AppVersion = settings.AppVersion;
        builder.MemoryUsageMB = DeviceInfo.Instance.CurrentMemoryMB;
        builder.SessionId = SessionId;
        builder.DeviceModel = CachedDeviceModel;
        builder.ClientId = CachedClientId;
        builder.DeviceMemoryMB = CachedDeviceMemoryMB;
        builder.CarrierName = CachedCarrierName;
        return builder;
    }

    /// <summary>A counter of the running session.</summary>
    internal void Count(string counter, long value, Taxonomy taxonomy, Action? onSuccess = null) =>
        trackService.LogCount(counter, value, taxonomy, SessionId).Watch("LogCount", counter, onSuccess);

    /// <summary>
    /// The app id keeps the values of different apps apart. With another format, values stored
    /// under the old keys would no longer be found.
    /// </summary>
    internal string PrefsKey(string subKey) => $"Corvane_Metrics_Analytics_{subKey}_{settings.AppId}";
}

static class TrackCalls
{
    /// <summary>Only a fault is logged: the tracking tells itself of what it gives up.</summary>
    public static void Watch(this Task<Result> call, string actionName, string parameter = "",
        Action? onSuccess = null) =>
        call.Callback(ended =>
        {
            // A cancelled task, or one whose Result is not successful, passes both branches:
            // nothing is logged and onSuccess does not run. Result is read only after successful
            // completion, as it would throw otherwise.
            if (ended.IsFaulted)
                Log<AnalyticsService>.Error(ended.Exception, "Task for '{0}:{1}' is faulted", actionName, parameter);
            else if (ended.IsCompletedSuccessfully && ended.Result.IsSuccessful)
                onSuccess?.Invoke();
        });
}
