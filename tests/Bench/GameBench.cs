using Pictaro.App;
using Pictaro.Screens;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>The frames in which something new is shown for the first time, which are the longest ones.</summary>
static class GameBench
{
    const double Limit = 16;
    const string Popups = "Popups/";

    public static void Run() => EngineBench.InWindow(static (host, surface) =>
    {
        GameScene.Register();
        Scene.Load(Bootstrap.SceneName);
        // As long as the loading bar takes at least.
        Longest(200, () => { });
        Report("home for the first time, longest frame", Longest(30, () => GameStateManager.Home()), 100, "ms");

        var home = Scene.Current.FindComponent<HomeScreen>()!;
        Report("switching a tab, longest frame", Enum.GetValues<HomeTab>().Max(tab => Longest(20, () => home.Select(tab))), Limit, "ms");

        var opened = new List<(double Time, string Id)>();
        foreach (var id in Templates.Paths.Where(path => path.StartsWith(Popups)).Select(path => path[Popups.Length..]).ToArray())
        {
            opened.Add((Longest(30, () => PopupManager.Instance!.Show(id)), "opening " + id));
            opened.Add((Longest(30, () => PopupManager.Instance!.CloseActivePopup(id)), "closing " + id));
        }
        var (time, what) = opened.Max();
        Report($"popups, longest frame ({what})", time, Limit, "ms");

        // What starts it happens in the first frame.
        double Longest(int frames, Action start)
        {
            var began = System.Diagnostics.Stopwatch.GetTimestamp();
            start();
            var longest = System.Diagnostics.Stopwatch.GetElapsedTime(began).TotalMilliseconds + EngineBench.Frame(host, surface);
            for (var i = 1; i < frames; i++) longest = Math.Max(longest, EngineBench.Frame(host, surface));
            return longest;
        }
    });
}
