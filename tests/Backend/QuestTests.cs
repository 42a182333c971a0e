/*
 * Checks that the weekly quest pays by the server's own files and its count of turns, whatever the
 * player's record claims. QuestServer runs on a copy of the shipped data, so that a test can
 * change a file for a while. A test calls Begin, which signs up a player and moves to a fresh
 * week, then Play for the turns, Store for the record, and Act for the claim. Act gives the status
 * and the change in coins. NextWeek moves the clock and must be used for that, because it also
 * renews the player and the start that Store writes.
 */
using System.Text.Json.Nodes;

namespace Backend.Tests;

/// <summary>A server with a copy of the shipped data, which a test may change.</summary>
public sealed class QuestServer : RunningServer
{
    /// <summary>
    /// The initializer runs before the constructor of the base class, so the path is there even if
    /// ContentFolder is read that early.
    /// </summary>
    readonly string content = Directory.CreateTempSubdirectory("pictaro-content-").FullName;

    public QuestServer()
    {
        var data = Directory.CreateDirectory(Path.Combine(content, "data")).FullName;
        foreach (var file in Directory.GetFiles(Path.Combine(RealContent, "data")))
            File.Copy(file, Path.Combine(data, Path.GetFileName(file)));
    }

    protected override string ContentFolder => content;
    protected override bool HasShippedExperiments => true;

    /// <summary>While the steps run, the file says something else.</summary>
    public async Task WithChange(string file, string shipped, string changed, Func<Task> steps)
    {
        var path = Path.Combine(content, "data", file);
        var text = File.ReadAllText(path);
        // Without this a changed file would go unnoticed: Replace would find nothing, and the
        // steps would run on the shipped data.
        Assert.Contains(shipped, text);
        Write(text.Replace(shipped, changed));
        try
        {
            await steps();
        }
        finally
        {
            // Written back even if the steps fail, because the other tests use the same server and
            // the same copy.
            Write(text);
        }

        void Write(string contents)
        {
            File.WriteAllText(path, contents);
            // The data is read anew whenever the experiments have been written.
            Edit(Quest);
        }
    }

    public override async ValueTask DisposeAsync()
    {
        // The server has to stop before the folder that it reads from is deleted.
        await base.DisposeAsync();
        Directory.Delete(content, recursive: true);
    }
}

/// <summary>The shipped quest, against a player who writes into his record whatever suits him.</summary>
public class QuestTests(QuestServer server) : IClassFixture<QuestServer>
{
    const int Week = 604800;

    /// <summary>
    /// A new instance is made for each test, so these three fields are not shared. Begin sets the
    /// player and the start, and calling anything else before it fails on the null.
    /// </summary>
    Player player = null!;
    /// <summary>
    /// The cas of the last record that was stored, null before the first. Store sends it along and
    /// renews it.
    /// </summary>
    JsonNode? cas;
    long start;

    /// <summary>
    /// A task without any progress, for the skips. It claims to cost 0, which the server must not
    /// believe.
    /// </summary>
    const string Unused = """{"GUESS":{"taskType":"USE_BOMB","skipCost":"0","goal":"2","taskProgress":"0"} }""";

    const string Tasks = """
        {"DRAW":{"taskType":"SEND_DRAWING","goal":"2","taskProgress":"2"} },
        {"GUESS":{"taskType":"GUESS_DRAWING","goal":"2","taskProgress":"2"} },
        {"NEW_GAME":{"taskType":"START_NEW_GAME","goal":"1","taskProgress":"1"} }
        """;

    [Fact]
    public async Task Milestones_are_paid_once_from_level_four_on_and_none_without_its_turns()
    {
        await Begin();
        await Play(rounds: 2);
        // Two rounds do not reach level four. After ten he has the level, but the next claim falls
        // into a new week without turns and is refused as well.
        Assert.Equal((422, 0), await Complete(1));
        await Play(rounds: 8);
        await NextWeek();
        Assert.Equal((422, 0), await Complete(1));
        await Play(rounds: 4);

        // The record is right except for its start, which is one second off the week's.
        Assert.Equal((422, 0), await Complete(1, startShift: 1));
        Assert.Equal((200, 10), await Complete(1));
        // 202 means that it has been paid before, so no coins are added.
        Assert.Equal((202, 0), await Complete(1));
        // The report of the second was lost.
        Assert.Equal((200, 10 + 15), await Complete(3));
        // Four rounds were enough for three milestones but not for the fourth. Twelve are enough
        // for all ten in the tests below.
        Assert.Equal((422, 0), await Complete(4));
        Assert.Equal((422, 0), await Complete(10));
        Assert.Equal((422, 0), await Complete(11));
    }

    /// <summary>
    /// The second text is a pattern, replaced wherever it occurs in the tasks. "Too easy" thus
    /// lowers goal and progress together, so the task looks done. "Too much" claims 20 drawings
    /// after 12 rounds.
    /// </summary>
    [Theory]
    [InlineData("not done", "Progress\":\"2", "Progress\":\"1")]
    [InlineData("of no file", "SEND_DRAWING", "SHARPEN_PENCIL")]
    [InlineData("of another group", "GUESS_DRAWING", "SEND_DRAWING")]
    [InlineData("too easy", "\"2\"", "\"1\"")]
    [InlineData("too few", """,\s*{"NEW_GAME".*""", "")]
    [InlineData("too much for these turns", "\"2\"", "\"20\"")]
    public async Task A_milestone_is_not_paid_whose_tasks_are(string what, string shipped, string written)
    {
        await Begin();
        await Play(rounds: 12);
        var tasks = System.Text.RegularExpressions.Regex.Replace(Tasks, shipped, written);
        // A pattern that matches nothing would leave the tasks valid and the row without meaning.
        Assert.NotEqual(Tasks, tasks);
        Assert.True(await Complete(10, tasks: tasks) == (422, 0), what);
        // The proper tasks are paid in full, so the refusal was due to the change alone and has
        // used up nothing.
        Assert.Equal((200, 230), await Complete(10));
    }

    [Fact]
    public async Task A_skip_costs_what_the_files_say()
    {
        await Begin();
        await Play(rounds: 12);
        // The order counts: the second skip at milestone 7 is answered with 202 and costs nothing.
        // STREAK is refused, as the stored record has no such task.
        foreach (var (milestone, type, expected) in new[]
        {
            (1, "USE_BOMB", (200, -15)), (4, "USE_BOMB", (200, -22)), (7, "USE_BOMB", (200, -30)),
            (7, "USE_BOMB", (202, 0)), (1, "STREAK", (422, 0)),
        })
        {
            await Store(milestone, Unused);
            Assert.Equal(expected, await Act("on_quest_task_skip", type));
        }
    }

    [Fact]
    public async Task The_week_that_has_ended_is_closed_and_the_next_pays_again_with_a_longer_frame()
    {
        await Begin();
        for (var week = 0; week < 2; week++)
        {
            await Play(rounds: 12);
            Assert.Equal((200, 230), await Complete(10));
            var frame = Assert.Single((await player.Wallet())["Frames"]!["QUEST_EVENT"]!.AsArray());
            // The start has moved on by a week in the second round, and the frame's end with it.
            // There is still only one frame.
            Assert.Equal(start + 2 * Week - 1, (long)frame!["frameDuration"]!);
            Assert.Equal((422, 0), await Act("on_quest_event_completion", "quest_event"));

            var ended = start;
            await NextWeek();
            Assert.Equal(ended + Week, start);
            // The record in store still has the start of the ended week, so nothing can be
            // skipped. Closing that week is possible only now, and was refused while it ran.
            Assert.Equal((422, 0), await Act("on_quest_task_skip", "USE_BOMB"));
            Assert.Equal((200, 0), await Act("on_quest_event_completion", "quest_event"));
            Assert.Equal($"quest {ended}", RunningServer.Sql(server.DataFile,
                $"SELECT max(game) FROM steps WHERE player = {player.Id} AND last = 'closed'"));
        }
    }

    [Theory]
    [InlineData(1, false, 200)]
    [InlineData(1, true, 422)]
    [InlineData(3, false, 200)]
    public async Task What_was_completed_in_time_is_paid_until_its_week_is_closed(
        int weeksLater, bool isClosed, int status)
    {
        await Begin();
        await Play(rounds: 12);
        // Stored while its week is running. Complete would not do further down, since it stores
        // the record anew with the start of the present week.
        await Store(2, Tasks);
        for (; weeksLater > 0; weeksLater--) await NextWeek();
        await Play(rounds: 1);
        if (isClosed) await Act("on_quest_event_completion", "quest_event");
        // The 3 is the number of tasks, not the milestone, which is 2 and stands in the record. It
        // pays 10 for the first and 10 for the second.
        Assert.Equal((status, status == 200 ? 20 : 0), await Act("on_milestone_completion", 3, "quest_event"));
    }

    [Fact]
    public async Task The_colors_are_sold_after_the_first_week_that_the_player_was_in_whatever_his_record_says()
    {
        await Begin();
        // In this week he only writes a record and takes no turn, so it does not count. The week
        // with twelve rounds does, but only when it is over, and then the colors cost 100.
        await Store(1, Unused);
        await NextWeek();
        await Play(rounds: 12);
        await Store(1, Unused);
        Assert.Equal((422, 0), await Act("on_purchase/color_packs", "flags", "0"));
        await NextWeek();
        await Store(1, Unused);
        Assert.Equal((200, -100), await Act("on_purchase/color_packs", "flags", "0"));
    }

    [Fact]
    public async Task A_milestone_whose_reward_is_missing_can_be_collected_once_the_file_is_mended()
    {
        await Begin();
        await Play(rounds: 12);
        await server.WithChange("quest-rewards.json", "\"flag_2\"", "\"flag_two\"",
            async () => Assert.Equal((422, 0), await Complete(2)));
        // The failed attempt has not marked anything as paid, neither the second milestone nor the
        // first, so both are paid now.
        Assert.Equal((200, 10 + 10), await Complete(2));
    }

    [Fact]
    public async Task Colors_that_are_won_while_they_are_owned_stay_for_so_much_longer()
    {
        await Begin();
        var first = await WinColors();
        await NextWeek();
        // The fourteen days are added to the former end and not to the present time. Only a week
        // has passed, so the colors were still owned.
        Assert.Equal(first + 14 * 86400, await WinColors());

        async Task<long> WinColors()
        {
            await Play(rounds: 12);
            Assert.Equal(200, (await Complete(10)).Status);
            return (long)(await player.Wallet())["PurchasedProductExpiryTimestamps"]!["flags"]![0]!;
        }
    }

    async Task Begin()
    {
        server.Edit(RunningServer.Quest);
        player = await server.SignUp();
        await NextWeek();
    }

    async Task NextWeek()
    {
        await server.PassToNextWeek();
        player = await player.SignedInAgain();
        // The start of the week is taken from the server, as the game does, and not calculated
        // here.
        var answer = await player.Send("POST", "optimize/v3/assignments",
            """{"assignments":[{"experiment":"new_px_quest_event_on_off"}]}""");
        start = long.Parse((string)answer.Json["data"]![0]!["variables"]!["startTime"]!);
    }

    /// <summary>A drawing and a guess each. Ten of them reach the fourth level.</summary>
    async Task Play(int rounds)
    {
        for (; rounds > 0; rounds--)
        {
            // Each round is a game of its own, so twelve rounds are twelve new games, twelve
            // drawings and twelve guesses.
            var game = await PlayedGame.Begin(player, 7, type: 1);
            foreach (var action in new[] { "on_draw", "on_guess" })
                Assert.Equal(200, (await player.Act(action, game.Id, player.Id, 7, 6, 0, 3)).Status);
        }
    }

    async Task<(int Status, int Coins)> Complete(int milestone, int startShift = 0, string tasks = Tasks)
    {
        await Store(milestone, tasks, startShift);
        // Three tasks split the text into four parts, so one less is their number.
        return await Act("on_milestone_completion", tasks.Split("taskType").Length - 1, "quest_event");
    }

    async Task Store(int milestone, string tasks, int startShift = 0)
    {
        // The record boasts: a duration of 9,000,000,000, a reward multiplied by 99, the reward
        // "flag_10" for any milestone, and a 5 among the tasks that is no task at all. The amounts
        // that the tests expect come without any of this.
        var saved = await player.Save("eventListBlob", $$"""
            {"eventsColorPacks":{"QUEST_EVENT":[{"packId":"flags","availableEpoch":1}]},
             "eventsBlobSave":{"QUEST_EVENT":{"startTime":{{start + startShift}},"duration":9000000000,"milestone":{
              "id":"quest_m_{{milestone}}","rewardId":"flag_10","rewardMultiplier":"99","milestoneTasks":
              [5,{{tasks}}] } } } }
            """, cas);
        cas = saved.Entry("eventsList", player.Id)["data"]!["cas"];
    }

    async Task<(int Status, int Coins)> Act(string action, params object[] parameters)
    {
        // The wallet is read before and after, so a purchase or a skip gives a negative number.
        var before = (int)(await player.Wallet())["Coins"]!;
        var status = (await player.Act(action, parameters)).Status;
        return (status, (int)(await player.Wallet())["Coins"]! - before);
    }
}
