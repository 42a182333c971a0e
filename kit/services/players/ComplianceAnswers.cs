/*
 * Reads the answers of the compliance service and turns them into typed results.
 * ParseComplianceResponse splits the body into its top-level fields and, going by "status_code",
 * gives "data" to the caller's parser or "error_data" to ComplianceErrorData. A cancelled or
 * faulted task and an unreadable body become error results with a client-side code, so callers
 * have one kind of failure to handle. Refuse makes the same kind of error for a call whose
 * preconditions failed.
 */
namespace Corvane.Services;

/// <summary>
/// Unknown must stay first: ComplianceErrorData.Parse uses the default value for a category that it
/// does not recognise.
/// </summary>
public enum ComplianceServiceErrorCategory { Unknown, Precondition, PlayerDeleted }

/// <summary>What the privacy service had to say against a call.</summary>
public sealed record ComplianceErrorData(
    int Code, ComplianceServiceErrorCategory Category, string? Message, string? Details = null)
{
    const string PlayerDeleted = "Compliance.Player.Deleted";

    public static ComplianceErrorData? Parse(string json) => Parse(new JsonReader(json));

    /// <summary>
    /// Gives null when the reader yields no dictionary. A missing code counts as 0, and only the
    /// exact text "Compliance.Player.Deleted" gives PlayerDeleted; other texts, or none, give
    /// Unknown.
    /// </summary>
    public static ComplianceErrorData? Parse(JsonReader reader) => reader.ReadDictionary() is { } json
        ? new(
            json.GetInt("code", 0),
            json.GetString("category", null) == PlayerDeleted ? ComplianceServiceErrorCategory.PlayerDeleted : default,
            json.GetString("message", null),
            json.GetString("details", null))
        : null;

    public JsonFragment ToJson(bool prettyPrint = false) => ToJson(new JsonFragment(prettyPrint));

    public JsonFragment ToJson(JsonFragment fragment)
    {
        fragment.ObjectBegin();
        fragment.Put("code", Code);
        // Only PlayerDeleted has a text in the JSON. An error with category Precondition is
        // written without one, and would be read back as Unknown.
        if (Category == ComplianceServiceErrorCategory.PlayerDeleted) fragment.Put("category", PlayerDeleted);
        fragment.Put("message", Message);
        fragment.Put("details", Details);
        fragment.ObjectEnd();
        return fragment;
    }

    public string ToString(bool prettyPrint) => ToJson(prettyPrint).ToString();

    public override string ToString() => ToString(prettyPrint: false);
}

public sealed record PlayerGeneratePinResponse(int AppId, Pid PlayerId, string Pin)
{
    public static PlayerGeneratePinResponse? Parse(string json) => Parse(new JsonReader(json));

    /// <summary>
    /// The player and the PIN are required and throw when missing, while a missing app_id becomes
    /// 0. Within ParseComplianceResponse such a throw ends as an unreadable answer.
    /// </summary>
    public static PlayerGeneratePinResponse? Parse(JsonReader reader) => reader.ReadDictionary() is { } json
        ? new(json.GetInt("app_id", 0), new(json.GetLongOrThrow("player_id")), json.GetStringOrThrow("pin"))
        : null;

    public JsonFragment ToJson(bool prettyPrint = false) => ToJson(new JsonFragment(prettyPrint));

    public JsonFragment ToJson(JsonFragment fragment)
    {
        fragment.ObjectBegin();
        fragment.Put("app_id", AppId);
        fragment.Put("player_id", PlayerId.Value);
        fragment.Put("pin", Pin);
        fragment.ObjectEnd();
        return fragment;
    }

    /// <summary>Without the PIN: this text may end up in a log.</summary>
    public string ToString(bool prettyPrint) => (this with { Pin = "..." }).ToJson(prettyPrint).ToString();

    public override string ToString() => ToString(prettyPrint: false);
}

public static class ComplianceServiceUtils
{
    /// <summary>The codes of errors that arise on this side.</summary>
    public const int ClientSideErrorCodeUnknown = 4999, ClientSideErrorCodePreconditions = 4998;

    /// <summary>The body says how the call went, whatever the status of the answer.</summary>
    public static Task<Result<T, ComplianceErrorData>> ParseComplianceResponse<T>(
        Task<ServiceClientResult<string>> task, Func<JsonReader, T?> parseData) => task.Callback(ended =>
        {
            // These two cases come first because reading Result on a cancelled or faulted task
            // throws, and the try block starts only further down.
            if (ended.IsCanceled) return Unknown<T>("Task was canceled.");
            if (ended.IsFaulted) return Unknown<T>("Task was faulted.", ended.Exception);
            ended.Result.PreventUncheckedError();
            try
            {
                // Each field is kept as a reader standing before its value, so "data" and
                // "error_data" are parsed only when chosen. A missing response throws here and is
                // caught below.
                var answer = ServiceUtils.ParseReadOnlyDictionary(new(ended.Result.Response!.Text!), Remember)!;
                // Only 0 is success. With 0 the "data" field must parse to something; with 7, or
                // with no status_code at all, "error_data" must. A missing field or a null from
                // the parser throws into the catch.
                return answer.GetValueOrDefault("status_code")?.ReadInt() == 0
                    ? Result<T, ComplianceErrorData>.Success(parseData(answer["data"]) ?? throw new FormatException())
                    : Fail<T>(ComplianceErrorData.Parse(answer["error_data"]) ?? throw new FormatException());
            }
            catch (Exception e)
            {
                // Exceptions from parseData end here as well, with code 4999 and the exception
                // kept as the cause.
                return Unknown<T>("The answer is unreadable.", e);
            }
        });

    /// <summary>
    /// The task is already finished and no request is made. The text of the failed check goes into
    /// Details, under code 4998.
    /// </summary>
    internal static Task<Result<T, ComplianceErrorData>> Refuse<T>(PreconditionsResult failed) =>
        Task.FromResult(Fail<T>(new(
            ClientSideErrorCodePreconditions, ComplianceServiceErrorCategory.Precondition, "PreconditionFailure",
            failed.ErrorMessage)));

    /// <summary>Passes over a value, and gives a reader that stands before it.</summary>
    static JsonReader Remember(JsonReader reader)
    {
        // The copy has to be made before IgnoreObject moves the shared reader on to the next
        // field, or it would stand behind the value.
        var before = new JsonReader(reader);
        reader.IgnoreObject();
        return before;
    }

    static Result<T, ComplianceErrorData> Unknown<T>(string message, Exception? cause = null) =>
        Fail<T>(new(ClientSideErrorCodeUnknown, ComplianceServiceErrorCategory.Unknown, message), cause);

    static Result<T, ComplianceErrorData> Fail<T>(ComplianceErrorData error, Exception? cause = null) =>
        Result<T, ComplianceErrorData>.Error(error, error.Message, exception: cause);
}
