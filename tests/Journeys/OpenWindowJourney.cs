/*
 * Keeps a game without a window open while hours, days or weeks go by, and checks what its pages,
 * notices and stored records show afterwards. A test edits the server's settings, then calls
 * Begin, which fills me, friend and turns and brings the game home; what uses those fields must
 * come after it. Time has two clocks: server.Pass moves the server's and game.Host.Step the
 * game's, and Sleep moves both and expects the game to start again. game.Line.Choose settles the
 * fate of the game's requests: Fault.Cut breaks the line, null lets them through.
 */
using System.Collections.Concurrent;
using Backend.Tests;
using Pictaro.Economy;
using Pictaro.Events;
using Pictaro.Notifications;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>A window that was left open shows what one does that is opened now.</summary>
public sealed class OpenWindowJourney : IAsyncLifetime
{
    /// <summary>
    /// In seconds, as server.Pass and game.Host.Step take them.
    /// </summary>
    const int Hour = 3600;

    /// <summary>Who is recommended is up to chance.</summary>
    static readonly (string, object)[] usual =
        [RunningServer.Quest, RunningServer.ArtBook, ("level", 1), ("recoFeatureEnabled", false)];

    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so no two cases share a server,
    /// a game or players.
    /// </summary>
    readonly RunningServer server = new();
    GameWithoutWindow game = null!;
    /// <summary>
    /// Both are set by Begin. Tests may put another player in friend later, and Rename then acts on
    /// that one.
    /// </summary>
    Player me = null!, friend = null!;
    RawGame turns = null!;

    /// <summary>
    /// Made at first use, because game is still null when the instance is built. It is kept after
    /// that, so it goes on using the same Host after game.Restart.
    /// </summary>
    PlayingHere Play => field ??= new(game.Host);

    public async ValueTask InitializeAsync()
    {
        await server.InitializeAsync();
        // The game is given the server, so the server has to be up first.
        game = new(server);
    }

    public ValueTask DisposeAsync()
    {
        // The reverse of the start: the game goes before the server it talks to.
        game.Dispose();
        return server.DisposeAsync();
    }

    /// <summary>Over the end of a sale, three midnights, another price and another name.</summary>
    /// <param name="isBusy">A popup is left open on it, and keeps the game from starting again.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task After_three_days_every_page_is_as_after_a_new_start(bool isBusy)
    {
        // The next line turns each single quote into a backslash and a double quote, so 'bomb'
        // becomes \"bomb\" and the listing can stand inside a JSON string.
        const string sale = "{'products':{'bomb':[{'enabled':true,'ID':'bombs_3','quantity':3,'price':34}]}}";
        server.Edit([.. usual, ("storeListings", sale.Replace("'", "\\\"")), ("wordlist_shuffle_fee", 1)]);
        server.SwitchOn("new_px_store");
        await server.PassToNextWeek();
        await Begin();
        var before = See();
        // Intersect drops repeats and Order sorts, so this holds when the price and the name were
        // each read at least once, wherever and however often they stood.
        Assert.Equal(["34", "Ann"], before.Intersect(["34", "Ann"]).Order());
        // Opened only after See, which would have closed it. The See after the three days closes
        // it then.
        if (isBusy) PopupManager.Instance.Show("generic_info", ["Three days ago", "Okay"]);
        // Each round moves both clocks by one hour: the server at once, the game by 3540 seconds
        // in one step and then by 180 frames of a third of a second, which are the last 60.
        for (var hour = 0; hour < 72; hour++)
        {
            // Thirty hours have gone by here, so 42 remain in which the open window has to take up
            // the new fees and the new name.
            if (hour == 30) await Change();
            await server.Pass(Hour);
            // Its last minute goes by frame by frame.
            game.Host.Step(Hour - 60);
            for (var frame = 0; frame < 180; frame++) game.Host.Step(1 / 3.0);
        }
        var open = See();
        // Whole texts are compared, so "Ann" does not pass for "Anna". Without this check, two
        // runs that both missed the new name would still be equal below.
        Assert.Contains("Anna", open);

        game.Restart();
        game.ReachHome();
        Play.Do("wait 10");
        // The freshly started game sets the expectation. The lists are compared item by item, so
        // the texts must agree in number and order too.
        Assert.Equal(See(), open);
    }

    /// <summary>Nobody is asked how he wants to play, who was playing already.</summary>
    [Fact]
    public async Task A_window_whose_server_leaves_while_it_starts_again_finds_back_to_its_page()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        Play.Click("TabBar/Friends");
        // Only the game's clock leaps; the server's stays where it is.
        game.Host.Step(48 * Hour);
        Play.Do("wait LoadingScreen 600");
        // The line is cut only when the loading screen is up, so the new start has begun and
        // cannot finish. The Friends tab was chosen before, which is why FriendsMenu must come
        // back at the end.
        game.Line.Choose = _ => Fault.Cut;
        Play.Do("wait 20");
        Assert.True(Shows("LoadingScreen"));
        game.Line.Choose = _ => null;
        Play.Do("wait FriendsMenu 60");
    }

    [Fact]
    public async Task Whoever_wakes_his_computer_sees_his_games_until_the_network_is_there_and_then_a_new_week()
    {
        server.Edit(RunningServer.Quest);
        await server.PassToNextWeek();
        await Begin();
        ClosePopups();
        Assert.True(QuestEventManager.Instance.IsRunning);
        // Cut before the week passes, so the game wakes up without being able to ask the server
        // what has changed.
        game.Line.Choose = _ => Fault.Cut;
        await server.Pass(7 * 24 * Hour);
        game.Host.Step(7 * 24 * Hour);
        Play.Do("wait 20");
        game.Line.Choose = _ => null;
        Play.Do("gone NoInternetConnection 20");
        Play.Do("wait QuestEventEndPopup");
        Play.Do("wait 20");
        // The order matters: the end of the old hunt is told while home is still there, and the
        // loading screen comes after that.
        Assert.True(Shows("HomeScreen"));
        Play.Do("wait LoadingScreen 400");
    }

    /// <summary>The notices are there before the games.</summary>
    [Fact]
    public async Task Whoever_wakes_his_computer_is_greeted_by_the_friend_who_waits_for_him()
    {
        server.Edit(usual);
        await Begin();
        // Begin ended with the friend's drawing, so the next moves are my guess and my drawing.
        // After them it is the friend's turn.
        await turns.Guess(me);
        await turns.Draw(me);
        Assert.True(game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false)));
        ClosePopups();
        // Cut before the friend moves, so the game cannot have learned of that turn from the
        // server when the notices fall due.
        game.Line.Choose = _ => Fault.Cut;
        await turns.Guess(friend);
        await turns.Draw(friend);
        var sender = new Dictionary<string, string> { ["sender"] = $"{friend.Id}", ["isOfTurn"] = "" };
        var center = Pictaro.App.Game.Cvk.Notifications.Center;
        // The friend's notice is scheduled before Cara's, so it is not shown merely for being the
        // latest.
        game.Do(() => center.Schedule(new("Ann has drawn something for you", "") { UserData = sender }, default));
        game.Do(() => center.Schedule(new("Cara is back", ""), default));
        game.Host.Step(Hour);
        Play.Do("wait NoInternetConnection 20");
        game.Line.Choose = _ => null;
        Play.Do("wait Notice/Toast 60");
        Assert.Contains("Ann has drawn something for you", Play.Texts("Notice/Toast"));
    }

    [Fact]
    public async Task No_drawing_is_news_that_was_guessed_at_the_other_computer()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        // This guess goes through turns and not through the game's own pages, and uses up the
        // drawing that Begin left. The notice about it comes last below, yet Cara's has to be the
        // one on show.
        await turns.Guess(me);
        var sender = new Dictionary<string, string>
            { ["sender"] = $"{friend.Id}", ["isOfTurn"] = "", ["isOfDrawing"] = "" };
        var center = Pictaro.App.Game.Cvk.Notifications.Center;
        game.Do(() => center.Schedule(new("Cara is back", ""), default));
        game.Do(() => center.Schedule(new("Ann has drawn something for you", "") { UserData = sender }, default));
        game.Host.Step(Hour);
        Play.Do("wait Notice/Toast 60");
        Assert.Contains("Cara is back", Play.Texts("Notice/Toast"));
    }

    [Fact]
    public async Task Whoever_plays_on_after_a_pause_in_his_turn_misses_no_news()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        game.Do(() => GameManager.Instance.StartYourTurnGame(turns.Id, friend.Id, "Ann", ""));
        Play.Do("wait 5");
        // 400 seconds in steps of one, without a move of the hand. The drag that follows is the
        // first sign that he is back at his turn.
        for (var second = 0; second < 400; second++) game.Host.Step(1);
        Play.Do("drag 0.2 300 900 320 900");
        Play.Do("wait 31");
        string[] news = ["Cara is back", "Dora is back"];
        foreach (var text in news) Notify(text);
        game.Do(() => GameStateManager.Home());
        // Waits for one text after the other, so showing only the latest would fail at Cara's.
        foreach (var text in news) Play.WaitUntil(() => Play.Says("Notice/Toast", text), text);
    }

    /// <summary>The network needs a moment after the computer has woken up.</summary>
    [Fact]
    public async Task What_has_waited_for_the_network_greets_only_once()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        game.Host.Step(Hour);
        Play.Do("wait 3");
        Notify("Cara is back", "Dora is back");
        Play.Do("wait Notice/Toast");
        // Both came in one call, and the later one is on show. Once it has gone, it must stay
        // away.
        Assert.Contains("Dora is back", Play.Texts("Notice/Toast"));
        Play.Do("gone Notice/Toast");
        Play.Do("wait 5");
        Assert.False(Shows("Notice/Toast"));
    }

    [Fact]
    public async Task News_does_not_run_out_behind_another_window()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        game.Host.SetFocused(false);
        foreach (var text in new[] { "Cara is back", "Dora is back" })
        {
            Notify(text);
            Play.WaitUntil(() => Play.Says("Notice/Toast", text), text);
            // Elsewhere a notice is gone by itself after a while; without the focus it must still
            // be there after 30 seconds. Dora's then takes the place of Cara's.
            Play.Do("wait 30");
            Assert.True(Play.Says("Notice/Toast", text));
        }
        game.Host.SetFocused(true);
        Play.Do("wait 3");
        // Still there three seconds after the focus is back, so he has time to read it. Only then
        // may it go, and it must not come a second time.
        Assert.True(Play.Says("Notice/Toast", "Dora is back"));
        Play.Do("gone Notice/Toast");
        Play.Do("wait 5");
        Assert.False(Shows("Notice/Toast"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task News_for_an_empty_room_greets_its_player_once_he_is_back(bool whileItIsShown)
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        // With no move of the hand for 400 seconds, the room counts as empty before the news
        // comes.
        for (var second = 0; second < 400; second++) game.Host.Step(1);
        foreach (var text in new[] { "Cara is back", "Dora is back" })
        {
            Notify(text);
            Play.WaitUntil(() => Play.Says("Notice/Toast", text), text);
            // Cara's notice has gone in both cases. Dora's has gone too when whileItIsShown is
            // false, and is still on show when it is true, so the hand returns either after it or
            // during it.
            if (text == "Cara is back" || !whileItIsShown) Play.Do("gone Notice/Toast");
        }
        game.Host.Move(300, 900);
        Play.WaitUntil(() => Play.Says("Notice/Toast", "Dora is back"), "the greeting");
        Play.Do("gone Notice/Toast");
        Play.Do("wait 5");
        Assert.False(Shows("Notice/Toast"));
    }

    [Fact]
    public async Task News_that_came_while_the_hand_lay_on_an_older_notice_greets_only_once()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        Notify("Cara is back");
        Play.Do("wait Notice/Toast");
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("Notice/Toast")!);
        // The pointer rests on the notice and then does not move for 400 seconds, so the player is
        // away although his hand seems to hold the notice.
        game.Host.Move(x, y);
        for (var second = 0; second < 400; second++) game.Host.Step(1);
        foreach (var text in new[] { "Dora is back", "Ella is back" }) Notify(text);
        game.Host.Move(300, 900);
        Play.WaitUntil(() => Play.Says("Notice/Toast", "Ella is back"), "the greeting");
        Play.Do("gone Notice/Toast");
        Play.Do("wait 5");
        Assert.False(Shows("Notice/Toast"));
    }

    [Fact]
    public async Task News_of_the_flag_hunt_waits_for_the_player_and_never_keeps_his_window_from_starting_again()
    {
        server.Edit();
        await server.PassToNextWeek();
        await Begin();
        ClosePopups();
        // The hunt is switched on only when the window is already open, so the game has to find it
        // by itself.
        server.Edit(RunningServer.Quest);
        await PassDays(2);
        Assert.False(PopupManager.Instance.IsAnyPopUpActive());
        Play.Click("TabBar/Events");
        Play.Do("wait QuestEventMotdPopup");
        // He leaves before he has read what the hunt is.
        await server.Pass(24 * Hour);
        // One day goes by with the popup open, and the game has not started again. Sleep would
        // fail here, since it waits for the loading screen.
        game.Host.Step(24 * Hour);
        Play.Do("wait 20");
        Assert.True(Shows("QuestEventMotdPopup"));
        // By then he would read of one that is over.
        await Sleep(5);
        Assert.False(Shows("QuestEventMotdPopup"));
        // Later news takes the greeting from nobody.
        game.Do(() => Pictaro.App.Game.Cvk.Notifications.Center.Schedule(new("Ann", "News"), Engine.UtcNow.AddDays(11)));
        await PassDays(12);
        // Whoever is greeted after so long a time has one new game, and not one for each night.
        Assert.True(Shows("QuestEventEndPopup"));
        // None is there before the greeting is closed; the new game is awaited only after the
        // click on Okay.
        Assert.Empty(GameManager.Instance.GetBotGames());
        Play.Click("QuestEventEndPopup/Window/Box/Buttons/Okay");
        Play.WaitUntil(() => QuestEventManager.Instance.IsRunning, "the next hunt");
        Play.WaitUntil(() => GameManager.Instance.GetBotGames().Any(), "the new game");

        // Sleeps day by day, so PassDays(12) means twelve new starts, where Sleep(12) would mean
        // one.
        async Task PassDays(int days)
        {
            for (; days > 0; days--) await Sleep(1);
        }
    }

    [Fact]
    public async Task Whoever_has_left_when_he_was_asked_who_is_next_finds_home_as_it_is_now()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        // Must come before Rename, which names whoever is in friend. Ann keeps her name and her
        // game.
        friend = await server.SignUp();
        await Rename("Ben");
        Play.StartGameWith("Ben");
        Play.ChooseWord();
        Play.Draw();
        Play.Send();
        await Sleep(1);
        Assert.False(Shows("NextPlayersPopup"));
    }

    [Fact]
    public async Task Whoever_has_left_in_the_middle_of_something_is_not_told_of_each_bot_that_has_waited()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        game.Do(() =>
        {
            // Both are set for 48 hours ahead and 49 go by, so they are an hour overdue when the
            // popup is closed.
            foreach (var bot in new[] { "Lily", "Otto" })
                LocalNotificationManager.Instance.ScheduleLocalNotification(
                    LocalNotificationID.BOT_NUDGE_LN, "", bot, bot, [48 * Hour]);
            PopupManager.Instance.Show("generic_info", ["Two days ago", "Okay"]);
        });
        await server.Pass(49 * Hour);
        game.Host.Step(49 * Hour);
        Play.Do("wait 5");
        Play.Click("GenericInfoPopup/Window/Box/Buttons/Okay");
        Play.Do("wait 5");
        Assert.False(Shows("Notice/Toast"));
    }

    [Fact]
    public async Task Whoever_only_moves_the_mouse_over_his_games_keeps_them_at_midnight_and_an_empty_window_starts_again()
    {
        server.Edit(usual);
        await Begin();
        ClosePopups();
        var now = PXTimeUtil.CurrentTime();
        // Leaps to 400 seconds before midnight. At 20:00 there are 14400 seconds left, so it steps
        // 14000 and the clock stands at 23:53:20.
        game.Host.Step((now.Date.AddDays(1) - now).TotalSeconds - 400);
        Play.Do("wait 5");
        Play.Do("wait HomeScreen 60");
        Play.Click("TabBar/Friends");
        // Midnight falls within the first 400 or so of these 1500 seconds, so the rest shows that
        // the moving hand holds off the new start.
        Assert.False(StartsAgain(during: 1500, isHandThere: true));
        // The hand last moved at second 1400 of the run before, so about 700 seconds without it
        // are allowed in all.
        Assert.True(StartsAgain(during: 600, isHandThere: false));

        bool StartsAgain(int during, bool isHandThere)
        {
            for (var second = 0; second < during; second++)
            {
                // Every 100 seconds the pointer goes 20 further to the right, from 300 to 580 in a
                // run of 1500, so each move ends at a new place.
                if (isHandThere && second % 100 == 0) game.Host.Move(300 + second / 5, 900);
                game.Host.Step(1);
                // Steps take hardly any real time; the short sleep lets work on other threads get
                // on.
                if (second % 10 == 0) Thread.Sleep(1);
                if (Shows("LoadingScreen")) return true;
            }
            return false;
        }
    }

    [Fact]
    public async Task Whoever_wakes_his_computer_in_another_time_zone_has_new_riddles_when_it_is_four_there()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Its zone is that of the whole computer.");
        var home = Environment.GetEnvironmentVariable("TZ");
        Travel("Asia/Tokyo");
        // .NET keeps the local zone once it has been read, so a changed TZ would not count until
        // this is called.
        TimeZoneInfo.ClearCachedData();
        try
        {
            server.Edit(usual);
            await Begin();
            ClosePopups();
            Assert.Equal(4, HourOfNewRiddles(9));
            // This time the test does not clear the kept zone; noticing the journey is left to the
            // game.
            Travel("Asia/Dubai");
            await server.Pass(Hour);
            game.Host.Step(Hour);
            Play.Do("wait LoadingScreen");
            Play.Do("wait HomeScreen 60");
            // Four o'clock is 19:00 UTC in Tokyo and 00:00 UTC in Dubai, so a start still reckoned
            // for Tokyo would give 23 here.
            Assert.Equal(4, HourOfNewRiddles(4));
        }
        finally
        {
            // The variable belongs to the whole process, so later tests would otherwise run in
            // Dubai's time. If it was not set before, home is null and this removes it.
            Travel(home);
            TimeZoneInfo.ClearCachedData();
        }

        void Travel(string? zone) => Environment.SetEnvironmentVariable("TZ", zone);

        // The offset is passed in, so the result does not hang on the zone that the process holds
        // to be local.
        int HourOfNewRiddles(int offset)
        {
            var start = Pictaro.Solo.SoloEventManager.Instance.NextRoundStart;
            return DateTimeOffset.FromUnixTimeSeconds(start).ToOffset(TimeSpan.FromHours(offset)).Hour;
        }
    }

    [Fact]
    public async Task Whoever_looks_at_the_events_while_one_opens_finds_it_there()
    {
        server.Edit(("unlockLevel", 99));
        await Begin();
        ClosePopups();
        // No unlock level is named now, and the window is already open, so the events open while
        // he is there.
        server.Edit();
        await Sleep(1);
        Play.Click("TabBar/Events");
        Play.Do("wait SoloEventMotdPopup");
        ClosePopups();
        Assert.True(Shows("EventsMeta"));
    }

    [Fact]
    public async Task A_window_without_its_player_looks_for_nobody_and_has_nothing_to_tell()
    {
        server.Edit(RunningServer.Quest);
        await Begin();
        ClosePopups();
        // Lets the player count as away before anything is recorded.
        Pass(400);
        // Choose may be called from other threads than the test's, so the bag must bear several at
        // once.
        var asked = new ConcurrentBag<string>();
        var returns = 0;
        Pictaro.App.Game.Cvk.Palvin.SessionEstablished += (_, _) => returns++;
        game.Line.Choose = request =>
        {
            asked.Add(request);
            return null;
        };
        Pass(1800);
        // In these 30 minutes nothing may be written or reported in the player's name.
        Assert.DoesNotContain(asked, request => request.StartsWith("PUT") || request.Contains("track/events"));
        // Once a minute for the clock, and once to see whether the server is there.
        Assert.InRange(asked.Count(request => request == "GET "), 50, 70);
        // Those with whom he plays may have another name. They are asked for again when a busy machine has cut the line.
        Assert.InRange(Searches(), 0, 3 + returns);
        ClosePopups();
        Play.Click("TabBar/Friends");
        // The bag still holds the searches from before, so this counts old and new together.
        Play.WaitUntil(() => Searches() > 5, "those who play now");

        int Searches() => asked.Count(request => request.StartsWith("POST") && request.EndsWith("blob/finderDoc"));
    }

    /// <summary>
    /// Moves the game alone, in frames of a third of a second: Pass(400) is 1200 frames with 120
    /// short sleeps. The server's clock stays.
    /// </summary>
    void Pass(int seconds)
    {
        for (var frame = 0; frame < 3 * seconds; frame++)
        {
            game.Host.Step(1 / 3.0);
            // The line to the server knows no game time, and is asked every ten seconds whether it still holds.
            if (frame % 10 == 0) Thread.Sleep(1);
        }
    }

    /// <summary>He may have left a turn open at another computer, and would be thrown out of it there.</summary>
    [Fact]
    public async Task What_ends_and_begins_at_a_window_without_its_player_changes_none_of_his_records()
    {
        server.Edit(RunningServer.Quest);
        await server.PassToNextWeek();
        await Begin();
        ClosePopups();
        Assert.True(QuestEventManager.Instance.IsRunning);
        // The frame runs out after an hour, so the day that Sleep lets pass carries the game over
        // its end, as well as over midnight.
        game.Do(() => FrameManager.Instance.AddFramesToSelfFinderDoc(
            FrameType.QUEST_EVENT, new("frame-bunting", SessionManager.ServerTime + Hour), autoEquip: true));
        // He has asked to be told of new words.
        game.Do(() => Pictaro.Solo.SoloEventManager.Instance.SetDailyWordLimitReminderEnabled(true));
        Play.Do("wait 30");
        // Taken after 30 seconds, so that what the calls above store is already in it.
        var left = Stored();
        await Sleep(1);
        Play.Do("wait 30");
        Assert.Equal(left, Stored());
        Play.Click("TabBar/Home");
        Play.Do("wait SoloEventReminderToaster");

        // It need not have started again for that.
        Play.Do("gone SoloEventReminderToaster");
        game.Do(() => Pictaro.Solo.SoloEventManager.Instance.SetDailyWordLimitReminderEnabled(true));
        // Ten minutes without a new start, where the reminder before followed one.
        Pass(600);
        Play.Click("TabBar/Home");
        Play.Do("wait SoloEventReminderToaster");

        // Gives the Cas of the stored event list, which tells whether it was written in between.
        // With create: false, looking does not itself make a record.
        Cas? Stored() => game.Play(() => BlobManager.LoadEventListBlob(new(me.Id), create: false)).Cas;
    }

    /// <summary>They come together.</summary>
    void Notify(params string[] texts)
    {
        var center = Pictaro.App.Game.Cvk.Notifications.Center;
        // All are scheduled within one game.Do. Whoever wants them to arrive one by one calls
        // Notify for each.
        game.Do(() => Array.ForEach(texts, text => center.Schedule(new(text, ""), default)));
        Play.Do("wait 0.1");
    }

    async Task Begin()
    {
        me = await server.SignUp();
        await QuestJourney.ReachQuestLevel(server, me);
        friend = await server.SignUp();
        await Rename("Ann");
        // The friend begins and draws, so the game starts with a drawing waiting for me to guess.
        turns = new RawGame(friend, me);
        await turns.Begin();
        await turns.Draw(friend);
        Assert.True(game.Start(await me.SignedInAgain()));
        // Done before ReachHome, so that no tutorial stands between the tests and the pages.
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();
        Play.Do("wait 10");
    }

    /// <summary>The computer does, and the game starts again when it wakes up.</summary>
    async Task Sleep(int days)
    {
        // The server goes first, so that the game already meets the new day there when it wakes.
        // The game's own time passes in one leap, without frames in between.
        await server.Pass(days * 24 * Hour);
        game.Host.Step(days * 24 * Hour);
        // Just after midnight it waits for its turn.
        Play.Do("wait LoadingScreen 600");
        Play.Do("wait HomeScreen 60");
        Play.Do("wait 3");
    }

    async Task Change()
    {
        // The shuffle fee was 1 and is now 7, so a page that keeps the old settings differs from
        // one after a new start.
        server.Edit([.. usual, ("wordlist_shuffle_fee", 7), ("bucket1_skip_cost_multiplier", 2)]);
        // Rename sends as friend, so the new sign-in has to be in the field before it.
        friend = await friend.SignedInAgain();
        await Rename("Anna");
    }

    /// <summary>
    /// With two dollar signs, only double braces are filled in and single ones stay as JSON. The
    /// name goes in as it is, so it must not hold quotes or backslashes.
    /// </summary>
    Task Rename(string name) => friend.Send("PUT", "finder/app/1/index/player_data/id/" + friend.Id,
        $$"""{"playerID":{{friend.Id}},"playerName":"{{name}}"}""");

    /// <summary>Whatever can be read on the pages of home, in the quest, and where words are chosen.</summary>
    string[] See()
    {
        List<string> seen = [];
        ClosePopups();
        // The order is fixed because results of See are compared item by item. Popups are closed
        // again after each click, since a page may bring its own.
        foreach (var tab in new[] { "ArtBook", "Friends", "Shop", "Events", "Home" })
        {
            Play.Click("TabBar/" + tab);
            ClosePopups();
            seen.AddRange(Play.Texts("HomeScreen"));
        }
        // Without a running hunt its texts are left out, so two results can match only if it runs
        // in both or in neither. With one, the game is left on the quest's screen and not at home.
        if (QuestEventManager.Instance.IsRunning)
        {
            game.Do(() => GameStateManager.DirectTransitionEventType(EventType.QUEST_EVENT));
            Play.Do("wait QuestEventScreen");
            seen.AddRange(Play.Texts("QuestEventScreen"));
        }
        return [.. seen];
    }

    /// <summary>Some come a moment after the page, or after one another.</summary>
    void ClosePopups()
    {
        // Waits three seconds before each look, so a popup that follows a closed one is found too.
        // It ends when none is open after such a wait.
        for (Play.Do("wait 3"); PopupManager.Instance.IsAnyPopUpActive(); Play.Do("wait 3")) Play.Do("key Escape");
    }
}
