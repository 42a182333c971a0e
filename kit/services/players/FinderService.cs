/*
 * Talks to the finder service, which keeps JSON documents in named indexes and searches them. The
 * public methods choose the web method, the end of the path and the body; Ask puts the full path
 * together, sends the request and makes a FinderQueryResult of the answer. That result holds the
 * answer's "data" object, or an error wrapped around the one from the request.
 */
namespace Corvane.Services;

public enum FinderServiceError { Unknown, Internal, NotFound }

/// <summary>
/// A document, or under "matches" the documents that were found. What the service had against it is the inner error.
/// </summary>
public sealed class FinderQueryResult : Result
{
    public FinderQueryResult(JsonObject results) => Results = results;
    public FinderQueryResult(string? message, ErrorInfo? innerError, Exception? exception = null)
        : base(new ErrorInfo(null, message, innerError, exception)) { }
    /// <summary>
    /// Stays an empty object after an error, never null, so an empty one does not by itself mean
    /// that nothing was found.
    /// </summary>
    public JsonObject Results { get; } = [];
}

/// <summary>Keeps documents in an index, and finds them by queries that the service knows by name.</summary>
public sealed class FinderService(ServiceClientBase serviceClient)
{
    /// <summary>
    /// The member names serve as keys for the service's errors: "NotFound" leads to
    /// FinderServiceError.NotFound. Renaming a member changes the text that is matched.
    /// </summary>
    static readonly Dictionary<string, FinderServiceError> serviceErrors = Enum.GetValues<FinderServiceError>()
        .ToDictionary(error => error.ToString());

    public Task<FinderQueryResult> CreateIndex(string index, string settingsId) =>
        Ask(WebMethod.Put, index, "", new() { ["settingsId"] = settingsId });
    public Task<FinderQueryResult> SetIndexMapping(string index, string mappingId) =>
        Ask(WebMethod.Put, index, "/mapping", new() { ["mappingId"] = mappingId });
    public Task<FinderQueryResult> GetIndexMapping(string index) => Ask(WebMethod.Get, index, "/mapping", null);

    /// <summary>With a version the call only works while that is the current one.</summary>
    public Task<FinderQueryResult> UpdateDocument(string index, string id, int? version, JsonObject contents) =>
        Ask(WebMethod.Put, index, Document(id, version), contents);
    /// <summary>
    /// Without a version the path has no version query, so the call is not tied to one.
    /// </summary>
    public Task<FinderQueryResult> GetDocument(string index, string id, int? version = null) =>
        Ask(WebMethod.Get, index, Document(id, version), null);
    public Task<FinderQueryResult> DeleteDocument(string index, string id, int? version = null) =>
        Ask(WebMethod.Delete, index, Document(id, version), null);

    /// <summary>
    /// The query's name and its parameters travel in the body, so nothing of them needs escaping
    /// for the path.
    /// </summary>
    public Task<FinderQueryResult> FindDocuments(string index, string queryId, JsonObject queryParams) =>
        Ask(WebMethod.Post, index, "/search", new() { ["queryId"] = queryId, ["params"] = queryParams });

    /// <summary>
    /// Escaping keeps an id within its path segment: "a/b" with version 3 gives
    /// "/id/a%2Fb?version=3". A null id is taken as empty, because EscapeDataString throws on null.
    /// </summary>
    static string Document(string id, int? version) =>
        $"/id/{Uri.EscapeDataString(id ?? "")}{(version is { } known ? $"?version={known}" : "")}";

    /// <summary>
    /// Escapes the index but adds the call text as it is, so whoever builds that text must escape
    /// it, as Document does.
    /// </summary>
    async Task<FinderQueryResult> Ask(WebMethod method, string index, string call, JsonObject? body)
    {
        var path = $"finder/app/{serviceClient.Settings.CorvaneAppId}/index/{Uri.EscapeDataString(index ?? "")}{call}";
        var result = await serviceClient.RequestJson(path, method, body).CallbackDisposeRequestOnSuccess();
        // The answer must have a "data" object, or the reading throws. In an error result the
        // message is repeated on the outside and the full error sits within.
        return result.ExtractResponse(
            serviceErrors, FinderServiceError.Unknown, FinderServiceError.Internal,
            answer => new FinderQueryResult(answer.GetDictionaryOrThrow("data")),
            error => new FinderQueryResult(error.Message, error));
    }
}

public sealed class CvkDependencyServicesFinder : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new FinderService(init.Get<ServiceClientBase>()));
}
