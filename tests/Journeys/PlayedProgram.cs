using System.Diagnostics;
using System.Text.RegularExpressions;
using Bench;

namespace Journeys.Tests;

/// <summary>
/// A copy of the program without a window, played by lines of text. It has a folder of its own for everything that it
/// keeps.
/// </summary>
public partial class PlayedProgram : Playing, IDisposable
{
    readonly string folder, profile;
    readonly bool isGuest;
    readonly ProcessStartInfo start;
    readonly List<string> log = [];
    Process process;

    /// <summary>Beside another one it shares that one's folder, as two copies on one machine do.</summary>
    public PlayedProgram(
        int port, string profile = "player", PlayedProgram? beside = null, string? program = null)
        : this("--headless", ["--port", port.ToString()], profile, beside, program) { }

    /// <summary>Plays on another computer, as far as the program can tell.</summary>
    public PlayedProgram(string server, string profile, PlayedProgram? beside = null, string option = "--server")
        : this("--headless", [option, .. server.Split(' ')], profile, beside) { }

    protected PlayedProgram(
        string how, string[] where, string profile, PlayedProgram? beside, string? program = null)
    {
        folder = beside?.folder ?? Directory.CreateTempSubdirectory("pictaro-program-").FullName;
        this.profile = profile;
        isGuest = beside != null;
        start = new ProcessStartInfo(
            "dotnet", [program ?? ServerProcess.Program, .. where, how, "--profile", profile])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // Without its diagnostics a program that is killed leaves nothing behind.
            Environment = { ["XDG_DATA_HOME"] = folder, ["LOCALAPPDATA"] = folder, ["DOTNET_EnableDiagnostics"] = "0" },
        };
        process = Launch();
    }

    /// <summary>Kills the copy and starts it again.</summary>
    public void Restart()
    {
        process.Kill();
        process.WaitForExit();
        process.Dispose();
        process = Launch();
    }

    /// <summary>Waits until the program has ended by itself.</summary>
    public (int Code, string Said) End()
    {
        Assert.True(process.WaitForExit(60_000));
        process.WaitForExit();
        return (process.ExitCode, string.Join('\n', Log()));
    }

    /// <summary>Once the program has signed in.</summary>
    public long PlayerId => long.Parse(StoredPlayer().Match(File.ReadAllText(Preferences(profile))).Groups[1].Value);

    /// <summary>What stands for this player on the home screens of others, as long as he has chosen no name.</summary>
    public string Card => $"TurnsList/Card_{Nameless}";

    public string Nameless => $"Player {PlayerId % 10_000:0000}";

    /// <summary>The file in which a profile keeps everything, its account among it.</summary>
    public string Preferences(string profile) =>
        Path.Combine(folder, "Pictaro", "profiles", profile, "preferences.json");

    /// <summary>Where the back end that the program starts has its data.</summary>
    public string ServerFolder => Path.Combine(folder, "Pictaro", "server");

    /// <summary>Without warning. Its back end goes on.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    /// <summary>Ends every back end that the program has started, as a power cut would.</summary>
    public void KillBackEnd()
    {
        foreach (var started in Log().Select(line => StartLine().Match(line)).Where(match => match.Success))
        {
            try
            {
                using var backEnd = Process.GetProcessById(int.Parse(started.Groups[1].Value));
                backEnd.Kill();
                backEnd.WaitForExit();
            }
            catch (ArgumentException)
            {
                // It has ended already.
            }
        }
    }

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        process.StandardInput.Close();
        if (!process.WaitForExit(60_000)) process.Kill();
        process.WaitForExit();
        process.Dispose();
        KillBackEnd();
        if (!isGuest) Directory.Delete(folder, recursive: true);
    }

    protected override string Answer(string command)
    {
        process.StandardInput.WriteLine(command);
        return process.StandardOutput.ReadLine() ?? "failed: the program has ended";
    }

    protected override string Trouble() => string.Join('\n', Log());

    Process Launch()
    {
        var started = Process.Start(start)!;
        started.ErrorDataReceived += (_, line) => { lock (log) log.Add(line.Data ?? ""); };
        started.BeginErrorReadLine();
        return started;
    }

    string[] Log()
    {
        lock (log) return [.. log];
    }

    [GeneratedRegex(@"player_id(?:\W+u0022){2}(\d+)")]
    private static partial Regex StoredPlayer();

    [GeneratedRegex(@"^Info: The back end starts as process (\d+)\.$")]
    private static partial Regex StartLine();
}
