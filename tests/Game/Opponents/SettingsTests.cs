/*
 * Checks how experiment variables, JSON settings and stored entries are turned into objects, and
 * that the figures and drawings of bots can be relied on. Most parsers here amend an object that
 * already has values, so the tests parse once or twice and then look at what was replaced and what
 * was kept. The headless host is open around each test, because some of them use BotManager and
 * the game's assets.
 */
using Pictaro.Account;
using Pictaro.Notifications;
using Pictaro.Opponents;

namespace Game.Tests.Opponents;

/// <summary>What is read from experiments and from the player's record.</summary>
public sealed class SettingsTests : IDisposable
{
    readonly HeadlessHost host = Stage.Open();

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_bad_variable_keeps_its_value_and_spoils_no_other()
    {
        var pool = new QuickMatchGamePoolParams();
        var variables = new Dictionary<string, string>
        {
            ["game_pool_recency"] = "-5",
            ["game_pool_sort_order"] = "fifo",
            ["num_game_clone_qm"] = "a few",
            ["num_game_clone_as"] = " +7 ",
        };
        // Again with each load, but the log says it once.
        pool.ParseFromOVRA(new(variables, "b"));
        pool.ParseFromOVRA(new(variables, "b"));
        // The window and the sort order are the defaults, since -5 and lower-case "fifo" are
        // refused.
        Assert.Equal((true, 86400, GamePoolSortOrder.LIFO), (
            pool.GamePoolEnabled, pool.GamePoolWindow, pool.GamePoolSortOrder));
        // "a few" is no number and leaves 1, while " +7 " is read despite its blanks and sign.
        Assert.Equal((1, 7), (pool.NumQuickMatchGameClones, pool.NumAutoStartGameClones));
    }

    [Fact]
    public void Damaged_settings_let_no_child_in()
    {
        var before = new RegionalAgeGateParams(13, 86400, [new(0, 12), new(13, 0)], "1");
        // None of the three can be used: the age is 0, the cooldown is negative, and the last
        // range has one number instead of two.
        var after = before.ParseFromOVRA(new(new Dictionary<string, string>
        {
            ["min_age"] = "0", ["cooldown"] = "-1", ["ranges"] = "[[0,12],[13,15],[16,17],[18]]",
        }));
        Assert.Equal(before, after);
    }

    [Theory]
    [InlineData("""[{"time":3600,"source":"bot","x":null},{"source":"pool","time":0},{"source":"other","time":5}]""",
        "bot 3600")]
    [InlineData("[]", "bot 86400,pool 604800,pool 1209600")]
    [InlineData("""[{"source":"bot","time":1},{"sour""", "bot 86400,pool 604800,pool 1209600")]
    [InlineData("{}", "")]
    public void Triggers(string json, string triggers)
    {
        // The new object starts with one bot and two pool triggers. An empty or broken list leaves
        // these, and the complete first entry of the broken one is not used. In a readable list, a
        // time of 0 or an unknown source drops just that entry, whereas "{}" leaves no trigger at
        // all.
        var settings = new DxAutoStartParams();
        settings.ParseDxAutoStartTimeArray(json);
        Assert.Equal(
            triggers, string.Join(',', settings.TriggerProps.Select(trigger => $"{trigger.Source} {trigger.Time}")));
    }

    [Fact]
    public void An_experiment_amends_bots_and_notices()
    {
        var bots = new BotParams();
        bots.ParseBotMetaData("""[{"id":1,"name":"Ada","overall_guess_time_limit":4}]""");
        // Entries are matched by id: the empty name keeps "Ada" while the limit becomes 9. The
        // null entry is skipped, and Bob, who comes without a limit, gets -1.
        bots.ParseBotMetaData("""[{"id":1,"name":"","overall_guess_time_limit":9},null,{"id":2,"name":"Bob"}]""");
        Assert.Equal(
            [("Ada", 9), ("Bob", -1)], bots.BotMetaDataList.Select(bot => (bot.Name, bot.OverallGuessTimeLimit)));

        var notices = new LocalNotificationParams();
        notices.ParseLNParams(
            """[{"id":"LAPSER_LN","platforms":[273],"title_key":"LAPSER_LN_Title","trigger_gaps":[5]},{"id":"ODD"}]""");
        notices.ParseLNParams("""
            [{"id":"LAPSER_LN","enabled":false,"platforms":[],"title":{"fr_FR":"Salut"},"subtext":{"en_US":"Hi {0}"}},{"id":"REVISIT_LN"}]
            """);
        // ODD and REVISIT_LN come with nothing but an id and make no notice, so only one is left.
        var kind = Assert.Single(notices.LocalNotificationsArray!);
        // The second text turned the notice off, but its empty platform list and the missing gaps
        // left the earlier values.
        Assert.Equal((false, ClientId.PC, 5), (kind.Enabled, kind.Platforms.Single(), kind.TriggerGaps!.Single()));
        // A title in French alone does not replace the English one, while the English subtext
        // does, with the name put in for {0}.
        Assert.Equal(("Shall we draw again?", "Hi Ada"), (kind.Title(""), kind.SubText("Ada")));

        // A server elsewhere can't speak in the game's place.
        AppSettings.IsVisit = true;
        notices.ParseLNParams("""[{"id":"LAPSER_LN","enabled":true,"title_key":"Okay","subtext":{"en_US":"Pay"}}]""");
        // Reset before the texts are read, so the check below shows that they were refused while
        // parsing and not merely hidden during a visit. Only the enabled flag got through.
        AppSettings.IsVisit = false;
        Assert.Equal((true, "Shall we draw again?", "Hi Ada"), (kind.Enabled, kind.Title(""), kind.SubText("Ada")));

        // The list of gaps must be bounded however many are sent, but not emptied.
        var endless = string.Join(',', Enumerable.Repeat(5, 40_000));
        notices.ParseLNParams($$"""[{"id":"LAPSER_LN","trigger_gaps":[{{endless}}]}]""");
        Assert.InRange(kind.TriggerGaps!.Count, 1, 100);
    }

    [Fact]
    public void A_bots_figures_are_the_same_at_each_look()
    {
        BotManager.Instance.Initialize();
        var bot = BotManager.Instance.ChooseBots(1).Single().BotMetaData.ID;
        var own = new ProfileData { SelfGameStatsData = { DrawingsCount = 50, HardDrawings = 50 } };
        // Each look fills a fresh profile, so equal figures can't come from a result kept in the
        // profile. They have to follow from the bot and the player's own statistics.
        Assert.Equal(Look(), Look());

        (long, long, float) Look()
        {
            var profile = new ProfileData { PlayerID = bot };
            BotManager.Instance.ComputeBotStats(own, profile);
            var figures = profile.OpponentGameStatsData!;
            return (figures.DrawingsCount, figures.HardDrawings, figures.GuessRate);
        }
    }

    [Fact]
    public void No_part_of_a_bots_drawing_passes_for_the_whole()
    {
        var track = Assets.Bytes($"files/{BotManager.BotDrawPlaybackBucketPath}/CAT/1.bytes")!;
        Assert.True(BotManager.Instance.IsWhole(track, "CAT"));
        Assert.False(BotManager.Instance.IsWhole(track, "DOG"));
        // The range stops one short of the full length, so each proper beginning of the track is
        // tried, the empty one included.
        Assert.DoesNotContain(Enumerable.Range(0, track.Length),
            cut => BotManager.Instance.IsWhole(track[..cut], "CAT"));
    }

    [Fact]
    public void Stored_entries_come_back_as_they_were()
    {
        var bot = new PersistentBotData(9001, 2, "APPLE", 3, 180, true);
        // The game id is not part of the record. It is handed to ToEntry and comes back from Parse
        // beside the record.
        Assert.Equal("g1:9001:2:APPLE:3:180:True", bot.ToEntry("g1"));
        Assert.Equal(("g1", bot), PersistentBotData.Parse(bot.ToEntry("g1")));
        // An entry without the last field is still read, with the flag as false, but a field that
        // should be a number and isn't makes the whole entry null.
        Assert.Equal(("g1", bot with { HasActivePvPTurns = false }), PersistentBotData.Parse("g1:9001:2:APPLE:3:180"));
        Assert.Null(PersistentBotData.Parse("g1:9001:two:APPLE:3:180"));

        // The name contains the separator itself, so Parse can't simply count colons: the id and
        // source are found from the front and the number from the end. With no name between them,
        // the entry is refused.
        var game = new PersistentAutoStartData("g2", "pool", ":-) Ann:", 77);
        Assert.Equal(game, PersistentAutoStartData.Parse(game.ToEntry()));
        Assert.Null(PersistentAutoStartData.Parse("g2:pool:77"));

        // The first count for a word wins, so CAT stays at 2. Lines without a readable count are
        // dropped, and a huge count is cut to 100.
        Assert.Equal([new("CAT", 2), new("DOG", 100)], BotManager.ParseDrawPlaybackOptionsFile(
            "CAT:2\nOWL\nCAT:5\nBEE:x\nDOG:2000000000\n"u8.ToArray()));
    }
}
