/*
 * Plays both ends of the realtime port: players act through HTTP requests while raw TCP
 * connections show which text lines the server pushes, to whom and how soon. Line wraps one such
 * connection. Its Open sends the session command and takes in the greeting, after which Say and
 * Hear write and read in order, so a line that a test leaves unread turns up in its next Hear. The
 * tests share one running server with its database and clock, so they sign up players of their
 * own, and a clock that was set back is moved forward again.
 */
using System.Diagnostics;
using System.Net.Sockets;
using System.Text;

namespace Backend.Tests;

public class SignalTests(RunningServer server) : IClassFixture<RunningServer>
{
    internal sealed class Line : IDisposable
    {
        readonly TcpClient client = new();
        /// <summary>
        /// One reader serves the whole connection because it reads ahead: a new one for each call
        /// would lose the lines that the old one had already buffered.
        /// </summary>
        readonly StreamReader reader;

        /// <summary>Takes in as many bytes as nobody has read yet; 0 for what the system likes.</summary>
        public Line(int port, int unread = 0)
        {
            // This has to come before Connect, since the TCP handshake already offers a window
            // that depends on the buffer.
            if (unread > 0) client.ReceiveBufferSize = unread;
            client.Connect("127.0.0.1", port);
            // Small writes then leave at once instead of being gathered, which the test with a
            // command in two pieces relies on.
            client.NoDelay = true;
            reader = new StreamReader(client.GetStream(), Encoding.UTF8);
        }

        /// <summary>With a session of this player.</summary>
        public static async Task<Line> Open(RunningServer server, Player player, int unread = 0)
        {
            var line = new Line(server.Server.RealtimePort, unread);
            await line.Say($"5 session access_token:nat|47|5002714|{player.Token} cid:3\r\n");
            // Taking in the greeting here lets the caller's first Hear return the first pushed
            // line. The count at its end is left open, as a player may have another session.
            Assert.StartsWith($"session gid:5002714 uid:{player.Id} prior_sessions_closed:", await line.Hear());
            return line;
        }

        public Task Say(string text) => client.GetStream().WriteAsync(Encoding.UTF8.GetBytes(text)).AsTask();

        /// <summary>The next line with all its characters; null when the other side has hung up.</summary>
        public async Task<string?> Hear()
        {
            // A carriage return would stay in the result, so comparing with a plain "pong" also
            // shows that the server ends its lines with a bare line feed.
            var line = new StringBuilder();
            var letter = new char[1];
            // Each character gets a minute of its own. Silence for longer throws a cancellation
            // instead of returning null, so a stuck server is not mistaken for a closed line.
            // Characters before a hang-up without a line feed are dropped.
            while (await reader.ReadAsync(letter, new CancellationTokenSource(60_000).Token) == 1)
                if (letter[0] == '\n')
                    return line.ToString();
                else
                    line.Append(letter[0]);
            return null;
        }

        public void Dispose() => client.Dispose();
    }

    [Fact]
    public async Task Two_players_hear_each_other_at_once()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        using var annsLine = await Line.Open(server, ann);
        using var bensLine = await Line.Open(server, ben);
        var joined = await ann.Send("POST", "conversation/join",
            $$"""{"id":"game_signal","accessType":"private","ttl":2592000,"subscribers":["{{ann.Id}}","{{ben.Id}}"]}""");
        Assert.Equal("game_signal", (string)joined.Json["conversationID"]!);
        // Only Ben's line is read here. Had Ann's been sent such a message for her own join, her
        // first Hear below would return it and fail.
        Assert.Contains("\"type\":\"create\"", await bensLine.Hear());

        var quickest = TimeSpan.MaxValue;
        // Twenty messages in turn, ten each way. As the lines alternate, a sender who heard his
        // own message would find it in the next round, with the wrong actor. The quickest round
        // counts, so a busy machine may slow down some of them.
        foreach (var (sender, hearer) in Enumerable.Repeat(new[] { (ann, bensLine), (ben, annsLine) }, 10)
            .SelectMany(both => both))
        {
            var clock = Stopwatch.StartNew();
            var sent = await sender.Send("POST", "conversation/message",
                """{"filters":{"attrs":["messages"]},"id":"game_signal","text":"","meta":{"MessageType":"GameUpdate"},"actor":"1"}""");
            var heard = await hearer.Hear();
            if (clock.Elapsed < quickest) quickest = clock.Elapsed;
            // The request claims actor "1", but the line must name the sender's own id: the server
            // goes by the session.
            Assert.StartsWith("ipub type:conversation msg:{\"type\":\"message\",\"conversationID\":\"game_signal\",\"actor\":\"" + sender.Id, heard);
            Assert.Contains("\"meta\":{\"MessageType\":\"GameUpdate\"}}", heard);
            // The answer holds one message even in the last round, when the conversation has had
            // twenty.
            Assert.Single(sent.Json["messages"]!.AsObject());
        }
        // All of them would take long if anything waited for a next time to look.
        Assert.True(quickest < TimeSpan.FromMilliseconds(100), $"It took {quickest.TotalMilliseconds} ms.");

        var stranger = await server.SignUp();
        Assert.Equal(403,
            (await stranger.Send("POST", "conversation/message", """{"id":"game_signal","text":""}""")).Status);
        // Nobody may speak for one player about blocking another, or find out whether he has.
        var (block, about) = ($"{ann.Id}_block_{ben.Id}", $$"""{"ids":"{{ann.Id}}_block_{{ben.Id}}"}""");
        // Ann and the stranger send this same body, so only the sender's identity decides. Refused
        // runs before and after Ann's join and expects the same 403, which therefore does not tell
        // whether the conversation exists.
        var opening = $$"""{"id":"{{block}}","accessType":"private","subscribers":["{{ben.Id}}"]}""";
        await Refused();
        Assert.Equal(200, (await ann.Send("POST", "conversation/join", opening)).Status);
        await Refused();
        Assert.Equal(200, (await ben.Send("POST", "conversation/get", about)).Status);

        async Task Refused()
        {
            Assert.Equal(403, (await stranger.Send("POST", "conversation/join", opening)).Status);
            Assert.Equal(403, (await stranger.Send("POST", "conversation/create", opening)).Status);
            Assert.Equal(403, (await stranger.Send("POST", "conversation/get", about)).Status);
        }
    }

    [Fact]
    public async Task A_game_is_talked_about_by_its_players()
    {
        var (ann, ben, stranger) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        const string id = "game_TalkTalkTalkTalkTalkTalk";
        await ann.Save("gameBlob", $$"""{"Creator":{{ann.Id}},"GameId":"{{id}}","GameType":0,"Players":[{"PlayerId":{{ann.Id}}},{"PlayerId":{{ben.Id}}}]}""");
        // Each sender lists only himself as subscriber, so what lets Ann and Ben in and keeps the
        // stranger out is the Players list of the game that Ann has saved.
        Task<Answer> Join(Player player) =>
            player.Send("POST", "conversation/join",
                $$"""{"id":"{{id}}","accessType":"private","subscribers":["{{player.Id}}"]}""");
        Assert.Equal((403, "conversation.error.accessDenied"),
            ((await Join(stranger)).Status, (await Join(stranger)).Headers["ERROR-CATEGORY"]));
        Assert.Equal((200, 200), ((await Join(ann)).Status, (await Join(ben)).Status));

        // The game rests for longer than a conversation lasts.
        RunningServer.Sql(server.DataFile, $"UPDATE conversations SET expires = 1 WHERE id = '{id}'");
        Assert.Equal(200, (await ben.Send("POST", "conversation/message", $$"""{"id":"{{id}}"}""")).Status);
        // Ann may not do this even though the saved game names her as its Creator.
        Assert.Equal(403,
            (await ann.Send("POST", "conversation/removePlayers",
                $$"""{"id":"{{id}}","cvids":["{{ben.Id}}"]}""")).Status);

        // Ben has a line and does not listen: Ann is not held up by that.
        using var deaf = await Line.Open(server, ben, unread: 4096);
        // A thousand messages of 3,900 characters make 3.9 million for a connection that nobody
        // reads and that has a 4,096 byte buffer. Writes to Ben must back up, and Ann's requests
        // still have to finish in four seconds altogether.
        var clock = Stopwatch.StartNew();
        Task<Answer> Tell(int length) =>
            ann.Send("POST", "conversation/message", $$"""{"id":"{{id}}","text":"{{new string('x', length)}}"}""");
        var sent = await Task.WhenAll(Enumerable.Range(0, 1000).Select(_ => Tell(3_900)));
        Assert.All(sent, answer => Assert.Equal(200, answer.Status));
        Assert.True(clock.Elapsed < TimeSpan.FromSeconds(4), $"It took {clock.Elapsed}.");
        Assert.Equal(413, (await Tell(100_000)).Status);
    }

    [Fact]
    public async Task A_second_copy_takes_the_player_over()
    {
        var player = await server.SignUp();
        using var older = await Line.Open(server, player);
        using var newer = await Line.Open(server, player);
        // The older line gets the reason first and only then the end of the stream, and the newer
        // one goes on working.
        Assert.StartsWith("isys close:1 error:{\"cmd\":\"session\",\"errorCode\":1203,", await older.Hear());
        Assert.Null(await older.Hear());
        await newer.Say("5 ping\r\n");
        Assert.Equal("pong", await newer.Hear());
    }

    [Fact]
    public async Task A_line_that_comes_back_takes_the_player_from_no_copy_that_was_opened_since()
    {
        var player = await server.SignUp();
        using var first = await Line.Open(server, player);
        using var newer = await Line.Open(server, player);
        // The other one is from a time when the clock was ahead.
        foreach (var since in new[] { "1", "9999999999999" })
            Assert.Contains("1203", await OpenAgain(since));
        await newer.Say("5 ping\r\n");
        Assert.Equal("pong", await newer.Hear());
        // Nor does a clock that is set back keep the player from where he opens his game next.
        await server.SetBack(3600);
        // An empty since counts as opening anew: it closes one prior session, although by the
        // clock that was set back the session of newer began in the future.
        Assert.Contains("prior_sessions_closed:1", await OpenAgain(""));
        Assert.Contains("1203", await newer.Hear());
        await server.Pass(3600);

        async Task<string?> OpenAgain(string since)
        {
            var line = new Line(server.Server.RealtimePort);
            await line.Say($"5 session access_token:nat|47|5002714|{player.Token} cid:3 since:{since}\r\n");
            return await line.Hear();
        }
    }

    [Fact]
    public async Task Nonsense_is_answered_and_the_line_lives_on()
    {
        // One connection goes through all the cases, so each input must yield exactly one line: if
        // the 200,000 characters were answered in pieces, the next case would read a second 400
        // instead of its 1001.
        using var line = new Line(server.Server.RealtimePort);
        foreach (var (said, code) in new[]
        {
            ("what?\r\n", 400), (new string('x', 200_000) + "\r\n", 400), ("5 session cid:3\r\n", 1001),
            ("5 session access_token:nat|47|1|wrong cid:3\r\n", 1100),
            ("5 session access_token:nat|47|1|wrong\r\n", 1002), ("\0\u00ff\n", 400),
        })
        {
            await line.Say(said);
            Assert.Contains($"\"errorCode\":{code},", await line.Hear());
        }
        // The pause makes it likely that the halves arrive in separate reads. The second write
        // ends one command and brings another, so the server must both join and split what it
        // reads.
        await line.Say("5 pi");
        await Task.Delay(20);
        await line.Say("ng\r\n5 ping\r\n");
        Assert.Equal(("pong", "pong"), (await line.Hear(), await line.Hear()));
    }
}
