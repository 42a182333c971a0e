/*
 * Asks the user-data service how far the player's data request has come, and turns the answer into
 * a status with its time. Get sends the question for the session's player and this app, and Parse
 * walks the nested answer by player, then by app, then by attribute. Callers have three special
 * outcomes to tell apart: Failed when the question could not be put or answered, Live when the
 * answer holds no complete request, and null when its date is no number.
 */
namespace Pictaro.Account;

/// <summary>How far the player's request about his data has come, and since when.</summary>
public sealed record ComplianceStateV2(string Status, DateTime Timestamp = default)
{
    public const string Live = "live", Suspended = "suspend", DeletePending = "pending_delete", Deleted = "delete",
        Failed = "failed";

    const string StatusKey = "gdpr_request_status.status", DateKey = "gdpr_request_status.stat_date";

    /// <summary>None for an answer whose date cannot be read.</summary>
    public static async Task<ComplianceStateV2?> Get(ServiceClientBase serviceClient)
    {
        // Stays ahead of the rest, because the session is read below without a null check.
        if (!serviceClient.HasUserAuth)
        {
            Log<ComplianceStateV2>.Error("ComplianceState.Get called without userAuth");
            return new(Failed);
        }
        var app = serviceClient.Settings.CorvaneAppId;
        var player = serviceClient.Session!.PlayerId.ToString();
        var result = await serviceClient.RequestString("/userdata/getUserAttributesV2", WebMethod.Post, new JsonObject
        {
            ["appIds"] = new List<object?> { app },
            ["cvids"] = new List<object?> { player },
            ["userAttrs"] = new List<object?> { StatusKey, DateKey },
        });
        if (result.IsSuccessful) return Parse(result.ResponseValue, player, app);
        Log<ComplianceStateV2>.Error("ComplianceState.Get failed to get results: {0}", result.ErrorInfo);
        return new(Failed);
    }

    public static ComplianceStateV2? Parse(string? answer, string player, string app)
    {
        var apps = (Json.Deserialize(answer) as JsonObject)?.GetValueOrDefault(player) as JsonObject;
        var request = apps?.GetValueOrDefault(app) as JsonObject;
        // A missing player, app, status or date key ends here as Live, and so does an empty
        // status.
        if (request?.GetValueOrDefault(StatusKey) is not string { Length: > 0 } status
            || !request.TryGetValue(DateKey, out var date))
            return new(Live);
        // The date is milliseconds since 1970 in UTC, so 86400000 becomes 2 January 1970. It goes
        // through text first, so a number and a string are read alike.
        return StringUtil.TryParseInvariant(ConvertInvariant.ToString(date), out long milliseconds)
            ? new(status, DateTime.UnixEpoch.AddMilliseconds(milliseconds))
            : null;
    }

    public override string ToString() => FormattableString.Invariant($"[ComplianceState({Status}, {Timestamp}]");
}
