using System.Net;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;

namespace Journeys.Tests;

public enum Fault
{
    /// <summary>The request never reaches the server.</summary>
    Cut,

    /// <summary>The server has done it, and the answer is lost.</summary>
    AnswerLost,

    /// <summary>The server has done it, and says that it has failed.</summary>
    AnswerWrong,

    /// <summary>The server has no time for the request, and says so.</summary>
    Error,
    TimedOut,

    /// <summary>The session is no longer good.</summary>
    Expired,

    /// <summary>Half of the answer, and rubbish.</summary>
    Damaged,

    /// <summary>Late.</summary>
    Slow,

    /// <summary>The answer waits until the test lets it go.</summary>
    AnswerHeld,

    /// <summary>The request times out for the game, and reaches the server when the test lets it go.</summary>
    Held,
}

/// <summary>A line to the back end that fails where and when a test wants it to.</summary>
public sealed class FaultyLine : IDisposable
{
    static readonly string[] ownHeaders = ["Host", "Connection", "Transfer-Encoding", "Content-Length"];

    readonly HttpClient http = new();
    readonly WebApplication line;
    readonly Uri server;
    readonly TaskCompletionSource released = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly TaskCompletionSource delivered = new(TaskCreationOptions.RunContinuationsAsynchronously);

    public FaultyLine(Uri server)
    {
        this.server = server;
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel => kestrel.Listen(IPAddress.Loopback, 0));
        line = builder.Build();
        line.Run(Pass);
        line.StartAsync().Wait();
        Address = new(line.Urls.First() + "/");
    }

    public Uri Address { get; }

    /// <summary>
    /// Asked for each request, as "PUT px-lambda:release-1/blob/gameBlob". None lets it pass. Called on other threads.
    /// </summary>
    public Func<string, Fault?> Choose { get; set; } = _ => null;

    /// <summary>What a false server answers in place of the real one. None leaves it to that.</summary>
    public Func<string, string?> Forge { get; set; } = _ => null;

    /// <summary>Shown each request with its headers, on other threads.</summary>
    public Action<string, IHeaderDictionary>? Watch { get; set; }

    /// <summary>Ends when the server has done the request that was held.</summary>
    public Task Delivered => delivered.Task;

    public void Release() => released.TrySetResult();

    async Task Pass(HttpContext call)
    {
        var path = (call.Request.Path + call.Request.QueryString)[1..];
        var request = $"{call.Request.Method} {path}";
        Watch?.Invoke(request, call.Request.Headers);
        if (Forge(request) is { } forged)
        {
            await call.Response.WriteAsync(forged);
            return;
        }
        var fault = Choose(request);
        if (fault == Fault.Cut)
        {
            call.Abort();
            return;
        }
        if (fault == Fault.Expired)
        {
            call.Response.StatusCode = 403;
            call.Response.Headers["ERROR-CATEGORY"] = "cvis.auth.Expired";
            return;
        }
        if (fault is Fault.Error or Fault.TimedOut)
        {
            call.Response.StatusCode = fault == Fault.Error ? 503 : 408;
            if (fault == Fault.Error) call.Response.Headers["ERROR-CATEGORY"] = "service.busy";
            return;
        }
        // Joined as text: a path that begins with "px-lambda:" would be taken for an address of its own.
        using var onward = new HttpRequestMessage(new(call.Request.Method), server.AbsoluteUri + path);
        if (call.Request.ContentLength > 0) onward.Content = new StreamContent(call.Request.Body);
        foreach (var (name, values) in call.Request.Headers.Where(header => !ownHeaders.Contains(header.Key)))
            if (!onward.Headers.TryAddWithoutValidation(name, values.AsEnumerable()))
                onward.Content?.Headers.TryAddWithoutValidation(name, values.AsEnumerable());
        if (fault == Fault.Held)
        {
            await onward.Content!.LoadIntoBufferAsync();
            call.Response.StatusCode = 408;
            call.Response.Headers.Connection = "close";
            await call.Response.CompleteAsync();
            await released.Task;
            (await http.SendAsync(onward)).Dispose();
            delivered.TrySetResult();
            return;
        }
        using var answer = await http.SendAsync(onward);
        if (fault == Fault.AnswerHeld) delivered.TrySetResult();
        var body = await answer.Content.ReadAsByteArrayAsync();
        if (fault == Fault.AnswerWrong)
        {
            call.Response.StatusCode = 500;
            return;
        }
        if (fault == Fault.AnswerLost)
        {
            call.Abort();
            return;
        }
        if (fault == Fault.Slow) await Task.Delay(TimeSpan.FromSeconds(1));
        if (fault == Fault.AnswerHeld) await released.Task;
        if (fault == Fault.Damaged) body = [.. body.AsSpan(0, body.Length / 2), (byte)'}', 0xFF];
        call.Response.StatusCode = (int)answer.StatusCode;
        foreach (var (name, values) in answer.Headers.Concat(answer.Content.Headers)
            .Where(header => !ownHeaders.Contains(header.Key)))
            call.Response.Headers[name] = values.ToArray();
        call.Response.ContentLength = body.Length;
        await call.Response.Body.WriteAsync(body);
    }

    public void Dispose()
    {
        released.TrySetResult();
        line.DisposeAsync().AsTask().Wait();
        http.Dispose();
    }
}
