namespace Corvane.Tracking;

/// <summary>Sends each report at once, in a request of its own. Keeps nothing and repeats nothing.</summary>
public sealed partial class TrackServiceJson(
    ServiceClientBase serviceClient, TrackAppLoadIdProvider appLoadIds, TrackHooks trackHooks, DeviceInfoBase deviceInfo, StandardPropsStrategy standardProps)
    : TrackServiceBase
{
    const string exceptionMessage = "Exception has been thrown in TrackServiceJson.";

    readonly JsonTrackCallFactory calls = new();

    public override long? AppLoadId => appLoadIds.ColdAppLoadId(this);
    public override long? CurrentAppLoadId => appLoadIds.CurrentAppLoadId(this);
    public override string? CurrentCvid => serviceClient.Session?.Cvid.ToString();
    public override string? CurrentPlayerId => serviceClient.Session?.PlayerId.ToString();
    public override long? InitializeAppLoadId(string action, bool analyticsTriggered) => appLoadIds.InitializeAppLoadId(this, action, analyticsTriggered);
    public override long? RefreshAppLoadId(string action, bool analyticsTriggered) => appLoadIds.RefreshAppLoadId(this, action, analyticsTriggered);
    public override void SendImmediately() { }

    /// <summary>A request would be for somebody.</summary>
    public bool IsReady => serviceClient.HasUserAuth && standardProps.CanWrite(serviceClient.Session);

    /// <summary>Records need to name their player, who may be another by the time they are sent.</summary>
    public bool IsByPlayer => standardProps.IsByPlayer;

    public override async Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent)
    {
        var result = await LogEvents([trackEvent]);
        return result.IsSuccessful ? result.SuccessValue!.EventResults[0]
            : Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, result.ErrorInfo!.Message, result.ErrorInfo);
    }

    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents)
    {
        var events = trackEvents.ToList();
        return Post("events", request =>
        {
            var uuid = TrackUtils.NewUuid();
            var index = 0;
            foreach (var record in events)
            {
                CountOnce(record.TrackCall);
                if (record.BatchUuid.Length == 0 || record.BatchIndex < 0) record.BatchUuidAndIndex(uuid, index++);
            }
            WriteBatches(request, events.GroupBy(record => record.BatchUuid), (record, json) =>
            {
                WriteMembers(json, record.SerializeData(), record.EventVersion.Length == 0 ? record.EventName : record.EventName + "." + record.EventVersion);
                json.Put("index", record.BatchIndex);
                WriteSendTime(json, record.TrackCall);
            });
        }, body =>
        {
            var answer = TrackAnswer.Read(body);
            return Result<LogEventsResult, LogEventsError>.Success(new([.. events.Select(answer.FindEventResult)]));
        }, (error, isRetryable) => Result<LogEventsResult, LogEventsError>.Error(new(isRetryable, ServiceUtils.IsUnread(error)), error.Message, error));
    }

    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls)
    {
        var batch = trackCalls.ToList();
        return Post("logBatch", request =>
        {
            var uuid = TrackUtils.NewUuid();
            var index = 0;
            foreach (var call in batch)
            {
                CountOnce(call);
                if (call.BatchUuid.Length == 0) (call.BatchUuid, call.BatchIndex) = (uuid, index++);
            }
            WriteBatches(request, batch.GroupBy(call => call.BatchUuid), (call, json) =>
            {
                WriteMembers(json, call.SerializeData(), call.TrackType);
                json.Put("index", call.BatchIndex);
                WriteSendTime(json, call);
            });
        }, body =>
        {
            var answer = TrackAnswer.Read(body);
            return Result<LogBatchResult, LogBatchError>.Success(new([.. batch.Select(answer.FindCallResult)]));
        }, (error, isRetryable) => Result<LogBatchResult, LogBatchError>.Error(new(isRetryable), error.Message, error));
    }

    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls) => PostMany("logMulti", "data", trackCalls, (call, json) =>
    {
        CountOnce(call);
        WriteMembers(json, call.SerializeData(), call.TrackType);
        WriteSendTime(json, call);
    });

    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> trackCalls) => PostMany("logMultiCount", "logs", trackCalls, (call, json) =>
    {
        trackHooks.RaiseTrackCallsGenerated("count", 1);
        json.WriteSerialized(call.SerializeData());
    });

    Task<TrackMultiResult> PostMany(string path, string member, IEnumerable<TrackCallBase> trackCalls, Action<TrackCallBase, JsonFragment> write) =>
        Post(path, request => WriteList(request, member, trackCalls, write), body =>
        {
            var flags = Json.Deserialize(body) as List<object?> ?? throw new FormatException("The answer is no list.");
            return new TrackMultiResult([.. flags.Select(flag => bool.TryParse(flag?.ToString(), out var isLogged) && isLogged)]);
        }, (error, isRetryable) => new(error, isRetryable));

    /// <summary>Sends one object: what the caller writes, then whom it speaks for and of which run.</summary>
    Task<TResult> Post<TResult>(string path, Action<JsonFragment> write, Func<string, TResult> read, Func<ErrorInfo, bool, TResult> fail, bool withStandardProps = true)
    {
        try
        {
            var session = serviceClient.Session;
            if (session is null || (withStandardProps && !standardProps.CanWrite(session)))
                return Task.FromResult(fail(new(message: "serviceClient.Session must be set"), false));
            var request = new JsonFragment();
            request.ObjectBegin();
            write(request);
            if (withStandardProps) standardProps.Write(request, session, deviceInfo.GetClientId());
            if (CurrentAppLoadId is { } appLoadId) request.Put("appLoadId", StringUtil.ToStringInvariant(appLoadId));
            request.ObjectEnd();
            return serviceClient.RequestString("track/" + path, WebMethod.Post, request.ToString())
                .CallbackOrForwardErrors(ended => ended.Result.ExtractResponse(read, fail));
        }
        catch (Exception e)
        {
            Log<TrackServiceJson>.Error(e, exceptionMessage);
            return Task.FromResult(fail(new(message: exceptionMessage, exception: e), false));
        }
    }

    void CountOnce(TrackCallBase? call)
    {
        if (call?.Tag.HasFlag(TrackCallTag.ProcessedThroughBatchedTrackService) == false) trackHooks.RaiseTrackCallsGenerated(call.TrackType, 1);
    }

    static void WriteBatches<T>(JsonFragment request, IEnumerable<IGrouping<string, T>> batches, Action<T, JsonFragment> writeRecord) =>
        WriteList(request, "batches", batches, (batch, json) =>
        {
            json.Put("batchUuid", batch.Key);
            WriteList(json, "records", batch, writeRecord);
        });

    static void WriteList<T>(JsonFragment json, string member, IEnumerable<T> items, Action<T, JsonFragment> writeItem)
    {
        json.ObjectKey(member);
        json.ArrayBegin();
        foreach (var item in items)
        {
            json.ObjectBegin();
            writeItem(item, json);
            json.ObjectEnd();
        }
        json.ArrayEnd();
    }

    static void WriteMembers(JsonFragment json, string members, string type)
    {
        json.WriteSerialized(members);
        json.Put("cvtrackEvent", type);
    }

    static void WriteSendTime(JsonFragment json, TrackCallBase? call)
    {
        if (call?.Tag.HasFlag(TrackCallTag.HeartbeatStat) == true) json.Put("sector", TimeUtil.CurrentTimestamp());
    }
}
