/*
 * Measures how the events tab and solo page open, how long the robot takes to answer strokes, and
 * how fast and large its model is. Run brings a new player to the home screen, registers a solo
 * event, times the two openings and starts a game. MeasureAnswers needs that running game, because
 * it takes the drawing screen from the current scene. MeasureModel builds a predictor of its own
 * and times it without a screen. All results go out through Report with their limits.
 */
using System.Diagnostics;
using System.Numerics;
using Pictaro.App;
using Pictaro.Events;
using Pictaro.Screens;
using Pictaro.Solo;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>The events tab, and how fast the robot answers.</summary>
static class SoloBench
{
    const int Strokes = 500, StrokesPerSheet = 5, WarmUp = 50;

    /// <summary>Across the whole paper, so that the crop is as large as it gets. No riddle is won by it.</summary>
    static readonly Vector2[] zigzag =
        [.. Enumerable.Range(0, 8).Select(i => new Vector2(40 + i * 140, i % 2 == 0 ? 620 : 1500))];

    public static void Run() => GameBench.Play((host, surface) =>
    {
        GameBench.StartAsNewPlayer(host);
        host.WaitUntil(() => Game.IsRunning && GameStateManager.Instance.Current<GameStateHome>(), 60);
        // Tutorial and popups go before anything is timed, or their own drawing would be part of
        // the figures.
        FTUEManager.Instance.AbortFTUE();
        while (PopupManager.Instance.CloseActivePopup(checkIfAndroidBackClose: false)) host.Advance(0.5);
        EventManager.AddEventManagerAndRemoveIfExisting(new SoloEventManager(new("variant1", UnlockLevel: 1)));

        // The very first frames prepare the graphics card.
        Longest(() => { });
        Report("events tab for the first time, longest frame",
            Longest(() => GameStateManager.GetToHomeScreen()!.GoToEventsTab()), 50, "ms");
        Report("solo page for the first time, longest frame", Longest(SoloFeatureUIState.Open), 50, "ms");
        SoloGameManager.Instance.StartGame();
        MeasureAnswers(host, surface);
        MeasureModel();

        // The action runs outside the frames, so its own time is added to the slowest of the 30
        // frames that follow it.
        double Longest(Action start) =>
            Best(start, rounds: 1) + Enumerable.Range(0, 30).Max(_ => EngineBench.Frame(host, surface));
    });

    static void MeasureAnswers(HeadlessHost host, WindowSurface surface)
    {
        var screen = Scene.Current.FindComponent<SoloDrawingScreen>()!;
        List<double> answers = [], frames = [];
        long before = 0;
        for (var stroke = 0; stroke < Strokes; stroke++)
        {
            // Memory is first read after 50 strokes, so what is allocated once at the start does
            // not count; the gain covers the other 450.
            if (stroke == WarmUp) before = Memory();
            // Clears at strokes 0, 5, 10 and so on, so a sheet holds at most five zigzags.
            if (stroke % StrokesPerSheet == 0) screen.OnTrashClicked();
            host.Drag(0.2, zigzag);
            host.Advance(0.9);
            EngineBench.Frame(host, surface);
            var asked = Stopwatch.GetTimestamp();
            // The start time moves on with each frame until a prediction is seen under way. The
            // answer is thus timed from the beginning of the frame that started it, without the
            // wait before.
            for (var isAsked = false; screen.isDelayBeforePassingToModel; isAsked |= AIManager.Instance.predictionInProgress)
            {
                if (!isAsked) asked = Stopwatch.GetTimestamp();
                frames.Add(EngineBench.Frame(host, surface));
            }
            answers.Add(Stopwatch.GetElapsedTime(asked).TotalMilliseconds);
        }
        ReportTimes("from the end of the wait to the robot's answer", answers, 50);
        ReportTimes("frames meanwhile", frames, 16);
        Report($"memory gained in {Strokes - WarmUp} strokes", (Memory() - before) / 1048576.0, 20, "MB");

        static void ReportTimes(string what, List<double> times, double limit)
        {
            // Sorts in place, then reads by rank: of 500 answers, index 250 is the middle one and
            // index 495 leaves four slower ones. An empty list would throw.
            times.Sort();
            Report($"{what} (mostly {times[times.Count / 2]:0.#} ms), 99 of 100",
                times[times.Count * 99 / 100], limit, "ms");
        }
    }

    static void MeasureModel()
    {
        var model = Assets.Bytes("models/doodles.onnx")!;
        var predictor = new DrawingPredictor(model, Assets.Text("models/doodles.txt")!.Split('\n').Length);
        var input = new float[ModelInput.Side * ModelInput.Side];
        Report("one inference", Best(() => predictor.Invoke(input)), 5, "ms");
        Report("the model", model.Length / 1048576.0, 2, "MB");
    }

    /// <summary>Pictures and tensors lie outside the managed heap.</summary>
    static long Memory()
    {
        // The collection finds unreachable wrappers and their finalizers give back native memory.
        // Only after both does the working set, which covers the whole process, tell what is still
        // held.
        GC.Collect(2, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        GC.WaitForPendingFinalizers();
        return Environment.WorkingSet;
    }
}
