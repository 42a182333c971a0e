namespace Backend.Tests;

public class ClearingTests(RunningServer server) : IClassFixture<RunningServer>
{
    const int Hour = 3600, Day = 24 * Hour;

    [Fact]
    public async Task Only_what_nobody_can_want_any_more_leaves()
    {
        var players = new Dictionary<string, Player>();
        foreach (var name in new[]
        {
            "looked in", "comes back", "connected", "on hold", "has a level", "was invited", "invited him",
        })
            players[name] = await server.SignUp();
        var (guest, friend) = (players["was invited"], players["invited him"]);
        Sql("INSERT INTO people (id, email, verified) VALUES (1, 'ann@example.org', 1)");
        Sql($"UPDATE accounts SET person = 1 WHERE player = {players["connected"].Id}");
        Sql($"UPDATE accounts SET status = 'pending_delete' WHERE player = {players["on hold"].Id}");
        await Draw(players["looked in"], 7);
        while ((int)(await players["has a level"].Wallet())["Level"]! == 1)
            await Draw(players["has a level"], 7);
        var game = await Draw(friend, guest.Id);

        // A clock that is set forward is worth a single day.
        await server.Pass(400 * Day);
        Assert.Empty(await Gone());
        await PassDays(150);
        await players["comes back"].SignedInAgain();
        await PassDays(100);
        Assert.Equal(["looked in"], await Gone());
        Assert.Equal(0L, Sql($"SELECT count(*) FROM records WHERE owner = {players["looked in"].Id}"));

        // The friend has waited for most of a year, and then he nudges once more.
        await game.Store(2, 1, await friend.SignedInAgain());
        await PassDays(300);
        Assert.Equal(["looked in", "comes back"], await Gone());
        Assert.Equal(1L, Sql("SELECT count(*) FROM turns"));
        // Nobody who is there loses a game, however long he waits for the other one.
        await friend.SignedInAgain();
        await PassDays(100);
        Assert.Equal(1L, Sql("SELECT count(*) FROM turns"));
        // As guests they would be gone with it.
        Sql($"INSERT INTO people (id) VALUES ({friend.Id}), ({guest.Id})");
        Sql($"UPDATE accounts SET person = player WHERE player IN ({friend.Id}, {guest.Id})");
        await PassDays(300);
        Assert.Equal(0L, Sql("SELECT count(*) FROM turns"));
        foreach (var player in new[] { friend, guest })
            Assert.Contains(game.Id[5..], Assert.Single((await (await player.SignedInAgain()).Inbox()).Commands));

        static async Task<PlayedGame> Draw(Player player, long other)
        {
            var game = await PlayedGame.Begin(player, other, type: other == 7 ? 1 : 0);
            Assert.Equal(200, (await player.Act("on_draw", game.Id, player.Id, other, 5, 0, 2)).Status);
            return game;
        }

        async Task<List<string>> Gone()
        {
            var gone = new List<string>();
            foreach (var (name, player) in players)
                if (Sql($"SELECT player FROM accounts WHERE player = {player.Id}") is null)
                    gone.Add(name);
            return gone;
        }
    }

    [Fact]
    public async Task The_file_shrinks_by_what_has_left()
    {
        Sql("""
            INSERT INTO records (owner, name, value, cas, base, expires) VALUES (1, 'large', zeroblob(9000000), 1, 1, 1)
            """);
        await PassDays(1);
        Assert.InRange((long)Sql("PRAGMA page_count")!, 1, 2000);
    }

    /// <summary>
    /// An action that was cut off is repeated when its player comes back, and must not be paid twice.
    /// </summary>
    [Fact]
    public async Task A_player_s_last_answers_are_kept_however_long_he_is_away()
    {
        var player = await server.SignUp();
        foreach (var i in Enumerable.Range(1, 30))
            Sql($"INSERT INTO answers VALUES ({player.Id}, 'action {i:00}', '', {i})");
        await PassDays(1);
        Assert.Equal("20 action 11", Sql($"SELECT count(*) || ' ' || min(id) FROM answers WHERE player = {player.Id}"));
    }

    /// <summary>As if the server had been there on each of them.</summary>
    async Task PassDays(int days)
    {
        Sql($"UPDATE counters SET value = value + {days - 1} WHERE name = 'day'");
        await server.Pass(Day);
    }

    object? Sql(string statement) => RunningServer.Sql(server.DataFile, statement);
}
