/*
 * Checks the rules of the solo event without any drawing: when rounds and pauses fall, how the
 * prize bar fills, what is stored, and in which order levels come. Most cases build their own
 * SoloEventData or SoloPlayerData from text or plain numbers, so they share nothing but the
 * ThreePrizes rules. Only the last test needs a host, because it plays through the event and game
 * managers.
 */
using Pictaro.Events;
using Pictaro.Solo;

namespace Game.Tests.Solo;

public sealed class SoloRulesTests
{
    /// <summary>
    /// The milestones stand out of order, and some values are null, so that reading has to cope
    /// with both.
    /// </summary>
    const string ThreePrizes = """
        {"free_mode_unlock":60,"words_upper_cap":9,"round_duration":null,"milestones":[{"id":1,"target":30,"rewards":[]},
         {"id":0,"target":10,"rewards":[{"product":"Coins","amount":25}]},{"id":2,"target":60,"rewards":null}]}
        """;

    static SoloEventData Parse(string text)
    {
        var rules = new SoloEventData();
        rules.Parse(new(text));
        return rules;
    }

    [Theory]
    [InlineData(-5, 1, false, 110)]
    [InlineData(100, 2, true, 110)]
    [InlineData(110, 2, true, 110)]
    [InlineData(111, 2, false, 220)]
    [InlineData(321, 3, false, 220)]
    public void Both_ends_of_a_pause_count_and_the_first_round_has_none(int seconds, int round, bool isPause, int nextStart)
    {
        const long start = 5000;
        var progress = new SoloPlayerData();
        progress.PopulateRounds(3, 100, 10, start);
        var now = start + seconds;
        // Rounds last 100 seconds with pauses of 10 between them, so they begin at 0, 110 and 220.
        // A pause already belongs to the round it leads to: seconds 100 and 110 are both pause of
        // round 2, and 111 is play. Before the start the first round is given, and after the end
        // the last.
        Assert.Equal((round, isPause, start + nextStart),
            (progress.RoundAt(now)!.RoundId, progress.IsInCooldownAt(now), progress.NextRoundStartAt(now)));
    }

    [Fact]
    public void Progress_is_stored_as_it_was_read_also_after_2038()
    {
        const string stored = """
            {"current_level":12,"hint_revealed":false,"word_revealed":true,"cache_set_index":2,"event_start":4000000000,"hint_time":0,"reveal_time":900,"word_reminder":true,"round_reminder":false,"tab_indicator":true,"end_seen":false,"word_count":{"0":3,"86400":1}}
            """;
        var progress = new SoloPlayerData();
        var read = (Dictionary<string, object?>)Json.Deserialize(stored)!;
        progress.ParseBlobData(read);
        var saved = progress.GetBlobToSave();
        // Members are compared as JSON text, so a number may change its type on the way but not
        // its value. The start of 4000000000 does not fit into an int.
        Assert.All(read, member => Assert.Equal(Json.Serialize(member.Value), Json.Serialize(saved[member.Key])));
    }

    /// <summary>
    /// Each of the three prizes fills a third, and stars count in proportion within it: 5 of the
    /// first 10 give 1/6, and 20 lies halfway from 10 to 30, so 1/3 + 1/6 = 0.5. Beyond the last
    /// target the bar stays full.
    /// </summary>
    [Theory]
    [InlineData(5, 1 / 6f)]
    [InlineData(20, 0.5f)]
    [InlineData(60, 1)]
    [InlineData(99, 1)]
    public void Every_prize_has_an_equal_share_of_the_bar(int stars, float expected) =>
        Assert.Equal(expected, Parse(ThreePrizes).Progress(stars), 0.001f);

    /// <summary>
    /// The second case has the same members as the accepted milestones, only with target ahead of
    /// id; the last writes coins small where ThreePrizes has Coins.
    /// </summary>
    [Theory]
    [InlineData("""{"colour":1}""")]
    [InlineData("""{"milestones":[{"target":10,"id":0,"rewards":[]}]}""")]
    [InlineData("""{"milestones":[{"id":null,"target":10,"rewards":[]}]}""")]
    [InlineData("""{"star_reward":[{"product":"coins","amount":1}]}""")]
    public void Rules_that_are_not_understood_are_refused(string text) =>
        Assert.ThrowsAny<Exception>(() => Parse(text));

    [Theory]
    [InlineData("""[{"id":0,"target":70,"rewards":[]},{"id":9,"target":5,"rewards":[]}]""", new[] { 30, 60, 70 })]
    [InlineData("""[{"id":0,""", new[] { 10, 30, 60 })]
    public void Experiments_change_what_they_name_and_can_be_read(string milestones, int[] targets)
    {
        var rules = Parse(ThreePrizes);
        var variables = new Dictionary<string, string>
        {
            ["milestones"] = milestones, ["upper_cap"] = "many", ["word_hint_coin_ask"] = "7",
        };
        rules.ApplyOverrides(_ => new(variables));
        // Target 70 replaces the 10 of id 0 and moves to the end, as targets are kept in ascending
        // order, while the unknown id 9 adds nothing. A list that breaks off changes nothing.
        Assert.Equal(targets, rules.Milestones.Select(milestone => milestone.Target));
        // The free mode opens with the last target, so it moves to 70 too. The cap stays 9,
        // because "many" is no number.
        Assert.Equal((targets[^1], 9, 7), (rules.FreeModeUnlock, rules.WordsUpperCap, rules.WordRevealCoinAsk));
    }

    [Fact]
    public void Every_level_comes_once_set_by_set_and_then_all_come_again()
    {
        using var host = Stage.Open();
        EventManager.AddEventManagerAndRemoveIfExisting(new SoloEventManager(new("variant1")));
        var levels = SoloGameManager.Instance;
        var played = new List<long>();
        for (var win = 0; win < 200; win++)
        {
            played.Add(levels.Progress.CurrentLevelID);
            levels.CompleteLevel(levels.GetCurrentLevelData()!);
        }
        Assert.All(played.Chunk(100), pass =>
            Assert.Equal(Enumerable.Range(0, 100).Select(id => (long)id), pass.Order()));
        // A set is 20 neighbouring IDs, so id / 20 names it and must be the same throughout a
        // chunk.
        Assert.All(played.Chunk(20), set => Assert.Single(set.DistinctBy(id => id / 20)));
        Assert.Equal(played[0] / 20, played[100] / 20);
        // Win 200 completes the second pass, and with that the list of played levels is emptied.
        Assert.Empty(PlayerManager.Instance.SoloLevelsPlayed);
    }
}
