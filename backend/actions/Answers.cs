namespace Pictaro.Backend.Actions;

/// <summary>What accepted actions were answered, by the ids that their players gave them.</summary>
static class Answers
{
    /// <summary>Seconds. Far longer than a game waits for its connection to come back.</summary>
    const long Kept = 7 * 86400;

    /// <summary>Each player's last ones stay: whoever was cut off asks again when he comes back, however late.</summary>
    const int AlwaysKept = 20;

    const int LongestId = 64;

    /// <summary>Empty when the caller has given none.</summary>
    public static string IdOf(Call call) => call.Http.Request.Headers["Action-Id"].ToString() is { Length: <= LongestId } id
        ? id
        : throw Refusal.BadRequest("The action's id is too long.");

    public static JsonObject? Find(Connection db, long player, string id) => db.First(
        "SELECT answer FROM answers WHERE player = $1 AND id = $2",
        row => JsonNode.Parse(row.GetString(0))!.AsObject(), player, id);

    public static void Keep(Connection db, long player, string id, JsonObject answer, long now)
    {
        if (id != "")
            db.Run("INSERT INTO answers VALUES ($1, $2, $3, $4)", player, id, JsonText.Of(answer), now + Kept);
    }

    public static List<(long Player, string Id)> FindOld(Connection db, long now) => db.All("""
        SELECT player, id FROM (SELECT player, id, expires,
            row_number() OVER (PARTITION BY player ORDER BY expires DESC) AS place FROM answers)
        WHERE expires <= $1 AND place > $2
        """, row => (row.GetInt64(0), row.GetString(1)), now, AlwaysKept);

    public static void Delete(Connection db, long player, string id) =>
        db.Run("DELETE FROM answers WHERE player = $1 AND id = $2", player, id);
}
