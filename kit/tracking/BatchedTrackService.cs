/*
 * Offers the tracking interface on top of two lanes, one for normal and one for high priority. The
 * constructor builds the lanes, connects them to the handlers and then loads what was stored. The
 * logging methods all end in Add, and their answers tell whether a report was taken, not whether
 * it reached the server. Try stands around this work and turns disposal and exceptions into an
 * ErrorInfo, which each method wraps in its own result type. Send keys and analytics flows skip
 * the lanes and are asked of rawService directly.
 */
using System.Runtime.CompilerServices;

namespace Corvane.Tracking;

/// <summary>
/// Takes every report at once, keeps it on the disk and sends it with others a little later. What matters most goes by
/// a lane of its own.
/// </summary>
public sealed partial class BatchedTrackService : BatchedTrackServiceBase
{
    const int recordsPerUuid = 100;
    const int highPriorityRecordsPerUuid = 50;
    const string exceptionMessage = "Exception has been thrown in BatchedTrackService.";
    const string disposedMessage = "BatchedTrackService is disposed";

    // Most callers do not look at the answer, so all share these.
    static readonly Task<Result> success = Task.FromResult(Result.Success());
    static readonly Task<Result> serviceDisposed =
        Task.FromResult(Result.Error(TrackCallDroppedCause.ServiceDisposed, disposedMessage));
    static readonly Task<Result> preconditionFailed =
        Task.FromResult(Result.Error(TrackCallDroppedCause.PreconditionFailed, "Precondition failed"));

    readonly TrackServiceJson rawService;
    readonly ServiceClientBase serviceClient;
    readonly NetStatusBase netStatus;
    readonly BatchedTrackSettings settings;
    readonly TrackAppLoadIdProvider appLoadIds;
    readonly TrackHooks trackHooks;
    readonly TrackAppTransparencyProvider transparency;
    readonly Predicate<TrackCallBase>? checkHighPriority;
    /// <summary>
    /// Both lanes stay null when the constructor finds an argument missing, hence the null checks
    /// in Dispose.
    /// </summary>
    readonly TrackLane normalLane = null!;
    readonly TrackLane highPriorityLane = null!;
    bool disposed;

    /// <summary>Without a storage, what is not sent is forgotten with the end of the program.</summary>
    public BatchedTrackService(
        TrackServiceJson rawService, ServiceClientBase serviceClient, NetStatusBase netStatus, IHeartBeat heartBeat,
        BatchedTrackSettings settings, IBatchedTrackStorage? normalStorage, IBatchedTrackStorage? highPriorityStorage,
        Predicate<TrackCallBase>? checkHighPriority, TrackAppLoadIdProvider appLoadIds, TrackHooks trackHooks,
        TrackAppTransparencyProvider transparency)
    {
        this.rawService = rawService;
        this.serviceClient = serviceClient;
        this.netStatus = netStatus;
        this.settings = settings;
        this.appLoadIds = appLoadIds;
        this.trackHooks = trackHooks;
        this.transparency = transparency;
        this.checkHighPriority = checkHighPriority;
        // The two storages and checkHighPriority are not in this list, as they may be null.
        if (!Given.All((rawService, "trackService"), (serviceClient, "serviceClient"), (netStatus, "netStatus"),
            (heartBeat, "heartBeat"), (settings, "batchedTrackSettings"), (appLoadIds, "appLoadIdProvider"),
            (transparency, "appTransparencyProvider"), (trackHooks, "trackHooks"))) return;
        normalLane = MakeLane(settings.NormalPrioritySettings, normalStorage, recordsPerUuid, isHighPriority: false);
        highPriorityLane = MakeLane(settings.HighPrioritySettings, highPriorityStorage, highPriorityRecordsPerUuid,
            isHighPriority: true);
        // Loading waits until both lanes exist, because HandleLoaded picks the lane by priority
        // and a record from one storage may belong in the other lane.
        normalLane.LoadStored();
        highPriorityLane.LoadStored();

        // The handlers are attached before anything is loaded, so no record can slip past them.
        // The priority is captured here because a lane hands over only its jobs or its batch, and
        // Send and HandleBeforeBatch have to report which lane it was.
        TrackLane MakeLane(BatcherSettings laneSettings, IBatchedTrackStorage? storage, int perUuid,
            bool isHighPriority)
        {
            var lane = new TrackLane(heartBeat, laneSettings, storage, perUuid, batch => Send(batch, isHighPriority));
            lane.OnBeforeBatch += jobs => HandleBeforeBatch(jobs, isHighPriority);
            lane.OnJobDropped += HandleJobDropped;
            lane.OnLoaded += HandleLoaded;
            return lane;
        }
    }

    /// <summary>
    /// Null after disposal, like the other app load ids below.
    /// </summary>
    public override long? AppLoadId => IsUsable() ? appLoadIds.ColdAppLoadId(this) : null;
    public override long? CurrentAppLoadId => IsUsable() ? appLoadIds.CurrentAppLoadId(this) : null;
    /// <summary>
    /// Read straight from rawService, with no check for disposal, so it still answers afterwards.
    /// </summary>
    public override string? CurrentCvid => rawService.CurrentCvid;
    public override string? CurrentPlayerId => rawService.CurrentPlayerId;
    public override long? InitializeAppLoadId(string action, bool analyticsTriggered) =>
        IsUsable() ? appLoadIds.InitializeAppLoadId(this, action, analyticsTriggered) : null;
    public override long? RefreshAppLoadId(string action, bool analyticsTriggered) =>
        IsUsable() ? appLoadIds.RefreshAppLoadId(this, action, analyticsTriggered) : null;

    public override TrackCallFactoryBase? GetTrackCallFactory() => IsUsable() ? rawService.GetTrackCallFactory() : null;

    /// <summary>
    /// Success is returned whatever becomes of the report, as no outcome is read from transparency.
    /// </summary>
    public override Task<Result> LogWindowsAdTracking()
    {
        transparency.LogWindowsAdTracking(this);
        return success;
    }

    public override void SendImmediately()
    {
        if (!IsUsable()) return;
        // High priority goes first, so its records are ahead in the flood windows that both lanes
        // share.
        highPriorityLane.SendImmediately();
        normalLane.SendImmediately();
    }

    public override void PauseBatchers()
    {
        normalLane.Pause();
        highPriorityLane.Pause();
    }

    public override void ResumeBatchers()
    {
        normalLane.Resume();
        highPriorityLane.Resume();
    }

    /// <summary>
    /// Success means that Add ended without an exception. A record dropped by flood control gives
    /// it too, and only the dropped events tell of that. Disposal and exceptions share one error
    /// value and are told apart by the ErrorInfo.
    /// </summary>
    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) =>
        Task.FromResult(Try(TrackEventDroppedCause.ServiceDisposed, () => Add(trackEvent, isNew: true)) is { } error
            ? Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, Summary(error), error,
                error.Exception)
            : Result<TrackEventError>.Success());

    /// <summary>
    /// TryAdd runs to its end before results is read. If an exception stops it midway, the whole
    /// answer is an error although the earlier records have been added, so handing in the same
    /// sequence again would add those twice.
    /// </summary>
    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents)
    {
        List<Result<TrackEventError>> results = [];
        return Task.FromResult(TryAdd(trackEvents, results) is { } error
            ? Result<LogEventsResult, LogEventsError>.Error(new(IsRetryable: false), Summary(error), error,
                error.Exception)
            : Result<LogEventsResult, LogEventsError>.Success(new(results)));
    }

    /// <summary>
    /// One result per call, in the order given. An invalid call does not fail the batch: valid,
    /// invalid, valid gives success, Unknown, success.
    /// </summary>
    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls)
    {
        List<bool> areTaken = [];
        return Task.FromResult(TryAdd(trackCalls, areTaken) is { } error
            ? Result<LogBatchResult, LogBatchError>.Error(new(IsRetryable: false), Summary(error), error,
                error.Exception)
            : Result<LogBatchResult, LogBatchError>.Success(new(areTaken.ConvertAll(ToResult))));

        static Result<LogBatchCallError> ToResult(bool isTaken) =>
            isTaken ? Result<LogBatchCallError>.Success() : Result<LogBatchCallError>.Error(LogBatchCallError.Unknown);
    }

    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls)
    {
        List<bool> areTaken = [];
        return Task.FromResult<TrackMultiResult>(
            TryAdd(trackCalls, areTaken) is { } error ? new(error, isRetryable: false) : new(areTaken));
    }

    /// <summary>
    /// No different from LogMulti here: the calls are queued in the same way.
    /// </summary>
    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> trackCalls) => LogMulti(trackCalls);

    /// <summary>
    /// The function is passed twice, once to be run and once as the holder of the arguments that
    /// LogRefusedCall prints. The compiler fills in operation with the name of the calling method.
    /// </summary>
    protected override Task<Result> Log(Func<TrackCallFactoryBase, TrackCallBase?> create,
        [CallerMemberName] string operation = "") => Log(create, create, operation);

    /// <summary>
    /// Waits for the service client even when a player is given. The session is read only after
    /// that, as it may not exist before; if there is still no player, the answer is
    /// preconditionFailed. The wrapped function has captured only create and known, so create
    /// itself is handed on as the holder of the caller's arguments.
    /// </summary>
    protected override Task<Result> Log(Pid? player, Func<TrackCallFactoryBase, Pid, TrackCallBase?> create,
        [CallerMemberName] string operation = "") =>
        !IsUsable() ? serviceDisposed : serviceClient.WaitForReady().CallbackOrForwardErrors(_ =>
            (player ?? serviceClient.Session?.PlayerId) is { } known
                ? Log(factory => create(factory, known), create, operation) : preconditionFailed);

    Task<Result> Log(Func<TrackCallFactoryBase, TrackCallBase?> create, Delegate holderOfArguments, string operation)
    {
        // Needed although the overload with a player has checked already, since the service may be
        // disposed during the wait.
        if (!IsUsable()) return serviceDisposed;
        var isTaken = false;
        var error = Try(TrackCallDroppedCause.ServiceDisposed, () =>
        {
            // A null or invalid call is no exception: it leaves isTaken false, and the method
            // answers preconditionFailed.
            if (create(rawService.GetTrackCallFactory()) is not { IsValid: true } call) return;
            Add(call);
            isTaken = true;
        });
        if (error is not null) return Task.FromResult(Result.Error(error, useErrorInfo: true));
        // Reached only if nothing was thrown, so an exception is not reported a second time as a
        // refused call.
        if (!isTaken && settings.LogInvalidTrackCalls) LogRefusedCall(operation, holderOfArguments);
        return isTaken ? success : preconditionFailed;
    }

    /// <summary>
    /// The arguments are passed by position and several neighbours share a type, such as the client
    /// ids and the player ids. Two in the wrong order would still compile, so keep both lists in
    /// step; the same holds for RebuildSendKey.
    /// </summary>
    public override Task<SendKeyResult> BuildSendKey(string? channel, Taxonomy? taxonomy = null,
        int? externalSendId = null, ClientId? fromClientId = null, ClientId? toClientId = null,
        int? toGameId = null, Snid? toSnid = null, Cvid? toCvid = null, Pid? fromPlayerId = null,
        Pid? targetPlayerId = null, Pid? sendPlayerId = null) =>
        PassOn(() =>
            rawService.BuildSendKey(channel, taxonomy, externalSendId, fromClientId, toClientId, toGameId, toSnid,
            toCvid, fromPlayerId, targetPlayerId, sendPlayerId), error => new(error));

    public override Task<SendKeyResult> RebuildSendKey(string? sendKeyOld, string? overrideChannel = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null,
        bool? setNewSendTime = null, ClientId? overrideFromClientId = null,
        ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        Cvid? overrideToCvid = null, Pid? overrideFromPlayerId = null,
        Pid? overrideTargetPlayerId = null, Pid? overrideSendPlayerId = null) =>
        PassOn(() => rawService.RebuildSendKey(sendKeyOld, overrideChannel, overrideTaxonomy, overrideExternalSendId,
            overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5,
            setNewSendTime, overrideFromClientId, overrideToClientId, overrideToGameId, overrideToSnid, overrideToCvid,
            overrideFromPlayerId, overrideTargetPlayerId, overrideSendPlayerId),
            error => new(error));

    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string appId) =>
        PassOn(() => rawService.GetAnalyticsFlow(appId), error => new(error));

    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string appId) =>
        PassOn(() => rawService.GetSandboxAndAnalyticsFlow(appId), error => new(error));

    public override void Dispose()
    {
        if (disposed) return;
        // Set before the lanes are disposed, so that whatever they still raise finds the service
        // closed: HandleLoaded drops the record and OnBatchFlush stays silent. The other objects
        // given to the constructor are left alone.
        disposed = true;
        normalLane?.Dispose();
        highPriorityLane?.Dispose();
    }

    /// <summary>
    /// Only the start of the request is guarded. An exception thrown by ask becomes a result
    /// through fail, but a task that fails later is handed to the caller as it is.
    /// </summary>
    Task<T> PassOn<T>(Func<Task<T>> ask, Func<ErrorInfo, T> fail)
    {
        Task<T>? answer = null;
        return Try(TrackCallDroppedCause.ServiceDisposed, () => answer = ask()) is { } error
            ? Task.FromResult(fail(error)) : answer!;
    }

    /// <summary>Nothing when it has worked. Calls and records name their causes by different types.</summary>
    ErrorInfo? Try(Enum disposedCause, Action work)
    {
        // The work is not begun after disposal. The cause comes from the caller, so that the error
        // carries the type that fits calls or records.
        if (!IsUsable()) return new(disposedCause, disposedMessage);
        try
        {
            work();
            return null;
        }
        catch (Exception e)
        {
            // Callers get an error in place of the exception, so a failing report does not
            // interrupt them. The message is the general one; the details are in the attached
            // exception.
            Log<BatchedTrackService>.Error(e, exceptionMessage);
            return new(message: exceptionMessage, exception: e);
        }
    }

    ErrorInfo? TryAdd(IEnumerable<TrackEventBase> trackEvents, List<Result<TrackEventError>> results)
    {
        // Skipped after disposal, so that Try names disposal as the cause even if the argument is
        // null as well.
        if (!disposed && !Given.All((trackEvents, "trackEvents")))
            return new(TrackEventDroppedCause.PreconditionFailed, "Precondition failed");
        return Try(TrackEventDroppedCause.ServiceDisposed, () =>
        {
            // The sequence is read inside Try, so an exception from a lazy one is caught along
            // with those from Add.
            foreach (var record in trackEvents)
            {
                Add(record, isNew: true);
                results.Add(Result<TrackEventError>.Success());
            }
        });
    }

    ErrorInfo? TryAdd(IEnumerable<TrackCallBase> trackCalls, List<bool> areTaken)
    {
        if (!disposed && !Given.All((trackCalls, "trackCalls")))
            return new(TrackCallDroppedCause.PreconditionFailed, "Precondition failed");
        return Try(TrackCallDroppedCause.ServiceDisposed, () =>
        {
            foreach (var call in trackCalls)
            {
                // An invalid call is left out but still gets its entry, which keeps areTaken
                // aligned with the calls by position.
                if (call.IsValid) Add(call);
                areTaken.Add(call.IsValid);
            }
        });
    }

    /// <summary>
    /// Goes by the state at this moment and not by the cause in error: if the service is disposed
    /// while the work runs, an exception is summed up as disposal too.
    /// </summary>
    string Summary(ErrorInfo error) => disposed ? "BatchedTrackService disposed" : error.Message;

    bool IsUsable() => Preconditions.False(disposed, "disposed");
}
