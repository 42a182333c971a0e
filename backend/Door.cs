using System.Buffers;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Threading.RateLimiting;

using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Https;

namespace Pictaro.Backend;

/// <summary>
/// The way in for other computers: one port for HTTP and the realtime lines, always in TLS. What came through it has it
/// among its features, and that alone tells a guest from somebody at home.
/// </summary>
sealed class Door(IPEndPoint address, X509Certificate2 certificate, Func<ConnectionContext, Task> serveLine)
{
    /// <summary>For whoever has not yet said what he wants.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    /// <summary>
    /// All that a computer asks. A game that starts asks some fifty things at once. Answers that it is slow to take lie
    /// in the memory meanwhile.
    /// </summary>
    readonly PartitionedRateLimiter<HttpContext> calls = PartitionedRateLimiter.CreateChained(
        ForEachComputer(new TokenBucketRateLimiterOptions
        {
            TokenLimit = 300,
            TokensPerPeriod = 30,
            ReplenishmentPeriod = TimeSpan.FromSeconds(1),
            QueueLimit = 300,
        }),
        ForEachComputer(new ConcurrencyLimiterOptions { PermitLimit = 20, QueueLimit = 300 }));

    readonly PartitionedRateLimiter<HttpContext> newPlayers = ForEachComputer(new TokenBucketRateLimiterOptions
    {
        TokenLimit = 20,
        TokensPerPeriod = 1,
        ReplenishmentPeriod = TimeSpan.FromSeconds(10),
    });

    /// <summary>Made at the first opening and kept beside the data, so that the key stays the same.</summary>
    public static X509Certificate2 Certificate(string file)
    {
        if (!File.Exists(file))
            WholeFile.Write(file, NewCertificate());
        try
        {
            return X509CertificateLoader.LoadPkcs12FromFile(file, null);
        }
        catch (CryptographicException error)
        {
            // A new one would shut out all who have the key.
            throw new IOException($"{file} can't be used: {error.Message}", error);
        }
    }

    static byte[] NewCertificate()
    {
        using var secret = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var request = new CertificateRequest("CN=Pictaro", secret, HashAlgorithmName.SHA256);
        var today = DateTimeOffset.UtcNow.Date;
        using var certificate = request.CreateSelfSigned(today.AddDays(-1), today.AddYears(50));
        return certificate.Export(X509ContentType.Pkcs12);
    }

    public void Open(KestrelServerOptions kestrel)
    {
        if (address.Address.Equals(IPAddress.IPv6Any))
            kestrel.ListenAnyIP(address.Port, Configure);
        else
            kestrel.Listen(address, Configure);

        void Configure(ListenOptions port)
        {
            port.Protocols = HttpProtocols.Http1;
            port.UseHttps(new HttpsConnectionAdapterOptions
            {
                ServerCertificate = certificate,
                HandshakeTimeout = Patience,
            });
            port.Use(next => connection => Enter(connection, next));
        }
    }

    /// <summary>A realtime line begins with "5", and no request does.</summary>
    async Task Enter(ConnectionContext connection, ConnectionDelegate serveHttp)
    {
        connection.Features.Set(this);
        using var limit = new CancellationTokenSource(Patience);
        try
        {
            var input = connection.Transport.Input;
            var beginning = (await input.ReadAsync(limit.Token)).Buffer;
            var isLine = beginning.FirstSpan is [(byte)'5', ..];
            input.AdvanceTo(beginning.Start);
            await (isLine ? serveLine(connection) : serveHttp(connection));
        }
        catch (Exception gone) when (gone is OperationCanceledException or IOException)
        {
            // He has said nothing, or has left.
        }
    }

    /// <summary>Goes on with the call, as soon as its computer has not asked too much.</summary>
    public async Task Admit(HttpContext http, RequestDelegate next)
    {
        using var call = await calls.AcquireAsync(http, cancellationToken: http.RequestAborted);
        var isNewPlayer = http.Request.Path.Value!.EndsWith("/account/create", StringComparison.OrdinalIgnoreCase);
        using var player = isNewPlayer ? newPlayers.AttemptAcquire(http) : null;
        if (call.IsAcquired && player is null or { IsAcquired: true })
            await next(http);
        else
            // Not 429: the game takes that for the last word about what it wants to save.
            http.Response.StatusCode = StatusCodes.Status503ServiceUnavailable;
    }

    /// <summary>Where others find the door, as far as this computer can tell.</summary>
    public static IPAddress Outside(IPAddress address) =>
        address.Equals(IPAddress.Any) || address.Equals(IPAddress.IPv6Any)
            ? NetworkInterface.GetAllNetworkInterfaces()
                .Where(network => network.OperationalStatus == OperationalStatus.Up)
                .Select(network => network.GetIPProperties())
                .OrderByDescending(network => network.GatewayAddresses.Count)
                .SelectMany(network => network.UnicastAddresses)
                .Select(own => own.Address)
                .FirstOrDefault(own => own.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(own))
                ?? IPAddress.Loopback
            : address;

    static PartitionedRateLimiter<HttpContext> ForEachComputer(TokenBucketRateLimiterOptions limits) =>
        ForEachComputer(computer => RateLimitPartition.GetTokenBucketLimiter(computer, _ => limits));

    static PartitionedRateLimiter<HttpContext> ForEachComputer(ConcurrencyLimiterOptions limits) =>
        ForEachComputer(computer => RateLimitPartition.GetConcurrencyLimiter(computer, _ => limits));

    static PartitionedRateLimiter<HttpContext> ForEachComputer(Func<IPAddress, RateLimitPartition<IPAddress>> limit) =>
        PartitionedRateLimiter.Create<HttpContext, IPAddress>(http =>
        {
            var computer = Computer(http.Connection.RemoteIpAddress!);
            // A proxy on this computer stands for all who come by it.
            return computer.Equals(IPAddress.Loopback) || computer.Equals(IPAddress.IPv6Loopback)
                ? RateLimitPartition.GetNoLimiter(computer)
                : limit(computer);
        });

    /// <summary>In IPv6 a computer has as many addresses as it likes, but they begin alike.</summary>
    public static IPAddress Computer(IPAddress address)
    {
        if (address.IsIPv4MappedToIPv6)
            return address.MapToIPv4();
        if (address.AddressFamily == AddressFamily.InterNetwork || IPAddress.IsLoopback(address))
            return address;
        return new IPAddress([.. address.GetAddressBytes()[..8], .. new byte[8]]);
    }
}
