using System.Globalization;

namespace Pictaro.Records;

public sealed partial class LambdaService
{
    const string Documents = "finderDoc";

    /// <summary>
    /// Saves a player's search document whole. It must be read anew when somebody else was faster: "Concurrent
    /// modification detected".
    /// </summary>
    public async Task<FinderQueryResult> UpdateFinderDocument(int? version, JsonObject contents)
    {
        var document = new JsonObject(contents);
        if (version is { } known) document["version"] = known;
        return ReadDocuments(await AskAsPlayer(WebMethod.Put, Documents, document));
    }

    public async Task<FinderQueryResult> GetFinderDocument(long playerId, int version = 0) =>
        ReadDocuments(await AskAsPlayer(WebMethod.Get, $"{Documents}/ownerId/{playerId}/version/{version}"));

    /// <summary>The documents that a query finds lie under "matches".</summary>
    public async Task<FinderQueryResult> FindDocuments(string queryId, JsonObject queryParams) =>
        ReadDocuments(await Ask(
            WebMethod.Post, RecordFunction, Documents, new() { ["queryId"] = queryId, ["params"] = queryParams }));

    /// <summary>
    /// Whoever gets no usable answer is told so by the message "0", "100" or "408". Such a call may be repeated.
    /// </summary>
    static FinderQueryResult ReadDocuments(LambdaAnswer answer)
    {
        if (!answer.HasArrived)
            return new(answer.Status is 100 or 408 ? answer.Status.ToString(CultureInfo.InvariantCulture) : "0",
                new ErrorInfo<FinderServiceError>(FinderServiceError.Unknown, answer.Failure));
        if (answer.Json?.GetValueOrDefault("data") is JsonObject documents) return new(documents);
        var message = answer.ErrorMessage
            ?? (answer.Status == 409 ? "conflict" : "Could not read the search documents.");
        return new(message,
            new ErrorInfo<FinderServiceError>(
                answer.Status == 404 ? FinderServiceError.NotFound : FinderServiceError.Unknown, message));
    }

    /// <summary>The friends on a social network who play as well; or what was wrong.</summary>
    public async Task<Result<List<FriendInfo>, string>> GetFriendsInfo(string userId, int snid)
    {
        var answer = await Ask(WebMethod.Get, SocialPath(userId, snid) + "friends/");
        if (answer.Json is not { } json)
            return Result<List<FriendInfo>, string>.Error(
                $"No ServiceClientResult json data for user: {userId}; snid {snid}");
        if (json.TryGetValue("error", out var error))
            return Result<List<FriendInfo>, string>.Error(ConvertInvariant.ToString(error));
        if (json.GetValueOrDefault("data") is not JsonObject data)
            return Result<List<FriendInfo>, string>.Error("Not a valid json");
        return Result<List<FriendInfo>, string>.Success(
            [.. (data.GetValueOrDefault("friends") as List<object?> ?? []).OfType<JsonObject>()
                .Select(FriendInfo.Parse)]);
    }

    /// <summary>None for somebody whom the network does not know.</summary>
    public async Task<FacebookUserInfo?> GetSnIdUserInfo(string userId, int snid)
    {
        var answer = await Ask(WebMethod.Get, SocialPath(userId, snid) + "userInfo/");
        return answer.Json is { } json && !json.ContainsKey("error")
            ? FacebookUserInfo.Parse(json.GetValueOrDefault("data") as JsonObject)
            : null;
    }

    static string SocialPath(string userId, int snid) =>
        $"friends/app/{GameConstants.AppId}/snId/{snid}/userId/{Uri.EscapeDataString(userId)}/";

    /// <summary>
    /// Has the server send a notice to another player, worded as the experiment says. False when it could not be sent.
    /// </summary>
    public async Task<bool> SendPushNotificationViaLambda(long userId, string userName, string experimentName,
        string eventName)
    {
        var answer = await Ask(WebMethod.Post, PushPath(userId), null,
            GetPushNotificationPayLoad(userName, experimentName));
        if (!answer.HasArrived || answer.Status >= 400) return false;
        var taxonomy = new Taxonomy(Sector: eventName, Variety: ConvertInvariant.ToString(userId));
        CvTrackManager.Instance.LogMessage([], "push_notif", taxonomy: taxonomy, status: "send");
        return true;
    }

    /// <summary>The same, worded as one of the server's templates.</summary>
    public Task SendPushNotificationViaLambda(long userId, string userName, int templateId) =>
        Ask(WebMethod.Post, $"{PushPath(userId)}/userName/{Uri.EscapeDataString(userName)}/templateId/{templateId}");

    static string PushPath(long userId) => $"push_notification/app/{GameConstants.AppId}/userId/{userId}";

    static JsonObject GetPushNotificationPayLoad(string userName, string experimentName) => new()
    {
        ["params"] = new JsonObject { ["username"] = userName },
        ["experiment"] = new JsonObject
        {
            ["assignments"] = new List<object?> { new JsonObject { ["experiment"] = experimentName } },
            ["environment"] = OvraManager.Environment,
        },
    };
}
