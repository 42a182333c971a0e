namespace Pictaro.Backend.Records;

/// <summary>What the server has to know of a game: who plays it, and how long they have gone on.</summary>
sealed record Game(string Id, long Creator, long First, long Second, int Type, int Streak)
{
    public const string Prefix = "game_";
    const int Unassigned = 2;

    /// <summary>Put up for anybody to take the second seat.</summary>
    public bool IsFree => Type == Unassigned && Second == 0;

    public bool Has(long player) => player == Creator || player == First || player == Second;

    public static Game? TryRead(string value)
    {
        if (Payload.TryRead(value) is not { } json || json.Text("GameId") is not { } id || json.Number("Creator") is not { } creator)
            return null;
        var seats = json.Items("Players").Select(player => player.Number("PlayerId") ?? 0).ToList();
        return seats.Count == 2
            ? new Game(id, creator, seats[0], seats[1], (int)(json.Number("GameType") ?? 0), (int)Math.Max(1, json.Number("CurrentStreak") ?? 1))
            : null;
    }
}
