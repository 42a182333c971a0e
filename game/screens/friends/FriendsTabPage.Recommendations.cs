/*
 * Builds and fills the row of suggested players on the friends page. BuildRecommendations makes
 * the empty row once; each Fill ends in UpdateFriendsTabRecommendedPlayer, which empties it and
 * adds an offer, the chosen people and then bots for the places left over. The row shares
 * prevRefText with the search and stays hidden while that holds a text.
 */
namespace Pictaro.Screens;

// The row of players to begin a game with.
public sealed partial class FriendsTabPage
{
    public const float CardWidth = 242, CardHeight = 284;

    /// <summary>Who has been on a card since the list was last built.</summary>
    readonly HashSet<long> totalVisitedPlayerTillNow = [];

    /// <summary>
    /// They stay until the page is opened again. It is filled anew as soon as it hears of the friends, and whoever is
    /// about to click one of these would begin with another.
    /// </summary>
    List<(string Rule, BotManager.BotData Bot)> bots = [];

    /// <summary>
    /// The whole row with its title, hidden or shown as one. Fill hides it too while a search is
    /// under way.
    /// </summary>
    SceneObject recommendations = null!;

    public SceneObject friendRecommendedPlayersMenu { get; private set; } = null!;

    public void UpdateFriendsTabRecommendedPlayer(bool clearVisited)
    {
        using var building = Scene.Build();
        if (clearVisited) totalVisitedPlayerTillNow.Clear();
        Empty(friendRecommendedPlayersMenu);
        FacebookMenuItem.Offer(FACEBOOK_CARD_TYPE.RECOMMENDED_FRIENDS)?.Build(friendRecommendedPlayersMenu);
        var settings = OvraMatchMakingManager.Instance;
        if (settings.MMMasterDataRecoFeatureEnabled && settings.MMFriendsTabRecoFeatureEnabled)
            ShowRecommendedPlayerForFriendsTab(settings.MMFriendsTabMaxRecommended);
        // What was searched for belongs at the top.
        recommendations.Active = prevRefText == "" && friendRecommendedPlayersMenu.Children.Any();
    }

    /// <summary>
    /// The full name goes to the new game, the shortened one only to the card. Without properties
    /// the card still appears, with whatever label CardStyle gives for null.
    /// </summary>
    public void AddRecommended(long playerId, string playerName, CardProperties? cardProperties)
    {
        var fullName = friends.NameOf(playerId, playerName);
        var name = Utils.formatPlayerName(fullName, TurnsMenuItem.NameLength);
        var card = friendRecommendedPlayersMenu.CardButton("Recommended_" + name, Tone.Cobalt, CardWidth, CardHeight,
            clicked: () => GameManager.Instance.StartRecommendedPlayerGame("", playerId, fullName, "friends"));
        card.Portrait("Picture", 128, rim: true).At(57, 22).ShowPlayer(playerId);
        card.Text("Name", TextGraphic.Escape(name), TextSize.Head).At(10, 164, 222, 52).Ellipsis = true;
        card.Label("Line", CardStyle.Label(cardProperties)).At(10, 214, 222, 40);
    }

    void BuildRecommendations(INode parent)
    {
        // The height is 88 for the title, 284 for a card and 20 for the padding below it, 392 in
        // all.
        recommendations = parent.Group("Recommendations").Sized(CanvasRoot.Width, 88 + CardHeight + 20);
        recommendations.Text("Title", T("Play_Someone_New"), TextSize.Head, align: Alignment.MiddleLeft)
            .At(Theme.Margin, 14, 1008, 60);
        friendRecommendedPlayersMenu = recommendations
            .List("Cards", 14, new(Theme.Margin, Theme.Margin, 0, 20), horizontal: true)
            .Fill(0, 88, 0, 0).Content;
    }

    void ShowRecommendedPlayerForFriendsTab(int most)
    {
        var styles = PlayerRecommendationManager.Instance.CardPropertiesForFriendsList;
        var found = RecommendedPlayerCacheManager.Instance.GetFriendsTabPlayerDocs();
        var (players, shortfall) = Recommendations.Choose(found, most, totalVisitedPlayerTillNow);
        foreach (var (rule, player) in players)
            AddRecommended(player.PlayerID, player.ShownName, styles.GetValueOrDefault(rule));
        // The bots of the last fill stay unless a game with one of them exists or another number
        // is needed. With three kept and a shortfall of three the same cards return; a shortfall
        // of two draws a new set.
        var hasBegun = bots.Exists(card => GameListManager.Instance.IsGameExists(card.Bot.BotMetaData.ID));
        if (hasBegun || bots.Count != shortfall) bots = Recommendations.Bots(shortfall);
        foreach (var (rule, bot) in bots)
            if (!friends.IsFriendBlocked(bot.BotMetaData.ID))
                AddRecommended(bot.BotMetaData.ID, bot.BotMetaData.Name, styles.GetValueOrDefault(rule));
    }
}
