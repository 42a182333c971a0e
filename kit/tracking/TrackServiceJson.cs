/*
 * Turns events and track calls into one JSON request per call and maps the answer back to a result
 * per item. The log methods run inside Guard, check their input, open the body with Begin, write
 * their records, add the session's properties with WriteStandardProps and hand over to Post.
 * LogEvents and LogBatch group records under batch ids, while LogMulti and LogMultiCount send flat
 * lists through PostMany. The steps must keep this order, because Post closes the root object that
 * Begin opened and nothing can be added after it.
 */
namespace Corvane.Tracking;

/// <summary>Sends each report at once, in a request of its own. Keeps nothing and repeats nothing.</summary>
public sealed partial class TrackServiceJson : TrackServiceBase
{
    const string exceptionMessage = "Exception has been thrown in TrackServiceJson.";
    const string preconditionMessage = "Precondition failed";
    const string noSessionMessage = "serviceClient.Session must be set";
    const string noPropsMessage = "Failed to write standard properties to service request";

    readonly JsonTrackCallFactory calls = new();
    readonly ServiceClientBase serviceClient;
    readonly TrackAppLoadIdProvider appLoadIds;
    readonly TrackHooks trackHooks;
    readonly DeviceInfoBase deviceInfo;
    readonly StandardPropsStrategy standardProps;

    public TrackServiceJson(
        ServiceClientBase serviceClient, TrackAppLoadIdProvider appLoadIds, TrackHooks trackHooks,
        StandardPropsStrategy? standardProps = null)
        : this(serviceClient, appLoadIds, trackHooks, DeviceInfo.Instance, standardProps) { }

    public TrackServiceJson(
        ServiceClientBase serviceClient, TrackAppLoadIdProvider appLoadIds, TrackHooks trackHooks,
        DeviceInfoBase deviceInfo, StandardPropsStrategy? standardProps = null)
    {
        this.serviceClient = serviceClient;
        this.appLoadIds = appLoadIds;
        this.trackHooks = trackHooks;
        this.deviceInfo = deviceInfo;
        this.standardProps = standardProps ?? StandardPropsStrategy.Vovad5;
        // Compares the argument, not the field: an omitted strategy gives false here, which agrees
        // with the Vovad5 fallback above.
        IsThisVovad4Strategy = standardProps == StandardPropsStrategy.Vovad4;
        Given.All((serviceClient, "serviceClient"), (appLoadIds, "appLoadIdProvider"), (trackHooks, "trackHooks"),
            (deviceInfo, "deviceInfo"));
    }

    public override TrackCallFactoryBase GetTrackCallFactory() => calls;

    public override long? AppLoadId => appLoadIds.ColdAppLoadId(this);
    public override long? CurrentAppLoadId => appLoadIds.CurrentAppLoadId(this);
    /// <summary>
    /// Read from the session at each access, so the value follows a change of session and is null
    /// while there is none.
    /// </summary>
    public override string? CurrentCvid => serviceClient.Session?.Cvid.ToString();
    public override string? CurrentPlayerId => serviceClient.Session?.PlayerId.ToString();
    public override long? InitializeAppLoadId(string action, bool analyticsTriggered) =>
        appLoadIds.InitializeAppLoadId(this, action, analyticsTriggered);
    public override long? RefreshAppLoadId(string action, bool analyticsTriggered) =>
        appLoadIds.RefreshAppLoadId(this, action, analyticsTriggered);
    /// <summary>
    /// Has nothing to do, since no call is held back for later.
    /// </summary>
    public override void SendImmediately() { }

    /// <summary>A request would be for somebody.</summary>
    public bool IsReady => serviceClient.HasUserAuth && standardProps.CanWrite(serviceClient.Session);

    /// <summary>
    /// Sends a list of one through LogEvents and unpacks the answer. Index 0 exists on success
    /// because LogEvents gives one result per event. A failure that carries an exception passes
    /// that exception on; any other failure is nested as the inner error, so the exception arm has
    /// to come first.
    /// </summary>
    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) =>
        LogEvents([trackEvent]).CallbackOrForwardErrors(ended => ended.Result switch
        {
            { IsSuccessful: true } sent => sent.SuccessValue!.EventResults[0],
            { ErrorInfo.Exception: { } e } =>
                Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, exceptionMessage, exception: e),
            var failed =>
                Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, innerError: failed.ErrorInfo),
        });

    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents)
    {
        return Guard(Fail, () =>
        {
            if (!Given.All((trackEvents, "trackEvents"))) return Refuse(Fail, preconditionMessage);
            // Copied to a list because the events are walked several times: to number them, to
            // write them and to match the answer.
            var events = trackEvents.ToList();
            var (uuid, index) = (TrackUtils.NewUuid(), 0);
            foreach (var record in events)
            {
                if (!Preconditions.True(record is TrackEvent, "tEvent is TrackEvent"))
                    return Refuse(Fail, preconditionMessage);
                CountOnce(record.TrackCall);
                // An event keeps its batch only if it has both an id and an index of 0 or more;
                // otherwise both are replaced. The index advances only for replaced events: if the
                // second of three already has a batch, the first and third get 0 and 1 under the
                // new id.
                if (string.IsNullOrEmpty(record.BatchUuid) || record.BatchIndex < 0)
                    record.BatchUuidAndIndex(uuid, index++);
            }
            var request = Begin();
            WriteBatches(request, events.GroupBy(record => record.BatchUuid), WriteEvent);
            if (!WriteStandardProps(request)) return Refuse(Fail, noPropsMessage);
            return Post("events", request, body => Read(body, events),
                (error, isRetryable) => Fail(Wrap(error), isRetryable));
        });

        // The body is parsed once, and the lookup then runs for each event, so the results stand
        // in the order of the events passed in, not in that of the answer.
        static Result<LogEventsResult, LogEventsError> Read(string body, List<TrackEventBase> events) =>
            Result<LogEventsResult, LogEventsError>.Success(
                new(events.ConvertAll(TrackAnswer.Read(body, "logEvents").FindEventResult)));

        // IsUnread examines the inner error. For a failed response that is the response's own
        // error, because the callback given to Post nests it with Wrap; a refusal has none.
        static Result<LogEventsResult, LogEventsError> Fail(ErrorInfo error, bool isRetryable) =>
            Result<LogEventsResult, LogEventsError>.Error(
                new(isRetryable, ServiceUtils.IsUnread(error.InnerError)), error.Message, error.InnerError,
                    error.Exception);
    }

    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls)
    {
        return Guard(Fail, () =>
        {
            if (!Given.All((trackCalls, "trackCalls"))) return Refuse(Fail, preconditionMessage);
            var batch = trackCalls.ToList();
            var (uuid, index) = (TrackUtils.NewUuid(), 0);
            foreach (var call in batch)
            {
                CountOnce(call);
                // A call that already has a batch id keeps it together with its index; the others
                // share the new id and count up from 0. This must precede the grouping below,
                // which goes by that id.
                if (string.IsNullOrEmpty(call.BatchUuid)) (call.BatchUuid, call.BatchIndex) = (uuid, index++);
            }
            var request = Begin();
            // Each call is wrapped as an event only for writing, so that both batch methods share
            // the record format of WriteEvent. The answer is still matched against the calls
            // themselves.
            WriteBatches(request, batch.GroupBy(call => call.BatchUuid),
                (call, json) => WriteEvent(new TrackEvent(call), json));
            if (!WriteStandardProps(request)) return Refuse(Fail, noPropsMessage);
            return Post("logBatch", request, body => Read(body, batch),
                (error, isRetryable) => Fail(Wrap(error), isRetryable));
        });

        static Result<LogBatchResult, LogBatchError> Read(string body, List<TrackCallBase> batch) =>
            Result<LogBatchResult, LogBatchError>.Success(
                new(batch.ConvertAll(TrackAnswer.Read(body, "logBatch").FindCallResult)));

        static Result<LogBatchResult, LogBatchError> Fail(ErrorInfo error, bool isRetryable) =>
            Result<LogBatchResult, LogBatchError>.Error(new(isRetryable), error.Message, error.InnerError,
                error.Exception);
    }

    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls) =>
        PostMany("logMulti", trackCalls, (request, all) => WriteList(request, "data", all, (call, json) =>
        {
            CountOnce(call);
            WriteMembers(json, call.IsValid, call.SerializeData());
            json.Put("cvtrackEvent", call.TrackType);
            WriteSendTime(json, call);
        }));

    /// <summary>
    /// The entries hold only the data of the calls, without a type or a send time. The hook is
    /// raised once for the whole list under the LogCount type, so five calls give one raise with 5,
    /// whatever their tags. It comes after the writing, so a call without data throws before
    /// anything is counted.
    /// </summary>
    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> trackCalls) =>
        PostMany("logMultiCount", trackCalls, (request, all) =>
        {
            WriteList(request, "logs", all, (call, json) => WriteMembers(json, call.IsValid, call.SerializeData()));
            trackHooks.RaiseTrackCallsGenerated(TrackApi.LogCount.TrackType, all.Count);
        });

    /// <summary>
    /// Shared frame of the two flat-list methods; write fills in the list between the opening of
    /// the body and the standard properties. Errors of the response reach the result as they are,
    /// without the Wrap that the batch methods add.
    /// </summary>
    Task<TrackMultiResult> PostMany(string path, IEnumerable<TrackCallBase> trackCalls,
        Action<JsonFragment, List<TrackCallBase>> write)
    {
        return Guard(Fail, () =>
        {
            if (!Given.All((trackCalls, "trackCalls"))) return Refuse(Fail, preconditionMessage);
            var request = Begin();
            write(request, [.. trackCalls]);
            return WriteStandardProps(request) ? Post(path, request, Read, Fail) : Refuse(Fail, noSessionMessage);
        });

        static TrackMultiResult Read(string body)
        {
            var flags = Json.Deserialize(body) as List<object?> ?? throw new FormatException("The answer is no list.");
            // Anything that does not parse as a boolean counts as not logged: true and "true" give
            // true, while null, 1 and "yes" give false. The list keeps the order and length of the
            // answer.
            return new(flags.ConvertAll(flag => bool.TryParse(flag?.ToString(), out var isLogged) && isLogged));
        }

        static TrackMultiResult Fail(ErrorInfo error, bool isRetryable) => new(error, isRetryable);
    }

    /// <summary>Whatever goes wrong before the sending becomes a failed result.</summary>
    static Task<T> Guard<T>(Func<ErrorInfo, bool, T> fail, Func<Task<T>> send)
    {
        // Catches what send throws before it returns its task, such as the ArgumentException of
        // WriteMembers. A task that fails later is handed on untouched. The failure is marked as
        // not retryable.
        try
        {
            return send();
        }
        catch (Exception e)
        {
            Log<TrackServiceJson>.Error(e, exceptionMessage);
            return Task.FromResult(fail(new(message: exceptionMessage, exception: e), false));
        }
    }

    /// <summary>
    /// Gives a finished task with a failure that is not retryable, without sending a request.
    /// </summary>
    static Task<T> Refuse<T>(Func<ErrorInfo, bool, T> fail, string message) =>
        Task.FromResult(fail(new(message: message), false));

    static ErrorInfo Wrap(ErrorInfo error) => new(message: "Failed to extract response", innerError: error);

    static JsonFragment Begin()
    {
        var request = new JsonFragment();
        request.ObjectBegin();
        return request;
    }

    bool WriteStandardProps(JsonFragment request)
    {
        // Read once, so that the session that is checked is also the one that is written, even if
        // the client's session changes in between.
        var session = serviceClient.Session;
        if (!Preconditions.True(standardProps.CanWrite(session), "serviceClient.Session")) return false;
        standardProps.Write(request, session!, deviceInfo.GetClientId());
        return true;
    }

    /// <summary>Ends the request with the run that it belongs to, and sends it.</summary>
    Task<T> Post<T>(string path, JsonFragment request, Func<string, T> read, Func<ErrorInfo, bool, T> fail)
    {
        // Left out when there is no current id; otherwise written as a string in invariant format.
        // It has to come before the root object is closed.
        if (CurrentAppLoadId is { } appLoadId) request.Put("appLoadId", StringUtil.ToStringInvariant(appLoadId));
        request.ObjectEnd();
        return serviceClient.RequestString("track/" + path, WebMethod.Post, request.ToString())
            .CallbackDisposeRequestOnSuccess()
            .CallbackOrForwardErrors(ended => ended.Result.ExtractResponse(read, fail));
    }

    void CountOnce(TrackCallBase? call)
    {
        // Raises only for a call that exists and lacks the flag. With a null call the comparison
        // is null == false, which is false, so nothing is counted.
        if (call?.Tag.HasFlag(TrackCallTag.ProcessedThroughBatchedTrackService) == false)
            trackHooks.RaiseTrackCallsGenerated(call.TrackType, 1);
    }

    /// <summary>
    /// Groups appear in the order in which their ids first occur, and records keep their order
    /// within a group: ids A, B, A give batch A with the first and third record, then batch B.
    /// </summary>
    static void WriteBatches<T>(JsonFragment request, IEnumerable<IGrouping<string, T>> batches,
        Action<T, JsonFragment> writeRecord) =>
        WriteList(request, "batches", batches, (batch, json) =>
        {
            json.Put("batchUuid", batch.Key);
            WriteList(json, "records", batch, writeRecord);
        });

    /// <summary>
    /// Opens and closes the object around each item, so writeItem must only add members. If it
    /// throws, the half-written body is dropped with the request, so one bad item stops the whole
    /// sending.
    /// </summary>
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

    static void WriteEvent(TrackEventBase record, JsonFragment json)
    {
        WriteMembers(json, record.IsValid, record.SerializeData());
        // Name and version are joined by a dot: "level_up" with version "2" becomes "level_up.2",
        // and with an empty version it stays "level_up".
        json.Put("cvtrackEvent", record.EventVersion.Length == 0
            ? record.EventName : $"{record.EventName}.{record.EventVersion}");
        json.Put("index", record.BatchIndex);
        WriteSendTime(json, record.TrackCall);
    }

    static void WriteMembers(JsonFragment json, bool isValid, string members) =>
        json.WriteSerialized(isValid ? members : throw new ArgumentException("A record has no data."));

    /// <summary>
    /// Only calls tagged HeartbeatStat get the timestamp, taken while the body is being written
    /// rather than when the call was made. A null call gets none.
    /// </summary>
    static void WriteSendTime(JsonFragment json, TrackCallBase? call)
    {
        if (call?.Tag.HasFlag(TrackCallTag.HeartbeatStat) == true) json.Put("sector", TimeUtil.DeviceTimestamp());
    }
}
