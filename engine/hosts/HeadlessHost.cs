namespace Vaelo;

/// <summary>
/// Runs the frame loop without a window, on a clock that only moves when it is told to, so that minutes of a game pass in
/// a moment. Used by tests and by scripted runs.
/// </summary>
public sealed class HeadlessHost : IDisposable
{
    public const float FrameSeconds = 1 / 60f;

    readonly string? ownFolder;
    double now;

    /// <summary>Without settings the profile is a new folder that goes with the host.</summary>
    public HeadlessHost(EngineSettings? settings = null)
    {
        if (settings == null) ownFolder = Directory.CreateTempSubdirectory("vaelo-").FullName;
        Clock.MoveTo(0);
        Engine.Start(settings ?? new EngineSettings { DataFolder = ownFolder! });
    }

    /// <summary>One frame that lasts this long.</summary>
    public void Step(double seconds = FrameSeconds)
    {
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

    /// <summary>Frames until the condition holds; false when the seconds ran out before.</summary>
    public bool WaitUntil(Func<bool> condition, double seconds = 10)
    {
        for (var end = now + seconds; !condition(); Step())
        {
            if (now > end) return false;
            // Gives other threads and programs a chance to deliver what is waited for.
            Thread.Sleep(1);
        }
        return true;
    }

    public void Dispose()
    {
        Engine.Stop();
        Clock.MoveTo(null);
        if (ownFolder != null) Directory.Delete(ownFolder, recursive: true);
    }
}
