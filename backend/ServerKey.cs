using System.Buffers.Text;
using System.Security.Cryptography;

namespace Pictaro.Backend;

/// <summary>
/// What a guest has to know of a server on another computer: the word that opens it, and the certificate by which it is
/// known.
/// </summary>
/// <param name="Word">
/// Must not follow from a line that was given up, nor from the certificate, which shows itself to whoever comes. The
/// first lines had the identity of the data.
/// </param>
/// <param name="Certificate">Its SHA-256. None where an authority vouches for the server's name, as usual.</param>
public sealed record ServerKey(string Word, byte[]? Certificate)
{
    static readonly int certificateLength = Base64Url.GetEncodedLength(SHA256.HashSizeInBytes);
    static readonly int wordLength = Base64Url.GetEncodedLength(16);

    /// <summary>
    /// Whether somebody can type a part of the key from a telephone or a sheet of paper. There some letters look like
    /// others, "_" is lost in the line under a link, and after "-" a line ends, as if it only divided a word.
    /// </summary>
    public static bool IsClear(ReadOnlySpan<byte> part) =>
        !Base64Url.EncodeToString(part).AsSpan().ContainsAny("0O1lI_-");

    public override string ToString() =>
        Base64Url.EncodeToString(Certificate) + Base64Url.EncodeToString(Convert.FromHexString(Word));

    /// <summary>None for a key that has lost or won letters on its way.</summary>
    public static ServerKey? TryRead(string text)
    {
        var isWhole = text.Length == wordLength || text.Length == certificateLength + wordLength;
        if (!isWhole || !text.All(letter => char.IsAsciiLetterOrDigit(letter) || letter is '-' or '_'))
            return null;
        var certificate = text.AsSpan(..^wordLength);
        var word = text.AsSpan(^wordLength..);
        if (!Base64Url.IsValid(certificate) || !Base64Url.IsValid(word))
            return null;
        return new(
            Convert.ToHexStringLower(Base64Url.DecodeFromChars(word)),
            certificate.IsEmpty ? null : Base64Url.DecodeFromChars(certificate));
    }
}
