using System.Diagnostics;
using System.Runtime.InteropServices;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>The back end as a process of its own, which outlives the window that started it.</summary>
static partial class BackendProcess
{
    const string Command = "serve";

    /// <summary>How long a start may take before the player hears that there is no connection.</summary>
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);

    static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    /// <summary>
    /// True as soon as a back end answers at the address; when none does, one is started. Of two that are started in the same
    /// moment the second finds the data in use and ends, and both callers find the first.
    /// </summary>
    public static async Task<bool> Find(Uri address)
    {
        // A proxy of the machine knows nothing of a back end beside the game.
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false }) { Timeout = TimeSpan.FromSeconds(2) };
        var found = await Answers(http, address);
        if (found != false)
            return found == true;
        Start(address.Port);
        for (var waited = Stopwatch.StartNew(); waited.Elapsed < Patience; await Task.Delay(50))
            if (await Answers(http, address) == true)
                return true;
        return false;
    }

    /// <summary>Starts the back end anew whenever the game has lost it. Ends with the game.</summary>
    public static async Task KeepRunning(Uri address)
    {
        for (; !Engine.IsQuitting; await Task.Delay(Pause))
            if (Engine.Internet == Reachability.None)
                await Find(address);
    }

    /// <summary>Null when somebody is there who says nothing: another back end would find the port taken.</summary>
    static async Task<bool?> Answers(HttpClient http, Uri address)
    {
        try
        {
            using var answer = await http.GetAsync(address);
            return answer.Headers.Contains("X-Timestamp");
        }
        catch (TaskCanceledException)
        {
            return null;
        }
        catch (HttpRequestException)
        {
            return false;
        }
    }

    static void Start(int port)
    {
        var program = Environment.ProcessPath!;
        var start = new ProcessStartInfo(program)
        {
            // Pipes of its own: whoever waits for the end of the game's output must not wait for the back end as well.
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            CreateNoWindow = true,
        };
        if (Path.GetFileNameWithoutExtension(program) == "dotnet")
            start.ArgumentList.Add(typeof(BackendProcess).Assembly.Location);
        foreach (var argument in new[] { Command, "--port", port.ToString(), "--detached" })
            start.ArgumentList.Add(argument);
        using var started = Process.Start(start);
        Engine.Log(LogKind.Info, $"The back end starts as process {started?.Id}.");
    }

    static string DataFolder => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "Pictaro", "server");

    /// <summary>Runs the back end when the command line asks for that; null when it asks for something else.</summary>
    public static int? Serve(string[] args)
    {
        if (args is not [Command, .. var options])
            return null;
        var settings = new ServerSettings { DataFolder = DataFolder, ContentFolder = ContentFolder() };
        for (var i = 0; i < options.Length; i++)
        {
            var value = i + 1 < options.Length ? options[i + 1] : "";
            if (options[i] == "--detached")
                Detach();
            else if (options[i] == "--movable-clock")
                settings = settings with { MovableClock = true };
            else if (options[i] == "--port" && ushort.TryParse(value, out var port))
                (settings, i) = (settings with { Port = port }, i + 1);
            else if (options[i] == "--data" && value.Length > 0)
                (settings, i) = (settings with { DataFolder = Path.GetFullPath(value) }, i + 1);
            else
            {
                Console.Error.WriteLine("serve [--port N] [--data FOLDER] [--movable-clock]");
                return 2;
            }
        }
        using var stop = new CancellationTokenSource();
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, Stop);
        using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);
        try
        {
            Server.RunAsync(settings, stop.Token, address => Console.WriteLine($"The back end answers at {address}")).GetAwaiter().GetResult();
            return 0;
        }
        catch (IOException error)
        {
            Console.Error.WriteLine(error.Message);
            return 1;
        }

        void Stop(PosixSignalContext signal)
        {
            signal.Cancel = true;
            stop.Cancel();
        }
    }

    /// <summary>Beside the program, or further up when it runs from its own source folder.</summary>
    static string ContentFolder()
    {
        for (var folder = AppContext.BaseDirectory; folder is not null; folder = Path.GetDirectoryName(folder))
            if (File.Exists(Path.Combine(folder, "content", "experiments.json")))
                return Path.Combine(folder, "content");
        throw new DirectoryNotFoundException("The game's content folder is missing.");
    }

    /// <summary>Leaves the group of the game, so that an interrupt in its terminal ends the game alone.</summary>
    static void Detach()
    {
        if (!OperatingSystem.IsWindows())
            _ = NewSession();
    }

    [LibraryImport("libc", EntryPoint = "setsid")]
    private static partial int NewSession();
}
