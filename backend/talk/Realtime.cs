using Microsoft.AspNetCore.Connections;

namespace Pictaro.Backend.Talk;

/// <summary>
/// The text lines over which players hear of each other at once. A player has one line, to the game that he has opened
/// last. Every other is closed, and told why: the one before, and one that comes back after an outage or a sleep.
/// </summary>
sealed class Realtime(ServerContext server)
{
    const int LongestLine = 64 * 1024;

    const int BadRequest = 400;
    const int MissingToken = 1001;
    const int MissingClient = 1002;
    const int InvalidToken = 1100;
    const int InvalidClient = 1103;
    const int TakenOver = 1203;

    readonly ConcurrentDictionary<long, Line> lines = new();
    int connected;

    public int Connected => Volatile.Read(ref connected);

    /// <summary>Those at other computers who play now.</summary>
    public int Guests => lines.Values.Count(line => !line.IsFromHome);

    /// <summary>The player's game runs, and is signed in.</summary>
    public bool IsThere(long player) => lines.ContainsKey(player);

    /// <summary>Only the application itself may publish to players, and nobody signs in here as that.</summary>
    public static void Map(Routes routes) => routes.Post("/palvin/{operation}", _ =>
        throw Refusal.Denied("Only the application may publish."));

    public async Task Serve(ConnectionContext connection)
    {
        var line = new Line(connection);
        var visit = connection.Features.Get<Visit>();
        Interlocked.Increment(ref connected);
        try
        {
            await foreach (var text in line.Read(LongestLine))
            {
                if (visit is not null)
                    await visit.Hear(line.Player, connection.ConnectionClosed);
                await Handle(line, text);
            }
        }
        catch (OperationCanceledException)
        {
            // He has hung up.
        }
        finally
        {
            Interlocked.Decrement(ref connected);
            lines.TryRemove(KeyValuePair.Create(line.Player, line));
        }
    }

    async Task Handle(Line line, string? text)
    {
        try
        {
            if (text == "5 ping")
                await line.Send("pong");
            else if (text is not null && text.StartsWith("5 session", StringComparison.Ordinal))
                await Open(line, text);
            else
                await Refuse(line, "", BadRequest,
                    text is null ? "The line is too long." : "The line is not understood.");
        }
        catch (Exception error)
        {
            server.Journal.Write($"A realtime line failed: {error}");
            await Refuse(line, "", 500, "The back end failed at this line.");
        }
    }

    /// <summary>
    /// 5 session access_token:nat|{network}|{app}|{token} cid:{client}; a line that comes back also has since:{time}, as
    /// it was told.
    /// </summary>
    async Task Open(Line line, string text)
    {
        var token = Field(text, " access_token:").Split('|');
        if (token.Length != 4 || token[0] != "nat" || token[3].Length == 0)
        {
            await Refuse(line, "session", MissingToken, "The line has no access token.");
            return;
        }
        if (!int.TryParse(Field(text, " cid:"), NumberStyles.None, CultureInfo.InvariantCulture, out _))
        {
            var missing = Field(text, " cid:").Length == 0;
            await Refuse(line, "session", missing ? MissingClient : InvalidClient, "The line has no good client id.");
            return;
        }
        Session session;
        try
        {
            session = server.Sessions.Authenticate(token[3]);
        }
        catch (Refusal refusal)
        {
            await Refuse(line, "session", InvalidToken, refusal.Message);
            return;
        }

        if (line.Player != session.Player)
            lines.TryRemove(KeyValuePair.Create(line.Player, line));
        var now = server.Clock.Milliseconds;
        line.Since = Past(Number(Field(text, " since:")) ?? now);
        Line? other = null;
        var last = lines.AddOrUpdate(session.Player, line, (_, current) =>
        {
            other = current;
            return Past(current.Since) > line.Since ? current : line;
        });
        if (last != line)
        {
            await Dismiss(line);
            return;
        }
        line.Player = session.Player;
        var takenOver = other is not null && other != line;
        if (takenOver)
            _ = Dismiss(other!);
        await line.Send($"session gid:{Number(token[2]) ?? 0} uid:{session.Player} "
            + $"prior_sessions_closed:{(takenOver ? 1 : 0)} since:{line.Since}");

        // A time in the future counts as none: the clock has been set back.
        long Past(long time) => time > now ? 0 : time;
    }

    async Task Dismiss(Line line)
    {
        await Refuse(line, "session", TakenOver, "The player has signed in elsewhere.", close: true);
        await line.Close();
    }

    static long? Number(string text) =>
        long.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var number) ? number : null;

    static string Field(string text, string key)
    {
        var start = text.IndexOf(key, StringComparison.Ordinal);
        if (start < 0)
            return "";
        start += key.Length;
        var end = text.IndexOf(' ', start);
        return end < 0 ? text[start..] : text[start..end];
    }

    Task Refuse(Line line, string command, int code, string message, bool close = false)
    {
        server.Journal.Write($"Realtime line of player {line.Player}: {code} {message}");
        var error = new JsonObject
        {
            ["cmd"] = command,
            ["errorCode"] = code,
            ["errorMessage"] = message,
            ["payload"] = "",
        };
        return line.Send($"isys close:{(close ? 1 : 0)} error:{JsonText.Of(error)}");
    }

    /// <summary>
    /// Tells a player something, if there is a line to him. Whoever speaks does not wait for a slow listener.
    /// </summary>
    public void Publish(long player, string service, string message)
    {
        if (lines.TryGetValue(player, out var line))
            _ = line.Send($"ipub type:{service} msg:{message}");
    }

    public void HangUp(long player)
    {
        if (lines.TryGetValue(player, out var line))
            _ = line.Close();
    }
}
