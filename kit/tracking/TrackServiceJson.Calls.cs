using System.Runtime.CompilerServices;

namespace Corvane.Tracking;

// Calls of fixed types, each sent to a path of its own, and questions to the service.
public sealed partial class TrackServiceJson
{
    static readonly Task<Result> preconditionFailed = Task.FromResult(Result.Error(message: "Precondition failed"));

    public override Task<Result> LogAuth(string? authFlow, DateTime? authTime = null, string? ip = null, bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Cvid? connectedCvid = null, string? sessionId = null, DateTime? clientDeviceTs = null)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(authFlow, "authFlow");
        checks.NotNull(sessionId, "sessionId");
        return checks.IsSuccessful
            ? base.LogAuth(authFlow, authTime, ip, ssoStatus, connectedSnUid, connectedSnid, connectedCvid, sessionId, clientDeviceTs) : preconditionFailed;
    }

    protected override Task<Result> Log(Pid? player, Func<JsonTrackCallFactory, Pid, JsonTrackCall?> create, [CallerMemberName] string operation = "") =>
        (player ?? serviceClient.Session?.PlayerId) is { } known ? Log(factory => create(factory, known), operation) : preconditionFailed;

    protected override Task<Result> Log(Func<JsonTrackCallFactory, JsonTrackCall?> create, [CallerMemberName] string operation = "")
    {
        var type = StartLow(operation["Log".Length..]);
        // Messages name their sender or receiver, and most of them name him instead of whoever the request speaks for.
        var role = type switch { "message" or "messageSendKey" => "from", "messageClick" or "messageClickSendKey" => "target", _ => null };
        if (role is not null && !ServicesPreconditions.HasUserAuth(serviceClient)) return preconditionFailed;
        trackHooks.RaiseTrackCallsGenerated(type, 1);
        if (create(calls) is not { IsValid: true } call) return preconditionFailed;

        var hasStandardProps = role is null || type == "messageClickSendKey";
        return Post(StartLow(operation), request =>
        {
            request.WriteSerialized(call.SerializeData());
            if (role is null) return;
            var session = serviceClient.Session!;
            request.Put(role + "PrimarySn", (int)session.Snid);
            request.Put(role + "PrimaryCvid", session.Cvid.Value);
            if (hasStandardProps) return;
            WriteCaller(request);
            request.Put("overrideSnid", StringUtil.ToStringInvariant((int)Snid.Corvane));
        }, body => body == "true" ? Result.Success() : Result.Error(body, "Server returned unrecognized data for track call."),
            (error, _) => Result.Error(error, useErrorInfo: true), hasStandardProps);
    }

    public override Task<SendKeyResult> BuildSendKey(string? channel, Taxonomy? taxonomy = null, int? externalSendId = null, ClientId? fromClientId = null, ClientId? toClientId = null,
        int? toGameId = null, Snid? toSnid = null, Cvid? toCvid = null, Pid? fromPlayerId = null, Pid? targetPlayerId = null, Pid? sendPlayerId = null) =>
        PostForKey("buildSendKey", new CallBody().Put("channel", channel).Put(taxonomy).PutIfSet("externalSendId", externalSendId)
            .PutIfSet("fromClientId", (int?)fromClientId).PutIfSet("toClientId", (int?)toClientId).PutIfSet("toGameId", toGameId).PutIfSet("toSnid", (int?)toSnid)
            .PutIfSet("toCvid", toCvid?.Value).PutIfSet("fromPlayerId", fromPlayerId).PutIfSet("targetPlayerId", targetPlayerId).PutIfSet("sendPlayerId", sendPlayerId));

    public override Task<SendKeyResult> RebuildSendKey(string? sendKeyOld, string? overrideChannel = null, Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null, string? overrideKey4 = null, string? overrideKey5 = null,
        bool? setNewSendTime = null, ClientId? overrideFromClientId = null, ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        Cvid? overrideToCvid = null, Pid? overrideFromPlayerId = null, Pid? overrideTargetPlayerId = null, Pid? overrideSendPlayerId = null) =>
        !Preconditions.NotNullOrEmpty(sendKeyOld, "!string.IsNullOrEmpty(sendKeyOld)")
            ? Task.FromResult(new SendKeyResult(new ErrorInfo(message: "Precondition failed when creating RebuildSendKey")))
            : PostForKey("rebuildSendKey", new CallBody().Put("sendKeyOld", sendKeyOld).PutOverride(overrideTaxonomy).PutIfSet("overrideChannel", overrideChannel)
                .PutIfSet("overrideExternalSendId", overrideExternalSendId).PutIfSet("setNewSendTime", setNewSendTime)
                .PutNumbered("overrideKey", overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5)
                .PutIfSet("overrideFromClientId", (int?)overrideFromClientId).PutIfSet("overrideToClientId", (int?)overrideToClientId).PutIfSet("overrideToGameId", overrideToGameId)
                .PutIfSet("overrideToSnid", (int?)overrideToSnid).PutIfSet("overrideToCvid", overrideToCvid?.Value).PutIfSet("overrideFromPlayerId", overrideFromPlayerId)
                .PutIfSet("overrideTargetPlayerId", overrideTargetPlayerId).PutIfSet("overrideSendPlayerId", overrideSendPlayerId));

    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string appId) => AskForFlow("getAnalyticsFlow", appId);
    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string appId) => AskForFlow("getSandboxAndAnalyticsFlow", appId);

    // The whole answer is the key. A bare "true" or "false" means that there is none.
    Task<SendKeyResult> PostForKey(string path, CallBody body) => Post(path, request =>
    {
        request.WriteSerialized(body.Json.ToString());
        WriteCaller(request);
    }, answer => new SendKeyResult(bool.TryParse(answer, out _) ? null : answer), (error, _) => new(error), withStandardProps: false);

    Task<AnalyticsFlowResult> AskForFlow(string path, string appId) => serviceClient.Session is null
        ? Task.FromResult(new AnalyticsFlowResult(new ErrorInfo(message: "Precondition failed")))
        : serviceClient.RequestJson("track/" + path, WebMethod.Post, new JsonObject { ["appId"] = appId }).CallbackOrForwardErrors(ended => ended.Result.ExtractResponse(answer =>
        {
            var data = answer.GetDictionaryOrDefault("data");
            return new AnalyticsFlowResult(data.GetString("analyticsFlow", null), data.GetBool("isSandbox", false));
        }, (error, _) => new(error)));

    void WriteCaller(JsonFragment request)
    {
        var session = serviceClient.Session!;
        request.Put("cvid", session.HasPlayerId ? session.PlayerId.ToString() : session.Cvid.ToString());
        request.Put("clientId", StringUtil.ToStringInvariant((int)deviceInfo.GetClientId()));
    }

    static string StartLow(string name) => char.ToLowerInvariant(name[0]) + name[1..];
}
