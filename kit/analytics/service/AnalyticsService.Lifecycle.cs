/*
 * Moves the service from start through pauses and resumes to shutdown, and keeps the session in
 * step. Start opens a session, or leaves that to the first resume when the application begins in
 * the background. pausedAt decides much of what follows: a pause sets it, a resume clears it, and
 * while it is set no visit is logged and no heartbeat extends the session. FollowTime runs with
 * each heartbeat and turns a long silence into a pause and a resume. Most bodies run inside Try,
 * which adds such a heartbeat at the end.
 */
using System.Runtime.CompilerServices;
using Corvane.Tracking;

namespace Corvane.Analytics;

// Starts, pauses and ends, and the time in between in which the player can act.
public sealed partial class AnalyticsService
{
    /// <summary>
    /// Start of the present stretch in the foreground: the last start or resume. A pause counts the
    /// seconds since then.
    /// </summary>
    DateTime subSessionStart;
    DateTime lastVisit;
    DateTime? lastBeat;

    /// <summary>Since when the application is in the background, if it is.</summary>
    DateTime? pausedAt;
    bool hasJustResumed;
    bool hasBeenInteractive;
    bool isInteractive;

    /// <summary>Now, or the last moment before the pause: no session goes on in the background.</summary>
    DateTime Reached => pausedAt ?? shared.UtcNow;

    /// <summary>
    /// The single &amp; binds tighter than &amp;&amp;, so both checks run and report. Run would
    /// refuse here, as it wants a started service.
    /// </summary>
    public bool OnAppStarted() =>
        IsAlive() & Preconditions.False(shared.HasStarted, "OnAppStarted() has been called twice.")
        && Operation<AnalyticsService>.Try(nameof(OnAppStarted), Start);

    public bool OnAppShutdown() => Run(true, () =>
    {
        InternalHeartBeat();
        session.End(Reached, isNormalClose: true);
        // The end has been reported, so the stored copy must go, or the next start would go on
        // with this session or report it again. HasStarted is cleared within the body to keep Try
        // from adding a heartbeat, which would store the end anew.
        session.ForgetEnd();
        RefreshAppLoadId();
        shared.HasStarted = false;
        shared.SessionId = null;
        hooks.RaiseAppShutdown();
    });

    public bool OnAppPaused() => OnAppPaused(shared.UtcNow);

    bool OnAppPaused(DateTime now) =>
        IsAlive() && shared.HasStarted && pausedAt is null && Try("InternalOnAppPaused", () =>
        {
            loading.Pause(now);
            telemetry.OnAppPaused();
            // Set before the heartbeat that Try adds, which could otherwise move the stored end
            // past the pause.
            pausedAt = now;
            hasJustResumed = false;
            session.RecordEnd(now);
            shared.Count("session", (int)Stamps.Seconds(subSessionStart, now), new("backgrounded", "background"));
            RefreshAppLoadId();
            hooks.RaiseAppPaused();
            shared.TrackService.SendImmediately();
        });

    public bool OnAppResumed()
    {
        if (!IsAlive() || !shared.HasStarted || pausedAt is not { } pause) return false;
        return Try("InternalOnAppResumed", () =>
        {
            var now = subSessionStart = shared.UtcNow;
            // No session yet means a start in the background. Moving pause to now makes the time
            // away 0 seconds, so that a positive limit does not close the new session below.
            if (shared.SessionId is null)
            {
                if (hasBeenInteractive) session.Active = now;
                BeginSession(now);
                pause = now;
            }
            shared.Count("session", (int)Stamps.Seconds(pause, now), new("foregrounded", "warm_start"));
            loading.Resume(now);
            telemetry.OnAppResumed();
            // With a limit of 30 minutes, a pause at 10:00 and a resume at 10:30 end the session
            // as of 10:00 and begin a warm one; at 10:29 it goes on.
            if (pause + Settings.NewSessionAfterInactivityTimeSpan <= now)
            {
                session.End(pause, isNormalClose: false);
                session.Begin(now, isColdStart: false);
            }
            session.RecordEnd(now);
            // LogVisit returns while pausedAt is set, so it is cleared first. lastBeat moves too,
            // or the next heartbeat could take the time away for another silence.
            pausedAt = null;
            lastBeat = now;
            hasJustResumed = true;
            LogVisit();
            hooks.RaiseAppResumed();
            RefreshAppLoadId();
        });
    }

    void FollowTime()
    {
        var now = shared.UtcNow;
        var before = lastBeat ?? now;
        // Moved on before the pause and resume below, since both end in a heartbeat that comes
        // back here and would find the same gap again.
        lastBeat = now;
        if (pausedAt is not null) return;
        // A computer that goes to sleep tells nobody.
        if (now - before >= Settings.NewSessionAfterInactivityTimeSpan)
        {
            OnAppPaused(before);
            OnAppResumed();
        }
        session.KeepEndFresh(now);
    }

    /// <summary>The player can act. After a resume that may be told again.</summary>
    public bool OnStartInteractive(string? userData = null) => Run(!isInteractive || hasJustResumed, () =>
    {
        SetUserData(userData);
        loading.Finish(userData);
        if (!hasBeenInteractive) session.Active = Reached;
        hasBeenInteractive = isInteractive = true;
        hasJustResumed = false;
        LogVisit();
        hooks.RaiseStartInteractive(shared.CurrentUserData);
        RefreshAppLoadId();
    });

    public bool OnStopInteractive()
    {
        const string tooEarly = "OnStopInteractive() has been called, but OnStartInteractive() was not called.";
        return Run(Preconditions.True(isInteractive, tooEarly), () =>
        {
            loading.BeginTransition();
            isInteractive = hasJustResumed = false;
            hooks.RaiseStopInteractive();
            RefreshAppLoadId();
        });
    }

    public bool OnRenewSession(bool isOffline)
    {
        const string tooEarly = "OnRenewSession() has been called without calling OnUserAuthenticated() first.";
        return Run(Preconditions.NotNullStruct(authenticatedSnid, tooEarly), () =>
        {
            var now = Reached;
            session.End(now, isNormalClose: true);
            // The old session is reported with the old status, so the flag changes between the
            // two. Begin leaves Active alone, hence the new value after it.
            shared.IsOffline = isOffline;
            session.Begin(now, isColdStart: false);
            session.Active = now;
            session.RecordEnd(now);
            hooks.RaiseRenewSession(isOffline);
            RefreshAppLoadId();
        });
    }

    /// <summary>Also before the start.</summary>
    public bool OnCrash(string? crashInfo) => IsAlive() && Try(nameof(OnCrash), () =>
    {
        var info = string.IsNullOrEmpty(crashInfo) ? "None" : crashInfo;
        var seconds = session.Start == Stamps.ZeroUtcValue ? 0 : Stamps.Seconds(session.Start, shared.UtcNow);
        LogCrash(info, seconds);
        // Before the start, what is stored belongs to the run before.
        if (shared.HasStarted)
        {
            session.RecordEnd(Reached);
            RefreshAppLoadId();
        }
        hooks.RaiseCrash(info);
    });

    void LogCrash(string info, double seconds)
    {
        // The log service takes the crash when there is one; otherwise it becomes a count whose
        // value is the whole seconds, 12.9 giving 12.
        if (shared.LogServiceFacade is { } log)
        {
            var crash = shared.FillBuilder(new Adapters.LogCrashBuilder { Category = "crash", CrashInfo = info });
            crash.SessionDuration = seconds;
            log.LogCrash(crash);
            return;
        }
        shared.TrackService.LogCount("crash", (int)seconds, new("error", Variety: Settings.AppVersion), info)
            .Watch("LogCount", "crash");
    }

    void Start()
    {
        shared.HasStarted = true;
        hasJustResumed = false;
        var now = subSessionStart = shared.UtcNow;
        // Here 0 means that nothing is stored yet; later starts keep the first time, which
        // LogInstall reads.
        if (shared.Preferences.GetInt(InstallTimeKey) == 0) shared.Preferences.SetInt(InstallTimeKey, Stamps.Of(now));
        if (Settings.StartsInBackground) pausedAt = now;
        else BeginSession(now);
        loading.BeginColdBoot(now);
        telemetry.BeginProcessing();
        frameTimes.Restart();
        hooks.RaiseAppStarted();
        shared.TrackService.InitializeAppLoadId(nameof(OnAppStarted), analyticsTriggered: true);
    }

    void BeginSession(DateTime now)
    {
        // Looking for a stored session removes it from the preferences, so RecordEnd below writes
        // the running one back in both cases. Package versions are looked at when a new session
        // begins.
        if (!session.TryTakeOver(now))
        {
            session.Begin(now, isColdStart: true);
            TrackPackageVersions();
        }
        session.RecordEnd(now);
    }

    /// <summary>Once for each version of the application.</summary>
    void TrackPackageVersions()
    {
        var key = shared.PrefsKey("package_tracking_app_version");
        if (shared.Preferences.GetString(key) == Settings.AppVersion) return;
        try
        {
            foreach (var package in KitPackage.All)
                shared.Count("package_version", 1,
                    new(package.Name, package.Version, TrackHeartbeat.KitLanguage, "cvk"));
        }
        catch (Exception e)
        {
            Log<AnalyticsService>.Error(e, "Exception while tracking package version");
        }
        shared.Count("package_version", 1, new("vaelo_3d", Engine.Version, Family: "3p_sdk"));
        shared.Preferences.SetString(key, Settings.AppVersion);
    }

    void LogVisit()
    {
        var now = shared.UtcNow;
        if (pausedAt is not null || !Stamps.IsOver(lastVisit, Settings.BetweenVisitLogTimeSpan, now)) return;
        // The player can often act a moment before this service is told of the sign-in.
        var network = authenticatedSnid ?? (serviceClient.HasUserAuth ? serviceClient.Session?.Snid : null);
        var channel = network?.ToName() ?? "";
        shared.TrackService.LogVisit(hasBeenInteractive, channel: channel).Watch("LogVisit", channel);
        lastVisit = now;
    }

    void RefreshAppLoadId([CallerMemberName] string action = "") =>
        shared.TrackService.RefreshAppLoadId(action, analyticsTriggered: true);
}
