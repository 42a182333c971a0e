/*
 * Covers what a player earns: coins for streaks, rewards written as text, loot boxes and the level
 * bar. The managers are shared instances, so each test sets up a running game and a fresh secure
 * player first. Several tests count logged errors through TakeErrors, and for this reason the
 * constructor empties the log at the end. The parsers are expected to keep what they read before a
 * fault.
 */
using Game.Tests.App;
using Pictaro.Economy;
using Pictaro.Turns;

namespace Game.Tests.Economy;

public sealed class RewardTests : IDisposable
{
    readonly RunningGame game = new();

    public RewardTests()
    {
        PlayerManager.Instance.SecurePlayerBlob = new(new(1));
        game.TakeErrors();
    }

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Progress equals goal in just those rows where something is paid. At 550 the bar shows 100 of
    /// 100 and pays 5; at 600 it is half full again and promises 10, which 650 pays.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 1, 2, 5)]
    [InlineData(4, 0, 1, 2, 5)]
    [InlineData(5, 5, 2, 2, 5)]
    [InlineData(22, 0, 1, 11, 5)]
    [InlineData(550, 5, 100, 100, 5)]
    [InlineData(600, 0, 50, 100, 10)]
    [InlineData(650, 10, 100, 100, 10)]
    [InlineData(651, 0, 1, 100, 10)]
    public void The_bar_of_a_streak_is_full_exactly_when_it_pays(
        int streak, int paid, int progress, int goal, int promised)
    {
        var rewards = RewardManager.Instance;
        Assert.Equal((paid, promised), (rewards.CoinsToGrantForStreak(streak), rewards.NextStreakCoinReward(streak)));
        Assert.Equal(
            (progress, goal), (rewards.CurrentProgressForCoins(streak), rewards.RequiredProgressForCoins(streak)));
    }

    /// <summary>
    /// Each value falls back by itself: an empty curve keeps the grant of 7, while "many" and
    /// "[1,x]" give the usual 5 at 21. In the first row 104 pays 14, twice the grant.
    /// </summary>
    [Theory]
    [InlineData("7", "[1, 2,4]", 104, 14)]
    [InlineData("7", "[]", 21, 7)]
    [InlineData("many", "[1,x]", 21, 5)]
    public void An_experiment_changes_the_curve_as_far_as_it_can_be_read(
        string grant, string curve, int streak, int paid)
    {
        RewardManager.Instance.SetCurve(new(new Dictionary<string, string> { ["coin_grant"] = grant, ["coin_curve"] = curve }));
        Assert.Equal(paid, RewardManager.Instance.CoinsToGrantForStreak(streak));
    }

    /// <summary>
    /// Spaces, empty entries and zero amounts do no harm. A repeated name or a missing amount ends
    /// the reading, and what came before stays. The rows with Gems and Colors are read in full and
    /// still log one error.
    /// </summary>
    [Theory]
    [InlineData(" coins : 10 ;;Bombs:2;SoloStars:0", "coins 10, Bombs 2", 0)]
    [InlineData("Coins:10;Coins:5;Bombs:2", "Coins 10", 1)]
    [InlineData("Bombs:2;Coins", "Bombs 2", 1)]
    [InlineData("Bombs:2;Gems:1;Coins:10", "Bombs 2, Gems 1, Coins 10", 1)]
    [InlineData("Colors:1;Coins:10", "Colors 1, Coins 10", 1)]
    public void Rewards_are_read_up_to_the_first_fault(string text, string read, int errors)
    {
        var calls = 0;
        var rewards = RewardManager.ParseReward(text);
        // The callback must run once even if an error was logged, since a caller may be waiting
        // for it.
        RewardManager.Instance.GrantRewards(rewards, () => calls++, "test");
        Assert.Equal(read, string.Join(", ", rewards.Select(reward => $"{reward.Key} {reward.Value}")));
        Assert.Equal((errors, 1), (game.TakeErrors().Length, calls));
    }

    /// <summary>
    /// A repeated id, a missing id, an unknown product spelling and a text that breaks off are all
    /// faults. Box c comes after the second box, so its presence tells whether reading went on.
    /// </summary>
    [Theory]
    [InlineData("""{"id":"b"}""", true)]
    [InlineData("""{"id":"a"}""", false)]
    [InlineData("""{"rewards":[]}""", false)]
    [InlineData("""{"id":"b","rewards":[{"product":"coins","amount":1}]}""", false)]
    [InlineData("""{"id":""", false)]
    public void Loot_boxes_are_read_up_to_the_first_fault(string second, bool isSound)
    {
        const string rewards =
            """[{"product":"Coins","amount":10},{"product":"Bombs","amount":1},{"product":"Coins","amount":5}]""";
        var boxes = LootBoxManager.Instance;
        boxes.ParseJsonContents($$"""{"boxes":[{"id":"a","rewards":{{rewards}}},{{second}},{"id":"c"}]}""");
        Assert.Equal((isSound, isSound), (boxes.GetLootBox("c") != null, game.TakeErrors().Length == 0));
        // The null box is skipped, and the two Coins entries of box a add up to 10 + 5 = 15.
        var sums = LootBoxManager.GetDictRewards(LootBoxManager.GetLootBoxRewards([boxes.GetLootBox("a"), null]));
        Assert.Equal(new() { ["Coins"] = 15, ["Bombs"] = 1 }, sums);
    }

    [Fact]
    public void The_level_bar_fills_up_and_begins_again_with_the_next_level()
    {
        LootBoxManager.Instance.Initialize();
        WordLevelManager.Instance.Initialize();
        // Every box that a level names is there.
        Assert.Empty(game.TakeErrors());
        PlayerManager.Instance.SecurePlayerBlob.Data.PlayerXP = 17;
        var bar = CanvasRoot.Root.LevelBar("LevelBar");
        (string, float) Shown() =>
            (game.Find("Badge/Face/Number").Get<TextGraphic>()!.Text, game.Find("LevelBar/Progress")
                .Get<ProgressBar>()!.Value);
        bar.Show(8);
        bar.FlyStars(CanvasRoot.Root.Amount("Stars", "star", ""), wait: 1, seconds: 2);
        // The flight waits 1 second and lasts 2, so at 1.4 it is under way, and 3 seconds later it
        // is over.
        game.Host.Advance(1.4);
        Assert.Equal(("1", 0.75f), Shown());
        game.Host.Advance(3);
        Assert.Equal(("2", 0.25f), Shown());
    }
}
