/*
 * Plays a web server on a raw local socket. The constructor starts listening and leaves a
 * background loop to serve one connection per answer, in order; Dispose releases a connection held
 * by Silence and stops the listener.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Kit.Tests.Runtime;

/// <summary>
/// Answers one connection after another with the given texts, hangs up after each, and remembers what was asked.
/// </summary>
sealed class ScriptedServer : IDisposable
{
    /// <summary>No answer at all, on a line that stays open.</summary>
    public const string Silence = "silence";

    readonly TaskCompletionSource stopped = new(TaskCreationOptions.RunContinuationsAsynchronously);
    /// <summary>
    /// Port 0 lets the system choose a free port, which Port can report only once the listener has
    /// started.
    /// </summary>
    readonly TcpListener listener = new(IPAddress.Loopback, 0);

    public ScriptedServer(params string[] answers)
    {
        listener.Start();
        _ = Task.Run(async () =>
        {
            foreach (var answer in answers)
            {
                using var client = await listener.AcceptTcpClientAsync();
                var buffer = new byte[64 * 1024];
                var read = await client.GetStream().ReadAsync(buffer);
                // The loop adds from a pool thread, hence the lock.
                lock (Requests)
                    Requests.Add(Encoding.UTF8.GetString(buffer, 0, read));
                if (answer == Silence)
                    await stopped.Task;
                await client.GetStream().WriteAsync(Encoding.UTF8.GetBytes(answer));
            }
        });
    }

    public List<string> Requests { get; } = [];
    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;
    public string Url => $"http://127.0.0.1:{Port}/";

    /// <summary>
    /// The length counts bytes, not characters: "Zoë" has 3 characters but 4 bytes.
    /// </summary>
    public static string Ok(string body) =>
        $"HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: {Encoding.UTF8.GetByteCount(body)}\r\n\r\n{body}";

    public void Dispose()
    {
        stopped.SetResult();
        listener.Stop();
    }
}
