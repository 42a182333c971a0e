/*
 * Lays out the home page as a top bar and one scrolling list, which holds the carousel, the button
 * for a new game and the turns menu. Rebuild brings in fresh data: it resets who has been shown,
 * lines up the bots, fills the menu part by part in the order from HomeScreenManager, and then
 * refreshes the carousel. The cards hand their clicks to the managers and popups that do the work.
 */
namespace Pictaro.Screens;

/// <summary>The main page: what the player has, a carousel of ways to a new game, and the list of his games.</summary>
public sealed partial class HomeTabPage : TabPage
{
    public GameMetaTopBar TopBar { get; private set; } = null!;
    public CarouselSnapMenu NewsMenu { get; private set; } = null!;
    public TurnsMenu TurnsMenu { get; private set; } = null!;

    static HomeScreenManager Settings => HomeScreenManager.Instance;

    public static HomeTabPage Build(SceneObject parent)
    {
        var page = parent.Group("Home").Add<HomeTabPage>();
        page.TopBar = GameMetaTopBar.Build(page);

        var list = page.List("Scroll", 0, new(0, 0, 14, 60)).Fill(0, 172, 0, 6);
        list.Object.Add<ScrollListener>();
        list.Object.Add<OfferList>();
        // The button at 462 and the marker at 560 are placed from the top of the head and reach
        // below its height of 478, over the list. Another height would move the menu but not them,
        // and the marker would miss the first card.
        var head = list.Group("Head").Sized(CanvasRoot.Width, 478);
        page.NewsMenu = CarouselSnapMenu.Build(head);
        var newGame = T("start_game_title");
        head.Button("StartGameButton", newGame, Tone.Cobalt, ButtonSize.Small, "icon-plus", OnStartGameClick)
            .At(744, 462, 300);
        // What the tutorial shows of the list, which may be far longer than the screen: the place of the first card.
        head.Group("FirstGame").At(Theme.Margin, 560, PlayerCard.Width, PlayerCard.Height);
        page.TurnsMenu = TurnsMenu.In(list.Column("TurnsList", 14, new(Theme.Margin, Theme.Margin, 0, 0)));
        return page;
    }

    /// <summary>Builds the list and the carousel anew.</summary>
    public void Rebuild()
    {
        // Once for both parts: ids left from the last rebuild would keep the same bots from coming
        // back, and clearing between the parts would let one bot appear in both.
        totalVisitedPlayerTillNow.Clear();
        LineUpBots();
        AddTurnsMenu();
        RefreshCarouselMenu();
    }

    public void RefactorSpacingForTurnsMenu() => TurnsMenu.Object.Get<Column>()!.Spacing = 80;

    void AddTurnsMenu()
    {
        var (yours, theirs) = GameManager.Instance.GetYoursAndTheirTurn();
        // Must be taken before the menu is cleared, to be compared with the new cards at the end.
        var before = ListCards();
        TurnsMenu.ClearMenu();
        foreach (var part in Settings.TurnsListSortOrder.Where(Settings.TurnsListElements.Contains))
        {
            // A name that matches no case adds nothing, and neither does "Matchme" while quick
            // matches are off.
            switch (part)
            {
                case "Activeturns":
                    AddYourTurns(Cards(yours, GameManager.Instance.StartYourTurnGame), hasOtherGames: theirs.Count > 0);
                    break;
                case "Inactiveturns":
                    AddTheirTurns(Cards(theirs, GameManager.Instance.NudgeOpponent));
                    break;
                case "Recommendation":
                    AddRecommendedToTurnsList();
                    break;
                case "Matchme" when QuickMatchManager.Instance.Enabled:
                    TurnsMenu.AddMenuItem(TurnMenuType.MATCHME, onMatchMeCardClicked);
                    break;
                case "Referral":
                    TurnsMenu.AddMenuItem(TurnMenuType.INVITEFRIENDS, onInviteCardClicked);
                    break;
                case "Facebook":
                    FacebookMenuItem.Offer(FACEBOOK_CARD_TYPE.TURNS)?.Build(TurnsMenu);
                    break;
            }
        }
        // Moves the cards in only if their kinds, players or order have changed: players 7, 9
        // becoming 9, 7 counts, a new text on the same card does not. Without the test each
        // refresh would set the list moving.
        if (!ListCards().SequenceEqual(before)) TurnsMenu.Object.GetAbove<ScrollView>()!.OnMovedIn(TurnsMenu.Object);

        (TurnMenuType, long)[] ListCards() => [.. TurnsMenu.Items.Select(item => (item.MenuType, item.PlayerId))];
    }

    /// <summary>A nudge that the player has sent is over when the opponent has moved.</summary>
    protected override void Started() => GameManager.Instance.ClearAnsweredNudges();

    /// <summary>
    /// Games for which no item can be made come back as null and are dropped by OfType, so there
    /// may be fewer cards than games.
    /// </summary>
    static List<TurnsMenuItem> Cards(List<GameBlob> games, GameSelected onSelect) =>
        [.. games.Select(game => TurnsMenuItem.Of(game, onSelect)).OfType<TurnsMenuItem>()];

    /// <summary>
    /// With nothing to play but games waiting for opponents, the part is left out, heading and all.
    /// With neither, the heading shows a count of 0 above a placeholder: a spinner while
    /// AutoStartManager is looking, otherwise a text. The count is of all items, including those
    /// that AddGames leaves out.
    /// </summary>
    void AddYourTurns(List<TurnsMenuItem> items, bool hasOtherGames)
    {
        if (items.Count == 0 && hasOtherGames) return;
        TurnsMenu.AddHeading("YourTurn", T("Your_Turn_Heading"), items.Count);
        AddGames(items);
        if (items.Count > 0) return;
        if (AutoStartManager.Instance.IsLooking)
            Place("NextGame", PlayerCard.Height).Spinner().Pin(Alignment.MiddleCenter);
        else
            Place("NoGames", PlayerCard.WaitingHeight).Label("Text", T("No_Games_Text"), TextSize.Text).Fill(36, 0, 36, 0);

        Panel Place(string name, float height) =>
            TurnsMenu.Panel(name, Theme.WaitingCard, Theme.CardRadius).Sized(PlayerCard.Width, height);
    }

    void AddTheirTurns(List<TurnsMenuItem> items)
    {
        if (items.Count > 0) TurnsMenu.AddHeading("TheirTurn", T("Their_Turn_Heading"));
        AddGames(items);
    }

    /// <summary>
    /// Called separately for the player's turns and the opponents', so the limit holds for each
    /// group by itself. Each item is copied with the delete handler added.
    /// </summary>
    void AddGames(List<TurnsMenuItem> items)
    {
        foreach (var item in items.Take(PlayerCard.MostInList))
            TurnsMenu.AddMenuItem(item with { OnDeleteGameClick = onDeleteGameOnPlayerCard });
    }

    static void OnStartGameClick()
    {
        if (!FTUEManager.Instance.CheckFTUECompleted("intro_ftue"))
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_6", "start_game", "click");
        NewGameFlow.BeginStartGameFlow();
    }

    /// <summary>
    /// The click is counted before the check, so it also counts when the player has no room for
    /// another game and no search begins.
    /// </summary>
    static void onMatchMeCardClicked(SurfacingPoints place)
    {
        CountCard(place, "MATCHME");
        if (!OutOfTurnsPopup.ShowIfFull()) QuickMatchManager.Instance.SearchForQuickMatch();
    }

    void onInviteCardClicked(SurfacingPoints place)
    {
        OnClickInviteButton();
        CountCard(place, "REFERRAL");
    }

    /// <summary>There is no sheet for sharing on a desk: the invitation is copied, to be pasted anywhere.</summary>
    public void OnClickInviteButton()
    {
        CvTrackManager.Instance.LogCounter("social_actions", 1, "invite", "click");
        UAManager.Instance.LogCustomEvent("invite_click");
        // Not awaited: the click returns at once, and a failure ends up in the log.
        Invite().LogIfAnyErrors(Log<HomeTabPage>.Instance, "invite");

        async Task Invite()
        {
            // Only a copy that succeeded is announced, and ShowToast stays silent if the screen
            // has closed in the meantime.
            if (await Invitation.Copy()) Object.GetAbove<HomeScreen>()!.ShowToast(T("Referral_Copied"), hasTick: true);
        }
    }

    /// <summary>
    /// The popup needs the game itself, so an id that is not in the cache opens nothing.
    /// </summary>
    static void onDeleteGameOnPlayerCard(string gameId, long playerId)
    {
        // Also a game that the server no longer has must be got rid of.
        if (GameManager.Instance.GameCache.TryGetValue(gameId, out var game))
            DeleteGamePopup.Open(game, playerId);
    }

    /// <summary>
    /// Clicks from anywhere but the carousel are ignored here, so a handler can pass on its place
    /// without checking it.
    /// </summary>
    static void CountCard(SurfacingPoints place, string card)
    {
        if (place == SurfacingPoints.CAROUSEL)
            CvTrackManager.Instance.LogCounter("game_selection", 1, "new_game_card", "click", variety: card);
    }
}
