using System.Diagnostics;

namespace Corvane.Core;

/// <summary>What a program printed and how it ended, or the error that kept it from running.</summary>
public sealed record CommandLineResults(int ExitCode = 0, string StdOut = "", string StdErr = "",
    string CombinedOutput = "", Exception? Exception = null);

/// <summary>Runs programs for tools and builds.</summary>
public static class CommandLine
{
    const int MaxArgumentsLength = 1536;

    public static CommandLineResults Run(string command, string arguments) => RunSpecific(command, arguments, false);

    public static CommandLineResults RunSpecific(string command, string arguments, bool showCmdWindow)
    {
        const string tooLong = "Command line argument string is too long!";
        if (!Preconditions.True(arguments.Length <= MaxArgumentsLength, tooLong))
            return new(Exception: new ArgumentException(tooLong));
        try
        {
            using var process = Process.Start(new ProcessStartInfo(command, arguments)
            {
                RedirectStandardOutput = true,
                RedirectStandardError = true,
                CreateNoWindow = !showCmdWindow,
            })!;
            // Both at once, or a full pipe would stall the program.
            var errors = process.StandardError.ReadToEndAsync();
            var output = process.StandardOutput.ReadToEnd();
            process.WaitForExit();
            return new(process.ExitCode, output, errors.Result, Trimmed(output) + Trimmed(errors.Result));
        }
        catch (Exception e)
        {
            return new(Exception: e);
        }
    }

    public static CommandLineResults RunAndThrowOnError(string command, string arguments)
    {
        var results = Run(command, arguments);
        if (results.Exception != null) throw results.Exception;
        return results.ExitCode == 0 ? results : throw new InvalidOperationException(results.CombinedOutput);
    }

    static string Trimmed(string output) => output == "" ? "" : output.Trim('\r', '\n') + Environment.NewLine;
}
