using Pictaro.Turns;

namespace Game.Tests.Turns;

/// <summary>
/// A canvas with its tools on a screen, and the recorder of what happens there. Places are pixels of the canvas.
/// </summary>
sealed class Drawing : IDisposable
{
    const float Top = 252;

    public Drawing()
    {
        using (Scene.Build())
        {
            Canvas = DrawingHandler.Build(CanvasRoot.Root.Group("Canvas").At(0, Top, 1080, 960));
            Canvas.drawingToolsMenu = Tools = DrawingToolsMenu.Build(
                CanvasRoot.Root.Group("Footer").At(0, 1212, 1080, DrawingToolsMenu.Height));
        }
        Host.Step();
        Recorder.RecordCurrentDrawingData("GEN", "CAT", 1, 1);
        Canvas.Init(DrawingMode.Local, Recorder);
    }

    public HeadlessHost Host { get; } = Stage.Open();
    public DrawingHandler Canvas { get; }
    public DrawingToolsMenu Tools { get; }
    public DrawingRecorder Recorder { get; } = new();

    public byte[] Picture => Canvas.drawingSurface.Target!.ReadRgba();

    public void Stroke(double seconds, params ReadOnlySpan<Vector2> way)
    {
        var places = way.ToArray();
        for (var i = 0; i < places.Length; i++) places[i].Y += Top;
        Host.Drag(seconds, places);
        Recorder.UpdateTime((float)seconds);
    }

    public void Click(string name) => Host.Click(CanvasRoot.Root.Find(name)!);

    /// <summary>The colour of a pixel, as 0xRRGGBB.</summary>
    public int At(int x, int y) => (int)(Canvas.drawingSurface.Target!.Pixels[y * 1080 + x] & 0xFFFFFF);

    /// <summary>A second canvas on which the track appears, at once or in its own time.</summary>
    public DrawingHandler Replay(ByteArray track, bool fast = true, Action? completed = null)
    {
        DrawingHandler canvas;
        using (Scene.Build()) canvas = DrawingHandler.Build(CanvasRoot.Root.Group("Replay").At(0, Top, 1080, 960));
        Host.Step();
        canvas.Init(DrawingMode.Remote);
        canvas.Playback.StartPlayback(TrackTests.Read(track), completed);
        canvas.Playback.EnableFastPlay = fast;
        if (fast) Assert.True(Host.WaitUntil(() => !canvas.Playback.Enabled, 60));
        return canvas;
    }

    public void Dispose() => Host.Dispose();
}
