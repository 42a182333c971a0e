/*
 * Sends web calls to small servers on the loopback address and checks what is sent, what comes
 * back and how failures are reported. Serve opens a server for one connection and returns its
 * address with a task that ends with the request text. Finish sends a call and blocks until it is
 * done, for a minute at most.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Vaelo.Tests;

public sealed class WebCallTests
{
    /// <summary>Answers one request with these bytes after some seconds and hangs up.</summary>
    static (string Url, Task<string> Request) Serve(string answer, double delay = 0)
    {
        // Port 0 lets the system pick a free one. The listener starts before the address is handed
        // out, so the call finds it open.
        var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ($"http://127.0.0.1:{((IPEndPoint)listener.LocalEndpoint).Port}/x", Task.Run(async () =>
        {
            using var client = await listener.AcceptTcpClientAsync();
            listener.Stop();
            var buffer = new byte[4096];
            var read = await client.GetStream().ReadAsync(buffer);
            // Headers and body may arrive in separate pieces. A request that announces 4 bytes is
            // read on until "body" has come, and others are answered after the first read.
            while (Encoding.UTF8.GetString(buffer, 0, read) is var text && text.Contains("Content-Length: 4")
                && !text.EndsWith("body"))
                read += await client.GetStream().ReadAsync(buffer.AsMemory(read));
            await Task.Delay(TimeSpan.FromSeconds(delay));
            await client.GetStream().WriteAsync(Encoding.UTF8.GetBytes(answer));
            return Encoding.UTF8.GetString(buffer, 0, read);
        }));
    }

    static WebCall Finish(WebCall call)
    {
        call.Send();
        Assert.True(SpinWait.SpinUntil(() => call.IsDone, 60_000));
        return call;
    }

    [Fact]
    public async Task An_exchange_carries_headers_and_bytes_both_ways()
    {
        // The length is 5 for four characters, because ë takes two bytes in UTF-8.
        var (url, request) = Serve("HTTP/1.1 200 OK\r\nX-Time: 5\r\nContent-Length: 5\r\n\r\nZoë!");
        using var call = new WebCall(url, "POST") { Upload = "body"u8.ToArray(), Timeout = 5 };
        call.SetHeader("Content-Type", "text/plain");
        call.SetHeader("X-Device", "Zoë's PC");
        Finish(call);
        // The header was sent as X-Time and is read as x-time, so the lookup ignores case.
        Assert.Equal((200, null, "Zoë!", "5"),
            (call.ResponseCode, call.Error, call.Text, call.ResponseHeaders["x-time"]));
        var sent = await request;
        Assert.StartsWith("POST /x HTTP/1.1", sent);
        Assert.Contains("Content-Type: text/plain", sent);
        Assert.Contains("X-Device: Zoë's PC", sent);
        Assert.EndsWith("\r\n\r\nbody", sent);
    }

    /// <summary>
    /// An answer that does not arrive whole gives code 0 and no body, even if a status of 200 or
    /// half the body came. A 404 keeps its body beside the error, and a 307 is returned as it is,
    /// without a visit to its Location.
    /// </summary>
    [Fact]
    public void Each_cause_of_failure_has_its_text()
    {
        (string Url, int Timeout, long Code, string? Error, string Body)[] cases =
        [
            (Serve("HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone").Url, 0, 404,
                "HTTP/1.1 404 Not Found", "gone"),
            (Serve($"HTTP/1.1 307 Over There\r\nLocation: {Serve("").Url}\r\nContent-Length: 0\r\n\r\n").Url, 0, 307,
                null, ""),
            (Serve("HTTP/1.1 2").Url, 0, 0, "The network connection was lost.", ""),
            (Serve("HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nhalf").Url, 0, 0,
                "The network connection was lost.", ""),
            (Serve("HTTP/1.1 200 OK\r\n\r\n" + new string('x', 17 << 20)).Url, 0, 0, "The answer is too long.", ""),
            (Serve("HTTP/1.1 200 OK\r\n\r\n", 30).Url, 1, 0, "Request timeout", ""),
            ("http://127.0.0.1:1/", 0, 0, "Cannot connect to destination host", ""),
            ("http://nowhere.invalid/", 0, 0, "Could not resolve host: nowhere.invalid", ""),
            ("no address", 0, 0, "Malformed URL", ""),
            ("file:///no/such/file", 0, 404, "HTTP/1.1 404 Not Found", ""),
        ];
        // The calls run one after another. The server that waits 30 seconds meets a timeout of 1,
        // so that case ends long before its answer.
        foreach (var (url, timeout, code, error, body) in cases)
        {
            using var call = Finish(new WebCall(url) { Timeout = timeout });
            Assert.Equal((code, error, body), (call.ResponseCode, call.Error, call.Text));
        }
    }
}
