/*
 * Builds the search parameters for each recommendation rule and keeps track of who must not be
 * found. RecommendedPlayerCacheManager asks GetQueryParamsForRule, which picks the method of the
 * rule; that one adds its own thresholds to the parameters all searches share.
 * Recommendations.Choose fills RecentRecommendedPlayer, and some time after the experiments have
 * loaded a copy of it becomes ExcludeRecentPlayersList, which later searches leave out. Thresholds
 * are read at each call, so parameters built before the experiments have arrived hold zeros.
 */
namespace Pictaro.Opponents;

/// <summary>Asks for players who suit this one, and tells the others' searches what kind of player he is.</summary>
public sealed partial class PlayerRecommendationManager
{
    /// <summary>Only whoever has opened a game within so many days is recommended.</summary>
    public const int MatchMakingRulesWindowSize = 7;
    public const int MaxNumOfActiveTurns = 100;
    /// <summary>
    /// Together with MaxNumOfActiveTurns, which goes with each search, this makes CurrentTurns ask
    /// for 5 to 100 active turns.
    /// </summary>
    const int FewestTurnsOfBusyPlayer = 5;
    public const int PageSize = 80;

    public static PlayerRecommendationManager Instance => Game.Get<PlayerRecommendationManager>();

    /// <summary>Everybody who has been shown as a recommendation in this run.</summary>
    public HashSet<long> RecentRecommendedPlayer { get; } = [];

    /// <summary>Those of them who are not asked for again.</summary>
    public IReadOnlyList<long> ExcludeRecentPlayersList { get; private set; } = [];

    static PlayerManager Player => PlayerManager.Instance;
    static OvraMatchMakingManager Limits => OvraMatchMakingManager.Instance;
    static long Now => (long)PXTimeUtil.UnixTimestamp;

    /// <summary>
    /// Compares dates, not hours: from 23:59 to 00:01 a day has ended, from 00:01 to 23:59 it has
    /// not. A clock set back to an earlier date ends no day.
    /// </summary>
    static bool HasDayEnded => PXTimeUtil.CurrentTime().Date > Player.CurrentDay.Date;

    public void Initialize()
    {
        // The steps depend on their order: if one throws, those after it are skipped. Without the
        // last one shown players would not become excluded.
        try
        {
            Renewal.WhenPlayerIsThere(BeginDay);
            // Keeps the player out of his own recommendations, since both the searches and Choose
            // look at this list. An id of 0 or less is not added, nor one that is already there.
            if (Player.PlayerId > 0 && !Player.ExcludedPlayerIds.Contains(Player.PlayerId))
                Player.UpdateExcludedPlayerIds(Player.PlayerId);
            OvraManager.Instance.AddOnOVRALoadCompletedCallback(OnOVRALoadCompleted);
        }
        catch (Exception e)
        {
            // The game can be played without recommendations.
            Log<PlayerRecommendationManager>.Error("Player Progress Date Parse Error: {0}", e.Message);
        }
    }

    /// <summary>
    /// CountTurn makes the same check at each turn, for a game that stays open past midnight.
    /// </summary>
    static void BeginDay()
    {
        if (HasDayEnded) Player.UpdateCurrentDay();
    }

    /// <summary>
    /// The flag is not looked at: the settings in force decide. While the feature is off no copy is
    /// scheduled.
    /// </summary>
    public void OnOVRALoadCompleted(bool success)
    {
        var settings = OvraMatchMakingManager.Instance;
        if (!settings.MMMasterDataRecoFeatureEnabled) return;
        DelayRoutineManager.Instance.StartRoutine(
            RefreshRecentRecommendedPlayers(settings.MMMasterDataRecentRecommendRemoveInterval));
    }

    /// <summary>
    /// The set is copied when the delay ends, not when the routine starts. With a delay of 60
    /// seconds, somebody shown after 20 is excluded, somebody shown after 90 only by the next run.
    /// </summary>
    public IEnumerator<object?> RefreshRecentRecommendedPlayers(float delay) =>
        DelayRoutineManager.StartAfterDelay(delay, () => ExcludeRecentPlayersList = [.. RecentRecommendedPlayer]);

    /// <summary>
    /// Union lists an id once even if several sources have it. The cache manager passes false for a
    /// second search when the first has found nobody; blocked players stay out even then.
    /// </summary>
    public List<object?> GetExcludedPlayerIds(bool withRecent = true) => FinderManager.GetPlayersListQueryParams(
        [.. Player.ExcludedPlayerIds.Union(withRecent ? ExcludeRecentPlayersList : [])
            .Union(FriendManager.Instance.GetAllBlockedPlayerIds())]) ?? [];

    /// <summary>The parameters of a rule's search; none for a rule without one.</summary>
    public JsonObject? GetQueryParamsForRule(string? rule) => rule switch
    {
        PVPResponseTime => GetQueryParamsForPvpResponseTime(),
        EasyPicker => GetQueryParamsForEasyPicker(),
        MediumPicker => GetQueryParamsForMediumPicker(),
        HardPicker => GetQueryParamsForHardPicker(),
        SpecialPicker => GetQueryParamsForSpecialPicker(),
        GSR => GetQueryParamsForGSR(),
        DWGSR => GetQueryParamsForDWGSR(),
        DrawingsCount => GetQueryParamsForDrawingsCount(),
        RMAR => GetQueryParamsForRMAR(),
        LastOnlineTime => GetQueryParamsForLastOnlineTime(),
        LastActiveTime => GetQueryParamsForLastActiveTime(),
        PlayerLevel => GetQueryParamsForPlayerLevel(),
        CurrentTurns => GetQueryParamsForCurrentTurns(),
        _ => null,
    };

    // Values that are texts name fields of the documents.
    public JsonObject GetQueryParamsForPvpResponseTime() =>
        Query(("pvpResponseTime", "pvpResponseTime"), ("fastResponseTime", Limits.MMPlayerProfileFastResponseTime));

    /// <summary>
    /// The second text must match the key under which CountWord publishes the average to the
    /// player's document; if only one is renamed, the search compares a field that is no longer
    /// written. The other rules on published metrics depend on their keys in the same way.
    /// </summary>
    public JsonObject GetQueryParamsForEasyPicker() =>
        Query(("easyPicker", "easyWordPicked"), ("minEasyPicker", Limits.MMPlayerProfileEasyPickerScore));

    public JsonObject GetQueryParamsForMediumPicker() =>
        Query(("mediumPicker", "mediumWordPicked"), ("minMediumPicker", Limits.MMPlayerProfileMediumPickerScore));

    public JsonObject GetQueryParamsForHardPicker() =>
        Query(("hardPicker", "hardWordPicked"), ("minHardPicker", Limits.MMPlayerProfileHardPickerScore));

    public JsonObject GetQueryParamsForSpecialPicker() =>
        Query(("specialPicker", "specialWordPicked"), ("minSpecialPicker", Limits.MMPlayerProfileSpecialPickerScore));

    public JsonObject GetQueryParamsForGSR() =>
        Query(("gsr", "guessSuccessRate"), ("minGSR", Limits.MMPlayerProfileGoodGuesserScore));

    /// <summary>
    /// A good drawer is known by how often opponents guess his drawings, while GSR goes by the
    /// player's own guesses.
    /// </summary>
    public JsonObject GetQueryParamsForDWGSR() =>
        Query(("dwgsr", "drawnWordGuessSuccessRate"), ("minDWGSR", Limits.MMPlayerProfileGoodDrawerScore));

    public JsonObject GetQueryParamsForDrawingsCount() =>
        Query(("noOfDrawings", "drawingsCount"), ("minDrawingCount", Limits.MMPlayerProfileHighDrawingCount));

    public JsonObject GetQueryParamsForRMAR() =>
        Query(("playerRMAR", "randomMatchAcceptanceRate"), ("minRMAR", Limits.MMPlayerProfileHighRandomAcceptanceRate));

    /// <summary>
    /// Sends the earliest time allowed, in Unix seconds: at 1000000 with an interval of 600 it is
    /// 999400.
    /// </summary>
    public JsonObject GetQueryParamsForLastOnlineTime() =>
        Query(("lastOnlineTime", Now - Limits.MMPlayerProfileOnlineTimeInterval));

    public JsonObject GetQueryParamsForLastActiveTime() =>
        Query(("recentlyactiveTime", Now - Limits.MMPlayerProfileRecentlyActiveTime));

    public JsonObject GetQueryParamsForPlayerLevel()
    {
        var (level, range) = (WordManager.Instance.CurrentLevel, Limits.MMPlayerProfileSimilarLevelRange);
        return Query(("playerLevel", "level"), ("minPlayerLevel", level - range), ("maxPlayerLevel", level + range));
    }

    public JsonObject GetQueryParamsForCurrentTurns() => Query(("minActiveTurns", FewestTurnsOfBusyPlayer));

    /// <summary>Adds what the searches of all rules have in common.</summary>
    public JsonObject GetQueryParamsForRecommendation(JsonObject parameters)
    {
        parameters["page_offset"] = 0;
        parameters["page_size"] = PageSize;
        parameters["lastUpdatedTime"] = "lastUpdatedTimestamp";
        parameters["timestampType"] = "lastGameAccessedTimestamp";
        // Seven days of 86400 seconds, so 604800 seconds before now.
        parameters["minTimestamp"] = Now - MatchMakingRulesWindowSize * 86400;
        // Whoever was here last answers soonest.
        parameters["order"] = "desc";
        parameters["activeTurns"] = "numOfActiveTurns";
        parameters["maxActiveTurns"] = MaxNumOfActiveTurns;
        // The list is made now; players excluded later are not in these parameters. The cache
        // manager overwrites this key for its second search.
        parameters["excludedIds"] = GetExcludedPlayerIds();
        return parameters;
    }

    JsonObject Query(params (string Key, object Value)[] own)
    {
        // Shared parameters go in first, so a rule's own value wins if it uses the same key. Each
        // call starts from a new object, which the caller may therefore change.
        var parameters = GetQueryParamsForRecommendation([]);
        foreach (var (key, value) in own) parameters[key] = value;
        return parameters;
    }
}
