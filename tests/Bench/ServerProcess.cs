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

    public static async Task<ServerProcess> Start(string dataFolder)
    {
        var port = FreePort();
        var clock = Stopwatch.StartNew();
        var process = Process.Start("dotnet", [Program, "serve", "--port", port.ToString(), "--data", dataFolder]);
        var address = $"http://localhost:{port}/";
        using var http = new HttpClient();
        while (!await Answers(http, address))
        {
            if (process.HasExited || clock.Elapsed > TimeSpan.FromSeconds(20))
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

    /// <summary>A port whose neighbour is free as well: the realtime lines take it.</summary>
    public static int FreePort()
    {
        while (true)
        {
            using var first = new TcpListener(IPAddress.Loopback, 0);
            first.Start();
            var port = ((IPEndPoint)first.LocalEndpoint).Port;
            try
            {
                using var second = new TcpListener(IPAddress.Loopback, port + 1);
                second.Start();
                return port;
            }
            catch (SocketException)
            {
                // Taken; another pair will do.
            }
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
