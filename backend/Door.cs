using System.Buffers;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Https;

namespace Pictaro.Backend;

/// <summary>
/// The way in for other computers: one port for HTTP and the realtime lines, always in TLS. What came through it has its
/// <see cref="Visit"/> among its features, and that alone tells a guest from somebody at home.
/// </summary>
/// <param name="isBehindProxy">Each connection begins with the <see cref="ProxyLine"/>.</param>
sealed class Door(
    IPEndPoint address, bool isBehindProxy, X509Certificate2 certificate, Func<ConnectionContext, Task> serveLine)
{
    /// <summary>For whoever has not yet said what he wants.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    readonly ConcurrentDictionary<IPAddress, Share> shares = [];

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
        while (true)
        {
            using var certificate = request.CreateSelfSigned(today.AddDays(-1), today.AddYears(50));
            if (!ServerKey.IsClear(certificate.GetCertHash(HashAlgorithmName.SHA256)))
                continue;
            byte[] file;
            do file = certificate.Export(X509ContentType.Pkcs12);
            while (!ServerKey.IsClear(Word(file)));
            return file;
        }
    }

    /// <summary>It stays also when an earlier copy of the database is put back, and the file holds a secret.</summary>
    public static byte[] Word(byte[] file) => SHA256.HashData(file)[..16];

    public void Open(KestrelServerOptions kestrel)
    {
        if (address.Address.Equals(IPAddress.IPv6Any))
            kestrel.ListenAnyIP(address.Port, Configure);
        else
            kestrel.Listen(address, Configure);

        void Configure(ListenOptions port)
        {
            port.Protocols = HttpProtocols.Http1;
            port.Use(next => connection => Admit(connection, next));
            port.Use(next => connection => Part(connection, 'G', LeadToTls, next));
            port.UseHttps(new HttpsConnectionAdapterOptions
            {
                ServerCertificate = certificate,
                HandshakeTimeout = Patience,
            });
            // That is a realtime line, and no request.
            port.Use(next => connection => Part(connection, '5', serveLine, next));
        }
    }

    /// <summary>Why it stays closed, for whoever has said where it should be.</summary>
    public static string Explain(Exception error, IPEndPoint address) => error switch
    {
        IOException { InnerException: AddressInUseException } =>
            $"Port {address.Port} is taken, perhaps by another open server. "
            + "Choose another one, such as:  serve --open 0.0.0.0:18891",
        SocketException { SocketErrorCode: SocketError.AddressNotAvailable } =>
            $"{address.Address} is no address of this computer. "
            + "Leave it out, and the server is open at every address that there is:  serve --open",
        SocketException { SocketErrorCode: SocketError.AccessDenied } =>
            $"The system keeps port {address.Port} for itself. "
            + "Choose another one, such as:  serve --open 0.0.0.0:18891",
        SocketException => $"The server can't be opened at {address}: {error.Message}",
        _ => error.Message,
    };

    async Task Admit(ConnectionContext connection, ConnectionDelegate next)
    {
        if (isBehindProxy)
            await FindBehindProxy(connection);
        var computer = Computer(((IPEndPoint)connection.RemoteEndPoint!).Address);
        await shares.GetOrAdd(computer, _ => new()).Connect(connection, () => next(connection));
    }

    static async Task FindBehindProxy(ConnectionContext connection)
    {
        using var limit = new CancellationTokenSource(Patience);
        if (await ProxyLine.Read(connection.Transport.Input, limit.Token) is { } source)
            connection.RemoteEndPoint = source;
    }

    /// <summary>Lets go of computers that have long been away.</summary>
    public void Forget()
    {
        foreach (var (computer, share) in shares)
            if (share.Forget())
                shares.TryRemove(computer, out _);
    }

    /// <summary>Whoever begins with this letter goes another way.</summary>
    static async Task Part(
        ConnectionContext connection, char letter, Func<ConnectionContext, Task> otherWay, ConnectionDelegate next)
    {
        using var limit = new CancellationTokenSource(Patience);
        try
        {
            var input = connection.Transport.Input;
            var beginning = (await input.ReadAsync(limit.Token)).Buffer;
            var goesOtherWay = beginning.FirstSpan is [var first, ..] && first == letter;
            input.AdvanceTo(beginning.Start);
            await (goesOtherWay ? otherWay(connection) : next(connection));
        }
        catch (Exception gone) when (gone is OperationCanceledException or IOException)
        {
            // He has said nothing, or has left.
        }
    }

    /// <summary>
    /// A browser says "GET" in the clear when a chat has made a link of the address, or somebody has typed it.
    /// </summary>
    static async Task LeadToTls(ConnectionContext connection) => await connection.Transport.Output.WriteAsync("""
        HTTP/1.1 200 OK
        Content-Type: text/html
        Connection: close

        <script>location.protocol = "https"</script>
        """u8.ToArray());

    /// <summary>Where others find the door, as far as this computer can tell.</summary>
    public static IPAddress? Outside(IPAddress address) =>
        address.Equals(IPAddress.Any) || address.Equals(IPAddress.IPv6Any) ? Surroundings.OwnAddress() : address;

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
