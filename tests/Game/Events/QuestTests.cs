/*
 * Tests the weekly quest: milestones with three tasks at a time, the counting of turns towards
 * them, skipping, and storing. MilestoneManager creates and changes milestones from the shipped
 * content; BucketTaskManager adds game actions to the open tasks. Starting from null,
 * CreateNewMilestone leads from one milestone to the next until it returns null, and many tests
 * walk this whole chain. The last test plays simulated weeks to see that the quest takes a fitting
 * number of turns.
 */
using Pictaro.Events;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Turns;
using static Pictaro.Events.TaskType;
using static Pictaro.Turns.WordComplexity;
using Group = Pictaro.Events.UpperTaskType;

namespace Game.Tests.Events;

public sealed class QuestTests : IDisposable
{
    readonly HeadlessHost host = Stage.Open();
    /// <summary>
    /// Kept as a field because Params builds its values from this dictionary, so a test can change
    /// entries after the manager exists.
    /// </summary>
    readonly Dictionary<string, string> multipliers;
    readonly MilestoneManager milestones;
    readonly BucketTaskManager tasks = new();

    public QuestTests()
    {
        // The shipped file is read with comments skipped, since the JSON parser refuses them by
        // default.
        var options =
            new System.Text.Json.JsonDocumentOptions { CommentHandling = System.Text.Json.JsonCommentHandling.Skip };
        var shipped = System.Text.Json.Nodes.JsonNode.Parse(File.ReadAllText(ShippedExperiments()), null, options)!;
        multipliers = shipped["new_px_quest_task_multiplier"]!["variables"]!.AsObject()
            .ToDictionary(variable => variable.Key, variable => variable.Value!.ToJsonString());
        // Tasks are drawn at random; the fixed seed keeps each test repeatable.
        milestones = new(new Random(7)) { Params = new(_ => new(multipliers)) };
        foreach (var file in QuestEventReferences.Shipped.eventMetaFiles)
            milestones.Content.Read(file.fileId, file.file);
        BotManager.Instance.Initialize();
    }

    public void Dispose() => host.Dispose();

    /// <summary>
    /// The task stands at 2 of 5, and the last number is where the action should leave it. The
    /// plain drawing task accepts any word, the special ones need both the word and the mark. Four
    /// bombs would make 6 and stop at the goal of 5, and -1 changes nothing. A new game is known by
    /// its streak of 1, even if the action is a guess.
    /// </summary>
    [Theory]
    [InlineData(Group.DRAW, SEND_DRAWING, Group.DRAW, EASY, true, 2, 0, 3)]
    [InlineData(Group.DRAW, SEND_DRAWING, Group.GUESS, EASY, false, 2, 0, 2)]
    [InlineData(Group.DRAW, SEND_EASY_DRAWING, Group.DRAW, EASY, true, 2, 0, 2)]
    [InlineData(Group.DRAW, SEND_SPECIAL_EASY_DRAWING, Group.DRAW, EASY, true, 2, 0, 3)]
    [InlineData(Group.DRAW, SEND_SPECIAL_HARD_DRAWING, Group.DRAW, HARD, false, 2, 0, 2)]
    [InlineData(Group.DRAW, SEND_MEDIUM_DRAWING, Group.DRAW, MEDIUM, false, 2, 0, 3)]
    [InlineData(Group.DRAW, SEND_MEDIUM_DRAWING, Group.DRAW, HARD, false, 2, 0, 2)]
    [InlineData(Group.GUESS, GUESS_DRAWING, Group.GUESS, EASY, false, 1, 0, 3)]
    [InlineData(Group.GUESS, GUESS_DRAWING, Group.DRAW, EASY, false, 1, 0, 2)]
    [InlineData(Group.GUESS, USE_BOMB, Group.GUESS, EASY, false, 2, 4, 5)]
    [InlineData(Group.GUESS, USE_BOMB, Group.GUESS, EASY, false, 2, -1, 2)]
    [InlineData(Group.NEW_GAME, START_NEW_GAME, Group.GUESS, EASY, false, 1, 0, 3)]
    [InlineData(Group.NEW_GAME, START_NEW_GAME, Group.DRAW, EASY, false, 2, 0, 2)]
    public void A_task_at_two_of_five_counts_what_it_asks_for(
        Group group, TaskType type, Group kind, WordComplexity word, bool isSpecial, int streak, int bombs,
            int progress)
    {
        var task = new BucketTask { TaskType = type, Goal = 5, TaskProgress = 2 };
        tasks.TriggerEventPostGameAction(
            new() { milestoneTasks = [new(group, task)] }, new(kind, word, isSpecial, streak, bombs, IsSolved: true));
        // A type enters TaskTrackers only when its task reaches the goal, not with each step.
        Assert.Equal((progress, progress == 5), (task.TaskProgress, tasks.TaskTrackers.ContainsKey(type)));
    }

    [Fact]
    public void A_stored_streak_goes_on_and_is_stored_as_it_was_read()
    {
        // The task wants three opponents with a streak of 4. Two have it, at 4 and 5, hence the
        // progress of 2, and the third stands at 3. The start time is larger than an int can hold.
        const string stored = """
            {"id":"quest_m_4","rewardId":"flag_4","skipMultiplier":"1.5","rewardMultiplier":"1","milestoneTasks":[{"STREAK":{"id":"s","goal":"4","taskStartTime":"4000000000","taskDuration":"60","skipCost":"22","taskType":"STREAK_OPPONENTS_3","taskProgress":"2","opponentStreakStatus":"1001,4;1002,5;-3,3;"}}],"taskSkipStatus":"STREAK_OPPONENTS_3,ADS|USE_BOMB,COIN","skippedTypes":["STREAK"]}
            """;
        var milestone = Milestone.ParseBlobData((Dictionary<string, object?>)Json.Deserialize(stored)!);
        // The comparison is by text, so the order of the keys, numbers written as strings and the
        // closing semicolon all have to come back.
        Assert.Equal(stored, Utils.ConvertToJsonString(milestone.GetBlobToSave()));
        // Opponent 1001 goes from 4 to 5 and was counted before, so nothing is completed. Opponent
        // -3 goes from 3 to 4 and is the third.
        foreach (var (opponent, isComplete) in new[] { (1001L, false), (-3L, true) })
        {
            // The streak is raised first, because the progress is then worked out from the stored
            // streaks.
            BucketTaskManager.UpdatePlayersStreak(milestone, opponent);
            tasks.TriggerEventPostGameAction(milestone, new(Group.DRAW, EASY, false, 9));
            Assert.Equal(isComplete, milestone.IsComplete);
        }
    }

    [Fact]
    public void A_skipped_task_leaves_its_place_and_its_film_to_one_of_another_group()
    {
        for (var milestone = milestones.CreateNewMilestone(null); milestone != null; milestone =
            milestones.CreateNewMilestone(milestone))
        {
            // The copy is needed because the skip replaces the entry within the milestone's own
            // list.
            var before = milestone.milestoneTasks.ToArray();
            // The film is noted under the type about to be skipped. The update must pass it on to
            // the newcomer and drop the old entry, or the count of three below would grow.
            milestone.taskSkipStatus[before[1].Task.TaskType] = SkipType.ADS;
            milestones.UpdateExistingMilestone(milestone, before[1]);
            var after = milestone.milestoneTasks;
            Assert.Equal((before[0], before[2], SkipType.ADS), (after[0], after[2], milestone.SkipTypeOf(after[1])));
            // Three groups before and one new one make four, so the newcomer belongs to none of
            // the groups already on show.
            Assert.Equal(4, before.Concat(after).DistinctBy(entry => entry.Group).Count());
            Assert.Equal(3, milestone.taskSkipStatus.Count);
        }
    }

    [Fact]
    public void What_was_skipped_comes_back_only_after_all_else()
    {
        for (var milestone = milestones.CreateNewMilestone(null); milestone != null; milestone =
            milestones.CreateNewMilestone(milestone))
        {
            // All the types that this milestone's bucket can offer, so the length tells how many
            // skips make a full round.
            var kinds = milestones.Content.Buckets[milestones.Content.GetBucketLevelMapping(milestone.Number)]
                .BucketTasksMapping.Values.SelectMany(types => types).ToArray();
            var seen = milestone.milestoneTasks.ConvertAll(entry => entry.Task.TaskType);
            // Three types are on show from the start and each skip of the first place adds one.
            // With 8 kinds this goes on to 16.
            while (seen.Count < 2 * kinds.Length)
            {
                milestones.UpdateExistingMilestone(milestone, milestone.milestoneTasks[0]);
                seen.Add(milestone.milestoneTasks[0].Task.TaskType);
            }
            // In the first round each kind comes up exactly once, whatever the order. In the
            // second round, two of the kinds are still on show and cannot come up, so with 8 kinds
            // the last 6 must differ.
            Assert.Equivalent(kinds, seen.Take(kinds.Length), strict: true);
            // Two of them stay where they are.
            Assert.Distinct(seen.TakeLast(kinds.Length - 2));
            Assert.Equal(3, milestone.milestoneTasks.DistinctBy(entry => entry.Task.TaskType).Count());
        }
    }

    [Fact]
    public void A_skip_brings_another_kind_also_to_whoever_may_begin_no_more_games()
    {
        // Games are added until the list is full, so that tasks asking for new games can no longer
        // be done.
        for (var opponent = 1; !OutOfTurnsPopup.IsFull; opponent++) AddGame(opponent);
        for (var run = 0; run < 50; run++)
            for (var milestone = milestones.CreateNewMilestone(null); milestone != null; milestone =
                milestones.CreateNewMilestone(milestone))
            {
                var before = milestone.milestoneTasks.Select(entry => entry.Task.TaskType).ToArray();
                // The remainder moves the skip through the three places from run to run.
                milestones.UpdateExistingMilestone(milestone, milestone.milestoneTasks[run % before.Length]);
                // Exactly one type must be new; none would mean that the skip brought back
                // something already on show.
                Assert.Single(milestone.milestoneTasks, entry => !before.Contains(entry.Task.TaskType));
            }
    }

    [Fact]
    public void No_more_new_games_are_asked_for_than_there_are_bots_without_one()
    {
        // Asking for int.MaxValue bots yields as many as can be chosen, and none has a game yet.
        var bots = BotManager.Instance.ChooseBots(int.MaxValue).ConvertAll(bot => bot.BotMetaData.ID);
        Assert.Equal(2, MostNewGames());
        // All but the first bot get a game, which leaves room for one new game; the next step
        // takes that one too.
        foreach (var bot in bots[1..]) AddGame(bot, GameType.BOT);
        Assert.Equal(1, MostNewGames());
        AddGame(bots[0], GameType.BOT);
        Assert.Equal(0, MostNewGames());

        // The choice is random, so 50 draws of the milestone after the ninth are taken and the
        // largest target counts. DefaultIfEmpty gives 0 if no task asks for a new game.
        int MostNewGames() => Enumerable.Range(0, 50)
            .SelectMany(_ => milestones.CreateNewMilestone(new() { milestoneId = "quest_m_9" })!.milestoneTasks)
            .Where(entry => entry.Group == Group.NEW_GAME).Select(entry => entry.Target).DefaultIfEmpty().Max();
    }

    [Fact]
    public void Damaged_files_leave_the_last_good_ones_and_damaged_values_count_as_one()
    {
        // One text breaks off and the other holds a cost that is no number. Neither may replace
        // what the constructor read, so ten milestones remain.
        milestones.Content.Read("milestone", """{"milestone":[{"id":"quest_m_1",""");
        milestones.Content.Read("bucketTasks", """{"tasks":[{"id":"t","skip_cost":"cheap"}]}""");
        multipliers["bucket1_task_multiplier"] = "3";
        multipliers["bucket2_task_multiplier"] = "lots";
        Assert.Equal((10, true), (milestones.Content.MilestoneModels.Count, milestones.Content.IsPlayable));
        // The first bucket takes the changed 3, "lots" counts as 1, and the third keeps its
        // shipped 2.
        Assert.Equal([3, 1, 2], Enum.GetValues<BucketLevel>().Select(milestones.Params.GetTaskMultiplier));
    }

    [Fact]
    public void A_week_takes_forty_to_eighty_turns_and_every_kind_of_task_is_met()
    {
        var random = new Random(11);
        // The weeks are sorted, so an index is a rank: 25 and 475 of 500 enclose the middle nine
        // tenths.
        var weeks = Enumerable.Range(0, 500).Select(_ => PlayWeek(random)).Order().ToList();
        Console.WriteLine($"A week takes {weeks[0]} to {weeks[^1]} turns, nine in ten {weeks[25]} to {weeks[475]}, "
            + $"half of them up to {weeks[250]}.");
        // The five shortest and the four longest weeks are left out, so that a rare run of luck
        // does not fail the test.
        Assert.All([weeks[5], weeks[^5]], turns => Assert.InRange(turns, 40, 80));
        // The trackers are shared by all 500 weeks, so a type is missing here only if no week ever
        // completed it.
        Assert.Equal(Enum.GetValues<TaskType>(), tasks.TaskTrackers.Keys.Order());
    }

    /// <summary>
    /// The list entry comes first because its GameID is needed to name the stored game. The
    /// opponent is entered as creator and as first player.
    /// </summary>
    static void AddGame(long opponent, GameType type = GameType.REGULAR)
    {
        var entry = GameListManager.Instance.AddGame(opponent, opponent, $"{opponent}", updateIfExists: false);
        GameListManager.Instance.TakePart(entry.GameID);
        var game = new GameBlob(new(opponent), entry.GameID, create: true);
        (game.Data.Creator, game.Data.CurrentWord, game.Data.GameType) = (opponent, "CAT", type);
        game.Data.Players[0].PlayerId = opponent;
        _ = GameManager.Instance.SaveGame(game);
    }

    /// <summary>
    /// Looks for the content folder beside the running tests and then in one parent folder after
    /// another, so it does not depend on the depth of the build output.
    /// </summary>
    static string ShippedExperiments(string? folder = null) =>
        Path.Combine(
            folder ??= AppContext.BaseDirectory, "content", "experiments.json") is var path && File.Exists(path)
            ? path
            : ShippedExperiments(Path.GetDirectoryName(folder));

    /// <summary>
    /// Somebody with four games, who solves four words in five, skips nothing, and remembers his tasks in three turns
    /// out of four. A turn is a guess and a drawing; the first of a new game has no guess.
    /// </summary>
    int PlayWeek(Random random)
    {
        var milestone = milestones.CreateNewMilestone(null);
        // New opponents count from 100 and so never meet the four regular ones, 0 to 3, whose
        // streaks must stay their own.
        var (turns, newOpponent) = (0, 100);
        for (; milestone != null; turns++)
        {
            Assert.True(turns < 1000, "One of these never ends, unless the player here learns what it asks for: "
                + string.Join(", ", milestone.milestoneTasks.Select(entry => entry.Task.TaskType)));
            // One turn in four the list stays empty: the player has forgotten the tasks and plays
            // at random.
            var open = random.Next(4) == 0 ? [] : milestone.milestoneTasks.Where(entry => !entry.IsComplete).ToList();
            // Looks for a part of the type's name, so "EASY" also finds SEND_SPECIAL_EASY_DRAWING.
            bool Wants(string part) => open.Exists(entry => entry.Task.TaskType.ToString().Contains(part));
            var isNewGame = Wants(nameof(START_NEW_GAME));
            var streak = open.Find(entry => entry.Group == Group.STREAK);
            // A new game needs a fresh opponent. With a streak task open, the first regular one
            // below the goal is chosen, so the streaks are finished one after another; an opponent
            // without an entry counts as 0.
            var opponent = isNewGame ? newOpponent++ : streak == null ? random.Next(4)
                : Enumerable.Range(0, 4)
                    .FirstOrDefault(id => streak.Task.OpponentStreakStatus.GetValueOrDefault(id) < streak.Task.Goal);
            var isSolved = !isNewGame && random.Next(5) > 0;
            var word = Wants("EASY") ? EASY
                : Wants("MEDIUM") ? MEDIUM
                : Wants("HARD") ? HARD
                : (WordComplexity)random.Next(1, 4);
            // A streak of 1 marks a new game or a missed guess, 2 a game that goes on.
            var drawing = new GameAction(Group.DRAW, word, Wants("SPECIAL"), isSolved ? 2 : 1);
            // The guess comes before the drawing, as in a real turn. If it was missed, null is
            // passed, and no opponent's streak grows.
            if (!isNewGame)
                Act(drawing with { Kind = Group.GUESS, Bombs = Wants("BOMB") ? 1 : 0, IsSolved = isSolved },
                    isSolved ? opponent : null);
            Act(drawing, opponent);
        }
        return turns;

        void Act(GameAction action, long? opponent)
        {
            // The guess may have completed the last milestone, and the drawing of the same turn
            // then has nothing left to count for.
            if (milestone == null) return;
            if (opponent != null) BucketTaskManager.UpdatePlayersStreak(milestone, opponent.Value);
            tasks.TriggerEventPostGameAction(milestone, action);
            // Replacing the captured variable lets the drawing count for the next milestone
            // already, and a null here ends the loop of turns.
            if (milestone.IsComplete) milestone = milestones.CreateNewMilestone(milestone);
        }
    }
}
