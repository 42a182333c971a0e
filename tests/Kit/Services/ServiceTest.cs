/*
 * Runs a service client against a loopback server whose next answer the test decides by setting
 * Reply. The constructor starts the server before it makes the client, because the client is built
 * with the server's Url. A test calls the client, waits for the task while the host advances, then
 * takes the recorded requests to check them.
 */
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;
using Vaelo;

namespace Kit.Tests.Services;

/// <summary>A service client on a running engine, talking to a server that the test scripts.</summary>
public abstract class ServiceTest : IDisposable
{
    readonly HeadlessHost host = new();
    readonly VaeloWebClient webClient = new(new NetSettings { MaxInternalErrorRetries = 0 });
    LoopbackServer server;

    protected ServiceTest()
    {
        // The lambda reads Reply at each request, so assigning the property changes the next
        // answer without a new server.
        server = new(_ => Reply);
        Client = MakeClient(new ServicesSettings.Builder());
    }

    private protected Answer Reply { get; set; } = "{}";
    protected ServiceClient Client { get; }

    protected ServiceClient MakeClient(ServicesSettings.Builder settings)
    {
        settings.CorvaneAppId = "5000";
        // A client keeps the Url of the server that ran when it was made, even after Restart.
        settings.CorvaneServiceUrl = server.Url;
        return new(webClient, settings.Build());
    }

    protected static ServiceSession MakeSession(long player = 42, string? token = "secret")
    {
        var session = new ServiceSession(null, new Cvid(player), Snid.CvisGameAccount,
            new Snuid(player.ToString()), null);
        session.SetPlayerId(new Pid(player));
        if (token != null) session.SetToken(token, DateTime.MaxValue);
        return session;
    }

    private protected Asked TakeOne() => Assert.Single(server.Take());
    private protected Asked[] TakeAll() => server.Take();

    private protected void Restart(Func<Asked, Answer> answer)
    {
        server.Dispose();
        server = new(answer);
    }

    protected T Wait<T>(Task<T> task)
    {
        // Once the host has seen the task complete, reading Result cannot block the thread.
        WaitUntil(() => task.IsCompleted);
        return task.Result;
    }

    /// <summary>
    /// For what awaits: it begins within a frame, as everything in the game does, and so comes back to the frames.
    /// </summary>
    protected T Wait<T>(Func<Task<T>> start)
    {
        Task<T>? task = null;
        // The posted start runs only while the host is advancing, so task stays null until then.
        Engine.Post(() => task = start());
        Assert.True(host.WaitUntil(() => task is { IsCompleted: true }));
        return task!.Result;
    }

    protected void WaitUntil(Func<bool> isReached) => Assert.True(host.WaitUntil(isReached));

    public virtual void Dispose()
    {
        server.Dispose();
        host.Dispose();
        GC.SuppressFinalize(this);
    }
}
