/*
 * Joins the application's lifecycle to the operations of this class and holds the frame they
 * share. The constructor subscribes to start, update, pause and stop; an update is passed on as a
 * frame time, and an accepted frame time normally gives a heartbeat, which follows the clock and
 * drives the telemetry. Most operations go through Run: the service must be alive and started, the
 * operation's own check must hold, then Try runs the work and a heartbeat under one guard.
 * SharedState carries the session id, game phase and user data between the objects built on it.
 */
using System.Runtime.CompilerServices;
using Guard = Corvane.Analytics.Operation<Corvane.Analytics.AnalyticsService>;

namespace Corvane.Analytics;

/// <summary>
/// Follows the life of the application by itself, and reports what the game tells it. Every operation answers whether
/// it was accepted; none throws.
/// </summary>
public sealed partial class AnalyticsService : IDisposable
{
    readonly SharedState shared;
    readonly AnalyticsHooks hooks;
    readonly AnalyticsSampler sampler;
    readonly AnalyticsTelemetry telemetry;
    readonly ServiceClientBase serviceClient;
    readonly IApplicationLifecycleConsumer lifecycle;
    readonly DeviceInfoBase? deviceInformation;
    readonly AnalyticsSession session;
    readonly LoadTimer loading;
    readonly FrameTimes frameTimes;
    bool disposed;

    public AnalyticsService(SharedState sharedState, AnalyticsHooks hooks, AnalyticsSampler sampler,
        AnalyticsTelemetry telemetry, ServiceClientBase serviceClient, IApplicationLifecycleConsumer lifecycle,
        DeviceInfoBase? deviceInformation = null)
    {
        shared = sharedState;
        this.hooks = hooks;
        this.sampler = sampler;
        this.telemetry = telemetry;
        this.serviceClient = serviceClient;
        this.lifecycle = lifecycle;
        this.deviceInformation = deviceInformation;
        session = new(shared);
        loading = new(shared);
        frameTimes = new(shared);
        // Needs shared, and comes before a sign-in can reach LogInstall, which then finds the
        // install already marked.
        if (Settings.WasAlreadyInstalled) MarkInstalled();
        lifecycle.Started += HandleStarted;
        lifecycle.Updated += HandleUpdated;
        lifecycle.Paused += HandlePaused;
        lifecycle.Stopped += HandleStopped;
    }

    /// <summary>Nothing before the start and after the shutdown.</summary>
    public string? SessionId =>
        Preconditions.False(disposed, "AnalyticsService was already disposed when getting SessionId")
            ? shared.SessionId : null;

    AnalyticsSettings Settings => shared.Settings;
    DeviceInfoBase Device => deviceInformation ?? DeviceInfo.Instance;

    public bool SetGamePhase(GamePhase phase)
    {
        // Neither the phase nor the user data is checked against start or disposal, so both can be
        // set beforehand.
        shared.CurrentGamePhase = phase;
        return true;
    }

    public bool SetUserData(string? userData)
    {
        shared.CurrentUserData = userData ?? "";
        return true;
    }

    /// <summary>Is told with the end of the session.</summary>
    public bool SetOfflineStatus(bool isOffline) => Run(true, () => shared.IsOffline = isOffline);

    /// <summary>
    /// HasStarted is asked first, so a beat before the start is refused without a report. This is
    /// the path that raises the heartbeat hook.
    /// </summary>
    public bool OnHeartBeat() => shared.HasStarted && IsAlive() && InternalHeartBeat(raise: true);

    /// <summary>
    /// The left side of &amp; runs first, so the frame is booked under the new phase, which stays
    /// even if the frame is refused.
    /// </summary>
    public bool DoTrackFrameTime(GamePhase phase, double frameTimeInMs) =>
        SetGamePhase(phase) & DoTrackFrameTime(frameTimeInMs);

    public bool DoTrackFrameTime(GamePhase phase, string? userData, double frameTimeInMs) =>
        SetUserData(userData) & DoTrackFrameTime(phase, frameTimeInMs);

    public bool DoTrackFrameTime(double frameTimeInMs)
    {
        if (!IsRunning()) return false;
        var isSound = Preconditions.True(Settings.MaxFrameTimeStored >= 0, "mSharedState.Settings.MaxFrameTimeStored")
            & Preconditions.True(frameTimeInMs >= 0, "Passed frame time is negative.");
        // A limit of 0 turns frame times off: the call is accepted, but no hook and no heartbeat
        // come from it.
        if (!isSound || Settings.MaxFrameTimeStored == 0) return isSound;
        try
        {
            // Read once, so the sampler, the store and the hook get the same pair.
            var (phase, userData) = (shared.CurrentGamePhase, shared.CurrentUserData);
            if (sampler.ShouldTrackFrameTime(phase, userData)) frameTimes.Add(phase, userData, frameTimeInMs);
            hooks.RaiseTrackFrameTime(phase, userData, frameTimeInMs);
            InternalHeartBeat();
            return true;
        }
        catch (Exception e)
        {
            return Guard.Fail("InternalDoTrackFrameTime", e);
        }
    }

    public void Dispose()
    {
        // Operations that check for disposal are refused from here on. The session is not ended
        // here; that is the work of OnAppShutdown, which has to come before.
        disposed = true;
        lifecycle.Started -= HandleStarted;
        lifecycle.Updated -= HandleUpdated;
        lifecycle.Paused -= HandlePaused;
        lifecycle.Stopped -= HandleStopped;
    }

    void HandleStarted() => OnAppStarted();
    void HandleUpdated(float seconds) => DoTrackFrameTime(seconds * 1000.0);
    /// <summary>
    /// The answers are dropped: a repeated pause, or a resume without one, is refused and changes
    /// nothing.
    /// </summary>
    void HandlePaused(bool paused) => _ = paused ? OnAppPaused() : OnAppResumed();
    void HandleStopped() => OnAppShutdown();

    bool InternalHeartBeat(bool raise = false)
    {
        if (!Preconditions.True(shared.HasStarted, "mSharedState.HasStarted")) return false;
        try
        {
            FollowTime();
            telemetry.OnHeartBeat();
            if (raise) hooks.RaiseHeartBeat();
            return true;
        }
        catch (Exception e)
        {
            return Guard.Fail(nameof(InternalHeartBeat), e);
        }
    }

    bool IsAlive([CallerMemberName] string operation = "") => Guard.IsAlive(disposed, operation);
    bool IsRunning([CallerMemberName] string operation = "") => IsAlive(operation) & shared.CheckStarted(operation);

    /// <summary>The frame of most operations: the usual checks beside its own, its work, and a heartbeat.</summary>
    bool Run(bool ownChecks, Action body, string? failure = null, [CallerMemberName] string operation = "") =>
        IsRunning(operation) && ownChecks && Try(failure ?? operation, body);

    bool Try(string operation, Action body) => Guard.Try(operation, () =>
    {
        body();
        // A shutdown clears HasStarted in its body and so gets no heartbeat. A body that throws
        // gets none either.
        if (shared.HasStarted) InternalHeartBeat();
    });

    static bool IsGiven(string? text, string name, [CallerMemberName] string operation = "") =>
        Preconditions.NotNullOrEmpty(text, "{0}() has been called with an empty or null {1}.", operation, name);
}
