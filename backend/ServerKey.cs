using System.Buffers.Text;
using System.Security.Cryptography;

namespace Pictaro.Backend;

/// <summary>
/// What a guest has to know of a server on another computer: which data it has, and by which certificate it is known.
/// </summary>
/// <param name="Certificate">Its SHA-256. None where an authority vouches for the server's name, as usual.</param>
public sealed record ServerKey(string Identity, byte[]? Certificate)
{
    const int IdentityLength = 16;

    public override string ToString() =>
        Base64Url.EncodeToString([.. Certificate ?? [], .. Convert.FromHexString(Identity)]);

    /// <summary>None for a key that has lost or won letters on its way.</summary>
    public static ServerKey? TryRead(string text)
    {
        var key = Base64Url.IsValid(text) ? Base64Url.DecodeFromChars(text) : [];
        if (key.Length is not (IdentityLength or SHA256.HashSizeInBytes + IdentityLength))
            return null;
        var certificate = key[..^IdentityLength];
        return new(Convert.ToHexStringLower(key[^IdentityLength..]), certificate.Length > 0 ? certificate : null);
    }
}
