using System.Diagnostics;
using System.Globalization;
using Bench;

// One line a figure, best taken when the machine has nothing else to do. Names choose from them:
//   dotnet run -c Release --project tests/Bench -- engine game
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
    ["card"] = CardBench.Run,
    ["solo"] = SoloBench.Run,
    ["long-game"] = LongGameBench.Run,
    ["rest"] = RestBench.Run,
    ["backend"] = BackendBench.Run,
    ["growth"] = GrowthBench.Run,
    ["guests"] = GuestsBench.Run,
};
var display = Environment.GetEnvironmentVariable("DISPLAY") ?? Environment.GetEnvironmentVariable("WAYLAND_DISPLAY");
if (OperatingSystem.IsLinux() && display == null) Environment.SetEnvironmentVariable("SDL_VIDEO_DRIVER", "offscreen");

if (args is [EngineBench.OwnProcess, var own])
{
    (EngineBench.Processes.GetValueOrDefault(own) ?? benches[own])();
    return 0;
}
if (args.Any(name => !benches.ContainsKey(name)))
{
    Console.Error.WriteLine($"There are: {string.Join(", ", benches.Keys)}");
    return 2;
}
if (File.Exists("/proc/loadavg")
    && float.Parse(File.ReadAllText("/proc/loadavg").Split(' ')[0], CultureInfo.InvariantCulture) is var load
    && load > Environment.ProcessorCount / 2)
    Console.WriteLine($"     The machine is busy ({load:0} tasks on {Environment.ProcessorCount} cores), so times are longer than they should be.");
var longest = TimeSpan.FromMinutes(2);
var failed = new List<string>();
// Each in a process of its own, or nothing would be shown for the first time after the first of them.
foreach (var name in args.Length > 0 ? args : [.. benches.Keys])
{
    var start = EngineBench.Self(name);
    start.RedirectStandardError = true;
    using var bench = Process.Start(start)!;
    var log = bench.StandardError.ReadToEndAsync();
    if (bench.WaitForExit(longest))
    {
        if (bench.ExitCode == 0) continue;
        Console.Error.Write(log.Result);
    }
    else
    {
        bench.Kill(entireProcessTree: true);
        Console.Error.WriteLine($"{name} has not ended after {longest.TotalMinutes} minutes.\n{log.Result}");
    }
    failed.Add(name);
}
if (failed.Count == 0) return 0;
Console.Error.WriteLine($"Failed: {string.Join(", ", failed)}");
return 1;
