using PlayersByRule = System.Collections.Generic.Dictionary<
    string, System.Collections.Generic.List<Pictaro.Social.PlayerProfileDocument>>;

namespace Pictaro.Opponents;

/// <summary>
/// Fetches the players that the three places recommend, with one search for each rule, and keeps them.
/// </summary>
public sealed class RecommendedPlayerCacheManager
{
    readonly Surface carousel = new(() => Settings.MatchMakingCarousel);
    readonly Surface turnsList = new(() => Settings.MatchMakingTurnsList);
    readonly Surface friends = new(() => Settings.MatchMakingFriendsTab);

    /// <summary>Asked for in this round: a rule of several places is searched once.</summary>
    readonly HashSet<string> recommendedPlayerRulesList = [];

    public static RecommendedPlayerCacheManager Instance => Game.Get<RecommendedPlayerCacheManager>();

    /// <summary>The place has new players to show.</summary>
    public event Action<bool>? PopulateCarouselPlayerDocs, PopulateTurnsListPlayerDocs, PopulateFriendsPlayerDocs;

    /// <summary>All searches of the place have ended once. Whom they have found stays until others are found.</summary>
    public bool CarouselCacheReady => carousel.IsReady;
    public bool TurnsListCacheReady => turnsList.IsReady;
    public bool FriendsCacheReady => friends.IsReady;

    static OvraMatchMakingManager Settings => OvraMatchMakingManager.Instance;

    /// <summary>Without those whom a block hides.</summary>
    public PlayersByRule GetCarouselPlayerDocs() =>
        FriendManager.Instance.FilterBlockedPlayerIdsDocumentCache(carousel.Players);
    public PlayersByRule GetTurnsListPlayerDocs() =>
        FriendManager.Instance.FilterBlockedPlayerIdsDocumentCache(turnsList.Players);
    public PlayersByRule GetFriendsTabPlayerDocs() =>
        FriendManager.Instance.FilterBlockedPlayerIdsDocumentCache(friends.Players);

    public static void UpdateCarouselPlayerDocs() => Instance.PopulateCarouselPlayerDocs?.Invoke(false);
    public static void UpdateTurnsListPlayerDocs() => Instance.PopulateTurnsListPlayerDocs?.Invoke(false);
    public static void UpdateFriendsListPlayerDocs() => Instance.PopulateFriendsPlayerDocs?.Invoke(false);

    public void Initialize() => OvraManager.Instance.AddOnOVRALoadCompletedCallback(OnOVRALoadCompleted);

    public void OnOVRALoadCompleted(bool success)
    {
        recommendedPlayerRulesList.Clear();
        DelayRoutineManager.Instance.StartRoutine(FetchRecommendedPlayers(isUpdateRequired: false));
    }

    public IEnumerator<object?> FetchRecommendedPlayers(bool isUpdateRequired)
    {
        if (!Settings.MMMasterDataRecoFeatureEnabled) yield break;
        var routines = DelayRoutineManager.Instance;
        if (Settings.MMCarouselRecoFeatureEnabled)
            yield return routines.StartRoutine(FetchCarouselRecommendedData(isUpdateRequired, false));
        if (Settings.MMTurnsListRecoFeatureEnabled)
            yield return routines.StartRoutine(FetchTurnsListRecommendedData(isUpdateRequired, false));
        if (Settings.MMFriendsTabRecoFeatureEnabled)
            yield return routines.StartRoutine(FetchFriendsRecommendedData(isUpdateRequired, false));
    }

    /// <summary>The carousel and the list of games always hear of the end: until then no bots are there.</summary>
    public IEnumerator<object?> FetchCarouselRecommendedData(
        bool isUpdateRequired, bool clearRecommendedPlayerRulesList) =>
        Fetch(carousel, clearRecommendedPlayerRulesList, UpdateCarouselPlayerDocs);

    public IEnumerator<object?> FetchTurnsListRecommendedData(
        bool isUpdateRequired, bool clearRecommendedPlayerRulesList) =>
        Fetch(turnsList, clearRecommendedPlayerRulesList, UpdateTurnsListPlayerDocs);

    public IEnumerator<object?> FetchFriendsRecommendedData(
        bool isUpdateRequired, bool clearRecommendedPlayerRulesList) =>
        Fetch(friends, clearRecommendedPlayerRulesList, isUpdateRequired ? UpdateFriendsListPlayerDocs : null);

    /// <summary>
    /// Every place that has the rule gets the players. Those who were shown lately come again only when there is nobody
    /// else, and as long as the server still finds them.
    /// </summary>
    public async Task GetTaskForMatchMakingRules(string? rule)
    {
        var recommendations = PlayerRecommendationManager.Instance;
        if (recommendations.GetQueryParamsForRule(rule) is not { } parameters) return;
        var found = await Search();
        if (found is { Count: 0 } && recommendations.ExcludeRecentPlayersList.Count > 0)
        {
            parameters["excludedIds"] = recommendations.GetExcludedPlayerIds(withRecent: false);
            found = await Search();
        }
        if (found is not { } players) return;
        foreach (var surface in new[] { turnsList, carousel, friends })
            if (surface.Settings() is { RecoFeatureEnabled: true } settings
                && settings.AllowedLabels.Any(label => label.Rule == rule))
                surface.Players[rule!] = players;

        async Task<List<PlayerProfileDocument>?> Search() => (await FinderManager.Instance
            .FindPlayerByMatchMakingRules(FinderManager.RuleQueryID(rule!), parameters)).SuccessOrDefault();
    }

    /// <summary>One search a frame.</summary>
    IEnumerator<object?> Fetch(Surface surface, bool isNewRound, Action? ended)
    {
        if (isNewRound) recommendedPlayerRulesList.Clear();
        var searches = new List<Task>();
        foreach (var (rule, label) in surface.Settings().AllowedLabels)
        {
            if (recommendedPlayerRulesList.Add(rule))
            {
                searches.Add(GetTaskForMatchMakingRules(rule));
                if (PlayerRecommendationManager.Instance.CardProperties.TryGetValue(rule, out var card))
                    card["labeltext"] = label;
            }
            yield return null;
        }
        Finish().LogIfAnyErrors(Log<RecommendedPlayerCacheManager>.Instance, "FetchRecommendedPlayers");

        async Task Finish()
        {
            await TaskUtil.WhenAll(searches);
            surface.IsReady = true;
            ended?.Invoke();
        }
    }

    sealed record Surface(Func<MatchMakingSurface> Settings)
    {
        public PlayersByRule Players { get; } = [];
        public bool IsReady { get; set; }
    }
}
