namespace Pictaro.Backend.Records;

/// <summary>What the server has to know of a game: who plays it, and how long they have gone on.</summary>
sealed record Game(string Id, long Creator, long First, long Second, int Type, int Streak, long ToMove)
{
    public const string Prefix = "game_";
    const int Bot = 1, Unassigned = 2;

    /// <summary>Put up for anybody to take the second seat.</summary>
    public bool IsFree => Type == Unassigned && Second == 0;

    public bool Has(long player) => player == Creator || player == First || player == Second;

    public bool IsWithBot => Type == Bot;

    public long Other(long player) => player == First ? Second : First;

    /// <summary>
    /// How many games one player has begun with another lately. His older ones are not read: all who save would wait.
    /// </summary>
    public static int CountBegun(Connection db, long creator, long second, long now) =>
        db.All("""
            SELECT value FROM records WHERE (expires = 0 OR expires > $2) AND rowid IN
                (SELECT rowid FROM records WHERE owner = $1 AND name GLOB 'game_*' ORDER BY rowid DESC LIMIT 100)
            """,
            row => TryRead(row.GetString(0)), creator, now).Count(game => game?.Second == second);

    public static Game? TryRead(string value)
    {
        if (Payload.TryRead(value) is not { } json || json.Text("GameId") is not { } id
            || json.Number("Creator") is not { } creator)
            return null;
        var seats = json.Items("Players").Select(player => player.Number("PlayerId") ?? 0).ToList();
        if (seats is not [var first, var second])
            return null;
        var streak = (int)Math.Clamp(json.Number("CurrentStreak") ?? 1, 1, int.MaxValue - 1);
        var toMove = json.Number("CurrentPlayer") switch { 1 => first, 2 => second, _ => 0 };
        return new Game(id, creator, first, second, (int)(json.Number("GameType") ?? 0), streak, toMove);
    }
}
