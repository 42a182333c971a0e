using System.Diagnostics;
using System.Globalization;
using System.Text.Json.Nodes;

namespace Journeys.Tests;

/// <summary>The program in its real window, on the real clock, played with the pointer of the screen.</summary>
public sealed class PlayedWindow(int port) : PlayedProgram("--watched", ["--port", port.ToString()], "player", null)
{
    /// <summary>
    /// Takes the graphics card away, as a reset of its driver does. False when the window does without one.
    /// </summary>
    public bool LoseCard() => base.Answer("lose card") == "ok";

    static string Window => Pointer("search --onlyvisible --name Pictaro").Trim();

    /// <summary>For six seconds, as when the computer is closed and opened.</summary>
    public static void SleepAndWake()
    {
        var process = Pointer("search --onlyvisible --name Pictaro getwindowpid").Trim();
        Tool("kill", "-STOP " + process);
        Thread.Sleep(6000);
        Tool("kill", "-CONT " + process);
    }

    /// <summary>In the middle of a press, which ends before the window is back.</summary>
    public static void PutAwayAndBack()
    {
        var window = Window;
        Pointer($"mousedown 1 windowunmap {window} sleep 0.5 mouseup 1 "
            + $"windowmap {window} sleep 0.5 windowfocus {window} sleep 0.5");
    }

    /// <summary>As people on Linux take a window to move it.</summary>
    public static void TakeWithAlt()
    {
        Pointer(Moves(540, 732)[0] + Rest + "keydown alt");
        Pointer("mousedown 1" + Rest + "mouseup 1 keyup alt" + Rest);
    }

    /// <summary>
    /// As <see cref="DrawOutAndComeBack"/> begins, but the button is released in the window, in the frame that the
    /// pointer comes back.
    /// </summary>
    public static void DrawOutAndQuicklyBack()
    {
        var moves = Moves(1300, 500, 900, 500, 1300, 732, 180, 732);
        Pointer(string.Join(Rest, moves[0], moves[1] + " mousedown 1", moves[2], moves[3] + " mouseup 1"));
    }

    /// <summary>
    /// The stroke begins as soon as the pointer is in the window, and the button is released outside. As after a click
    /// that makes a window active, SDL does not hear of that.
    /// </summary>
    public static void DrawOutAndComeBack()
    {
        var moves = Moves(1300, 500, 900, 500, 1300, 500, 900, 732, 180, 732);
        Pointer(string.Join(Rest, [moves[0], moves[1] + " mousedown 1", moves[2], "mouseup 1", .. moves[3..]]));
    }

    /// <summary>Milliseconds between two looks.</summary>
    const int Pause = 70;

    /// <summary>Between two steps of the pointer.</summary>
    const string Rest = " sleep 0.07 ";

    protected override string Answer(string command) => command.Split(' ') switch
    {
        ["state", var path] => base.Answer(path),
        ["wait", var time] when float.TryParse(time, CultureInfo.InvariantCulture, out var seconds) => Sleep(seconds),
        ["wait", var path, ..] => Await(path, shown: true),
        ["gone", var path, ..] => Await(path, shown: false),
        ["click", var path] when base.Answer(path) is ['o', 'k', .. var state] && JsonNode.Parse(state) is { } found =>
            Press((float)found["x"]!, (float)found["y"]!),
        ["drag", _, .. var way] => Press([.. way.Select(number => float.Parse(number, CultureInfo.InvariantCulture))]),
        ["picture", var file] => Tool("import", $"-window Pictaro png:{file}") + "ok",
        _ => "failed: not in a window",
    };

    static string Sleep(float seconds)
    {
        Thread.Sleep(TimeSpan.FromSeconds(seconds));
        return "ok";
    }

    string Await(string path, bool shown)
    {
        for (var waited = Stopwatch.StartNew(); Shows(path) != shown; Thread.Sleep(Pause))
            if (waited.Elapsed > TimeSpan.FromMinutes(1))
                return "failed: not within a minute";
        return "ok";
    }

    /// <summary>Down at the first place of the canvas, along the others, and up.</summary>
    static string Press(params float[] way)
    {
        var moves = Moves(way);
        Pointer(string.Join(Rest, [moves[0], "mousedown 1", .. moves[1..], "mouseup 1"]));
        return "ok";
    }

    static string[] Moves(params float[] way)
    {
        var window = Window;
        var size = Pointer("getwindowgeometry --shell " + window).Split('\n').Single(line => line.StartsWith("WIDTH="));
        var scale = int.Parse(size["WIDTH=".Length..]) / CanvasRoot.Width;
        return [.. way.Chunk(2)
            .Select(place => $"mousemove --window {window} {(int)(place[0] * scale)} {(int)(place[1] * scale)}")];
    }

    static string Pointer(string arguments) => Tool("xdotool", arguments);

    static string Tool(string name, string arguments)
    {
        using var tool = Process.Start(new ProcessStartInfo(name, arguments) { RedirectStandardOutput = true })!;
        return tool.StandardOutput.ReadToEnd();
    }
}
