using System.Collections.Concurrent;
using System.ComponentModel;
using System.Diagnostics;

namespace Vaelo;

/// <summary>0 to 2, as the game's own connection checks number them.</summary>
public enum Reachability { None, Carrier, LocalNetwork }

/// <summary>What a program tells the engine about itself when it starts.</summary>
public sealed record EngineSettings
{
    public string ProductName { get; init; } = "Vaelo";
    public string AppVersion { get; init; } = "1.0.0";

    /// <summary>The product's name when not given.</summary>
    public string? WindowTitle { get; init; }

    /// <summary>Persistent folder of this player's profile.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Authored data; found beside the program when not given.</summary>
    public string? ContentFolder { get; init; }
}

/// <summary>
/// Facts and switches of the running program. All but <see cref="Post"/> and the logging belong to the main thread.
/// </summary>
public static partial class Engine
{
    public const string Version = "1.0.0";

    /// <summary>
    /// Longer frames count as this long for the game, so that a window held by its title bar skips nothing.
    /// </summary>
    const double LongestFrame = 1 / 3.0;

    /// <summary>Nothing else keeps the next frame waiting for so many seconds.</summary>
    const double ShortestSleep = 60;

    static readonly ConcurrentQueue<(Action Action, Era Era)> posted = [];
    static readonly List<Func<bool>> lastWork = [];
    static EngineSettings? settings;
    static Preferences? prefs;
    static double frameBegan, touched;
    static bool focusDue = true;
    static SynchronizationContext? outerContext;

    public static Thread MainThread { get; private set; } = Thread.CurrentThread;

    /// <summary>A test borrows its threads from the pool. One that it has given back does the work of others.</summary>
    public static bool IsMainThread => Thread.CurrentThread.IsThreadPoolThread
        ? SynchronizationContext.Current is Era or BetweenFrames
        : Thread.CurrentThread == MainThread;

    /// <summary>Seconds of this frame for the game, at most a third.</summary>
    public static float DeltaTime { get; private set; }

    /// <summary>
    /// Seconds since the last frame began, for whoever measures. A rest on a still screen does not count.
    /// </summary>
    public static float RealDeltaTime { get; private set; }

    /// <summary>Game time: the sum of all <see cref="DeltaTime"/>.</summary>
    public static float Time => (float)GameTime;

    /// <summary>
    /// Seconds since the start, read from the clock at this moment. In single precision they would count in halves
    /// after seven weeks.
    /// </summary>
    public static double RealTime => Clock.Seconds;

    /// <summary>
    /// The time by which machines understand each other: the server's, as soon as that has told it. It goes on with
    /// <see cref="RealTime"/>, whatever is done to the machine's clock.
    /// </summary>
    public static DateTime UtcNow => Clock.Common;

    /// <summary>What the machine's own clock says, right or wrong.</summary>
    public static DateTime MachineTime => Clock.Machine;

    public static long FrameCount { get; private set; }
    public static int TargetFrameRate { get; set; } = 60;

    /// <summary>0 weak, 1 fair, 2 full effects.</summary>
    public static int GraphicsTier { get; set; } = 2;

    /// <summary>Where <see cref="Internet"/> comes from. Without a source the machine counts as connected.</summary>
    public static Func<Reachability>? ReachabilitySource { get; set; }
    public static Reachability Internet => ReachabilitySource?.Invoke() ?? Reachability.LocalNetwork;

    public static string ProductName => Settings.ProductName;
    public static string AppVersion => Settings.AppVersion;
    public static string DataFolder => Settings.DataFolder;
    public static string ContentFolder => Settings.ContentFolder ?? PlaceOf(FoundContentFolder.Value);
    public static Preferences Prefs => prefs ??= new Preferences(Path.Combine(DataFolder, "preferences.json"));

    /// <summary>False in a program, or a part of one, that has no frames.</summary>
    public static bool IsRunning { get; private set; }
    public static bool IsFocused { get; private set; }
    public static bool IsPaused { get; private set; }
    public static bool IsQuitting { get; private set; }

    /// <summary>Seconds since a key or button was pressed last, also those in which the computer has slept.</summary>
    public static double Untouched => Clock.Seconds - touched;

    /// <summary>Real changes, and once after the start and after each scene change.</summary>
    public static event Action<bool>? FocusChanged;

    /// <summary>The window was minimised (true) or restored.</summary>
    public static event Action<bool>? Paused;

    /// <summary>The computer has slept for a while, and nothing has been drawn since.</summary>
    public static event Action? Woken;
    public static event Action? Quitting;

    /// <summary>The player closes the window. Whoever has something to ask first cancels that.</summary>
    public static event Action<CancelEventArgs>? Closing;

    internal static double GameTime { get; private set; }
    internal static bool NeedsDrawing { get; set; } = true;

    /// <summary>Seconds by which the host has put the next frame off, because there was nothing to do.</summary>
    internal static double Rested { get; set; }

    static EngineSettings Settings =>
        settings ?? throw new InvalidOperationException("The engine has not been started: a host does that.");

    /// <summary>
    /// Runs the action on the main thread at the start of the next frame, unless its era is over by then.
    /// </summary>
    public static void Post(Action action) => posted.Enqueue((action, Era.Current));

    /// <summary>
    /// Asks for this frame to be drawn because something changed that the scene tree does not know of.
    /// </summary>
    public static void Redraw() => NeedsDrawing = true;

    /// <summary>
    /// The server has told its time, in whole seconds. Whoever is less than two ahead has no other, and so time goes back
    /// only when it was wrong.
    /// </summary>
    public static void GoByServer(DateTime told)
    {
        var latest = told + Clock.Lead;
        if (UtcNow < told) Clock.SetCommon(told);
        else if (UtcNow - latest >= TimeSpan.FromSeconds(2)) Clock.SetCommon(latest);
    }

    /// <summary>Ends the program after this frame.</summary>
    public static void Quit() => IsQuitting = true;

    internal static void Close()
    {
        var closing = new CancelEventArgs();
        Raise(Closing, handler => handler(closing));
        if (!closing.Cancel) Quit();
    }

    /// <summary>
    /// From here on the program keeps its files there. Somebody's copy may have come into the same folder meanwhile. To be
    /// called between two scenes.
    /// </summary>
    public static void UseDataFolder(string folder)
    {
        Prefs.SaveNow();
        Directory.CreateDirectory(folder);
        settings = Settings with { DataFolder = folder };
        prefs = null;
    }

    internal static void Start(EngineSettings with)
    {
        settings = with;
        prefs = null;
        Directory.CreateDirectory(with.DataFolder);
        MainThread = Thread.CurrentThread;
        posted.Clear();
        PointerInput.Forget();
        SpareMemory.Keep();
        Era.Begin(null);
        (GameTime, FrameCount, frameBegan) = (0, 0, Clock.Seconds);
        Touch();
        (IsFocused, IsPaused, IsQuitting, focusDue, NeedsDrawing) = (true, false, false, true, true);
        IsRunning = true;
    }

    /// <summary>
    /// Keeps the program running until something last is done, as long as that does not take too long. To be called
    /// while it quits.
    /// </summary>
    public static void FinishBeforeEnd(Func<bool> isDone) => lastWork.Add(isDone);

    /// <summary>
    /// Tells the game that it ends, gives it some time for what is still to be done, takes the scene down and saves the
    /// preferences.
    /// </summary>
    internal static void Stop(TimeSpan longestEnd)
    {
        IsQuitting = true;
        Raise(Quitting, static handler => handler());
        var since = Stopwatch.StartNew();
        for (; since.Elapsed < longestEnd && !lastWork.TrueForAll(isDone => isDone()); Thread.Sleep(5))
        {
            BeginFrame();
            EndFrame();
        }
        lastWork.Clear();
        Scene.Clear(true);
        Audio.Silence();
        IsRunning = false;
        Prefs.SaveNow();
    }

    /// <summary>First half of a frame: everything up to layout and drawing.</summary>
    internal static void BeginFrame()
    {
        // Whoever runs the frames is the main thread; a test may do it from changing ones.
        MainThread = Thread.CurrentThread;
        var slept = Clock.CountSleep();
        touched -= slept;
        PointerInput.Sleep(slept);
        var now = Clock.Seconds;
        var hasWoken = now - frameBegan + slept >= ShortestSleep;
        RealDeltaTime = (float)Math.Max(0, now - frameBegan - Rested);
        Rested = 0;
        DeltaTime = (float)Math.Min(now - frameBegan, LongestFrame);
        frameBegan = now;
        GameTime += DeltaTime;
        FrameCount++;
        outerContext = SynchronizationContext.Current;
        SynchronizationContext.SetSynchronizationContext(Era.Current);
        if (hasWoken) Raise(Woken, static handler => handler());
        InputQueue.BeginFrame();
        for (var waiting = posted.Count; waiting > 0 && posted.TryDequeue(out var next); waiting--)
            if (!next.Era.HasEndedFor(next.Action))
                Guard(next.Action);
        if (focusDue && !Scene.IsLeaving)
        {
            focusDue = false;
            Raise(FocusChanged, static handler => handler(IsFocused));
        }
        Audio.Update();
        Tween.Update();
        Frame.Update();
        Layout.Run();
    }

    /// <summary>Second half of a frame, after drawing.</summary>
    internal static void EndFrame()
    {
        Frame.End();
        prefs?.EndFrame();
        SynchronizationContext.SetSynchronizationContext(outerContext);
    }

    /// <summary>The old objects are gone and the new ones not yet there.</summary>
    internal static void SceneChanging()
    {
        focusDue = true;
        Audio.Silence();
    }

    internal static void SetFocused(bool focused)
    {
        if (focused == IsFocused) return;
        IsFocused = focused;
        PointerInput.ChangeFocus();
        // A window that is left while a button is held does not hear of the release.
        if (!focused) InputQueue.Feed(PointerAction.LetGo);
        focusDue = false;
        Raise(FocusChanged, static handler => handler(IsFocused));
    }

    internal static void Touch() => touched = Clock.Seconds;

    internal static void SetPaused(bool paused)
    {
        if (paused == IsPaused) return;
        IsPaused = paused;
        Raise(Paused, static handler => handler(IsPaused));
    }

    internal static void Guard(Action action)
    {
        Era.Enter();
        try
        {
            action();
        }
        catch (Exception e)
        {
            LogException(e);
        }
    }

    /// <summary>
    /// Calls every handler, also those after one that throws. What they await comes back to a frame, though the window
    /// may tell of itself between two.
    /// </summary>
    static void Raise<T>(T? handlers, Action<T> call) where T : Delegate
    {
        var outer = SynchronizationContext.Current;
        SynchronizationContext.SetSynchronizationContext(Era.Current);
        foreach (var handler in Delegate.EnumerateInvocationList(handlers)) Guard(() => call(handler));
        SynchronizationContext.SetSynchronizationContext(outer);
    }
}
