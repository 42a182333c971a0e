using System.Diagnostics;
using System.Net;
using System.Runtime.InteropServices;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>The back end as a process of its own, which outlives the window that started it.</summary>
static class BackendProcess
{
    const string Command = "serve";

    static readonly TimeSpan LongestEnd = TimeSpan.FromSeconds(10);

    /// <summary>
    /// How long one that a game has started stays after the last game. On Windows nobody can build the program or
    /// delete the data meanwhile.
    /// </summary>
    static readonly TimeSpan ShortStay = TimeSpan.FromSeconds(15);

    /// <summary>
    /// How a back end ends that has left its data to another one, that can't use them, whose data another one has, or
    /// for which they are too new.
    /// </summary>
    public const int MadeWay = 0, DataUnusable = 1, DataInUse = 3, NewerData = 4;

    /// <summary>What "dotnet" runs.</summary>
    static string Library =>
        Path.Combine(AppContext.BaseDirectory, typeof(BackendProcess).Assembly.GetName().Name + ".dll");

    public static string UsualFolder => Path.Combine(Profile.Home, "server");

    /// <summary>Starts one with the usual data. What it has to say against that comes on its standard error.</summary>
    public static Process Start(int port)
    {
        var program = Engine.PlaceOf(Environment.ProcessPath!);
        var start = new ProcessStartInfo(program)
        {
            // Pipes of its own: whoever waits for the end of the game's output must not wait for the back end as well.
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            CreateNoWindow = true,
        };
        if (Path.GetFileNameWithoutExtension(program) == "dotnet")
            start.ArgumentList.Add(Engine.PlaceOf(Library));
        foreach (var argument in new[] { Command, "--port", port.ToString(), "--detached" })
            start.ArgumentList.Add(argument);
        Terminal.KeepFromChildren();
        var started = Process.Start(start)!;
        Engine.Log(LogKind.Info, $"The back end starts as process {started.Id}.");
        return started;
    }

    /// <summary>
    /// What opens this user's server to others, typed into a terminal in whatever folder that is.
    /// </summary>
    public static string OpeningLine(int? port)
    {
        var folder = AppContext.BaseDirectory;
        var command = $"{Command} --open" + (port == null ? "" : $" --port {port}");
        var bringsRuntime = RuntimeEnvironment.GetRuntimeDirectory().StartsWith(folder, StringComparison.Ordinal);
        if (!bringsRuntime) return $"dotnet \"{Library}\" {command}";
        // Of the two shells of Windows, one runs no program in quotes.
        return OperatingSystem.IsWindows()
            ? $"pushd \"{folder}\"\n.\\Pictaro.Desktop {command}"
            : $"\"{Environment.ProcessPath}\" {command}";
    }

    /// <summary>Runs the back end when the command line asks for that; null when it asks for something else.</summary>
    public static int? Serve(string[] args, string contentFolder)
    {
        if (args is not [var command, .. var options] || Arguments.NameOf(command) != Command)
            return null;
        var settings = new ServerSettings { DataFolder = UsualFolder, ContentFolder = contentFolder };
        for (var i = 0; i < options.Length; i++)
        {
            var (option, value) = (Arguments.NameOf(options[i]), i + 1 < options.Length ? options[i + 1] : "");
            if (option == "detached")
            {
                Terminal.Leave();
                settings = settings with { MakesWay = true, IdleTime = ShortStay };
            }
            else if (option == "open")
            {
                var isNamed = IPEndPoint.TryParse(value, out var named);
                settings = settings with { Door = isNamed ? named : new(IPAddress.IPv6Any, 0) };
                if (isNamed) i++;
            }
            else if (option == "proxy" && Uri.TryCreate($"https://{value}", UriKind.Absolute, out var proxy))
                (settings, i) = (settings with { Door = new(IPAddress.Loopback, 0), Proxy = proxy }, i + 1);
            else if (option == "movable-clock")
                settings = settings with { MovableClock = true };
            else if (option == "port" && ushort.TryParse(value, out var port))
                (settings, i) = (settings with { Port = port }, i + 1);
            else if (option == "data" && value.Length > 0)
                (settings, i) = (settings with { DataFolder = Path.GetFullPath(value) }, i + 1);
            else
                return Explain();
        }
        if (settings is { Door: not null, MovableClock: true }) return Explain();
        // One that a game has started ends soon after it.
        if (!settings.MakesWay) Engine.FollowContent();
        if (Engine.FollowedContent is { } followed) settings = settings with { ContentFolder = followed };
        // Nobody listens to one that a game has started.
        if (!settings.MakesWay) settings = settings with { Complain = Engine.Tell };
        // Where the usual ports are taken, others find the door in its place all the same.
        if (settings.Door is { Port: 0 } door) settings = settings with { Door = new(door.Address, settings.Port + 2) };
        // It may be closed or paused while others play here.
        using var terminal = new TerminalLines(Console.Out);
        using var stop = new CancellationTokenSource();
        Server? running = null;
        using var requests = new EndRequests(() =>
        {
            if (running is { Guests: > 0 and var guests }) terminal.WriteLine(Invitation.Farewell(guests));
            stop.Cancel();
        });
        try
        {
            Run(settings, Tell, stop.Token).GetAwaiter().GetResult();
            // Others are also done when nobody has played for a while.
            if (settings.Door != null && !stop.IsCancellationRequested) terminal.WriteLine(Invitation.Replaced);
            return MadeWay;
        }
        catch (IOException error)
        {
            Engine.Tell(error.Message);
            return error switch
            {
                DataInUseException => DataInUse,
                { InnerException: NewerDataException } => NewerData,
                _ => DataUnusable,
            };
        }

        void Tell(Server server)
        {
            running = server;
            // It answers already, and nobody waits for this.
            WholeRuntime.Load();
            var address = server.Invitation;
            // Many a host reads the first line only, and would send his friends an address of this computer alone.
            terminal.WriteLine(
                address != null ? Invitation.To(address, isNear: settings.Proxy == null)
                : settings.Door != null ? Invitation.Nowhere
                : $"The back end answers at {server.Address}");
            terminal.WriteLine($"In a browser on this computer you see who was reported: {server.Reports}");
            if (!settings.MakesWay) _ = KeepContent(settings.ContentFolder, contentFolder, terminal, stop.Token);
            if (settings.Door != null) _ = TellOfMoves(server, address, terminal, stop.Token);
        }
    }

    /// <summary>
    /// At an update the folder of the game is deleted, perhaps with the server still open. A newer one of the same name
    /// does as well.
    /// </summary>
    /// <param name="content">From the working folder.</param>
    /// <param name="place">Where it was at the start.</param>
    static async Task KeepContent(string content, string place, TextWriter terminal, CancellationToken stop)
    {
        for (var isGone = false; ; await Task.Delay(TimeSpan.FromSeconds(5), stop))
        {
            if (!Directory.Exists(content) && Directory.Exists(place))
                Environment.CurrentDirectory = Path.GetDirectoryName(place)!;
            var wasGone = isGone;
            isGone = !Directory.Exists(content);
            if (isGone && !wasGone) terminal.WriteLine(Invitation.Uprooted);
        }
    }

    /// <summary>It may stay open while its computer is taken elsewhere, or the router gives out other addresses.</summary>
    static async Task TellOfMoves(Server server, string? told, TextWriter terminal, CancellationToken stop)
    {
        while (true)
        {
            await Task.Delay(TimeSpan.FromSeconds(5), stop);
            if (server.Invitation is not { } address || address == told) continue;
            if (told != null)
            {
                // It may be on its way from one network to the next.
                if (!Surroundings.LeadAnywhere) continue;
                terminal.WriteLine(Invitation.Moved);
            }
            terminal.WriteLine(Invitation.To(address, isNear: true));
            told = address;
        }
    }

    /// <summary>A game that misses its back end may start another before this one has the data.</summary>
    static async Task Run(ServerSettings settings, Action<Server> started, CancellationToken stop)
    {
        while (true)
            try
            {
                await Server.RunAsync(settings, stop, started);
                return;
            }
            catch (DataInUseException) when (!settings.MakesWay)
            {
                if (!await End(settings.DataFolder)) throw;
            }
    }

    static int Explain()
    {
        Engine.Tell("""
            serve [--port N] [--data FOLDER] [--open [ADDRESS[:PORT]] | --proxy NAME[:PORT] | --movable-clock]
            """);
        return 2;
    }

    /// <summary>
    /// Ends the back end that has this data, if a game has started it for itself. Whoever plays there waits for a
    /// moment and goes on with the next one.
    /// </summary>
    public static async Task<bool> End(string folder)
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        Announcement? found = null;
        for (var waited = Stopwatch.StartNew(); waited.Elapsed < LongestEnd; await Task.Delay(10))
        {
            if (!DataFolder.IsInUse(folder)) return true;
            // One that is just beginning or ending has left no word.
            if (DataFolder.Announced(folder) is not { } other) continue;
            if (other.EndWord == null) return false;
            // Its successor has the data by now, perhaps started by the same game, and is not to end as well.
            found ??= other;
            if (other != found) return true;
            try
            {
                using var _ = await http.PostAsync(new Uri(other.Address, "end/" + other.EndWord), null);
            }
            catch (HttpRequestException)
            {
                // It is ending already.
            }
        }
        return false;
    }
}
