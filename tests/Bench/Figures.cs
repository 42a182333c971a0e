using System.Diagnostics;

namespace Bench;

/// <summary>
/// What the measurements share: one line for each figure, and how to time something on a busy machine.
/// </summary>
static class Figures
{
    public static void Report(string name, double value, double limit, string unit) =>
        Console.WriteLine(Line(name, value, limit, unit));

    public static string Line(string name, double value, double limit, string unit) =>
        Line(name, value <= limit, $"{value:0.##} {unit} (at most {limit} {unit})");

    public static void Report(string name, bool passed, string text) => Console.WriteLine(Line(name, passed, text));

    /// <summary>The milliseconds of the best of many rounds.</summary>
    public static double Best(Action run, int rounds = 100)
    {
        var best = double.MaxValue;
        for (var round = 0; round < rounds; round++)
        {
            var start = Stopwatch.GetTimestamp();
            run();
            best = Math.Min(best, Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        return best;
    }

    static string Line(string name, bool passed, string text) => $"{(passed ? "ok  " : "SLOW")} {name}: {text}";
}
