/*
 * Kills a server again and again while twenty writers save to it, and checks after each new start
 * that no answered save is lost. All starts use the same data folder. The writers carry over from
 * round to round what they were last told and what they last sent, and Send both reads and saves
 * their records. The loop starts the server once more than it kills it, so that the last crash is
 * checked as well.
 */
using System.Net.Http.Headers;
using System.Text.Json.Nodes;

using Bench;

namespace Backend.Tests;

public class CrashTests
{
    const int Writers = 20;
    const int Crashes = 10;

    /// <summary>What one player has been told of his record, and what he was saving when the server died.</summary>
    sealed class Writer
    {
        public required long Id;
        public required string Token;
        /// <summary>
        /// Zero until the first save has been answered; Send then passes an empty cas.
        /// </summary>
        public long Cas;
        public int Stored;
        public int Sent;
    }

    [Fact]
    public async Task What_was_answered_survives_ten_crashes()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-crash-").FullName;
        using var http = new HttpClient();
        List<Writer> writers = [];
        var saves = 0;
        for (var crash = 0; crash <= Crashes; crash++)
        {
            using var server = await ServerProcess.Start(folder);
            foreach (var writer in writers)
            {
                var data = await Send(http, server.Address, HttpMethod.Get, writer, null);
                var (value, cas) = (int.Parse(Decode(data["blob"]!)), data["cas"]!.GetValue<long>());
                // Either the last answered save is there under its very cas, or the one that was
                // on its way got in and has a higher cas. Anything else means that something was
                // lost or made up.
                Assert.True(value == writer.Stored && cas == writer.Cas || value == writer.Sent && cas > writer.Cas,
                    $"Stored {value} at {cas}; answered were {writer.Stored} at {writer.Cas}, {writer.Sent} was on its way.");
                (writer.Stored, writer.Sent, writer.Cas) = (value, value, cas);
            }
            if (crash == Crashes)
                break;
            while (writers.Count < Writers)
                writers.Add(await SignUp(http, server.Address));

            var work = writers.Select(writer => Task.Run(async () =>
            {
                while (true)
                {
                    // Noted before sending, since the crash may come after the server has stored
                    // the value and before it has answered.
                    writer.Sent = writer.Stored + 1;
                    JsonNode data;
                    try
                    {
                        data = await Send(http, server.Address, HttpMethod.Put, writer, writer.Sent);
                    }
                    catch (HttpRequestException)
                    {
                        // A broken connection is the expected end. Any other exception ends the
                        // wait below early and comes out of WhenAll.
                        return;
                    }
                    (writer.Stored, writer.Cas) = (writer.Sent, data["cas"]!.GetValue<long>());
                    Interlocked.Increment(ref saves);
                }
            })).ToList();
            // The rounds grow from 100 to 163 saves, so that the crashes fall at different points.
            // Together they ask for 1315, which is why more than 1000 are expected at the end.
            var enough = saves + 100 + 7 * crash;
            while (Volatile.Read(ref saves) < enough && !work.Exists(writer => writer.IsCompleted)) await Task.Delay(1);
            server.Kill();
            await Task.WhenAll(work);
        }
        Assert.True(saves > 1000, $"Only {saves} saves were made.");
        Directory.Delete(folder, recursive: true);
    }

    static async Task<Writer> SignUp(HttpClient http, string address)
    {
        using var answer = await http.PostAsync(address + "cvis/v2/app/5002714/account/create",
            new StringContent("{}"));
        var data = JsonNode.Parse(await answer.Content.ReadAsStringAsync())!["data"]!;
        var writer = new Writer
        {
            Id = long.Parse(data["game_account"]!["player_id"]!.GetValue<string>()),
            Token = data["cvis_token"]!["token"]!.GetValue<string>(),
        };
        // A first save of 0 gives the writer a value and a cas to be checked against.
        writer.Cas = (await Send(http, address, HttpMethod.Put, writer, 0))["cas"]!.GetValue<long>();
        return writer;
    }

    static async Task<JsonNode> Send(HttpClient http, string address, HttpMethod method, Writer writer, int? value)
    {
        using var request = new HttpRequestMessage(method, address + "px-lambda:release-1/blob/playerBlob");
        request.Headers.Authorization = new AuthenticationHeaderValue("token", writer.Token);
        if (value is not null)
            request.Content = new StringContent(
                $$$"""{"payload":{"ttl":0,"value":"{{{Player.Base64(value.Value.ToString())}}}","cas":"{{{(writer.Cas == 0 ? "" : writer.Cas)}}}"}}""");
        using var answer = await http.SendAsync(request);
        // The answer's body is Base64 around JSON, and the record lies in it under the player's
        // own id.
        var entry = JsonNode.Parse(Convert.FromBase64String(await answer.Content.ReadAsStringAsync()))!["data"]!["user"]![writer.Id.ToString()]!;
        return entry["data"] ?? throw new InvalidOperationException(entry.ToJsonString());
    }

    static string Decode(JsonNode blob) =>
        System.Text.Encoding.UTF8.GetString(Convert.FromBase64String(blob.GetValue<string>()));
}
