/*
 * Counts generated calls by type and periodically sends the totals as one call through the
 * tracking service itself. TrackHooks feeds the counts, the scheduler triggers Report, and Report
 * empties the counts and logs a count call under its own app id. Batch flush results steer the
 * scheduler: repeated failures stop it and a success starts it again. The counts are shared
 * between the hook and the report, so both touch them under statsLock.
 */
namespace Corvane.Tracking;

/// <summary>
/// Reports once a minute how many calls of each type there were: on every server, and for one player in a thousand.
/// Falls silent while nothing can be sent, and counts on.
/// </summary>
public sealed class TrackHeartbeat : IDisposable
{
    public const string KitLanguage = "cs";
    public const string HEARTBEAT_APP_ID = "corvane_kit";
    public const int CLIENT_SAMPLE_RATE = 1000;
    public const int SERVER_SAMPLE_RATE = 1;
    public const int BATCH_FLUSH_FAILURE_HEARTBEAT_PAUSE_COUNT = 10;

    readonly BatchedTrackServiceBase trackService;
    readonly TrackHooks trackHooks;
    readonly ServiceClientBase serviceClient;
    readonly Lock statsLock = new();
    /// <summary>
    /// Indexed by the Id of a track API, so those ids must run from 0 to below TrackApis.Count.
    /// </summary>
    readonly int[] counts = new int[TrackApi.TrackApis.Count];
    /// <summary>
    /// Moves on only when a heartbeat is built, so periods skipped by Report leave no gap in the
    /// numbers.
    /// </summary>
    long sequenceId;
    long? coldAppLoadId;
    /// <summary>
    /// Failed normal priority flushes since the last successful one.
    /// </summary>
    int failures;

    public TrackHeartbeat(
        BatchedTrackServiceBase trackService, IHeartBeat heartBeat, TrackHooks trackHooks,
        ServiceClientBase serviceClient, TrackHeartbeatSettings? settings)
    {
        this.trackService = trackService;
        this.trackHooks = trackHooks;
        this.serviceClient = serviceClient;
        Settings = settings ?? TrackHeartbeatSettings.Default;
        // On a refused argument nothing is subscribed and JobScheduler stays null, which Dispose
        // takes as the sign that there is nothing to undo.
        if (!Given.All((trackService, "batchedTrackService"), (heartBeat, "heartBeat"), (trackHooks, "trackHooks"),
            (serviceClient, "servicesCommon"))) return;
        JobScheduler = new PeriodicJobScheduler(heartBeat, new() { Interval = Settings.Interval });
        JobScheduler.OnUpdate += (_, _) => Report();
        // The first report waits one full interval, so that it has a period to cover.
        JobScheduler.Start(initialDelay: Settings.Interval);
        trackHooks.AppLoadIdInitialized += KeepAppLoadId;
        trackHooks.TrackCallsGenerated += Count;
        trackService.OnBatchFlush += HandleBatchFlush;
    }

    public TrackHeartbeatSettings Settings { get; }
    public PeriodicJobSchedulerBase? JobScheduler { get; }
    public int SampleRate => Settings.InitializeForServer ? SERVER_SAMPLE_RATE : CLIENT_SAMPLE_RATE;

    /// <summary>
    /// A rate of 1 takes everybody, with or without a session. At 1000, player 45000 is in and
    /// player 45001 is not; without a player id the answer is no. Asked anew at each report, since
    /// the session can change.
    /// </summary>
    bool IsSampled =>
        SampleRate == 1
            || (serviceClient.Session is { HasPlayerId: true } session && session.PlayerId.Value % SampleRate == 0);

    void KeepAppLoadId(object? sender, AppLoadIdInitializedEventArgs args) => coldAppLoadId = args.AppLoadId;

    void Count(object? sender, TrackCallsGeneratedEventArgs calls)
    {
        lock (statsLock) counts[TrackApi.TrackApiByType(calls.TrackType).Id] += calls.Count;
    }

    /// <summary>
    /// Copies and clears in one lock, so a call counted meanwhile lands in exactly one period. The
    /// lock is released before anything is sent. If the player is not sampled or there is no call
    /// factory, the counts taken are dropped.
    /// </summary>
    void Report()
    {
        int[] taken;
        lock (statsLock)
        {
            taken = [.. counts];
            Array.Clear(counts);
        }
        if (!IsSampled || trackService.GetTrackCallFactory() is not { } calls) return;
        // Variety lists each id with its count: counts of 3, 0 and 5 become "0:3;1:0;2:5". The
        // call's own counter is their sum, 8.
        var taxonomy = new Taxonomy(
            Realm: Settings.InitializeForServer ? "ServerCVKHeartbeatV1.0" : "MobileCVKHeartbeatV1.0",
            Class: serviceClient.Settings.CorvaneAppId,
            Family: StringUtil.ToStringInvariant(sequenceId++),
            Variety: string.Join(';', taken.Select((count, id) => $"{id}:{count}")));
        var appLoadId = coldAppLoadId is { } id ? StringUtil.ToStringInvariant(id) : null;
        var call =
            calls.CreateCountTrack(KitLanguage, taken.Sum(), taxonomy, appLoadId, overrideAppId: HEARTBEAT_APP_ID)!;
        call.Tag |= TrackCallTag.HeartbeatStat;
        trackService.LogBatch([call]).IgnoreErrors();
    }

    /// <summary>
    /// High priority flushes neither add to the failures nor reset them. The tenth normal failure
    /// in a row stops the reports; Count stays subscribed, so the first report after the restart
    /// covers the pause as well.
    /// </summary>
    void HandleBatchFlush(object? sender, OnBatchFlushEventArgs args)
    {
        if (args.IsHighPriority) return;
        if (args.Success)
        {
            failures = 0;
            JobScheduler!.Start();
        }
        else if (Interlocked.Increment(ref failures) >= BATCH_FLUSH_FAILURE_HEARTBEAT_PAUSE_COUNT)
        {
            JobScheduler!.Stop();
        }
    }

    public void Dispose()
    {
        if (JobScheduler is null) return;
        JobScheduler.Dispose();
        trackHooks.AppLoadIdInitialized -= KeepAppLoadId;
        trackHooks.TrackCallsGenerated -= Count;
        trackService.OnBatchFlush -= HandleBatchFlush;
    }
}
