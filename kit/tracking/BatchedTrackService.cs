using System.Runtime.CompilerServices;

namespace Corvane.Tracking;

/// <summary>
/// Takes every report at once, keeps it on the disk and sends it with others a little later. What matters most goes by a
/// lane of its own.
/// </summary>
public sealed partial class BatchedTrackService : TrackServiceBase, IDisposable
{
    const int recordsPerUuid = 100;
    const int highPriorityRecordsPerUuid = 50;
    const string exceptionMessage = "Exception has been thrown in BatchedTrackService.";
    const string disposedMessage = "BatchedTrackService is disposed";

    static readonly HashSet<string> highPriorityTypes =
        ["install", "installSendKey", "milestone", "demographic", "socialNetworkTransition", "level", "payment", "economy", "language", "session", "uninstall"];

    // Most callers do not look at the answer, so all share these.
    static readonly Task<Result> success = Task.FromResult(Result.Success());
    static readonly Task<Result> serviceDisposed = Task.FromResult(Result.Error(TrackEventDroppedCause.ServiceDisposed, disposedMessage));
    static readonly Task<Result> preconditionFailed = Task.FromResult(Result.Error(TrackEventDroppedCause.PreconditionFailed, "Precondition failed"));

    readonly TrackServiceJson rawService;
    readonly ServiceClientBase serviceClient;
    readonly NetStatusBase netStatus;
    readonly BatchedTrackSettings settings;
    readonly TrackAppLoadIdProvider appLoadIds;
    readonly TrackHooks trackHooks;
    readonly JsonTrackCallFactory calls = new();
    readonly TrackLane normalLane;
    readonly TrackLane highPriorityLane;
    bool disposed;

    /// <summary>Without a storage, what is not sent is forgotten with the end of the program.</summary>
    public BatchedTrackService(TrackServiceJson rawService, ServiceClientBase serviceClient, NetStatusBase netStatus, IHeartBeat heartBeat, BatchedTrackSettings settings,
        IBatchedJobStorage<TrackEventBase?>? normalStorage, IBatchedJobStorage<TrackEventBase?>? highPriorityStorage, TrackAppLoadIdProvider appLoadIds, TrackHooks trackHooks)
    {
        this.rawService = rawService;
        this.serviceClient = serviceClient;
        this.netStatus = netStatus;
        this.settings = settings;
        this.appLoadIds = appLoadIds;
        this.trackHooks = trackHooks;
        normalLane = MakeLane(settings.NormalPrioritySettings, normalStorage, recordsPerUuid, isHighPriority: false);
        highPriorityLane = MakeLane(settings.HighPrioritySettings, highPriorityStorage, highPriorityRecordsPerUuid, isHighPriority: true);
        normalLane.LoadStored();
        highPriorityLane.LoadStored();

        TrackLane MakeLane(BatcherSettings laneSettings, IBatchedJobStorage<TrackEventBase?>? storage, int perUuid, bool isHighPriority)
        {
            var lane = new TrackLane(heartBeat, laneSettings, storage, perUuid, batch => Send(batch, isHighPriority));
            lane.OnBeforeBatch += HandleBeforeBatch;
            lane.OnJobDropped += HandleJobDropped;
            lane.OnLoaded += record => Add(record, isNew: false);
            return lane;
        }
    }

    public override long? AppLoadId => IsUsable() ? appLoadIds.ColdAppLoadId(this) : null;
    public override long? CurrentAppLoadId => IsUsable() ? appLoadIds.CurrentAppLoadId(this) : null;
    public override string? CurrentCvid => rawService.CurrentCvid;
    public override string? CurrentPlayerId => rawService.CurrentPlayerId;
    public override long? InitializeAppLoadId(string action, bool analyticsTriggered) => IsUsable() ? appLoadIds.InitializeAppLoadId(this, action, analyticsTriggered) : null;
    public override long? RefreshAppLoadId(string action, bool analyticsTriggered) => IsUsable() ? appLoadIds.RefreshAppLoadId(this, action, analyticsTriggered) : null;

    public override void SendImmediately()
    {
        if (!IsUsable()) return;
        highPriorityLane.SendImmediately();
        normalLane.SendImmediately();
    }

    /// <summary>Goes on taking reports, but sends none.</summary>
    public void PauseBatchers()
    {
        normalLane.Pause();
        highPriorityLane.Pause();
    }

    public void ResumeBatchers()
    {
        normalLane.Resume();
        highPriorityLane.Resume();
    }

    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) => Task.FromResult(TryAdd(() => Add(trackEvent, isNew: true)) is { } error
        ? Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, error.Message, error) : Result<TrackEventError>.Success());

    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents)
    {
        var results = new List<Result<TrackEventError>>();
        var error = TryAdd(() =>
        {
            foreach (var record in trackEvents)
            {
                Add(record, isNew: true);
                results.Add(Result<TrackEventError>.Success());
            }
        });
        return Task.FromResult(error is null ? Result<LogEventsResult, LogEventsError>.Success(new(results))
            : Result<LogEventsResult, LogEventsError>.Error(new(IsRetryable: false), error.Message, error));
    }

    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls) => Task.FromResult(TryAdd(trackCalls, out var results) is { } error
        ? Result<LogBatchResult, LogBatchError>.Error(new(IsRetryable: false), error.Message, error)
        : Result<LogBatchResult, LogBatchError>.Success(new([.. results.Select(isTaken => isTaken ? Result<LogBatchCallError>.Success() : Result<LogBatchCallError>.Error(LogBatchCallError.Unknown))])));

    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls) =>
        Task.FromResult(TryAdd(trackCalls, out var results) is { } error ? new TrackMultiResult(error, isRetryable: false) : new TrackMultiResult(results));

    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> trackCalls) => LogMulti(trackCalls);

    protected override Task<Result> Log(Func<JsonTrackCallFactory, JsonTrackCall?> create, [CallerMemberName] string operation = "") => Log(create, create, operation);

    protected override Task<Result> Log(Pid? player, Func<JsonTrackCallFactory, Pid, JsonTrackCall?> create, [CallerMemberName] string operation = "") =>
        !IsUsable() ? serviceDisposed : serviceClient.WaitForReady().CallbackOrForwardErrors(_ =>
            (player ?? serviceClient.Session?.PlayerId) is { } known ? Log(factory => create(factory, known), create, operation) : preconditionFailed);

    Task<Result> Log(Func<JsonTrackCallFactory, JsonTrackCall?> create, Delegate holderOfArguments, string operation)
    {
        if (!IsUsable()) return serviceDisposed;
        var isTaken = false;
        var error = TryAdd(() =>
        {
            if (create(calls) is not { IsValid: true } call) return;
            Add(new TrackEvent(call), isNew: true);
            isTaken = true;
        });
        if (error is not null) return Task.FromResult(Result.Error(error, useErrorInfo: true));
        if (!isTaken && settings.LogInvalidTrackCalls) LogRefusedCall(operation, holderOfArguments);
        return isTaken ? success : preconditionFailed;
    }

    public override Task<SendKeyResult> BuildSendKey(string? channel, Taxonomy? taxonomy = null, int? externalSendId = null, ClientId? fromClientId = null, ClientId? toClientId = null,
        int? toGameId = null, Snid? toSnid = null, Cvid? toCvid = null, Pid? fromPlayerId = null, Pid? targetPlayerId = null, Pid? sendPlayerId = null) =>
        rawService.BuildSendKey(channel, taxonomy, externalSendId, fromClientId, toClientId, toGameId, toSnid, toCvid, fromPlayerId, targetPlayerId, sendPlayerId);

    public override Task<SendKeyResult> RebuildSendKey(string? sendKeyOld, string? overrideChannel = null, Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null, string? overrideKey4 = null, string? overrideKey5 = null,
        bool? setNewSendTime = null, ClientId? overrideFromClientId = null, ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        Cvid? overrideToCvid = null, Pid? overrideFromPlayerId = null, Pid? overrideTargetPlayerId = null, Pid? overrideSendPlayerId = null) =>
        rawService.RebuildSendKey(sendKeyOld, overrideChannel, overrideTaxonomy, overrideExternalSendId, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5,
            setNewSendTime, overrideFromClientId, overrideToClientId, overrideToGameId, overrideToSnid, overrideToCvid, overrideFromPlayerId, overrideTargetPlayerId, overrideSendPlayerId);

    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string appId) => rawService.GetAnalyticsFlow(appId);
    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string appId) => rawService.GetSandboxAndAnalyticsFlow(appId);

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        normalLane.Dispose();
        highPriorityLane.Dispose();
    }

    bool IsUsable() => Preconditions.False(disposed, "disposed");
}
