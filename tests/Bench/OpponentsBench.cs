/*
 * Measures two waits of somebody looking for an opponent: from asking for a quick match to a word
 * choice or a drawing to guess, and the answer to a recommendation query. Both run against the
 * same back end, and QuickMatch goes first because Recommend adds 10,000 players to it. QuickMatch
 * relies on what its own rounds leave behind: after each search OfferDrawing puts up a drawing
 * that a later newcomer may be given.
 */
using System.Diagnostics;
using Corvane.Account;
using Corvane.Core;
using Pictaro.App;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Social;
using Pictaro.Turns;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>What somebody waits for who looks for an opponent.</summary>
static class OpponentsBench
{
    const int Newcomers = 12, Crowd = 10_000;

    /// <summary>Milliseconds for which the two players are shown before their turn.</summary>
    const double Introduction = 2000;

    public static void Run() => GameBench.Play((host, surface) =>
    {
        GameScene.Register();
        QuickMatch(host, surface);
        Recommend(host);
    });

    /// <summary>
    /// Each newcomer finds what those before him have left: at first a bot, then themselves or their drawings.
    /// </summary>
    static void QuickMatch(HeadlessHost host, WindowSurface surface)
    {
        var times = new List<(bool IsGuess, double Time)>();
        // Goes on past twelve newcomers until at least one search has led to guessing, or the
        // report would lack that group.
        while (times.Count < Newcomers || !times.Exists(search => search.IsGuess))
        {
            ComeHomeAsNewPlayer(host);
            Engine.Post(QuickMatchManager.Instance.SearchForQuickMatch);
            var time = 0.0;
            while (!PopupManager.Instance.IsPopUpActive("word_select")
                && !GameStateManager.Instance.Current<GameStateGuessing>())
            {
                // The clock starts before the wait for web calls, so a slow answer lengthens the
                // frame in which it arrives.
                var began = Stopwatch.GetTimestamp();
                while (WebCall.UnderWay > 0) Thread.Sleep(0);
                EngineBench.Frame(host, surface);
                // The program draws no more than 60 frames a second, and an answer waits for the next one.
                time += Math.Max(HeadlessHost.FrameSeconds * 1000, Stopwatch.GetElapsedTime(began).TotalMilliseconds);
            }
            // The introduction is a fixed wait, so it is taken off: 2250 ms measured counts as
            // 250.
            times.Add((GameStateManager.Instance.Current<GameStateGuessing>(), time - Introduction));
            Await(host, OfferDrawing);
        }
        // The two outcomes are reported apart, each by its middle time; of four times that is the
        // third, at index 4 / 2 = 2.
        foreach (var kind in times.GroupBy(search => search.IsGuess, search => search.Time))
        {
            var goal = kind.Key ? "a drawing to guess" : "the choice of a word";
            Report($"someone new, to {goal}, beside the introduction", kind.Order()
                .ElementAt(kind.Count() / 2), 300, "ms");
        }
    }

    static void Recommend(HeadlessHost host)
    {
        SeedPlayers.Add(AppSettings.BackEnd, Crowd).GetAwaiter().GetResult();
        var rules = PlayerRecommendationManager.Instance;
        // Rules without query parameters are left out. Each remaining rule gets the median of nine
        // searches, index 4 once sorted, and since tuples compare by their first item, Max returns
        // the slowest time together with its rule.
        var (time, slowest) = rules.CardProperties.Keys.Where(rule => rules.GetQueryParamsForRule(rule) != null)
            .Max(rule => (Enumerable.Range(0, 9).Select(_ => Search(rule)).Order().ElementAt(4), rule));
        Report($"recommendations among {Crowd} players, slowest rule ({slowest})", time, 20, "ms");

        double Search(string rule)
        {
            Engine.Post(() => RecommendedPlayerCacheManager.Instance.GetTaskForMatchMakingRules(rule));
            // Lets the posted request go out before the clock starts; the step after the timing
            // lets the game take in the answer before the next search.
            host.Step();
            var began = Stopwatch.GetTimestamp();
            while (WebCall.UnderWay > 0) Thread.Sleep(0);
            var answered = Stopwatch.GetElapsedTime(began).TotalMilliseconds;
            host.Step();
            return answered;
        }
    }

    static void ComeHomeAsNewPlayer(HeadlessHost host)
    {
        Scene.Load(Bootstrap.StageName);
        host.Step();
        // The saved preferences have to go before the start that follows, or the newcomer would
        // begin with those of the player before.
        Engine.Prefs.DeleteAll();
        GameBench.StartAsNewPlayer(host);
        host.WaitUntil(() => Game.Instance.isInitializationDone, 60);
        GameBench.SkipTutorials();
        if (!host.WaitUntil(GameStateManager.Instance.Current<GameStateHome>, 60))
            throw new InvalidOperationException("No way home.");
        // Long enough to be later than whoever was there before.
        host.Advance(2);
    }

    /// <summary>
    /// Stores a bot's drawing as a game clone that lives for 3600 seconds, then writes its ID and
    /// the current time into the player's own document.
    /// </summary>
    static async Task OfferDrawing()
    {
        var drawn = new GameBlob(default, "", create: false) { GameMode = GameMode.MODE_PLAYBACK };
        var drawing = new DrawingBlob(
            default, "", create: false) { Data = { DrawingData = BotManager.Instance.NextDrawTrack } };
        var clone = await GameManager.Instance.CreateGameClone(drawn, drawing, timeToLive: 3600);
        await FinderManager.Instance.UpdateSelfPlayerDocument(new()
        {
            ["quickMatchGameID"] = clone.GameBlob!.GameId,
            ["quickMatchGameTimestamp"] = PXTimeUtil.SystemTimeInSeconds,
        });
    }

    static void Await(HeadlessHost host, Func<Task> work)
    {
        Task? task = null;
        Engine.Post(() => task = work());
        host.WaitUntil(() => task is { IsCompleted: true }, 60);
        // Rethrows whatever the work failed with, so a failed offer stops the bench instead of
        // passing unnoticed.
        task!.GetAwaiter().GetResult();
    }
}
