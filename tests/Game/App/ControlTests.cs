/*
 * Tests single controls of the screen: tabs, cards, toasts, reminders, links, reward flyers,
 * tooltips and lists. Each test starts its own RunningGame, puts the control under a root of
 * UICanvasRoot or opens the home screen, and then moves the clock and the pointer through
 * game.Host. Small subclasses and callbacks write what the control tells them into a list of
 * notes, so that the order and the number of calls can be compared.
 */
using Pictaro.Solo;

namespace Game.Tests.App;

public class ControlTests
{
    sealed class NotedPage : TabPage
    {
        public List<string> Notes { get; set; } = [];

        protected override void onTabButtonClicked() => Notes.Add("+" + ID);

        protected override void onTabFocusLost() => Notes.Add("-" + ID);
    }

    sealed class NotedContents : CarouselItemUtility
    {
        public List<string> Notes { get; set; } = [];

        public override void PlayFocusAnimation(bool isFocused) => Notes.Add("play");

        public override void StopFocusAnimation() => Notes.Add("stop");
    }

    sealed class NotedLinks(List<string> notes) : IRichTextLinkHandler
    {
        public void HandleLink(string link) => notes.Add(link);
    }

    [Fact]
    public void Pages_hear_only_of_real_changes()
    {
        using var game = new RunningGame();
        var screen = UICanvasRoot.Instance.uiRoot.Group("Tabs");
        var bar = screen.TabBar("Bar");
        var tabs = screen.Add<TabGroup>();
        var notes = new List<string>();
        for (var id = 1; id <= 3; id++)
        {
            var page = screen.Group("Page" + id).Add<NotedPage>();
            page.Notes = notes;
            tabs.Add(id, bar.Tab("Tab" + id, "", "tab-home"), page);
        }
        // One frame has to pass before the tabs are used.
        game.Host.Step();
        tabs.SelectTab(2);
        tabs.SelectTab(2);
        tabs.SelectTab(7);
        game.Host.Click(bar.Tabs[2].Object);
        game.Host.Click(bar.Tabs[2].Object);
        // The first SelectTab(2) gives "+2". Its repetition and the unknown id 7 give nothing. The
        // click on Tabs[2], which has id 3, gives "-2" before "+3", and the second click on it
        // gives nothing.
        Assert.Equal(["+2", "-2", "+3"], notes);
        Assert.Equal([false, false, true], tabs.TabButtons.Select(button => button.Page.Object.Active));
        Assert.Same(tabs.GetTabPage(3), tabs.GetSelectedTabPage());
    }

    [Fact]
    public void Card_moves_only_in_front_and_never_during_a_tutorial()
    {
        using var game = new RunningGame();
        var card = UICanvasRoot.Instance.uiRoot.Group("Card").Add<CarouselItem>();
        // Page 0 lies straight, 1 and 5 lean by -8, 6 leans by 8, and so does -1, although it is
        // odd.
        Assert.Equal([0, -8, -8, 8, 8], new[] { 0, 1, 5, 6, -1 }.Select(page =>
        {
            card.Init(CarouselCardType.MATCHME, page, null);
            return card.Inside.Box.Rotation;
        }));
        var notes = new List<string>();
        card.Inside.Add<NotedContents>().Notes = notes;
        PlayerManager.Instance.PlayerBlob = new(new(7), create: false) { Cas = new("1") };
        FTUEManager.Instance.AddFtueFromFile("""{"ftue": [{"id": "first", "steps": [{"custom": true}]}]}""");
        FTUEManager.Instance.ShowFTUE("first");
        foreach (var (isFocused, direction) in new[] { (true, 1), (false, 1), (false, 1) })
            card.setFocused(isFocused, direction);
        // Three calls while the tutorial is open leave a single "stop" and no "play". Only after
        // the abort does gaining the focus play the animation.
        Assert.Equal(["stop"], notes);
        FTUEManager.Instance.AbortFTUE();
        card.setFocused(true, -1);
        game.Host.Advance(0.3);
        Assert.Equal(["stop", "play"], notes);
        // The last Init, with page -1, left the card at 8, so a rotation of 0 shows that the focus
        // has straightened it.
        Assert.Equal((0, 1.07f), (card.Inside.Box.Rotation, card.Inside.Box.Scale.X));
    }

    [Fact]
    public void A_toast_comes_stays_and_goes_and_says_so_once()
    {
        using var game = new RunningGame();
        var toast = UICanvasRoot.Instance.uiRoot.Toast("Toast");
        var ended = new List<string>();
        toast.Show("First", onDestroy: () => ended.Add("first"));
        // The times add up: at 0.55 s the toast is at rest and fully visible, at 1.25 s it is
        // rising and fading but has not ended, and at 1.6 s it is hidden and back in its place.
        game.Host.Advance(0.55);
        var (place, group) = (toast.Box.Position, toast.Object.Get<CanvasGroup>()!);
        Assert.Equal((1, true), (group.Alpha, toast.IsShowing));
        game.Host.Advance(0.7);
        Assert.True(toast.Box.Position.Y > place.Y && group.Alpha < 1 && ended.Count == 0);
        game.Host.Advance(0.35);
        Assert.Equal((place, false), (toast.Box.Position, toast.IsShowing));

        // The second toast is replaced after 1.2 s, about when the first was on its way out. The
        // third must still rest in the same place 0.2 s later, so nothing of the broken-off motion
        // may remain. Destroying the object ends the third, and the list proves that each callback
        // ran once.
        toast.Show("Second", onDestroy: () => ended.Add("second"));
        game.Host.Advance(1.2);
        toast.Show("Third", onDestroy: () => ended.Add("third"));
        game.Host.Advance(0.2);
        Assert.Equal(place, toast.Box.Position);
        toast.Object.Destroy();
        game.Host.Step();
        Assert.Equal(["first", "second", "third"], ended);
    }

    [Fact]
    public void A_toast_stays_until_it_is_read_and_keeps_nobody_waiting()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        var home = GameStateManager.GetHomeScreenFromStack()!;
        home.ShowReminder(new("New words are back", SoloEventReminderToaster.Template, "", ""));
        home.ShowToast(Texts.T("Referral_Copied"));
        // The short toast of the test above is gone after 1.6 s, while this text is still fully
        // visible after 2.7 s.
        game.Host.Advance(2.7);
        var toast = home.Object.Find("Toast")!;
        Assert.Equal((true, 1), (toast.Active, toast.Get<CanvasGroup>()!.Alpha));
        // The tab must take the click while the toast is showing. A click on the toast itself
        // hides it at once.
        game.Host.Click(home.Tabs.GetTabButton((int)TabPageIndex.FRIENDS)!.Tab.Object);
        Assert.True(home.FriendsTabPage.IsRunning);
        game.Host.Click(toast);
        Assert.False(toast.Active);
    }

    [Fact]
    public void A_reminder_waits_until_it_can_be_read()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        var home = GameStateManager.GetHomeScreenFromStack()!;
        home.ShowReminder(new("New words are back", SoloEventReminderToaster.Template, "", ""));
        PopupManager.Instance.Show("gameAlreadyDeleted");
        // Twenty seconds behind a popup do not use up the time of the reminder, which is still
        // there 7 s after the popup has closed.
        game.Host.Advance(20);
        var reminder = home.Object.Find("SoloEventReminderToaster")!;
        Assert.True(reminder.Active);
        PopupManager.Instance.CloseAll();
        game.Host.Advance(7);
        Assert.True(reminder.Active);

        // The hand is on its way to it when its time is over.
        for (var x = 0; x < 200; x++)
        {
            // The pointer moves by one in each frame, so it is never still on its way.
            game.Host.Move(x, 900);
            game.Host.Step();
        }
        Assert.True(reminder.Active);

        // It rests there to read it.
        var (left, top) = HeadlessHost.Centre(reminder);
        // Resting on the reminder holds it for 3 s more. Once the pointer has left, it is gone
        // within a second.
        game.Host.Move(left, top);
        game.Host.Advance(3);
        Assert.True(reminder.Active);
        game.Host.Move(left, 900);
        game.Host.Advance(1);
        Assert.False(reminder.Active);
    }

    [Fact]
    public void Links_and_places_of_clicks_are_told()
    {
        using var game = new RunningGame();
        var notes = new List<string>();
        var root = UICanvasRoot.Instance.PopupContainer;
        var text = root.Text("Text", "Read our <link=terms>terms of use</link>").At(100, 100, 800, 60);
        text.Alignment = Alignment.MiddleLeft;
        text.Object.Add<RichTextLinkHandler>().LinkHandlers = [new NotedLinks(notes)];
        game.Host.Step();
        // The text starts at x 100, so 110 hits the plain words before the link. The next click
        // lies 20 before the end of the text and hits the link, hence one note for two clicks.
        game.Host.Click(110, 130);
        game.Host.Click(100 + text.PreferredWidth - 20, 130);
        Assert.Equal(["terms"], notes);

        var button = root.Button("Button", "Pencil", Tone.Sun).At(100, 300, 400);
        Vector2 place = default;
        button.Object.Add<ButtonActionPositionTracker>().SetButtonClicked(at => place = at);
        game.Host.Step();
        game.Host.Click(150, 350);
        // Clicks count y from the top, but the tracker reports it from the bottom, so 350 becomes
        // the height of the canvas less 350.
        Assert.Equal(new(150, CanvasRoot.Height - 350), place);
    }

    [Fact]
    public void Rewards_fly_to_the_top_bar()
    {
        using var game = new RunningGame();
        var wallet = PlayerManager.Instance.SecurePlayerBlob.Data;
        wallet.Coins.Count = 1200;
        GameStateManager.Home();
        var bar = GameStateManager.GetHomeScreenFromStack()!.TopBar;
        Assert.Equal("1,200", Coins());
        // The callback runs once for each of the four coins: 1200 + 4 * 10 = 1240. The wallet
        // grows before the bar is told of the landing, so that the new count can be shown.
        VFXManager.Instance.FlyerSprite("coin", 4, default, bar.GetFlyerReference("Coins"), 1, () =>
        {
            wallet.Coins.Count += 10;
            bar.Land("Coins");
        });
        game.Host.Advance(2);
        Assert.Equal("1,240", Coins());

        string Coins() => bar.Object.Get<TopBar>()!.Coins.Text;
    }

    [Fact]
    public void A_tooltip_stays_as_long_as_the_pointer()
    {
        using var game = new RunningGame();
        var container = UICanvasRoot.Instance.PopupContainer;
        var badges = UICanvasRoot.Instance.uiRoot.Group("Badges");
        for (var i = 0; i < 2; i++)
            badges.Image("Badge" + i, "badge-sea-1", 200, 200).At(20 + i * 840, 30).Object.Add<ToolTipBinder>()
                .Init("Sea creatures, third tier", "Badge " + i);
        game.Host.Step();
        foreach (var x in new[] { 100, 950 })
        {
            game.Host.Move(x, 100);
            game.Host.Step();
            // A single child means that the tooltip of the first badge is gone when that of the
            // second appears.
            var tip = Assert.Single(container.Children);
            Assert.Equal("Badge " + x / 900, tip.Get<Tooltip>()!.Title.Text);
            var place = tip.Box.GetWorldRect();
            Assert.True(CanvasRoot.Rect.Contains(place.Min) && CanvasRoot.Rect.Contains(place.Max));
        }
        // The pointer stays where it is. Hiding what lies under it must be enough to remove the
        // tooltip.
        badges.Active = false;
        game.Host.Step();
        Assert.Empty(container.Children);
    }

    /// <summary>
    /// A quick drag upwards by 300 sounds. One that goes further sideways than upwards does not,
    /// nor does one of 2000 in a list without elasticity.
    /// </summary>
    [Theory]
    [InlineData(0, -300, true)]
    [InlineData(200, -100, false)]
    [InlineData(0, -2000, false)]
    public void A_list_that_is_thrown_on_sounds(float x, float y, bool sounds)
    {
        using var game = new RunningGame();
        var list = UICanvasRoot.Instance.PopupContainer.List("List");
        list.Object.Add<ScrollListener>();
        list.Scroll.IsElastic = false;
        list.Panel("Content", Theme.White).Sized(1000, 3000);
        game.Host.Advance(0.1);
        var from = new Vector2(500, 1700);
        game.Host.Drag(0.2, from, from + new Vector2(x, y));
        Assert.Equal(sounds, VFXManager.Instance.IsStingerSoundPlaying);
    }
}
