/*
 * Plays guesses in a game without a window against a running server, and checks the screen, the
 * wallet and the stored game after bombs, failures, restarts and games that end meanwhile. A test
 * usually has Invited prepare two players and a drawing, shows it with Open, then clicks and lets
 * the game's clock run. RawGame acts on the server past the game, as an opponent or a second
 * computer would. Choose, HoldNext or CutOffAt must be set before the click whose request they
 * concern. Scene and managers are reached through statics, so they are read afresh after each
 * restart.
 */
using Backend.Tests;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The side roads of guessing: bombs, leaving and coming back, and bots.</summary>
public sealed class GuessJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// The server is shared by the tests of this class, but xUnit makes a new instance, and so a
    /// new game, for each test. That is why the tests sign up fresh players instead of counting on
    /// an untouched server.
    /// </summary>
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Looked up at each use, because a restart or a return to the guess builds the screen anew and
    /// a kept reference would point to the old one. It throws when no guessing screen is in the
    /// scene, so wait for it first, as WaitForTiles does.
    /// </summary>
    static GuessingScreen View => Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!;
    static TileRackHandler Rack => View.TileRackHandler;
    /// <summary>
    /// Counts the cells whose tile a bomb has fixed. An empty cell has a null tile, which does not
    /// match the pattern, so it is left out without a check of its own.
    /// </summary>
    static int Locked => Rack.WordCells.Count(cell => cell.LetterTile is { BombLocked: true });

    /// <summary>
    /// Ninety coins are exactly enough for three bombs: the first costs 20 and the third 40, so 30
    /// are left for the second, and both wallets must end at zero. A second charge after the
    /// failure, the restart or the lost folder would leave too little for the third.
    /// </summary>
    [Fact]
    public async Task A_bomb_costs_what_its_button_says_also_after_a_failure_and_a_break()
    {
        var (me, mia, round) = await Invited(bombs: 0, coins: 90);
        Open(round, mia);
        Assert.Equal("20", Price());
        Bomb(locked: 1);

        // The next one is bought, but cannot be lit. It is kept, and the button is not dead.
        game.Line.Choose = request => request.EndsWith("on_bomb_consumed") ? Fault.Error : null;
        // Clicks directly and not through Bomb, which would expect one more locked tile. This time
        // the request fails and the error popup is the outcome.
        game.Click("RackActions/BombButton");
        Until(() => Shows("InvalidTxBlobUpdatePopup"));
        game.Line.Choose = _ => null;
        // Lets the popup settle before Escape closes it. The line is already whole again by then,
        // so the next press can succeed.
        game.Host.Advance(0.5);
        game.Host.Press(Key.Escape);
        Bomb(locked: 2);

        // Remembered before leaving, because the pool of letters is what tells a guess that was
        // resumed from one that was dealt anew.
        var dealt = Rack.TileRackModel.StringLetterPool;
        game.Host.Press(Key.Escape);
        game.Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        Assert.True(game.Start(me));
        game.ReachHome();
        Open(round, mia);
        // All three must survive the restart: the same letters, both locked tiles and the price of
        // the third bomb. If the count of bought bombs were lost, the price would be back at 20.
        Assert.Equal((dealt, 2, "40"), (Rack.TileRackModel.StringLetterPool, Locked, Price()));

        // Another computer has nothing of this guess, and deals other letters.
        game.Host.Press(Key.Escape);
        game.Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        // Without this folder the game has only what the server knows. The two locked tiles must
        // come from there, which is why the letters are not compared this time.
        Directory.Delete(Path.Combine(Engine.DataFolder, "turns"), recursive: true);
        Assert.True(game.Start(me));
        game.ReachHome();
        Open(round, mia);
        Assert.Equal(2, Locked);
        Bomb(locked: 3);
        // Server and game each keep a count of coins and bombs, and both are compared, since one
        // could be right while the other has drifted.
        var wallet = await me.Wallet();
        Assert.Equal((0, 0), ((long)wallet["Coins"]!, (long)wallet["Bombs"]!));
        Assert.Equal((0, 0), (PlayerManager.Instance.Coins, PlayerManager.Instance.Bombs));

        // What was paid for stays, also when the solved word cannot be stored.
        game.Line.Choose = request => request.EndsWith("guessingBlob") ? Fault.Error : null;
        game.Solve();
        Until(() => Shows("InvalidTxBlobUpdatePopup"));
        game.Line.Choose = _ => null;
        game.Host.Advance(0.5);
        game.Host.Press(Key.Escape);
        // An empty cell shows that the solved word was taken back off the rack, while the three
        // locked tiles stay. Waiting for Locked == 3 alone could succeed before anything was taken
        // back.
        Until(() => Locked == 3 && Rack.WordCells.Any(cell => cell.LetterTile == null));
        game.Host.Advance(1);
        Assert.Equal(3, Locked);

        game.Solve();
        Until(() => Shows("DrawingScreen"));
        // Once the guess is stored, the number of bought bombs is zero again on both sides. The
        // price depends on a new count for the next guess.
        Assert.Equal((0, 0), ((int)(await me.Wallet())["BombsBought"]!, PlayerManager.Instance.BombsBought));

        static string Price() => Scene.Current.Find("BombButton/Face/Top/Price")!.Get<Amount>()!.Text;

        // Lights one bomb with a double click and checks the new total. The locked argument is the
        // number of tiles after the explosion, not the number to add, so the calls have to be made
        // in rising order.
        void Bomb(int locked)
        {
            // Keeps this click apart from whatever was clicked before, which could otherwise make
            // it look like the second half of a double click and be ignored.
            game.Host.Advance(0.5);
            // The other half of a double click lights no second one, even if it ends after the explosion.
            var (x, y) = HeadlessHost.Centre(Rack.Actions.Bomb.Object);
            game.Host.Click(x, y);
            game.Host.Advance(0.3);
            // A drag that ends where it began is a press held for 0.2 seconds. It starts 0.3
            // seconds after the first click and so is let go about half a second after it.
            game.Host.Drag(0.2, new(x, y), new(x, y));
            game.Host.Advance(1);
            Assert.Equal(locked, Locked);
        }
    }

    [Fact]
    public async Task A_bomb_that_was_paid_when_the_game_was_killed_has_no_price()
    {
        var (me, mia, round) = await Invited(bombs: 1);
        Open(round, mia);
        // Set before the click, so that the request for the bomb is the last thing this run of the
        // game gets done. Kill then ends it without the answer having been worked up.
        game.CutOffAt("on_bomb_consumed");
        game.Click("RackActions/BombButton");
        game.Kill();

        Assert.True(game.Start(me));
        game.ReachHome();
        Open(round, mia);
        // The count instead of the price means that the bomb can be lit without paying. Had the
        // restarted game believed the wallet alone, it would ask for coins, as the only bomb has
        // been consumed.
        Assert.Equal((true, false), (Shows("BombButton/Face/Top/Count"), Shows("BombButton/Face/Top/Price")));
        game.Click("RackActions/BombButton");
        Until(() => Locked == 1);
        Assert.True(Shows("BombButton/Face/Top/Price"));
        // Whoever presses on has not seen yet what the first one did, and that the next one costs coins.
        game.Host.Advance(0.5);
        game.Host.Click(Rack.Actions.Bomb.Object);
        // Long enough for a second bomb to have exploded if the click had been taken, so that the
        // count of one is not merely early.
        game.Host.Advance(2.5);
        Assert.Equal(1, Locked);
        // Nor is the one that corrects a miss a second half of it.
        var (x, y) = HeadlessHost.Centre(Rack.Actions.Bomb.Object);
        // The lower edge of the button: its centre plus half its height. With a centre at 1000 and
        // a height of 80 it lies at 1040, so a click at 1044 misses and one at 1036 hits.
        var below = y + Rack.Actions.Bomb.Object.Box.Height / 2;
        game.Host.Click(x, below + 4);
        game.Host.Advance(0.2);
        game.Host.Click(x, below - 4);
        // The hit comes only 0.2 seconds after the miss and must count all the same. A guard that
        // looked at the time since any click, and not since one on the button, would swallow it.
        Until(() => Locked == 2);
    }

    [Fact]
    public async Task Whoever_goes_on_clicking_lights_one_bomb_also_when_a_click_misses()
    {
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        // Gives the button time to accept a press at all, since clicks soon after the cover has
        // gone are ignored. Otherwise the first clicks of the row would prove nothing.
        game.Host.Advance(2);
        var (x, y) = HeadlessHost.Centre(Rack.Actions.Bomb.Object);
        var below = y + Rack.Actions.Bomb.Object.Box.Height / 2;
        // Twelve clicks 0.2 seconds apart. Numbers 3, 7 and 11 leave a remainder of 3 and fall
        // four units below the button, the others four units inside it. The misses must not end
        // the row, or the next hit would light a second bomb.
        for (var click = 0; click < 12; click++)
        {
            game.Host.Click(x, click % 4 == 3 ? below + 4 : below - 4);
            game.Host.Advance(0.2);
        }
        game.Host.Advance(2);
        Assert.Equal(1, Locked);
    }

    [Fact]
    public async Task Whoever_has_used_up_his_bombs_and_presses_on_calmly_buys_none()
    {
        var (_, mia, round) = await Invited(bombs: 1);
        Open(round, mia);
        // The first click lights his only bomb. The next two follow at intervals of 1.4 seconds,
        // too slow for a double click, when the button already asks for coins. Neither may buy, so
        // the 100 coins stay whole.
        foreach (var pause in new[] { 2, 1.4, 1.4 })
        {
            game.Host.Advance(pause);
            game.Host.Click(Rack.Actions.Bomb.Object);
        }
        game.Host.Advance(1);
        Assert.Equal((1, 100), (Locked, PlayerManager.Instance.Coins));
        // He has had time to read what it costs.
        game.Host.Click(Rack.Actions.Bomb.Object);
        // This click comes nearly four seconds after the one that lit the bomb, and now it does
        // buy: 100 coins less the first price of 20 leave 80.
        Until(() => (Locked, PlayerManager.Instance.Coins) == (2, 80));
    }

    /// <summary>To get on, where the button comes to lie.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Whoever_presses_on_the_cover_lights_no_bomb(bool isCalm)
    {
        var (_, mia, round) = await Invited(bombs: 2);
        // Posted here and not through Open, which returns only when the screen can be used. This
        // test has to act while the cover still lies over the button.
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.Id, mia.Id, "Mia", ""));
        Until(() => PopupManager.Instance.IsPopUpActive(DandGCoverPopup.Id));
        game.Host.Advance(1.8);
        // The button is already in its place beneath the cover, so its centre can be taken now and
        // used for the clicks before and after the cover goes.
        var (x, y) = HeadlessHost.Centre(Rack.Actions.Bomb.Object);
        if (isCalm) game.Host.Click(x, y);
        Until(() => !PopupManager.Instance.IsPopUpActive(DandGCoverPopup.Id));
        // The calm player has clicked on the cover once and clicks again 0.9 seconds after it has
        // gone, the hasty one clicks for the first time after 0.4 seconds. Both clicks were meant
        // for the cover and must not light anything.
        game.Host.Advance(isCalm ? 0.9 : 0.4);
        game.Host.Click(x, y);
        game.Host.Advance(3);
        Assert.Equal((0, 2L), (Locked, PlayerManager.Instance.Bombs));
        // Three seconds later the same spot works, which shows that the button was holding back
        // and not broken.
        game.Host.Click(x, y);
        Until(() => Locked == 1);
    }

    /// <summary>
    /// The answer about the bomb is held back, so the fuse is burning when the player leaves. Its
    /// sound belongs to the guessing screen and must have stopped a second after the home screen
    /// appears.
    /// </summary>
    [Fact]
    public async Task A_fuse_that_burns_while_the_server_hesitates_is_not_heard_at_home()
    {
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        game.Line.Choose = request => request.EndsWith("on_bomb_consumed") ? Fault.AnswerHeld : null;
        game.Click("RackActions/BombButton");
        game.Host.Press(Key.Escape);
        game.Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        Until(() => Shows("HomeScreen"));
        game.Host.Advance(1);
        Assert.False(VFXManager.Instance.IsStingerSoundPlaying);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_bomb_that_was_lit_before_the_end_of_a_guess_is_kept_for_the_next_one(bool isSolved)
    {
        var (me, mia, round) = await Invited(bombs: 1);
        Open(round, mia);
        // Holds the request for the bomb, so that the guess is over before the server has decided
        // about it. LetGo below releases it.
        game.HoldNext(request => request.EndsWith("on_bomb_consumed"));
        game.Click("RackActions/BombButton");
        if (isSolved) game.Solve();
        else
        {
            game.Click("RackActions/GiveUp");
            game.Click("GiveUpPopup/Window/Box/Buttons/Confirm");
            game.Host.Advance(1);
        }
        game.LetGo();
        // A lost guess waits for its Okay before it goes on to the choice of words. A solved one
        // gets there by itself.
        if (!isSolved) game.Click("GuessResultPopup/Window/Box/LoseSection/Okay");
        Until(() => Shows("WordSelectPopup"));
        var wallet = await me.Wallet();
        // The server has taken the bomb, so the wallet says 0, while the game still has 1 at hand:
        // the one that was paid but has locked no tile.
        Assert.Equal((0, 1), ((long)wallet["Bombs"]!, PlayerManager.Instance.BombsAtHand));

        // A third player brings a fresh guess. It is made on the server, so the game learns of it
        // only through BringUpToDate and cannot open it before.
        var ole = await server.SignUp();
        var next = new RawGame(ole, me);
        await next.Begin();
        await next.Draw(ole);
        Assert.True(game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false)));
        Open(next, ole);
        Assert.False(Shows("BombButton/Face/Top/Price"));
        game.Click("RackActions/BombButton");
        Until(() => Locked == 1);
        Assert.True(Shows("BombButton/Face/Top/Price"));
        // The wallet was read before this guess. Equal coins show that the kept bomb was used and
        // none was bought in its place.
        Assert.Equal((long)wallet["Coins"]!, (long)(await me.Wallet())["Coins"]!);
    }

    /// <summary>It was finished elsewhere while this computer slept, or his friend has just ended the game.</summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(false, false)]
    [InlineData(false, true)]
    public async Task A_bomb_for_a_guess_that_is_no_more_is_kept_for_the_next_one(bool isToldFirst, bool isEnded)
    {
        // The screen still shows the guess while the server no longer has it: either the game is
        // deleted, or the player's own guess and next drawing were stored from elsewhere.
        var (me, mia, round) = await Invited(bombs: 2);
        Open(round, mia);
        if (isEnded) await round.Delete(mia);
        else
        {
            await round.Guess(me);
            await round.Draw(me);
        }
        game.HoldNext(request => request.EndsWith("on_bomb_consumed"));
        game.Click("RackActions/BombButton");
        // In one case the game learns that the guess is over while the request for the bomb is
        // still held, in the others only after the bomb is paid. The bomb has to be kept in either
        // order.
        if (isToldFirst) game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false));
        game.LetGo();
        game.Host.Advance(2);
        // Of two bombs the server has taken one, and the other is untouched: 1 in the wallet plus
        // the paid one makes 2 at hand.
        Assert.Equal((1, 2), ((long)(await me.Wallet())["Bombs"]!, PlayerManager.Instance.BombsAtHand));
        var stored = await round.Stored();
        Assert.Equal(isEnded, stored is null);
        // If the game lives on, no seat may carry a bombed place, or the bomb would have been
        // spent on a turn that was already over. A deleted game has no seats, and the empty list
        // passes.
        Assert.All(stored?.Players ?? [], seat => Assert.Empty(seat.BombedPlaces));
    }

    [Fact]
    public async Task Whoever_thinks_better_of_giving_up_or_leaving_can_still_solve_the_word()
    {
        var (me, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        game.Click("RackActions/GiveUp");
        game.Click("GiveUpPopup/Window/Box/Buttons/KeepGoing");
        game.Click("RackActions/Share");
        game.Click("AskHelpPopup/Window/Box/Buttons/Share");
        Assert.EndsWith(GameConstants.InviteFriendsUrl, Engine.Clipboard);
        game.Click("GenericInfoPopup/Window/Box/Buttons/Okay");
        game.Click("GuessingScreen/Header/Back");
        // A minute is spent in the question on purpose. The length of the recorded guess, checked
        // at the end, must not contain it.
        game.Host.Advance(60);
        game.Click("ContinueLaterPopup/Window/Box/Buttons/Stay");
        game.Solve();
        // The word is solved, so there is nothing left to continue later, and Escape must not ask.
        game.Host.Press(Key.Escape);
        Assert.False(Shows("ContinueLaterPopup"));
        Until(() => Shows("DrawingScreen"));
        Assert.Equal(2, (await round.Stored())!.CurrentStreak);
        // Mia does not have to sit through the questions.
        var guess = new GuessParser();
        guess.SetData(await round.StoredGuess(me));
        guess.ReadCommands();
        // The upper limit fails if the minute in the question was recorded as part of the guess,
        // the lower one if hardly anything was recorded.
        Assert.InRange(guess.GuessCommands.Sum(command => command.DTime * DrawingProcessor.SAMPLE_RATE), 1000, 30000);
    }

    [Fact]
    public async Task Whoever_still_clicks_to_hurry_the_result_has_not_chosen_the_next_word_by_that()
    {
        const string word = "WordSelectPopup/Window/Box/WordMenu/Words/Word0";
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        game.Solve();
        Until(() => Shows(word));
        game.Host.Advance(0.4);
        // This click lands on the first word 0.4 seconds after it has appeared and must be
        // ignored. The same word is then chosen by a later click, so the guard has to end by
        // itself.
        game.Host.Click(Scene.Current.Find(word)!);
        game.Host.Advance(1);
        Assert.True(Shows(word));
        game.Click(word);
        Until(() => !Shows(word));
    }

    [Theory]
    [InlineData(0.8)]
    [InlineData(1.8)]
    public async Task Whoever_clicks_on_calmly_after_a_lost_guess_buys_no_new_words(double pause)
    {
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        game.Click("RackActions/GiveUp");
        game.Click("GiveUpPopup/Window/Box/Buttons/Confirm");
        Until(() => Shows("LoseSection/Okay"));
        game.Host.Advance(1);
        var coins = PlayerManager.Instance.Coins;
        // Taken while the button is there, because the clicks go on at this spot after the popup
        // has gone and something else lies beneath the pointer.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("LoseSection/Okay")!);
        // Goes on until the choice of words was up after two clicks, so that at least one click
        // has fallen on it. Twenty clicks are the limit if it does not come, and the assertion on
        // the popup below then fails.
        for (var (seen, clicks) = (0, 0); seen < 2 && clicks < 20; clicks++)
        {
            game.Host.Click(x, y);
            game.Host.Advance(pause);
            if (Shows("WordSelectPopup")) seen++;
        }
        game.Host.Advance(2);
        Assert.Equal((true, coins), (Shows("WordSelectPopup"), PlayerManager.Instance.Coins));
    }

    [Fact]
    public async Task A_bomb_that_finishes_the_word_takes_away_the_question_of_giving_up()
    {
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        // Lays all letters but the last one, unlocked, as if by hand. In a word of three letters
        // these are places 0 and 1, so the bomb can only fill place 2 and thereby solves the word.
        foreach (var (place, letter) in RawGame.Word[..^1].Index()) Rack.MoveLetter(letter, place, bombLock: false);
        game.Host.Click(Rack.Actions.Bomb.Object);
        // Asked while the fuse burns. The explosion then solves the word beneath the question,
        // which has to go away for the drawing screen to follow.
        game.Host.Click(Rack.Actions.GiveUp.Object);
        Assert.True(Shows("GiveUpPopup"));
        Until(() => Shows("DrawingScreen"));
        Assert.Equal(2, (await round.Stored())!.CurrentStreak);
    }

    [Theory]
    [InlineData("nothing")]
    [InlineData("all answers")]
    [InlineData("all that is asked")]
    [InlineData("the first answer, and what is asked later")]
    public async Task Whoever_has_guessed_what_a_visitor_left_behind_draws_nothing_for_nobody(string lost)
    {
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        // Mia gives up her account while her drawing is being guessed. The game learns of it only
        // when it tries to store the result.
        await server.Send("POST", "cvis/v2/app/5002714/account/abandon",
            $$"""{"install_credentials":{{mia.Install.ToJsonString()}}}""");
        var isPaid = false;
        var saves = 0;
        // Requests pass until on_guess has been sent, so the guess itself is rewarded, and after
        // that just those for the gameBlob are disturbed. In the last case the counter rises with
        // each PUT: the first gives 1 and loses its answer, the second gives 2 and passes, while
        // what is no PUT loses its answer each time.
        game.Line.Choose = request =>
        {
            isPaid |= request.EndsWith("on_guess");
            if (lost == "nothing" || !isPaid || !request.Contains("/gameBlob")) return null;
            if (lost == "all that is asked") return Fault.Cut;
            return lost == "all answers" || !request.StartsWith("PUT") || ++saves == 1 ? Fault.AnswerLost : null;
        };
        game.Solve();
        Until(() => Shows("GuessResultPopup"));
        // Matches the two cases in which nothing gets through. The game cannot know yet that the
        // opponent has gone and reports a failure. Only after the line is restored does the button
        // lead to the removal of the game.
        if (lost.StartsWith("all"))
        {
            Until(() => Shows("InvalidTxBlobUpdatePopup"));
            game.Line.Choose = _ => null;
            game.Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Button");
            Until(() => !GameListManager.Instance.IsGameExists(round.Id));
            return;
        }
        Until(() => Shows("GameAlreadyDeleted"));
        game.Click("GameAlreadyDeleted/Window/Box/Buttons/Button");
        Assert.False(GameListManager.Instance.IsGameExists(round.Id));
    }

    [Fact]
    public async Task A_word_that_bombs_have_solved_does_not_close_the_message_that_it_was_not_taken()
    {
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        game.Line.Choose = request => request.EndsWith("guessingBlob") ? Fault.Error : null;
        // Fills all cells as bombs do, so the word is solved without a letter from the player, and
        // the guess then fails to be stored.
        Rack.PlaceForGood([.. Rack.WordCells.Select(cell => cell.Index)]);
        Until(() => Shows("InvalidTxBlobUpdatePopup"));
        // Whatever still runs after the explosions has time to end here. The message must outlast
        // it, since its button is what leads home.
        game.Host.Advance(3);
        game.Click("InvalidTxBlobUpdatePopup/Window/Box/Buttons/Button");
        Until(() => GameStateManager.Instance.Current<GameStateHome>());
    }

    [Fact]
    public async Task Nobody_escapes_a_report_by_ending_the_game()
    {
        var (me, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        // The report is open when the game is deleted. The message about the deletion must not
        // push it aside, and the report must still be accepted without the game.
        game.Do(() => ReportPlayerPopup.Open(mia.Id, currentDrawing: null));
        await End(round, mia, me);
        Assert.False(Shows("GameAlreadyDeleted"));
        game.Click("ReportPlayerPopup/Window/Box/Buttons/Report");
        Until(() => Shows("ReportPlayerConfirmationPopup"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task The_end_of_a_game_is_told_after_the_result_that_is_being_read(bool isWatching)
    {
        var (me, mia, round) = await Invited(bombs: 5);
        // Prepares a turn in which the player first watches how his own drawing was guessed. The
        // result then appears without his solving anything, which is why Solve is left out below.
        if (isWatching) await GoOnToWatching(me, mia, round);
        Open(round, mia);
        if (!isWatching) game.Solve();
        Until(() => Shows("GuessResultPopup"));
        await End(round, mia, me);
        // The game has already left the list, yet the result stays in front. The message has to
        // wait its turn and not be dropped, as the next wait shows.
        Assert.Equal((true, false), (Shows("GuessResultPopup"), Shows("GameAlreadyDeleted")));
        Until(() => Shows("GameAlreadyDeleted"));
        game.Host.Advance(1);
        Assert.False(Shows("GuessResultPopup"));
    }

    /// <summary>
    /// Ends a game as the opponent would: it is deleted, the player is told, and the refresh makes
    /// him read that. The message carries the id without its prefix, so "game_12" becomes "12". It
    /// returns once the game has left the list.
    /// </summary>
    async Task End(RawGame round, Player opponent, Player me)
    {
        await round.Delete(opponent);
        await GamesJourney.Tell(opponent, me, "DeleteGame", round.Id["game_".Length..]);
        game.Do(() => GameManager.RefreshGames(false));
        Until(() => !GameListManager.Instance.IsGameExists(round.Id));
        game.Host.Advance(0.5);
    }

    [Fact]
    public async Task The_result_waits_for_a_player_who_looks_at_the_opponent_and_the_guess_is_gone_after_it()
    {
        var (_, mia, round) = await Invited(bombs: 5);
        Open(round, mia);
        game.Click("RackActions/Fast");
        // Waits until the drawing has been played to its end, so that the solved word is the only
        // thing the result still depends on.
        Until(() => !View.DrawingHandler.Playback.Enabled);
        game.Solve();
        Until(() => !PopupManager.Instance.IsPopUpActive("loading_spinner"));
        game.Host.Click(View.Object.GetAllBelow<Players>(false).Single().Opponent.Object);
        Assert.True(GameStateManager.Instance.Current<GameStateProfile>());
        // The result would have come up in this time. It has to wait until Escape leads back from
        // the profile.
        game.Host.Advance(3);
        game.Host.Press(Key.Escape);
        Until(() => Shows("GuessResultPopup"));
        // Nor does it pass unseen behind the window in which he writes to somebody meanwhile.
        game.Host.SetFocused(false);
        // Far longer than the result stays up when somebody looks at it. The time without focus
        // must not count, and the screen goes on only after the focus is back.
        game.Host.Advance(30);
        Assert.True(Shows("GuessResultPopup"));
        game.Host.SetFocused(true);
        Until(() => Shows("DrawingScreen"));
        // The guess must also be gone from the stack of states, or going back from the drawing
        // would lead into a guess that is finished.
        Assert.False(GameStateManager.Instance.Contains<GameStateGuessing>());
    }

    [Fact]
    public async Task How_a_drawing_was_guessed_waits_for_whoever_has_no_connection_or_is_asked_or_elsewhere()
    {
        var (me, mia, round) = await Invited(bombs: 5);
        await GoOnToWatching(me, mia, round);
        Open(round, mia);
        // A static switch, so it has to be set back here. Three hindrances follow, each a minute
        // long: no connection, an open question and a second device.
        BackEndWatch.IsCutOff = true;
        game.Host.Advance(60);
        BackEndWatch.IsCutOff = false;
        Until(() => !Shows("NoInternetConnection"));
        game.Host.Press(Key.Escape);
        game.Host.Advance(60);
        game.Click("ContinueLaterPopup/Window/Box/Buttons/Stay");
        // A second session of the same player, which makes this game show its message. Disposing
        // it ends the session, and the game must then recover by itself.
        using (await SocialJourney.Open(me, server))
        {
            Until(() => Shows("MultiDevicePlayPopup"));
            game.Host.Advance(60);
        }
        // Until gives up after 30 seconds, which is too short here, so this wait has a limit of
        // its own.
        Assert.True(game.Host.WaitUntil(() => !Shows("MultiDevicePlayPopup"), 130));
        Until(() => Shows("CorrectFlag"));
    }

    [Fact]
    public async Task Each_guess_counts_although_the_opponent_writes_the_same_time_into_every_turn()
    {
        var (me, mia, round) = await Invited(bombs: 5);
        // Noted after the first drawing. LastMove is later set to one less, so Mia's second
        // drawing is dated as if the moves in between had not been made.
        var time = round.LastMove;
        Open(round, mia);
        game.Solve();
        Until(() => Shows("DrawingScreen"));
        await round.Draw(me);
        await round.Guess(mia);
        round.LastMove = time - 1;
        await round.Draw(mia);
        await round.Watch(me);
        Assert.True(game.Start(me));
        game.ReachHome();
        // Read after the restart and just before the second guess, so that only this guess can
        // raise it. If the game took the turn for one already rewarded because of its time, the XP
        // would stay the same.
        var before = (long)(await me.Wallet())["XP"]!;
        Open(round, mia);
        game.Solve();
        Until(() => Shows("DrawingScreen"));
        Assert.True((long)(await me.Wallet())["XP"]! > before);
    }

    [Fact]
    public async Task A_bot_draws_and_is_guessed()
    {
        var me = await server.SignUp();
        Assert.True(game.Start(me));
        game.ReachHome();
        Until(() => BotManager.Instance.NextDrawTrack != null);
        // What lies ready is the word that the player himself has just drawn.
        var ready = new DrawingParser();
        ready.SetData(BotManager.Instance.NextDrawTrack);
        ready.ReadCommands();
        // The prepared drawing is marked as the player's own last word. The bot then has to pass
        // it over and offer another one.
        PlayerManager.Instance.AddToLastDrawnWords(ready.DrawingWord);
        Engine.Post(
            () => BotManager.Instance.StartGame(isBotInitiated: true, createGameClones: false, GameSource.QUICKMATCH));
        WaitForTiles();
        var round = GameManager.Instance.GetBotGames().Single();
        Assert.Equal(Rack.TileRackModel.Word, round.Data.CurrentWord);
        Assert.NotEqual(ready.DrawingWord, round.Data.CurrentWord, StringComparer.OrdinalIgnoreCase);
        // A beginner meets the easy words first.
        Assert.Equal(WordComplexity.EASY, WordManager.Instance.FindLevelWord(round.Data.CurrentWord)?.Difficulty);

        // It is in the player's language, though his own last word was in another.
        game.Host.Press(Key.Escape);
        game.Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        game.ReachHome();
        round.Data.WordLanguage = "pt";
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.GameId, round.OpponentId, "Mia", ""));
        WaitForTiles();
        Assert.False(Shows("Header/Language"));
        game.Solve();
        Until(() => Shows("DrawingScreen"));
        var wallet = await me.Wallet();
        // A new player has 100 coins, so this guess has brought 5, and 3 XP. The game must show
        // the same numbers as the server.
        Assert.Equal((105, 3), ((long)wallet["Coins"]!, (int)wallet["XP"]!));
        Assert.Equal(
            (105, 3, 2), (PlayerManager.Instance.Coins, PlayerManager.Instance.PlayerXP, round.Data.CurrentStreak));
    }

    /// <summary>
    /// Prepares a drawing by Mia that waits for the player. The bombs are used up one by one and
    /// each refresh of the words costs 5 coins, so 90 coins take two of them. Both can only be
    /// lowered: a player who starts with fewer bombs than asked keeps what he has. All this happens
    /// before the start, so the game loads the final amounts.
    /// </summary>
    async Task<(Player Me, Player Mia, RawGame Round)> Invited(int bombs, int coins = 100)
    {
        var (me, mia) = (await server.SignUp(), await server.SignUp());
        var round = new RawGame(mia, me);
        await round.Begin();
        await round.Draw(mia);
        for (var left = (int)(await me.Wallet())["Bombs"]!; left > bombs; left--) await me.Act("on_bomb_consumed");
        for (var left = 100; left > coins; left -= 5) await me.Act("on_words_refresh");
        Assert.True(game.Start(me));
        game.ReachHome();
        return (me, mia, round);
    }

    /// <summary>Until the player can see how his drawing was guessed.</summary>
    async Task GoOnToWatching(Player me, Player mia, RawGame round)
    {
        // The moves must come in this order, as each needs the one before. Mia's guess is the one
        // still to be watched, and her new drawing gives the player the turn.
        await round.Guess(me);
        await round.Draw(me);
        await round.Guess(mia);
        await round.Draw(mia);
        Assert.True(game.Play(() => GameManager.Instance.BringUpToDate(withOwnRecords: false)));
    }

    void Open(RawGame round, Player opponent)
    {
        // Posted to the engine and then waited for, since the screen is built while the clock
        // runs. The name is Mia whoever the opponent is, so no test should read the name from
        // here.
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(round.Id, opponent.Id, "Mia", ""));
        WaitForTiles();
    }

    void WaitForTiles()
    {
        Until(() => Shows("GuessingScreen") && !Shows("GuessingScreen/Shield"));
        // The shield has gone, but the tiles and buttons get a little longer before a test uses
        // them.
        game.Host.Advance(0.8);
    }

    /// <summary>
    /// Lets the game run until the condition holds and fails after 30 seconds. Conditions are asked
    /// again and again, so they should not change anything.
    /// </summary>
    void Until(Func<bool> condition) => Assert.True(game.Host.WaitUntil(condition, 30));
}
