/*
 * Plays the game over days and weeks, alone against bots or as two friends in turn, and checks
 * that games, streaks, levels and quests are still there at each visit. A test chooses a weekday
 * with BeginOn, signs players up, and then alternates Visit, which starts the game and clears its
 * popups, with turns and with Pass, which closes the game and moves the clocks. PlayTurn is the
 * centre: it waits for whatever the game shows next and answers it until the turn is over. WinFlag
 * repeats such turns until a quest milestone is reached. The words guessed in bot games are
 * gathered over the whole test.
 */
using Backend.Tests;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The second week is as good as the first evening.</summary>
public sealed class FortnightJourney : IAsyncLifetime
{
    /// <summary>
    /// In seconds, as both the server's clock and the game's are moved by it.
    /// </summary>
    const int Day = 86400;
    const string Notice = "Notice/Toast";

    /// <summary>What lies over the game and only tells something, with the button that leads on.</summary>
    static readonly Dictionary<string, string> news = new()
    {
        ["LevelUpRewardPopup"] = "Collect",
        ["DrawingSentPopup"] = "Okay",
        ["QuestMilestoneCompletionPopup"] = "Collect",
        ["QuestNewMilestoneUnlockPopup"] = "Okay",
        ["QuestEventEndPopup"] = "Okay",
        ["QuestEventMotdPopup"] = "Go",
        ["SoloEventMotdPopup"] = "Okay",
    };

    /// <summary>One for each test: nobody is to be found who is not part of it.</summary>
    readonly RunningServer server = new();
    /// <summary>
    /// Words guessed in bot games. It is kept across visits, so a drawing that comes again a week
    /// later fails the test too.
    /// </summary>
    readonly HashSet<string> seen = [];
    GameWithoutWindow game = null!;

    /// <summary>
    /// Made on first use, since the game exists only after InitializeAsync.
    /// </summary>
    PlayingHere Play => field ??= new(game.Host);

    static QuestEventManager Quest => QuestEventManager.Instance;

    public async ValueTask InitializeAsync()
    {
        // The server has to run before a game is made for it; DisposeAsync takes them down the
        // other way round.
        await server.InitializeAsync();
        game = new(server);
    }

    public ValueTask DisposeAsync()
    {
        game.Dispose();
        return server.DisposeAsync();
    }

    [Fact]
    public async Task A_lone_player_finds_his_games_somebody_new_a_flag_and_new_drawings_at_every_visit()
    {
        // Whoever begins on a Thursday meets the quests of three weeks.
        await BeginOn(weekday: 3);
        var me = await Somebody();
        var levels = new Dictionary<long, long>();
        var streaks = new Dictionary<string, int>();
        var today = 1;
        // The gaps grow from none to six days. The first Pass is for 0 days, which moves no clock
        // but closes the window.
        foreach (var day in new[] { 1, 2, 3, 5, 8, 9, 15 })
        {
            await Pass(day - today);
            today = day;
            await Visit(me);
            // Every streak has waited for him.
            foreach (var (gameId, streak) in streaks)
                Assert.InRange(GameManager.Instance.GetGameFromCache(gameId)?.Data.CurrentStreak ?? 0, streak, streak + 1);
            foreach (var bot in GameManager.Instance.GetBotGames().Select(round => round.OpponentId))
            {
                var level = PlayerProfileManager.Instance.GetLevel(bot);
                // A bot met for the first time is compared with 0, so any level will do.
                Assert.True(level >= levels.GetValueOrDefault(bot), $"{bot} has lost a level.");
                levels[bot] = level;
            }
            WinFlag();
            streaks = GameManager.Instance.GetBotGames().Where(round => round.Data.CurrentStreak > 1)
                .ToDictionary(round => round.GameId, round => round.Data.CurrentStreak);
        }
        Assert.True(seen.Count >= 10);
    }

    [Fact]
    public async Task Two_friends_find_each_other_on_top_for_six_days()
    {
        await BeginOn(weekday: 4);
        var (ann, ben) = (await Somebody(), await Somebody());
        await Visit(ben);
        for (var day = 1; day <= 6; day++)
        {
            await Visit(ann);
            // Each guess adds one to the streak, and both guess once a day. Ann's card says 1, 3,
            // 5 from day 2 on, Ben's 1, 2, 4 from day 1 on: on day 3 that is 2 * 3 - 3 = 3 for her
            // and 2 * 3 - 2 = 4 for him.
            if (day == 1) Play.StartGameWith("player_" + ben.Id);
            else OpenFirst(ben, "Watch", streak: 2 * day - 3);
            PlayTurn();
            WinFlag();

            await Visit(ben);
            OpenFirst(ann, day == 1 ? "Guess" : "Watch", streak: Math.Max(1, 2 * day - 2));
            PlayTurn();
            await Pass(1);
        }
    }

    /// <summary>
    /// Days are counted from the start of the week with 0, so 3 is a Thursday. The quests are set
    /// to start by themselves before the week begins.
    /// </summary>
    async Task BeginOn(int weekday)
    {
        server.Edit(RunningServer.Quest, ("dx_autostart_onoff", true), ("turns_autostart_onoff", true));
        await server.PassToNextWeek();
        await Pass(weekday);
    }

    /// <summary>With an evening behind him.</summary>
    async Task<Player> Somebody()
    {
        var player = await server.SignUp();
        await QuestJourney.ReachQuestLevel(server, player);
        return player;
    }

    /// <summary>With the window closed.</summary>
    async Task Pass(int days)
    {
        // The empty stage is loaded first so that no screen lives through the days. Server and
        // game are moved by the same time; otherwise they would disagree about what is due.
        Scene.Load(Bootstrap.StageName);
        game.Host.Step();
        await server.Pass(days * Day);
        game.Host.Step(days * Day);
    }

    /// <summary>Starts the game, and looks at what it has to tell.</summary>
    async Task Visit(Player player)
    {
        Assert.True(game.Start(await player.SignedInAgain()));
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();
        var notices = new HashSet<string>();
        // Looks for at least 40 rounds of half a second, and longer while no quest runs, up to 600
        // rounds. Different notices are collected as a set, so one that stays in sight for several
        // rounds counts once.
        for (var moment = 0; moment < 40 || !Quest.IsRunning; moment++)
        {
            Assert.True(moment < 600, "There is no quest.");
            Play.Do("wait 0.5");
            if (Shows(Notice)) notices.Add(string.Join(' ', Play.Texts(Notice)));
            PassOverNews();
        }
        Assert.True(notices.Count <= 1, string.Join('\n', notices));
        Play.Click("TabBar/Home");
    }

    /// <summary>In new games and in those that they become.</summary>
    void WinFlag()
    {
        var flags = Quest.CompletedMilestones;
        PlaySomeoneNew();
        // Twelve turns are the limit. A new game is started when the milestone still asks for one,
        // because going on with a bot would not fulfil that task.
        for (var turn = 0; ; turn++)
        {
            Assert.True(turn < 12, "No flag was won.");
            PlayTurn();
            if (Quest.CompletedMilestones > flags) return;
            if (Wants(TaskType.START_NEW_GAME)) PlaySomeoneNew();
            else GoOnWithBot();
        }
    }

    /// <summary>
    /// Without a milestone the comparison with true makes this false.
    /// </summary>
    static bool Wants(TaskType type) =>
        Quest.milestone?.milestoneTasks.Exists(entry => entry.Task.TaskType == type && !entry.IsComplete) == true;

    void PlaySomeoneNew()
    {
        var before = GameManager.Instance.GameCache.Keys.ToHashSet();
        Play.Click("StartGameButton");
        Play.Click("QuickGameButton");
        // A new game opens either with words to choose from or with a drawing to guess, and
        // PlayTurn can go on from both.
        Play.WaitForAny("WordSelectPopup", "BombButton");
        Assert.Single(GameManager.Instance.GameCache.Keys.Except(before));
    }

    void GoOnWithBot()
    {
        var round = GameManager.Instance.GetBotGames().First();
        // Gives the bot time to answer before its card is looked for.
        game.Host.Step(20);
        var card = "TurnsList/Card_" + BotManager.Instance.GetBotData(round.OpponentId)!.BotMetaData.Name;
        Play.WaitUntil(() => Play.Says(card, "Watch"), "the bot's answer");
        Play.Click(card + "/Face/Button");
    }

    /// <summary>The card tells the streak as it was before the guess that is to be watched.</summary>
    void OpenFirst(Player friend, string step, int streak)
    {
        // Players without a name are shown by the last four digits of their id: 1234567 becomes
        // "Player 4567", and 42 becomes "Player 0042".
        var card = $"Card_Player {friend.Id % 10_000:0000}";
        Play.WaitUntil(() => Play.Says("TurnsList/" + card, step), step);
        Assert.Equal(card, Scene.Current.Find("TurnsList")!.Children.First(child => child.Name.StartsWith("Card_")).Name);
        Assert.Contains(streak.ToString(), Play.Texts("TurnsList/" + card));
        Play.Click($"TurnsList/{card}/Face/Button");
    }

    /// <summary>Watches, guesses and draws, whatever is due, and comes home.</summary>
    void PlayTurn()
    {
        // Goes round until NextPlayersPopup, the one case that returns. News may lie over any
        // step, so its popups are waited for along with the steps.
        while (true)
            switch (Play.WaitForAny(
                [.. news.Keys, "NextPlayersPopup", "WordSelectPopup", "WatchFast", "BombButton"]))
            {
                case "NextPlayersPopup":
                    Play.GoHome();
                    return;
                case "WordSelectPopup":
                    // The second word is taken when the milestone wants a medium drawing,
                    // otherwise the first.
                    Play.ChooseWord(Wants(TaskType.SEND_MEDIUM_DRAWING) ? 1 : 0);
                    Play.Draw();
                    Play.Click("SendButton/SendButton");
                    break;
                case "WatchFast":
                    Play.Click("WatchFast");
                    // Without this the next round would find the same button again.
                    Play.Do("gone WatchFast");
                    break;
                case "BombButton":
                    Guess();
                    break;
                default:
                    PassOverNews();
                    break;
            }
    }

    void Guess()
    {
        Play.WaitForGuess();
        var word = Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!.TileRackHandler.TileRackModel.Word;
        // Only bot games count here; between friends a word may come twice.
        if (GameManager.Instance.GetGameFromCache(GameStateManager.Instance.CurrentGameId)?.Data.GameType == GameType.BOT)
            Assert.True(seen.Add(word), word + " comes again.");
        Play.Spell(word);
        // Waits for what follows the guess, so that PlayTurn does not take the same guess for a
        // new one.
        Play.WaitForAny([.. news.Keys, "WordSelectPopup"]);
    }

    void PassOverNews()
    {
        if (news.Keys.FirstOrDefault(Shows) is not { } popup) return;
        Play.Do("wait 0.5");
        // The button is looked up inside its popup, because several popups have one of the same
        // name.
        game.Host.Click(Scene.Current.Find(popup)!.Find(news[popup])!);
        Play.Do("wait 0.5");
    }
}
