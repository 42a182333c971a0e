/*
 * Compares what the game needs with 30 friends and with 300, in requests and in milliseconds, and
 * judges the ratio. MeasureGame does this on one running game, and CrowdBench follows once that
 * game's back end is gone. Friends and games are written straight into the back end's database,
 * which happens only inside Change, while the server is stopped. Each size goes through the same
 * order: befriend, count the requests of a fetch, add the games, then time the friends tab.
 */
using System.Diagnostics.Metrics;
using System.Text;
using Microsoft.Data.Sqlite;
using Pictaro.Account;
using Pictaro.App;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Social;
using Pictaro.Turns;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>
/// How much longer things take with ten times as many friends, games or players. What grows along with them has to
/// stay far below ten times ten.
/// </summary>
static class GrowthBench
{
    const int Friends = 30;

    public static void Run()
    {
        GameBench.WithBackEnd(folder => EngineBench.InWindow((host, _) => MeasureGame(host, folder)));
        CrowdBench.Run();
    }

    /// <summary>
    /// Judges the ratio alone: 12 and 36 requests give 3, which passes a limit of 4. If few is 0,
    /// the result is infinity or NaN, and neither passes.
    /// </summary>
    internal static void Compare(string what, double few, double many, double limit) =>
        Report($"ten times as many: {what}, {few:0.##} and {many:0.##}", many / few, limit, "x");

    static void MeasureGame(HeadlessHost host, string folder)
    {
        GameBench.StartAsNewPlayer(host);
        host.WaitUntil(() => Scene.Current.Find("HomeScreen") != null, 60);
        FTUEManager.Instance.AbortFTUE();
        host.Advance(10);
        var requests = 0;
        // The count can come from whichever thread ends a request, hence the interlocked
        // increment.
        using var counter = CountRequests(() => Interlocked.Increment(ref requests));
        var crowd = SeedPlayers.Add(AppSettings.BackEnd, 10 * Friends).Result;
        Connect(host);
        host.Advance(10);
        // The small group has to come first. It is part of the large one, and its friends and
        // games stay in the database for the second round.
        var (few, many) = (Measure(crowd[..Friends]), Measure(crowd));
        Compare("friends at the start, requests", few.Requests, many.Requests, 4);
        Compare("the friends tab with a game for each, ms", few.Tab, many.Tab, 50);

        (int Requests, double Tab) Measure(long[] friends)
        {
            Change(() => Befriend(folder, friends));
            // The counter has been running since before the players were added, so only the
            // difference belongs to this fetch.
            var before = requests;
            Task? fetched = null;
            // The posted call runs while WaitUntil steps the host. Until then fetched is null,
            // which the pattern below takes as not completed.
            Engine.Post(() => fetched = FriendManager.Instance.GetMyFacebookFriendsInfos(false, false));
            host.WaitUntil(() => fetched is { IsCompleted: true }, 60);
            var needed = requests - before;
            Change(() => PlayWithEach(folder, friends));
            GameManager.RefreshGames(refreshPlayerBlobAndGameList: true);
            if (!host.WaitUntil(() => GameManager.Instance.GetYourTurnGames().Count() >= friends.Length, 60))
                throw new InvalidOperationException("The games are not there.");
            host.Advance(5);
            var page = Scene.Current.FindComponent<HomeScreen>()!.FriendsTabPage;
            var time = Best(() => page.Refresh(""), rounds: 20);
            var listed = page.friendsMenu.Children.Count();
            // A list that lacked friends would be quicker to build and make the time look good.
            if (listed != friends.Length)
                throw new InvalidOperationException($"Of {friends.Length} friends {listed} are there.");
            return (needed, time);
        }

        // Afterwards the game has its line again, and has asked for all that it missed.
        void Change(Action change)
        {
            GameBench.WhileItIsAway(folder, change);
            host.Advance(60);
        }
    }

    /// <summary>
    /// Counts the requests of the whole process through .NET's own metric, which gives one
    /// measurement for each request when it ends. The callback is for double because the metric
    /// records seconds as double, and it is set before Start so that nothing is missed. The caller
    /// disposes the listener to stop counting.
    /// </summary>
    internal static MeterListener CountRequests(Action count)
    {
        var listener = new MeterListener
        {
            InstrumentPublished = (instrument, listener) =>
            {
                if (instrument.Name == "http.client.request.duration") listener.EnableMeasurementEvents(instrument);
            },
        };
        listener.SetMeasurementEventCallback<double>((_, _, _, _) => count());
        listener.Start();
        return listener;
    }

    static void Connect(HeadlessHost host)
    {
        Engine.Post(() => AuthenticationUtil.Instance.Connect(default, () => { }));
        const string popup = "SocialLoginPopup/Window/Box/";
        host.WaitUntil(() => Scene.Current.Find(popup + "Name") != null);
        const string password = "lighthouse keeper";
        foreach (var (field, typed) in new[] { ("Name", "Somebody"), ("Password", password), ("Again", password) })
        {
            host.Advance(1);
            host.Click(Scene.Current.Find(popup + field)!);
            host.Type(typed);
        }
        host.Click(Scene.Current.Find(popup + "Buttons/Connect")!);
        if (!host.WaitUntil(() => AuthenticationUtil.IsFacebookLoggedIn, 60))
            throw new InvalidOperationException("The player could not connect.");
    }

    /// <summary>Everybody who has an identity on the social network is a friend there.</summary>
    static void Befriend(string folder, long[] players) => Sql(folder, $"""
        INSERT OR IGNORE INTO social_identities (id, folded, name, picture, salt, hash)
            SELECT player, player, 'Friend', 'fox', x'', x'' FROM accounts WHERE player IN ({string.Join(',', players)});
        INSERT OR IGNORE INTO people (id, social) SELECT id, id FROM social_identities;
        UPDATE accounts SET person = player WHERE player IN (SELECT id FROM people);
        """);

    static void PlayWithEach(string folder, long[] friends)
    {
        var me = LambdaService.PlayerId;
        foreach (var friend in friends)
            Sql(folder, """
                INSERT OR IGNORE INTO records (owner, name, value, cas, base, second) VALUES ($1, $2, $3, 1, 0, $4)
                """, friend, $"game_{friend}", Packed(GameOf(friend, me)), me);
        var list = friends.Select(friend =>
            $$"""{"UniqueID":"{{friend}}","Creator":{{friend}},"OpponentID":{{me}}}""");
        // Replaces the whole list, so it names the games of this round and no others. It is an
        // UPDATE: the player's list must already exist, or nothing changes.
        Sql(folder, "UPDATE records SET value = $1, cas = cas + 1 WHERE owner = $2 AND name = 'gamelist'",
            Packed($"[{string.Join(',', list)}]"), me);
    }

    /// <summary>
    /// The creator is first among the players and CurrentPlayer is 2, so it is the second one's
    /// turn. MeasureGame waits for exactly such games.
    /// </summary>
    internal static string GameOf(long creator, long second) => $$"""
        {"Creator":{{creator}},"GameId":"game_{{creator}}","CurrentPlayer":2,"GameMode":"MODE_PLAYBACK",
         "CurrentWord":"CAT","LongestStreak":5,"Players":[{"PlayerId":{{creator}}},{"PlayerId":{{second}}}]}
        """;

    internal static void Sql(string folder, string statement, params object[] values)
    {
        // Without pooling the file is closed along with the connection, before the server opens it
        // again.
        using var connection = new SqliteConnection($"Data Source={Path.Combine(folder, "backend.db")};Pooling=False");
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText = statement;
        // Names go by position: the collection is empty at the first value, which becomes $1.
        foreach (var value in values) command.Parameters.AddWithValue($"${command.Parameters.Count + 1}", value);
        command.ExecuteNonQuery();
    }

    internal static string Packed(string json) => Convert.ToBase64String(Encoding.UTF8.GetBytes(json));
}
