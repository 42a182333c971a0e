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

    /// <summary>Beside another one it shares that one's folder, as two copies on one machine do.</summary>
    public PlayedProgram(int port, string profile = "player", PlayedProgram? beside = null)
    {
        folder = beside?.folder ?? Directory.CreateTempSubdirectory("pictaro-program-").FullName;
        isGuest = beside != null;
        var start = new ProcessStartInfo("dotnet", [ServerProcess.Program, "--headless", "--port", port.ToString(), "--profile", profile])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            Environment = { ["XDG_DATA_HOME"] = folder, ["LOCALAPPDATA"] = folder },
        };
        process = Process.Start(start)!;
    }

    /// <summary>Gives a command and waits until it is done.</summary>
    public void Do(string command)
    {
        process.StandardInput.WriteLine(command);
        var answer = process.StandardOutput.ReadLine();
        Assert.True(answer?.StartsWith("ok") == true, $"{command}: {answer}");
    }

    /// <summary>The file in which a profile keeps everything, its account among it.</summary>
    public string Preferences(string profile) => Path.Combine(folder, "Pictaro", "profiles", profile, "preferences.json");

    /// <summary>Ends the back end that the program has started, as a power cut would.</summary>
    public void KillBackEnd()
    {
        var log = Path.Combine(folder, "Pictaro", "server", "server.log");
        if (!File.Exists(log)) return;
        using var reader = new StreamReader(new FileStream(log, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
        if (StartLine().Matches(reader.ReadToEnd()).LastOrDefault() is not { } started) return;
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

    public void Dispose()
    {
        process.StandardInput.Close();
        if (!process.WaitForExit(10_000)) process.Kill();
        process.Dispose();
        if (isGuest) return;
        KillBackEnd();
        Directory.Delete(folder, recursive: true);
    }

    [GeneratedRegex(@"Process (\d+) answers")]
    private static partial Regex StartLine();
}
