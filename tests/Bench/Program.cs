using System.Globalization;
using Bench;

// One line a figure, best taken when the machine has nothing else to do. Names choose from them: dotnet run -c Release --project tests/Bench -- engine game home start kit turns solo backend
Dictionary<string, Action> benches = new()
{
    ["engine"] = EngineBench.Run,
    ["analytics"] = AnalyticsBench.Run,
    ["game"] = GameBench.Run,
    ["home"] = HomeBench.Run,
    ["events"] = EventsBench.Run,
    ["start"] = StartUpBench.Run,
    ["opponents"] = OpponentsBench.Run,
    ["kit"] = KitBench.Run,
    ["turns"] = TurnsBench.Run,
    ["whole-turn"] = WholeTurnBench.Run,
    ["solo"] = SoloBench.Run,
    ["backend"] = BackendBench.Run,
};
if (OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("DISPLAY") == null && Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") == null)
{
    SDL.SDL3.SDL_SetHint(SDL.SDL3.SDL_HINT_VIDEO_DRIVER, "offscreen");
    // For the programs that are started from here.
    Environment.SetEnvironmentVariable("SDL_VIDEO_DRIVER", "offscreen");
}

if (args is [var own] && EngineBench.Processes.TryGetValue(own, out var process))
{
    process();
    return 0;
}
if (File.Exists("/proc/loadavg") && float.Parse(File.ReadAllText("/proc/loadavg").Split(' ')[0], CultureInfo.InvariantCulture) is var load && load > Environment.ProcessorCount / 2)
    Console.WriteLine($"     The machine is busy ({load:0} tasks on {Environment.ProcessorCount} cores), so times are longer than they should be.");
foreach (var name in args.Length > 0 ? args : [.. benches.Keys])
{
    if (!benches.TryGetValue(name, out var run))
    {
        Console.Error.WriteLine($"There are: {string.Join(", ", benches.Keys)}");
        return 2;
    }
    run();
}
return 0;
