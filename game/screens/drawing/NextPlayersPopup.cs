/*
 * Offers the next game as a row of cards. Show empties the row, adds the games in which it is the
 * player's turn, then proposed players and bots, and ShowCards shows the row from its start or the
 * way home. While the popup is at rest, FollowGames drops cards that are out of date and adds new
 * turns. An empty GameId marks a proposed player, with whom there is no game yet. A press starts
 * the game through GameManager and then logs the choice from its card.
 */
namespace Pictaro.Screens;

/// <summary>After a drawing: the other games that wait for the player, and people to begin one with.</summary>
public sealed class NextPlayersPopup : Popup, IOffer
{
    /// <summary>
    /// DrawingSentPopup reads this too, to decide whether its own tutorial step is counted.
    /// </summary>
    public const string Tutorial = "next_players_ftue";

    const float HomeCheckDelay = 0.2f;

    /// <summary>Whoever was offered once makes room for others the next time.</summary>
    readonly HashSet<long> totalVisitedPlayerTillNow = [];
    ScrollList list = null!;
    SceneObject nobody = null!;

    public TurnsMenu TurnsMenu { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var sheet = parent.Sheet("NextPlayersPopup", Tone.Cobalt, T("next_players_title"), 714, "point");
        var view = sheet.Object.Add<NextPlayersPopup>();
        DrawingScreen.AddBackButton(sheet.Object);
        view.list = sheet.List("NextPlayersMenu", 20, horizontal: true).Fill(0, 24, 0, 24);
        view.TurnsMenu = TurnsMenu.In(view.list, sideways: true);

        var nobody = sheet.Column("Nobody", 36).At(120, 130, 840, 300);
        nobody.Paragraph("Text", T("next_players_nobody"), TextSize.Head);
        nobody.Button("Home", T("gameAlreadyDeleted_button"), Tone.Jade, clicked: () => view.Hide(true));
        view.nobody = nobody.Object;
        sheet.Object.EverySecondAtRest(view.FollowGames);
        return sheet.Object;
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // The popup can be shown again, and cards from the last time would otherwise stay in the
        // row.
        TurnsMenu.ClearMenu();
        // Comes before the turns are read, so that they are taken after the bots' games have been
        // updated.
        BotManager.Instance.UpdateBotGames();
        AddYourTurnGames();
        ShowRecommendedPlayers();
        var isNew = base.Show(inData, callback);
        ShowCards();
        return isNew;
    }

    /// <summary>From the first one on; without any, the way home.</summary>
    public void ShowCards()
    {
        nobody.Active = !TurnsMenu.Items.Any();
        TurnsMenu.RebuildMenu();
        list.Content.Box.Position = default;
    }

    /// <summary>Others answer, or end their games, while the player makes up his mind.</summary>
    void FollowGames()
    {
        // Dropping comes first, so the check for an empty row sees the final state. ShowCards is
        // not used here, as it would throw the row back to its start while the player looks
        // through it. Proposed players who are dropped are not replaced.
        TurnsMenu.Drop(IsOver);
        AddYourTurnGames();
        nobody.Active = !TurnsMenu.Items.Any();

        // With whoever was proposed there may be a game by now, because he has begun it.
        static bool IsOver(TurnsMenuItem item) => item.GameId == ""
            ? GameListManager.Instance.IsGameExists(item.PlayerId)
            : !GameListManager.Instance.IsGameExists(item.GameId);
    }

    protected override void OnShowing(object?[]? inData)
    {
        VFXManager.Instance.PlaySound("whoosh1");
        Run(DelayRoutineManager.StartAfterDelay(HomeCheckDelay, () =>
        {
            // If the player is on the home screen by then, there is nothing to lead him back to,
            // and the popup closes as cancelled.
            if (GameStateManager.Instance.Current<GameStateHome>()) Hide(true);
        }));
    }

    /// <summary>Those that have no card yet, each where it belongs.</summary>
    void AddYourTurnGames()
    {
        var style = PlayerRecommendationManager.Instance.CardProperties.GetValueOrDefault("yourturns");
        // Copied into a set before the loop, because the loop itself adds to the menu.
        var listed = TurnsMenu.Items.Select(item => item.GameId).ToHashSet();
        // Counts the games that can have a card, listed or not, so a new one lands at its rank.
        // With A and C in the row and turns A, B, C, A moves the count to 1 and B goes in there,
        // between them.
        var place = 0;
        // The limit applies before the check below, so a game that yields no card still uses up
        // one of the places.
        foreach (var game in GameManager.Instance.GetYourTurnGames().Take(PlayerCard.MostInList))
        {
            if (TurnsMenuItem.Of(game, onYourTurnGameClicked) is not { } item) continue;
            if (!listed.Contains(game.GameId)) TurnsMenu.AddMenuItem(item with { CardProperties = style }, place);
            place++;
        }
    }

    /// <summary>Bots take the places for which there is nobody.</summary>
    void ShowRecommendedPlayers()
    {
        var settings = OvraMatchMakingManager.Instance;
        // Both switches must be on; with either off, no bots are added either.
        if (!settings.MMMasterDataRecoFeatureEnabled || !settings.MMTurnsListRecoFeatureEnabled) return;
        var styles = PlayerRecommendationManager.Instance.CardPropertiesForTurnsList;
        // Gives the chosen players with the rule that picked each, and how many places are left
        // over for bots.
        var (players, shortfall) = Recommendations.Choose(
            RecommendedPlayerCacheManager.Instance.GetTurnsListPlayerDocs(),
            settings.MMTurnsListMaxRecommended, totalVisitedPlayerTillNow, recordSkipped: true);
        // The rule selects the look of the card; without an entry it has none, as with the bots.
        foreach (var (rule, player) in players)
            TurnsMenu.AddMenuItem(TurnsMenuItem.Recommended(
                player.PlayerID, player.ShownName, styles.GetValueOrDefault(rule), onRecommendedPlayerClicked));
        foreach (var (_, bot) in Recommendations.Bots(shortfall))
            TurnsMenu.AddMenuItem(TurnsMenuItem.Recommended(
                bot.BotMetaData.ID, bot.BotMetaData.Name, null, onRecommendedPlayerClicked));
    }

    void onYourTurnGameClicked(string gameId, long opponentId, string opponentName, string gameSource)
    {
        GameManager.Instance.StartYourTurnGame(gameId, opponentId, opponentName, gameSource);
        CountSelection(gameId, opponentId);
    }

    void onRecommendedPlayerClicked(string gameId, long opponentId, string opponentName, string gameSource)
    {
        GameManager.Instance.StartRecommendedPlayerGame(gameId, opponentId, opponentName, gameSource);
        CountSelection(gameId, opponentId);
    }

    /// <summary>
    /// Both ids are compared, because proposed players share the empty GameId: 7 and 9 would both
    /// match on "" alone. First throws if no card fits, so the card must still be in the menu when
    /// this runs.
    /// </summary>
    void CountSelection(string gameId, long opponentId) => TurnsMenu
        .LogSelection(TurnsMenu.Items.First(item => item.GameId == gameId && item.PlayerId == opponentId), "next_game")
        .LogIfAnyErrors(Log<NextPlayersPopup>.Instance, "game_selection");
}
