using System.Buffers.Text;
using System.Diagnostics;
using System.Net;
using System.Net.Http.Headers;
using System.Net.Security;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using static Bench.Figures;

namespace Bench;

/// <summary>
/// How long others wait while one guest takes whatever he can get: the player at home, and a second guest behind the
/// same address. All of it stays on this computer, which has many addresses for itself.
/// </summary>
static class GuestsBench
{
    public const string Crowd = "crowd";

    const int Class = 25, Accounts = 20;
    const double LongestAtHome = 300, LongestBehind = 2000;
    const string Records = "px-lambda:release-1/blob/", Drawing = "storage/v1/app/5002714/blob/drawing/user/";
    const string More = "storage/v1/app/5002714/blob/more/user/";
    static readonly TimeSpan Duration = TimeSpan.FromSeconds(6);

    /// <summary>
    /// As many characters as SendSlowly announces for its body.
    /// </summary>
    static readonly string largest = Save(new('A', 1_900_000));
    static readonly string usual = Save(new('A', 60_000));

    public static void Run() => RunAsync().GetAwaiter().GetResult();

    static async Task RunAsync()
    {
        var folder = Directory.CreateTempSubdirectory("pictaro-bench-").FullName;
        try
        {
            var port = ServerProcess.FreePort();
            // Two ports: the first is for the player at home, the one after --open for everybody
            // who comes from outside.
            using var server = await ServerProcess.Start(
                folder, ServerProcess.FreePort(), "--open", $"{IPAddress.Loopback}:{port}");
            var door = await Door.Of(server, port);
            var home = await door.SignUp(atHome: true);
            var second = await door.SignUp();
            var pests = new Guest[Accounts];
            for (var i = 0; i < Accounts; i++)
                pests[i] = await door.SignUp();
            // Everything is stored from home before any measurement, so that Play and the loading
            // troubles find a drawing. The twenty get two large ones each, both of which
            // ReadSlowly asks for.
            foreach (var player in pests.Append(second).Append(home))
            {
                using var atHome = player.AtHome();
                await atHome.Call("POST", Drawing + player.Id, pests.Contains(player) ? largest : usual);
                if (pests.Contains(player)) await atHome.Call("POST", More + player.Id, largest);
            }
            // Runs before the crowd exists, so the newcomers compete only with each other.
            var starts = await Task.WhenAll(Enumerable.Range(0, Class).Select(_ => Task.Run(() => Begin(door))));
            Report($"{Class} begin at once behind one address, and the last is home after", starts.Max(), 5000, "ms");
            using var others = StartCrowd(door, pests);
            foreach (var (what, _) in Troubles)
            {
                // The child starts its own six seconds when it reads this name, so both sides run
                // at about the same time.
                await others.StandardInput.WriteLineAsync(what);
                using var end = new CancellationTokenSource(Duration);
                var times = await Task.WhenAll(Play(home, end.Token), Play(second, end.Token));
                // The empty line comes when all hands of this trouble have stopped. Without
                // waiting for it, one trouble would run into the figures of the next.
                await others.StandardOutput.ReadLineAsync();
                Report($"{what}, and the player at home waits", times[0], LongestAtHome, "ms");
                Report($"{what}, and whoever is behind the same address waits", times[1], LongestBehind, "ms");
            }
            others.Kill();
            Report("memory after all that", server.Memory / 1048576.0, 300, "MB");
        }
        finally
        {
            // The server was declared inside the try block, so it is already disposed here and no
            // longer uses the folder.
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>In a process of their own, or those whose time is taken would wait for them here.</summary>
    static Process StartCrowd(Door door, Guest[] pests)
    {
        var start = EngineBench.Self(Crowd);
        start.RedirectStandardInput = start.RedirectStandardOutput = true;
        var crowd = Process.Start(start)!;
        // The order must match the reads at the start of Disturb. The serializer writes no line
        // breaks by default, so each value is one line.
        crowd.StandardInput.WriteLine(JsonSerializer.Serialize(door));
        // Only id and token travel; the child builds its guests, with clients of their own, from
        // these and the door.
        crowd.StandardInput.WriteLine(JsonSerializer.Serialize(pests.Select(pest => new[] { pest.Id, pest.Token })));
        return crowd;
    }

    /// <summary>Makes each kind of trouble that it is told, for as long as it takes to measure.</summary>
    public static void Disturb()
    {
        var door = JsonSerializer.Deserialize<Door>(Console.ReadLine()!)!;
        var pests = JsonSerializer.Deserialize<string[][]>(Console.ReadLine()!)!
            .Select(pest => new Guest(door, false, pest[0], pest[1])).ToArray();
        // Ends when the parent closes the input, if it has not killed this process before.
        while (Console.ReadLine() is { } what)
        {
            var (hands, work) = Troubles.First(one => one.What == what).Trouble;
            using var end = new CancellationTokenSource(Duration);
            // Hands share the accounts in turn: 250 hands on 20 accounts make 12 or 13 for each.
            // With 0 hands WaitAll returns at once, and the answer waits in the pipe while the
            // parent still measures its six seconds.
            Task.WaitAll(Enumerable.Range(0, hands)
                .Select(hand => Task.Run(() => Repeat(() => work(pests[hand % Accounts], end.Token), end.Token))));
            // The parent takes the first line it reads as the end of the trouble, so nothing else
            // may be written to the output here.
            Console.WriteLine();
        }
    }

    /// <summary>Asks as much as a game does between the terms and home, half a dozen things at a time.</summary>
    static async Task<double> Begin(Door door)
    {
        var clock = Stopwatch.StartNew();
        using var newcomer = await door.SignUp(isOutside: true);
        // Sixteen steps of six calls make 96. In each step calls 0 and 1 save, 2 and 3 load the
        // player's record, and 4 and 5 load the same picture, 9001 in the first step and 9016 in
        // the last. A step begins when the one before it is fully answered.
        for (var step = 0; step < 16; step++)
            await Task.WhenAll(Enumerable.Range(0, 6).Select(call => call < 2
                ? newcomer.Call("POST", NewDrawing(newcomer), Save(new('A', 1000)))
                : newcomer.Call("GET", call < 4 ? Records + "playerBlob" : $"files/Bots/BotPics/{9001 + step}.png")));
        return clock.Elapsed.TotalMilliseconds;
    }

    /// <summary>
    /// The names are also what parent and child say to each other, so each must be there once:
    /// Disturb takes the first that matches. Hands is how many work at the same time, and Repeat
    /// starts the work again until the time is up.
    /// </summary>
    static readonly (string What, (int Hands, Func<Guest, CancellationToken, Task> Work) Trouble)[] Troubles =
    [
        ("nobody does anything", (0, (_, _) => Task.CompletedTask)),
        ("12 read slowly", (12, ReadSlowly)),
        ("250 read slowly", (250, ReadSlowly)),
        ("250 send slowly", (250, SendSlowly)),
        ("400 connect and say nothing", (400, (guest, end) => Hold(guest, "", end))),
        ("100 connect anew", (100, (guest, end) => guest.AskAnew(end))),
        ("250 ask without a pause", (250, (guest, end) => guest.Call("GET", "", end: end))),
        ("100 save small drawings", (100, (guest, end) => guest.Call("POST", NewDrawing(guest), usual, end))),
        ("100 save large drawings", (100, (guest, end) => guest.Call("POST", NewDrawing(guest), largest, end))),
        ("100 load large drawings", (100, (guest, end) => guest.Call("GET", Drawing + guest.Id, end: end))),
        ("100 have long texts looked through", (100, (guest, end) =>
            guest.Call("POST", "profanityfilter/v2/app/1/filter", text, end))),
        ("100 look for names", (100, (guest, end) => guest.Call("POST", Records + "finderDoc",
            """{"queryId":"find-player-by-name-substring","params":{"playerName":"a"}}""", end))),
    ];

    /// <summary>
    /// 14,000 characters to look through in eight languages. It is initialised after Troubles,
    /// which works because the lambda there reads it only when it is called.
    /// </summary>
    static readonly string text = $$"""
        {"data":[{"text":"{{string.Concat(Enumerable.Repeat("sshi", 3500))}}","lang":"en,de,fr,es,it,nl,pt,ru"}]}
        """;

    static int drawings;

    /// <summary>
    /// Each call gives a new path, the first one ending in drawing1, so saves add up on the server
    /// and do not replace each other.
    /// </summary>
    static string NewDrawing(Guest guest) =>
        $"storage/v1/app/5002714/blob/drawing{Interlocked.Increment(ref drawings)}/user/{guest.Id}";

    /// <summary>
    /// The value goes in unescaped, so it must hold no quotes or backslashes.
    /// </summary>
    static string Save(string value) => $$$"""{"payload":{"ttl":0,"value":"{{{value}}}","cas":""}}""";

    static async Task Repeat(Func<Task> work, CancellationToken end)
    {
        while (!end.IsCancellationRequested)
            try
            {
                // Being cut off, refused or cancelled is part of the trouble, and the hand goes on
                // with the next attempt. Any other exception ends the hand and comes out of
                // WaitAll in Disturb.
                await work();
            }
            catch (Exception cut) when (cut is IOException or HttpRequestException or OperationCanceledException
                or SocketException or System.Security.Authentication.AuthenticationException)
            {
                // Without the token, since a cancelled delay would throw out of this handler.
                await Task.Delay(10, CancellationToken.None);
            }
    }

    /// <summary>Loads, deletes and saves. Gives the longest wait.</summary>
    static async Task<double> Play(Guest player, CancellationToken end)
    {
        var longest = 0.0;
        // The end is looked at only between rounds, so a round that has begun is finished and the
        // drawing it deletes is saved again.
        while (!end.IsCancellationRequested)
            foreach (var call in new Func<Task>[]
            {
                () => player.Call("GET", ""),
                () => player.Call("GET", Records + "playerBlob"),
                () => player.Call("GET", Drawing + player.Id),
                () => player.Call("DELETE", Drawing + player.Id),
                () => player.Call("POST", Drawing + player.Id, usual),
                () => player.AskAnew(CancellationToken.None),
            })
            {
                // One clock for all attempts at a call: two failures after 200 ms each and an
                // answer after 50 ms count as 650 ms with the two pauses. After 18 seconds no new
                // attempt begins, and the time waited still counts.
                var clock = Stopwatch.StartNew();
                // As the game does, he asks again until he is answered.
                for (var isAnswered = false; !isAnswered && clock.Elapsed < 3 * Duration;)
                    try
                    {
                        await call();
                        isAnswered = true;
                    }
                    catch (Exception cut) when (cut is IOException or HttpRequestException or SocketException
                        or System.Security.Authentication.AuthenticationException)
                    {
                        await Task.Delay(100, CancellationToken.None);
                    }
                longest = Math.Max(longest, clock.Elapsed.TotalMilliseconds);
                await Task.Delay(20, CancellationToken.None);
            }
        return longest;
    }

    static async Task ReadSlowly(Guest guest, CancellationToken end)
    {
        // The small buffer and 500 bytes a second leave nearly all of the answer with the server,
        // about 3 kB being read in six seconds.
        using var line = await guest.Connect(end, 4096);
        var both = $$$"""{"payload":{"ids":[{{{guest.Id}}},{{{guest.Id}}}],"blob-names":["drawing","more"]}}""";
        // The length in characters is the length in bytes, because the body is plain ASCII.
        await Say(line, $"{guest.Head("POST", Records + "multiGameBlob")}Content-Length: {both.Length}\r\n\r\n{both}", end);
        var heard = new byte[500];
        while (await line.ReadAsync(heard, end) > 0)
            await Task.Delay(1000, end);
    }

    /// <summary>
    /// Announces 1,900,000 bytes, of which Hold sends 5000 a second. Some 30,000 have gone after
    /// six seconds, so the server is still waiting for the rest.
    /// </summary>
    static Task SendSlowly(Guest guest, CancellationToken end) =>
        Hold(guest, $"{guest.Head("PUT", Drawing + guest.Id)}Content-Length: 1900000\r\n\r\n", end);

    static async Task Hold(Guest guest, string beginning, CancellationToken end)
    {
        using var line = await guest.Connect(end);
        await Say(line, beginning, end);
        // Only an exception leaves this loop, from the cancelled token or a closed connection.
        // With an empty beginning it is skipped, and the read below waits until the server hangs
        // up or the time is over.
        while (beginning != "")
        {
            await Task.Delay(1000, end);
            await Say(line, new(' ', 5000), end);
        }
        _ = await line.ReadAsync(new byte[1], end);
    }

    static async Task Say(Stream line, string text, CancellationToken end)
    {
        await line.WriteAsync(Encoding.ASCII.GetBytes(text), end);
        await line.FlushAsync(end);
    }

    /// <summary>
    /// A record with three plain properties, so that it survives the way to the child as JSON.
    /// </summary>
    sealed record Door(string Home, string Word, int Port)
    {
        /// <summary>How much of the server's line is the word that lets somebody in.</summary>
        const int WordLength = 22;

        public static async Task<Door> Of(ServerProcess server, int port)
        {
            // Reads on until the line that names --server, at the end of which the word stands. If
            // the output ends first, Hear gives null and nothing can be measured.
            var heard = "";
            while (!heard.Contains("--server"))
                heard = await server.Hear() ?? throw new InvalidOperationException("The back end told no line.");
            // 22 characters of Base64Url make 16 bytes, sent in the header as 32 hexadecimal
            // digits.
            var word = Base64Url.DecodeFromChars(heard.AsSpan()[^WordLength..]);
            return new(server.Address, Convert.ToHexStringLower(word), port);
        }

        /// <param name="isOutside">He has no account yet. Those of the others are made at home, where there is no limit.</param>
        public async Task<Guest> SignUp(bool atHome = false, bool isOutside = false)
        {
            using var nobody = new Guest(this, !isOutside, "", "none");
            var answer = await nobody.Call("POST", "cvis/v2/app/5002714/account/create", "{}");
            var account = JsonNode.Parse(answer)!["data"]!;
            // The account may be made at home and still be used from outside: atHome decides only
            // about the guest that is returned.
            return new(this, atHome, (string)account["game_account"]!["player_id"]!, (string)account["cvis_token"]!["token"]!);
        }
    }

    sealed class Guest(Door door, bool isAtHome, string id, string token) : IDisposable
    {
        /// <summary>
        /// Another loopback address than the player at home has, and the same for all who come from
        /// outside. Port 0 lets the system choose a free one for each connection.
        /// </summary>
        static readonly IPEndPoint elsewhere = new(IPAddress.Parse("127.0.0.2"), 0);

        readonly HttpClient http = NewClient(door, isAtHome);

        public string Id => id;
        public string Token => token;

        public Guest AtHome() => new(door, true, id, token);

        public void Dispose() => http.Dispose();

        static HttpClient NewClient(Door door, bool isAtHome)
        {
            var handler = new SocketsHttpHandler();
            // The address says http, so the client adds no TLS of its own; the callback hands it a
            // stream that is already encrypted.
            if (!isAtHome) handler.ConnectCallback = async (_, end) => await Connect(door, end);
            return new(handler) { BaseAddress = new(isAtHome ? door.Home : $"http://127.0.0.1:{door.Port}/") };
        }

        /// <summary>
        /// Ends without the blank line, so the caller can add Content-Length and must then close
        /// the head itself.
        /// </summary>
        public string Head(string method, string path) =>
            $"{method} /{path} HTTP/1.1\r\nHost: x\r\nX-Data-Id: {door.Word}\r\nAuthorization: token {token}\r\n";

        public Task<SslStream> Connect(CancellationToken end, int buffer = 0) => Connect(door, end, buffer);

        static async Task<SslStream> Connect(Door door, CancellationToken end, int buffer = 0)
        {
            var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            // Set before connecting, so that the connection starts out with the small window. 0
            // leaves the system's default.
            if (buffer > 0) socket.ReceiveBufferSize = buffer;
            socket.Bind(elsewhere);
            await socket.ConnectAsync(IPAddress.Loopback, door.Port, end);
            // The stream owns the socket, so disposing the returned line also closes the
            // connection.
            var line = new SslStream(new NetworkStream(socket, ownsSocket: true), false, (_, _, _, _) => true);
            await line.AuthenticateAsClientAsync(new SslClientAuthenticationOptions { TargetHost = "" }, end);
            return line;
        }

        /// <summary>On a connection of its own.</summary>
        public async Task AskAnew(CancellationToken end)
        {
            // A new client has no open connection to reuse, so each call pays for connecting, and
            // from outside for the TLS handshake too.
            using var anew = NewClient(door, isAtHome);
            using var answer = await anew.SendAsync(Request("GET", ""), end);
        }

        public async Task<string> Call(string method, string path, string? body = null, CancellationToken end = default)
        {
            using var request = Request(method, path);
            if (body != null) request.Content = new StringContent(body);
            using var answer = await http.SendAsync(request, end);
            var text = await answer.Content.ReadAsStringAsync(end);
            // From 500 on an answer counts as a failure, which Play and Repeat catch and try
            // again. Anything below, such as 404, counts as answered.
            return (int)answer.StatusCode < 500 ? text : throw new HttpRequestException($"{path}: {answer.StatusCode}");
        }

        HttpRequestMessage Request(string method, string path)
        {
            // Joined as text: a path that begins with "px-lambda:" would be taken for an address of its own.
            var request = new HttpRequestMessage(new(method), new Uri(http.BaseAddress + path));
            if (!isAtHome) request.Headers.Add("X-Data-Id", door.Word);
            request.Headers.Authorization = new AuthenticationHeaderValue("token", token);
            return request;
        }
    }
}
