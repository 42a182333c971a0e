using System.Diagnostics;
using System.Text.Json;

namespace Monkey;

/// <summary>A copy in a process of its own. Disposing kills it, as a power cut would.</summary>
sealed class CopyProcess : IDisposable
{
    /// <summary>Real time for one order, which takes a second or two on a quiet machine.</summary>
    static readonly TimeSpan Patience = TimeSpan.FromMinutes(3);

    readonly Process process;
    readonly StreamWriter log;

    public CopyProcess(string folder, string backEnd, int seed, long ahead)
    {
        Directory.CreateDirectory(folder);
        log = new(folder + ".log", append: true) { AutoFlush = true };
        string[] arguments = [typeof(Copy).Assembly.Location, "--copy", folder, backEnd, $"{seed}", $"{ahead}"];
        process = Process.Start(new ProcessStartInfo("dotnet", arguments)
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // Without its diagnostics a program that is killed leaves nothing behind.
            Environment = { ["DOTNET_EnableDiagnostics"] = "0" },
        })!;
        process.ErrorDataReceived += (_, line) => log.WriteLine(line.Data);
        process.BeginErrorReadLine();
    }

    /// <summary>Of its last report.</summary>
    public DateTime Time { get; set; }

    public async Task<Report> Ask(Order order)
    {
        await process.StandardInput.WriteLineAsync(JsonSerializer.Serialize(order));
        var answer = process.StandardOutput.ReadLineAsync();
        if (await Task.WhenAny(answer, Task.Delay(Patience)) != answer) return Failure("The program hangs.");
        return await answer is { } line
            ? JsonSerializer.Deserialize<Report>(line)!
            : Failure("The program has ended by itself.");
    }

    static Report Failure(string fault) => new([], [fault], [], 0, 0);

    public void Dispose()
    {
        process.Kill();
        process.WaitForExit();
        process.Dispose();
        log.Dispose();
    }
}
