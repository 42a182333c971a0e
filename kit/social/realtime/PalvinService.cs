namespace Corvane.Social;

/// <summary>
/// Why a message was not published. The code is the status of the answer, 1 when something was missing before the
/// call, and 0 for other troubles on this side.
/// </summary>
public sealed record PalvinServiceError(int Code, string? Category, string? Message)
{
    public static PalvinServiceError? Parse(JsonReader? reader) => reader?.ReadObject() is JsonObject json
        ? new(json.GetInt("code", 0), json.GetString("category", null), json.GetString("message", null))
        : null;

    public JsonObject ToJson() => new() { ["code"] = Code, ["category"] = Category, ["message"] = Message };

    public override string ToString() => Json.Serialize(ToJson());
}

/// <summary>
/// Pushes messages to others through the realtime service. Only for those who sign in as the application itself.
/// </summary>
public sealed class PalvinService(ServiceClientBase serviceClient)
{
    /// <summary>Each of the players hears it under the name of the service.</summary>
    public Task<Result<PalvinServiceError>> PublishToPlayerIds(
        IReadOnlySet<Pid>? playerIds, string serviceName, string message)
    {
        var checks = new MultiPreconditions();
        checks.True(playerIds is { Count: > 0 }, "playerIds cannot be null or empty");
        checks.NotNullOrEmpty(serviceName, "serviceName");
        checks.NotNullOrEmpty(message, "message");
        return Publish(checks, "palvin/sendTindraMessage", () => new()
        {
            ["toCvids"] = playerIds!.Select(player => (object?)player.ToString()).ToList(),
            ["serviceName"] = serviceName,
            ["msg"] = message,
        }, CheckStatus);
    }

    /// <summary>Everybody who plays hears it.</summary>
    public Task<Result<PalvinServiceError>> PublishToApp(string type, string message)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(type, "type");
        checks.NotNull(message, "message");
        return Publish(checks, "palvin/publish-to-app", () => new() { ["type"] = type, ["msg"] = message },
            CheckAnswer);
    }

    async Task<Result<PalvinServiceError>> Publish(
        MultiPreconditions checks, string path, Func<JsonObject> body,
        Func<ServiceClientResult<string>, Result<PalvinServiceError>> check)
    {
        checks.CheckForFailure(ServicesPreconditions.HasInternalAuth(serviceClient));
        if (!checks.IsSuccessful) return Fail(1, "client.precondition", checks.ErrorMessage);
        try
        {
            var result = await serviceClient.RequestString(path, WebMethod.Post, Json.Serialize(body()))
                .CallbackDisposeRequestOnSuccess();
            result.DiscardErrors();
            return check(result);
        }
        catch (OperationCanceledException)
        {
            return Fail(0, "client.canceled", "Task was canceled.");
        }
        catch (Exception e)
        {
            return Fail(0, "client.faulted", "Task was faulted.", e);
        }
    }

    static Result<PalvinServiceError> CheckStatus(ServiceClientResult<string> result)
    {
        if (result is { IsSuccessful: true, Response.Status: 200 }) return Result<PalvinServiceError>.Success();

        // A call that broke off or ran out of time has an answer too, but none of the service's.
        var timedOut = result.ErrorInfo?.Error.ErrorType == TransportError.Timeout;
        if (timedOut || result.Response is not { Status: not (0 or 200) } refusal)
            return Fail(0, "service.failed", "Service returned unsuccessful ");
        return Fail(
            refusal.Status,
            refusal.GetHeader("Error-Category") ?? "unknown",
            refusal.GetHeader("Error-Message") ?? "unknown service failure");
    }

    static Result<PalvinServiceError> CheckAnswer(ServiceClientResult<string> result) =>
        result.ParseCvsr(data => data?.ReadBool() == true, PalvinServiceError.Parse)?.Result.Match(
            wasPublished =>
                wasPublished
                    ? Result<PalvinServiceError>.Success()
                    : Fail(0, "client.failed", "Service returned successful cvsr response with false boolean"),
            error => error is null ? null : Result<PalvinServiceError>.Error(error, error.Message))
        ?? Fail(0, "service.failed", "Service returned unsuccessful ");

    static Result<PalvinServiceError> Fail(int code, string category, string? message, Exception? cause = null) =>
        Result<PalvinServiceError>.Error(new(code, category, message), message, exception: cause);
}
