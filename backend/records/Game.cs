namespace Pictaro.Backend.Records;

/// <summary>What the server has to know of a game: who plays it, and how long they have gone on.</summary>
sealed record Game(
    string Id, long Creator, long First, long Second, int Type, int Source, int Streak, int PreviousStreak,
    int LongestStreak, long ToMove, bool IsToGuess)
{
    public const string Prefix = "game_";
    const int Bot = 1, Unassigned = 2;

    /// <summary>The source of a game whose players have not been brought together by chance.</summary>
    const int Chosen = 0;

    /// <summary>Put up for anybody to take the second seat.</summary>
    public bool IsFree => Type == Unassigned && Second == 0;

    /// <summary>Of a drawing that was sent in another game: who sits down guesses it.</summary>
    public bool IsCopy => IsFree && ToMove == 0;

    public bool Has(long player) => player == Creator || player == First || player == Second;

    /// <summary>Whoever may still sit down knows what he would play.</summary>
    public bool IsFor(long player) => IsFree || Has(player);

    /// <summary>All that others learn of it: the record with its seats alone.</summary>
    public string Seats => Payload.Write(JsonText.Of(new JsonObject
    {
        ["GameId"] = Id,
        ["Creator"] = Creator,
        ["Players"] = new JsonArray(
            new JsonObject { ["PlayerId"] = First }, new JsonObject { ["PlayerId"] = Second }),
    }));

    public bool IsWithBot => Type == Bot;

    /// <summary>It was put up for anybody, or its second player was the next who looked for one.</summary>
    public bool IsByChance => Source != Chosen;

    public long Other(long player) => player == First ? Second : First;

    /// <summary>How many games one player has begun with another.</summary>
    public static long CountBegun(Connection db, long creator, long second, long now) => db.First(
        "SELECT count(*) FROM records WHERE second = $2 AND owner = $1 AND (expires = 0 OR expires > $3)",
        row => row.GetInt64(0), creator, second, now);

    public static List<Game> AllBegun(Connection db, long creator, long second) =>
    [
        .. db.All("SELECT value FROM records WHERE second = $2 AND owner = $1", row => TryRead(row.GetString(0)),
            creator, second).OfType<Game>(),
    ];

    /// <summary>Notes from where its creator has invited the other player.</summary>
    public static void Invited(Connection db, string id, long computer) =>
        db.Run("UPDATE records SET computer = $2 WHERE name = $1", id, computer);

    /// <summary>
    /// Who has invited a player from other computers, and has had no answer to any of his games. The first one has waited
    /// for longest.
    /// </summary>
    public static List<(long Player, long Computer)> FindStrangers(Connection db, long player) => db.All("""
        SELECT owner, max(computer) FROM records LEFT JOIN turns ON game = name
        WHERE second = $1 AND computer IS NOT NULL
        GROUP BY owner HAVING max(coalesce(watcher, 0)) = 0 ORDER BY max(records.rowid)
        """, row => (row.GetInt64(0), row.GetInt64(1)), player);

    public static bool HasBegunOne(Connection db, long player) =>
        db.First("SELECT 1 FROM records WHERE owner = $1 AND name GLOB 'game_*'", row => true, player);

    /// <summary>Also those that others have begun with him.</summary>
    public static List<Game> AllOf(Connection db, long player) =>
    [
        .. db.All("""
            SELECT value FROM records WHERE owner = $1 AND name GLOB 'game_*'
            UNION ALL SELECT value FROM records WHERE second = $1 AND owner <> $1
            """, row => TryRead(row.GetString(0)), player).OfType<Game>(),
    ];

    /// <summary>The ids of those that nobody has saved since that day, and whose players have both been away.</summary>
    public static List<string> FindUntouched(Connection db, long day) => db.All("""
        SELECT name FROM records WHERE second IS NOT NULL AND day < $1
            AND NOT EXISTS (SELECT 1 FROM accounts WHERE player IN (owner, second) AND accounts.day >= $1)
        """, row => row.GetString(0), day);

    public static Game? TryRead(string value)
    {
        if (Payload.TryRead(value) is not { } json || json.Text("GameId") is not { } id
            || json.Number("Creator") is not { } creator)
            return null;
        var seats = json.Items("Players").Select(player => player.Number("PlayerId") ?? 0).ToList();
        if (seats is not [var first, var second])
            return null;
        var toMove = json.Number("CurrentPlayer") switch { 1 => first, 2 => second, _ => 0 };
        return new Game(id, creator, first, second, (int)(json.Number("GameType") ?? 0),
            (int)(json.Number("GameSource") ?? Chosen), Streak("CurrentStreak"), Streak("PreviousStreak"),
            Streak("LongestStreak"), toMove, IsToGuess: json.Text("GameMode") == "MODE_GUESSING");

        int Streak(string member) => (int)Math.Clamp(json.Number(member) ?? 1, 1, int.MaxValue - 1);
    }
}
