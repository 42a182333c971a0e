/*
 * Times the same calls against a back end with 3,000 players and one with 30,000, and compares
 * each pair of times. For each size a first start creates the database, Fill then writes the crowd
 * straight into it with SQL, and a second start is the one measured. The calls are made by a
 * player who signs up after the crowd, through one HttpClient whose token is replaced at every
 * sign-up.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using static Bench.Figures;

namespace Bench;

/// <summary>What the back end does for one player must not depend on how many others there are.</summary>
static class CrowdBench
{
    const int Players = 3000;
    /// <summary>
    /// The leading ./ is needed: without it the part before the colon would be read as the scheme
    /// of an absolute address, and BaseAddress would be ignored.
    /// </summary>
    const string Search = "./px-lambda:release-1/blob/finderDoc";

    public static void Run()
    {
        // Result waits for the smaller crowd to be finished before the larger one begins, so the
        // two never compete for the machine.
        var (few, many) = (Measure(Players).Result, Measure(10 * Players).Result);
        foreach (var (what, time) in few)
            GrowthBench.Compare($"{what}, ms", time, many[what], 3);
    }

    static async Task<Dictionary<string, double>> Measure(int players)
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-bench-").FullName;
        using (await ServerProcess.Start(folder))
        {
            // Makes the data.
        }
        // Runs between two starts, when the tables exist and no server holds the data. With three
        // games a player, 3,000 players make 9,000 rows each in records, turns and conversations.
        Fill(folder, players);
        // The argument goes with the clock/advance call below, which moves the server's time on by
        // an hour.
        using (var server = await ServerProcess.Start(folder, ServerProcess.FreePort(), "--movable-clock"))
        using (var http = new HttpClient { BaseAddress = new(server.Address) })
        {
            // Fill raises the id counter by the size of the crowd, and a new account takes the
            // next id. From a counter at 20,000, 3,000 players get 20,001 to 23,000 and this
            // sign-up 23,001, so one less is the last of the crowd, whose name is seed23000.
            var someone = await SignUp(http) - 1;
            var times = new Dictionary<string, double>
            {
                ["players found by id"] = Time(300, () => http.PostAsJsonAsync(
                    Search, new { queryId = "find-players-by-ids", @params = new { playerIDs = new[] { someone } } })),
                ["a player found by name"] = Time(300, () => http.PostAsJsonAsync(
                    Search, new { queryId = "find-player-by-name", @params = new { playerName = $"seed{someone}" } })),
                // The first time it begins a day as well, which is not what all others wait for.
                ["what has run out is cleared"] = Time(10, () => http.PostAsync("clock/advance/3600", null)),
                ["an account is deleted"] = double.MaxValue,
            };
            // An account can be deleted only once, so each round makes a new one. The least of
            // five times is kept, and double.MaxValue gives way to the first.
            for (var round = 0; round < 5; round++)
                times["an account is deleted"] = Math.Min(times["an account is deleted"], await Delete(http));
            Directory.Delete(folder, recursive: true);
            return times;
        }
    }

    /// <summary>
    /// A failed call throws, so that a quick error is not taken for a quick answer.
    /// </summary>
    static double Time(int rounds, Func<Task<HttpResponseMessage>> call) =>
        Best(() => call().Result.EnsureSuccessStatusCode().Dispose(), rounds);

    /// <summary>
    /// Only the confirming step is timed. It needs the pin issued to this player and the asking
    /// step before it, and runs a single round because the account is gone afterwards.
    /// </summary>
    static async Task<double> Delete(HttpClient http)
    {
        var player = await SignUp(http);
        using var issued = await http.PostAsJsonAsync($"compliance/v1/apps/1/players/{player}/pin", new { });
        var pin = (string)JsonNode.Parse(await issued.Content.ReadAsStringAsync())!["data"]!["pin"]!;
        using var asked = await http.PostAsJsonAsync("portal/deletion", new { player, pin, step = "ask" });
        return Time(1, () => http.PostAsJsonAsync("portal/deletion", new { player, pin, step = "confirm" }));
    }

    /// <summary>All calls after it are this player's.</summary>
    static async Task<long> SignUp(HttpClient http)
    {
        using var answer = await http.PostAsJsonAsync("cvis/v2/app/5002714/account/create", new { });
        var account = JsonNode.Parse(await answer.Content.ReadAsStringAsync())!["data"]!;
        // Set on the client itself, so it replaces the token of whoever signed up before.
        http.DefaultRequestHeaders.Authorization = new("token", (string)account["cvis_token"]!["token"]!);
        return long.Parse((string)account["game_account"]!["player_id"]!);
    }

    /// <summary>
    /// Players with three games each, and with what else there is a row of for everybody. The columns are named, so that
    /// a table may get more of them.
    /// </summary>
    static void Fill(string folder, int players) => GrowthBench.Sql(folder, """
        CREATE TEMP TABLE crowd AS WITH RECURSIVE count(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM count WHERE n < $1)
            SELECT value + n AS player FROM count JOIN counters ON name = 'id';
        UPDATE counters SET value = value + $1 WHERE name = 'id';
        INSERT INTO accounts (player) SELECT player FROM crowd;
        INSERT INTO installs (id, player, secret) SELECT player, player, 'secret' FROM crowd;
        INSERT INTO documents (player, version, name, shown_name, text) SELECT player, 1, 'seed' || player,
            'seed' || player, json_object('playerID', player, 'playerName', 'Seed' || player) FROM crowd;
        CREATE TEMP TABLE games AS SELECT player, 'game_' || player || value AS game FROM crowd, json_each('[1, 2, 3]');
        INSERT INTO records (owner, name, value, cas, base, second)
            SELECT player, game, $2, 1, 0, player + 1 FROM games;
        INSERT INTO turns (game, last, player, streak, watcher, watched) SELECT game, 1, player, 1, 0, 0 FROM games;
        INSERT INTO conversations (id, expires, text) SELECT game, 1, '{}' FROM games;
        """, players, GrowthBench.Packed(GrowthBench.GameOf(1, 2)));
}
