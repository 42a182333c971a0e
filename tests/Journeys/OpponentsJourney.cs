/*
 * Plays the game from a player's side, by clicks and drags on a program that has no window,
 * against a server that each test has for itself. A test first edits the server's settings where
 * it needs to. Start then signs a player up and leads him to the home screen, and ComeBack closes
 * the program and starts it again after a jump in time. What is expected is read both from the
 * texts on the screen and from the managers' shared instances, so a test can compare what the
 * player sees with what the game holds. One test runs separate copies of the program instead, to
 * let real players meet.
 */
using Backend.Tests;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>There is always somebody to play with: bots, strangers, and games that start by themselves.</summary>
public sealed class OpponentsJourney : IAsyncLifetime
{
    /// <summary>
    /// In seconds, the unit in which the host's clock is stepped.
    /// </summary>
    const int Hour = 3600;
    const string Notice = "Notice/Toast";

    /// <summary>One for each test: nobody is to be found who is not part of it.</summary>
    readonly ProgramServer server = new();
    /// <summary>
    /// Stays null in a test that touches neither Here nor Me, such as the one with three copies, so
    /// disposal has to allow for that.
    /// </summary>
    GameWithoutWindow? running;

    /// <summary>
    /// Made at first use, which lets a test edit the server before the game exists.
    /// </summary>
    GameWithoutWindow Here => running ??= new(server);
    Playing Me => field ??= new PlayingHere(Here.Host);

    /// <summary>
    /// Reads the answer out of the open guessing screen. Without that screen it fails on null, so
    /// WaitForGuess has to come first.
    /// </summary>
    static string WordToGuess =>
        Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!.TileRackHandler.TileRackModel.Word;

    /// <summary>
    /// The games with bots that are made but not yet offered. The list is built anew at each
    /// access, so two reads can differ once the game has moved on.
    /// </summary>
    static List<GameBlob> HeldBack =>
        [.. GameManager.Instance.GetBotGames().Where(game => game.Data.IsDxAutoStartReserved)];

    public ValueTask InitializeAsync() => server.InitializeAsync();

    /// <summary>
    /// The game goes first, because it still talks to the server.
    /// </summary>
    public ValueTask DisposeAsync()
    {
        running?.Dispose();
        return server.DisposeAsync();
    }

    /// <summary>
    /// Two games are begun with one drawing each, then eight turns of guessing and drawing
    /// alternate between them, which makes ten drawings.
    /// </summary>
    [Fact]
    public async Task A_new_player_alone_plays_ten_turns_against_bots()
    {
        // Neither films nor events come between the turns.
        server.Edit(("ad_start_level", 99), ("unlockLevel", 99));
        var me = await Start();
        for (var game = 0; game < 2; game++)
        {
            PlaySomeoneNew(Me);
            Me.DrawAndSend();
        }
        var bots = GameManager.Instance.GetBotGames().Select(game => BotManager.Instance.GetBotData(game.OpponentId)!)
            .ToList();
        // OfType drops a missing picture, so the count of two demands that both bots have one and
        // that they differ.
        Assert.Equal(2, bots.Select(bot => bot.BotPic).OfType<Sprite>().Distinct().Count());

        var words = new List<string>();
        for (var turn = 0; turn < 8; turn++)
        {
            // The cards change while he only waits.
            var card = "TurnsList/Card_" + bots[turn % 2].BotMetaData.Name;
            // Only from the second turn on is time skipped; the first answers are waited for as
            // they come.
            if (turn > 0) Here.Host.Step(20);
            // Both bots must have answered, not only the one whose turn it is, or the next round
            // would find its card not ready.
            Me.WaitUntil(() => Me.Texts("TurnsList").Count(text => text == "Watch") == 2, "the bots' answers");
            Me.Click(card + "/Face/Button");
            Me.Click("WatchFast");
            Me.WaitForGuess();
            words.Add(WordToGuess);
            // A streak that is broken comes to the same number again, but not to the same drawing.
            if (turn == 0)
            {
                Me.Click("RackActions/GiveUp");
                Me.Click("Buttons/Confirm");
                Me.Click("Okay");
            }
            else Me.Spell(WordToGuess);
            Me.CollectUntil("WordSelectPopup");
            Me.DrawAndSend();
        }
        // The games alternate, so words two apart belong to one game: turn 0 is compared with turn
        // 2, turn 1 with turn 3, up to turn 5 with turn 7.
        Assert.All(words.Zip(words.Skip(2)), inOneGame => Assert.NotEqual(inOneGame.First, inOneGame.Second));
        Here.Host.Step(20);
        Me.WaitUntil(() => GameManager.Instance.GetYourTurnGames().Count() == 2, "the last answers");
        // The game given up at turn 0 comes to 8, the unbroken one to 10. Order makes the check
        // independent of which is listed first.
        Assert.Equal([8, 10], GameManager.Instance.GetBotGames().Select(game => game.Data.CurrentStreak).Order());
        Assert.Equal((long)(await me.Wallet())["Coins"]!, Me.Owns("Coins"));
        Assert.NotEmpty(EngagementTracker.Instance.NumberOfDrawings.TotalsHistory);
        // Start has emptied the list of errors, so whatever stands here comes from the turns.
        Assert.Empty(Here.TakeErrors());
    }

    [Fact]
    public async Task Home_holds_still_when_a_bot_answers_and_a_bot_whose_game_is_ended_keeps_quiet()
    {
        await Start();
        PlaySomeoneNew(Me);
        Me.DrawAndSend();
        var page = GameStateManager.GetHomeScreenFromStack()!.HomeTabPage;
        // He leafs through the news by hand, which sets BrowsedPage. Page and texts are noted
        // before the bot answers and compared afterwards.
        Me.Do("drag 0.3 900 350 200 350");
        Me.Do("wait 1");
        var (browsed, cards) = (page.NewsMenu.BrowsedPage, Me.Texts("Carousel"));
        Assert.NotNull(browsed);
        Here.Host.Step(21);
        Me.WaitUntil(() => Me.Says("TurnsList", "Watch"), "the bot's answer");
        Assert.Equal(browsed, page.NewsMenu.BrowsedPage);
        Assert.Equal(cards, Me.Texts("Carousel"));

        Me.Do($"wait {Notice}");
        var game = GameManager.Instance.GetBotGames().Single();
        Here.Play(() => GameListManager.Instance.DeleteGame(game.GameId, isGameAlreadyDeleted: false));
        // Whoever regrets it finds him by name.
        var name = BotManager.Instance.GetBotData(game.OpponentId)!.BotMetaData.Name;
        Assert.Equal(game.OpponentId, Here.Play(() => Pictaro.Screens.NewGameFlow.ValidateOpponent(name)).Item2);
        // Two days and an hour pass in one jump. The two seconds after it give a notice that fell
        // due in between the time to appear.
        Here.Host.Step(49 * Hour);
        Me.Do("wait 2");
        Assert.False(Shows(Notice));
    }

    [Fact]
    public async Task Somebody_new_is_never_a_bot_that_has_just_been_blocked()
    {
        await Start();
        // The bot next in line is the one to block, since he is the likeliest to be picked by
        // mistake.
        var blocked = BotManager.Instance.NextActiveBot!.BotMetaData.ID;
        Here.Play(() => FriendManager.Instance.Block(blocked));
        // Asking for as many bots as an int can hold yields all who may be chosen.
        Assert.DoesNotContain(
            blocked, BotManager.Instance.ChooseBots(int.MaxValue).Select(bot => bot.BotMetaData.ID));
        PlaySomeoneNew(Me);
        Me.Do("wait WordSelectPopup");
        Assert.NotEqual(blocked, GameManager.Instance.GetBotGames().Single().OpponentId);
    }

    /// <summary>
    /// The block list lies on the server before the game starts, but every request for it fails at
    /// first. The search has to wait for the list rather than propose the one seeded player, who is
    /// on it.
    /// </summary>
    [Fact]
    public async Task Somebody_new_is_never_a_player_whose_block_is_still_to_be_loaded()
    {
        server.Edit(("draw_guess_ratio", 1), ("player_pool_online_recency", 99999));
        var me = await server.SignUp();
        var blocked = Assert.Single(await SeedPlayers.Add(server.Server.Address, 1));
        var list = Player.Base64($$"""[{"playerId":{{blocked}},"isGameDataDeleted":true}]""");
        // Three dollar signs, because the JSON ends in two closing braces, which would end an
        // interpolation if there were only two signs.
        await me.Send("POST", $"storage/v1/app/1/blob/blockList/user/{me.Id}",
            $$$"""{"payload":{"ttl":0,"value":"{{{list}}}"}}""");
        // Without its first letter the name matches whether it is written with a small or a
        // capital B.
        Here.Line.Choose = request => request.Contains("lockList") ? Fault.Error : null;
        Assert.True(Here.Start(me));
        Here.ReachHome();
        PlaySomeoneNew(Me);
        Me.Do("wait 2");
        // The line is mended only after the search has begun. From here on the list can be loaded
        // and the search must come to an end.
        Here.Line.Choose = _ => null;
        Me.Do("wait WordSelectPopup 60");
        Assert.DoesNotContain(blocked, GameListManager.Instance.GameList.Select(game => game.OpponentID));
    }

    /// <summary>
    /// With every bot taken, a new game can only replace an old one. The games are prepared so that
    /// just all[0] has nothing to lose.
    /// </summary>
    [Fact]
    public async Task There_is_somebody_when_every_bot_plays_already_and_nothing_is_lost()
    {
        await Start();
        foreach (var bot in BotManager.Instance.ChooseBots(int.MaxValue).Select(bot => bot.BotMetaData.ID))
            Here.Play(() => GameManager.Instance.CreateGame(bot, GameType.BOT, GameSource.SEARCH));
        var all = GameManager.Instance.GetBotGames().ToArray();
        // A streak protects all games from the fifth on. The first four have none and are told
        // apart by the state of their turn.
        foreach (var round in all[4..]) round.Data.CurrentStreak = 7;
        // His drawing has been sent, has been guessed, or is half done at another computer.
        all[1].GameMode = all[2].GameMode = GameMode.MODE_PLAYBACK;
        // Switching the turn makes all[1] the drawing that is sent, all[2] stays the one that has
        // been guessed, and the word choices below make all[3] the one that is half done.
        all[1].SwitchTurn();
        all[3].Data.UpdateCurrentPlayerRegularWordChoices([1, 2, 3]);
        PlaySomeoneNew(Me);
        Me.DrawAndSend();
        var begun = Assert.Single(GameManager.Instance.GetBotGames().Except(all));
        // Exactly one old game has gone, and it is the untouched one.
        Assert.Equal([all[0]], all.Except(GameManager.Instance.GetBotGames()));
        // Nobody with whom he plays is proposed to him as well.
        Assert.DoesNotContain("Play", Me.Texts("TurnsList"));

        // With a streak everywhere he goes on with somebody, and no game ends.
        begun.Data.CurrentStreak = 7;
        PlaySomeoneNew(Me);
        Me.WaitForAny("WordSelectPopup");
        // Compared as sets, because only membership counts: the same games as before, with neither
        // one added nor one ended.
        Assert.Equal(all[1..].Append(begun).ToHashSet(), GameManager.Instance.GetBotGames().ToHashSet());
    }

    [Fact]
    public async Task A_game_that_starts_by_itself_is_there_although_the_server_stores_none()
    {
        server.Edit(("turns_autostart_onoff", true));
        // Only storing a game fails. Reading and all other requests go through, so the game must
        // offer what it could not save.
        Here.Line.Choose = request =>
            request.StartsWith("PUT") && request.EndsWith("gameBlob") ? Fault.Error : null;
        await Start();
        Me.WaitUntil(() => Me.Says("TurnsList", "Guess"), "a game that starts by itself");
    }

    [Fact]
    public async Task A_bots_drawing_outlives_a_restart_and_another_stands_in_for_a_damaged_one()
    {
        server.Edit(("turns_autostart_onoff", true));
        // The first three different drawings asked for are spoilt and stay so when asked for
        // again: the first fails outright, the next two arrive damaged. The fourth is let through.
        var spoilt = new List<string>();
        Here.Line.Choose = request =>
        {
            if (!request.EndsWith(".bytes") || spoilt.Count == 3 && !spoilt.Contains(request)) return null;
            if (!spoilt.Contains(request)) spoilt.Add(request);
            return request == spoilt[0] ? Fault.Error : Fault.Damaged;
        };
        var me = await Start();
        // The assertion runs at each check while waiting, so the text about having no games may
        // not show even for a moment.
        Me.WaitUntil(() =>
        {
            Assert.DoesNotContain(Texts.T("No_Games_Text"), Me.Texts("TurnsList"));
            return GameManager.Instance.GetYourTurnGames().Any();
        }, "a game that starts by itself");
        var card = "TurnsList/Card_" + BotManager.Instance.GetBotData(
            GameManager.Instance.GetBotGames().Single().OpponentId)!.BotMetaData.Name;
        Me.Click(card + "/Face/Button");
        Me.WaitForGuess();
        var word = WordToGuess;
        Assert.Equal(3, spoilt.Count);
        // The word is a folder in a drawing's address. The drawing on the screen is thus none of
        // the three spoilt ones.
        Assert.DoesNotContain(spoilt, request => request.Contains($"/{word}/"));

        // Each cached copy is cut to its first 99 bytes. After the restart none can be used as it
        // is, yet the same word has to come back. A copy shorter than that would make the range
        // throw.
        foreach (var copy in Directory.GetFiles(FileCache.getCacheDirectory()))
            File.WriteAllBytes(copy, File.ReadAllBytes(copy)[..99]);
        ComeBack(me, after: 60);
        Me.Click(card + "/Face/Button");
        Me.WaitForGuess();
        Assert.Equal(word, WordToGuess);
    }

    /// <summary>
    /// Three separate programs share one server. Ben is online when Ann draws and is told of it;
    /// Cleo comes later and guesses the same drawing. Here is never used, so no game runs in the
    /// test's own process.
    /// </summary>
    [Fact]
    public void Two_fresh_copies_meet_and_a_third_takes_the_drawing_from_the_pool()
    {
        server.Edit(("draw_guess_ratio", 0));
        using var ann = new PlayedProgram(server.Port, "ann");
        using var ben = new PlayedProgram(server.Port, "ben", ann);
        using var cleo = new PlayedProgram(server.Port, "cleo", ann);
        ben.Do("wait HomeScreen 60");
        // Each copy has a clock of its own, and nobody is found who was there in the future.
        ann.Do("wait HomeScreen 60");
        // Carries Ann's clock past the time at which Ben arrived.
        ann.Do("wait 60");
        PlaySomeoneNew(ann);
        var word = ann.DrawAndSend();

        ben.WaitUntil(() => ben.Shows(Notice), "the push");
        Assert.Equal([$"{ann.Nameless} has drawn something for you", "Can you guess it?"], ben.Texts(Notice));
        ben.Click(Notice);
        Guess(ben);

        // A nudge in the middle of the turn is no news any more when the turn has passed.
        ann.Click(ben.Card + "/Button");
        // Ben is choosing his word when the nudge arrives. Once he has sent his drawing it no
        // longer concerns him, and three seconds later no notice may be up.
        ben.Do("wait 1");
        ben.DrawAndSend();
        ben.Do("wait 3");
        Assert.False(ben.Shows(Notice));

        cleo.Do("wait HomeScreen 60");
        // Longer than Ann's wait, since Cleo's clock has to pass what the other two have done
        // meanwhile.
        cleo.Do("wait 150");
        PlaySomeoneNew(cleo);
        Guess(cleo);
        cleo.DrawAndSend();
        ann.WaitUntil(() => ann.Says("TurnsList", "Watch"), "Cleo's answer");

        // Both guess Ann's word, and both end at the choice of a word, where DrawAndSend takes
        // over.
        void Guess(Playing player)
        {
            player.WaitForGuess();
            player.Spell(word);
            player.CollectUntil("WordSelectPopup");
        }
    }

    [Fact]
    public async Task Games_and_notices_come_with_time()
    {
        server.Edit(("dx_autostart_onoff", true), ("turns_autostart_onoff", true), ("max_turns_autostart", 2),
            ("turns_autostart_threshold", 9));
        var me = await Start();
        var first = Settled(toPlay: 1);

        // Back soon: the same games wait on.
        ComeBack(me, after: 3 * Hour);
        // One more game to play has been added, but the ids held back are unchanged.
        Assert.Equal(first, Settled(toPlay: 2));

        // Back later, but before any is due: fresh ones. And nobody who plays is asked to come back.
        ComeBack(me, after: 13 * Hour);
        var fresh = Settled(toPlay: 2);
        Assert.Empty(fresh.Intersect(first));
        Assert.False(Shows(Notice));

        ComeBack(me, after: 48 * Hour);
        // Of the games held back last time one has fallen due, so two to play become three, and
        // three others are held back again.
        Assert.Empty(Settled(toPlay: 3).Intersect(fresh));
        var due = GameManager.Instance.GetYourTurnGames().Single(game => fresh.Contains(game.GameId));
        OpenByNotice(due);
        Me.Spell(WordToGuess);
        Me.CollectUntil("WordSelectPopup");

        // What falls due in a turn waits for its end. A click brings its game up, although the program has not ended.
        Here.Host.Step(25 * Hour);
        Me.Do("wait 1");
        Assert.False(Shows(Notice));
        // The first entry of the stored list names the game whose notice is expected next.
        var reserved = PersistentAutoStartData.Parse(PlayerManager.Instance.PersistentAutoStartDataList[0])!;
        var next = HeldBack.Single(game => game.GameId == reserved.GameId);
        Me.DrawAndSend();
        OpenByNotice(next);

        // So does a card that has offered its bot before the game was made.
        Engine.Post(() => GameManager.Instance.CreateNewGame(HeldBack[0].OpponentId, "", ""));
        // HeldBack is read when the posted action runs. Creating a game with that bot must take
        // the one held back for him instead of making a second: of three, the notice has taken one
        // and this takes another, which leaves one.
        Me.Do("wait 1");
        Assert.Single(HeldBack);

        // Expects the home screen and a game that is due. The notice is clicked twice: once behind
        // an open question, where it must do nothing, and again after the question is closed, when
        // it has to lead to the game.
        void OpenByNotice(GameBlob game)
        {
            Me.Do($"wait {Notice}");
            var name = BotManager.Instance.GetBotData(game.OpponentId)!.BotMetaData.Name;
            Assert.Equal(["A new game for you", $"{name} wants to draw with you."], Me.Texts(Notice));
            // It leads nobody away from a question that has just come up.
            Here.Do(() => PopupManager.Instance.Show("generic_info", ["?", "!"]));
            Here.Host.Click(Scene.Current.Find(Notice)!);
            Me.Do("wait 1");
            Assert.True(GameStateManager.Instance.Current<GameStateHome>());
            Here.Do(() => PopupManager.Instance.CloseActivePopup("generic_info"));
            Me.Do($"wait {Notice}");
            Me.Click(Notice);
            Me.WaitForGuess();
            Assert.Equal(WordToGuess, game.Data.CurrentWord);
        }
    }

    /// <summary>
    /// Three weeks and a day pass, and he leaves the home page before the greeting comes, so the
    /// click also has to bring him back there.
    /// </summary>
    [Fact]
    public async Task The_greeting_after_weeks_leads_to_its_game_from_any_page()
    {
        var me = await Start();
        ComeBack(me, after: 22 * 24 * Hour);
        Me.Click("TabBar/Friends");
        Me.WaitUntil(() => Me.Texts(Notice).Contains("Shall we draw again?"), "the greeting");
        Me.Click(Notice);
        Me.Do("wait TurnsList");
        Assert.Single(GameManager.Instance.GetYourTurnGames());
    }

    /// <summary>
    /// The counterpart of the greeting: the same absence, but with the switch turned off
    /// beforehand. Neither a notice nor a game may come.
    /// </summary>
    [Fact]
    public async Task Whoever_wants_no_new_games_is_not_greeted_with_one()
    {
        var me = await Start();
        Me.Click("Home/TopBar/Settings");
        Me.Click("AutoStart/Switch");
        Me.Click("SettingScreen/Top/Back");
        ComeBack(me, after: 22 * 24 * Hour);
        Me.Do("wait 8");
        Assert.False(Shows(Notice));
        Assert.Empty(GameManager.Instance.GetYourTurnGames());
    }

    [Fact]
    public async Task Whoever_finishes_a_drawing_after_weeks_is_not_asked_whether_he_draws_again()
    {
        await Start();
        PlaySomeoneNew(Me);
        Me.ChooseWord();
        Me.Draw();
        // The weeks pass with the drawing still open and without a restart, so sending it is the
        // first thing he does afterwards.
        Here.Host.Step(22 * 24 * Hour);
        Me.Send();
        Me.GoHome();
        Me.Do("wait 5");
        Assert.DoesNotContain("Shall we draw again?", Me.Texts(Notice));
    }

    [Fact]
    public async Task A_new_game_that_was_ended_at_another_computer_is_offered_no_more()
    {
        server.Edit(("dx_autostart_onoff", true));
        var me = await Start();
        // The games are made after the start, so the list has to be full before its first entry is
        // read.
        Me.WaitUntil(() => PlayerManager.Instance.PersistentAutoStartDataList.Count == 3, "the games of the next days");
        var next = PersistentAutoStartData.Parse(PlayerManager.Instance.PersistentAutoStartDataList[0])!;
        Here.Play(() => GameListManager.Instance.DeleteGame(next.GameId, isGameAlreadyDeleted: false));
        // A day and an hour is enough for the first game held back to fall due, had it not been
        // deleted.
        ComeBack(me, after: 25 * Hour);
        Me.Do("wait 3");
        Assert.False(Shows(Notice));
    }

    [Fact]
    public async Task Only_somebody_who_is_away_is_asked_to_come_back()
    {
        var me = await Start();
        // The program runs on without focus, which stands for a player who has left it open and
        // gone.
        Here.Host.SetFocused(false);
        // His arrival is still being told.
        Me.Do("wait 5");
        // Noted only after the wait, or the news of his own arrival would count as a change.
        var seen = LastSeen();
        var sessions = PlayerManager.Instance.SessionDaySessionCount;
        // The hours add up: the reminders come 13, 25 and 73 hours after he left.
        foreach (var (hours, reminder) in new[]
            { (13, "Time for a few lines?"), (12, "Your pencil misses you"), (48, "So many blank pages") })
        {
            // Server and game each have a clock, and both are moved by the same amount to keep
            // them in step.
            await server.Pass(hours * Hour);
            Here.Host.Step(hours * Hour);
            // With a new day the game starts anew meanwhile.
            Me.Do("wait 10");
            Me.WaitUntil(() => Me.Texts(Notice).Contains(reminder), reminder);
        }
        // Nor do the others take him for somebody who is there.
        Assert.Equal((seen, sessions), (LastSeen(), PlayerManager.Instance.SessionDaySessionCount));
        // Focus alone takes the notice away. It is the click on the tab that counts as a new
        // session and moves LastSeen on.
        Here.Host.SetFocused(true);
        Me.Do($"gone {Notice}");
        Me.Click("TabBar/Home");
        Me.WaitUntil(() => LastSeen() > seen, "the session that begins with a touch");

        ComeBack(me, after: 11 * 24 * Hour);
        Me.Do($"wait {Notice}");
        Assert.Equal("Shall we draw again?", Me.Texts(Notice)[0]);
        Me.Click(Notice);
        Me.WaitUntil(() => Me.Says("TurnsList", "Guess"), "the promised game");
        Me.Do("wait 1");
        Assert.False(Shows(Notice));

        long LastSeen() => FinderManager.Instance.GetPlayerDetails(me.Id)!.LastUpdatedTimeStamp;
    }

    /// <summary>
    /// The seeded players join after the start, so the first recommendations cannot hold them. They
    /// must appear by themselves once the refresh time of 8 has passed.
    /// </summary>
    [Fact]
    public async Task Whoever_comes_later_is_recommended_in_time_and_a_full_table_takes_no_game()
    {
        server.Edit(("maxActiveGamesCap", 2), ("recommendRefreshTime", 8));
        await Start();
        var seeds = await SeedPlayers.Add(server.Server.Address, 12);
        Assert.DoesNotContain(Me.Texts("Carousel"), IsSeed);
        Me.Do("wait 8");
        Me.WaitUntil(() => Me.Texts("Carousel").Any(IsSeed) && Me.Texts("TurnsList").Any(IsSeed), "the newcomers");

        // They stay while others are being looked for.
        Here.HoldNext(request => request.StartsWith("POST") && request.EndsWith("finderDoc"));
        Me.WaitUntil(() => Here.Host.IsCallHeld, "the next search");
        Here.Do(GameStateManager.GetHomeScreenFromStack()!.HomeTabPage.Rebuild);
        Assert.Contains(Me.Texts("Carousel"), IsSeed);
        Here.LetGo();

        // Until there is nobody left who can play. All have been shown by then.
        foreach (var seed in seeds.Skip(2)) await server.SendAsHost("POST", $"reports/{seed}/suspend");
        Me.WaitUntil(() => Me.Texts("Carousel").Concat(Me.Texts("TurnsList")).Count(IsSeed) == 2,
            "the two who can play");

        for (var game = 0; game < 2; game++)
        {
            PlaySomeoneNew(Me);
            Me.DrawAndSend();
        }
        // Two games fill the cap of 2. The popup has to come at the first button already, so
        // PlaySomeoneNew, which clicks a second one, would not do here.
        Me.Click("StartGameButton");
        Me.Do("wait OutOfTurnsPopup");

        static bool IsSeed(string text) => text.StartsWith("Seed");
    }

    /// <summary>
    /// Players are seeded before the start, so the first round of recommendations can already
    /// choose among them.
    /// </summary>
    [Fact]
    public async Task Every_rule_recommends_those_who_meet_it()
    {
        await SeedPlayers.Add(server.Server.Address, 48);
        await Start();
        var cache = RecommendedPlayerCacheManager.Instance;
        // A rule can stand in more than one of the three lists, and ToDictionary throws on a
        // repeated key. DistinctBy keeps the first, so the carousel's player goes before the
        // others.
        var found = cache.GetCarouselPlayerDocs().Concat(cache.GetTurnsListPlayerDocs())
            .Concat(cache.GetFriendsTabPlayerDocs()).DistinctBy(rule => rule.Key).ToDictionary();
        Assert.Equal(13, found.Count);
        Assert.All(found["currentturns"], player => Assert.True(player.NumOfActiveTurns >= 5));
        Assert.All(found["playerlevel"], player => Assert.InRange(player.PlayerLevel, 0, 2));
        Assert.All(found["gsr"], player => Assert.True(player.GuessSuccessRate >= 75));
        // The range begins at 1, so a player whose response time is zero does not meet this rule.
        Assert.All(found["pvpresponsetime"], player => Assert.InRange(player.PvpResponseTime, 1, 7200));
        Assert.Contains(Me.Texts("TurnsList"), text => text.StartsWith("Seed"));
    }

    /// <summary>
    /// Starts from the home screen and returns without waiting for an opponent to be found.
    /// </summary>
    static void PlaySomeoneNew(Playing player)
    {
        player.Click("StartGameButton");
        player.Click("QuickGameButton");
    }

    /// <summary>
    /// Settings and players that the first screen depends on must be on the server before this is
    /// called. Errors up to the home screen are taken out and dropped, so a later TakeErrors
    /// reports only what came after.
    /// </summary>
    async Task<Player> Start()
    {
        var me = await server.SignUp();
        Assert.True(Here.Start(me));
        Here.ReachHome();
        Here.TakeErrors();
        return me;
    }

    /// <summary>The window is put away and closed, and the game started again after so many seconds.</summary>
    void ComeBack(Player me, int after)
    {
        // The half second lets the game act on being put away before its scene is replaced. The
        // absence is stepped through only after that, with the first stage loaded and the player
        // not yet started again.
        Here.Host.SetMinimised(true);
        Here.Host.Advance(0.5);
        Scene.Load(Bootstrap.StageName);
        Here.Host.Step();
        Here.Host.SetMinimised(false);
        Here.Host.Step(after);
        Assert.True(Here.Start(me));
        Here.ReachHome();
    }

    /// <summary>The games that are held back, once all of a session's games are there.</summary>
    string[] Settled(int toPlay)
    {
        // A first second goes by so that the lists are not read as they were before the restart.
        // The second wait lets the cards catch up and would reveal a game too many.
        Me.Do("wait 1");
        Me.WaitUntil(() => HeldBack.Count == 3 && GameManager.Instance.GetYourTurnGames()
            .Count() == toPlay, $"{toPlay} games to play");
        Me.Do("wait 1");
        Assert.Equal(toPlay, Me.Texts("TurnsList").Count(text => text == "Guess"));
        // The three held back and those to play are all the games there are; a game waiting for a
        // bot's answer would break the sum.
        Assert.Equal(3 + toPlay, GameListManager.Instance.GameList.Count);
        // Sorted, so that two results can be compared whatever order the games are listed in.
        return [.. HeldBack.Select(game => game.GameId).Order()];
    }
}
