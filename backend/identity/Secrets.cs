using System.Security.Cryptography;

namespace Pictaro.Backend.Identity;

/// <summary>Secrets leave once, to their holder. What stays here is their hash.</summary>
static class Secrets
{
    public static string New() => Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32));

    public static string NewCode(int digits) => RandomNumberGenerator.GetString("0123456789", digits);

    public static string Hash(string secret) =>
        Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));

    public static bool Same(string left, string right) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(left), Encoding.UTF8.GetBytes(right));
}
