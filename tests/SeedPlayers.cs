/*
 * Fills a back end with players over HTTP. Add creates the accounts in parallel and, under the
 * token each creation returns, stores a document of made-up figures. These come from a generator
 * seeded with the player's place, so they repeat from run to run, while ids and timestamps need
 * not.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;

/// <summary>A crowd for searches to find: players who have been seen lately, each with figures of his own.</summary>
static class SeedPlayers
{
    /// <summary>Their ids.</summary>
    public static async Task<long[]> Add(Uri backEnd, int count)
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        var players = new long[count];
        await Parallel.ForAsync(
            0, count, new ParallelOptions { MaxDegreeOfParallelism = 50 }, async (place, cancellation) =>
        {
            // The address is joined as text, so backEnd must end in a slash.
            using var created = await http.PostAsJsonAsync(
                backEnd + "cvis/v2/app/5002714/account/create", new { }, cancellation);
            var account = JsonNode.Parse(await created.Content.ReadAsStringAsync(cancellation))!["data"]!;
            // Each pass writes only its own slot, so no lock is needed and ids stand by place, not
            // by completion.
            players[place] = long.Parse((string)account["game_account"]!["player_id"]!);
            using var save = new HttpRequestMessage(HttpMethod.Put, backEnd + "px-lambda:release-1/blob/finderDoc");
            save.Headers.Authorization = new("token", (string)account["cvis_token"]!["token"]!);
            save.Content = JsonContent.Create(Document(players[place], new Random(place)));
            using var saved = await http.SendAsync(save, cancellation);
            saved.EnsureSuccessStatusCode();
        });
        return players;
    }

    static JsonObject Document(long player, Random random)
    {
        var now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        var level = random.Next(1, 25);
        // Draws happen in written order, so one added or moved changes those after it. Last access
        // lies 60 * 5760^r seconds back: a minute at r = 0, about 76 minutes at 0.5, just under
        // four days near 1.
        return new()
        {
            ["playerID"] = player,
            ["playerName"] = $"Seed{player}",
            ["level"] = level,
            ["XP"] = level * level * 40,
            ["drawingsCount"] = random.Next(5, 40 * level),
            ["pvpResponseTime"] = random.Next(60, 40_000),
            ["randomMatchAcceptanceRate"] = Percent(10, 100),
            ["drawnWordGuessSuccessRate"] = Percent(40, 99),
            ["guessSuccessRate"] = Percent(40, 99),
            ["easyWordPicked"] = Percent(10, 70),
            ["mediumWordPicked"] = Percent(10, 60),
            ["hardWordPicked"] = Percent(5, 60),
            ["specialWordPicked"] = Percent(0, 40),
            ["numOfActiveTurns"] = random.Next(0, 12),
            ["lastGameAccessedTimestamp"] = now - (long)(60 * Math.Pow(4 * 1440, random.NextDouble())),
            ["lastUpdatedTimestamp"] = now - random.Next(1200, 86400),
        };

        // Draws whole tenths and excludes the upper bound: Percent(10, 100) gives 10.0 to 99.9.
        double Percent(int least, int most) => random.Next(least * 10, most * 10) / 10.0;
    }
}
