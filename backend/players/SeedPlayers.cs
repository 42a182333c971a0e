/*
 * Keeps one account for each line of players.txt and gives each a made-up document at every
 * refresh. Refresh reads the names, adds the accounts that are lacking to the seeds table, then
 * passes ids paired with documents to the server's document store. Document derives its figures
 * from the id, so only the times, the name and the address can differ from one refresh to the
 * next.
 */
namespace Pictaro.Backend.Players;

/// <summary>
/// The other players that a lone one finds. They are made once; at each start of the server they have been seen lately, so that
/// searches by time go on finding them, yet never so lately that a quick match would wait for one.
/// </summary>
static class SeedPlayers
{
    public static async Task Refresh(ServerContext server, string contentFolder, Uri address)
    {
        // Without the file there are no names, so no account is made and no document is passed on.
        var names = Path.Combine(contentFolder, "players.txt") is var path && File.Exists(path) ? await File.ReadAllLinesAsync(path) : [];
        var players = await server.Database.Change(db =>
        {
            var known = db.All("SELECT player FROM seeds ORDER BY player", row => row.GetInt64(0));
            // With three known and five names, two are added; a shorter list removes nobody.
            while (known.Count < names.Length)
            {
                known.Add(server.Accounts.Create(db, null));
                db.Run("INSERT INTO seeds VALUES ($1)", known[^1]);
            }
            return known;
        });
        // Pairing is by position, and ids beyond the last name are left out. A name inserted in
        // the middle of the file therefore renames those after it.
        await server.Documents.Seed(players.Zip(names).Select(seed => (seed.First, Document(seed.First, seed.Second, server.Clock.Now, address))));
    }

    static JsonObject Document(long player, string name, long now, Uri address)
    {
        // Seeded by the id, so a draw added between others alters the later figures of all these
        // players.
        var random = new Random((int)(player % int.MaxValue));
        // One decimal, upper bound excluded: 60 to 95 gives 60.0 to 94.9.
        double Percent(int least, int most) => random.Next(least * 10, most * 10) / 10.0;
        var level = random.Next(1, 25);
        var drawings = random.Next(5, 40 * level);
        // Rounded down, with the rest counted as failed, so both add up to the drawings: 100 at
        // 80.5 percent gives 80 and 20.
        var guesses = (int)(drawings * Percent(60, 95) / 100);
        // The response time must stay above zero, or the search by it passes the player over.
        return new JsonObject
        {
            ["playerID"] = player,
            ["playerName"] = name,
            ["level"] = level,
            ["XP"] = level * level * 40,
            ["drawingsCount"] = drawings,
            ["gamesCount"] = random.Next(2, 30),
            ["longestStreak"] = random.Next(2, 60),
            ["correctGuessCount"] = guesses,
            ["failedGuessCount"] = drawings - guesses,
            ["pvpResponseTime"] = random.Next(60, 40_000),
            ["randomMatchAcceptanceRate"] = Percent(10, 100),
            ["drawnWordGuessSuccessRate"] = Percent(40, 99),
            ["guessSuccessRate"] = Percent(40, 99),
            ["easyWordPicked"] = Percent(10, 70),
            ["mediumWordPicked"] = Percent(10, 60),
            ["hardWordPicked"] = Percent(5, 60),
            ["specialWordPicked"] = Percent(0, 40),
            ["hardWordsCount"] = drawings / 5,
            ["numOfActiveTurns"] = random.Next(0, 12),
            ["quickMatchReadyTimestamp"] = 0,
            ["quickMatchGameTimestamp"] = 0,
            ["quickMatchGameID"] = "",
            ["autoStartGameTimestamp"] = 0,
            ["autoStartGameID"] = "",
            ["displayName"] = "",
            ["playerPictureUrl"] = Uri.EscapeDataString(new Uri(address, $"files/Players/{player}.png").ToString()),
            ["lastGameAccessedTimestamp"] = now - random.Next(1200, 4 * 86400),
            ["lastUpdatedTimestamp"] = now - random.Next(600, 86400),
        };
    }
}
