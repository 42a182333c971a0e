using System.Diagnostics;
using System.Reflection;
using Pictaro.App;
using Pictaro.Economy;
using Pictaro.Player;
using Pictaro.Screens;
using Pictaro.Social;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>The frames in which something new is shown for the first time, which are the longest ones.</summary>
static class GameBench
{
    public const string Accept = "GDPRWelcome/Window/Box/Buttons/Accept";

    const double Limit = 16;
    const string Popups = "Popups/";

    public static void Run() => Play(Measure);

    /// <summary>With a window, and a new back end as players run it.</summary>
    public static void Play(Action<HeadlessHost, WindowSurface> measure, float scale = 0.5f) =>
        WithBackEnd(_ => EngineBench.InWindow(measure, scale));

    static ServerProcess? backEnd;

    /// <summary>The folder goes afterwards.</summary>
    public static void WithBackEnd(Action<string> measure)
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-bench-").FullName;
        backEnd = ServerProcess.Start(folder).GetAwaiter().GetResult();
        try
        {
            AppSettings.BackEnd = new(backEnd.Address);
            measure(folder);
        }
        finally
        {
            backEnd.Dispose();
        }
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>While it runs, nobody else gets at its data.</summary>
    public static void WhileItIsAway(string folder, Action change)
    {
        backEnd!.Dispose();
        change();
        backEnd = ServerProcess.Start(folder, AppSettings.BackEnd.Port).GetAwaiter().GetResult();
    }

    /// <summary>Up to the terms, which are accepted.</summary>
    public static void StartAsNewPlayer(HeadlessHost host)
    {
        // A player sits through the loading screen, which takes no time on the clock of this host.
        GameScene.WarmUp().Wait();
        GameScene.Register();
        Scene.Load(Bootstrap.SceneName);
        host.WaitUntil(() => Scene.Current.Find(Accept) != null, 60);
        host.Advance(0.5);
        host.Click(Scene.Current.Find(Accept)!);
    }

    /// <summary>Neither they nor a question come in the way.</summary>
    public static void SkipTutorials()
    {
        FTUEManager.Instance.SetFTUECompleted(NameQuestion.Asked);
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
    }

    static void Measure(HeadlessHost host, WindowSurface surface)
    {
        StartAsNewPlayer(host);
        while (!Game.IsRunning || Game.Instance.LoadingPercentage < 99) EngineBench.Frame(host, surface);
        Report("home for the first time, longest frame", Longest(60, () => { }), 100, "ms");

        FTUEManager.Instance.AbortFTUE();
        var home = Scene.Current.FindComponent<HomeScreen>()!;
        Report("switching a tab, longest frame", Enum.GetValues<TabPageIndex>()
            .Max(tab => Longest(20, () => home.Select(tab))), Limit, "ms");

        // The first tutorial would keep its pointer moving.
        FTUEManager.Instance.AbortFTUE();
        PopupManager.Instance.CloseActivePopup("intro_ftue");
        // Every tab has been seen by now, with the art book still closed.
        var book = ArtBookManager.Instance.artBookParams;
        book.ParseArtBookOnOffParamsFromOVRA(new(new Dictionary<string, string> { ["level"] = "1" }, "variant1"));
        Report("the open art book for the first time, longest frame",
            Longest(20, () => home.GoToArtBookTab()), 50, "ms");
        var (afterFew, afterMany) = (ObjectsAfter(5), ObjectsAfter(195));
        Report("objects and subscriptions to the second after 5 and 200 changes of tab", afterFew == afterMany,
            $"{afterFew} and {afterMany}");

        var wallet = PlayerManager.Instance.SecurePlayerBlob.Data;
        wallet.PurchasedProductExpiryTimestamps["meadow"] = [SessionManager.ServerTime + 3000];
        Longest(60, () => home.Select(TabPageIndex.SHOP));
        var (drawn, load) = Rest(seconds: 10);
        Report("the shop with a countdown, pictures in ten seconds", drawn, 11, "");
        Report("the shop with a countdown", load, 2, "% of a core");
        home.GoToMainTab();

        var opened = new List<(double Time, string Id)>();
        foreach (var id in Templates.Paths.Where(path => path.StartsWith(Popups))
            .Select(path => path[Popups.Length..]).ToArray())
        {
            opened.Add((Longest(30, () => PopupManager.Instance.Show(id)), "opening " + id));
            opened.Add((Longest(30, () => PopupManager.Instance.CloseActivePopup(id)), "closing " + id));
        }
        var (time, what) = opened.Max();
        Report($"popups, longest frame ({what})", time, Limit, "ms");

        Report("a rewarded ad, longest frame", Longest(330, ShowAd), 50, "ms");

        // What starts it happens in the first frame.
        double Longest(int frames, Action start)
        {
            var began = Stopwatch.GetTimestamp();
            start();
            var first = Stopwatch.GetElapsedTime(began).TotalMilliseconds + Frame();
            return Math.Max(first, Enumerable.Range(1, frames - 1).Max(_ => Frame()));
        }

        (int, int) ObjectsAfter(int changes)
        {
            for (var change = 0; change < changes; change++)
                Longest(2, () => home.Select((TabPageIndex)(change % 5 + 1)));
            var beat = PeriodicUpdate.PerSecondBeat;
            var listeners = beat.GetType().GetField("HeartBeat", BindingFlags.NonPublic | BindingFlags.Instance)!;
            var subscriptions = (listeners.GetValue(beat) as Action)?.GetInvocationList().Length ?? 0;
            return (home.Object.GetAllBelow<Component>(true).Count(), subscriptions);
        }

        // As in the window, a frame is only drawn when something has changed.
        (int Drawn, double Percent) Rest(int seconds)
        {
            var (drawn, milliseconds) = (0, 0.0);
            for (var frame = 0; frame < 60 * seconds; frame++)
            {
                Engine.NeedsDrawing = false;
                milliseconds += Best(() => host.Step(), rounds: 1);
                if (!Engine.NeedsDrawing) continue;
                drawn++;
                milliseconds += Frame();
                frame++;
            }
            return (drawn, milliseconds / seconds / 10);
        }

        static void ShowAd()
        {
            if (!AdManager.Instance.ShowRewardedAdIfApplicable(AdSurfacingPoint.DEBUG_MENU, null, "bench"))
                throw new InvalidOperationException("No ad was loaded.");
        }

        double Frame()
        {
            // The host would wait for answers within the frame.
            while (WebCall.UnderWay > 0) Thread.Sleep(0);
            return EngineBench.Frame(host, surface);
        }
    }
}
