namespace Pictaro.Backend.Records;

/// <summary>One stored version of a record. Base is the token that its writer had seen.</summary>
sealed record StoredRecord(string Value, long Cas, long Base, long Expires);

/// <summary>Records as they lie in the file, without a thought for who may touch them.</summary>
static class RecordTable
{
    /// <param name="longest">A longer one counts as missing: everybody waits while it is read.</param>
    public static StoredRecord? Get(Connection db, long owner, string name, long now, int longest = int.MaxValue) =>
        db.First(
            "SELECT value, cas, base, expires FROM records WHERE owner = $1 AND name = $2 "
            + "AND (expires = 0 OR expires > $3) AND octet_length(value) <= $4",
            row => new StoredRecord(row.GetString(0), row.GetInt64(1), row.GetInt64(2), row.GetInt64(3)),
            owner, name, now, longest);

    /// <summary>What lies under a name that only one record has.</summary>
    public static string? Get(Connection db, string name, long now) =>
        db.First("SELECT value FROM records WHERE name = $1 AND (expires = 0 OR expires > $2)",
            row => row.GetString(0), name, now);

    /// <summary>In place of what lies under the new name.</summary>
    public static void Rename(Connection db, long owner, string name, string next) =>
        db.Run("UPDATE OR REPLACE records SET name = $3 WHERE owner = $1 AND name = $2", owner, name, next);

    /// <summary>Stores a new version and gives its token.</summary>
    /// <param name="second">Of a game, who has the second seat. Its owner has the first.</param>
    public static long Put(Connection db, long owner, string name, string value, long seen = 0, long expires = 0,
        long? second = null)
    {
        var cas = db.Next("token");
        db.Run($"""
            INSERT INTO records (owner, name, value, cas, base, expires, second, day)
            VALUES ($1, $2, $3, $4, $5, $6, $7, {Schema.Today})
            ON CONFLICT DO UPDATE
            SET value = excluded.value, cas = excluded.cas, base = excluded.base, expires = excluded.expires,
                second = excluded.second, day = excluded.day
            """, owner, name, value, cas, seen, expires, second);
        return cas;
    }

    public static void Delete(Connection db, long owner, string name) =>
        db.Run("DELETE FROM records WHERE owner = $1 AND name = $2", owner, name);

    /// <summary>What has run out, and has yet to be cleared away.</summary>
    public static void DeleteExpired(Connection db, string name, long now) =>
        db.Run("DELETE FROM records WHERE name = $1 AND expires > 0 AND expires <= $2", name, now);
}
