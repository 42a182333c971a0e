using System.Diagnostics;
using System.Text.RegularExpressions;
using Bench;

namespace Journeys.Tests;

/// <summary>A copy of the program without a window, played by lines of text. It has a folder of its own for everything that it keeps.</summary>
public sealed partial class PlayedProgram : IDisposable
{
    readonly string folder;
    readonly bool isGuest;
    readonly Process process;
    readonly List<string> log = [];

    /// <summary>Beside another one it shares that one's folder, as two copies on one machine do.</summary>
    public PlayedProgram(int port, string profile = "player", PlayedProgram? beside = null)
    {
        folder = beside?.folder ?? Directory.CreateTempSubdirectory("pictaro-program-").FullName;
        isGuest = beside != null;
        var start = new ProcessStartInfo("dotnet", [ServerProcess.Program, "--headless", "--port", port.ToString(), "--profile", profile])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // Without its diagnostics a program that is killed leaves nothing behind.
            Environment = { ["XDG_DATA_HOME"] = folder, ["LOCALAPPDATA"] = folder, ["DOTNET_EnableDiagnostics"] = "0" },
        };
        process = Process.Start(start)!;
        process.ErrorDataReceived += (_, line) => { lock (log) log.Add(line.Data ?? ""); };
        process.BeginErrorReadLine();
    }

    /// <summary>Gives a command and waits until it is done.</summary>
    public void Do(string command)
    {
        process.StandardInput.WriteLine(command);
        var answer = process.StandardOutput.ReadLine();
        Assert.True(answer?.StartsWith("ok") == true, $"{command}: {answer}\n{string.Join('\n', Log())}");
    }

    /// <summary>Waits until the program has ended by itself.</summary>
    public (int Code, string Said) End()
    {
        Assert.True(process.WaitForExit(60_000));
        process.WaitForExit();
        return (process.ExitCode, string.Join('\n', Log()));
    }

    /// <summary>The file in which a profile keeps everything, its account among it.</summary>
    public string Preferences(string profile) => Path.Combine(folder, "Pictaro", "profiles", profile, "preferences.json");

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
        process.StandardInput.Close();
        if (!process.WaitForExit(60_000)) process.Kill();
        process.WaitForExit();
        process.Dispose();
        KillBackEnd();
        if (!isGuest) Directory.Delete(folder, recursive: true);
    }

    string[] Log()
    {
        lock (log) return [.. log];
    }

    [GeneratedRegex(@"^Info: The back end starts as process (\d+)\.$")]
    private static partial Regex StartLine();
}
