/*
 * Plays the solo mode end to end in a game without a window, with a real back end behind it.
 * Nearly every test calls Enter first: it signs up a player, lifts him to the second level through
 * turns sent straight to the back end, and leaves the game at the first riddle. From there the
 * helpers press buttons, trace the hint as drags and let game time run, while game.Line.Choose
 * decides which requests fail, get lost or are held. Results are checked twice where money is
 * concerned: Wallet is what the game believes, StoredWallet is what the back end holds. Game time
 * and server time are separate, so moving the server's clock also needs game time to pass, or a
 * restart, before the game acts on it.
 */
using System.Numerics;
using System.Text.Json.Nodes;
using Backend.Tests;
using Pictaro.Content.Recogniser;
using Pictaro.Economy;
using Pictaro.Solo;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The solo mode, drawn by drags and judged by the shipped network, against the real back end.</summary>
public sealed class SoloJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    /// <summary>
    /// Day is in seconds, like the server's clock. WordsADay becomes the daily cap in Enter, on top
    /// of the stars granted there beforehand.
    /// </summary>
    const int Day = 86400, WordsADay = 6;

    /// <summary>Walls, roof, door and a window, as anybody would scribble them.</summary>
    static readonly Vector2[][] house =
    [
        [new(22, 48), new(24, 88), new(78, 87), new(77, 47), new(22, 48)],
        [new(16, 50), new(50, 14), new(84, 49)],
        [new(42, 87), new(43, 66), new(55, 66), new(56, 87)],
        [new(61, 56), new(71, 56), new(71, 66), new(61, 66), new(61, 56)],
    ];

    readonly GameWithoutWindow game = new(server);
    /// <summary>
    /// Null until Enter or the test itself signs a player up, so nothing that reads it, such as
    /// Restart or StoredWallet, may run earlier.
    /// </summary>
    Player me = null!;

    /// <summary>
    /// These are looked up again at each read, so they follow a restart or a scene change. Copy a
    /// value into a local first when a test has to compare before with after.
    /// </summary>
    static SoloEventManager Solo => SoloEventManager.Instance;
    static SoloEventData Rules => SoloEventManager.SoloEventData;
    static LevelData Level => SoloGameManager.Instance.GetCurrentLevelData()!;
    static SoloDrawingScreen Screen => Scene.Current.FindComponent<SoloDrawingScreen>()!;
    /// <summary>
    /// The game's own count. Tests compare it with StoredWallet to prove that game and back end
    /// agree.
    /// </summary>
    static (long Stars, long Coins) Wallet => (PlayerManager.Instance.SoloStars, PlayerManager.Instance.Coins);

    public void Dispose() => game.Dispose();

    [Fact]
    public async Task From_the_first_riddle_to_the_next_round()
    {
        await Enter();
        var coins = Wallet.Coins;
        Assert.Equal("umbrella", Level.Answer);

        // A dot is nothing to look at, and can be wiped away.
        game.Host.Click(540, 1000);
        game.Host.Advance(1.2);
        Assert.True(game.Host.WaitUntil(() => !Screen.isDelayBeforePassingToModel));
        game.Click("SoloDrawingScreen/Clear");
        Assert.Null(Screen.Paper.GetMinMaxDrawingPosition());

        // The riddle asks for an umbrella, so a well-drawn house must be recognised and named, yet
        // earn no star.
        Draw(house);
        Assert.True(game.Host.WaitUntil(() => Screen.LastPrediction != ""));
        Assert.Equal(("house", 0), (Screen.LastPrediction, Wallet.Stars));
        Assert.Contains("house", Screen.PredictionText);

        Buy("Reveal");
        Press("SoloWordRevealPopup", "Okay");
        Assert.Contains("UMBRELLA", Screen.PredictionText);
        Buy("Hint");
        Wait("HintImage");
        Assert.Contains("UMBRELLA", Screen.PredictionText);
        Buy("Hint");
        // Hint was pressed twice but is charged once: the second press, for a hint already on the
        // paper, must be free.
        coins -= Rules.WordRevealCoinAsk + Rules.HintCoinAsk;
        Assert.Equal((0, coins), await StoredWallet());

        var won = new HashSet<long>();
        while (won.Count < WordsADay)
        {
            // Add returns false for a riddle seen before, so a repeat within the day fails here.
            Assert.True(won.Add(Level.ID) && Level.ID < SoloGameManager.ADDRESSABLE_SET_SIZE);
            Win();
            Assert.False(Shows("HintImage"));
            coins += 2;
            // The player began with no stars, so won.Count is also his star total and can be
            // matched with the milestone targets. Only a win that reaches one shows the reward
            // popup.
            if (Rules.Milestones.Find(milestone => milestone.Target == won.Count) is not { } prize) continue;
            Press("SoloMilestoneRewardPopup", "Collect");
            coins += prize.AmountOf(Pictaro.Records.CurrencyType.Coins);
        }
        Press("SoloWordLimitReachedPopup", "Notify");
        Press("SoloWordLimitReachedPopup", "Okay");
        Assert.False(Scene.Current.Find("SoloModeFeatureUIScreen/Start")!.Get<PushButton>()!.Interactable);
        Assert.Equal((won.Count, coins), Wallet);
        Assert.Equal(Wallet, await StoredWallet());

        // The pause ends and the new words come while the player sleeps.
        Assert.Equal(Solo.NextDayStart, Solo.NextRoundStart);
        Assert.InRange(DateTimeOffset.FromUnixTimeSeconds(Solo.NextDayStart).ToLocalTime().Hour, 3, 5);

        // The next day, and after a restart, the player is reminded and goes on where he was.
        var next = Level;
        // Ten seconds past the boundary, so the new day has surely begun. The game restarts at
        // once, so the helper that lets the running game notice the time is not needed.
        await server.Pass((int)(Solo.NextDayStart - SessionManager.ServerTime + 10));
        Restart();
        Assert.Equal(((won.Count, coins), next, 2), (Wallet, Level, Solo.CurrentRoundId));
        Assert.False(Shows("SoloEventMotdPopup"));
        Assert.True(EventManager.HasPendingNotifications);
        Press("SoloEventReminderToaster", "Go");
        Assert.False(EventManager.HasPendingNotifications);
        StartDrawing();

        // The round ends in the middle of a riddle.
        await Pass(Solo.CurrentRound!.RoundEnd - SessionManager.ServerTime + 10);
        Win();
        Wait("SoloRoundEndedPopup");
        await Pass(Rules.RoundCooldown);
        StartDrawing();
        Assert.Equal(3, Solo.CurrentRoundId);
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public async Task One_stroke_too_many_takes_the_win_from_nobody()
    {
        await Enter();
        TraceHint();
        // A zigzag of 20 points across the traced hint: x runs from 5 to 90.5 in steps of 4.5
        // while y jumps between 5 and 95. It is drawn before the reward appears, so the win must
        // survive it.
        Draw([[.. Enumerable.Range(0, 20).Select(i => new Vector2(5 + 4.5f * i, i % 2 == 0 ? 5 : 95))]]);
        Wait("SoloStarRewardPopup");
    }

    [Fact]
    public async Task Lost_answers_pay_once_and_a_help_that_fails_costs_nothing()
    {
        await Enter();
        var coins = Wallet.Coins;
        // The back end refuses the purchase outright. No price for this hint appears in the sum
        // expected further down, which shows that the failure was free.
        game.Line.Choose = request => request.Contains("on_solo_hint_reveal") ? Fault.Error : null;
        Buy("Hint");
        Wait("InvalidTxBlobUpdatePopup");
        game.Host.Advance(0.5);
        game.Host.Press(Key.Escape);
        game.Host.Advance(0.5);
        Assert.False(Shows("HintImage"));

        // Remembers the requests already struck. TryAdd succeeds only the first time, so a request
        // loses its first answer and an identical repeat gets through, after the back end may have
        // already acted on it.
        var lost = new System.Collections.Concurrent.ConcurrentDictionary<string, bool>();
        game.Line.Choose = request =>
            (request.Contains("on_solo") || request.EndsWith("blob/eventListBlob")) && lost.TryAdd(request, true)
                ? Fault.AnswerLost
                : null;
        Win();
        Buy("Reveal");
        Wait("SoloWordRevealPopup");
        // One win and one reveal, each counted once in spite of the repeats: a star, two coins
        // more, and the price of the reveal less.
        var expected = (1, coins + 2 - Rules.WordRevealCoinAsk);
        Assert.Equal(expected, Wallet);
        Assert.Equal(expected, await StoredWallet());

        // What was paid for is not lost with the open popup.
        var next = Level;
        game.Host.Advance(4);
        Restart();
        Assert.Equal((next, true), (Level, SoloEventManager.SoloPlayerData.WordRevealed));
    }

    [Fact]
    public async Task A_help_that_was_paid_when_the_game_was_killed_is_free()
    {
        await Enter();
        game.CutOffAt("on_solo_hint_reveal");
        Buy("Hint");
        game.Kill();
        Restart();
        game.Do(SoloFeatureUIState.Open);
        StartDrawing();
        var paid = Wallet;
        Press("SoloDrawingScreen", "Hint");
        Wait("SoloHintPopup");
        // The help was paid for before the kill, so the popup must offer it for nothing. Single
        // also fails the test if the button holds more than one amount.
        Assert.Equal("0", Scene.Current.Find("SoloHintPopup")!.Find("Hint")!.GetAllBelow<Amount>().Single().Text);
        Press("SoloHintPopup", "Hint");
        Wait("HintImage");
        Assert.Equal(paid, await StoredWallet());
        // The free help is used up by now, so the next one has its full price again.
        Assert.Equal(Rules.HintCoinAsk, Solo.PriceOf(SoloHelp.Hint));
    }

    [Fact]
    public async Task A_drawing_outlives_every_question_but_no_question_the_riddle()
    {
        await Enter();
        Draw(house);
        Assert.True(game.Host.WaitUntil(() => Screen.LastPrediction != ""));
        Press("SoloDrawingScreen", "Back");
        Wait("SoloDrawingGoBackPopup");
        // Escape must count as staying, so the drawing is still there for the check after the next
        // question.
        game.Host.Press(Key.Escape);
        game.Host.Advance(0.5);
        game.Line.Choose = request => request.Contains("on_solo_hint_reveal") ? Fault.Error : null;
        Buy("Hint");
        Press("InvalidTxBlobUpdatePopup", "Stay");
        Assert.NotNull(Screen.Paper.GetMinMaxDrawingPosition());

        game.Line.Choose = _ => null;
        game.Click("SoloDrawingScreen/Clear");
        TraceHint();
        // Clicked directly, with half a second between, because Buy would let a second and a half
        // pass before its second click. The help has to be asked for while the win is still on its
        // way.
        game.Host.Click(Screen.Object.Find("Hint")!);
        game.Host.Advance(0.5);
        game.Host.Click(Scene.Current.Find("SoloHintPopup")!.Find("Reveal")!);
        Wait("SoloWordRevealPopup");
        Press("SoloStarRewardPopup", "Next");
        // The revealed word belonged to the riddle just won, so its popup must not linger over the
        // next one.
        Assert.False(Shows("SoloWordRevealPopup"));
    }

    [Fact]
    public async Task Whoever_has_played_elsewhere_while_a_drawing_lay_here_finds_that_when_he_leaves_it()
    {
        await Enter();
        Draw(house);
        // The win goes straight to the back end, and the blob is changed and saved below, as if
        // another computer had done both. The running game is told of neither.
        await me.Act("on_solo_normalmode_win");
        var there = game.Play(() => Pictaro.Records.BlobManager.LoadPlayerBlob(new(me.Id), create: false));
        there.Data.GameProgressData.NumDrawings = 7;
        game.Play(() => Pictaro.Records.BlobManager.SavePlayerBlob(there));
        ComeBack();
        Assert.NotNull(Screen.Paper.GetMinMaxDrawingPosition());
        // While a drawing lies on the paper the game keeps quiet about the newer state; it takes
        // that over once the player has left the mode.
        Assert.False(Shows("MultiDevicePlayPopup"));

        Press("SoloDrawingScreen", "Back");
        Press("SoloDrawingGoBackPopup", "Leave");
        Press("SoloModeFeatureUIScreen", "Back");
        Assert.True(game.Host.WaitUntil(() => PlayerManager.Instance.PlayerBlob.Data.GameProgressData.NumDrawings == 7));
        game.ReachHome();
        Assert.Equal(1, Wallet.Stars);
    }

    /// <summary>A guess there has counted for a task, and help with this riddle was bought.</summary>
    [Fact]
    public async Task A_riddle_that_lay_here_half_drawn_while_its_player_was_elsewhere_is_won_once()
    {
        await Enter();
        Draw(house[..2]);
        var (riddle, paid) = (Level, Wallet);
        var counted = game.Play(() => Pictaro.Records.BlobManager.LoadPlayerBlob(new(me.Id), create: false));
        counted.Data.GameProgressData.NumDrawings = 7;
        game.Play(() => Pictaro.Records.BlobManager.SavePlayerBlob(counted));
        ChangeElsewhere(SoloHelp.Hint.RevealedKey, true);
        ComeBack();
        Assert.NotNull(Screen.Paper.GetMinMaxDrawingPosition());
        // The hint was marked as revealed elsewhere, so this must show the picture and leave the
        // stored wallet as it was.
        Buy("Hint");
        Wait("HintImage");
        Assert.Equal(paid, await StoredWallet());

        Win();
        var next = Level;
        game.Host.Advance(30);
        Assert.False(Shows("MultiDevicePlayPopup"));
        Restart();
        Assert.NotEqual(riddle, next);
        // The 7 was written elsewhere. Finding it after the restart shows that the win here did
        // not overwrite it with the game's older count.
        Assert.Equal((next, 7), (Level, PlayerManager.Instance.NumDrawings));
    }

    [Theory]
    [InlineData("on_words_refresh")]
    [InlineData("on_solo_normalmode_win")]
    public async Task A_drawing_waits_for_its_riddle_while_its_player_goes_on_elsewhere(string done)
    {
        await Enter();
        Draw(house[..2]);
        var drawn = Screen.Paper.GetMinMaxDrawingPosition()!.Value;
        // A second session of the same player brings the popup in this one. It is closed again as
        // soon as the popup has come, before anything is done in his name.
        using (await SocialJourney.Open(me, server)) Wait("MultiDevicePlayPopup");
        await me.Act(done);
        if (done.Contains("win")) ChangeElsewhere("current_level", Level.ID + 1);
        Press("MultiDevicePlayPopup", "Button");
        // After a win elsewhere the riddle is no longer his to solve, so the game only informs
        // him. In the other case the riddle still stands and the drawing must be kept.
        if (done.Contains("win"))
        {
            Press("GenericInfoPopup", "Okay");
            return;
        }
        game.ReachHome();
        game.Host.CloseWindow();
        // An unfinished drawing turns closing the window into a question, so the engine must not
        // be quitting yet.
        Assert.False(Engine.IsQuitting);
        Press("ExitGamePopup", "Stay");
        game.Do(SoloFeatureUIState.Open);
        StartDrawing();
        // The width of the strokes serves as their fingerprint, with a tolerance of 2.
        Assert.Equal(drawn.Size.X, Screen.Paper.GetMinMaxDrawingPosition()!.Value.Size.X, 2f);
        Win();
    }

    /// <summary>
    /// Two kinds of payment times five kinds of trouble make ten cases.
    /// </summary>
    public static TheoryData<bool, Trouble> Cuts =>
    [
        .. from isHelp in new[] { true, false }
           from trouble in new[]
           {
               Trouble.Lost, Trouble.AnswerLost, Trouble.KilledBefore, Trouble.KilledAfter, Trouble.Away,
           }
           select (isHelp, trouble),
    ];

    [Theory, MemberData(nameof(Cuts))]
    public async Task A_help_and_a_riddle_are_paid_once_and_always_handed_over(bool isHelp, Trouble trouble)
    {
        // Whoever has paid it cannot pay it again.
        await Enter(guidePrice: 80);
        BackEndWatch.Start(game.Line.Address);
        var (riddle, before) = (Level, Wallet);
        // Counts the solo requests that were struck. It is raised atomically and also tells the
        // test when the trouble has begun.
        var struck = 0;
        game.Line.Choose = asked =>
        {
            var isGone = trouble is Trouble.KilledBefore or Trouble.KilledAfter or Trouble.Away;
            // For a killed or absent game the line stays dead after the first strike. With
            // KilledAfter, the first solo request reaches the back end and loses its answer, and
            // whatever follows is cut.
            if (struck > 0 && isGone) return Fault.Cut;
            // Otherwise four solo requests are struck and the fifth passes, so the game has to
            // keep trying on its own.
            if (!asked.Contains("on_solo") || Interlocked.Increment(ref struck) > 4) return null;
            return trouble is Trouble.AnswerLost or Trouble.KilledAfter ? Fault.AnswerLost : Fault.Cut;
        };
        Ask();
        Assert.True(game.Host.WaitUntil(() => struck > 0));
        if (trouble == Trouble.Away) game.Host.Advance(60);
        if (trouble is Trouble.KilledBefore or Trouble.KilledAfter)
        {
            Scene.Load(Bootstrap.StageName);
            game.Host.Advance(20);
            game.Line.Choose = _ => null;
            // The new start goes by the server's clock, which must not be behind the round.
            await server.Pass(60);
            Restart();
            Assert.Equal(riddle, Level);
            game.Do(SoloFeatureUIState.Open);
            StartDrawing();
            // The player asks a second time after the restart. Whether or not the first request
            // arrived, the total must come to one payment.
            Ask();
        }
        if (trouble == Trouble.Away) game.Line.Choose = _ => null;
        Wait(isHelp ? "HintImage" : "SoloStarRewardPopup");
        var expected = isHelp ? (before.Stars, before.Coins - Rules.HintCoinAsk) : (before.Stars + 1, before.Coins + 2);
        Assert.Equal((expected, expected), (Wallet, await StoredWallet()));
        // A help leaves the riddle in place, while a win moves on to the next.
        Assert.Equal(isHelp, riddle == Level);

        void Ask()
        {
            if (isHelp) Buy("Hint");
            else TraceHint();
        }
    }

    [Fact]
    public async Task A_riddle_that_is_won_at_two_computers_pays_once()
    {
        await Enter();
        var riddle = Level;
        Win();
        var paid = Wallet;
        // The other one has slept since before.
        Engine.Prefs.DeleteAllOf(me.Id);
        // With the saved preferences and the day's count gone, the game no longer knows of the win
        // and claims it again. Only the back end can tell that it was paid.
        SoloEventManager.SoloPlayerData.DailyWordCount = null;
        game.Do(() => _ = Solo.GrantRewards(riddle));
        Wait("SoloStarRewardPopup");
        Assert.Equal(paid, await StoredWallet());
    }

    [Fact]
    public async Task A_win_counts_when_the_server_has_it_and_for_that_day()
    {
        await Enter();
        var riddle = Level;
        game.Line.Choose = request => request.Contains("on_solo") ? Fault.Error : null;
        TraceHint();
        Wait("LoadingIndicatorPopup/Card");
        game.Host.Advance(2);
        Restart();
        // The win never reached the server, so after the restart the same riddle is open and there
        // is no star.
        Assert.Equal((riddle, 0), (Level, Wallet.Stars));

        // Stops one cooldown and 100 seconds short of the new day. The later pass of a cooldown
        // and 200 seconds therefore lands about 100 seconds after it has begun, with the win still
        // unsent.
        await Pass(Solo.NextDayStart - SessionManager.ServerTime - Rules.RoundCooldown - 100);
        game.Do(SoloFeatureUIState.Open);
        StartDrawing();
        TraceHint();
        Wait("LoadingIndicatorPopup/Card");
        await Pass(Rules.RoundCooldown + 200);
        game.Line.Choose = _ => null;
        Press("SoloStarRewardPopup", "Next");
        // Read after the day has changed, so this is the start of the new day. The win must be
        // counted there, under the day the server received it and not the day it was drawn.
        var today = Solo.NextDayStart - Day;
        Assert.Equal(new() { [$"{today}"] = 1 }, SoloEventManager.SoloPlayerData.DailyWordCount);
        Assert.Equal(Wallet, await StoredWallet());
    }

    [Fact]
    public async Task A_win_that_arrives_after_the_game_began_anew_shows_in_the_wallet()
    {
        await Enter();
        var before = Wallet;
        game.Line.Choose = request => request.Contains("on_solo") ? Fault.Held : null;
        TraceHint();
        Wait("LoadingIndicatorPopup/Card");
        game.Do(Bootstrap.Reload);
        game.ReachHome();
        // The held answer arrives only now, when the game has already begun anew, and must still
        // reach the new wallet without another restart.
        game.Line.Release();
        await game.Line.Delivered;
        game.Host.Advance(5);
        Assert.Equal((before.Stars + 1, before.Coins + 2), Wallet);
    }

    [Fact]
    public async Task Nothing_rests_until_a_clock_that_was_set_back_has_caught_up()
    {
        await Enter();
        Buy("Hint");
        Assert.True(game.Host.WaitUntil(() => !Solo.CanUseHint));
        // The bought hint now lies three days in the future. Neither its waiting time nor a rest
        // between rounds may hold the player up until then.
        await server.SetBack(3 * Day);
        me = await me.SignedInAgain();
        Restart();
        Assert.Equal((1, false, true), (Solo.CurrentRoundId, Solo.IsResting, Solo.CanUseHint));
    }

    [Fact]
    public async Task Whoever_began_while_the_clock_was_decades_behind_has_his_first_round()
    {
        await Enter();
        // One day after the start of Unix time, so by the present clock the event would be long
        // over. Initialising must begin it afresh instead.
        SoloEventManager.SoloPlayerData.EventStartTime = Day;
        game.Do(Solo.InitializeSoloEvent);
        Assert.Equal((false, 1), (Solo.IsEventCompleted, Solo.CurrentRoundId));
    }

    [Fact]
    public async Task Whoever_begins_while_the_robot_rests_has_his_first_round_at_once()
    {
        await Enter();
        var progress = SoloEventManager.SoloPlayerData;
        // Half a cooldown before the current day began, a moment inside the pause between two
        // rounds. For a player who starts just then it must count as his first round, not as rest.
        var atRest = progress.EventStartTime = Solo.NextDayStart - Day - Rules.RoundCooldown / 2;
        game.Do(Solo.InitializeSoloEvent);
        Assert.Equal((false, 1, 1),
            (progress.IsInCooldownAt(atRest), progress.RoundAt(atRest)!.RoundId, Solo.CurrentRoundId));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task The_last_prize_brings_the_frame_and_free_play_until_the_event_ends(bool isClosedBefore)
    {
        bool HasFrame() => FrameManager.Instance.IsFrameAlreadyPresent(FrameType.SOLO_MODE, Rules.FrameIcon!, me.Id);

        // The next win brings the 90th star and with it the last prize.
        await Enter(starsBefore: 89);
        Win();
        Press("SoloMilestoneRewardPopup", "Collect");
        Wait("SoloMilestoneRewardPopup/Window/Box/Buttons/ClaimFrame");
        Assert.False(HasFrame());
        // The prize was won but the frame not claimed when the game closed. The restart must hand
        // it over unasked.
        if (isClosedBefore)
        {
            Restart();
            game.Host.Advance(1);
            Assert.True(HasFrame());
            // It cannot be won again.
            await Pass(30 * Day);
            Assert.True(HasFrame());
            return;
        }
        Press("SoloMilestoneRewardPopup", "ClaimFrame");
        Press("SoloEventMotdPopup", "Okay");
        Assert.Contains(Rules.FrameIcon!, (await me.Wallet())["Frames"]!.ToJsonString());

        var coins = Wallet.Coins;
        Press("SoloModeCard", "Go");
        StartDrawing();
        // Moves the event to the beginning of Unix time while the riddle is open, so the next win
        // finds it over. That win still pays its two coins, but the stars stay at 90.
        SoloEventManager.SoloPlayerData.PopulateRounds(1, 1, 0, eventStart: 1);
        Win();
        Press("SoloEventEndedPopup", "Okay");
        Assert.True(Shows("HomeScreen"));
        Assert.Equal((90, coins + 2), Wallet);
        Assert.Equal(Wallet, await StoredWallet());
        Assert.Empty(game.TakeErrors());
    }

    [Theory]
    [InlineData(false, "NextPlayersPopup")]
    [InlineData(true, "WordSelectPopup")]
    public async Task The_mode_opens_with_the_step_that_brings_the_second_level(bool isGuess, string next)
    {
        me = await server.SignUp();
        Restart();
        var player = new PlayingHere(game.Host);
        player.Click("TabBar/Events");
        Assert.Contains(Texts.T("Event_Unlocks_At", "2"), player.Texts("SoloModeCard"));
        player.Click("SoloModeCard");
        Assert.False(Shows("SoloModeFeatureUIScreen"));

        var other = await server.SignUp();
        var turns = new RawGame(me, other);
        // Leaves the player one step short of the second level: he has drawn twice and guessed
        // once, where Enter has him do both twice. The next guess or drawing, whichever the case
        // asks for, completes it.
        await turns.Begin();
        await turns.Draw(me);
        await turns.Guess(other);
        await turns.Draw(other);
        await turns.Guess(me);
        await turns.Draw(me);
        var third = await server.SignUp();
        Assert.True(game.Start(third));
        if (isGuess)
        {
            var invitation = new RawGame(third, me);
            await invitation.Begin();
            await invitation.Draw(third);
            Restart();
            game.Do(() => GameManager.Instance.StartYourTurnGame(invitation.Id, third.Id, "", ""));
            player.WaitForGuess();
            player.Spell(RawGame.Word);
        }
        else
        {
            Restart();
            player.StartGameWith("player_" + third.Id);
            player.ChooseWord();
            player.Draw();
            player.Click("SendButton/SendButton");
            Press("DrawingSentPopup", "Okay");
        }
        Press("LevelUpRewardPopup", "Collect");

        // Whoever waves it away goes on with his turn.
        Wait("SoloEventMotdPopup");
        // Escape waves the announcement away. What follows must be the popup that his turn would
        // have brought anyway.
        game.Host.Advance(0.5);
        game.Host.Press(Key.Escape);
        Wait(next);
        Assert.True(Solo.IsEventActive);
    }

    [Theory]
    [InlineData("nothing", "model not found")]
    [InlineData("damaged", "cannot be loaded")]
    public async Task Without_its_network_the_mode_says_so_and_takes_nothing(string model, string logged)
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-models-").FullName;
        File.WriteAllText(Path.Combine(folder, "damaged.onnx"), "no network");
        File.WriteAllText(Path.Combine(folder, "damaged.txt"), "umbrella");
        // One case names a model that does not exist, the other a file that is there but holds no
        // network. The level is swapped before the mode opens, so the loading itself runs into the
        // trouble.
        await Enter(() =>
            SoloGameManager.Instance.allLevelData = [Level with { AIModelFileName = Path.Combine(folder, model) }]);
        Press("GenericInfoPopup", "Okay");
        Assert.True(Shows("SoloModeFeatureUIScreen"));
        Assert.Equal(Wallet, await StoredWallet());
        Assert.Contains(game.TakeErrors(), error => error.Contains(logged));
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public async Task A_recogniser_that_fails_in_a_level_says_so_and_sees_the_next_drawing()
    {
        await Enter();
        var before = Wallet;
        // Replaces the recogniser in the middle of a level, so it fails at the next drawing and
        // not on entering.
        _ = AIManager.Instance.SetUpDrawingPredictor("nothing.onnx", []);
        Draw(house);
        Press("GenericInfoPopup", "Okay");
        Assert.Contains(game.TakeErrors(), error => error.Contains("The recogniser has failed"));
        Assert.Equal(before, await StoredWallet());

        _ = AIManager.Instance.SetUpDrawingPredictor(Level.AIModelFileName + ".onnx", []);
        // The house is still on the paper and would be judged together with the traced hint.
        game.Click("SoloDrawingScreen/Clear");
        Win();
        Assert.Equal(1, Wallet.Stars);
    }

    /// <summary>
    /// A player who has just reached the second level goes from the announcement to the first riddle.
    /// </summary>
    async Task Enter(Action? prepare = null, int starsBefore = 0, int guidePrice = 10)
    {
        // Comes before signing up, so the player's whole history lies on the new day.
        await PassToNextMorning();
        me = await server.SignUp();
        var other = await server.SignUp();
        var turns = new RawGame(me, other);
        await turns.Begin();
        // Two full rounds of drawing and guessing are enough for the second level.
        for (var turn = 0; turn < 2; turn++)
        {
            await turns.Draw(me);
            await turns.Guess(other);
            await turns.Draw(other);
            await turns.Guess(me);
        }
        // Stars granted beforehand must not use up the day: with 89 of them the cap becomes 95,
        // which leaves six words to play.
        server.Edit(("upper_cap", starsBefore + WordsADay), ("drawing_guide_coin_ask", guidePrice));
        server.SwitchOn("new_px_vqm_help_options");
        // Sent straight to the back end before the game starts, so the game finds these stars when
        // it loads.
        for (var stars = 0; stars < starsBefore; stars++) await me.Act("on_solo_normalmode_win");
        Restart();
        Press("SoloEventMotdPopup", "Okay");
        while (FTUEManager.Instance.IsFTUEActive("solo_mode_intro"))
        {
            game.Host.Advance(1.2);
            game.Host.Click(540, 60);
        }
        // Runs when the game is up but no riddle has been loaded, the last moment at which level
        // data can still be changed.
        prepare?.Invoke();
        Press("SoloModeCard", "Go");
        StartDrawing();
    }

    /// <summary>Early in the player's day, none ends by chance.</summary>
    async Task PassToNextMorning()
    {
        var now = await server.Now();
        var sinceMidnight = (now + (long)DateTimeOffset.Now.Offset.TotalSeconds) % Day;
        // At 14:00 local time 50400 seconds have passed since midnight, so the clock moves 86400 -
        // 50400 + 18000 = 54000 seconds, or 15 hours, to 05:00 the next morning.
        await server.Pass((int)(Day - sinceMidnight + 5 * 3600));
    }

    void Restart()
    {
        Assert.True(game.Start(me));
        // Marks these tutorials as done, so they do not stand in the way of reaching the home
        // screen.
        foreach (var tutorial in new[] { "intro_ftue", "homescreen" }) FTUEManager.Instance.SetFTUECompleted(tutorial);
        game.ReachHome();
    }

    void ChangeElsewhere(string progress, object value)
    {
        // Edits the stored events directly and saves them whole, past the game's own copy, which
        // stays as it was. The player must already have solo progress stored, or the lookup below
        // fails.
        var events = game.Play(() => Pictaro.Records.BlobManager.LoadEventListBlob(new(me.Id), create: false));
        var solo = (Dictionary<string, object?>)events.Data.eventsBlobSave[nameof(EventType.SOLO_MODE)]!;
        ((Dictionary<string, object?>)solo["soloPlayerData"]!)[progress] = value;
        game.Play(() => Pictaro.Records.BlobManager.SaveEventsBlob(events));
    }

    /// <summary>As when the computer wakes up.</summary>
    void ComeBack()
    {
        var line = Pictaro.App.Game.Cvk.Palvin;
        game.Do(line.ForceReconnect);
        // The break has to be seen first. The old connection still counts as authenticated, so the
        // next wait alone could end before anything had happened.
        Assert.True(game.Host.WaitUntil(() => !line.IsConnected));
        Assert.True(game.Host.WaitUntil(() => line.IsAuthenticated));
        game.Host.Advance(3);
    }

    void StartDrawing()
    {
        Press("SoloModeFeatureUIScreen", "Start");
        Wait("SoloDrawingScreen");
        game.Host.Advance(0.5);
    }

    void Buy(string help)
    {
        // The help is the name of the button, "Hint" or "Reveal". The result is not awaited, since
        // some tests expect a failure here; callers wait for what should appear.
        Press("SoloDrawingScreen", "Hint");
        Press("SoloHintPopup", help);
    }

    void Win()
    {
        // Solves whatever riddle is open and moves on, so Level is a different one afterwards.
        // Read it before calling if the old one matters.
        TraceHint();
        Wait("SoloStarRewardPopup");
        game.Host.Advance(0.5);
        Press("SoloStarRewardPopup", "Next");
    }

    void TraceHint()
    {
        // An open popup would catch the drags, so the paper must be clear first.
        Assert.True(game.Host.WaitUntil(() => !PopupManager.Instance.IsAnyPopUpActive()));
        game.Host.Advance(0.5);
        Draw(HintLines.Read(Assets.Text("sprites/" + Level.HintImageFileName)!));
    }

    /// <summary>In the square of the hint, which measures 100.</summary>
    void Draw(Vector2[][] strokes)
    {
        // Place (50, 50) falls on the centre of the paper and (100, 50) half a HintSide to its
        // right, so the strokes fit whatever size the hint has on the screen.
        var (x, y) = HeadlessHost.Centre(Screen.Paper.Object);
        foreach (var stroke in strokes)
            game.Host.Drag(0.5, [.. stroke.Select(place =>
                new Vector2(x, y) + (place - new Vector2(50)) * SoloPaper.HintSide / 100)]);
    }

    /// <summary>
    /// The message is built even when the wait succeeds, possibly on a screen where no level is
    /// open, hence the null check on Level.
    /// </summary>
    void Wait(string path) =>
        Assert.True(game.Host.WaitUntil(() => Shows(path), 60), $"{path} did not come at \"{Level?.Answer}\".");

    /// <summary>
    /// The half seconds let the view settle before the click and react after it. The button is
    /// looked up only then, inside the view that was awaited.
    /// </summary>
    void Press(string view, string button)
    {
        Wait(view);
        game.Host.Advance(0.5);
        game.Host.Click(Scene.Current.Find(view)!.Find(button)!);
        game.Host.Advance(0.5);
    }

    /// <summary>Moves the server's clock on, and waits until the game has heard of it.</summary>
    async Task Pass(long seconds)
    {
        await server.Pass((int)seconds);
        game.Host.Advance(4.5);
    }

    /// <summary>
    /// Asks the back end and not the game, so it shows what was really booked.
    /// </summary>
    async Task<(long Stars, long Coins)> StoredWallet()
    {
        JsonNode stored = await me.Wallet();
        return (stored["SoloStars"]!.GetValue<long>(), stored["Coins"]!.GetValue<long>());
    }
}
