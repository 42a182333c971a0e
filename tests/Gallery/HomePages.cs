/*
 * Shows the home screen filled with invented players and games, and a few screens and popups that
 * belong near it. Home builds the screen, fills its carousel and its list of turns directly, and
 * posts the values of the top bar. Notice puts a toast over the same home screen, while Nudge
 * builds a screen of its own. Game makes the entries for the list, and the page of the next
 * players uses it too.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Notifications;
using Pictaro.Records;
using Pictaro.Screens;
using Vaelo;

namespace Gallery;

/// <summary>The home screen and its neighbours, with somebody to play with.</summary>
static class HomePages
{
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["home"] = Home,
        ["start-problem"] = page => StartProblemScreen.Build(page, StartProblemScreen.Describe(
            StartProblem.DataUnusable,
            "/home/nora/.local/share/Pictaro/server/backend.db can't be used: SQLite Error 26: 'file is not a database'."), () => { }),
        ["notice"] = Notice,
        ["nudge"] = Nudge,
        ["starting-game"] = _ => PopupManager.Instance.Show(
            GameStartingPopup.Id, [new StartingGame("Nora", "Theo", Assets.Sprite("avatar-frog"))]),
    };

    /// <summary>
    /// Home goes first, so that the toast is built onto a page that already has its screen.
    /// </summary>
    static void Notice(SceneObject page)
    {
        Home(page);
        NoticeToast.Build(page).Get<NoticeToast>()!.Show(Texts.T("BOT_SENT_TURN_LN_Title", "Biscuit"),
            Texts.T("BOT_SENT_TURN_LN_Text"));
    }

    static void Home(SceneObject page)
    {
        var home = HomeScreen.Build(page).Get<HomeScreen>()!.HomeTabPage;
        var top = home.TopBar.Object.Get<TopBar>()!;
        // Runs later than the filling below, which is done within this call.
        Engine.Post(() =>
        {
            top.Picture.Show(Assets.Sprite("avatar-fox"));
            top.Picture.FrameName = "frame-studs-sun";
            top.Level.Text = Texts.T("Level_Number", 14);
            top.LevelBar.Value = 0.64f;
            (top.Coins.Text, top.Bombs.Text) = ("1,240", "8");
        });

        home.NewsMenu.AddItemToCarousel(CarouselCardType.INVITEFRIENDS, InviteFriendsCarousel.Build, _ => { });
        home.NewsMenu.AddItemToCarousel(CarouselCardType.MATCHME, RandomMatchCarousel.Build, _ => { });
        foreach (var name in new[] { "Ravi", "Lea", "Konstantinos", "Sam", "Ida" })
            home.NewsMenu.AddItemToCarousel(name.Length, name, null, (_, _) => { });
        // Posted after the cards have been added, so that there is an item to focus.
        Engine.Post(() => home.NewsMenu.SetFocusedCarouselItem(1));

        var list = home.TurnsMenu;
        // The 3 is written by hand and stands for the three games added next: change both
        // together.
        list.AddHeading("YourTurn", Texts.T("Your_Turn_Heading"), 3);
        list.AddMenuItem(Game(TurnMenuType.YOUR_TURN, "Mia", "rabbit", 12, GameMode.MODE_GUESSING));
        list.AddMenuItem(Game(TurnMenuType.YOUR_TURN, "Jonas", "bear", 4, GameMode.MODE_WORD_SELECTION));
        list.AddMenuItem(Game(TurnMenuType.YOUR_TURN, "Amara", "owl", 27, GameMode.MODE_PLAYBACK));
        list.AddHeading("TheirTurn", Texts.T("Their_Turn_Heading"));
        list.AddMenuItem(Game(TurnMenuType.THEIR_TURN, "Theo", "frog", 8, GameMode.MODE_GUESSING));
        // The same kind of entry, but with a nudge refused, to show a game whose opponent can't be
        // nudged now.
        list.AddMenuItem(
            Game(TurnMenuType.THEIR_TURN, "Yuki", "cat", 1, GameMode.MODE_WORD_SELECTION) with
            {
                CanBeNudged = () => false,
            });
        // These last entries get no heading of their own and follow the games of the others.
        list.AddMenuItem(new TurnsMenuItem(TurnMenuType.RECOMMENDED, 5, "Lea"));
        list.AddMenuItem(TurnMenuType.MATCHME, _ => { });
        list.AddMenuItem(TurnMenuType.INVITEFRIENDS, _ => { });
    }

    /// <summary>
    /// The streak goes in twice, as the second argument of the constructor and as StreakLength. The
    /// animal completes the name of a sprite: "bear" gives avatar-bear. Deleting has a handler that
    /// does nothing, so no game is lost by trying it.
    /// </summary>
    public static TurnsMenuItem Game(TurnMenuType type, string name, string animal, int streak, GameMode step) => new(
        type, streak, name)
    {
        StreakLength = streak,
        Step = step,
        PlayerPicSprite = Assets.Sprite("avatar-" + animal),
        OnDeleteGameClick = (_, _) => { },
    };

    static void Nudge(SceneObject page)
    {
        var view = GameNudgeScreen.Build(page).Get<GameNudgeScreen>()!;
        // Names and streak come first, then the button, the pictures and their frames are set one
        // by one.
        view.Init("Nora", "Theo", 8);
        view.RefreshNudgeButton(true);
        view.Me.Show(Assets.Sprite("avatar-fox"));
        view.Me.FrameName = "frame-studs-sun";
        view.Opponent.Show(Assets.Sprite("avatar-frog"));
        view.Opponent.FrameName = "frame-stripe-cobalt";
    }
}
