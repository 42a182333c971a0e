namespace Backend.Tests;

/// <summary>The record of a game, written as a test likes it.</summary>
public sealed class PlayedGame(Player creator, long second, int type)
{
    long second = second;
    int type = type;
    int source;
    long? cas;

    public string Id { get; } = "game_" + Guid.NewGuid().ToString("N")[..24];

    /// <param name="type">0 between people, 1 with a bot, 2 for anybody to take.</param>
    /// <param name="source">3 when they have met by chance.</param>
    public static async Task<PlayedGame> Begin(Player creator, long second, int type = 0, int seat = 1, int source = 0)
    {
        var game = new PlayedGame(creator, second, type) { source = source };
        Assert.True(await game.Store(seat, 1));
        return game;
    }

    public Task Take(Player player)
    {
        second = player.Id;
        type = 0;
        source = 3;
        return Store(2, 1, player);
    }

    /// <summary>False when the server refuses it.</summary>
    /// <param name="seat">Whose turn it is.</param>
    public async Task<bool> Store(int seat, int streak, Player? writer = null, string step = "MODE_WORD_SELECTION")
    {
        var saved = await (writer ?? creator).Save("gameBlob", $$"""
            {"Creator":{{creator.Id}},"CurrentPlayer":{{seat}},"CurrentStreak":{{streak}},"GameId":"{{Id}}","GameType":{{type}},
            "GameMode":"{{step}}","GameSource":{{source}},"Players":[{"PlayerId":{{creator.Id}}},{"PlayerId":{{second}}}]}
            """, cas);
        if (saved.Entry(Id, creator.Id)["data"]?["cas"] is not { } stored) return false;
        cas = (long)stored;
        return true;
    }
}
