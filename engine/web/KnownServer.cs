using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Vaelo;

/// <summary>
/// A server that is known by its certificate alone: no authority vouches for one that stands in somebody's home.
/// </summary>
public static class KnownServer
{
    /// <summary>The certificate's SHA-256. With any other, that host is an impostor.</summary>
    public static (string Host, byte[] Certificate)? Current { get; set; }

    /// <summary>Every other host is checked as usual.</summary>
    public static bool Check(
        object connection, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) =>
        Current is { } known && connection is SslStream { TargetHostName: var host } && host.Trim('[', ']') == known.Host
            ? certificate?.GetCertHash(HashAlgorithmName.SHA256).SequenceEqual(known.Certificate) == true
            : errors == SslPolicyErrors.None;
}
