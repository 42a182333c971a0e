/*
 * Lists the known types of call, each with its text and its number, and finds a type by its text.
 * The single fields are gathered in TrackApis, from which TrackApisTypeMap is made for
 * TrackApiByType. Static fields are initialised from top to bottom, so the types must stay above
 * the list and the list above the map. As a record, a TrackApi equals another with the same text
 * and number.
 */
namespace Corvane.Tracking;

/// <summary>A type of call. Statistics know it by its number, so none may change.</summary>
public sealed record TrackApi(string TrackType, short Id)
{
    /// <summary>
    /// Stands in for a text that is not in the map, and holds number 0 so that the list can start
    /// with it.
    /// </summary>
    public static readonly TrackApi Unknown = new("unknown", 0);
    public static readonly TrackApi LogAppFriend = new("appFriend", 1);
    public static readonly TrackApi LogAssociate = new("associate", 2);
    public static readonly TrackApi LogAuth = new("auth", 3);
    public static readonly TrackApi LogCount = new("count", 4);
    public static readonly TrackApi LogCountDetail = new("countDetail", 5);
    public static readonly TrackApi LogDemographic = new("demographic", 6);
    public static readonly TrackApi LogEconomy = new("economy", 7);
    public static readonly TrackApi LogEncryptAssociate = new("encryptAssociate", 8);
    public static readonly TrackApi LogGoodsPurchase = new("goodsPurchase", 9);
    public static readonly TrackApi LogGoodsUse = new("goodsUse", 10);
    public static readonly TrackApi LogInstall = new("install", 11);
    public static readonly TrackApi LogInstallSendKey = new("installSendKey", 12);
    public static readonly TrackApi LogLanguage = new("language", 13);
    public static readonly TrackApi LogLevel = new("level", 14);
    public static readonly TrackApi LogMessage = new("message", 15);
    public static readonly TrackApi LogMessageClick = new("messageClick", 16);
    public static readonly TrackApi LogMessageClickSendKey = new("messageClickSendKey", 17);
    public static readonly TrackApi LogMessageSendKey = new("messageSendKey", 18);
    public static readonly TrackApi LogMilestone = new("milestone", 19);
    public static readonly TrackApi LogNumFriends = new("numFriends", 20);
    public static readonly TrackApi LogPayment = new("payment", 21);
    public static readonly TrackApi LogPerf = new("perf", 22);
    public static readonly TrackApi LogPreInstall = new("preInstall", 23);
    /// <summary>
    /// The spelling differs from the neighbours, with a small i and a small k. The lookup is
    /// case-sensitive, so "preInstallSendKey" would be answered with Unknown.
    /// </summary>
    public static readonly TrackApi LogPreinstallSendkey = new("preinstallSendkey", 24);
    public static readonly TrackApi LogSession = new("session", 25);
    public static readonly TrackApi LogSocial = new("social", 26);
    public static readonly TrackApi LogSocialNetworkTransition = new("socialNetworkTransition", 27);
    public static readonly TrackApi LogUninstall = new("uninstall", 28);
    public static readonly TrackApi LogUserAgent = new("userAgent", 29);
    public static readonly TrackApi LogVersionTracker = new("versionTracker", 30);
    public static readonly TrackApi LogVisit = new("visit", 31);
    /// <summary>
    /// A further type would take 33 and also has to be appended to TrackApis; without that its text
    /// is not found and gives Unknown. While numbers run without gaps, the position in the list
    /// equals the number: TrackApis[3] is LogAuth.
    /// </summary>
    public static readonly TrackApi LogVisitSendKey = new("visitSendKey", 32);

    /// <summary>In the order of their numbers.</summary>
    public static readonly IReadOnlyList<TrackApi> TrackApis =
    [
        Unknown, LogAppFriend, LogAssociate, LogAuth, LogCount, LogCountDetail, LogDemographic, LogEconomy,
        LogEncryptAssociate, LogGoodsPurchase, LogGoodsUse, LogInstall, LogInstallSendKey, LogLanguage, LogLevel,
        LogMessage, LogMessageClick, LogMessageClickSendKey, LogMessageSendKey, LogMilestone, LogNumFriends,
        LogPayment, LogPerf, LogPreInstall, LogPreinstallSendkey, LogSession, LogSocial, LogSocialNetworkTransition,
        LogUninstall, LogUserAgent, LogVersionTracker, LogVisit, LogVisitSendKey,
    ];

    /// <summary>
    /// ToDictionary throws when two types share a text, and inside a static initialiser that makes
    /// the whole class unusable. Texts must therefore be unique.
    /// </summary>
    public static readonly IReadOnlyDictionary<string, TrackApi> TrackApisTypeMap =
        TrackApis.ToDictionary(api => api.TrackType);

    /// <summary>
    /// A text that is not known gives Unknown and not null, so callers can read its Id without a
    /// check. The text itself must not be null, as a dictionary refuses such a key.
    /// </summary>
    public static TrackApi TrackApiByType(string type) => TrackApisTypeMap.GetValueOrDefault(type, Unknown);
}
