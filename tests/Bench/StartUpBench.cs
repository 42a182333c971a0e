using System.Diagnostics;
using Pictaro.App;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Turns;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>
/// What a player with many games waits for between signing in and home, at a back end as players run it.
/// </summary>
static class StartUpBench
{
    /// <summary>One with every bot. Others would be ended: nobody plays in them.</summary>
    const int Games = 24;

    public static void Run() => GameBench.Play(Measure);

    static void Measure(HeadlessHost host, WindowSurface surface)
    {
        GameBench.StartAsNewPlayer(host);
        host.Step();
        host.WaitUntil(() => Game.Instance.BlobsLoaded.IsCompletedSuccessfully, 60);
        Task? games = null;
        Engine.Post(() => games = Create());
        host.WaitUntil(() => games is { IsCompletedSuccessfully: true }, 60);

        var (times, frames) = (new List<double>(), new List<double>());
        for (var run = 0; run < 9; run++)
        {
            Scene.Load(Bootstrap.SceneName);
            // The loading screen stands there before anybody is signed in.
            do EngineBench.Frame(host, surface);
            while (!Game.Instance.AcquiredSession.IsCompletedSuccessfully);
            var (time, longest) = (0.0, 0.0);
            while (!Game.Instance.isInitializationDone)
            {
                var began = Stopwatch.GetTimestamp();
                while (WebCall.UnderWay > 0) Thread.Sleep(0);
                var frame = EngineBench.Frame(host, surface);
                // The program draws no more than 60 frames a second, and an answer waits for the next one.
                time += Math.Max(HeadlessHost.FrameSeconds * 1000, Stopwatch.GetElapsedTime(began).TotalMilliseconds);
                longest = Math.Max(longest, frame);
            }
            if (GameManager.Instance.GetBotGames().Count() != Games)
                throw new InvalidOperationException("The games are not there.");
            times.Add(time);
            frames.Add(longest);
        }
        Report($"from signed in to {Games} games loaded", times.Order().ElementAt(4), 1000, "ms");
        Report("longest frame meanwhile", frames.Order().ElementAt(4), 16, "ms");
    }

    static async Task Create()
    {
        foreach (var bot in BotManager.Instance.ChooseBots(Games))
            await GameManager.Instance.CreateGame(bot.BotMetaData.ID, GameType.BOT, GameSource.SEARCH);
    }
}
