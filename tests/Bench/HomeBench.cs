/*
 * Times how long the home tab takes to be rebuilt and drawn when the player's list has been filled
 * up to 50 games. Measure signs in as a new player, posts CreateGames to the engine, lets 30
 * frames pass so that the new list settles, then reports the longest of five rebuilds and scrolls
 * the same page.
 */
using System.Diagnostics;
using Pictaro.App;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Turns;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>The home screen of somebody who has as many games as he may.</summary>
static class HomeBench
{
    const int Games = 50, Rounds = 5;

    public static void Run() => GameBench.Play(Measure);

    static void Measure(HeadlessHost host, WindowSurface surface)
    {
        GameBench.StartAsNewPlayer(host);
        host.WaitUntil(() => Scene.Current.Find("HomeScreen") != null, 60);
        FTUEManager.Instance.AbortFTUE();
        Task? created = null;
        Engine.Post(() => created = CreateGames());
        // The task stays null until the engine has run the posted action, and the pattern counts
        // that as not finished.
        host.WaitUntil(() => created is { IsCompleted: true }, 120);
        for (var i = 0; i < 30; i++) EngineBench.Frame(host, surface);

        var page = GameStateManager.GetHomeScreenFromStack()!.HomeTabPage;
        var longest = Enumerable.Range(0, Rounds).Max(_ => Rebuild());
        Report($"home with {page.TurnsMenu.Items.Count(item => item.GameId != "")} games, built and shown",
            longest, 100, "ms");
        EngineBench.Scroll(host, surface, page.Object.Find("Scroll")!.Get<ScrollView>()!, "home");

        double Rebuild()
        {
            host.Advance(1);
            var began = Stopwatch.GetTimestamp();
            page.Rebuild();
            // Adds the frame that follows, so drawing the new items counts along with building
            // them.
            return Stopwatch.GetElapsedTime(began).TotalMilliseconds + EngineBench.Frame(host, surface);
        }
    }

    static async Task CreateGames()
    {
        var bots = BotManager.Instance.ChooseBots(Games);
        // Tops up from the games already there, and the modulo reuses bots when fewer than 50 were
        // chosen.
        for (var i = GameManager.Instance.GetNumberOfTotalGames(); i < Games; i++)
            await GameManager.Instance.CreateGame(bots[i % bots.Count].BotMetaData.ID, GameType.BOT, GameSource.SEARCH);
    }
}
