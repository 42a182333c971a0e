using System.Buffers.Text;
using System.Security.Cryptography;

namespace Pictaro.Backend;

/// <summary>
/// What a guest has to know of a server on another computer: which data it has, and by which certificate it is known.
/// </summary>
/// <param name="Certificate">Its SHA-256. None where an authority vouches for the server's name, as usual.</param>
public sealed record ServerKey(string Identity, byte[]? Certificate)
{
    static readonly int certificateLength = Base64Url.GetEncodedLength(SHA256.HashSizeInBytes);
    static readonly int identityLength = Base64Url.GetEncodedLength(16);

    public override string ToString() =>
        Base64Url.EncodeToString(Certificate) + Base64Url.EncodeToString(Convert.FromHexString(Identity));

    /// <summary>None for a key that has lost or won letters on its way.</summary>
    public static ServerKey? TryRead(string text)
    {
        var isWhole = text.Length == identityLength || text.Length == certificateLength + identityLength;
        if (!isWhole || !text.All(letter => char.IsAsciiLetterOrDigit(letter) || letter is '-' or '_'))
            return null;
        var certificate = text.AsSpan(..^identityLength);
        var identity = text.AsSpan(^identityLength..);
        if (!Base64Url.IsValid(certificate) || !Base64Url.IsValid(identity))
            return null;
        return new(
            Convert.ToHexStringLower(Base64Url.DecodeFromChars(identity)),
            certificate.IsEmpty ? null : Base64Url.DecodeFromChars(certificate));
    }
}
