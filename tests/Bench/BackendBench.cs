/*
 * Starts the back end in a fresh folder and lets a hundred players read and save their records,
 * first at a fixed pace to get the delay of calls, then without pauses to get the most calls a
 * second. Both loads run against the same process, so its memory is read after the heavier one and
 * its idle processor time last. Load signs up its players anew each time and returns the
 * milliseconds of all their calls in one list, from which RunAsync takes both the percentile and
 * the count.
 */
using System.Diagnostics;
using System.Net.Http.Headers;
using System.Text;
using System.Text.Json.Nodes;
using static Bench.Figures;

namespace Bench;

/// <summary>The back end under a hundred players, and what it costs when there are none.</summary>
static class BackendBench
{
    const int Players = 100;
    /// <summary>
    /// Shared among all players: with 100 of them, each makes a call every 0.1 seconds.
    /// </summary>
    const int CallsPerSecond = 1000;

    /// <summary>From this one docs/working.md reckons how many players there can be.</summary>
    const int FewestCalls = 3000;
    static readonly TimeSpan Duration = TimeSpan.FromSeconds(10);

    public static void Run() => RunAsync().GetAwaiter().GetResult();

    static async Task RunAsync()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-bench-").FullName;
        try
        {
            using (await ServerProcess.Start(folder))
            {
                // The first start makes the data; what is measured is every other one.
            }
            using var server = await ServerProcess.Start(folder);
            Report("back end, start to first answer", server.StartTime.TotalMilliseconds, 1500, "ms");
            // The cast matters: 100 / 1000 in whole numbers is 0, which Load takes as no pause at
            // all.
            var times = await Load(server.Address, TimeSpan.FromSeconds((double)Players / CallsPerSecond));
            times.Sort();
            // The list must be sorted by now. Of 10,000 calls the one at index 9,900 is reported,
            // so 99 % were at least as fast.
            Report($"back end, {times.Count / Duration.TotalSeconds:F0} calls a second, 99 % within",
                times[times.Count * 99 / 100], 20, "ms");
            var most = (await Load(server.Address, TimeSpan.Zero)).Count / Duration.TotalSeconds;
            Report("back end, calls a second when nobody pauses", most >= FewestCalls, $"{most:F0} (at least {FewestCalls})");
            Report("back end, memory after that", server.Memory / 1048576.0, 150, "MB");
            // Lets the work that the load left behind settle before the idle time is measured.
            await Task.Delay(5000);
            var used = server.ProcessorTime;
            await Task.Delay(5000);
            // Over 5,000 ms, 50 ms of processor time are one per cent of one core: 25 ms give 0.5.
            Report("back end, processor when idle", (server.ProcessorTime - used).TotalMilliseconds / 50, 1, "%");
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>
    /// Every player reads and saves his record in turn; the milliseconds of each call, waiting in line included.
    /// </summary>
    static async Task<List<double>> Load(string address, TimeSpan pause)
    {
        // With a connection for each player, no call waits inside the client, which would be
        // counted as the server's time.
        using var http = new HttpClient(new SocketsHttpHandler { MaxConnectionsPerServer = Players });
        var players = await Task.WhenAll(Enumerable.Range(0, Players).Select(_ => SignUp(http, address)));
        var all = await Task.WhenAll(players.Select((player, place) => Task.Run(async () =>
        {
            var times = new List<double>();
            var cas = "";
            var value = Convert.ToBase64String(
                Encoding.UTF8.GetBytes("{\"PlayerName\":\"" + new string('x', 1500) + "\"}"));
            // Spreads the players over one pause: at 100 ms, number 50 begins 50 ms late. Without
            // a pause they all begin at once.
            await Task.Delay(pause * place / Players);
            var clock = Stopwatch.StartNew();
            // The due time moves on by the pause even when an answer is late. A call due at 300 ms
            // that starts at 340 and is answered at 350 counts as 50 ms, not 10.
            for (var due = TimeSpan.Zero; clock.Elapsed < Duration; due = pause > TimeSpan.Zero ? due + pause : clock.Elapsed)
            {
                if (due > clock.Elapsed)
                    await Task.Delay(due - clock.Elapsed);
                // The first call saves, so that the reads find a record.
                var save = times.Count % 2 == 0;
                var answer = await Call(http, address, save ? HttpMethod.Put : HttpMethod.Get, player,
                    save ? $$$"""{"payload":{"ttl":0,"value":"{{{value}}}","cas":"{{{cas}}}"}}""" : null);
                times.Add((clock.Elapsed - due).TotalMilliseconds);
                // The next save must carry the cas of the latest answer, whether that was a read
                // or a save.
                cas = answer["data"]!["user"]!.AsObject().First().Value!["data"]!["cas"]!.ToString();
            }
            return times;
        })));
        return [.. all.SelectMany(times => times)];
    }

    static async Task<string> SignUp(HttpClient http, string address)
    {
        using var answer = await http.PostAsync(address + "cvis/v2/app/5002714/account/create",
            new StringContent("{}"));
        return JsonNode.Parse(await answer.Content.ReadAsStringAsync())!["data"]!["cvis_token"]!["token"]!.GetValue<string>();
    }

    /// <summary>
    /// The body of the answer is Base64 around JSON. The status is not looked at; an answer without
    /// the expected fields makes Load throw when it reads the cas.
    /// </summary>
    static async Task<JsonNode> Call(HttpClient http, string address, HttpMethod method, string token, string? body)
    {
        using var request = new HttpRequestMessage(method, address + "px-lambda:release-1/blob/playerBlob");
        request.Headers.Authorization = new AuthenticationHeaderValue("token", token);
        if (body is not null)
            request.Content = new StringContent(body);
        using var answer = await http.SendAsync(request);
        return JsonNode.Parse(Convert.FromBase64String(await answer.Content.ReadAsStringAsync()))!;
    }
}
