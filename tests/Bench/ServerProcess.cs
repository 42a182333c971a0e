using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

namespace Bench;

/// <summary>The back end as players run it, in a process of its own that can be killed.</summary>
sealed class ServerProcess : IDisposable
{
    readonly Process process;

    ServerProcess(Process process, string address) => (this.process, Address) = (process, address);

    public string Address { get; }

    /// <summary>From the start of the process to its first answer.</summary>
    public TimeSpan StartTime { get; private init; }

    public long Memory
    {
        get
        {
            process.Refresh();
            return process.WorkingSet64;
        }
    }

    public TimeSpan ProcessorTime
    {
        get
        {
            process.Refresh();
            return process.TotalProcessorTime;
        }
    }

    public static Task<ServerProcess> Start(string dataFolder) => Start(dataFolder, FreePort());

    public static Task<ServerProcess> Start(string dataFolder, int port, params string[] options) =>
        StartWith("dotnet", dataFolder, port, options);

    public static async Task<ServerProcess> StartWith(
        string dotnet, string dataFolder, int port, params string[] options)
    {
        var clock = Stopwatch.StartNew();
        var start = new ProcessStartInfo(
            dotnet, [Program, "serve", "--port", port.ToString(), "--data", dataFolder, .. options])
        {
            RedirectStandardOutput = true,
        };
        // Those who are killed would leave the pipes of their debugger behind.
        start.Environment["DOTNET_EnableDiagnostics"] = "0";
        var process = Process.Start(start)!;
        var address = $"http://127.0.0.1:{port}/";
        using var http = new HttpClient();
        while (!await Answers(http, address))
        {
            if (process.HasExited || clock.Elapsed > TimeSpan.FromMinutes(1))
                throw new InvalidOperationException("The back end did not start.");
            await Task.Delay(5);
        }
        return new ServerProcess(process, address) { StartTime = clock.Elapsed };
    }

    static async Task<bool> Answers(HttpClient http, string address)
    {
        try
        {
            using var answer = await http.GetAsync(address);
            return answer.IsSuccessStatusCode;
        }
        catch (HttpRequestException)
        {
            return false;
        }
    }

    /// <summary>Waits for what it says next in its terminal.</summary>
    public Task<string?> Hear() => process.StandardOutput.ReadLineAsync();

    /// <summary>The program of the same build as the one that runs here.</summary>
    public static string Program
    {
        get
        {
            var build = new DirectoryInfo(AppContext.BaseDirectory.TrimEnd(Path.DirectorySeparatorChar));
            var root = build.Parent;
            while (!File.Exists(Path.Combine(root!.FullName, "Pictaro.slnx")))
                root = root.Parent;
            return Path.Combine(root.FullName, "desktop", "bin", build.Parent!.Name, build.Name, "Pictaro.Desktop.dll");
        }
    }

    /// <summary>
    /// A port whose neighbour is free as well: the realtime lines take it. Both are below those that systems hand out,
    /// or any connection of this machine could take them while no back end has them.
    /// </summary>
    public static int FreePort()
    {
        while (true)
        {
            var port = Random.Shared.Next(10_000, 32_000);
            if (IsFree(port) && IsFree(port + 1)) return port;
        }
    }

    static bool IsFree(int port)
    {
        try
        {
            using var listener = new TcpListener(IPAddress.Loopback, port);
            listener.Start();
            return true;
        }
        catch (SocketException)
        {
            return false;
        }
    }

    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    public void Dispose()
    {
        if (!process.HasExited)
            Kill();
        process.Dispose();
    }
}
