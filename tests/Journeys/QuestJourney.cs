/*
 * Drives the game by clicks and keys, without a window, against a running server, and checks the
 * weekly quest through skips, lost answers, prizes and the change of week. Most tests begin with
 * Enter, which prepares server, player and game and ends on the quest screen. The server's clock
 * (server.Pass) and the game's own (game.Host) move separately. After a jump of the server's clock
 * the player is signed in again, and a Restart that follows starts the game with the new value of
 * me. Faults are put in through game.Line.Choose and stay until it is set again.
 */
using Backend.Tests;
using Pictaro.Economy;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>A week's quest, played by clicks with a bot, against the real back end.</summary>
public sealed class QuestJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    const string Prize = "QuestMilestoneCompletionPopup", NextTasks = "QuestNewMilestoneUnlockPopup";
    const string Motd = "QuestEventMotdPopup", End = "QuestEventEndPopup", Skip = "Action/SkipCoins";

    readonly GameWithoutWindow game = new(server);
    /// <summary>
    /// Null until Enter or the test itself signs somebody up. Restart and SameCoins depend on it.
    /// </summary>
    Player me = null!;

    /// <summary>
    /// Reads Instance at each use, so after a Restart the tests look at the manager that is current
    /// then.
    /// </summary>
    static QuestEventManager Quest => QuestEventManager.Instance;
    /// <summary>
    /// There has to be a running milestone; without one the first member used on it throws.
    /// </summary>
    static Milestone Current => Quest.milestone!;
    /// <summary>
    /// The whole saved state of the quest as one text, so a single comparison shows whether a
    /// restart or a failed request changed any part of it.
    /// </summary>
    static string Stored => Utils.ConvertToJsonString(Quest.GetBlobSave());

    /// <summary>
    /// Made at first use and then kept, since a field initialiser could not refer to game.
    /// </summary>
    PlayingHere Play => field ??= new(game.Host);

    public void Dispose() => game.Dispose();

    [Fact]
    public async Task From_the_first_flag_to_the_next_week()
    {
        await Enter();
        // ToArray takes a copy, so that a later change of the list cannot reach the tasks it is
        // compared with.
        var (coins, first) = (PlayerManager.Instance.Coins, Current.milestoneTasks.ToArray());
        Play.Do("wait " + Skip);
        Play.Do("wait 1");
        // The place is looked up once, so that the nine clicks hit the same spot even if the view
        // there is rebuilt in between.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find(Skip)!);
        // Whoever clicks on at once has not read what he would pay for now.
        for (var click = 0; click < 9; click++)
        {
            // The first click is followed by 0.8 seconds and the others by 0.15, so the last one
            // falls 1.85 seconds after the first. The two checks below allow for one swap and one
            // payment of 10.
            game.Host.Click(x, y);
            game.Host.Advance(click == 0 ? 0.8 : 0.15);
        }
        Play.Do("wait 1");
        Assert.Single(Current.milestoneTasks.Except(first));
        Assert.Equal(coins - 10, await SameCoins());

        Play.Click("TabBar/Home");
        PlayUntilPrize();
        Assert.Contains("Flag 1 is yours!", Play.Texts(Prize));
        Assert.Contains("+10", Play.Texts(Prize));
        Press(Prize, "Collect");
        Press(NextTasks, "Okay");
        // Collecting moves the quest on to its second milestone, which starts empty and is
        // announced by a notification.
        Assert.Equal(
            (2, 0, true), (Current.Number, Current.GetMilestoneProgress, EventManager.HasPendingNotifications));

        // Taken before the restart, so that what comes back from the server can be compared as a
        // whole, coins included.
        var before = (Stored, await SameCoins());
        Restart();
        Assert.Equal(before, (Stored, await SameCoins()));
        Assert.False(Shows(Motd));
        Play.Click("TabBar/Events");
        Assert.Contains("1/10", Play.Texts("QuestCard"));
        Press("QuestCard", "Go");
        Assert.False(EventManager.HasPendingNotifications);
        Play.Do("key Escape");
        Assert.True(Shows("QuestCard"));

        // One week ends under the player's eyes, the next while the game is closed.
        foreach (var (isClosed, won) in new[] { (false, "1/10"), (true, "0/10") })
        {
            // Has to be read before time passes, because startTime belongs to the next week once
            // that has begun.
            var ended = Quest.startTime;
            // The closed game comes back 600 seconds after the end. The open one is started 600
            // seconds before it and then sees 1200 pass on its own screen, so both stand 600
            // seconds into the next week.
            await server.Pass((int)Quest.TimeLeftForEvent + (isClosed ? 600 : -600));
            me = await me.SignedInAgain();
            Restart();
            if (!isClosed)
            {
                // Puts the player on the quest screen before the clock passes the end, so that the
                // week runs out while he looks at it.
                game.Do(() => GameStateManager.DirectTransitionEventType(EventType.QUEST_EVENT));
                Play.Do("wait QuestEventScreen");
                await server.Pass(1200);
            }
            WaitMinutesFor(End);
            // The first week ends with the one flag won above, the second with none.
            Assert.Contains(won, Play.Texts(End));
            Press(End, "Okay");
            Play.WaitUntil(() => EventManager.HasPendingNotifications, "the next week");
            // 604800 is seven days in seconds (7 * 24 * 3600). The new week starts exactly that
            // long after the old one, however late the game noticed it.
            Assert.Equal((ended + 604800, 1, 0), (Quest.startTime, Current.Number, Current.GetMilestoneProgress));
            // Nothing is explained twice.
            Play.Do("wait 2");
            Assert.False(PopupManager.Instance.IsAnyPopUpActive());
            Play.Click("TabBar/Events");
            Assert.Contains("0/10", Play.Texts("QuestCard"));
            // Whoever asks is told.
            Press("QuestCard", "Go");
            Press("QuestEventScreen", "Info");
            Press(Motd, "Go");
        }
        var closedWeeks = $"SELECT count(*) FROM steps WHERE player = {me.Id} AND last = 'closed'";
        // The loop let two weeks end, and the server has to hold one closed step for each, with
        // none missing and none doubled.
        Assert.Equal(2L, RunningServer.Sql(server.DataFile, closedWeeks));
    }

    [Fact]
    public async Task Events_open_at_the_level_that_the_experiments_name()
    {
        await Enter();
        // Kept to show further down that a quest which is locked for a while and unlocked again
        // goes on as it was.
        var begun = Stored;
        server.Edit(RunningServer.Quest, ("unlockLevel", 6));
        Restart();
        Play.Click("TabBar/Events");
        foreach (var card in new[] { "QuestCard", "SoloModeCard" })
            Assert.Contains(Texts.T("Event_Unlocks_At", "6"), Play.Texts(card));
        server.Edit(RunningServer.Quest);
        Restart();
        Assert.Equal(begun, Stored);

        server.Edit(RunningServer.Quest, ("unlockLevel", 1));
        // With the unlock level at 1 a new player needs no turns beforehand, so ReachQuestLevel is
        // left out here.
        me = await server.SignUp();
        Restart();
        OpenNewQuest(game);
        var coins = PlayerManager.Instance.Coins;
        Play.Click(Skip);
        Play.Do("wait 3");
        Assert.Equal(coins - 10, await SameCoins());

        // What is asked for has changed meanwhile: the player is told once.
        server.Edit(RunningServer.Quest, ("unlockLevel", 1), ("bucket1_skip_cost_multiplier", 2));
        // The button was drawn with the price of 10, while the server now asks for 20. The click
        // must pay nothing and bring up the question instead; after that the button itself says
        // 20.
        Play.Click(Skip);
        Play.Do("wait PriceChangedPopup");
        Press("PriceChangedPopup", "Leave");
        Assert.Equal(["Swap", "20"], Play.Texts(Skip));
        Play.Click(Skip);
        Play.Do("wait 3");
        Play.Click(Skip);
        // A hand that goes on pressing pays for no other task until it could be read.
        Play.Do("wait 0.5");
        Play.Click(Skip);
        Play.Do("wait 0.5");
        // 10 for the first skip and twice 20 since make 50. The click half a second after the
        // third skip has added nothing.
        Assert.Equal(coins - 50, await SameCoins());
        Play.Do("wait 0.5");
        Play.Click(Skip);
        Play.Do("wait 1");
        // A full second after the last skip the button works again, and another 20 brings the sum
        // to 70.
        Assert.Equal(coins - 70, await SameCoins());
    }

    [Fact]
    public async Task Nobody_asks_every_minute_for_a_quest_that_is_off()
    {
        server.Edit();
        me = await server.SignUp();
        // The player has the level for a quest, so a low level cannot be the reason why nothing is
        // asked for.
        await ReachQuestLevel(server, me);
        Restart();
        server.SwitchAllOff();
        PassMinute(game);
        game.Do(() => PopupManager.Instance.CloseAll());
        // Makes sure that nothing lies open on the screen that could be what keeps the game from
        // asking.
        Assert.False(PopupManager.Instance.IsAnyPopUpActive() || FTUEManager.Instance.IsFTUEActive());
        var asked = 0;
        // Choose serves as a counter here: it sees the requests, and null lets them through
        // without a fault.
        game.Line.Choose = request =>
        {
            if (request.Contains("assignments")) asked++;
            return null;
        };
        for (var minute = 0; minute < 3; minute++) PassMinute(game);
        Assert.Equal(0, asked);
    }

    [Fact]
    public async Task A_skip_is_not_paid_by_coins_that_another_copy_has_spent()
    {
        await Enter();
        game.Line.Choose = request => request.Contains("on_quest_task_skip") ? Fault.Error : null;
        Play.Click(Skip);
        Press("GenericInfoPopup", "Okay");
        game.Line.Choose = _ => null;
        // Sent straight to the server, past the running game, as a second copy of it would do.
        await me.Act("on_purchase/bombs", "bombs_3", "0");
        // The game still has the old number of coins. Without this reload SameCoins would fail on
        // the difference.
        game.Play(PlayerManager.Instance.LoadSecurePlayerBlob);
        var coins = await SameCoins();
        Play.Click("TabBar/Home");
        Play.Click("TabBar/Events");
        Press("QuestCard", "Go");
        // After the failed skip and the coins spent elsewhere the game offers the skip for 0,
        // though the server has not been paid for one. The next click therefore has to lead to the
        // question and back to 10.
        Assert.Equal(["Swap", "0"], Play.Texts(Skip));
        // Whoever has read that it costs nothing is asked first.
        Play.Click(Skip);
        Press("PriceChangedPopup", "Leave");
        Assert.Equal(["Swap", "10"], Play.Texts(Skip));
        Assert.Equal(coins, await SameCoins());

        // Whoever has gone on with his tasks there finds them here as they are now.
        var stored = game.Play(() => BlobManager.LoadEventListBlob(new(me.Id), create: false));
        stored.Data.eventsStats["newer"] = true;
        game.Play(() => BlobManager.SaveEventsBlob(stored));
        Play.Click(Skip);
        // The outdated version makes the game load anew instead of swapping the task. What the
        // other copy has written is kept, and no coins are taken.
        Play.Do("wait LoadingScreen");
        Play.Do("wait HomeScreen 60");
        Assert.True(PlayerManager.Instance.EventsBlob.Data.eventsStats.ContainsKey("newer"));
        Assert.Equal(coins, await SameCoins());
    }

    [Fact]
    public async Task What_fails_or_stays_unanswered_is_paid_once_or_not_at_all()
    {
        await Enter();
        var coins = PlayerManager.Instance.Coins;
        var tasks = Stored;
        game.Line.Choose = request => request.Contains("on_quest_task_skip") ? Fault.Error : null;
        Play.Click(Skip);
        Press("GenericInfoPopup", "Okay");
        Assert.Equal((tasks, coins), (Stored, await SameCoins()));
        // A skip that was paid just before the game was closed is not paid again.
        game.Line.Choose = request => request.Contains("on_quest_task_skip") ? Fault.AnswerLost : null;
        Play.Click(Skip);
        Play.Do("wait 1");
        Restart();
        // The server took the 10 coins, but the game closed without an answer, so the old tasks
        // are still the stored ones.
        Assert.Equal((tasks, coins - 10), (Stored, await SameCoins()));
        game.Line.Choose = _ => null;
        Play.Click("TabBar/Events");
        Press("QuestCard", "Go");
        Assert.Equal(["Swap", "0"], Play.Texts(Skip));
        var first = Current.milestoneTasks.ToArray();
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find(Skip)!);
        // Two clicks with no time between them must use up the one paid skip and not start a
        // second.
        game.Host.Click(x, y);
        game.Host.Click(x, y);
        Play.Do("wait 1");
        Assert.Single(Current.milestoneTasks.Except(first));
        // Only the variable is lowered here. From 100 coins the lost answer had already left 90,
        // and this free swap leaves them at 90.
        Assert.Equal(coins -= 10, await SameCoins());

        // The prize is paid, but the game is closed before it hears of that.
        foreach (var entry in Current.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        var isPaid = false;
        game.Line.Choose = request =>
        {
            // Requests pass until the completion is sent. The server carries that one out but its
            // answer is lost, and from then on other requests fail too, so the game cannot learn
            // of the payment in another way.
            if (!request.Contains("on_milestone_completion")) return isPaid ? Fault.Error : null;
            isPaid = true;
            return Fault.AnswerLost;
        };
        Assert.False(game.Play(EventManager.CheckForAllEventMilestoneProgress));
        Assert.Equal((1, false), (Current.Number, PopupManager.Instance.IsAnyPopUpActive()));
        game.Line.Choose = _ => null;
        Restart();
        Press(Prize, "Collect");
        Press(NextTasks, "Okay");
        // The restart finds the prize already paid and still shows it. The 10 coins are there
        // once, not twice.
        Assert.Equal((2, coins + 10), (Current.Number, await SameCoins()));

        // Whoever is looking at his tasks when they are paid gets the next ones to see.
        RunningServer.Sql(server.DataFile, "UPDATE steps SET number = 100 WHERE game GLOB 'quest * turns*'");
        Play.Click("TabBar/Events");
        Press("QuestCard", "Go");
        foreach (var entry in Current.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        game.Do(() => EventManager.CheckForAllEventMilestoneProgress());
        Press(Prize, "Collect");
        Press(NextTasks, "Okay");
        Assert.Contains(Texts.T("QuestIndicator_Title", 3), Play.Texts("CurrentMilestone"));

        // An experiment that is off for a while neither ends the quest nor begins it anew.
        var running = Stored;
        server.EditVariant("new_px_quest_event_on_off", "holdout");
        Restart();
        Assert.False(Quest.IsEventActive || Quest.ShouldShowEventCard);
        server.Edit(RunningServer.Quest);
        // The variants are loaded into the running game, so the quest has to come back without a
        // restart.
        game.Play(() => OvraManager.Instance.LoadExperimentVariantsAsync());
        game.Do(() => EventManager.CheckForEventInitialization());
        Assert.Equal((true, running, false), (Quest.IsEventActive, Stored, Shows(Motd)));

        // The last flag brings colours and a frame, and is not offered again.
        var last = MilestoneManager.Instance.CreateNewMilestone(new() { milestoneId = "quest_m_9" })!;
        foreach (var entry in last.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        // Only the milestone is replaced, which takes the quest straight to its last flag without
        // playing those in between.
        Quest.MergeFrom(new() { ["milestone"] = last.GetBlobToSave() });
        game.Do(() => EventManager.CheckForAllEventMilestoneProgress());
        Press(Prize, "Collect");
        // No popup with next tasks is pressed away here, because no milestone follows the last
        // one.
        Play.Do("gone " + Prize);
        Restart();
        // The number is not needed; the call is made for its check that server and game agree.
        await SameCoins();
        Assert.True(Quest.IsEventCompleted && EventManager.HasNewColorToastToShow());
        Assert.False(Quest.HasMilestoneProgress || PopupManager.Instance.IsAnyPopUpActive());
        // Nothing new waits in the events tab.
        Assert.False(Quest.HasPendingNotification);
        Assert.Equal("frame-bunting", FrameManager.Instance.GetSelectedFrameIcon(me.Id)?.Icon);
    }

    [Fact]
    public async Task A_flag_that_was_won_but_not_paid_when_the_week_ended_is_paid_before_the_end()
    {
        await Enter();
        foreach (var entry in Current.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        // What cannot be saved at once is saved later, by itself.
        game.Line.Choose = request => request.EndsWith("blob/eventListBlob") ? Fault.Error : null;
        // The first attempt to save has to fail, or the wait below would prove nothing about the
        // later one.
        Assert.False(game.Play(EventManager.SaveEventBlobAndWait));
        game.Line.Choose = _ => null;
        Play.Do("wait 5");
        var coins = await SameCoins();
        await server.PassToNextWeek();
        me = await me.SignedInAgain();
        // As long as the payment fails, the week must not be closed in front of the player, since
        // the flag he has won would be missing from it.
        game.Line.Choose = request => request.Contains("on_milestone_completion") ? Fault.Error : null;
        Restart();
        PassMinute(game);
        Assert.False(Shows(End));

        game.Line.Choose = _ => null;
        WaitMinutesFor(Prize);
        // Nobody is there to read it before the next day.
        await server.Pass(86400);
        // The game's clock is moved by the same day as the server's, in one step, as if the window
        // had stood open all night.
        game.Host.Step(86400);
        me = await me.SignedInAgain();
        Play.Do("wait 20");
        Press(Prize, "Collect");
        Play.Do($"wait {End}");
        Assert.Contains("1/10", Play.Texts(End));
        Press(End, "Okay");
        Play.WaitUntil(() => Shows("TabBar/Events/Default/News"), "the next week");
        // The new week starts at its first milestone, and the flag of the old one was paid with 10
        // coins once.
        Assert.Equal((1, coins + 10), (Current.Number, await SameCoins()));
    }

    [Fact]
    public async Task A_flag_that_was_won_just_before_a_long_holiday_is_paid_after_it()
    {
        await Enter();
        foreach (var entry in Current.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        Assert.True(game.Play(EventManager.SaveEventBlobAndWait));
        var coins = await SameCoins();
        // Four weeks go by without a start of the game, so the flag belongs to a week that is long
        // over and not to the one just before.
        for (var week = 0; week < 4; week++) await server.PassToNextWeek();
        me = await me.SignedInAgain();
        Restart();
        Press(Prize, "Collect");
        Play.WaitUntil(() => Quest.IsRunning, "this week's hunt");
        Assert.Equal((1, coins + 10), (Current.Number, await SameCoins()));
    }

    [Fact]
    public async Task Whoever_takes_his_prize_only_after_its_week_is_not_sent_after_the_next_flag_of_that()
    {
        await Enter();
        foreach (var entry in Current.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        game.Do(() => EventManager.CheckForAllEventMilestoneProgress());
        Play.Do("wait " + Prize);
        await server.PassToNextWeek();
        me = await me.SignedInAgain();
        // Gives the game time to notice the new week while the prize still lies open.
        PassMinute(game);
        Press(Prize, "Collect");
        Play.Do($"wait {End}");
    }

    [Fact]
    public async Task What_is_played_on_Monday_before_going_home_counts_for_the_new_week()
    {
        await Enter();
        Play.Click("TabBar/Home");
        game.Do(() =>
            BotManager.Instance.StartGame(isBotInitiated: false, createGameClones: false, GameSource.QUICKMATCH));
        Play.ChooseWord();
        // The picture is drawn in the old week and sent in the new one. The moment of sending
        // decides where it counts.
        Play.Draw();
        await server.PassToNextWeek();
        me = await me.SignedInAgain();
        Play.Send();
        // The old milestone is still the current one until its end has been read, and the late
        // turn must not be added to it.
        Assert.Equal(0, Current.GetMilestoneProgress);
        // He goes on with others for the whole morning.
        RunningServer.Sql(server.DataFile, "UPDATE steps SET number = 100 WHERE game GLOB 'quest * turns*'");
        GameAction[] turns =
        [
            new(UpperTaskType.DRAW, WordComplexity.EASY, IsSpecialWord: false, Streak: 1),
            new(UpperTaskType.DRAW, WordComplexity.MEDIUM, IsSpecialWord: false, Streak: 1),
            new(UpperTaskType.GUESS, WordComplexity.EASY, IsSpecialWord: false, Streak: 2, IsSolved: true),
        ];
        // 50 rounds of three turns are 150 turns waiting for the new week. Their stored form has
        // to stay within 16384 characters, so they cannot be kept at full length without limit.
        for (var round = 0; round < 50; round++)
            foreach (var turn in turns) game.Do(() => Quest.CountGameAction(turn, me.Id));
        // Where no hunt follows he may go on like that for months.
        Assert.InRange(Stored.Length, 0, 16 * 1024);
        // Left alone at "Who is next?", the window starts again by itself.
        Assert.True(game.Play(EventManager.SaveEventBlobAndWait));
        Restart();
        Press(End, "Okay");
        // The turns that waited are counted once the old week is closed. They complete the first
        // milestone of the new week at once, and nothing is left over for the second.
        Press(Prize, "Collect");
        Press(NextTasks, "Okay");
        Assert.Equal((2, 0), (Current.Number, Current.GetMilestoneProgress));
    }

    [Fact]
    public async Task Whoever_finds_other_news_at_home_is_in_the_next_week_as_soon_as_he_has_read_them()
    {
        await Enter();
        server.SwitchOn("new_px_dynamic_popup");
        await server.PassToNextWeek();
        me = await me.SignedInAgain();
        Restart();
        Play.Do("wait 2");
        Press("DynamicPopup", "Okay");
        // The limit of 2 is far below the 60 that Press allows: the end has to follow the other
        // news directly, not at some later check.
        Play.Do($"wait {End} 2");
    }

    [Fact]
    public async Task Files_without_tasks_take_no_coins_for_a_skip_and_hold_the_quest_up_only_until_they_are_mended()
    {
        await Enter();
        var before = (Stored, await SameCoins());
        // Empties the list of tasks in memory only, so there is nothing to swap to and no next
        // milestone can be made until the game has started again.
        MilestoneManager.Instance.Content.Read("bucketTasks", "{}");
        Play.Click(Skip);
        Press("GenericInfoPopup", "Okay");
        Assert.Equal(before, (Stored, await SameCoins()));

        foreach (var entry in Current.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        game.Do(() => EventManager.CheckForAllEventMilestoneProgress());
        Press(Prize, "Collect");
        // The prize is paid, but the quest stays at its first milestone for want of tasks, and
        // moves to the second after the restart.
        Assert.Equal(1, Current.Number);
        Assert.Contains(game.TakeErrors(), error => error.Contains("The files of the quest lack"));
        Restart();
        Assert.Equal(2, Current.Number);
    }

    /// <summary>
    /// It starts a game where nobody has guessed before, counts as a guess when it is right, and its bombs in any case.
    /// </summary>
    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public async Task A_guess_counts_for_what_it_is(bool isNewAndSolved, int progress)
    {
        await Enter();
        // A goal of 5 is out of reach here, so no milestone is completed and replaced while the
        // progress is being counted.
        BucketTask[] tasks =
        [
            .. from type in new[] { TaskType.START_NEW_GAME, TaskType.GUESS_DRAWING, TaskType.USE_BOMB }
               select new BucketTask { TaskType = type, Goal = 5 },
        ];
        Current.milestoneTasks.Clear();
        Current.milestoneTasks.Add(new(UpperTaskType.NEW_GAME, tasks[0]));
        Current.milestoneTasks.AddRange(tasks[1..].Select(task => new MilestoneTask(UpperTaskType.GUESS, task)));
        var mia = await server.SignUp();
        var round = new RawGame(mia, me);
        await round.Begin();
        await round.Draw(mia);
        if (!isNewAndSolved)
        {
            // Brings the game to a point where the player has guessed in it before, so that his
            // next guess does not start a new game.
            await round.Guess(me);
            await round.Draw(me);
            await round.Guess(mia);
            await round.Draw(mia);
        }
        GameManager.RefreshGames(false);
        Play.WaitUntil(() => GameManager.Instance.GetGameFromCache(round.Id) is { IsPlayerTurn: true }, "the game");
        game.Do(() => GameManager.Instance.StartYourTurnGame(round.Id, mia.Id, "Mia", ""));
        // In a game that is already going, the result of Mia's last guess is shown before the
        // player's own turn.
        if (!isNewAndSolved) Play.Do("wait GuessResultPopup 60");
        Play.WaitForGuess();
        Play.Click("BombButton");
        Play.Do("wait 2");
        Play.Click("Header/Back");
        Play.Click("Buttons/Leave");
        Play.Do("wait HomeScreen");
        // The same turn is opened a second time after the bomb was used. Neither the bomb nor the
        // new game may be counted again.
        game.Do(() => GameManager.Instance.StartYourTurnGame(round.Id, mia.Id, "Mia", ""));
        Play.WaitForGuess();
        if (isNewAndSolved) game.Solve();
        else
        {
            Play.Click("RackActions/GiveUp");
            Play.Click("GiveUpPopup/Window/Box/Buttons/Confirm");
        }
        Play.Do("wait GuessResultPopup 60");
        // In the order of the array: new game, guess, bomb. A first guess that is right gives 1,
        // 1, 1, and a later one that is given up gives 0, 0, 1.
        Assert.Equal([progress, progress, 1], tasks.Select(task => task.TaskProgress));
    }

    /// <summary>
    /// Plays whole rounds by bare requests until the server's wallet shows the level. A round ends
    /// with the player to draw again, which is where the next has to begin. The running game hears
    /// nothing of it, so the callers start it afterwards.
    /// </summary>
    internal static async Task ReachQuestLevel(RunningServer server, Player player)
    {
        var other = await server.SignUp();
        var turns = new RawGame(player, other);
        await turns.Begin();
        while ((int)(await player.Wallet())["Level"]! < QuestEventManager.LEVEL_UNLOCK)
        {
            await turns.Draw(player);
            await turns.Guess(other);
            await turns.Draw(other);
            await turns.Guess(player);
        }
    }

    /// <summary>
    /// Past whatever a player of that level is told, to the tasks of the quest.
    /// </summary>
    internal static void OpenNewQuest(GameWithoutWindow game)
    {
        // Each pass clears a popup and a tutorial out of the way and then gives the game a minute
        // to begin the quest. After six passes the test fails instead of going on for ever.
        for (var minute = 0; !Quest.IsRunning; minute++)
        {
            Assert.True(minute < 6, "There is no quest.");
            game.Do(() => PopupManager.Instance.CloseActivePopup(checkIfAndroidBackClose: false));
            game.Do(FTUEManager.Instance.AbortFTUE);
            PassMinute(game);
        }
        game.Click(Shows(Motd) ? Motd + "/Window/Box/Buttons/Go" : "TabBar/Events");
        game.Click("QuestCard");
        Assert.True(Shows("QuestEventScreen"));
    }

    static void PassMinute(GameWithoutWindow game)
    {
        // 200 steps of 0.3 seconds make 60. Small steps let timers and animations run one after
        // another, and the server's clock is not touched.
        for (var step = 0; step < 200; step++) game.Host.Step(0.3);
    }

    async Task Enter()
    {
        server.Edit(RunningServer.Quest);
        // The player signs up after the jump to a new week, so his sign-in belongs to the new time
        // and nearly a whole week lies ahead. His level has to be reached before the game starts
        // and reads it.
        await server.PassToNextWeek();
        me = await server.SignUp();
        await ReachQuestLevel(server, me);
        Restart();
        OpenNewQuest(game);
    }

    void Restart()
    {
        Assert.True(game.Start(me));
        // Marks the tutorials as done before the home screen is reached, so that none of them
        // covers the buttons the tests click.
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();
    }

    /// <summary>One new game with a bot is enough for any first milestone, if the right words are chosen.</summary>
    void PlayUntilPrize()
    {
        game.Do(
            () =>
            BotManager.Instance.StartGame(isBotInitiated: false, createGameClones: false, GameSource.QUICKMATCH));
        for (var step = 0; step < 40; step++)
            switch (Play.WaitForAny(Prize, "LevelUpRewardPopup", "DrawingSentPopup", "NextPlayersPopup",
                "WordSelectPopup", "BombButton"))
            {
                case Prize:
                    return;
                case "LevelUpRewardPopup":
                    Press("LevelUpRewardPopup", "Collect");
                    break;
                case "DrawingSentPopup":
                    Press("DrawingSentPopup", "Okay");
                    break;
                case "NextPlayersPopup":
                    Play.GoHome();
                    OpenBotsAnswer();
                    break;
                case "WordSelectPopup":
                    var tasks = Current.milestoneTasks.Select(entry => entry.Task.TaskType);
                    // The second word is taken when a task wants a medium drawing, otherwise the
                    // first.
                    Play.ChooseWord(tasks.Contains(TaskType.SEND_MEDIUM_DRAWING) ? 1 : 0);
                    Play.Draw();
                    Play.Click("SendButton/SendButton");
                    break;
                default:
                    Play.WaitForGuess();
                    Play.Spell(GameManager.Instance.GetBotGames().Single().Data.CurrentWord!.ToUpperInvariant());
                    // Waits for what follows the solved word, so that the next step does not find
                    // the bomb button of the same turn again.
                    Play.WaitForAny(Prize, "LevelUpRewardPopup", "WordSelectPopup");
                    break;
            }
        Assert.Fail("The milestone was not completed: " + Stored);
    }

    void OpenBotsAnswer()
    {
        var round = GameManager.Instance.GetBotGames().Single();
        // A last move at time 1 lies so far back that the bot's answer is due at once.
        round.Data.LastMoveTime = 1;
        game.Do(() => BotManager.Instance.UpdateBotGames());
        Play.WaitUntil(() => round.IsPlayerTurn, "the bot");
        game.Do(() => GameManager.Instance.StartYourTurnGame(round.GameId, round.OpponentId, "", ""));
    }

    void WaitMinutesFor(string path)
    {
        // Gives up silently after three minutes. The caller has to check for the view or wait for
        // it.
        for (var minute = 0; minute < 3 && !Shows(path); minute++) PassMinute(game);
    }

    void Press(string view, string button)
    {
        // The button is looked for inside the named view, so one of the same name elsewhere is not
        // hit. The half seconds let the view settle before the click and the click take effect
        // after it.
        Play.Do($"wait {view} 60");
        Play.Do("wait 0.5");
        game.Host.Click(Scene.Current.Find(view)!.Find(button)!);
        Play.Do("wait 0.5");
    }

    /// <summary>As the server has them, and as the game has.</summary>
    async Task<long> SameCoins()
    {
        var coins = (long)(await me.Wallet())["Coins"]!;
        Assert.Equal(coins, PlayerManager.Instance.Coins);
        return coins;
    }
}
