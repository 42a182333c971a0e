/*
 * Runs a real HTTP listener inside the test process, so that the client under test goes through
 * actual sockets. One loop takes a request, unpacks its body, records it and asks the test's
 * function for the answer; sending then runs apart from the loop, so a delayed answer does not
 * hold up the next request. The list of requests is shared by the loop and the test, and is
 * touched only under its lock.
 */
using System.IO.Compression;
using System.Net;
using System.Text;

namespace Kit.Tests.Services;

/// <summary>What the client sent, with its body unpacked.</summary>
sealed record Asked(string Method, string Path, WebHeaderCollection Headers, string Body)
{
    public string? this[string header] => Headers[header];
}

sealed record Answer(int Status, string Body, params (string Name, string Value)[] Headers)
{
    /// <summary>
    /// Lets a test give a bare string as the answer, which then has status 200 and no extra
    /// headers.
    /// </summary>
    public static implicit operator Answer(string body) => new(200, body);

    public TimeSpan Delay { get; init; }

    /// <summary>Promises more than is sent, and drops the connection.</summary>
    public bool IsHalf { get; init; }
}

/// <summary>A real server on this machine that answers as the test says.</summary>
sealed class LoopbackServer : IDisposable
{
    readonly HttpListener listener;
    readonly CancellationTokenSource closing = new();
    readonly List<Asked> asked = [];

    public LoopbackServer(Func<Asked, Answer> answer)
    {
        listener = OwnMachine.Listen();
        _ = Serve(answer);
    }

    public string Url => listener.Prefixes.First();

    /// <summary>What was asked since the last call.</summary>
    public Asked[] Take()
    {
        // Copying and clearing under one lock keeps a request that arrives meanwhile from being
        // lost.
        lock (asked)
        {
            var taken = asked.ToArray();
            asked.Clear();
            return taken;
        }
    }

    async Task Serve(Func<Asked, Answer> answer)
    {
        while (listener.IsListening)
        {
            var context = await listener.GetContextAsync();
            var request = context.Request;
            var packed = request.Headers["Content-Encoding"] == "gzip";
            using var body = new StreamReader(
                packed ? new GZipStream(request.InputStream, CompressionMode.Decompress) : request.InputStream);
            var question = new Asked(request.HttpMethod, request.RawUrl!, (WebHeaderCollection)request.Headers,
                await body.ReadToEndAsync());
            // Recorded before anything is sent, so whoever has received the answer also finds the
            // request in Take.
            lock (asked) asked.Add(question);
            _ = Send(context.Response, answer(question));
        }
    }

    async Task Send(HttpListenerResponse response, Answer answer)
    {
        await Task.Delay(answer.Delay, closing.Token);
        response.StatusCode = answer.Status;
        foreach (var (name, value) in answer.Headers) response.Headers[name] = value;
        var bytes = Encoding.UTF8.GetBytes(answer.Body);
        // A half answer of 10 bytes announces 20, so the client is still waiting for the rest when
        // Abort cuts the connection.
        response.ContentLength64 = answer.IsHalf ? bytes.Length * 2 : bytes.Length;
        await response.OutputStream.WriteAsync(bytes);
        await response.OutputStream.FlushAsync();
        if (answer.IsHalf) response.Abort();
        else response.Close();
    }

    public void Dispose()
    {
        // Ends the answers that are still being delayed, even those with an infinite delay.
        closing.Cancel();
        listener.Close();
    }
}
