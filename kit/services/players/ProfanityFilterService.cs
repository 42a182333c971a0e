/*
 * Client of the profanity filter service: it lists languages, blots out or tags bad words, splits
 * texts into words and tells whether texts are profane. Calls with texts go through Post, which
 * checks the input and builds the body, and the language lists go through List; both end in Ask,
 * which sends the request and applies the given read function. The overloads for one text send a
 * list of one and unwrap the answer with TakeOnly. Input that fails the checks gives
 * PreconditionFailure, and no request is made.
 */
using System.Collections.ObjectModel;

namespace Corvane.Services;

public enum ProfanityFilterError
{
    /// <summary>
    /// The values are all below zero, so a default of 0 matches none of the members.
    /// </summary>
    Unknown = -1,
    InternalError = -2,
    PreconditionFailure = -3,
}

/// <summary>Ways of writing bad words that the filter is to see through.</summary>
public enum ProfanityFeatureType { LeetSpeak, TxtSpeak, Confusables }

/// <summary>What the filter does to a bad word: blot it out, or mark it.</summary>
public enum ProfanityOperationType { WildCard, Tag }

/// <summary>A text to check. Several languages are separated by commas.</summary>
public readonly record struct ProfanityData(string Text, string LanguageCode);

/// <summary>Only of a profane text are the rest of it and the bad words known.</summary>
public sealed record FilterProfaneIdsResult(
    bool Profane, string? Filtered = null, IReadOnlyList<string>? ProfaneTokens = null);

/// <summary>Finds bad words in what players write.</summary>
public sealed class ProfanityFilterService(ServiceClientBase serviceClient)
{
    /// <summary>
    /// Not used by default: a call without features sends null under "features", and a caller who
    /// wants them all passes this list.
    /// </summary>
    public static readonly IReadOnlyList<ProfanityFeatureType> AllFeatures =
        [ProfanityFeatureType.LeetSpeak, ProfanityFeatureType.Confusables, ProfanityFeatureType.TxtSpeak];

    public Task<Result<List<string>, ProfanityFilterError>> ListSupportedLanguages() => List("languages");
    public Task<Result<List<string>, ProfanityFilterError>> ListSubstringFilteringSupportedLanguages() =>
        List("languages/substr");

    /// <summary>The texts with their bad words blotted out.</summary>
    public Task<Result<ReadOnlyCollection<string>, ProfanityFilterError>> FilterOut(
        IEnumerable<ProfanityData> dataList, IEnumerable<ProfanityFeatureType>? features = null) =>
        Post("filter", dataList, features, ProfanityOperationType.WildCard, ReadTexts);

    /// <summary>
    /// Goes through the list overload, so a null text is refused there just as in a longer list.
    /// </summary>
    public Task<Result<string, ProfanityFilterError>> FilterOut(string text, string languageCode) =>
        TakeOnly(FilterOut([new(text, languageCode)]));

    /// <summary>The texts with a mark where they are bad.</summary>
    public Task<Result<ReadOnlyCollection<string>, ProfanityFilterError>> TagOut(
        IEnumerable<ProfanityData> dataList, IEnumerable<ProfanityFeatureType>? features = null) =>
        Post("filter", dataList, features, ProfanityOperationType.Tag, ReadTexts);

    public Task<Result<string, ProfanityFilterError>> TagOut(string text, string languageCode) =>
        TakeOnly(TagOut([new(text, languageCode)]));

    /// <summary>
    /// Passes no operation, so the body has no "operation" field; only the "filter" calls send one.
    /// </summary>
    public Task<Result<ReadOnlyCollection<List<string>>, ProfanityFilterError>> BreakToWords(
        IEnumerable<ProfanityData> dataList, IEnumerable<ProfanityFeatureType>? features = null) =>
        Post("breakToWords", dataList, features, null, ReadWords);

    public Task<Result<List<string>, ProfanityFilterError>> BreakToWords(string text, string languageCode) =>
        TakeOnly(BreakToWords([new(text, languageCode)]));

    /// <summary>
    /// Entries of "data" that are not JSON objects are skipped, while a missing "data" or an
    /// incomplete verdict throws.
    /// </summary>
    public Task<Result<ReadOnlyCollection<FilterProfaneIdsResult>, ProfanityFilterError>> FilterProfaneIds(
        IEnumerable<ProfanityData> dataList, IEnumerable<ProfanityFeatureType>? features = null) =>
        Post("filterProfaneIDs", dataList, features, null,
            answer => answer.GetListOrThrow<object>("data").OfType<JsonObject>().Select(ReadVerdict));

    /// <summary>
    /// Asks for the full verdict and keeps one flag of it. A failed call stays an error and does
    /// not turn into false.
    /// </summary>
    public async Task<Result<bool, ProfanityFilterError>> ContainsProfanity(string text, string languageCode) =>
        (await TakeOnly(FilterProfaneIds([new(text, languageCode)]))).Map(verdict => verdict.Profane);

    /// <summary>
    /// There is no input to check here but the sign-in, so the checks of Post are not needed.
    /// </summary>
    Task<Result<List<string>, ProfanityFilterError>> List(string call) =>
        ServicesPreconditions.HasUserOrInternalAuth(serviceClient)
            ? Ask(WebMethod.Get, call, null, ReadTexts)
            : Refuse<List<string>>("Authentication information is missing from the service client");

    Task<Result<ReadOnlyCollection<T>, ProfanityFilterError>> Post<T>(
        string call, IEnumerable<ProfanityData> dataList, IEnumerable<ProfanityFeatureType>? features,
        ProfanityOperationType? operation, Func<JsonObject, IEnumerable<T>> read)
    {
        // Both checks are made before the texts are touched, as a null list could not be
        // enumerated.
        var checks = new MultiPreconditions();
        checks.NotNull(dataList, "dataList");
        checks.HasUserOrInternalAuth(serviceClient);
        if (!checks.IsSuccessful) return Refuse<ReadOnlyCollection<T>>(checks.ErrorMessage);
        // Enumerated once and kept, because the texts are gone through twice below and a lazy
        // sequence might give something else the second time.
        var texts = dataList.ToList();
        // One null text refuses the whole call. An empty list passes this check and is sent.
        if (!texts.TrueForAll(data => Preconditions.NotNull(data.Text, "text")))
            return Refuse<ReadOnlyCollection<T>>("text cannot be null");

        var body = new JsonObject { ["features"] = features?.Select(ToText).ToList() };
        // The field is added only when there is an operation, unlike "features", which is present
        // even when null.
        if (operation is { } wanted) body["operation"] = ToText(wanted);
        body["data"] = texts.ConvertAll(data => new JsonObject { ["text"] = data.Text, ["lang"] = data.LanguageCode });
        // ToList makes the lazy readers do their work here, so a malformed entry throws while the
        // answer is being extracted and not later in the caller's loop.
        return Ask(WebMethod.Post, call, body, answer => read(answer).ToList().AsReadOnly());
    }

    /// <summary>
    /// Gives the names used in the request body, which differ from the member names. A value
    /// outside the enum, such as (ProfanityFeatureType)9, is logged and becomes a null entry in the
    /// list.
    /// </summary>
    static string? ToText(ProfanityFeatureType feature)
    {
        switch (feature)
        {
            case ProfanityFeatureType.LeetSpeak: return "leet_speak";
            case ProfanityFeatureType.TxtSpeak: return "txt_speak";
            case ProfanityFeatureType.Confusables: return "confusables";
            default:
                Log<ProfanityFilterService>.Error("Unexpected ProfanityFeatureType found with value {0}", feature);
                return null;
        }
    }

    /// <summary>
    /// Works like the overload for features; here an undeclared value leaves null under
    /// "operation".
    /// </summary>
    static string? ToText(ProfanityOperationType operation)
    {
        switch (operation)
        {
            case ProfanityOperationType.WildCard: return "wildcard";
            case ProfanityOperationType.Tag: return "tag";
            default:
                Log<ProfanityFilterService>.Error("Unexpected ProfanityOperationType found with value {0}", operation);
                return null;
        }
    }

    /// <summary>
    /// Serves the language lists as well as filtered texts. Entries that are not strings are
    /// dropped, so the list can be shorter than "data"; ReadWords is stricter and throws on a word
    /// that is not a string.
    /// </summary>
    static List<string> ReadTexts(JsonObject answer) => [.. answer.GetListOrDefault<object>("data").OfType<string>()];

    /// <summary>
    /// The outer list is fetched at once, but the words are converted only when Post enumerates the
    /// result.
    /// </summary>
    static IEnumerable<List<string>> ReadWords(JsonObject answer) => answer.GetListOrThrow<List<object?>>("data")
        .Select(words => CollectionsUtil.ListObjectToListT<string>(words, throwOnError: true));

    /// <summary>
    /// The filtered text and the tokens are required only when "profane" is true. Otherwise they
    /// are not read and stay null in the result.
    /// </summary>
    static FilterProfaneIdsResult ReadVerdict(JsonObject entry) => entry.GetBoolOrThrow("profane")
        ? new(true, entry.GetStringOrThrow("filtered"), entry.GetListOrThrow<string>("profaneTokens").AsReadOnly())
        : new(false);

    /// <summary>
    /// Shared end of List and Post. The read function gets the whole answer object and picks out
    /// "data" itself.
    /// </summary>
    Task<Result<T, ProfanityFilterError>> Ask<T>(
        WebMethod method, string call, JsonObject? body, Func<JsonObject, T> read) =>
        serviceClient.RequestJson($"profanityfilter/v2/app/{serviceClient.Settings.CorvaneAppId}/{call}", method, body)
            .CallbackDisposeRequestOnSuccess()
            .ExtractResponse(ProfanityFilterError.Unknown, ProfanityFilterError.InternalError, read);

    /// <summary>
    /// Returns a finished task, so callers handle a refusal in the same way as an answer from the
    /// service.
    /// </summary>
    static Task<Result<T, ProfanityFilterError>> Refuse<T>(string message) =>
        Task.FromResult(Result<T, ProfanityFilterError>.Error(ProfanityFilterError.PreconditionFailure, message));

    /// <summary>
    /// Unwraps the answer to a call that sent one text: a list holding just "a ***" gives "a ***".
    /// If there are more entries, only the first counts.
    /// </summary>
    static async Task<Result<T, ProfanityFilterError>> TakeOnly<T>(
        Task<Result<ReadOnlyCollection<T>, ProfanityFilterError>> asking)
    {
        var result = await asking;
        // A successful but empty list has no first entry and would make the index throw, so it
        // becomes an Unknown error. A failed result goes to Map, which carries its error over to
        // the new type.
        return result is { IsSuccessful: true, SuccessValue: [] }
            ? Result<T, ProfanityFilterError>.Error(ProfanityFilterError.Unknown, "The answer is empty.")
            : result.Map(texts => texts[0]);
    }
}

public sealed class CvkDependencyServicesProfanityFilter : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new ProfanityFilterService(init.Get<ServiceClientBase>()));
}
