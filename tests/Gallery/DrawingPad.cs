/*
 * Lays out a small drawing game on a gallery page: a canvas with its tools, and a hidden second
 * canvas in the same place for the replay. Build wires the parts, Started hands the recorder to
 * the canvas, and Update keeps the recorder's clock and the bar moving. When the canvas reports
 * that it is finished, Replay parses the recorder's buffer and plays it on the second canvas.
 * Sketch works the same pad from outside, by clicks and drags of a headless host.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Turns;
using Vaelo;

namespace Gallery;

/// <summary>A canvas with its tools to try out. Sending shows the drawing as its recording tells it.</summary>
sealed class DrawingPad : Component
{
    readonly DrawingRecorder recorder = new();
    DrawingHandler canvas = null!, replay = null!;
    ProgressBar progress = null!;

    public static void Build(SceneObject page)
    {
        var pad = page.Add<DrawingPad>();
        pad.canvas = DrawingHandler.Build(page.Group("Canvas").At(0, 252, 1080, 960));
        pad.canvas.drawingToolsMenu = DrawingToolsMenu.Build(
            page.Group("Footer").At(0, 1212, 1080, DrawingToolsMenu.Height));
        pad.canvas.OnFinishCallback += pad.Replay;
        pad.replay = DrawingHandler.Build(page.Group("Replay").At(0, 252, 1080, 960));
        pad.replay.Object.Active = false;
        var header = page.PhaseHeader("Header", Tone.Tomato, "Lighthouse");
        header.Line.DifficultyTag("Difficulty", "Medium", 2, Tone.Tomato);
        Pages.Introduce(header.Players);
        header.Players.MyPen.Active = true;
        pad.progress = page.ProgressBar("Progress", 0, Tone.Sun).At(0, 238, 1080, 14);
        (pad.progress.Well, pad.progress.WellEdge) = (Tone.Tomato.Edge, Tone.Tomato.Edge);
    }

    /// <summary>
    /// Draws a drawing of content/drawings as a player would: with the tools and one stroke after the other.
    /// </summary>
    public static void Sketch(HeadlessHost host, string name)
    {
        foreach (var line in File.ReadLines(Path.Combine(Engine.ContentFolder, "drawings", name + ".strokes")))
        {
            // Two kinds of line: "pen 30 colour" chooses a pencil and its colour, anything else is
            // one stroke written as "x,y x,y".
            if (line.Split(' ') is ["pen", var size, var color])
            {
                // The place of the size in the second list picks the name in the first: "60" is at
                // 2, so Size_Thick. A size that isn't listed gives -1, and the lookup throws.
                Pick("Pencil", "PencilMenu",
                    o =>
                        o.Name == new[] { "Size_Fine", "Size_Medium", "Size_Thick", "Size_Jumbo" }[Array.IndexOf(
                            ["16", "30", "60", "120"], size)]);
                Pick("ToolsHorizontalLayoutGroup/Color", "colorSwatchContainer",
                    o => o.Get<ColorSwatch>()?.SwatchColor == Color.Parse(color));
                continue;
            }
            // Points count from the canvas, which Build puts 252 below the top of the page: "0,0"
            // is dragged at 0, 252.
            var way = line.Split(' ').Select(place => place.Split(','))
                .Select(at => new System.Numerics.Vector2(int.Parse(at[0]), int.Parse(at[1]) + 252)).ToArray();
            // Sixty steps take a second, so 61 points last 1 s. A single point is doubled to a
            // drag that goes nowhere.
            host.Drag((way.Length - 1) / 60f, way.Length > 1 ? way : [way[0], way[0]]);
        }

        void Pick(string tool, string menu, Func<SceneObject, bool> choice)
        {
            host.Click(CanvasRoot.Root.Find(tool)!);
            host.Advance(0.3);
            host.Click(
                CanvasRoot.Root.Find(menu)!.GetAllBelow<CvButton>().First(button => choice(button.Object)).Object);
        }
    }

    protected override void Started()
    {
        recorder.RecordCurrentDrawingData("GEN", "LIGHTHOUSE", 2, 1);
        canvas.Init(DrawingMode.Local, recorder);
    }

    protected override void Update()
    {
        recorder.UpdateTime(Engine.DeltaTime);
        // Written only while the replay runs, so that the 0 set at its end stays.
        if (replay.Playback.IsRunning) progress.Value = replay.Playback.Progress;
    }

    void Replay()
    {
        var drawing = new DrawingParser();
        drawing.SetBuffer(recorder.DrawingBuffer);
        drawing.ReadCommands();
        replay.Object.Active = true;
        replay.Init(DrawingMode.Remote);
        // Runs when the playback is over: the replay gives way to the canvas, which can then be
        // drawn on again.
        replay.Playback.StartPlayback(drawing, () =>
        {
            (replay.Object.Active, progress.Value) = (false, 0);
            canvas.EnableDrawingControls();
        });
    }
}
