/*
 * Measures how fast tracks are written and read, what a pointer move costs on the canvas, and
 * whether a fast replay slows down as it goes on. MeasureTracks comes first and needs no host; the
 * parser it returns holds the commands that FastForward replays at the end. Draw and FastForward
 * share one canvas, which each sets up anew with Init, first for local drawing and then for remote
 * playback.
 */
using System.Diagnostics;
using System.Numerics;
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Turns;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>Tracks, and the canvas under a hand that draws for long with the broadest pencil.</summary>
static class TurnsBench
{
    const int Jumbo = 3;

    public static void Run()
    {
        var track = MeasureTracks();
        using var host = Stage.Open();
        DrawingHandler canvas;
        DrawingToolsMenu tools;
        using (Scene.Build())
        {
            canvas = DrawingHandler.Build(CanvasRoot.Root.Group("Canvas").At(0, 252, 1080, 960));
            canvas.drawingToolsMenu = tools = DrawingToolsMenu.Build(
                CanvasRoot.Root.Group("Footer").At(0, 1212, 1080, DrawingToolsMenu.Height));
        }
        host.Step();
        Draw(host, canvas, tools);
        FastForward(host, canvas, track);
    }

    /// <summary>Writes and reads the longest legal track: all sorts of strokes with the broadest pencil.</summary>
    static DrawingParser MeasureTracks()
    {
        // The length is a power of two, so that the mask in the writing loop can wrap the index:
        // 65536 becomes 0 again.
        var moves = new DrawingCommand[1 << 16];
        // The fixed seed gives the same track in each run, which keeps the figures comparable.
        var random = new Random(1);
        var at = new Vector2(500, 500);
        for (var i = 0; i < moves.Length; i++)
        {
            // Each fifth step may reach 120 units along an axis, the others 7, so short and long
            // distances both occur. The upper bound of Next is exclusive, hence the 1 added to it.
            var reach = i % 5 == 0 ? 120 : 7;
            at = Vector2.Clamp(at + new Vector2(random.Next(-reach, reach + 1), random.Next(-reach, reach + 1)),
                Vector2.Zero, new(1079, 959));
            // Strokes are 50 commands long: pen down at 0, moves from 1 to 48, pen up at 49.
            moves[i] = new()
            {
                Type = i % 50 == 0
                    ? DrawingCommandType.PenDown
                    : i % 50 == 49 ? DrawingCommandType.PenUp : DrawingCommandType.MovePen,
                PenPosition = at,
            };
        }
        var recorder = new DrawingRecorder();
        var write = Best(() =>
        {
            // Without the reset a repeated round would find the recorder full and write next to
            // nothing.
            recorder.Reset();
            recorder.RecordCommand(new() { Type = DrawingCommandType.SetDrawingSize, DrawingSize = new(1080, 960) });
            recorder.RecordCommand(new() { Type = DrawingCommandType.SetPenSize, PenSize = 120 });
            for (var i = 0; !recorder.IsFull; i++)
            {
                recorder.UpdateTime(0.017f);
                recorder.RecordCommand(moves[i & (moves.Length - 1)]);
            }
        });
        var drawing = new DrawingParser();
        drawing.SetBuffer(recorder.DrawingBuffer);
        var read = Best(drawing.ReadCommands);
        foreach (var (name, time) in new[] { ("writing tracks", write), ("reading tracks", read) })
        {
            // Bytes per millisecond divided by 1000 are megabytes a second: 1,000,000 bytes in 10
            // ms give 100.
            var speed = recorder.DrawingBuffer.Length / time / 1000;
            Report(name, speed >= 100, $"{speed:0} MB a second (at least 100)");
        }
        return drawing;
    }

    /// <summary>Ten minutes of curves with the broadest pencil, a stroke every second.</summary>
    static void Draw(HeadlessHost host, DrawingHandler canvas, DrawingToolsMenu tools)
    {
        var recorder = new DrawingRecorder();
        canvas.Init(DrawingMode.Local, recorder);
        tools.OnPencilSizeBtnClicked(Jumbo);
        var times = new List<double>();
        var before = 0L;
        // 36000 frames at 60 a second make ten minutes, or 600 strokes of 60 frames.
        for (var frame = 0; frame < 10 * 60 * 60; frame++)
        {
            // Pointer places count from the bottom. The middle of the canvas lies 252 + 480 = 732
            // below the top, so at 1188 here; swings of 480 and 420 keep the hand within the
            // canvas.
            var place = new Vector2(540 + 480 * MathF.Sin(frame * 0.11f), 1920 - 732 + 420 * MathF.Cos(frame * 0.071f));
            var action = (frame % 60) switch
            {
                0 => PointerAction.Down,
                59 => PointerAction.Up,
                _ => PointerAction.Move,
            };
            var start = Stopwatch.GetTimestamp();
            PointerInput.Feed(action, place);
            // Only the handling of the move is timed, not the frame after it: 58 values for each
            // stroke, 34800 in all.
            if (action == PointerAction.Move) times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            recorder.UpdateTime(HeadlessHost.FrameSeconds);
            host.Step();
            // The first minute is left out, so buffers that grow once do not count as a leak.
            // Passing true collects garbage before reading.
            if (frame == 60 * 60) before = GC.GetTotalMemory(true);
        }
        // This is the managed heap alone. It includes the list of times, whose 34800 values take
        // about 0.3 MB.
        var growth = (GC.GetTotalMemory(true) - before) / 1048576.0;
        times.Sort();
        Report("a pointer move with the broadest pencil, 99 % within", times[times.Count * 99 / 100] < 1,
            $"{times[times.Count * 99 / 100]:0.00} ms (at most 1)");
        Report("memory gained in nine more minutes of drawing", growth < 1, $"{growth:0.0} MB (at most 1)");
    }

    static void FastForward(HeadlessHost host, DrawingHandler canvas, DrawingParser drawing)
    {
        GameConstants.PlaybackFFSpeed = PlaybackSpeeds.MEDIUM;
        canvas.Init(DrawingMode.Remote);
        canvas.Playback.StartPlayback(drawing);
        canvas.Playback.EnableFastPlay = true;
        var times = new List<double>();
        // Playback ends the loop by disabling itself, so the number of frames depends on the track
        // and the speed.
        while (canvas.Playback.Enabled)
        {
            var start = Stopwatch.GetTimestamp();
            host.Step();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        // Comparing the two halves shows whether frames get slower as the picture fills. Order
        // returns a sorted sequence and leaves the list in the order of time, which TakeLast
        // relies on.
        var half = times.Count / 2;
        var (first, last) = (
            times.Take(half).Order().ElementAt(half * 9 / 10), times.TakeLast(half).Order().ElementAt(half * 9 / 10));
        Report($"90 % of the frames of a fast replay, {drawing.DrawingCommands.Count} commands",
            Math.Max(first, last) < 4, $"{first:0.00} ms at the beginning, {last:0.00} at the end (at most 4)");
    }
}
