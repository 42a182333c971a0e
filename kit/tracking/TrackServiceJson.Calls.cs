using System.Runtime.CompilerServices;

namespace Corvane.Tracking;

// Calls of fixed types, and questions to the service. Each goes to the path that is called like its operation:
// LogCount to "logCount".
public sealed partial class TrackServiceJson
{
    static readonly Task<Result> preconditionFailed = Task.FromResult(Result.Error(message: preconditionMessage));

    /// <summary>
    /// Messages name their sender or receiver, and most of them name him instead of whoever the request speaks for.
    /// </summary>
    static readonly Dictionary<string, (bool HasStandardProps, string[] Added)> messages = new()
    {
        ["messageSendKey"] = (false, ["clientId", "fromPrimarySn", "fromPrimaryCvid", "overrideSnid"]),
        ["message"] = (false, ["cvid", "clientId", "overrideSnid", "fromPrimarySn", "fromPrimaryCvid"]),
        ["messageClickSendKey"] = (true, ["targetPrimarySn", "targetPrimaryCvid"]),
        ["messageClick"] =
            (false, ["overrideSnid", "cvid", "clientId", "targetPrimarySn", "targetPrimaryCvid", "overrideSnid"]),
    };

    public override Task<Result> LogAuth(string? authFlow, DateTime? authTime = null, string? ip = null,
        bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Cvid? connectedCvid = null, string? sessionId = null,
        DateTime? clientDeviceTs = null)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(serviceClient.Session, "serviceClient.Session");
        checks.NotNull(authFlow, "authFlow");
        checks.NotNull(sessionId, "sessionId");
        return checks.IsSuccessful
            ? base.LogAuth(authFlow, authTime, ip, ssoStatus, connectedSnUid, connectedSnid, connectedCvid, sessionId,
                clientDeviceTs) : preconditionFailed;
    }

    protected override Task<Result> Log(Pid? player, Func<TrackCallFactoryBase, Pid, TrackCallBase?> create,
        [CallerMemberName] string operation = "") =>
        Log(factory => create(factory, player ?? serviceClient.Session!.PlayerId), operation);

    protected override Task<Result> Log(Func<TrackCallFactoryBase, TrackCallBase?> create,
        [CallerMemberName] string operation = "")
    {
        return Guard(Fail, () =>
        {
            var type = StartLow(operation["Log".Length..]);
            var isMessage = messages.TryGetValue(type, out var message);
            if (isMessage && !ServicesPreconditions.HasUserAuth(serviceClient)) return preconditionFailed;
            if (type == "socialNetworkTransition" && !HasSession()) return preconditionFailed;
            trackHooks.RaiseTrackCallsGenerated(type, 1);
            if (create(calls) is not { IsValid: true } call) return preconditionFailed;

            var request = Begin();
            request.WriteSerialized(call.SerializeData());
            var hasStandardProps = !isMessage || message.HasStandardProps;
            if (hasStandardProps && !WriteStandardProps(request)) return Refuse(Fail, noSessionMessage);
            WriteCaller(request, message.Added);
            return Post(StartLow(operation), request, Read, Fail);
        });

        static Result Read(string body) =>
            body == "true" ? Result.Success() : Result.Error(body, "Server returned unrecognized data for track call.");

        static Result Fail(ErrorInfo error, bool isRetryable) => Result.Error(error, useErrorInfo: true);
    }

    public override Task<SendKeyResult> BuildSendKey(string? channel, Taxonomy? taxonomy = null,
        int? externalSendId = null, ClientId? fromClientId = null, ClientId? toClientId = null,
        int? toGameId = null, Snid? toSnid = null, Cvid? toCvid = null, Pid? fromPlayerId = null,
        Pid? targetPlayerId = null, Pid? sendPlayerId = null) =>
        PostForKey("buildSendKey", new CallBody().Put("channel", channel).Put(taxonomy)
            .PutIfSet("externalSendId", externalSendId)
            .PutIfSet("fromClientId", (int?)fromClientId).PutIfSet("toClientId", (int?)toClientId)
            .PutIfSet("toGameId", toGameId).PutIfSet("toSnid", (int?)toSnid)
            .PutIfSet("toCvid", toCvid?.Value).PutIfSet("fromPlayerId", fromPlayerId)
            .PutIfSet("targetPlayerId", targetPlayerId).PutIfSet("sendPlayerId", sendPlayerId));

    public override Task<SendKeyResult> RebuildSendKey(string? sendKeyOld, string? overrideChannel = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null,
        bool? setNewSendTime = null, ClientId? overrideFromClientId = null,
        ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        Cvid? overrideToCvid = null, Pid? overrideFromPlayerId = null,
        Pid? overrideTargetPlayerId = null, Pid? overrideSendPlayerId = null) =>
        serviceClient.Session is not null
            && !Preconditions.NotNullOrEmpty(sendKeyOld, "!string.IsNullOrEmpty(sendKeyOld)")
            ? Task.FromResult(
                new SendKeyResult(new ErrorInfo(message: "Precondition failed when creating RebuildSendKey")))
            : PostForKey("rebuildSendKey", new CallBody().Put("sendKeyOld", sendKeyOld).PutOverride(overrideTaxonomy)
                .PutIfSet("overrideChannel", overrideChannel)
                .PutIfSet("overrideExternalSendId", overrideExternalSendId).PutIfSet("setNewSendTime", setNewSendTime)
                .PutNumbered("overrideKey", overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5)
                .PutIfSet("overrideFromClientId", (int?)overrideFromClientId)
                .PutIfSet("overrideToClientId", (int?)overrideToClientId).PutIfSet("overrideToGameId", overrideToGameId)
                .PutIfSet("overrideToSnid", (int?)overrideToSnid).PutIfSet("overrideToCvid", overrideToCvid?.Value)
                .PutIfSet("overrideFromPlayerId", overrideFromPlayerId)
                .PutIfSet("overrideTargetPlayerId", overrideTargetPlayerId)
                .PutIfSet("overrideSendPlayerId", overrideSendPlayerId));

    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string appId) => AskForFlow("getAnalyticsFlow", appId);
    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string appId) =>
        AskForFlow("getSandboxAndAnalyticsFlow", appId);

    // The whole answer is the key. A bare "true" or "false" means that there is none.
    Task<SendKeyResult> PostForKey(string path, CallBody body)
    {
        return Guard(Fail, () =>
        {
            if (!HasSession()) return Refuse(Fail, preconditionMessage);
            var request = Begin();
            request.WriteSerialized(body.Json.ToString());
            WriteCaller(request, "cvid", "clientId");
            return Post(path, request, answer => new SendKeyResult(bool.TryParse(answer, out _) ? null : answer), Fail);
        });

        static SendKeyResult Fail(ErrorInfo error, bool isRetryable) => new(error);
    }

    Task<AnalyticsFlowResult> AskForFlow(string path, string appId)
    {
        return Guard(Fail, () => !HasSession() ? Refuse(Fail, preconditionMessage)
            : serviceClient.RequestJson("track/" + path, WebMethod.Post, new JsonObject { ["appId"] = appId })
                .CallbackOrForwardErrors(ended => ended.Result.ExtractResponse(
                    answer => Read(answer.GetDictionaryOrDefault("data")), Fail)));

        static AnalyticsFlowResult Read(JsonObject data) =>
            new(data.GetString("analyticsFlow", null), data.GetBool("isSandbox", false));

        static AnalyticsFlowResult Fail(ErrorInfo error, bool isRetryable) => new(error);
    }

    bool HasSession() => Preconditions.NotNull(serviceClient.Session, "serviceClient.Session");

    void WriteCaller(JsonFragment request, params ReadOnlySpan<string> members)
    {
        if (members.IsEmpty) return;
        var session = serviceClient.Session!;
        var caller = session.HasPlayerId ? session.PlayerId.ToString() : session.Cvid.ToString();
        var client = StringUtil.ToStringInvariant((int)deviceInfo.GetClientId());
        foreach (var member in members)
        {
            switch (member)
            {
                case "cvid": request.Put(member, caller); break;
                case "clientId": request.Put(member, client); break;
                case "overrideSnid": request.Put(member, StringUtil.ToStringInvariant((int)Snid.Corvane)); break;
                case "fromPrimarySn" or "targetPrimarySn": request.Put(member, (int)session.Snid); break;
                default: request.Put(member, session.Cvid.Value); break;
            }
        }
    }

    static string StartLow(string name) => char.ToLowerInvariant(name[0]) + name[1..];
}
