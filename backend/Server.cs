using System.Net;
using System.Net.Sockets;

using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.DependencyInjection;


namespace Pictaro.Backend;

/// <summary>The back end as a whole: HTTP on one port of the loopback address, text lines on the next.</summary>
public sealed class Server : IAsyncDisposable
{
    /// <summary>What the greeting tells beside the time. A request that names other data is not answered.</summary>
    public const string IdentityHeader = "X-Data-Id", UserHeader = "X-User", RealtimeHeader = "X-Realtime-Port";

    const long LargestAtRest = 128 * 1024 * 1024;

    readonly ServerSettings settings;
    readonly DataFolder data;
    readonly ServerContext context;
    readonly WebApplication app;
    readonly CancellationTokenSource dataGone = new();
    long lastSeen;

    /// <summary>Runs until cancelled, or until the last client has been gone for a while.</summary>
    public static async Task RunAsync(ServerSettings settings, CancellationToken cancellation,
        Action<Uri>? started = null)
    {
        await using var server = await StartAsync(settings);
        started?.Invoke(server.Address);
        await server.UntilIdle(cancellation);
    }

    /// <summary>
    /// Starts a server that answers when this returns. Throws an IOException, whose message is for the player, when
    /// another one has the data or the data cannot be used.
    /// </summary>
    public static async Task<Server> StartAsync(ServerSettings settings)
    {
        var data = new DataFolder(settings.DataFolder);
        try
        {
            var context = new ServerContext(settings, data.Journal, data.OpenDatabase());
            var server = await Listen(settings, data, context);
            data.Announce(new(server.Address, settings.Port, context.Identity));
            return server;
        }
        catch (Exception error)
        {
            var isOfData = error is SqliteException or InvalidDataException;
            var reason = isOfData ? $"{data.DatabaseFile} can't be used: {error.Message}" : error.Message;
            data.Journal.Write(reason);
            data.Dispose();
            throw new IOException(reason, error);
        }
    }

    /// <summary>Where the ports that were asked for are taken, any free ones do.</summary>
    static async Task<Server> Listen(ServerSettings settings, DataFolder data, ServerContext context)
    {
        var server = new Server(settings, data, context);
        try
        {
            await server.app.StartAsync();
            return server;
        }
        catch (Exception error)
        {
            await server.app.DisposeAsync();
            if (settings.Port == 0 || error is not (IOException or SocketException))
                throw;
            data.Journal.Write(error.Message);
            return await Listen(settings with { Port = 0 }, data, context);
        }
    }

    Server(ServerSettings settings, DataFolder data, ServerContext context)
    {
        this.settings = settings;
        this.data = data;
        this.context = context;

        // Empty: no file or variable of the machine changes how it runs.
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.Services.AddRoutingCore();
        builder.WebHost.UseKestrelCore().ConfigureKestrel(OpenPorts);
        app = builder.Build();
        app.Use((http, next) =>
        {
            // A page of the web, open in a browser on this machine, must not get in: neither under a name that it has
            // point here nor by sending from where it is.
            var origin = http.Request.Headers.Origin.ToString();
            if (!IsHere(http.Request.Host.Host)
                || origin.Length > 0 && !(Uri.TryCreate(origin, UriKind.Absolute, out var from) && IsHere(from.Host)))
            {
                http.Response.StatusCode = 421;
                return Task.CompletedTask;
            }
            // A game whose own back end has had this port before must find nobody here.
            if (http.Request.Headers[IdentityHeader] is [{ } meant] && meant != context.Identity)
            {
                http.Abort();
                return Task.CompletedTask;
            }
            lastSeen = Environment.TickCount64;
            return next(http);
        });
        var routes = new Routes(app, context);
        routes.Get("/", Greet);
        if (settings.MovableClock)
            routes.Post("/clock/advance/{seconds}", call =>
            {
                context.Clock.Advance(call.RouteNumber("seconds"));
                return Time(call);
            });
        context.Map(routes);
        routes.Otherwise(call => throw Refusal.NotFound("There is no such call."));
    }

    void OpenPorts(KestrelServerOptions kestrel)
    {
        kestrel.AddServerHeader = false;
        kestrel.Limits.MaxRequestBodySize = 4 * 1024 * 1024;
        On(settings.Port, null);
        On(settings.RealtimePort, line => line.Run(context.Realtime.Serve));

        void On(int port, Action<ListenOptions>? configure)
        {
            if (port == 0)
                kestrel.Listen(IPAddress.Loopback, 0, configure ?? (_ => { }));
            else
                kestrel.ListenLocalhost(port, configure ?? (_ => { }));
        }
    }

    static bool IsHere(string host) =>
        host == "localhost"
            || IPAddress.TryParse(host.Trim('[', ']'), out var address) && IPAddress.IsLoopback(address);

    /// <summary>
    /// Every game begins here. Somebody who has deleted the data, to begin anew, must not play on with files that
    /// vanish when this process ends: it ends now, and the game starts another.
    /// </summary>
    Task Greet(Call call)
    {
        if (!data.Exists)
        {
            dataGone.Cancel();
            throw new Refusal(503, "service.unavailable", "The data was deleted.");
        }
        var headers = call.Http.Response.Headers;
        headers[IdentityHeader] = context.Identity;
        headers[UserHeader] = User;
        headers[RealtimeHeader] = RealtimePort.ToString(CultureInfo.InvariantCulture);
        return Time(call);
    }

    static Task Time(Call call)
    {
        call.Http.Response.Headers["X-Timestamp"] = call.Server.Clock.Now.ToString(CultureInfo.InvariantCulture);
        return call.Answer("Pictaro");
    }

    /// <summary>Tells the users of a machine apart, without naming them.</summary>
    public static string User { get; } = Secrets.Hash(Environment.UserName)[..16];

    /// <summary>The name "localhost" leads elsewhere on some machines.</summary>
    public Uri Address => new($"http://{IPAddress.Loopback}:{Addresses[0].Port}/");
    public int RealtimePort => Addresses[^1].Port;

    List<Uri> Addresses =>
    [
        .. app.Services.GetRequiredService<IServer>().Features.GetRequiredFeature<IServerAddressesFeature>()
            .Addresses.Select(address => new Uri(address)),
    ];

    /// <summary>
    /// Ends when no client has been heard of for the idle time, or the data is gone; until then it keeps the data in
    /// order.
    /// </summary>
    public async Task UntilIdle(CancellationToken cancellation)
    {
        lastSeen = Environment.TickCount64;
        using var timer = new PeriodicTimer(settings.IdleTime / 20);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellation, dataGone.Token);
        try
        {
            while (await timer.WaitForNextTickAsync(end.Token))
            {
                if (context.Realtime.Connected > 0)
                    lastSeen = Environment.TickCount64;
                if (Environment.TickCount64 - lastSeen >= settings.IdleTime.TotalMilliseconds)
                    return;
                await TidyUp();
            }
        }
        catch (OperationCanceledException)
        {
            // Asked to end.
        }
    }

    async Task TidyUp()
    {
        // A few large drawings leave much behind that would otherwise stay until memory runs short.
        if (Environment.WorkingSet > LargestAtRest)
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        try
        {
            await context.Database.Change(db => Schema.DeleteExpired(db, context.Clock.Now));
        }
        catch (SqliteException error)
        {
            // A full disk, or a file that another program holds; the next time may go better.
            context.Journal.Write($"What has run out stays for now: {error.Message}");
        }
    }

    public async ValueTask DisposeAsync()
    {
        await app.DisposeAsync();
        data.Dispose();
        dataGone.Dispose();
    }
}
