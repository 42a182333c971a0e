namespace Corvane.Tracking;

/// <summary>The types of calls. Statistics know each by its place in this list, so none may move.</summary>
public static class TrackApi
{
    public static readonly IReadOnlyList<string> Types =
    [
        "unknown", "appFriend", "associate", "auth", "count", "countDetail", "demographic", "economy", "encryptAssociate", "goodsPurchase", "goodsUse",
        "install", "installSendKey", "language", "level", "message", "messageClick", "messageClickSendKey", "messageSendKey", "milestone", "numFriends",
        "payment", "perf", "preInstall", "preinstallSendkey", "session", "social", "socialNetworkTransition", "uninstall", "userAgent", "versionTracker",
        "visit", "visitSendKey",
    ];

    static readonly Dictionary<string, int> ids = Types.Index().ToDictionary(type => type.Item, type => type.Index);

    /// <summary>0 for an unknown type.</summary>
    public static int GetId(string type) => ids.GetValueOrDefault(type);
}
