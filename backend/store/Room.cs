namespace Pictaro.Backend.Store;

/// <summary>
/// How much a player may leave on somebody else's disk. A full table of the largest drawings is less than that.
/// </summary>
static class Room
{
    const long Most = 128 * 1024 * 1024;

    /// <summary>Also the smallest row takes something.</summary>
    const string Stored = """
        SELECT total(bytes + 4096) FROM (
            SELECT octet_length(value) AS bytes FROM records WHERE owner = $1
            UNION ALL SELECT octet_length(text) + octet_length(meta) FROM chat_messages WHERE sender = $1
            UNION ALL SELECT octet_length(text) FROM conversations WHERE json_extract(text, '$.Creator') = $1
            UNION ALL SELECT octet_length(text) FROM reports WHERE reporter = $1
            UNION ALL SELECT octet_length(track) FROM reported_drawings WHERE reporter = $1)
        """;

    public static bool IsLeft(Connection db, long player) =>
        db.First(Stored, row => row.GetDouble(0), player) < Most;
}
