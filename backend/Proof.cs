using System.Security.Cryptography;

namespace Pictaro.Backend;

/// <summary>
/// By it a game knows a server again before it shows anything: both have a secret, which is never sent. An identity
/// proves nothing, since whoever has heard it can repeat it.
/// </summary>
public static class Proof
{
    /// <summary>Asks for the secret that lies beside the data. Any other is that of an account's installation.</summary>
    public const string OfData = "data";

    /// <param name="place">
    /// Where the game has found the server. Who passes its question on to the true one gets no proof for his own place.
    /// </param>
    public static string Of(string key, string place, string challenge) => Convert.ToHexStringLower(
        HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes($"{place} {challenge}")));

    /// <summary>All that a server keeps of a secret.</summary>
    public static string KeyOf(string secret) => Secrets.Hash(secret);
}
