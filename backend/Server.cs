using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;

using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.DependencyInjection;


namespace Pictaro.Backend;

/// <summary>The back end as a whole: HTTP on one port of the loopback address, text lines on the next.</summary>
public sealed class Server : IAsyncDisposable
{
    /// <summary>What the greeting tells. A request that names other data is not answered.</summary>
    public const string IdentityHeader = "X-Data-Id", FormHeader = "X-Form", TimeHeader = "X-Timestamp";

    /// <summary>
    /// A guest's calls name the line by <see cref="IdentityHeader"/>, and by this the data that he plays with. When the
    /// host has put others behind the line, they don't know him, and he must not hear that his account is gone.
    /// </summary>
    public const string DataHeader = "X-Data-Meant";

    /// <summary>Tells by another value that the experiments have changed.</summary>
    public const string ExperimentsHeader = "X-Experiments";

    /// <summary>And what it tells at home alone.</summary>
    public const string UserHeader = "X-User", RealtimeHeader = "X-Realtime-Port", InvitationHeader = "X-Invitation";

    /// <summary>
    /// Rises when games and servers of before and after a change cannot play together. What is only added needs no new
    /// one: records keep what a game does not know.
    /// </summary>
    public const int Form = 1;

    /// <summary>Bytes that lie here of each connection whose call has to wait.</summary>
    const int LargestBuffer = 64 * 1024;

    const long LargestAtRest = 128 * 1024 * 1024;

    /// <summary>So often it looks for clients within the idle time.</summary>
    const int LooksBeforeEnd = 5;

    readonly ServerSettings settings;
    readonly DataFolder data;
    readonly ServerContext context;
    readonly WebApplication app;
    readonly Door? door;
    readonly TaskCompletionSource listening = new(TaskCreationOptions.RunContinuationsAsynchronously);
    readonly CancellationTokenSource ending = new();
    readonly ServerKey? key;
    readonly string? endWord;

    /// <summary>A client has asked for something since the last look.</summary>
    bool wasHeard;

    /// <summary>Runs until cancelled, or until the last client has been gone for a while.</summary>
    public static async Task RunAsync(ServerSettings settings, CancellationToken cancellation,
        Action<Server>? started = null)
    {
        await using var server = await StartAsync(settings);
        started?.Invoke(server);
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
            var context = new ServerContext(settings, data.Journal, data.OpenDatabase(Complain))
            {
                CertificateFile = settings.Door is not null ? data.CertificateFile : null,
            };
            _ = Task.Run(context.ReadAhead);
            var server = await Listen(settings, data, context);
            data.Announce(new(server.Address, settings.Port, context.Identity, server.endWord, Secrets.New(),
                Content: Path.GetFullPath(settings.ContentFolder)));
            server.listening.SetResult();
            return server;
        }
        catch (Exception error)
        {
            var isOfData = error is SqliteException or InvalidDataException;
            var reason = isOfData ? $"{data.DatabaseFile} can't be used: {error.Message}"
                : settings.Door is { } door ? Door.Explain(error, door)
                : error.Message;
            data.Journal.Write(reason);
            data.Dispose();
            throw new IOException(reason, error);
        }

        void Complain(string fault)
        {
            data.Journal.Write(fault);
            settings.Complain?.Invoke(fault);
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
        endWord = settings.MakesWay ? Secrets.New() : null;
        if (settings.Door is { } address)
        {
            var certificate = Door.Certificate(data.CertificateFile);
            door = new Door(address, settings.Proxy is not null, certificate, context.Realtime.Serve);
            key = KeyFor(certificate.GetCertHash(HashAlgorithmName.SHA256));
        }

        // Empty: no file or variable of the machine changes how it runs, nor does the folder in which it was started.
        var builder = WebApplication.CreateEmptyBuilder(new() { ContentRootPath = AppContext.BaseDirectory });
        builder.Services.AddRoutingCore();
        builder.WebHost.UseKestrelCore().ConfigureKestrel(OpenPorts);
        builder.Services.Configure<SocketTransportOptions>(sockets => sockets.MaxReadBufferSize = LargestBuffer);
        app = builder.Build();
        app.Use(async (http, next) =>
        {
            var visit = http.Features.Get<Visit>();
            if (!IsOwnPage(http.Request, isAtHome: visit is null))
            {
                http.Response.StatusCode = 421;
                return;
            }
            // A game whose own back end has had this port before must find nobody here.
            var word = visit is null ? context.Identity : key!.Word;
            if (http.Request.Headers[IdentityHeader] is [{ } meant] && meant != word
                || http.Request.Headers[DataHeader] is [{ } data] && data != context.Identity)
            {
                http.Abort();
                return;
            }
            wasHeard = true;
            if (visit is not null)
                await visit.Hear(FindCaller(http.Request), http.RequestAborted);
            await next(http);
        });
        var routes = new Routes(app, context, key?.Word);
        routes.Get("/", Greet);
        routes.Get("/proof/{secret}/{place}/{challenge}", Prove);
        routes.For(Audience.Home).Post("/end/{word}", End);
        if (settings.MovableClock)
        {
            routes.For(Audience.Home).Post("/clock/advance/{seconds}", call => MoveClock(call, 1));
            routes.For(Audience.Home).Post("/clock/back/{seconds}", call => MoveClock(call, -1));
        }
        context.Map(routes);
        routes.OtherwiseUnknown();
    }

    /// <summary>
    /// A certificate from before the keys were clear goes with the identity if it was the first: lines that were sent
    /// long ago still lead here.
    /// </summary>
    ServerKey KeyFor(byte[] certificate)
    {
        var ownWord = Door.Word(File.ReadAllBytes(data.CertificateFile));
        var isNew = ServerKey.IsClear(certificate) && ServerKey.IsClear(ownWord);
        var first = Secrets.Key(context.Database, "first door", isNew ? null : certificate);
        var word = first.SequenceEqual(certificate) ? context.Identity : Convert.ToHexStringLower(ownWord);
        return new(word, settings.Proxy is null ? certificate : null);
    }

    void OpenPorts(KestrelServerOptions kestrel)
    {
        kestrel.AddServerHeader = false;
        kestrel.Limits.MaxRequestBodySize = Call.LargestPacked;
        kestrel.Limits.MaxRequestBufferSize = LargestBuffer;
        On(settings.Port, null);
        On(settings.RealtimePort, line => line.Run(context.Realtime.Serve));
        door?.Open(kestrel);

        void On(int port, Action<ListenOptions>? configure)
        {
            if (port == 0)
                kestrel.Listen(IPAddress.Loopback, 0, configure ?? (_ => { }));
            else
                kestrel.ListenLocalhost(port, configure ?? (_ => { }));
        }
    }

    /// <summary>0 for whoever has not signed in.</summary>
    long FindCaller(HttpRequest request)
    {
        try
        {
            return request.Headers.Authorization is [{ } token] ? context.Sessions.Authorise(token).Player : 0;
        }
        catch (Refusal)
        {
            return 0;
        }
    }

    /// <summary>
    /// A page of the web, open in a browser on this machine, must not get in: neither under a name that it has point
    /// here nor by sending from where it is.
    /// </summary>
    static bool IsOwnPage(HttpRequest request, bool isAtHome)
    {
        var origin = request.Headers.Origin.ToString();
        Uri? from = null;
        if (origin.Length > 0 && !Uri.TryCreate(origin, UriKind.Absolute, out from))
            return false;
        return isAtHome
            ? IsHere(request.Host.Host) && (from is null || IsHere(from.Host))
            : from is null || from.Authority == request.Host.Value;
    }

    static bool IsHere(string host) =>
        host == "localhost"
            || IPAddress.TryParse(host.Trim('[', ']'), out var address) && IPAddress.IsLoopback(address);

    /// <summary>
    /// Every game begins here. Somebody who has deleted the data, to begin anew, or put a copy in their place must not
    /// play on with files that vanish when this process ends: it ends now, and the game starts another.
    /// </summary>
    async Task Greet(Call call)
    {
        // The first port answers before the others are open, and before its word lies with the data.
        await listening.Task.WaitAsync(call.Http.RequestAborted);
        if (!data.IsInPlace())
        {
            ending.Cancel();
            throw new Refusal(503, "service.unavailable", "The data was deleted or replaced.");
        }
        var headers = call.Http.Response.Headers;
        headers[IdentityHeader] = context.Identity;
        headers[FormHeader] = Form.ToString(CultureInfo.InvariantCulture);
        headers[ExperimentsHeader] = context.Experiments.Current.Version;
        if (call.IsFromHome)
        {
            headers[UserHeader] = User;
            headers[RealtimeHeader] = RealtimePort.ToString(CultureInfo.InvariantCulture);
            headers[InvitationHeader] = Invitation ?? "";
        }
        await Time(call);
    }

    /// <summary>See <see cref="Proof"/>. Of a secret that it does not know it proves nothing.</summary>
    Task Prove(Call call)
    {
        var (secret, place) = (call.Route("secret"), call.Route("place"));
        if (!IsAt(place, call))
            throw Refusal.Denied("This server is elsewhere.");
        var key = secret == Proof.OfData
            ? data.Secret
            : context.Database.Read(db => Accounts.KeyOf(db, call.RouteNumber("secret")));
        return call.Answer(Proof.Of(key ?? Secrets.New(), place, call.Route("challenge")));
    }

    /// <summary>
    /// At home its port, elsewhere its certificate, and behind a proxy the name for which an authority vouches.
    /// </summary>
    bool IsAt(string place, Call call) => place == (
        call.IsFromHome ? call.Http.Connection.LocalPort.ToString(CultureInfo.InvariantCulture)
        : settings.Proxy is { } proxy ? proxy.IdnHost
        : Convert.ToHexStringLower(key!.Certificate!));

    /// <summary>Only who may read the data knows the word.</summary>
    Task End(Call call)
    {
        if (call.Route("word") != endWord)
            throw Refusal.Denied("This back end goes on.");
        ending.Cancel();
        return call.Answer("");
    }

    static async Task MoveClock(Call call, int direction)
    {
        call.Server.Clock.Advance(direction * call.RouteNumber("seconds"));
        await call.Server.Clearing.RunIfDue();
        await Time(call);
    }

    static Task Time(Call call)
    {
        call.Http.Response.Headers[TimeHeader] = call.Server.Clock.Now.ToString(CultureInfo.InvariantCulture);
        return call.Answer("Pictaro");
    }

    /// <summary>Tells the users of a machine apart, without naming them.</summary>
    public static string User { get; } = Secrets.Hash(Environment.UserName)[..16];

    /// <summary>The name "localhost" leads elsewhere on some machines.</summary>
    public Uri Address => new($"http://{IPAddress.Loopback}:{Addresses[0].Port}/");

    /// <summary>Shows who was reported, and from there the mails, to whoever has the data.</summary>
    public Uri Reports => new(Address, "reports?key=" + context.HostKey);

    public int RealtimePort => Addresses[1].Port;

    /// <summary>By which others can play here. None while it is closed to them, or in no network.</summary>
    public string? Invitation =>
        settings.Proxy is { } proxy ? $"{proxy.Authority}/{key}"
        : settings.Door is { } open && Door.Outside(open.Address) is { } address
            ? $"{new IPEndPoint(address, Addresses[2].Port)}/{key}"
        : null;

    /// <summary>How many play at other computers now.</summary>
    public int Guests => context.Realtime.Guests;

    List<Uri> Addresses =>
    [
        .. app.Services.GetRequiredService<IServer>().Features.GetRequiredFeature<IServerAddressesFeature>()
            .Addresses.Select(address => new Uri(address)),
    ];

    /// <summary>
    /// Ends when no client has been heard of for the idle time, or the data is gone; until then it keeps the data in
    /// order. It counts looks and not the time, which on some systems goes on while the computer sleeps: a game that
    /// has just woken opens its line anew, and for a moment there is none.
    /// </summary>
    public async Task UntilIdle(CancellationToken cancellation)
    {
        var looksInVain = 0;
        using var timer = new PeriodicTimer(settings.IdleTime / LooksBeforeEnd);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellation, ending.Token);
        try
        {
            while (await timer.WaitForNextTickAsync(end.Token))
            {
                if (data.IsWrittenOver)
                    return;
                if (context.Realtime.Connected == 0)
                    context.Database.Rest();
                var isNeeded = Interlocked.Exchange(ref wasHeard, false)
                    || door is not null || context.Realtime.Connected > 0;
                looksInVain = isNeeded ? 0 : looksInVain + 1;
                if (looksInVain == LooksBeforeEnd)
                    return;
                // A few large drawings leave much behind that would otherwise stay until memory runs short.
                if (Environment.WorkingSet > LargestAtRest)
                    GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
                door?.Forget();
                await context.Clearing.RunIfDue();
            }
        }
        catch (OperationCanceledException)
        {
            // Asked to end.
        }
    }

    public async ValueTask DisposeAsync()
    {
        await app.DisposeAsync();
        data.Dispose();
        ending.Dispose();
    }
}
