using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Vaelo;

/// <summary>
/// Keeps impostors from what is meant for the server. No authority vouches for one that stands in somebody's home.
/// </summary>
public static class KnownServer
{
    /// <summary>The certificate's SHA-256. With any other, that host is an impostor.</summary>
    public static (string Host, byte[] Certificate)? Current { get; set; }

    /// <summary>Authorities vouch for names, and not for an address at home. Whoever plays there knows no other.</summary>
    public static bool VouchesForItself(Uri page) => page.Scheme == Uri.UriSchemeHttps
        && (page.DnsSafeHost == Current?.Host || page.HostNameType is UriHostNameType.IPv4 or UriHostNameType.IPv6);

    /// <summary>Every other host is checked as usual.</summary>
    public static bool Check(
        object connection, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) =>
        Current is { } known && connection is SslStream { TargetHostName: var host } && host.Trim('[', ']') == known.Host
            ? certificate?.GetCertHash(HashAlgorithmName.SHA256).SequenceEqual(known.Certificate) == true
            : errors == SslPolicyErrors.None;

    /// <summary>
    /// On this computer a server is known by its port alone, and anybody may take that once it has ended. Says whether
    /// it is still the server's.
    /// </summary>
    public static Func<int, Task<bool>>? HasPort { get; set; }

    /// <summary>To be called before each new connection.</summary>
    public static async Task Check(DnsEndPoint server)
    {
        var isHere = IPAddress.TryParse(server.Host, out var address) && IPAddress.IsLoopback(address);
        if (isHere && HasPort is { } ask && !await ask(server.Port).ConfigureAwait(false))
            throw new SocketException((int)SocketError.ConnectionRefused);
    }
}
