/*
 * Keeps two lists of what is begun and not yet ended, recorded events and code flows, each under a
 * numeric id that the caller gets back and must hand in to end it. Ending one takes it off its
 * list, adds it to the shared tables and raises a hook. A heartbeat sweeps out whatever has been
 * open too long. Recorded events run on a clock that stops while the application is paused, code
 * flows on one that goes on. Calls of the log service are measured the same way, through its two
 * events, until disposal.
 */
using System.Runtime.CompilerServices;
using Corvane.RemoteLog;
using Guard = Corvane.Analytics.Operation<Corvane.Analytics.AnalyticsTelemetry>;

namespace Corvane.Analytics;

public readonly record struct RecordedEventId(uint Id)
{
    /// <summary>
    /// Zero is also what a default id holds, so an id that was never filled in ends nothing.
    /// </summary>
    public const uint InvalidId = 0, FirstValidId = 1;
}

public readonly record struct CodeFlowId(uint Id)
{
    public const uint InvalidId = 0, FirstValidId = 1;
}

/// <summary>
/// Measures how long things take (recorded events) and how they end (code flows), and reports both in sums. What is
/// begun and never ended is given up after a while.
/// </summary>
public sealed class AnalyticsTelemetry : IDisposable
{
    readonly SharedState shared;
    readonly AnalyticsHooks hooks;
    readonly TelemetryTables tables;
    /// <summary>
    /// Entries stand in the order they were begun, so the oldest is in front. The sweep relies on
    /// this and looks no further than the first entry that is still young enough.
    /// </summary>
    readonly OrderedDictionary<RecordedEventId, Begun> begunRecordedEvents = [];
    readonly OrderedDictionary<CodeFlowId, Begun> begunCodeFlows = [];
    uint lastEventId;
    uint lastCodeFlowId;
    TimeSpan lastHeartBeat;
    /// <summary>
    /// Set only between a pause and the resume after it. While it is set, ForegroundTime is
    /// computed from it and stands still.
    /// </summary>
    TimeSpan? pausedAt;
    TimeSpan timeInBackground;
    bool disposed;

    public AnalyticsTelemetry(SharedState sharedState, AnalyticsHooks hooks)
    {
        shared = sharedState;
        this.hooks = hooks;
        tables = new(shared);
        if (!Settings.LogServiceAnalyticsRequired || shared.LogServiceFacade is not { } log) return;
        log.BeginLog += BeginLog;
        log.BeginLogBatch += BeginLog;
    }

    /// <summary>A clock that never runs backwards.</summary>
    public Func<TimeSpan> ElapsedTimeFunction { get; set; } = () => TimeSpan.FromSeconds(Engine.RealTime);

    /// <summary>Goes with the measurements of the log service's calls.</summary>
    public string? LogServiceUserData { get; set; }

    /// <summary>
    /// Unlike IsRunning, this goes through no precondition, so it suits callers for whom a stopped
    /// telemetry is a normal case.
    /// </summary>
    public bool IsActive => !disposed && shared.HasStarted;

    AnalyticsSettings Settings => shared.Settings;

    /// <summary>The clock of recorded events, which stands still during a pause.</summary>
    TimeSpan ForegroundTime => (pausedAt ?? ElapsedTimeFunction()) - timeInBackground;

    public bool BeginRecordedEvent(string eventName, out RecordedEventId eventId) =>
        BeginRecordedEvent(eventName, null, out eventId);

    public bool BeginRecordedEvent(string eventName, string? eventUserData, out RecordedEventId eventId)
    {
        // The single & runs every check even after one has failed, so one call can bring up
        // several problems.
        var isSound = IsRunning()
            & Preconditions.NotNullOrEmpty(eventName, "EventName can't be null or empty.")
            & tables.HasRoomForEvent(begunRecordedEvents.Count);
        var isBegun = isSound && Guard.Try(nameof(BeginRecordedEvent), () =>
            begunRecordedEvents[new(Next(ref lastEventId))] = new(KeyOf(eventName, eventUserData), ForegroundTime));
        eventId = new(isBegun ? lastEventId : RecordedEventId.InvalidId);
        return isBegun;
    }

    /// <summary>
    /// The event leaves the list before it is recorded, so a second end with the same id fails, and
    /// so does an end after the sweep has given it up. Begun at 10 s, paused at 20 s, resumed at 50
    /// s and ended at 55 s, it lasts 55 - 30 - 10 = 15 s.
    /// </summary>
    public bool EndRecordedEvent(RecordedEventId eventId)
    {
        if (!IsRunning()) return false;
        var isOpen = begunRecordedEvents.Remove(eventId, out var begun);
        return Preconditions.True(isOpen, "Analytics Telemetry: EndRecordedEvent('unknown')")
            && Guard.Try(nameof(EndRecordedEvent), () =>
                Record(begun.Key, begun.Key.Detail, ForegroundTime - begun.Time));
    }

    /// <summary>False also for one that has been given up.</summary>
    internal bool IsOpen(RecordedEventId eventId) => begunRecordedEvents.ContainsKey(eventId);

    /// <summary>For what the caller has measured itself.</summary>
    public bool OnRecordedEvent(string eventName, TimeSpan eventDuration) =>
        OnRecordedEvent(eventName, null, eventDuration);

    /// <summary>
    /// Needs no id and never enters the list. The hook gets the user data as given, null included,
    /// whereas an event ended by id reports null as an empty text, taken from its key.
    /// </summary>
    public bool OnRecordedEvent(string eventName, string? eventUserData, TimeSpan eventDuration) =>
        IsRunning() && Guard.Try(nameof(OnRecordedEvent), () =>
            Record(KeyOf(eventName, eventUserData), eventUserData, eventDuration));

    public bool BeginCodeFlow(string codeFlowName, string? codeFlowUserData, out CodeFlowId codeFlowId)
    {
        var isSound = IsRunning()
            & Preconditions.NotNullOrEmpty(codeFlowName, "CodeFlowName can't be null or empty.")
            & tables.HasRoomForFlow(begunCodeFlows.Count);
        var key = KeyOf(codeFlowName, codeFlowUserData);
        // Flows take the plain clock, so time in the background counts towards being missing.
        var isBegun = isSound && Guard.Try(nameof(BeginCodeFlow), () =>
            begunCodeFlows[new(Next(ref lastCodeFlowId))] = new(key, ElapsedTimeFunction()));
        codeFlowId = new(isBegun ? lastCodeFlowId : CodeFlowId.InvalidId);
        return isBegun;
    }

    public bool EndCodeFlowWithSuccess(CodeFlowId codeFlowId, string? codeFlowSuccess) =>
        EndCodeFlow(codeFlowId, CodeFlowState.Success, codeFlowSuccess);

    /// <summary>
    /// An empty error is turned down before the flow is touched. It stays open, and can still be
    /// ended or will be swept up as missing.
    /// </summary>
    public bool EndCodeFlowWithFailure(CodeFlowId codeFlowId, string? codeFlowError) =>
        Preconditions.NotNullOrEmpty(codeFlowError, "CodeFlowError can't be null or empty.")
        && EndCodeFlow(codeFlowId, CodeFlowState.Failure, codeFlowError);

    public void Dispose()
    {
        // Comes first, so that a log call still under way finds IsActive false when it ends and
        // records nothing more.
        disposed = true;
        if (shared.LogServiceFacade is not { } log) return;
        log.ClearTelemetryEvents();
        log.BeginLog -= BeginLog;
        log.BeginLogBatch -= BeginLog;
    }

    internal void BeginProcessing() => Guard.Try(nameof(BeginProcessing), tables.Restart);

    internal void OnAppPaused() => Guard.Try(nameof(OnAppPaused), () => pausedAt = ElapsedTimeFunction());

    internal void OnAppResumed() => Guard.Try(nameof(OnAppResumed), () =>
    {
        // A resume without a pause before it, such as the first one, adds nothing.
        if (pausedAt is { } pause) timeInBackground += ElapsedTimeFunction() - pause;
        pausedAt = null;
    });

    internal void OnHeartBeat()
    {
        try
        {
            var now = ElapsedTimeFunction();
            if (now - lastHeartBeat < Settings.TelemetryHeartBeatPeriod) return;
            // Set before the sweep, so a sweep that throws is tried again only after a whole
            // period.
            lastHeartBeat = now;
            GiveUpOverdue(now);
        }
        catch (Exception e)
        {
            Guard.Fail(nameof(OnHeartBeat), e);
        }
    }

    /// <summary>
    /// Events are measured against the foreground clock and flows against the plain one, matching
    /// the times stored at their beginning. With the usual five minutes, an event begun at 10 s of
    /// foreground time goes at the first sweep from 310 s on. It leaves no sample, only a hook,
    /// while a missing flow is counted as an outcome too.
    /// </summary>
    void GiveUpOverdue(TimeSpan now)
    {
        foreach (var key in TakeBegunUntil(begunRecordedEvents, ForegroundTime - Settings.DiscardRecordedEventTimeSpan))
            hooks.RaiseDiscardedRecordedEvent(key.Phase, key.UserData, key.Name, key.Detail);

        var missing = TakeBegunUntil(begunCodeFlows, now - Settings.MissingCodeFlowTimeSpan);
        for (var i = 0; i < missing.Length; i++)
        {
            var key = missing[i];
            // Only the last one may send, so that all missing flows of this sweep are counted
            // before a report goes out.
            tables.CountOutcome(key, CodeFlowState.Missing, null, maySend: i == missing.Length - 1);
            hooks.RaiseMissingCodeFlow(key.Phase, key.UserData, key.Name, key.Detail);
        }
    }

    /// <summary>
    /// Takes everything off the list before the caller raises a hook, so handlers may begin or end
    /// measurements without disturbing the loop. The limit itself counts as overdue.
    /// </summary>
    static TelemetryKey[] TakeBegunUntil<TId>(OrderedDictionary<TId, Begun> open, TimeSpan time) where TId : notnull
    {
        TelemetryKey[] taken = [];
        for (; open.Count > 0 && open.GetAt(0).Value.Time <= time; open.RemoveAt(0))
            taken = [.. taken, open.GetAt(0).Value.Key];
        return taken;
    }

    void Record(TelemetryKey key, string? eventUserData, TimeSpan duration)
    {
        tables.AddSample(key, duration.TotalMilliseconds);
        hooks.RaiseRecordedEvent(key.Phase, key.UserData, key.Name, eventUserData, duration);
    }

    /// <summary>
    /// The compiler fills in the name of the public method as the operation. An unknown id just
    /// gives false, without a failed precondition, since a slow flow may already have been counted
    /// as missing.
    /// </summary>
    bool EndCodeFlow(CodeFlowId id, CodeFlowState state, string? info, [CallerMemberName] string operation = "")
    {
        var isRunning =
            Guard.IsAlive(disposed, nameof(EndCodeFlow)) & Preconditions.True(shared.CheckStarted(operation));
        if (!isRunning || !begunCodeFlows.Remove(id, out var begun)) return false;
        var key = begun.Key;
        return Guard.Try(operation, () =>
        {
            tables.CountOutcome(key, state, info, maySend: true);
            hooks.RaiseCodeFlow(key.Phase, key.UserData, key.Name, key.Detail, state, info);
        });
    }

    /// <summary>
    /// The task that the wrapper returns is dropped. The measurement finishes by itself when the
    /// log task ends.
    /// </summary>
    void BeginLog<T>(object? sender, LogEventArgs<T> call) where T : Result =>
        new AnalyticsTelemetryWrapper(this, LogServiceUserData) { Around = LogServiceAppender.Overlook }
            .WrapWithTelemetry(call.MethodName, call.LogTask);

    bool IsRunning([CallerMemberName] string operation = "") =>
        Guard.IsAlive(disposed, operation) & Preconditions.True(shared.CheckStarted(operation));

    /// <summary>
    /// Phase and user data are those of the beginning, so what ends in another phase still counts
    /// where it began.
    /// </summary>
    TelemetryKey KeyOf(string name, string? detail) =>
        new(shared.CurrentGamePhase, shared.CurrentUserData, name, detail ?? "");

    /// <summary>
    /// After 4294967295 comes 1, which skips the invalid 0.
    /// </summary>
    static uint Next(ref uint last) => last = last == uint.MaxValue ? 1 : last + 1;

    /// <summary>
    /// Time is foreground time for recorded events and plain elapsed time for code flows. The two
    /// must not be compared.
    /// </summary>
    readonly record struct Begun(TelemetryKey Key, TimeSpan Time);
}
