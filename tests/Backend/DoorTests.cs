/*
 * Tests what computers other than the host's can reach and use up through the server's TLS door.
 * ServerWithDoor opens the door and connects to it from chosen loopback addresses, each of which
 * counts as a computer of its own; ServerBehindProxy has the same done for clients that a proxy
 * names. Tests use Ask for whole requests, or Connect with Say and Hear for raw lines, while Send,
 * SignUp and SendAsHost go round the door. The server is shared within a test class, and so are
 * its limits by address, so tests that use one up take addresses of their own.
 */
using System.Diagnostics;
using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using System.Text.RegularExpressions;

using Pictaro.Backend;

namespace Backend.Tests;

public class ServerWithDoor : RunningServer
{
    public static readonly IPAddress Elsewhere = IPAddress.Parse("127.0.0.2");

    /// <summary>
    /// Port 0 lets the system choose a free one; DoorPort reads from the invitation which it was.
    /// </summary>
    protected override IPEndPoint Door { get; } = new(IPAddress.Loopback, 0);

    public int DoorPort => Invitation.Port;
    /// <summary>
    /// Read anew from the invitation at each use, because a restart can change it. Whoever needs
    /// the old key has to keep it beforehand.
    /// </summary>
    public ServerKey Key => ServerKey.TryRead(Server.Invitation!.Split('/')[1])!;

    Uri Invitation => new("https://" + Server.Invitation);

    /// <summary>A connection as a game on another computer makes it: to this server's certificate alone.</summary>
    /// <param name="behindProxy">For whom a proxy connects.</param>
    public async Task<SslStream> Connect(IPAddress from, CancellationToken cancellation, string? behindProxy = null)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp);
        // Binding before connecting decides which address the server sees. Without it all callers
        // would come from the same one.
        socket.Bind(new IPEndPoint(from, 0));
        await socket.ConnectAsync(IPAddress.Loopback, DoorPort, cancellation);
        // The proxy's line goes over the bare socket before TLS begins, as the server has to know
        // the client before the handshake.
        if (behindProxy != null)
            await socket.SendAsync(Encoding.ASCII.GetBytes($"PROXY TCP4 {behindProxy} 192.0.2.1 52100 443\r\n"));
        // The streams own what they wrap, so disposing of the SslStream closes the socket too.
        var secure = new SslStream(new NetworkStream(socket, ownsSocket: true), false, IsKnown);
        await secure.AuthenticateAsClientAsync("");
        return secure;
    }

    public async Task<(int Status, string Text)> Ask(
        string method, string path, string? identity, string? origin = null, string host = "192.168.1.20",
        IPAddress? from = null, string? token = null, string? body = null, string? behindProxy = null,
        string? accept = null)
    {
        // A new handler for each call means a new connection, so neither the sender's address nor
        // the proxy's line is carried over from an earlier one.
        using var outside = new HttpClient(new SocketsHttpHandler
        {
            ConnectCallback = async (_, token) => await Connect(from ?? Elsewhere, token, behindProxy),
        });
        // The connection brings its own TLS.
        using var request = new HttpRequestMessage(new HttpMethod(method), $"http://{host}:{DoorPort}/{path}");
        if (identity != null) request.Headers.Add(Server.IdentityHeader, identity);
        if (origin != null) request.Headers.Add("Origin", origin);
        if (accept != null) request.Headers.Add("Accept", accept);
        if (token != null) request.Headers.TryAddWithoutValidation("Authorization", "token " + token);
        if (body != null) request.Content = new StringContent(body);
        using var answer = await outside.SendAsync(request);
        return ((int)answer.StatusCode, await answer.Content.ReadAsStringAsync());
    }

    /// <summary>
    /// The certificate's SHA-256 hash is compared with the one in the key, and neither name nor
    /// issuer counts. A key without a hash accepts any certificate.
    /// </summary>
    bool IsKnown(object sender, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors errors) =>
        Key.Certificate is not { } known || certificate!.GetCertHash(HashAlgorithmName.SHA256).SequenceEqual(known);
}

/// <summary>A proxy is said to stand before this one.</summary>
public sealed class ServerBehindProxy : ServerWithDoor
{
    public const string Name = "play.example.org";

    /// <summary>
    /// The proxy's address contains the port, so it has to be known before the server starts and
    /// cannot be left to the system as above.
    /// </summary>
    protected override IPEndPoint Door { get; } = FindFree();
    protected override Uri Proxy => new($"https://{Name}:{Door.Port}");

    /// <summary>
    /// The listener is there just to be given a free port, and lets go of it on return so that the
    /// server can take it.
    /// </summary>
    static IPEndPoint FindFree()
    {
        using var finder = new TcpListener(IPAddress.Loopback, 0);
        finder.Start();
        return (IPEndPoint)finder.LocalEndpoint;
    }
}

public sealed class ProxyTests(ServerBehindProxy server) : IClassFixture<ServerBehindProxy>
{
    /// <summary>
    /// Crowd and other come from the same address here and differ only in the client that the proxy
    /// names.
    /// </summary>
    [Fact]
    public Task Each_computer_behind_the_proxy_has_its_own_share() =>
        DoorTests.FillWithPlayers(server, IPAddress.Loopback, IPAddress.Loopback, "192.0.2.3", "192.0.2.4");

    [Fact]
    public Task Nobody_gets_in_for_whom_the_proxy_has_not_spoken() =>
        Assert.ThrowsAnyAsync<Exception>(() => server.Ask("GET", "", server.Key.Word));

    [Fact]
    public Task The_host_can_give_up_the_line_there_too() => DoorTests.GiveUpTheLine(server, "192.0.2.6");

    /// <summary>Whoever passes the question on has another name.</summary>
    [Theory]
    [InlineData(ServerBehindProxy.Name, 200)]
    [InlineData("elsewhere.example.org", 403)]
    public async Task It_proves_itself_only_under_its_own_name(string name, int status)
    {
        var player = await server.SignUp();
        var answer = await server.Ask("GET", $"proof/{player.Id}/{name}/a", server.Key.Word, behindProxy: "192.0.2.5");
        Assert.Equal(status, answer.Status);
    }
}

public sealed class DoorTests(ServerWithDoor server) : IClassFixture<ServerWithDoor>
{
    static readonly CancellationToken cancellation = TestContext.Current.CancellationToken;

    [Theory]
    [InlineData("GET", "", "home guest")]
    [InlineData("GET", "web/privacy", "home guest stranger")]
    [InlineData("GET", "portal", "home guest stranger")]
    [InlineData("POST", "portal/state", "home guest stranger")]
    [InlineData("POST", "cvis/v2/app/5002714/account/create", "home guest")]
    [InlineData("POST", "cvis/v3/app/5002714/auth_code/request", "home guest")]
    [InlineData("GET", "px-lambda:release-1/blob/gameListBlob", "home guest")]
    [InlineData("GET", "track/recent", "home guest")]
    [InlineData("GET", "mailbox", "home")]
    [InlineData("GET", "mailbox.json", "home")]
    [InlineData("GET", "reports.json", "home")]
    [InlineData("POST", "reports/1/suspend", "home")]
    [InlineData("GET", "px-drawing/5002714/1/drawing_a", "home")]
    [InlineData("POST", "clock/advance/0", "home")]
    [InlineData("POST", "end/now", "home")]
    public async Task Everybody_finds_the_calls_that_are_for_him(string method, string path, string audience)
    {
        // Home calls the server directly, the guest comes through the door with the key, and the
        // stranger comes without it. The guest also brings the query that belongs to the reports,
        // and must still not find them.
        var answers = new Dictionary<string, string>
        {
            ["home"] = (await server.Send(method, path)).Text,
            ["guest"] = (await server.Ask(method, path + server.Server.Reports.Query, server.Key.Word)).Text,
            ["stranger"] = (await server.Ask(method, path, null)).Text,
        };
        // Anything but "There is no such call." counts as found, even a refusal for other reasons.
        // The names are joined in the order above, and the audience has to be written in that
        // order.
        Assert.Equal(audience, string.Join(' ',
            answers.Where(answer => !answer.Value.Contains("There is no such call.")).Select(answer => answer.Key)));
    }

    /// <summary>
    /// Chats make a link of it, which browsers first try without TLS. Whoever types it seldom types all of it.
    /// </summary>
    [Fact]
    public async Task Whoever_opens_the_address_in_a_browser_comes_to_the_invitation()
    {
        using var browser = new HttpClient();
        var first = await browser.GetStringAsync("http://" + server.Server.Invitation, cancellation);
        Assert.Contains("location.protocol = \"https\"", first);
        // The whole key, its first 30 letters, nothing at all and a wrong path: all show the
        // invitation, without an identity, because the caller accepts HTML.
        foreach (var typed in new[] { $"{server.Key}", $"{server.Key}"[..30], "", "reports" })
            Assert.Contains("Draw with me!", (await server.Ask("GET", typed, null, accept: "text/html,*/*")).Text);
    }

    [Fact]
    public async Task A_line_can_be_typed_from_a_telephone_and_one_from_before_stays()
    {
        // Letters that are easily mistaken for one another, and signs that are hard to find on a
        // keyboard, must not occur.
        Assert.DoesNotMatch("[0O1lI_-]", server.Key.ToString());
        var certificate = Convert.ToHexString(server.Key.Certificate!);
        // The stored secret is replaced by the certificate's own hash. After the restart the
        // line's word must then be the server's identity.
        await server.Restart(() => RunningServer.Sql(
            server.DataFile, $"UPDATE keys SET secret = x'{certificate}' WHERE name = 'first door'"));
        Assert.Equal(RunningServer.Sql(server.DataFile, "SELECT id FROM identity"), server.Key.Word);
    }

    [Fact]
    public Task The_host_reads_how_to_give_up_the_line_by_which_somebody_comes_back() => GiveUpTheLine(server);

    /// <summary>Everybody else finds his games again: those go by the identity.</summary>
    internal static async Task GiveUpTheLine(ServerWithDoor server, string? behindProxy = null)
    {
        // Both are taken before the restart, for afterwards server.Key gives the new line.
        var (known, identity) = (server.Key, await Identity());
        var page = (await server.SendAsHost("GET", "reports")).Text;
        // The path is taken from the page and not built here, so the test also shows that the host
        // is told the right file. It stands there HTML-encoded and must be decoded before use.
        var file = WebUtility.HtmlDecode(Regex.Match(page, "<code>(.+)</code>").Groups[1].Value);
        await server.Restart(() => File.Delete(file));
        // The certificate shows itself to him, so he could reckon the rest of the new line from the old one.
        await Assert.ThrowsAsync<HttpRequestException>(
            () => server.Ask("GET", "", known.Word, behindProxy: behindProxy));
        // The old word gets no answer at all, the new one a normal one, and the identity is the
        // same as before.
        Assert.Equal(200, (await server.Ask("GET", "", server.Key.Word, behindProxy: behindProxy)).Status);
        Assert.Equal(identity, await Identity());

        async Task<string> Identity() => (await server.Send("GET", "")).Headers[Server.IdentityHeader];
    }

    /// <summary>Whoever passes the question on has another certificate.</summary>
    [Fact]
    public async Task It_proves_itself_only_by_its_own_certificate()
    {
        var player = await server.SignUp();
        var own = Convert.ToHexStringLower(server.Key.Certificate!);
        // Its own hash is accepted, while another of the same length and a short text are both
        // refused.
        foreach (var (place, status) in new[] { (own, 200), (new string('0', own.Length), 403), ("8889", 403) })
            Assert.Equal(
                status, (await server.Ask("GET", $"proof/{player.Id}/{place}/a", server.Key.Word)).Status);
    }

    [Fact]
    public async Task What_a_request_says_of_itself_opens_nothing()
    {
        // A wrong identity has its connection cut, while a caller who brings none still gets an
        // answer.
        await Assert.ThrowsAsync<HttpRequestException>(() => server.Ask("GET", "", identity: new string('0', 32)));
        Assert.Equal(421, (await server.Ask("GET", "portal", null, origin: "https://elsewhere.example")).Status);
        // The request names this computer as its host but comes from elsewhere, and is treated by
        // where it comes from.
        Assert.Equal(404, (await server.Ask("GET", "mailbox", server.Key.Word, host: "localhost")).Status);
        // Nor does it help to use this computer, too.
        Assert.Equal(403, (await server.Send("GET", "mailbox.json")).Status);
        // This is the address that Ask connects from unless told otherwise, so the calls above
        // would have left it in the log.
        Assert.DoesNotContain("127.0.0.2", ReadLog());
    }

    string ReadLog()
    {
        var file = Path.Combine(Path.GetDirectoryName(server.DataFile)!, "server.log");
        // The running server still has the log open for writing, so the reader must allow that, or
        // opening it would fail on Windows.
        using var log = new StreamReader(new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
        return log.ReadToEnd();
    }

    [Fact]
    public Task One_computer_does_not_fill_the_server_with_players() =>
        FillWithPlayers(server, IPAddress.Parse("127.0.0.3"), IPAddress.Parse("127.0.0.4"));

    /// <summary>
    /// Of 70 accounts from one computer about 60 are made, and the last is refused with 503.
    /// Another computer must still get one, so the limit cannot be one for the whole server.
    /// ProxyTests uses the same check with named clients.
    /// </summary>
    internal static async Task FillWithPlayers(
        ServerWithDoor server, IPAddress crowd, IPAddress other, string? behindProxy = null, string? alsoBehindProxy = null)
    {
        const string path = "cvis/v2/app/5002714/account/create/";
        var made = new List<int>();
        for (var i = 0; i < 70; i++)
            made.Add(await Create(crowd, behindProxy));
        Assert.InRange(made.Count(status => status == 200), 55, 62);
        Assert.Equal(503, made[^1]);
        Assert.Equal(200, await Create(other, alsoBehindProxy));

        async Task<int> Create(IPAddress from, string? client) =>
            (await server.Ask("POST", path, server.Key.Word, from: from, behindProxy: client)).Status;
    }

    [Fact]
    public async Task One_computer_does_not_try_the_commonest_passwords_on_everybody()
    {
        // The first name belongs to the forgetful one, the last to the one who must be able to
        // sign in, and the twelve between them are attacked.
        var names = Enumerable.Range(0, 14).Select(number => $"Pupil {number}").ToArray();
        await Task.WhenAll(names.Select(SignUp));

        // Whoever has forgotten his own keeps nobody else out.
        for (var guess = 0; guess < 130; guess++)
            await SignIn(names[0], "password", "127.0.0.8");
        Assert.Contains("token", await SignIn(names[^1], "secret word", "127.0.0.8"));

        // Twelve names with ten tries each make 120, fewer than the 130 on a single name that did
        // no harm. So it is the spread over many names that shuts the address out.
        await Task.WhenAll(names[1..^1].SelectMany(name =>
            Enumerable.Range(0, 10).Select(_ => SignIn(name, "password", "127.0.0.8"))));
        Assert.Equal("""{"error":"tooManyTries"}""", await SignIn(names[^1], "secret word", "127.0.0.8"));
        // The same name and password work from another address: the address is barred and not the
        // player.
        Assert.Contains("token", await SignIn(names[^1], "secret word", "127.0.0.9"));

        static string Identity(string name, string password) =>
            $$"""{"name":"{{name}}","password":"{{password}}","picture":"fox"}""";

        // The token that comes with the new identity is the secret with which the account is made.
        async Task SignUp(string name)
        {
            var token = (await server.Send("POST", "social/identities", Identity(name, "secret word"))).Json["token"];
            await server.Send("POST", "cvis/v2/app/5002714/account/create",
                $$"""{"login":{"type":"FB","secret":"{{token}}"} }""");
        }

        async Task<string> SignIn(string name, string password, string from) =>
            (await server.Ask("POST", "social/login", server.Key.Word, from: IPAddress.Parse(from),
                body: Identity(name, password))).Text;
    }

    /// <summary>Also a tunnel ends at this computer, and its callers would say what they like.</summary>
    [Fact]
    public Task Nobody_chooses_his_address_where_no_proxy_stands() => Assert.ThrowsAnyAsync<Exception>(
        () => server.Connect(IPAddress.Loopback, cancellation, behindProxy: "192.0.2.3"));

    [Fact]
    public async Task On_a_full_table_those_give_way_who_have_come_from_one_computer()
    {
        const string crowd = "127.0.0.6";
        var host = await server.SignUp();
        // The first of 123 invitations, and from the crowded address. With 120 from the pests, one
        // from a friend and the last one, 23 have to give way.
        var classmate = await Invite(crowd);
        for (var pest = 0; pest < 60; pest++)
            await Invite(crowd);
        var friend = await Invite("127.0.0.7");
        for (var pest = 0; pest < 60; pest++)
            await Invite(crowd);
        var last = await Invite(crowd);
        // Games in which the host is the second player, that is, those to which he was invited.
        var left = (string)RunningServer.Sql(server.DataFile,
            $"SELECT group_concat(name) FROM records WHERE second = {host.Id}")!;
        Assert.Equal(100, left.Split(',').Length);
        Assert.All([classmate, friend, last], game => Assert.Contains(game, left));
        // Whoever has not looked is told of no game that has ended since.
        Assert.Equal(100, (await host.Inbox()).Commands.Count(command => command.Contains("AddGame")));

        // The player and the game are made directly on the server. The command to the host's inbox
        // alone goes through the door, and so from the chosen address.
        async Task<string> Invite(string from)
        {
            var creator = await server.SignUp();
            var id = (await PlayedGame.Begin(creator, host.Id)).Id;
            // "Creator" carries the id of the host, into whose inbox the command goes, and not
            // that of the player who sends it. The game's id stands without its "game_".
            var inbox = $$"""{"Creator":{{host.Id}},"Commands":"CommandType-AddGame:UniqueID-{{id["game_".Length..]}}"}""";
            var body = $$$"""{"payload":{"value":"{{{Player.Base64(inbox)}}}"}}""";
            Assert.Equal(200, (await server.Ask("PUT", "px-lambda:release-1/blob/inboxBlob", server.Key.Word,
                from: IPAddress.Parse(from), token: creator.Token, body: body)).Status);
            return id;
        }
    }

    /// <summary>Those of the second template speak of a turn.</summary>
    [Theory]
    [InlineData(3, 3)]
    [InlineData(2, 6)]
    public async Task A_guest_with_many_players_does_not_cover_a_screen_with_notices(int template, int most)
    {
        const string channel = "messaging/v1/app/5002714/channel/";
        var host = await server.SignUp();
        // Ten different players send one notice each from the same address. All are answered with
        // 200, so a sender does not learn that his notice was left out.
        for (var pest = 0; pest < 10; pest++)
            Assert.Equal(200, (await server.Ask("POST", $"{channel}a2u/id/{host.Id}/send", server.Key.Word,
                token: (await server.SignUp()).Token, body: $$"""{"template_id":{{template}}}""")).Status);
        var notices = (await host.Send("POST", channel + "pn/collect", "{}")).Json["data"]!.AsArray();
        Assert.Equal(most, notices.Count);
    }

    [Fact]
    public async Task A_guest_who_asks_for_codes_and_guesses_them_shuts_out_nobody()
    {
        const string ask = "cvis/v3/app/5002714/auth_code/request", use = "cvis/v2/app/5002714/account/info";
        static string Login(string code) =>
            $$"""{"login":{"type":"EMAIL_AUTHCODE","id":"owner@example.org","secret":"{{code}}"} }""";
        await server.Send("POST", ask, Login(""));
        // The host reads the genuine code from the mailbox before the guest begins, and it must
        // outlive all that follows.
        var code = Regex.Match((await server.SendAsHost("GET", "mailbox.json")).Text, "[0-9]{6}").Value;
        var answers = new List<int>();
        // In each round the guest guesses wrongly and asks for another code; in the end he is
        // refused with 429.
        for (var i = 0; i < 12; i++)
        {
            answers.Add((await server.Ask("PUT", use, server.Key.Word, body: Login("guess"))).Status);
            answers.Add((await server.Ask("POST", ask, server.Key.Word, body: Login(""))).Status);
        }
        Assert.Equal(429, answers[^1]);
        // No account goes with this address, so "accountNotFound" means that the code itself was
        // still accepted.
        Assert.Contains("accountNotFound", (await server.Send("PUT", use, Login(code))).Text);
    }

    [Fact]
    public async Task A_guest_does_not_fill_the_disk()
    {
        var large = $$$"""{"payload":{"value":"{{{new string('A', 1_900_000)}}}"}}""";
        var guest = await server.SignUp();
        var saved = 0;
        // The refusal has to come although a new player is taken after every 50 records, so the
        // room cannot be counted by player alone.
        while (!(await Save()).Text.Contains("as much here as a guest may"))
            // A new player has no more room than the last one.
            if (++saved % 50 == 0)
                guest = await server.SignUp();
        // At 1.9 million letters each, this allows for between 190 and 380 million.
        Assert.InRange(saved, 100, 200);
        // Sent directly and not through the door, so what the guests have used up does not touch
        // it.
        Assert.Equal(200, (await guest.Save("playerBlob", "{}")).Status);

        // Nor does it keep him from what he has left.
        var pin = $"compliance/v1/apps/1/players/{guest.Id}/pin";
        Assert.Equal(200, (await server.Ask("POST", pin, server.Key.Word, token: guest.Token, body: "{}")).Status);
        // "saved" is still the number of the record that was refused. The two before it make room,
        // and the same save then succeeds.
        foreach (var record in new[] { saved - 2, saved - 1 })
            await server.Ask("DELETE", Place(record), server.Key.Word, token: guest.Token);
        Assert.Equal(200, (await Save()).Status);

        Task<(int Status, string Text)> Save() =>
            server.Ask("POST", Place(saved), server.Key.Word, token: guest.Token, body: large);
        string Place(int record) => $"storage/v1/app/5002714/blob/large{record}/user/{guest.Id}";
    }

    /// <summary>What one player asks for without an end, and how many times at once.</summary>
    [Theory]
    [InlineData(30, "PUT", "storage/v1/app/5002714/blob/large/user/{0}", 1_900_000, "...")]
    [InlineData(30, "POST", "storage/v1/app/5002714/blobs/users/get", 0, """{"payload":{"ids":[{0},{0}],"blob-names":["large","more"]}}""")]
    [InlineData(100, "PUT", "px-lambda:release-1/blob/eventListBlob", 0, """{"payload":{"value":"e30="}}""")]
    [InlineData(620, "", "", 0, "")]
    public async Task Whoever_takes_much_holds_up_nobody_behind_the_same_address(
        int times, string method, string path, int promised, string body)
    {
        // The first row promises 1.9 million bytes and sends three, the second asks for large
        // answers that nobody reads, the third saves small records at once, and the fourth opens
        // connections and says nothing.
        var pest = await server.SignUp();
        var other = await server.SignUp();
        foreach (var record in new[] { "large", "more" })
            await pest.Send("POST", $"storage/v1/app/5002714/blob/{record}/user/{pest.Id}",
                $$$"""{"payload":{"value":"{{{new string('A', 1_900_000)}}}"}}""");
        body = body.Replace("{0}", $"{pest.Id}");
        var lines = new List<SslStream>();
        for (var i = 0; i < times; i++)
        {
            lines.Add(await server.Connect(ServerWithDoor.Elsewhere, cancellation));
            // HTTP wants CRLF, while the raw text has the line ends of the source. Content-Length
            // takes the larger number: 1,900,000 for the body "..." in the first row.
            if (method != "")
                await Say(lines[^1], $"""
                    {method} /{path.Replace("{0}", $"{pest.Id}")} HTTP/1.1
                    Host: x
                    {Server.IdentityHeader}: {server.Key.Word}
                    Authorization: token {pest.Token}
                    Content-Length: {Math.Max(promised, body.Length)}

                    {body}
                    """.ReplaceLineEndings("\r\n"));
        }
        // The other player comes from the same address while all the lines are still open. They
        // may be disposed of only after this has been measured.
        var clock = Stopwatch.StartNew();
        Assert.Equal(200,
            (await server.Ask("PUT", "px-lambda:release-1/blob/playerBlob", server.Key.Word, token: other.Token,
                body: $$$"""{"payload":{"value":"{{{Player.Base64("{}")}}}"}}""")).Status);
        Assert.InRange(clock.Elapsed.TotalSeconds, 0, 2);
        lines.ForEach(line => line.Dispose());
    }

    [Fact]
    public async Task Who_says_nothing_is_shown_out()
    {
        var player = await server.SignUp();
        // One connection without TLS, one with TLS but without a word, one that only pings, and
        // one that has opened a session.
        using var plain = new TcpClient();
        await plain.ConnectAsync(IPAddress.Loopback, server.DoorPort, cancellation);
        using var silent = await server.Connect(ServerWithDoor.Elsewhere, cancellation);
        using var nobody = await server.Connect(ServerWithDoor.Elsewhere, cancellation);
        using var guest = await Enter(player);

        // The clocks of all three start here, so the 8 to 20 seconds below are counted from about
        // the time of connecting.
        var left = Task.WhenAll(LeftAfter(plain.GetStream()), LeftAfter(silent), LeftAfter(nobody));
        // Pings alone do not make somebody of nobody.
        while (!left.IsCompleted)
        {
            await Task.WhenAny(left, Task.Delay(3000, cancellation));
            if (!left.IsCompleted) await Say(nobody, "5 ping");
        }
        Assert.All(await left, time => Assert.InRange(time.TotalSeconds, 8, 20));
        // The guest has been silent for just as long, but his session has kept his line open.
        await Say(guest, "5 ping");
        Assert.Equal("pong\n", await Hear(guest));
    }

    /// <summary>A game asks who is still there whenever its line was cut.</summary>
    [Fact]
    public async Task The_lines_of_whoever_is_suspended_and_of_his_opponents_end_at_once()
    {
        var (pest, friend) = (await server.SignUp(), await server.SignUp());
        await PlayedGame.Begin(pest, friend.Id);
        using var his = await Enter(pest);
        using var hers = await Enter(friend);
        await server.SendAsHost("POST", $"reports/{pest.Id}/suspend");
        // The friend's line ends too, because the two have a game together. The clocks start after
        // the suspension was answered.
        Assert.All(await Task.WhenAll(LeftAfter(his), LeftAfter(hers)), time => Assert.InRange(time.TotalSeconds, 0, 5));
    }

    [Fact]
    public async Task Whoever_talks_without_end_is_answered_at_a_pace()
    {
        using var line = await server.Connect(IPAddress.Parse("127.0.0.5"), cancellation);
        // Sent in one go, 3000 questions, of which 300 to 600 may be answered within three
        // seconds. One answer is one line, so counting line ends is enough even if a read cuts an
        // answer in two.
        await Say(line, string.Concat(Enumerable.Repeat("5 ping\r\n", 3000)));
        var clock = Stopwatch.StartNew();
        var heard = 0;
        while (clock.Elapsed < TimeSpan.FromSeconds(3))
            heard += (await Hear(line)).Count(letter => letter == '\n');
        Assert.InRange(heard, 300, 600);
    }

    /// <summary>
    /// The greeting is read here, so what the caller hears next is already the answer to his own
    /// words.
    /// </summary>
    async Task<Stream> Enter(Player player)
    {
        var line = await server.Connect(ServerWithDoor.Elsewhere, cancellation);
        await Say(line, $"5 session access_token:nat|47|5002714|{player.Token} cid:3");
        Assert.StartsWith("session gid:5002714 uid:", await Hear(line));
        return line;
    }

    static async Task Say(Stream line, string text) =>
        await line.WriteAsync(Encoding.UTF8.GetBytes(text + "\r\n"), cancellation);

    /// <summary>
    /// A single read of up to 1000 bytes, which may hold several answers or a part of one. An empty
    /// text means that the other side has closed the line.
    /// </summary>
    static async Task<string> Hear(Stream line)
    {
        var heard = new byte[1000];
        return Encoding.UTF8.GetString(heard, 0, await line.ReadAsync(heard, cancellation));
    }

    /// <summary>
    /// Whatever still arrives is read and dropped, as only the end of the line counts.
    /// </summary>
    static async Task<TimeSpan> LeftAfter(Stream line)
    {
        var clock = Stopwatch.StartNew();
        try
        {
            while (await Hear(line) != "")
            {
            }
        }
        catch (IOException)
        {
            // So can an end look too.
        }
        return clock.Elapsed;
    }
}
