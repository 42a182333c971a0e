namespace Corvane.Tracking;

/// <summary>
/// Reports once a minute how many calls of each type there were: on every server, and for one player in a thousand. Falls
/// silent while nothing can be sent, and counts on.
/// </summary>
public sealed class TrackHeartbeat : IDisposable
{
    public const string KitLanguage = "cs";
    const string heartbeatAppId = "corvane_kit";
    const int clientSampleRate = 1000;
    const int failuresUntilPause = 10;

    readonly BatchedTrackService trackService;
    readonly TrackHooks trackHooks;
    readonly ServiceClientBase serviceClient;
    readonly bool isServer;
    readonly PeriodicJobScheduler scheduler;
    readonly Lock statsLock = new();
    readonly int[] counts = new int[TrackApi.Types.Count];
    long sequenceId;
    long? coldAppLoadId;
    int failures;

    public TrackHeartbeat(BatchedTrackService trackService, IHeartBeat heartBeat, TrackHooks trackHooks, ServiceClientBase serviceClient, TrackSettings settings)
    {
        this.trackService = trackService;
        this.trackHooks = trackHooks;
        this.serviceClient = serviceClient;
        isServer = settings.InitializeForServer;
        scheduler = new(heartBeat, new() { Interval = settings.TrackHeartbeatInterval });
        scheduler.OnUpdate += (_, _) => Report();
        scheduler.Start(initialDelay: settings.TrackHeartbeatInterval);
        trackHooks.AppLoadIdInitialized += KeepAppLoadId;
        trackHooks.TrackCallsGenerated += Count;
        trackService.OnBatchFlush += HandleBatchFlush;
    }

    // One player in a thousand speaks for all.
    bool IsSampled => isServer || (serviceClient.Session is { HasPlayerId: true } session && session.PlayerId.Value % clientSampleRate == 0);

    void KeepAppLoadId(long appLoadId) => coldAppLoadId = appLoadId;

    void Count(string trackType, int count)
    {
        lock (statsLock) counts[TrackApi.GetId(trackType)] += count;
    }

    void Report()
    {
        int[] taken;
        lock (statsLock)
        {
            taken = [.. counts];
            Array.Clear(counts);
        }
        if (!IsSampled) return;
        var taxonomy = new Taxonomy(isServer ? "ServerCVKHeartbeatV1.0" : "MobileCVKHeartbeatV1.0", null, serviceClient.Settings.CorvaneAppId,
            StringUtil.ToStringInvariant(sequenceId++), string.Join(';', taken.Select((count, id) => $"{id}:{count}")));
        var appLoadId = coldAppLoadId is { } id ? StringUtil.ToStringInvariant(id) : null;
        var call = new JsonTrackCallFactory().CreateCountTrack(KitLanguage, taken.Sum(), taxonomy, appLoadId, overrideAppId: heartbeatAppId)!;
        call.Tag |= TrackCallTag.HeartbeatStat;
        trackService.LogBatch([call]).IgnoreErrors();
    }

    void HandleBatchFlush(object? sender, BatchFlushEventArgs args)
    {
        if (args.IsHighPriority) return;
        failures = args.Success ? 0 : failures + 1;
        if (args.Success) scheduler.Start();
        else if (failures >= failuresUntilPause) scheduler.Stop();
    }

    public void Dispose()
    {
        scheduler.Dispose();
        trackHooks.AppLoadIdInitialized -= KeepAppLoadId;
        trackHooks.TrackCallsGenerated -= Count;
        trackService.OnBatchFlush -= HandleBatchFlush;
    }
}
