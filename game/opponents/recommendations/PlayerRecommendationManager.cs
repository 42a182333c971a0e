namespace Pictaro.Opponents;

/// <summary>Asks for players who suit this one, and tells the others' searches what kind of player he is.</summary>
public sealed partial class PlayerRecommendationManager
{
    /// <summary>Only whoever has opened a game within so many days is recommended.</summary>
    public const int MatchMakingRulesWindowSize = 7;
    public const int MaxNumOfActiveTurns = 100;
    public const int PageSize = 80;

    public static PlayerRecommendationManager Instance => Game.Get<PlayerRecommendationManager>();

    /// <summary>Everybody who has been shown as a recommendation in this run.</summary>
    public HashSet<long> RecentRecommendedPlayer { get; } = [];

    /// <summary>Those of them who are not asked for again.</summary>
    public IReadOnlyList<long> ExcludeRecentPlayersList { get; private set; } = [];

    static PlayerManager Player => PlayerManager.Instance;

    static bool HasDayEnded => PXTimeUtil.CurrentTime().Date > Player.CurrentDay.Date;

    public void Initialize()
    {
        if (HasDayEnded) Player.UpdateCurrentDay();
        if (Player.PlayerId > 0 && !Player.ExcludedPlayerIds.Contains(Player.PlayerId)) Player.UpdateExcludedPlayerIds(Player.PlayerId);
        OvraManager.Instance.AddOnOVRALoadCompletedCallback(OnOVRALoadCompleted);
    }

    public void OnOVRALoadCompleted(bool success)
    {
        var settings = OvraMatchMakingManager.Instance;
        if (!settings.MMMasterDataRecoFeatureEnabled) return;
        DelayRoutineManager.Instance.StartRoutine(RefreshRecentRecommendedPlayers(settings.MMMasterDataRecentRecommendRemoveInterval));
    }

    public IEnumerator<object?> RefreshRecentRecommendedPlayers(float delay) =>
        DelayRoutineManager.StartAfterDelay(delay, () => ExcludeRecentPlayersList = [.. RecentRecommendedPlayer]);

    public List<object?> GetExcludedPlayerIds() => FinderManager.GetPlayersListQueryParams(
        [.. Player.ExcludedPlayerIds.Union(ExcludeRecentPlayersList).Union(FriendManager.Instance.GetAllBlockedPlayerIds())]) ?? [];

    /// <summary>The parameters of a rule's search; none for a rule without one. Texts name fields of the documents.</summary>
    public JsonObject? GetQueryParamsForRule(string? rule)
    {
        var limits = OvraMatchMakingManager.Instance;
        var now = (long)PXTimeUtil.UnixTimestamp;
        (string Key, object Value)[]? own = rule switch
        {
            PVPResponseTime => [("pvpResponseTime", "pvpResponseTime"), ("fastResponseTime", limits.MMPlayerProfileFastResponseTime)],
            EasyPicker => [("easyPicker", "easyWordPicked"), ("minEasyPicker", limits.MMPlayerProfileEasyPickerScore)],
            MediumPicker => [("mediumPicker", "mediumWordPicked"), ("minMediumPicker", limits.MMPlayerProfileMediumPickerScore)],
            HardPicker => [("hardPicker", "hardWordPicked"), ("minHardPicker", limits.MMPlayerProfileHardPickerScore)],
            SpecialPicker => [("specialPicker", "specialWordPicked"), ("minSpecialPicker", limits.MMPlayerProfileSpecialPickerScore)],
            GSR => [("gsr", "guessSuccessRate"), ("minGSR", limits.MMPlayerProfileGoodGuesserScore)],
            DWGSR => [("dwgsr", "drawnWordGuessSuccessRate"), ("minDWGSR", limits.MMPlayerProfileGoodDrawerScore)],
            DrawingsCount => [("noOfDrawings", "drawingsCount"), ("minDrawingCount", limits.MMPlayerProfileHighDrawingCount)],
            RMAR => [("playerRMAR", "randomMatchAcceptanceRate"), ("minRMAR", limits.MMPlayerProfileHighRandomAcceptanceRate)],
            LastOnlineTime => [("lastOnlineTime", now - limits.MMPlayerProfileOnlineTimeInterval)],
            LastActiveTime => [("recentlyactiveTime", now - limits.MMPlayerProfileRecentlyActiveTime)],
            PlayerLevel => [("playerLevel", "level"), ("minPlayerLevel", 0), ("maxPlayerLevel", limits.MMPlayerProfileSimilarLevelRange)],
            CurrentTurns => [],
            _ => null,
        };
        if (own == null) return null;
        var parameters = GetQueryParamsForRecommendation([]);
        foreach (var (key, value) in own) parameters[key] = value;
        return parameters;
    }

    /// <summary>Adds what the searches of all rules have in common.</summary>
    public JsonObject GetQueryParamsForRecommendation(JsonObject parameters)
    {
        parameters["page_offset"] = 0;
        parameters["page_size"] = PageSize;
        parameters["lastUpdatedTime"] = "lastUpdatedTimestamp";
        parameters["timestampType"] = "lastGameAccessedTimestamp";
        parameters["minTimestamp"] = (long)PXTimeUtil.UnixTimestamp - MatchMakingRulesWindowSize * 86400;
        parameters["order"] = "asc";
        parameters["activeTurns"] = "numOfActiveTurns";
        parameters["maxActiveTurns"] = MaxNumOfActiveTurns;
        parameters["excludedIds"] = GetExcludedPlayerIds();
        return parameters;
    }
}
