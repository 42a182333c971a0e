/*
 * Tests the popups of a running game: their order, what the back key and clicks do to them, how
 * they move and cover each other, and the answers they give. It also tests how NetworkManager
 * deals with a lost connection. Each test has its own game, whose clock moves only through Host,
 * so showing, hiding and the guard against hasty clicks can be stopped at any moment. Where the
 * look counts, the tree is painted into a bitmap and its pixels are compared.
 */
using Pictaro.Economy;
using Pictaro.Turns;

namespace Game.Tests.App;

public class PopupTests
{
    [Fact]
    public void The_back_key_closes_the_popup_on_top()
    {
        using var game = new RunningGame();
        var answers = new List<string>();
        game.Popups.Show("continue_later", null, (cancelled, _) => answers.Add("later " + cancelled));
        game.Popups.Show("generic_info", ["Full", "Okay"], (cancelled, _) => answers.Add("info " + cancelled));
        game.Host.Advance(1);
        Assert.Equal("Full", game.Find("GenericInfoPopup/Window/Box/Text").Get<TextGraphic>()!.Text);

        game.Host.Press(Key.Escape);
        game.Host.Press(Key.Escape);
        // The popup shown last is closed first, and the back key counts as cancelling.
        Assert.Equal(["info True", "later True"], answers);

        game.Popups.Show("loading_spinner", ["One moment"]);
        game.Host.Press(Key.Escape);
        game.Popups.CloseAll();
        // Neither the back key nor CloseAll removes the spinner. It must be closed by its id, and
        // a second attempt returns false without running its callback.
        Assert.True(game.Popups.IsPopUpActive("loading_spinner"));
        Assert.True(game.Popups.CloseActivePopup("loading_spinner", callback: () => answers.Add("closed")));
        Assert.False(game.Popups.CloseActivePopup("loading_spinner", callback: () => answers.Add("closed")));
        Assert.Single(answers, "closed");
        Assert.Empty(game.TakeErrors());

        // An unknown id and an argument of the wrong type are logged as errors and do not throw.
        game.Popups.Show("nothing");
        Assert.Contains("[PopupController] Popup with id nothing does not exist", Assert.Single(game.TakeErrors()));
        game.Popups.Show("levelUpReward", [40]);
        Assert.Contains("Popup levelUpReward does not take [Int32]", Assert.Single(game.TakeErrors()));
    }

    [Fact]
    public void The_back_key_presses_only_an_arrow_that_can_be_clicked()
    {
        using var game = new RunningGame();
        var presses = 0;
        var arrow = UICanvasRoot.Instance.uiRoot.Group("Page").BackTitleBar("Page", () => presses++);
        foreach (var canBeClicked in new[] { false, true })
        {
            arrow.Interactable = canBeClicked;
            game.Host.Press(Key.Escape);
            Assert.Equal(canBeClicked ? 1 : 0, presses);
        }
        // Nor does it go through a popup that may not be closed.
        game.Popups.Show("accountDeleted");
        game.Host.Press(Key.Escape);
        Assert.Equal(1, presses);
    }

    [Fact]
    public void What_is_asked_again_comes_to_the_top_and_nothing_covers_the_last_word()
    {
        using var game = new RunningGame();
        // The second request for "exitGame" lifts it above "generic_info" again.
        foreach (var id in new[] { "exitGame", "generic_info", "exitGame" }) game.Popups.Show(id);
        Assert.IsType<ExitGamePopup>(game.Popups.Top);
        // A spinner bars clicks, but not the way out of a game without a connection.
        game.Popups.Show("network_interrupt");
        // This task never completes, so the spinner stays open, and still the notice of the lost
        // connection is on top.
        _ = game.Popups.BehindSpinner(new TaskCompletionSource<bool>().Task);
        Assert.IsType<NoInternetConnection>(game.Popups.Top);
        game.Popups.Show("accountDeleted");
        // Shown later, but it must stay below the notice of the deleted account.
        game.Popups.Show("generic_info");
        Assert.IsType<AccountDeletedPopup>(game.Popups.Top);
        // But a button of its own may lead to an address that no browser here has opened.
        CopyPopup.OfferAddress("https://example.org/");
        Assert.IsType<CopyPopup>(game.Popups.Top);
    }

    /// <summary>Whatever is cut short, the popup ends in its place and fully visible.</summary>
    [Fact]
    public void A_popup_asked_for_while_it_goes_shows_again()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        game.Popups.Show("exitGame");
        game.Host.Advance(1);
        var right = Look();
        // Breaks off the hiding after each of these times, then the showing after the same time,
        // and at last closes and shows without a frame between. One second later the popup must
        // look as it did at first.
        foreach (var moment in new[] { 0, 0.05, 0.1, 0.2 })
        {
            game.Popups.CloseActivePopup("exitGame");
            game.Host.Advance(moment);
            game.Popups.Show("exitGame");
            game.Host.Advance(moment);
            game.Popups.CloseActivePopup("exitGame");
            game.Popups.Show("exitGame");
            game.Host.Advance(1);
            Assert.Equal(right, Look());
        }

        string Look()
        {
            var popup = game.Popups.GetPopupById("exitGame")!;
            // Takes in the place and colour of each visible part, so that a leftover shift or fade
            // of any one of them is found.
            var parts = popup.Object.GetAllBelow<Graphic>(includeHidden: false)
                .Select(part => $"{part.Object}: {part.Box.WorldPosition} {part.Color}");
            return popup.CG.Alpha + string.Join('\n', parts);
        }
    }

    [Fact]
    public void From_one_popup_to_the_next_the_ground_gets_no_lighter()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        // One pixel in the corner is enough, because the windows leave it free and it shows only
        // the dimmed ground.
        using var corner = new SkiaSharp.SKBitmap(1, 1);
        using var canvas = new SkiaSharp.SKCanvas(corner);
        var open = "exitGame";
        game.Popups.Show(open);
        game.Host.Advance(1);
        var dark = Ground();
        foreach (var next in new[] { "generic_info", "loading_spinner", "exitGame" })
        {
            game.Popups.CloseActivePopup(open);
            // The assignment also remembers which popup the next round has to close.
            game.Popups.Show(open = next);
            for (var frame = 0; frame < 30; frame++)
            {
                game.Host.Step();
                // A lower red value is darker. In none of the 30 frames may the ground be more
                // than 3 lighter than behind a popup at rest.
                Assert.InRange(Ground(), 0, dark + 3);
            }
        }

        int Ground()
        {
            TreePainter.Paint(canvas, 1);
            return corner.GetPixel(0, 0).Red;
        }
    }

    [Fact]
    public void A_message_from_afar_cannot_paint_over_whose_it_is()
    {
        using var game = new RunningGame();
        AppSettings.IsVisit = true;
        var sender = SenderBelow("News");
        // More than two colours prove that the line is painted at this place. Otherwise the
        // comparisons below would hold for an empty strip as well.
        Assert.True(sender.Distinct().Count() > 2);
        // Forty lines of forty wide letters, and below one huge size set by a tag, are two ways in
        // which a text could spill over the line of the sender.
        var lines = string.Concat(Enumerable.Repeat(new string('W', 40) + "<br>", 40));
        foreach (var title in new[] { lines, "<size=900>WWWWWW" }) Assert.Equal(sender, SenderBelow(title));
        AppSettings.IsVisit = false;

        // What is seen across the middle of its line.
        SkiaSharp.SKColor[] SenderBelow(string title)
        {
            // The same text serves as title and as label of the button, so both are tried at once.
            var texts = $$"""{"en_US": "{{title}}"}""";
            DynamicPopup.Open(DynamicPopupData.Parse(new JsonReader($$"""{"title": {{texts}}, "ctatext": {{texts}}}"""))!);
            game.Host.Advance(1);
            using var screen = SkiaSharp.SKBitmap.Decode(game.Host.Picture());
            var (x, y) = HeadlessHost.Centre(game.Find("DynamicPopup/Window/Box/Elsewhere"));
            return [.. Enumerable.Range((int)x - 300, 600).Select(across => screen.GetPixel(across, (int)y))];
        }
    }

    /// <summary>After each drawing his hand is already where "Okay" will be.</summary>
    [Fact]
    public void Whoever_has_waited_for_a_popup_can_press_it_sooner_than_one_that_comes_by_itself()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        GenericInfoPopup.Open("Full");
        // Both popups get their click 0.3 s after opening. The one that comes by itself ignores
        // it, the one that was waited for closes.
        Assert.False(IsClosedByQuickClick("GenericInfoPopup"));
        game.Popups.CloseAll();
        game.Host.Advance(1);
        TellOfSentDrawing();
        Assert.True(IsClosedByQuickClick("DrawingSentPopup"));

        bool IsClosedByQuickClick(string popup)
        {
            game.Host.Advance(0.3);
            game.Host.Click(game.Find(popup + "/Window/Box/Buttons/Okay"));
            return game.Popups.Top == null;
        }
    }

    /// <summary>The "x" lies where "New game" was pressed. Whoever means it presses once more.</summary>
    [Fact]
    public void A_slow_second_press_does_not_close_what_the_first_has_opened()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        const string popup = "guest_login_ftue";
        game.Popups.Show(popup);
        game.Host.Advance(1);
        // The popup is opened once only to learn where its "x" lies, then closed again before the
        // real sequence begins.
        var (x, y) = HeadlessHost.Centre(game.Popups.Top!.Object.Find("Window/Lid/Close")!);
        game.Popups.CloseAll();
        game.Host.Advance(2);
        // The first press, with no popup open. The one 0.8 s after opening falls on the "x" and is
        // ignored, and the one 1.1 s later closes the popup.
        game.Host.Click(x, y);
        game.Popups.Show(popup);
        game.Host.Advance(0.8);
        game.Host.Click(x, y);
        game.Host.Advance(1.1);
        Assert.NotNull(game.Popups.Top);
        game.Host.Click(x, y);
        Assert.Null(game.Popups.Top);

        // Just beside it, and then on it: that has been there all the time.
        game.Host.Advance(2);
        game.Popups.Show(popup);
        game.Host.Advance(2);
        // Misses the "x" by a little when the popup has been open for 2 s. This must not bar the
        // press that hits it 0.6 s later.
        game.Host.Click(x - 66, y);
        game.Host.Advance(0.6);
        Assert.NotNull(game.Popups.Top);
        game.Host.Click(x - 30, y);
        Assert.Null(game.Popups.Top);
    }

    /// <summary>Whoever shares a drawing at once reads where its picture is.</summary>
    [Fact]
    public void What_flies_in_a_popup_is_covered_by_the_next_one()
    {
        using var game = new RunningGame();
        GameStateManager.Home();
        TellOfSentDrawing();
        game.Host.Advance(1);
        var stars = game.Find("DrawingSentPopup/Window/Box/Reward/Stars/Number").Box.WorldPosition;
        using var area = new SkiaSharp.SKBitmap(300, 80);
        using var canvas = new SkiaSharp.SKCanvas(area);
        // Brings the place of the stars to the middle of the small bitmap. World positions count
        // from the centre of the screen with y upwards, the canvas from its upper left corner. For
        // stars at (0, 0) the shift is (-390, -920), which takes the point (540, 960) to (150,
        // 40).
        canvas.Translate(area.Width / 2 - 540 - stars.X, area.Height / 2 - 960 + stars.Y);
        // Eight lines make the window tall enough to lie over the stars.
        GenericInfoPopup.Open("1\n2\n3\n4\n5\n6\n7\n8");
        game.Host.Advance(0.4);
        var text = Look();
        for (var frame = 0; frame < 90; frame++)
        {
            game.Host.Step();
            // For 90 frames no byte may change, so nothing that still flies in the lower popup
            // shows through.
            Assert.Equal(text, Look());
        }

        byte[] Look()
        {
            TreePainter.Paint(canvas, 1);
            return area.Bytes;
        }
    }

    static void TellOfSentDrawing()
    {
        LootBoxManager.Instance.Initialize();
        WordLevelManager.Instance.Initialize();
        // The task is dropped, because the tests look at the popup and not at its result.
        _ = DrawingSentPopup.Open(new("OWL", 6, null, null));
    }

    [Fact]
    public void A_popup_that_its_own_answer_asks_for_is_open_like_any_other()
    {
        using var game = new RunningGame();
        // The callback asks for the popup while that same popup is being closed. It belongs to the
        // first Show only, so the second press of the back key closes the popup for good.
        game.Popups.Show("exitGame", null, (_, _) => game.Popups.Show("exitGame"));
        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        Assert.True(game.Popups.IsPopUpActive("exitGame"));

        game.Host.Press(Key.Escape);
        game.Host.Advance(1);
        Assert.False(game.Popups.GetPopupById("exitGame")!.Object.Active);
    }

    [Fact]
    public void Of_two_popups_with_one_id_the_first_is_shown()
    {
        using var game = new RunningGame();
        // The id is already taken, and the later entry must not replace the first.
        AssetManifest.AddPopup("exitGame", GenericInfoPopup.Build);
        Assert.IsType<ExitGamePopup>(game.Popups.GetPopupById("exitGame"));
    }

    [Fact]
    public async Task Whoever_awaits_an_answer_gets_one()
    {
        using var game = new RunningGame();
        // Both questions use the same popup, so the second takes it over and the first must end
        // with false, or its caller would wait forever.
        var first = game.Popups.ShowInReturnToSelection("generic_info", "a", "b");
        var second = game.Popups.ShowInReturnToSelection("generic_info", "a", "b");
        Assert.False(await first);
        game.Popups.GetPopupById("generic_info")!.Hide(false, [true]);
        Assert.True(await second);

        var third = game.Popups.ShowInReturnToSelection("generic_info");
        // An answer that is no bool counts as false, as does an unknown id. A cancelled popup
        // gives false even if true comes with it.
        game.Popups.GetPopupById("generic_info")!.Hide(false, [1]);
        Assert.False(await third);
        Assert.False(await game.Popups.ShowInReturnToSelection("nothing"));

        var cancelled = game.Popups.ShowInReturnToSelection("generic_info");
        game.Popups.GetPopupById("generic_info")!.Hide(true, [true]);
        Assert.False(await cancelled);
    }

    [Fact]
    public void The_connection_goes_and_comes_back()
    {
        using var game = new RunningGame();
        var online = false;
        Engine.ReachabilitySource = () => online ? Reachability.LocalNetwork : Reachability.None;
        var repeated = new List<string>();
        InternetRestoreCallback fails = _ => throw new InvalidOperationException("still broken");
        InternetRestoreCallback step = values => repeated.Add((string)values![0]!);
        var network = NetworkManager.Instance;
        // Throws when the connection returns. Its error is logged, and the callbacks after it must
        // still run.
        network.AddPostInternetRestoredCallback(fails);
        network.AddPostInternetRestoredCallback(step, "first");
        // The same delegate as before, so it is not entered twice: it runs once and with the
        // values given first.
        network.AddPostInternetRestoredCallback(step, "second");

        game.Host.Advance(0.5);
        Assert.True(game.Popups.IsPopUpActive("network_interrupt"));
        game.Host.Press(Key.Escape);
        // The back key offers the way out of the game, and the notice of the lost connection stays
        // open as well.
        Assert.True(game.Popups.IsPopUpActive("exitGame") && game.Popups.IsPopUpActive("network_interrupt"));

        online = true;
        game.Host.Advance(0.5);
        Assert.False(game.Popups.IsPopUpActive("network_interrupt"));
        Assert.Equal(["first"], repeated);
        Assert.Contains(game.TakeErrors(), error => error.Contains("still broken"));
        // Callbacks are used up by the first return of the connection, so a second loss and return
        // adds nothing to the list.
        online = false;
        Assert.True(game.Host.WaitUntil(() => !network.IsInternetAvailable));
        online = true;
        game.Host.Advance(0.1);
        Assert.Single(repeated);
    }

    [Theory]
    [InlineData(0, 5)]
    [InlineData(1, 8)]
    [InlineData(5, 10)]
    public void A_question_outlives_a_lost_connection_and_not_a_server_that_fails(int lostAt, int questions)
    {
        using var game = new RunningGame();
        var (online, asked) = (true, 0);
        Engine.ReachabilitySource = () => online ? Reachability.LocalNetwork : Reachability.None;
        Task<int>? answer = null;
        // The second argument rejects each answer, so the asking ends only when NetworkManager
        // gives up.
        Engine.Post(() => answer = NetworkManager.Instance.AskUntilAnswered(Ask, _ => false));
        game.Host.Advance(60);
        // Without a loss it gives up after five questions, well within 60 s. After a loss it is
        // still waiting by then, and it ends only once the connection is back, after 8 or 10
        // questions in all.
        Assert.Equal(lostAt > 0, !answer!.IsCompleted);
        online = true;
        game.Host.Advance(60);
        Assert.Equal((questions, true), (asked, answer.IsCompleted));

        Task<int> Ask()
        {
            // The watch finds out a moment after the answer has failed.
            if (++asked == lostAt) DelayRoutineManager.Instance.DoAfterDelay(3, () => online = false);
            return Task.FromResult(asked);
        }
    }
}
