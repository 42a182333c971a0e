/*
 * Checks how screens follow one another: the stack of states in GameStateManager, the transitions
 * of a single Screen, the history by id in ScreenManager, and where the back key and the arrow
 * lead. For the stack, small states note the calls they receive in a shared list, which Calls()
 * reads out and empties, so that each comparison covers only what happened since the last one. The
 * other tests use a RunningGame and look at the screens and popups it ends up with.
 */
using Pictaro.Turns;

namespace Game.Tests.App;

public class StackTests
{
    /// <summary>
    /// Static because the stack creates the states itself from their type, so no list can be handed
    /// to them.
    /// </summary>
    static readonly List<string> calls = [];

    /// <summary>
    /// xUnit makes a new instance for each test, while the static list lives on, so it is emptied
    /// here.
    /// </summary>
    public StackTests() => calls.Clear();

    class PlainContext : GameStateContextBase;

    abstract class Noted : GameStateBase<PlainContext>
    {
        string Name => GetType().Name;

        public override void OnAdd() => calls.Add(Name + " added");

        public override void OnActivate(Action? activated, bool back, IGameState gameState)
        {
            // On the way back gameState is the state that was left; on the first showing it is the
            // state itself. Anything else is noted as "?" and fails the comparison.
            calls.Add(Name + (back ? $" back from {gameState.GetType().Name}" : gameState == this ? " shown" : " ?"));
            base.OnActivate(activated, back, gameState);
        }

        public override void OnDeactivate(Action? deactivated)
        {
            // Noted before the base method gets the callback, which is why "B left" stands before
            // "done".
            calls.Add(Name + " left");
            base.OnDeactivate(deactivated);
        }

        public override void OnRemove()
        {
            calls.Add(Name + " removed");
            base.OnRemove();
        }
    }

    sealed class A : Noted;

    sealed class B : Noted;

    sealed class Passing : Noted
    {
        /// <summary>
        /// Such a state goes as soon as another covers it, so popping B later leads straight to A.
        /// </summary>
        public override bool RemoveOnDeactivated => true;
    }

    static string Calls()
    {
        var all = string.Join(", ", calls);
        calls.Clear();
        return all;
    }

    [Fact]
    public void Screens_are_told_in_order_when_others_come_and_go()
    {
        using var states = new GameStateManager();
        states.Add<A, PlainContext>(new());
        Assert.Equal("A added, A shown", Calls());
        states.Add<Passing, PlainContext>(new());
        Assert.Equal("A left, Passing added, Passing shown", Calls());
        states.Add<B, PlainContext>(new());
        Assert.Equal("Passing left, Passing removed, B added, B shown", Calls());
        states.Pop(() => calls.Add("done"));
        // The callback runs between leaving and removal, and the state below is told last.
        Assert.Equal("B left, done, B removed, A back from B", Calls());

        // A is not told that it was left, since B asks for it to stay active beneath.
        states.Add<B, PlainContext>(new() { DeactivatesPreviousGameState = false });
        Assert.Equal("B added, B shown", Calls());
        // No Passing is on the stack, and then nothing is popped at all, rather than everything.
        states.PopUntil<Passing>();
        Assert.True(states.Current<B>());
        states.PopUntilAndIncluding<B>();
        Assert.True(states.Current<A>());
        // Throws away the notes of the last pops, so that only the disposal is compared.
        Calls();
        states.Dispose();
        states.Dispose();
        states.Pop();
        // The second Dispose and the Pop on an empty stack do nothing, so A leaves just once.
        Assert.Equal("A left, A removed", Calls());
    }

    sealed class Sliding : Screen;

    [Fact]
    public void A_screen_that_comes_back_while_it_leaves_stays()
    {
        using var game = new RunningGame();
        var screen = new SceneObject("Sliding", UICanvasRoot.Instance.uiRoot).Fill().Add<Sliding>();
        screen.showTransition = screen.hideTransition = new()
        {
            animate = true,
            animationType = TransitionInfo.Type.Swipe,
            animationDuration = 0.2f,
        };
        var (opened, closed) = (0, 0);

        screen.Open(() => opened++, back: true);
        // With back set the screen comes in from the left, starting one width of 1080 outside. The
        // callback has run already, before the slide is over.
        Assert.Equal((1, -1080), (opened, screen.Box.Position.X));
        game.Host.Advance(0.3);
        Assert.Equal(0, screen.Box.Position.X);

        screen.Close(() => closed++);
        game.Host.Advance(0.1);
        Assert.Equal(0, closed);
        // Opened again halfway through the 0.2 s of leaving. The close that was broken off must
        // neither hide the screen nor call back.
        screen.Open();
        game.Host.Advance(0.3);
        Assert.True(screen.Object.Active && screen.Box.Position.X == 0 && closed == 0);

        screen.Close(() => closed++);
        game.Host.Advance(0.3);
        // One and not two: the callback of the broken-off close doesn't turn up later either.
        Assert.True(!screen.Object.Active && closed == 1);
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public void A_page_of_the_home_screen_is_found_again()
    {
        using var game = new RunningGame();
        Assert.Equal(SCREEN_TYPE.NONE, GameStateManager.GetCurrentScreenType());
        foreach (var (page, shown) in new[]
        {
            (SCREEN_TYPE.FRIENDS_TAB, TabPageIndex.FRIENDS),
            (SCREEN_TYPE.ARTBOOK_TAB, TabPageIndex.ARTBOOK),
            (SCREEN_TYPE.NONE, TabPageIndex.HOME),
        })
        {
            GameStateManager.TransitionBasedOnScreenType(page);
            Assert.Equal((page, shown),
                (GameStateManager.GetCurrentScreenType(), GameStateManager.GetHomeScreenFromStack()!.Selected));
            // Covers the home screen, so that the next round has to find it further down the stack
            // instead of on top.
            game.States.Add<A, PlainContext>(new());
        }
        // The type is that of the screen on top, which is now A, though the home screen is still
        // found beneath it.
        Assert.Equal(SCREEN_TYPE.NONE, GameStateManager.GetCurrentScreenType());
        Assert.NotNull(GameStateManager.GetHomeScreenFromStack());
    }

    [Fact]
    public void Clicks_that_a_stutter_has_gathered_in_one_frame_lead_back_by_one_screen()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        GameStateManager.GoToSettingScreen();
        game.Host.Advance(1);
        var (x, y) = HeadlessHost.Centre(game.Find("SettingScreen/Top/Back"));
        // Centre counts y from the other edge and in canvas units, while Feed takes pixels, so y
        // is turned over and both are scaled.
        var arrow = new Vector2(x, CanvasRoot.Height - y) * CanvasRoot.ScaleFactor;
        for (var click = 0; click < 3; click++)
        {
            // Fed directly, with no step of the host in between, so that all three clicks fall
            // into one frame. If each of them led back, they would go beyond the home screen.
            PointerInput.Feed(PointerAction.Down, arrow);
            PointerInput.Feed(PointerAction.Up, arrow);
        }
        Assert.True(game.States.Current<GameStateHome>());
    }

    [Fact]
    public void Screens_switched_by_their_ids_lead_back()
    {
        using var game = new RunningGame();
        var screens = ScreenManager.Instance;
        foreach (var id in new[] { "main_screen", "first", "second" })
        {
            var screen = new SceneObject(id, UICanvasRoot.Instance.uiRoot).Fill().Add<Sliding>();
            screen.id = id;
            screens.Add(screen);
        }
        var shown = new List<string>();
        screens.OnShowingScreen += shown.Add;
        // "first" is asked for twice in a row but shown once, and it adds no second step to the
        // way back.
        foreach (var id in new[] { "main_screen", "first", "first", "second" }) screens.Show(id);
        game.Host.Press(Key.Escape);
        Assert.Equal("first", Assert.Single(screens.Screens, screen => screen.Object.Active).id);
        screens.Home();
        // Nothing lies behind the main screen, so Back returns false, and the back key asks
        // whether to quit instead.
        Assert.False(screens.Back());
        Assert.Equal(["main_screen", "first", "second", "first", "main_screen"], shown);
        screens.Show("nowhere");
        // An unknown id leaves the current screen as it is and logs two errors.
        Assert.Equal(("main_screen", 2), (screens.CurrentScreenId, game.TakeErrors().Length));
        game.Host.Press(Key.Escape);
        Assert.True(game.Popups.IsPopUpActive("quit_game"));
    }

    [Fact]
    public void The_back_key_closes_the_colours_before_it_leads_away()
    {
        using var game = new RunningGame();
        var screen = new SceneObject("Drawing", UICanvasRoot.Instance.uiRoot).Fill();
        screen.Add<BackKey>();
        var tools = DrawingToolsMenu.Build(screen);
        tools.Init();
        game.Host.Step();
        // Many click on everything twice.
        game.Host.Click(screen.Find("Color")!);
        game.Host.Click(screen.Find("Color")!);
        // The second click must not close the colours that the first one opened.
        Assert.True(tools.IsChoosingColor);
        game.Host.Press(Key.Escape);
        // The open colours use up the first press, so the question about leaving comes only with
        // the second.
        Assert.Equal((false, false), (tools.IsChoosingColor, game.Popups.IsPopUpActive("exitGame")));
        game.Host.Press(Key.Escape);
        Assert.True(game.Popups.IsPopUpActive("exitGame"));
    }

    [Fact]
    public void A_double_click_on_the_arrow_leads_to_the_bought_colours_and_not_back()
    {
        using var game = new RunningGame();
        var tools = DrawingToolsMenu.Build(new SceneObject("Drawing", UICanvasRoot.Instance.uiRoot).Fill());
        tools.Init();
        tools.colorMenu.CreateColorSwatches([.. Enumerable.Repeat(Color.Black, 20)], _ => { });
        game.Host.Step();
        game.Host.Click(tools.Object.Find("Color")!);
        game.Host.Advance(1);
        for (var i = 0; i < 2; i++) game.Host.Click(tools.Object.Find("Next")!);
        // 1 is the far end of the swatches. The second click finds the list there already and must
        // not send it back to 0.
        Assert.Equal(1, tools.Object.Find("Swatches")!.Get<ScrollView>()!.NormalizedPosition.X);
    }
}
