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
        page.Add<VFXManager>();
        pad.canvas = DrawingHandler.Build(page.Group("Canvas").At(0, 252, 1080, 960));
        pad.canvas.drawingToolsMenu = DrawingToolsMenu.Build(page.Group("Footer").At(0, 1212, 1080, DrawingToolsMenu.Height));
        pad.canvas.OnFinishCallback += pad.Replay;
        pad.replay = DrawingHandler.Build(page.Group("Replay").At(0, 252, 1080, 960));
        pad.replay.Object.Active = false;
        var header = page.PhaseHeader("Header", Tone.Tomato, "Lighthouse");
        header.Line.DifficultyTag("Difficulty", "Medium", 2, Tone.Tomato);
        pad.progress = page.ProgressBar("Progress", 0, Tone.Sun).At(0, 238, 1080, 14);
        (pad.progress.Well, pad.progress.WellEdge) = (Tone.Tomato.Edge, Tone.Tomato.Edge);
    }

    protected override void Started()
    {
        recorder.RecordCurrentDrawingData("GEN", "LIGHTHOUSE", 2, 1);
        canvas.Init(DrawingMode.Local, recorder);
    }

    protected override void Update()
    {
        recorder.UpdateTime(Engine.DeltaTime);
        if (replay.Playback.IsRunning) progress.Value = replay.Playback.Progress;
    }

    void Replay()
    {
        var drawing = new DrawingParser();
        drawing.SetBuffer(recorder.DrawingBuffer);
        drawing.ReadCommands();
        replay.Object.Active = true;
        replay.Init(DrawingMode.Remote);
        replay.Playback.StartPlayback(drawing, () =>
        {
            (replay.Object.Active, progress.Value) = (false, 0);
            canvas.EnableDrawingControls();
        });
    }
}
