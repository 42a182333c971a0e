/*
 * Fills the recommended places in the turns list and the carousel, first with people and then with
 * bots. Both parts get their players from ShowRecommendedPlayers and share one set of ids, so a
 * bot placed in one is not placed again in the other. The line of bots has to be ready before
 * either part is filled, and is dropped when the page is disabled.
 */
namespace Pictaro.Screens;

// Players whom the game proposes, in the list and in the carousel. Bots fill the places that stay empty.
public sealed partial class HomeTabPage
{
    /// <summary>Those who are on the page already.</summary>
    readonly HashSet<long> totalVisitedPlayerTillNow = [];

    /// <summary>The bots in the order in which they fill places.</summary>
    List<(string Rule, BotManager.BotData Bot)> standIns = [];

    static OvraMatchMakingManager Matchmaking => OvraMatchMakingManager.Instance;
    static RecommendedPlayerCacheManager Found => RecommendedPlayerCacheManager.Instance;

    static bool IsCarouselRecommending =>
        Matchmaking is { MMMasterDataRecoFeatureEnabled: true, MMCarouselRecoFeatureEnabled: true };

    /// <summary>
    /// With the old line gone, the next rebuild takes the bots in whatever order they then come.
    /// </summary>
    protected override void OnDisabled() => standIns = [];

    /// <summary>While the page is shown they keep their places: no card is to change under the pointer.</summary>
    void LineUpBots()
    {
        // Those still free keep their old order and rule, and new ones join at the end. If A, B, C
        // stood in line and C, D, A are free now, A and C stay and the line becomes A, C, D.
        var free = Recommendations.Bots(int.MaxValue);
        var staying = standIns.IntersectBy(free.Select(one => one.Bot), one => one.Bot);
        standIns = [.. staying.UnionBy(free, one => one.Bot)];
    }

    void AddRecommendedToTurnsList()
    {
        if (Matchmaking is not { MMMasterDataRecoFeatureEnabled: true, MMTurnsListRecoFeatureEnabled: true }) return;
        var players = ShowRecommendedPlayers(
            Found.GetTurnsListPlayerDocs(), Matchmaking.MMTurnsListMaxRecommended, Found.TurnsListCacheReady);
        if (players.Count > 0) TurnsMenu.AddHeading("Recommended", T("More_Players_Heading"));
        foreach (var (id, name, look) in players)
            TurnsMenu.AddMenuItem(
                TurnsMenuItem.Recommended(id, name, look, GameManager.Instance.StartRecommendedPlayerGame));
    }

    void AddRecommendedToCarousel()
    {
        if (!IsCarouselRecommending) return;
        var players = ShowRecommendedPlayers(
            Found.GetCarouselPlayerDocs(), Matchmaking.MMCarouselMaxRecommended, Found.CarouselCacheReady);
        // Each card's handler holds on to its own look, from which the click is later counted.
        foreach (var (id, name, look) in players)
            NewsMenu.AddItemToCarousel(id, FriendManager.Instance.NameOf(id, name), look,
                (player, playerName) => onCarouselRecommendedPlayers(player, playerName, look));
    }

    /// <summary>Bots come only once it is known that there are no more people.</summary>
    List<(long Id, string Name, CardProperties? Look)> ShowRecommendedPlayers(
        Dictionary<string, List<PlayerProfileDocument>> playersByRule, int max, bool isCacheReady)
    {
        var looks = PlayerRecommendationManager.Instance.CardProperties;
        var (people, shortfall) = Recommendations.Choose(playersByRule, max, totalVisitedPlayerTillNow);
        // Lazy, and to be run through only once: an id is added when the list below reaches that
        // bot, and Take stops at the shortfall. With a shortfall of 1 and the first of three bots
        // already shown, the second is taken and the third stays unmarked, free for the other
        // part. Making a list before Take would mark them all.
        var bots = standIns
            .Where(one => totalVisitedPlayerTillNow.Add(one.Bot.BotMetaData.ID))
            .Take(isCacheReady ? shortfall : 0);
        return
        [
            .. people.Select(one => (one.Document.PlayerID, one.Document.ShownName, Look(one.Rule))),
            .. bots.Select(one => (one.Bot.BotMetaData.ID, one.Bot.BotMetaData.Name, Look(one.Rule))),
        ];

        // Null for a rule without properties; CardStyle.Label accepts that and gives its standard
        // text.
        CardProperties? Look(string rule) => looks.GetValueOrDefault(rule);
    }

    static void onCarouselRecommendedPlayers(long playerId, string name, CardProperties? look)
    {
        GameManager.Instance.StartRecommendedPlayerGame("", playerId, name, "top_carousel");
        // The game has been started by now; only the count depends on the label. A card without
        // properties, or with a missing or empty "labeltext", is not counted.
        if (look?.GetValueOrDefault("labeltext") is not { Length: > 0 } label) return;
        var kind = BotManager.Instance.CheckIfBot(playerId) ? "bot" : "regular";
        CvTrackManager.Instance.LogCounter(
            "game_selection", playerId, "new_game_card", "click", kind, "draw", InDefaultLanguage(label));
    }
}
