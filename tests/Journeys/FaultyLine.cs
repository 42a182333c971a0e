using System.Net;
using System.Net.Sockets;

namespace Journeys.Tests;

public enum Fault
{
    /// <summary>The request never reaches the server.</summary>
    Cut,

    /// <summary>The server has done it, and the answer is lost.</summary>
    AnswerLost,

    /// <summary>The server gives up on the request.</summary>
    Error,
    TimedOut,

    /// <summary>Half of the answer, and rubbish.</summary>
    Damaged,

    /// <summary>A second late.</summary>
    Slow,
}

/// <summary>A line to the back end that fails where and when a test wants it to.</summary>
public sealed class FaultyLine : IDisposable
{
    readonly HttpClient http = new(new SocketsHttpHandler { AllowAutoRedirect = false });
    readonly HttpListener listener = new();
    readonly Uri server;

    public FaultyLine(Uri server)
    {
        this.server = server;
        Address = new Uri($"http://localhost:{FreePort()}/");
        listener.Prefixes.Add(Address.AbsoluteUri);
        listener.Start();
        _ = Listen();
    }

    public Uri Address { get; }

    /// <summary>Asked for each request, as "PUT px-lambda:release-1/blob/gameBlob". None lets it pass. Called on other threads.</summary>
    public Func<string, Fault?> Choose { get; set; } = _ => null;

    /// <summary>What has come through, in order.</summary>
    public List<string> Requests { get; } = [];

    async Task Listen()
    {
        while (listener.IsListening)
        {
            try
            {
                _ = Pass(await listener.GetContextAsync());
            }
            catch (Exception e) when (e is HttpListenerException or ObjectDisposedException)
            {
                return;
            }
        }
    }

    async Task Pass(HttpListenerContext context)
    {
        var (request, response) = (context.Request, context.Response);
        try
        {
            var path = request.RawUrl![1..];
            var name = $"{request.HttpMethod} {path}";
            lock (Requests) Requests.Add(name);
            var fault = Choose(name);
            if (fault == Fault.Cut)
            {
                response.Abort();
                return;
            }
            if (fault is Fault.Error or Fault.TimedOut)
            {
                response.StatusCode = fault == Fault.Error ? 500 : 408;
                response.Close();
                return;
            }
            using var onward = new HttpRequestMessage(new(request.HttpMethod), server.AbsoluteUri + path);
            if (request.HasEntityBody) onward.Content = new StreamContent(request.InputStream);
            foreach (var header in request.Headers.AllKeys.OfType<string>().Where(header => header is not ("Host" or "Connection" or "Transfer-Encoding")))
                if (!onward.Headers.TryAddWithoutValidation(header, request.Headers[header]))
                    onward.Content?.Headers.TryAddWithoutValidation(header, request.Headers[header]);
            using var answer = await http.SendAsync(onward);
            var body = await answer.Content.ReadAsByteArrayAsync();
            if (fault == Fault.AnswerLost)
            {
                response.Abort();
                return;
            }
            if (fault == Fault.Slow) await Task.Delay(1000);
            if (fault == Fault.Damaged) body = [.. body.AsSpan(0, body.Length / 2), (byte)'}', 0xFF];
            response.StatusCode = (int)answer.StatusCode;
            foreach (var (header, values) in answer.Headers.Concat(answer.Content.Headers).Where(header => header.Key is not ("Content-Length" or "Transfer-Encoding")))
                response.Headers[header] = string.Join(',', values);
            response.ContentLength64 = body.Length;
            await response.OutputStream.WriteAsync(body);
            response.Close();
        }
        catch (Exception e) when (e is HttpRequestException or HttpListenerException or IOException or ObjectDisposedException)
        {
            response.Abort();
        }
    }

    static int FreePort()
    {
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return ((IPEndPoint)probe.LocalEndpoint).Port;
    }

    public void Dispose()
    {
        listener.Close();
        http.Dispose();
    }
}
