/*
 * Checks how recommended opponents are picked, which player ids the finder holds back, and how the
 * daily figures about a player are counted, averaged and stored. The tests work on manager
 * singletons, so each one runs inside a headless host that is opened with the test object and
 * closed by Dispose. A test sets up state through the managers, moves the clock with host.Step,
 * which takes seconds, and then reads the figures back.
 */
using System.Globalization;
using Pictaro.Opponents;
using Pictaro.Social;
using Pictaro.Turns;

namespace Game.Tests.Opponents;

public sealed class RecommendationTests : IDisposable
{
    const int Day = 86400;

    readonly HeadlessHost host = Stage.Open();

    public void Dispose() => host.Dispose();

    /// <summary>Each digit is a player, each group a rule. 9 is excluded, 8 has been shown, 7 is an opponent.</summary>
    [Theory]
    [InlineData("12 3", 3, "132", 0)]
    [InlineData("12 3", 5, "132", 2)]
    [InlineData("123 4 ", 3, "142", 0)]
    [InlineData("981 12 8", 4, "12", 2)]
    [InlineData("71 7", 2, "1", 1)]
    [InlineData("12", 0, "", 0)]
    public void The_rules_take_turns(string lists, int max, string chosen, int shortfall)
    {
        PlayerManager.Instance.UpdateExcludedPlayerIds(9);
        GameListManager.Instance.AddGame(creator: 7, opponentId: 7, "game", updateIfExists: false);
        // Split keeps the empty group behind the trailing blank in "123 4 ", so a rule that found
        // nobody is covered as well.
        var byRule = lists.Split(' ').Index().ToDictionary(
            list => "rule" + list.Index, list =>
                list.Item.Select(id => new PlayerProfileDocument { PlayerID = id - '0' }).ToList());
        // With "981 12 8" and a maximum of 4, the first rule loses 9 and 8 and gives 1, the second
        // gives 2 because 1 is already taken, and the third has nobody left. Two are chosen, so
        // the shortfall is 2.
        var (players, missing) = Recommendations.Choose(byRule, max, new HashSet<long> { 8 });
        Assert.Equal((chosen, shortfall), (string.Concat(players.Select(player => player.Document.PlayerID)), missing));
    }

    [Fact]
    public void Somebody_new_is_nobody_whose_game_is_on_or_has_just_ended()
    {
        var finder = FinderManager.Instance;
        finder.AddPlayer(5);
        foreach (var opponent in new long[] { 7, 8 })
            GameListManager.Instance.AddGame(creator: 0, opponent, $"{opponent}", updateIfExists: false);
        // RemoveGame wants the id with its "game_" prefix, while AddGame was given the bare "8".
        GameListManager.Instance.RemoveGame("game_8");
        // 8 is still avoided because its game has only just ended. 5 comes from AddPlayer alone
        // and is held back for quick matches only.
        Assert.Equal([7, 8], finder.GetAvoidedPlayerIds().Order());
        Assert.Equal([5, 7, 8], finder.GetExcludedPlayerIdsForQuickMatch().Order());
        host.Step(Day);
        Assert.Equal([7], finder.GetAvoidedPlayerIds());
    }

    /// <summary>
    /// The rate is a percentage rounded to two places as a float. 2 of 3 gives 66.67, which widened
    /// to double reads 66.66999816894531, and 1 of 32 gives 3.125, rounded to the even 3.12. No
    /// guesses at all give 0 instead of a division by zero.
    /// </summary>
    [Theory]
    [InlineData(2, 1, 66.66999816894531)]
    [InlineData(1, 7, 12.5)]
    [InlineData(1, 31, 3.119999885559082)]
    [InlineData(0, 0, 0)]
    public void Rates_are_rounded_in_single_precision(int right, int wrong, double rate) =>
        Assert.Equal(rate, PlayerRecommendationManager.Rate(right, wrong));

    [Fact]
    public void Days_roll_over_and_are_stored_alike_in_every_language()
    {
        var culture = CultureInfo.CurrentCulture;
        // German writes a decimal comma, which would show up in the stored text if the current
        // culture were used for it.
        CultureInfo.CurrentCulture = new("de-DE");
        try
        {
            PlayerManager.Instance.UpdateCurrentDay();
            EngagementTracker.Instance.GuessSuccessRate.UpdateTotalHistory(2.5);
            // A second value on the same day replaces the first, so 2.5 appears nowhere in the
            // stored text.
            EngagementTracker.Instance.GuessSuccessRate.UpdateTotalHistory(66.66999816894531);
            var stored = PlayerManager.Instance.RollingAverageData;
            Assert.Matches(@"^pvprt;0:\d+\|.*\|gsr;66\.6699981689453:66\.6699981689453:\d+\|dwgsr;0:\d+$", stored);

            host.Step(4.2 * Day);
            // An unknown name and an entry without numbers stand in front, and neither may keep
            // the later gsr entry from being read.
            var rate = Restored("odd;1:2|rmar;x:y|" + stored);
            // Four whole days have passed, so four zeros follow the stored value. The average
            // below leaves them out and drops the fraction.
            Assert.Equal([66.6699981689453, 0, 0, 0, 0], rate.TotalsHistory);
            Assert.Equal(66, rate.NonZeroHistoryAverage());

            // After 15.2 days in all, the value has moved out of the history, which holds 14 days.
            host.Step(11 * Day);
            Assert.Equal(new double[14], Restored(stored).TotalsHistory);
        }
        finally
        {
            CultureInfo.CurrentCulture = culture;
        }

        static EngagementTracker.RollingAverage Restored(string text)
        {
            var tracker = new EngagementTracker();
            tracker.RestoreFromBlobData(text);
            return tracker.GuessSuccessRate;
        }
    }

    [Fact]
    public void Each_day_counts_once_however_long_the_player_stays_away()
    {
        var rate = EngagementTracker.Instance.GuessSuccessRate;
        // The steps add up: 40 and 50 fall on the same day, so 50 remains, 80 is the next day, and
        // the two days before 20 leave one 0 between them.
        foreach (var (days, value) in new[] { (0, 40), (0.5, 50), (1, 80), (2, 20) })
        {
            host.Step(days * Day);
            rate.UpdateTotalHistory(value);
        }
        Assert.Equal([50, 80, 0, 20], rate.TotalsHistory);
    }

    [Fact]
    public void A_clock_that_was_set_back_makes_nobody_reply_before_he_was_asked()
    {
        var metric = EngagementTracker.Instance.PvpResponseTime;
        // The history holds a negative sample and its time lies far ahead of the clock. Neither
        // these nor the -100 below may enter the average, which stays at 600.
        metric.RestoreFromBlobData($"0:600,-34542,0:{DateTime.MaxValue.Ticks}");
        PlayerRecommendationManager.Instance.CalculateAveragePvPResponseTime(-100, saveDoc: false);
        Assert.Equal(600, metric.NonZeroHistoryAverage());
    }

    [Fact]
    public void A_special_word_counts_twice_and_the_document_lags_by_one_sample()
    {
        var (manager, metrics) = (PlayerRecommendationManager.Instance, EngagementTracker.Instance);
        PlayerManager.Instance.UpdateCurrentDay();
        manager.UpdateWordDifficultyChoices(WordComplexity.EASY, isSpecialWord: true, saveDoc: false);
        manager.UpdateWordDifficultyChoices(WordComplexity.EASY, isSpecialWord: false, saveDoc: false);
        Assert.Equal(100, metrics.SpecialWordPickedPercentage.NonZeroHistoryAverage());
        Assert.Equal(66, metrics.EasyWordPickedPercentage.NonZeroHistoryAverage());
        // After the first pick easy words stand at 1 of 2, after the second at 2 of 3. The
        // document still shows the 50 from before the second pick.
        Assert.Equal(50, FinderManager.Instance.GetPlayerDetails(0)!.EasyWordPicked);
    }
}
