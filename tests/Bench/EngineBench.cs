/*
 * Measures start-up, rest, scrolling and drawing, and prints a line with a limit for each figure.
 * Run first times other processes until they show a picture, then waits for a child that watches
 * an idle list, and last opens a window here for Scroll and Ink. A child is this same assembly,
 * started through Self with a key of Processes. InWindow and Frame also serve the other benches:
 * the first lends out a host and a surface for the length of a callback, the second makes one
 * timed frame on them.
 */
using System.Diagnostics;
using System.Numerics;
using Corvane.Ui;
using SDL;
using SkiaSharp;
using Vaelo;
using static SDL.SDL3;
using static Bench.Figures;

namespace Bench;

/// <summary>The window and its frames, on whatever draws here; the figures are meant for drawing in software.</summary>
static unsafe class EngineBench
{
    public const string OwnProcess = "--own-process";

    const int Width = 540, Height = 960;

    /// <summary>What is measured in a process of its own.</summary>
    public static readonly Dictionary<string, Action> Processes = new()
    {
        ["bare-window"] = OpenBareWindow,
        ["idle-list"] = RestInWindow,
        [GuestsBench.Crowd] = GuestsBench.Disturb,
    };

    public static void Run()
    {
        CompareStart();
        // The child's output is not redirected, so its figures appear on this console. Waiting for
        // its exit keeps its load out of the measurements that follow.
        using (var idle = Process.Start(Self("idle-list"))!) idle.WaitForExit();
        InWindow(static (host, surface) =>
        {
            Scroll(host, surface);
            Ink(host, surface);
        });
    }

    /// <summary>A game on a clock of its own, and a window's surface to draw its frames on.</summary>
    internal static void InWindow(Action<HeadlessHost, WindowSurface> measure, float scale = 0.5f)
    {
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) throw new NoWindowException(SDL_GetError()!);
        // SDL_Quit has to come after this block, which disposes the host and then the window that
        // lives on SDL's video.
        using (var window = new HostWindow("Bench", (int)(CanvasRoot.Width * scale), (int)(CanvasRoot.Height * scale)))
        using (var host = new HeadlessHost(scale: scale))
        {
            var surface = window.Surface;
            Console.WriteLine(
                surface is GlSurface ? $"     drawing by {surface.Graphics.Name}" : "     drawing in memory");
            measure(host, surface);
        }
        SDL_Quit();
    }

    static void CompareStart()
    {
        // A folder of its own, because every player's folder can be used only once at a time.
        var folder = Directory.CreateTempSubdirectory("pictaro-bench-").FullName;
        var game = new ProcessStartInfo("dotnet", [ServerProcess.Program]) { Environment =
        {
            ["XDG_DATA_HOME"] = folder,
            ["LOCALAPPDATA"] = folder,
        } };
        // The two starts alternate, so a slow spell of the machine falls on both. ToArray runs
        // them all here; a lazy query would start the game again at each use, after its folder is
        // gone.
        var times = Enumerable.Range(0, 7)
            .Select(_ => (Bare: FirstPicture(Self("bare-window")), Game: FirstPicture(game))).ToArray();
        Directory.Delete(folder, recursive: true);
        // Index 3 of seven sorted times is the median, taken for each side by itself. With 600 ms
        // against 500 ms the figure is 1.2, within the limit of 1.5.
        var (bare, own) = (times.Select(time => time.Bare).Order().ElementAt(3), times.Select(time => time.Game)
            .Order().ElementAt(3));
        Report($"first picture after {own:0} ms, a bare window takes {bare:0} ms", own / bare, 1.5, "x");
    }

    public static ProcessStartInfo Self(string name) =>
        new("dotnet", [typeof(EngineBench).Assembly.Location, OwnProcess, name]);

    /// <summary>Milliseconds until the process says that its window shows something. Then it is ended.</summary>
    static double FirstPicture(ProcessStartInfo start)
    {
        start.RedirectStandardError = true;
        var clock = Stopwatch.StartNew();
        using var process = Process.Start(start)!;
        string? line;
        // A null line means that the process closed its output. The comparison null == false is
        // false, so the loop ends there as well as at the message.
        do line = process.StandardError.ReadLine();
        while (line?.Contains("first picture") == false);
        var taken = clock.Elapsed.TotalMilliseconds;
        // The time is already taken, so this costs nothing in the figure. The wait makes sure that
        // the process has left its folder before the next start needs it.
        process.Kill(entireProcessTree: true);
        process.WaitForExit();
        return line != null
            ? taken
            : throw new InvalidOperationException($"{start.ArgumentList[0]} has shown nothing.");
    }

    static void OpenBareWindow()
    {
        SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO);
        using var window = new HostWindow("Bare", Width, Height);
        var canvas = window.Surface.Begin(Width, Height)!;
        canvas.Clear(SKColors.Orange);
        using var paint = new SKPaint { Color = SKColors.White, IsAntialias = true };
        canvas.DrawCircle(200, 200, 100, paint);
        window.Present();
        Console.Error.WriteLine("first picture");
        // The parent kills this process once it has read the line above.
        Thread.Sleep(Timeout.Infinite);
    }

    static void RestInWindow()
    {
        var folder = Directory.CreateTempSubdirectory("vaelo-bench-").FullName;
        // Holds this thread until Rest calls Engine.Quit, and only then can the folder be deleted.
        DesktopHost.Run(new EngineSettings { DataFolder = folder }, SKColors.Black, canvas => canvas.Clear(SKColors.Gray), () =>
        {
            BuildList();
            CanvasRoot.Root.Add<Rest>();
        });
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Looks at the processor time while nothing moves.</summary>
    sealed class Rest : Component
    {
        const float Seconds = 5;

        protected override void Started() => Run(Measure());

        static IEnumerator<object?> Measure()
        {
            // Three seconds for the start to settle before the first readings.
            yield return new WaitSeconds(3);
            var before = Environment.CpuUsage.TotalTime;
            var allocated = GC.GetAllocatedBytesForCurrentThread();
            var frame = Engine.FrameCount;
            yield return new WaitSeconds(Seconds);
            var bytes = (GC.GetAllocatedBytesForCurrentThread() - allocated) / (Engine.FrameCount - frame);
            // Processor time of the whole process: 0.1 seconds of it within the five would be the
            // 2 % allowed.
            Console.WriteLine(Line("50 cards at rest, one core",
                (Environment.CpuUsage.TotalTime - before).TotalSeconds / Seconds * 100, 2, "%"));
            Console.WriteLine(Line("50 cards at rest, memory per frame", bytes, 0, "bytes"));
            Engine.Quit();
        }
    }

    static ScrollView BuildList()
    {
        var list = CanvasRoot.Root.List("Cards").Fill(0, 0, 0, 0);
        for (var i = 0; i < 50; i++)
        {
            var card = list.PlayerCard($"Card {i}", $"Player {i}", "Your turn to guess");
            card.Heading.Tag("Level", $"Level {i}");
            card.Button.Text = "Guess";
        }
        return list.Object.GetBelow<ScrollView>()!;
    }

    static void Scroll(HeadlessHost host, WindowSurface surface)
    {
        var list = BuildList();
        Scroll(host, surface, list, "50 cards");
        list.Object.Destroy();
    }

    internal static void Scroll(HeadlessHost host, WindowSurface surface, ScrollView list, string what)
    {
        // Thirty frames go untimed, so that first layout and compilation stay out of the figures.
        for (var i = 0; i < 30; i++) Frame(host, surface);
        const int frames = 600;
        // Given its full size before the memory is read, or its own growth would count as
        // allocation.
        var times = new List<double>(frames);
        var allocated = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < frames; i++)
        {
            // Goes from 1 down to 1/300 twice: frame 150 is at 0.5, and frame 300 jumps back to 1.
            list.NormalizedPosition = new(0, 1 - (i % 300) / 300f);
            times.Add(Frame(host, surface));
        }
        var bytes = (GC.GetAllocatedBytesForCurrentThread() - allocated) / (double)frames;
        times.Sort();
        // Of 600 sorted times, index 300 is the median, and index 594 leaves five slower ones.
        Report($"scrolling {what}, median frame", times[frames / 2], 4, "ms");
        Report($"scrolling {what}, 99 % of the frames", times[frames * 99 / 100], 10, "ms");
        Report($"scrolling {what}, memory per frame", bytes / 1024, 50, "kB");
    }

    /// <summary>A long drawing must not make its next stroke slower.</summary>
    static void Ink(HeadlessHost host, WindowSurface surface)
    {
        var area = CanvasRoot.Root.Group("Drawing").Add<TargetGraphic>();
        using var target = new RenderTarget(1080, 960);
        target.Fill(Vaelo.Color.White);
        area.Target = target;
        var pen = new Pictaro.Turns.Ink(target);
        var random = new Random(1);
        var (early, late) = (new List<double>(), new List<double>());
        for (var i = 0; i < 3000; i++)
        {
            var from = new Vector2(random.Next(1080), random.Next(960));
            pen.Begin(30, Vaelo.Color.Black);
            pen.Draw([from, from + new Vector2(8, 3), from + new Vector2(16, 6)]);
            var time = Frame(host, surface);
            // Both samples hold 400 frames, 100 to 499 and 2600 to 2999, so the same index has the
            // same rank in each: 200 is the median, 100 the lower quartile. The target is not
            // cleared in between, so the late strokes land on all the earlier ones.
            if (i is >= 100 and < 500) early.Add(time);
            if (i >= 2600) late.Add(time);
        }
        early.Sort();
        late.Sort();
        Report("ink of a pointer move, whole frame", late[200], 4, "ms");
        // The quicker frames, which other programs have not disturbed.
        Report("the same after 3000 moves, against 100", late[100] / early[100], 1.2, "x");
    }

    /// <summary>Milliseconds of one frame until the driver has finished with it.</summary>
    internal static double Frame(HeadlessHost host, WindowSurface surface)
    {
        var start = Stopwatch.GetTimestamp();
        var scale = CanvasRoot.ScaleFactor;
        host.Step();
        TreePainter.Paint(surface.Begin((int)(CanvasRoot.Width * scale), (int)(CanvasRoot.Height * scale))!, scale);
        surface.Present();
        // With GL, Present can return while the driver still works, and the time would then leave
        // out part of the frame.
        if (surface is GlSurface) Finish();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    static void Finish()
    {
        // Where the function is not found, nothing is waited for and the time ends with Present.
        var wait = (delegate* unmanaged<void>)SDL_GL_GetProcAddress("glFinish");
        if (wait != null) wait();
    }
}
