using System.Security.Cryptography;

namespace Pictaro.Backend.Identity;

/// <summary>Secrets leave once, to their holder. What stays here is their hash.</summary>
static class Secrets
{
    public static string New() => Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32));

    public static string NewCode(int digits) => RandomNumberGenerator.GetString("0123456789", digits);

    /// <summary>A key that is made once and stays with the data.</summary>
    /// <param name="first">Kept when there is none yet, in place of a random one.</param>
    public static byte[] Key(Database database, string name, byte[]? first = null) => database.Change(db =>
    {
        db.Run("INSERT OR IGNORE INTO keys VALUES ($1, $2)", name, first ?? RandomNumberGenerator.GetBytes(32));
        return db.First("SELECT secret FROM keys WHERE name = $1", row => (byte[])row.GetValue(0), name)!;
    }).GetAwaiter().GetResult();

    public static string Hash(string secret) =>
        Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));

    public static bool Same(string left, string right) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(left), Encoding.UTF8.GetBytes(right));
}
