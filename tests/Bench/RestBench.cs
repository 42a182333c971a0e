/*
 * Measures how much processor time the game takes when left alone in a real window, first at home
 * and then paused as if minimised. Run starts the desktop host with a back end and adds this
 * component, whose Measure then runs as a coroutine: it accepts the opening prompt, waits for
 * initialization, skips the tutorials, takes both figures and quits.
 */
using Pictaro.App;
using Pictaro.Screens;
using SkiaSharp;
using Vaelo;

namespace Bench;

/// <summary>The game in its window and on the real clock, while nobody touches it.</summary>
sealed class RestBench : Component
{
    /// <summary>Seconds: for the start to be over, and for each figure.</summary>
    const float Settling = 20, Measuring = 30;

    public static void Run() => GameBench.WithBackEnd(folder =>
        DesktopHost.Run(new() { DataFolder = Path.Combine(folder, "player") }, SKColors.Black, _ => { }, () =>
        {
            _ = GameScene.WarmUp();
            GameScene.Register();
            Scene.Load(Bootstrap.SceneName);
            // The object has to outlive the scene it is made in, since the coroutine goes on
            // through the change to the home screen.
            new SceneObject("Bench").Add<RestBench>().Object.KeepAcrossScenes();
        }));

    protected override void Started() => Run(Measure());

    static IEnumerator<object?> Measure()
    {
        while (Scene.Current.Find(GameBench.Accept) == null) yield return null;
        yield return new WaitSeconds(1);
        // The centre's y is flipped against the canvas height and scaled before it is fed as
        // input: at height 1000, 300 becomes 700 before scaling.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find(GameBench.Accept)!);
        foreach (var action in new[] { PointerAction.Down, PointerAction.Up, PointerAction.Leave })
            InputQueue.Feed(action, new System.Numerics.Vector2(x, CanvasRoot.Height - y) * CanvasRoot.ScaleFactor);
        while (!Game.Instance.isInitializationDone) yield return null;
        GameBench.SkipTutorials();

        foreach (var (isMinimised, limit) in new[] { (false, 1), (true, 0.3) })
        {
            Engine.SetPaused(isMinimised);
            // By the real clock, since the game's own lags while it is minimised.
            for (var until = Engine.RealTime + Settling; Engine.RealTime < until;) yield return null;
            if (!GameStateManager.Instance.Current<GameStateHome>())
                throw new InvalidOperationException("No way home.");
            var (before, began) = (Environment.CpuUsage.TotalTime, Engine.RealTime);
            while (Engine.RealTime < began + Measuring) yield return null;
            // Processor seconds per real second: 0.15 s over 30 s is 0.005, shown as 0.5 % of a
            // core, within the limit of 1 at home but above the 0.3 for minimised.
            var load = (Environment.CpuUsage.TotalTime - before).TotalSeconds / (Engine.RealTime - began);
            Figures.Report(isMinimised ? "minimised" : "idle at home", load * 100, limit, "% of a core");
        }
        Engine.Quit();
    }
}
