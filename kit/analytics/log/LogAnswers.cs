/*
 * Turns raw answers of the log service into results, for a single call or for a batch. Both
 * readers parse the text through Body and word errors through FormatError. A batch that succeeds
 * as a whole still gets a result of its own for each element of its data list.
 */
namespace Corvane.RemoteLog;

/// <summary>Reads what the log service answers. Throws when an answer lacks what it must have.</summary>
static class LogAnswers
{
    const string internalError = "Internal error.";

    public static Result ReadSingle(ServiceClientResult<string> result)
    {
        if (result.IsSuccessful) return Result.Success();
        var message = Body(result) is { } body ? FormatError(body.GetDictionaryOrThrow("error_data")) : internalError;
        return Result.Error(message: message, innerError: result.ErrorInfo);
    }

    public static LogBatchResult ReadBatch(ServiceClientResult<string> result)
    {
        var body = Body(result);
        if (!result.IsSuccessful)
        {
            // LogQueue puts a failed batch back unless it is refused. Status 400 or 404 is
            // refused; 401, 429 and 503 are not, nor is a call without a response.
            return new(body is null ? "Internal error occurred." : FormatError(body), result.ErrorInfo)
            {
                IsRefused = result.Response is { Status: >= 400 and < 500 and not (401 or 403 or 408 or 429) },
            };
        }
        return body is null ? new(internalError) : new(body.GetListOrThrow<JsonObject>("data").ConvertAll(ReadElement));
    }

    /// <summary>
    /// A list or a plain value also gives null, which the callers word as an internal error.
    /// </summary>
    static JsonObject? Body(ServiceClientResult<string> result) =>
        Json.Deserialize(result.IsSuccessful ? result.ResponseValue : result.Response?.Text) as JsonObject;

    static Result ReadElement(JsonObject element)
    {
        if (element.GetIntOrThrow("status_code") == 0) return Result.Success();
        return Result.Error(message: element.GetValueOrDefault("error_data") switch
        {
            JsonObject { Count: > 0 } error => FormatError(error),
            JsonObject => "",
            var other => StringUtil.ToStringInvariant(other),
        });
    }

    static string FormatError(JsonObject error)
    {
        var code = ConvertInvariant.ToString(error.GetLong("code", 0));
        return $"Error: [ Category = {Text("category")}, Code = {code}, "
            + $"Details = {Text("details")}, Message = {Text("message")} ]";

        string? Text(string key) => error.GetString(key, "<none>");
    }
}
