using System.Diagnostics;

namespace Vaelo;

/// <summary>
/// Runs the frame loop without a window, on a clock that only moves when it is told to, so that minutes of a game pass
/// in a moment. Places are canvas units from the top left, as one reads them off a picture of the screen.
/// </summary>
public sealed class HeadlessHost : IDisposable
{
    public const float FrameSeconds = 1 / 60f;

    /// <summary>
    /// Real time after which a web call does not hold the clock any longer, and the same for calls beside one that
    /// hangs.
    /// </summary>
    static readonly TimeSpan longestCall = TimeSpan.FromSeconds(10), callBesideHanging = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Real time in which other programs may still deliver what is waited for when the game's time is up.
    /// </summary>
    static readonly TimeSpan longestDelivery = TimeSpan.FromSeconds(20);

    readonly string? ownFolder;
    readonly Platform platform = new();
    readonly float scale;
    double now;
    int hanging;
    volatile bool isCallHeld;

    /// <summary>
    /// Without settings the profile is a new folder that goes with the host. Pictures have this many pixels per canvas
    /// unit.
    /// </summary>
    public HeadlessHost(EngineSettings? settings = null, float scale = 1)
    {
        if (settings == null) ownFolder = Directory.CreateTempSubdirectory("vaelo-").FullName;
        this.scale = scale;
        CanvasRoot.ScaleFactor = scale;
        Clock.MoveTo(0);
        Engine.Platform = platform;
        Engine.Start(settings ?? new EngineSettings { DataFolder = ownFolder! });
        BetweenFrames.Enter();
    }

    /// <summary>Addresses and folders that the game has opened.</summary>
    public IReadOnlyList<string> Opened => platform.Opened;

    /// <summary>
    /// One of the calls under way is being held up, and the clock waits for the others alone. From any thread.
    /// </summary>
    public bool IsCallHeld { get => isCallHeld; set => isCallHeld = value; }

    /// <summary>One frame that lasts this long.</summary>
    public void Step(double seconds = FrameSeconds)
    {
        AwaitWeb();
        now += seconds;
        Clock.MoveTo(now);
        Engine.BeginFrame();
        Engine.EndFrame();
    }

    /// <summary>As many frames as fill the time.</summary>
    public void Advance(double seconds)
    {
        for (var left = Math.Round(seconds / FrameSeconds); left > 0; left--) Step();
    }

    /// <summary>
    /// Frames until the condition holds; false when the seconds ran out before, here and on the real clock.
    /// </summary>
    public bool WaitUntil(Func<bool> condition, double seconds = 10)
    {
        var patience = Math.Min(seconds, longestDelivery.TotalSeconds);
        var end = now + seconds;
        for (var began = Stopwatch.GetTimestamp(); !condition();)
        {
            if (now > end && Stopwatch.GetElapsedTime(began).TotalSeconds > patience) return false;
            Thread.Sleep(1);
            // A busy machine is slow to deliver. The game's time all but stands still meanwhile, or others would run
            // out.
            Step(now > end ? FrameSeconds / 1000 : FrameSeconds);
        }
        return true;
    }

    public void Move(float x, float y) => Feed(PointerAction.Move, x, y);

    public void Click(float x, float y)
    {
        Feed(PointerAction.Move, x, y);
        Feed(PointerAction.Down, x, y);
        Step();
        Feed(PointerAction.Up, x, y);
        Step();
    }

    public void Click(SceneObject target)
    {
        var (x, y) = Centre(target);
        Click(x, y);
    }

    /// <summary>Presses at the first place, moves through all of them in the given time and lets go.</summary>
    public void Drag(double seconds, params ReadOnlySpan<Vector2> way)
    {
        Feed(PointerAction.Move, way[0].X, way[0].Y);
        Feed(PointerAction.Down, way[0].X, way[0].Y);
        Step();
        var frames = Math.Max(way.Length - 1, (int)Math.Round(seconds / FrameSeconds));
        for (var frame = 1; frame <= frames; frame++)
        {
            var along = (float)frame / frames * (way.Length - 1);
            var leg = Math.Min((int)along, way.Length - 2);
            var place = Vector2.Lerp(way[leg], way[leg + 1], along - leg);
            Feed(PointerAction.Move, place.X, place.Y);
            Step();
        }
        Feed(PointerAction.Up, way[^1].X, way[^1].Y);
        Step();
    }

    public void Press(Key key, bool shift = false, bool control = false)
    {
        Keys.Feed(new Typing(key, Shift: shift, Control: control));
        Step();
    }

    public void Type(string text)
    {
        Keys.Feed(new Typing(Key.None, text));
        Step();
    }

    public void SetFocused(bool focused) => Engine.SetFocused(focused);

    /// <summary>As by the button in its frame.</summary>
    public void CloseWindow() => Engine.Close();

    public void SetMinimised(bool minimised) => Engine.SetPaused(minimised);

    /// <summary>The screen as it is now, as a PNG file.</summary>
    public byte[] Picture()
    {
        using var surface = SKSurface.Create(
            new SKImageInfo((int)(CanvasRoot.Width * scale), (int)(CanvasRoot.Height * scale)));
        surface.Canvas.Clear(SKColors.Black);
        TreePainter.Paint(surface.Canvas, scale);
        using var image = surface.Snapshot();
        using var png = image.Encode(SKEncodedImageFormat.Png, 100);
        return png.ToArray();
    }

    public void Dispose()
    {
        Engine.Stop(longestCall);
        BetweenFrames.End();
        Clock.MoveTo(null);
        if (ownFolder != null) Directory.Delete(ownFolder, recursive: true);
    }

    /// <summary>Where to click an object.</summary>
    public static (float X, float Y) Centre(SceneObject target)
    {
        Span<Vector2> corners = stackalloc Vector2[4];
        target.Box.WorldCorners(corners);
        var centre = (corners[0] + corners[2]) / 2;
        return (centre.X - CanvasRoot.Rect.X, CanvasRoot.Rect.YMax - centre.Y);
    }

    /// <summary>What a click at this place would hit.</summary>
    public SceneObject? Under(float x, float y) => HitTest.Top(ToScreen(x, y));

    Vector2 ToScreen(float x, float y) => new Vector2(x, CanvasRoot.Height - y) * scale;

    void Feed(PointerAction action, float x, float y) => InputQueue.Feed(action, ToScreen(x, y));

    /// <summary>
    /// The game's time stands still while the back end or the disk works, or it would run into its time-outs. Calls
    /// that hang are not waited for again.
    /// </summary>
    void AwaitWeb()
    {
        hanging = Math.Min(hanging, AwaitedCalls);
        var patience = hanging > 0 ? callBesideHanging : longestCall;
        for (var began = Stopwatch.GetTimestamp(); AwaitedCalls > hanging || Preferences.IsWriting; Thread.Sleep(1))
            if (Stopwatch.GetElapsedTime(began) > patience)
                hanging = AwaitedCalls;
    }

    int AwaitedCalls => Math.Max(0, WebCall.UnderWay - (isCallHeld ? 1 : 0));
}
