/*
 * Checks the player documents behind blob/finderDoc: how they are written, cleared, refused, read
 * back and searched. Tests sign up new players, store documents through Save or Name, and compare
 * the ids that Find or Named brings back with the players they expect. The class fixture keeps one
 * server for the whole class, so players and names left by one test are still there for the next,
 * and a new test needs names that do not collide with them. A player's first save carries no
 * version, while a later one must send the version last read. Some tests also move the server's
 * clock or reach into its database to set up what no call can.
 */
namespace Backend.Tests;

public class SearchTests(RunningServer server) : IClassFixture<RunningServer>
{
    /// <summary>
    /// The document written is the one whose playerID stands in the JSON, not necessarily the
    /// caller's, which is how tests let one player write to another's. The answer's data is the
    /// document as it now stands, so it also shows what the server changed or ignored.
    /// </summary>
    static Task<Answer> Save(Player player, string json) => player.Call("PUT", "blob/finderDoc", json);

    /// <summary>
    /// Sends no version, so it only suits a player's first document; a second call for the same
    /// player would be answered with 409.
    /// </summary>
    static Task<Answer> Name(Player player, string name) =>
        Save(player, $$"""{"playerID":{{player.Id}},"playerName":"{{name}}"}""");

    /// <summary>
    /// Signs up a new player for the search, so the one who asks has no document that could be
    /// among the matches.
    /// </summary>
    async Task<long[]> Named(string name) =>
        await Find(await server.SignUp(), "find-player-by-name", $$"""{"playerName":"{{name}}"}""");

    /// <summary>
    /// The parameters go in as raw JSON and must be a whole object. Ids come back in the server's
    /// order, so a test that only cares who was found has to sort them. An answer without data and
    /// matches makes this throw, which is why a search that should fail is sent with Call instead.
    /// </summary>
    async Task<long[]> Find(Player player, string query, string parameters)
    {
        var found = await player.Call("POST", "blob/finderDoc",
            $$"""{"queryId":"{{query}}","params":{{parameters}}}""");
        return [.. found.Json["data"]!["matches"]!.AsArray().Select(match => match!["playerID"]!.GetValue<long>())];
    }

    /// <summary>
    /// The pest tries the same clearing write twice. While the offer is open it changes nothing and
    /// the version stays; once the guesser has taken the game, the id is emptied but the ready time
    /// of 9 remains. Only the guesser, who by then has begun a game with the drawer, can set that
    /// time to 0.
    /// </summary>
    [Fact]
    public async Task Only_a_match_takes_a_player_or_his_game_out_of_a_pool()
    {
        var (drawer, pest, guesser) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        var offer = await PlayedGame.Begin(drawer, second: 0, type: 2, seat: 2);
        var version = (int)(await Save(drawer, $$"""
            {"playerID":{{drawer.Id}},"quickMatchGameID":"{{offer.Id}}","quickMatchReadyTimestamp":9,"lastUpdatedTimestamp":8}
            """)).Json["data"]!["_version"]!;
        Assert.Equal((offer.Id, 9, version), await Clear(pest));

        await offer.Take(guesser);
        Assert.Equal(("", 9, version + 1), await Clear(pest));
        await PlayedGame.Begin(guesser, drawer.Id);
        // Clear sends this captured variable, and the pest's successful write has raised the
        // stored version by one. Without the step the guesser's write would come with an outdated
        // version.
        version++;
        Assert.Equal(("", 0, version + 1), await Clear(guesser));

        // Always writes to the drawer's document, whoever the caller is, and returns what is
        // stored afterwards: game id, ready time and version.
        async Task<(string, int, int)> Clear(Player player)
        {
            var json = (await Save(player, $$"""
                {"playerID":{{drawer.Id}},"quickMatchGameID":"","quickMatchReadyTimestamp":0,"version":{{version}}}
                """)).Json["data"]!;
            // He has not been here himself.
            Assert.Equal(8, (int)json["lastUpdatedTimestamp"]!);
            return ((string)json["quickMatchGameID"]!, (int)json["quickMatchReadyTimestamp"]!, (int)json["_version"]!);
        }
    }

    /// <summary>
    /// Runs once with the drawer deleting a game and once with the partner reporting him. Both must
    /// empty both fields, even autoStartGameID, whose "b" is not the game named in the deletion.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task What_was_reported_or_taken_back_is_offered_to_nobody_else(bool isReported)
    {
        var (drawer, partner) = (await server.SignUp(), await server.SignUp());
        await Save(drawer, $$"""{"playerID":{{drawer.Id}},"playerName":"Zorro","quickMatchGameID":"a","autoStartGameID":"b"}""");
        if (!isReported) await drawer.Act("on_game_delete", "game_a", drawer.Id, partner.Id);
        else await partner.Send("POST", "csreport/create",
            $$"""{"reporterCvid":{{partner.Id}},"reportedCvid":{{drawer.Id}}}""");
        // Reads the stored text itself, so the comparison depends on the two members standing side
        // by side, in this order and without spaces.
        var left = (string)RunningServer.Sql(server.DataFile, $"SELECT text FROM documents WHERE player = {drawer.Id}")!;
        Assert.Contains("\"quickMatchGameID\":\"\",\"autoStartGameID\":\"\"", left);
    }

    /// <summary>
    /// Follows one document through its versions: created without one, refused when saved again
    /// without one, accepted with the right one, and then written to by a stranger.
    /// </summary>
    [Fact]
    public async Task A_document_is_written_on_the_version_last_read()
    {
        var (player, matcher) = (await server.SignUp(), await server.SignUp());
        // What is passed as more must begin with a comma. It may repeat a member already there, as
        // the stranger's write does with XP and playerName.
        string Document(string more) =>
            $$"""{"playerID":{{player.Id}},"playerName":"Zed \"the\" Ünique","XP":5,"secret":1{{more}}}""";
        var first = (await Save(player, Document(""))).Json["data"]!;
        // The member "secret" is not kept, while the quotes and the Ü in the name survive the
        // round trip.
        Assert.Equal((player.Id, "Zed \"the\" Ünique", false),
            ((long)first["playerID"]!, (string)first["playerName"]!, first.AsObject().ContainsKey("secret")));
        var version = (int)first["_version"]!;

        // The document exists by now, so a save without a version counts as a conflict.
        var conflict = await Save(player, Document(""));
        Assert.Equal(409, conflict.Status);
        // The body of a conflict is Base64 around the JSON, so it has to be decoded before it can
        // be compared.
        Assert.Equal("""{"error_data":{"message":"Concurrent modification detected"}}""",
            System.Text.Encoding.UTF8.GetString(Convert.FromBase64String(conflict.Text)));
        version = (int)(await Save(player, Document($$""","quickMatchGameID":"game_1","quickMatchReadyTimestamp":9,"version":{{version}}"""))).Json["data"]!["_version"]!;

        // A stranger takes the game out of the pool, and can do nothing else.
        var claimed = (await Save(matcher, Document($$""","XP":0,"playerName":"Stolen","quickMatchGameID":"","quickMatchReadyTimestamp":9,"version":{{version}}"""))).Json["data"]!;
        // Of the stranger's four changes only the emptied game id is kept; XP is still 5 and the
        // name is the owner's.
        Assert.Equal(("", 9, 5, "Zed \"the\" Ünique"),
            ((string)claimed["quickMatchGameID"]!, (int)claimed["quickMatchReadyTimestamp"]!, (int)claimed["XP"]!,
                (string)claimed["playerName"]!));

        Assert.Equal([player.Id],
            await Find(matcher, "find-player-by-name",
                """{"page_offset":0,"page_size":1,"playerName":"zed \"the\" ünique"}"""));
        Assert.Equal(404, (await matcher.Call("GET", $"blob/finderDoc/ownerId/{matcher.Id}/version/0")).Status);
        // The name is taken, so its second bearer gets another.
        Assert.Equal($"player_{matcher.Id}", (string)(await Save(matcher, $$"""{"playerID":{{matcher.Id}},"playerName":"zed \"the\" ünique"}""")).Json["data"]!["playerName"]!);
    }

    /// <summary>
    /// Three players get figures that rise with their index, so each query's limits cut the group
    /// at a known place. Player 0 is also the one who searches, and is expected among his own
    /// results.
    /// </summary>
    [Fact]
    public async Task Searches_select_and_sort_by_the_fields_they_name()
    {
        // Far ahead of the seeded players' times and figures.
        await server.Pass(2 * 86400);
        // Read after the clock was moved, because the timestamps and windows below are all
        // reckoned from it.
        var now = await server.Now();
        var players = new[] { await server.SignUp(), await server.SignUp(), await server.SignUp() };
        var ids = players.Select(player => player.Id).ToArray();
        // For i = 0, 1, 2 the ready times are now - 9, now - 8 and now - 7, the active turns 0, 10
        // and 20, and the success rates 0.5, 100.5 and 200.5. Only player 1 has a game in the
        // pool.
        for (var i = 0; i < 3; i++)
            await Save(players[i], $$"""{"playerID":{{ids[i]}},"playerName":"Searcher{{i}}","quickMatchReadyTimestamp":{{now - 9 + i}},"lastGameAccessedTimestamp":{{now}},"numOfActiveTurns":{{i * 10}},"quickMatchGameTimestamp":{{now}},"quickMatchGameID":"{{(i == 1 ? "game_x" : "")}}","guessSuccessRate":{{i * 100}}.5}""");
        // A piece of an object without its braces, so that each case can add members of its own.
        // Its limits take in all three ready times.
        var window = $"\"timestampType\":\"quickMatchReadyTimestamp\",\"minTimestamp\":{now - 9},\"maxTimestamp\":{now}";
        // Nobody is led to somebody who has gone before his first game.
        Assert.Empty(await Find(players[0], "find-players-by-timestamp-type", $"{{{window}}}"));
        // The search above was empty although the window fits everybody. With a game begun, the
        // same documents can be found.
        foreach (var player in players) await PlayedGame.Begin(player, 7, type: 1);
        var rule = $"\"page_offset\":0,\"page_size\":80,\"lastUpdatedTime\":\"lastUpdatedTimestamp\",\"timestampType\":\"lastGameAccessedTimestamp\",\"minTimestamp\":{now},\"order\":\"asc\",\"activeTurns\":\"numOfActiveTurns\",\"maxActiveTurns\":100";
        // Found holds indexes into ids. Limits are inclusive: a maxValue of 10 keeps player 1 with
        // exactly 10 turns and drops player 2 with 20. A minGSR of 100 keeps 100.5 and 200.5, and
        // "archer2" lies inside "Searcher2".
        var cases = new (string Query, string Parameters, int[] Found)[]
        {
            ("find-players-by-timestamp-type", $$"""{"page_offset":0,"page_size":3,{{window}},"sortField":"quickMatchReadyTimestamp","order":"desc","excludedIds":[{"value":{{ids[2]}},"comma":false}]}""", [1, 0]),
            ("find-players-by-timestamp-type-with-ut", $$"""{"page_offset":0,"page_size":3,{{window}},"upperThresholdField":"numOfActiveTurns","maxValue":10,"sortField":"quickMatchReadyTimestamp","order":"asc"}""", [0, 1]),
            ("find-game-from-pool", $$"""{"page_offset":0,"page_size":3,"timestampType":"quickMatchGameTimestamp","minTimestamp":{{now}},"maxTimestamp":{{now}},"gameIdType":"quickMatchGameID","sortField":"quickMatchGameTimestamp","order":"desc"}""", [1]),
            ("find-players-by-gsr", $$"""{{{rule}},"gsr":"guessSuccessRate","minGSR":100}""", [1, 2]),
            ("find-player-by-name-substring", """{"page_offset":0,"page_size":20,"playerName":"archer2"}""", [2]),
            ("find-players-by-ids", $$"""{"page_offset":0,"page_size":2,"playerIDs":[{"value":{{ids[0]}},"comma":true},{"value":{{ids[2]}},"comma":false}]}""", [0, 2]),
        };
        // Both sides are sorted, so this only proves who is found, not in which order.
        foreach (var (query, parameters, found) in cases)
            Assert.Equal(found.Select(i => ids[i]).Order(), (await Find(players[0], query, parameters)).Order());
        // The order is checked here: descending by ready time, player 1 at now - 8 comes before
        // player 0 at now - 9.
        Assert.Equal([ids[1], ids[0]], await Find(players[0], cases[0].Query, cases[0].Parameters));

        // Player 0 gets an address that is not verified and player 1 one that is. Only the
        // verified one may lead to its player, whatever the case of its letters.
        foreach (var (i, isProved) in new[] { (0, 0), (1, 1) })
            RunningServer.Sql(server.DataFile, $"""
                INSERT INTO people (id, email, verified) VALUES ({i + 1}, 'p{i}@example.org', {isProved});
                UPDATE accounts SET person = {i + 1} WHERE player = {ids[i]}
                """);
        Assert.Empty(await Find(players[2], "find-player-by-emailID", """{"emailID":"p0@example.org"}"""));
        Assert.Equal([ids[1]], await Find(players[2], "find-player-by-emailID", """{"emailID":"P1@example.org"}"""));
        // Nobody has this one, but somebody is called by it.
        await Save(players[0], $$"""{"playerID":{{ids[0]}},"playerName":"p3@example.org","version":1}""");
        Assert.Equal([ids[0]], await Find(players[2], "find-player-by-emailID", """{"emailID":"P3@example.org"}"""));

        // The text given as timestampType is no field of the document, so the query must be
        // refused with 400.
        var bad =
            """{"queryId":"find-players-by-timestamp-type","params":{"timestampType":"1; DROP TABLE documents"}}""";
        Assert.Equal(400, (await players[0].Call("POST", "blob/finderDoc", bad)).Status);
    }

    /// <summary>
    /// Players 0 to 3 have a rate of 50 and the rest 0, but only players 3 to 9 hold a line open.
    /// Player 3 is thus the only one with both, and must come first in every search. Players 0 to 2
    /// share his rate and must still not appear.
    /// </summary>
    [Fact]
    public async Task Who_is_there_comes_first_and_then_luck_decides()
    {
        var now = await server.Now();
        var players = new List<Player>();
        for (var i = 0; i < 12; i++)
        {
            players.Add(await server.SignUp());
            await Save(players[i], $$"""
                {"playerID":{{players[i].Id}},"lastUpdatedTimestamp":{{now}},"randomMatchAcceptanceRate":{{(i < 4 ? 50 : 0)}} }
                """);
        }
        // The end of the range is exclusive: seven players, with indexes 3 to 9.
        var present = players[3..10];
        // The open lines are what makes these players present, so they must stay open until the
        // last search is done.
        var lines = await Task.WhenAll(present.Select(player => SignalTests.Line.Open(server, player)));
        var found = new HashSet<long>();
        // Second place is open to six players with equal rates. If each draw is even and
        // independent, the chance that 40 of them show no more than three different players is
        // about 20 in 2 to the power of 40, so the count below does not fail by bad luck.
        for (var search = 0; search < 40; search++)
        {
            var first = await Find(players[0], "find-players-by-timestamp-type", $$"""
                {"page_size":2,"timestampType":"lastUpdatedTimestamp","minTimestamp":{{now}},
                 "sortField":"randomMatchAcceptanceRate","order":"desc"}
                """);
            Assert.Equal(present[0].Id, first[0]);
            found.Add(first[1]);
        }
        Assert.Empty(found.Except(present.Select(player => player.Id)));
        Assert.True(found.Count > 3);
        foreach (var line in lines) line.Dispose();
    }

    /// <summary>
    /// Covers a time ahead of the clock in two ways: a client that sends one, and a server clock
    /// that is set back after the save.
    /// </summary>
    [Fact]
    public async Task Nobody_has_been_here_in_the_future()
    {
        var player = await server.SignUp();
        var now = await server.Now();
        var ahead = $$"""{"playerID":{{player.Id}},"lastUpdatedTimestamp":{{now + 86400}} }""";
        // A time one day ahead is stored as the server's own; the 60 seconds leave room for the
        // call itself.
        Assert.InRange((long)(await Save(player, ahead)).Json["data"]!["lastUpdatedTimestamp"]!, now, now + 60);

        // The stored time now lies about two hours ahead of the clock. The window below begins at
        // now - 9000, before the new present of now - 7200, and has no upper limit, so the player
        // can only be missing because his time is in the future.
        await server.SetBack(7200);
        var window = $$"""{"timestampType":"lastUpdatedTimestamp","minTimestamp":{{now - 9000}} }""";
        Assert.DoesNotContain(player.Id, await Find(player, "find-players-by-timestamp-type", window));
        var seen = await player.Call("GET", $"blob/finderDoc/ownerId/{player.Id}/version/0");
        // On reading, a time in the future is shown as 0.
        Assert.Equal(0, (long)seen.Json["data"]!["lastUpdatedTimestamp"]!);
    }

    /// <summary>
    /// Each document is a first save, so no version conflict can hide the reason, and each must be
    /// answered with 400.
    /// </summary>
    [Fact]
    public async Task A_document_that_others_could_not_read_is_refused()
    {
        var player = await server.SignUp();
        static string Nested(int levels) => new string('[', levels) + new string(']', levels);
        // With 61 arrays inside it the document is 62 levels deep, within the default limit of 64
        // in System.Text.Json. Inside a search answer, below the root, data and matches, it would
        // be 65. The other members have the wrong kind of value or are far too long.
        string[] members =
        [
            $"\"frameIconTypes\":{Nested(61)}", $"\"frameIconTypes\":{{\"a\":{Nested(5)}}}",
            "\"level\":\"high\"", "\"XP\":null",
            "\"playerName\":{}", $"\"playerName\":\"{new string('x', 20_000)}\"",
        ];
        foreach (var member in members)
            Assert.Equal(400, (await Save(player, $$"""{"playerID":{{player.Id}},{{member}} }""")).Status);
        var message = $$"""{"id":"deep","meta":{{Nested(62)}}}""";
        Assert.Equal(400, (await player.Send("POST", "conversation/message", message)).Status);
    }

    [Theory]
    [InlineData("")]
    [InlineData("\u200b")]
    [InlineData("Player_20000000001")]
    [InlineData("ZOE")]
    [InlineData("Zo\u0435 \u200b")]
    [InlineData("\u3164Zo\ufffce\ufe0f")]
    [InlineData("lily")]
    [InlineData("OIivia")]
    [InlineData("Jose\u0301", "José")]
    [InlineData("N\u0131\u0307na", "Nina")]
    [InlineData("José\u0301", "José")]
    [InlineData("İda", "ida")]
    [InlineData("lda", "ida")]
    [InlineData("EMlLY", "Emily")]
    [InlineData("\u039dina", "Nina")]
    public async Task Nobody_gets_a_name_that_is_empty_or_looks_like_another_s(string name, string other = "Zoe")
    {
        var (owner, player) = (await server.SignUp(), await server.SignUp());
        // The answer is not checked. From the second case on, an earlier owner already holds
        // "Zoe", and the player's name must be turned down all the same.
        await Save(owner, $$"""{"playerID":{{owner.Id}},"playerName":"{{other}}"}""");
        var saved = await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"{{name}}"}""");
        // The save succeeds, but the name is replaced by one made from the player's id.
        Assert.Equal($"player_{player.Id}", (string)saved.Json["data"]!["playerName"]!);
    }

    /// <summary>
    /// An unaccented search works while one name fits, gives nothing once two do, and works again
    /// when a name matches it exactly. The accented spelling finds its bearer throughout.
    /// </summary>
    [Fact]
    public async Task A_name_is_found_without_its_accents_unless_that_could_be_somebody_else()
    {
        var (first, second, third) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        await Name(first, "Maëlys");
        Assert.Equal([first.Id], await Named("maelys"));
        await Name(second, "Maélys");
        Assert.Empty(await Named("maelys"));
        Assert.Equal([first.Id], await Named("maëlys"));
        await Name(third, "Maelys");
        Assert.Equal([third.Id], await Named("maelys"));
        // A substring search may return several players, so all three appear. The expected list is
        // not sorted, which relies on ids rising with each sign-up.
        Assert.Equal([first.Id, second.Id, third.Id],
            (await Find(first, "find-player-by-name-substring", """{"playerName":"elys"}""")).Order());
    }

    /// <summary>
    /// The cases share one server and each expects exactly one match in both searches, so no typed
    /// form may also fit the name of another case. Some pairs shorten the name, such as "ottilie
    /// j." for a surname's initial or "benedikt" without the digits.
    /// </summary>
    [Theory]
    [InlineData("Γιώργος", "ΓΙΩΡΓΟΣ")]
    [InlineData("Артём", "артем")]
    [InlineData("Łukasz Weiß", "lukasz weiss")]
    [InlineData("Søren", "Soren")]
    [InlineData("Nərgiz", "nergiz")]
    [InlineData("Nguyễn Thị", "nguyen thi")]
    [InlineData("Jörg Bauer", "Joerg Bauer")]
    [InlineData("Juergen", "Jürgen")]
    [InlineData("Nicolás ⚽🏆", "nicolas")]
    [InlineData("サクラ", "さくら")]
    [InlineData("Ottilie João", "ottilie j.")]
    [InlineData("Wilhelmine Otto", "wilhelmine o")]
    [InlineData("\u0623\u062D\u0645\u062F \u0639\u0644\u06CC", "\u0627\u062D\u0645\u062F \u0639\u0644\u064A")]
    [InlineData("Quentin O'Hara", "quentin o’hara")]
    [InlineData("Ulla-Britt", "ulla britt.")]
    [InlineData("Viktor_Lund", "„Viktor Lund“")]
    [InlineData("Greta Sofie Holm", "greta-sofie")]
    [InlineData("Benedikt2010", "benedikt")]
    [InlineData("Fridolin Ek", "fridolin e…")]
    [InlineData("alexandrinerin", "alexandriner...")]
    [InlineData("タロウ・ヤマダ", "たろう やまだ")]
    public async Task A_name_is_found_as_people_write_it_in_haste(string name, string typed)
    {
        var player = await server.SignUp();
        await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"{{name}}"}""");
        foreach (var query in new[] { "find-player-by-name", "find-player-by-name-substring" })
            Assert.Equal([player.Id], await Find(player, query, $$"""{"playerName":"{{typed}}"}"""));
    }

    /// <summary>
    /// The name is the first 24 of the 30 characters typed, so looking for the typed text inside
    /// names cannot find it. All three queries must also accept a name that the typed text begins
    /// with.
    /// </summary>
    [Fact]
    public async Task A_name_is_found_by_all_that_was_typed_where_it_was_cut()
    {
        var player = await server.SignUp();
        await Name(player, "valentina.castillo@examp");
        foreach (var (query, parameter) in new[]
            {
                ("find-player-by-name", "playerName"), ("find-player-by-name-substring", "playerName"),
                ("find-player-by-emailID", "emailID"),
            })
            Assert.Equal([player.Id],
                await Find(player, query, $$"""{"{{parameter}}":"valentina.castillo@example.org"}"""));
    }

    /// <summary>
    /// The number alone decides, whatever word stands before it and in whatever language, and also
    /// for the player whose document shows a real name.
    /// </summary>
    [Fact]
    public async Task Everybody_is_found_by_his_number_as_he_reads_it_out()
    {
        var (nameless, named) = (await server.SignUp(), await server.SignUp());
        await Name(nameless, $"player_{nameless.Id}");
        await Name(named, "Wilhelmine");
        foreach (var id in new[] { nameless.Id, named.Id })
            foreach (var typed in new[] { $"Player {id}", $"Spieler {id}.", $"プレイヤー{id}", $"{id}" })
                foreach (var query in new[] { "find-player-by-name", "find-player-by-name-substring" })
                    Assert.Equal([id], await Find(named, query, $$"""{"playerName":"{{typed}}"}"""));
    }

    [Fact]
    public async Task A_first_name_is_enough_while_only_one_player_has_it()
    {
        var (lee, longer, berg) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        await Name(lee, "Théodora Lee");
        await Name(longer, "Theodoras12");
        // "Theodoras12" begins with the same letters, but the typed word is not a whole word of
        // that name, so only Lee fits.
        Assert.Equal([lee.Id], await Named("theodora"));
        // These may be somebody else's names.
        Assert.Empty(await Named("theodoras1"));
        Assert.Empty(await Named("theo"));
        Assert.Empty(await Named("player"));
        await Name(berg, "Theodora Berg");
        Assert.Empty(await Named("theodora"));
    }

    /// <summary>
    /// "Lan" and "Ian" would look alike only if the L were small. As written they differ, so both
    /// are granted, unlike "lda" beside "ida". The first name has to be saved before the second can
    /// be tested against it.
    /// </summary>
    [Theory]
    [InlineData("Lan", "Ian")]
    [InlineData("Mia Iara", "Mia Lara")]
    public async Task A_name_is_free_that_only_has_letters_like_another_s(string first, string second)
    {
        foreach (var name in new[] { first, second })
        {
            var player = await server.SignUp();
            var saved = await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"{{name}}"}""");
            Assert.Equal(name, (string)saved.Json["data"]!["playerName"]!);
        }
    }

    /// <summary>
    /// In the verbatim strings the backslashes reach the server as JSON escapes. A line break or a
    /// direction mark becomes a space, and a bad word becomes as many stars as it has letters.
    /// </summary>
    [Theory]
    [InlineData("You shit", "You ****")]
    [InlineData(@"On\ntwo\u2028lines", "On two lines")]
    [InlineData(@"Read\u202Ebackwards", "Read backwards")]
    public async Task No_bad_name_stands_on_the_screens_of_others(string chosen, string shown)
    {
        var player = await server.SignUp();
        var saved = await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"{{chosen}}"}""");
        Assert.Equal(shown, (string)saved.Json["data"]!["playerName"]!);
    }

    /// <summary>
    /// The name is changed in the database during a restart, so the server finds a bad word in a
    /// name that is already held. Saving the same name again must leave it alone, although a new
    /// name with that word would be masked.
    /// </summary>
    [Fact]
    public async Task A_longer_list_of_bad_words_takes_nobody_s_name()
    {
        var player = await server.SignUp();
        await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"Lou Later"}""");
        await server.Restart(() => RunningServer.Sql(server.DataFile,
            $"UPDATE documents SET text = replace(text, 'Later', 'Shit') WHERE player = {player.Id}"));
        var saved = await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"Lou Shit","XP":1,"version":1}""");
        Assert.Equal("Lou Shit", (string)saved.Json["data"]!["playerName"]!);
    }

    /// <summary>
    /// The trigger adds a row whose parent does not exist. As the foreign key is deferred, SQLite
    /// only objects at commit, after the document's row was written. This needs foreign keys to be
    /// enforced on the server's connection.
    /// </summary>
    [Fact]
    public async Task A_save_that_is_taken_back_does_not_show()
    {
        var player = await server.SignUp();
        // The row is written, and then the whole transaction fails, as on a full disk.
        RunningServer.Sql(server.DataFile, $"""
            CREATE TABLE parents (id INTEGER PRIMARY KEY);
            CREATE TABLE orphans (parent REFERENCES parents DEFERRABLE INITIALLY DEFERRED);
            CREATE TRIGGER spoil AFTER INSERT ON documents WHEN new.player = {player.Id} BEGIN INSERT INTO orphans VALUES (1); END
            """);
        var document = $$"""{"playerID":{{player.Id}},"XP":5}""";
        Assert.Equal(500, (await Save(player, document)).Status);
        // The failed document must not be served from anywhere else either, such as from memory.
        Assert.Equal(404, (await player.Call("GET", $"blob/finderDoc/ownerId/{player.Id}/version/0")).Status);
        RunningServer.Sql(server.DataFile, "DROP TRIGGER spoil");
        // Accepted without a version, which shows that the failed save left none behind.
        Assert.Equal(200, (await Save(player, document)).Status);
    }

    [Fact]
    public async Task Half_a_character_spoils_nobody_s_search()
    {
        var player = await server.SignUp();
        await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"Cut\ud83c \ud83c\udfa8\\ud83c","quickMatchGameID":"\udfa8"}""");
        var found = (await player.Call("GET", $"blob/finderDoc/ownerId/{player.Id}/version/0")).Json["data"]!;
        Assert.Equal("Cut\ufffd 🎨\\ud83c", (string)found["playerName"]!);
        Assert.Equal([player.Id],
            await Find(player, "find-player-by-name-substring", """{"playerName":"cut\ufffd"}"""));
        // Nor does what is no character at all.
        await Save(player, $$"""{"playerID":{{player.Id}},"playerName":"None\ufffe","version":1}""");
        Assert.Equal([player.Id],
            await Find(player, "find-player-by-name-substring", """{"playerName":"none\ufffe"}"""));
    }

    /// <summary>
    /// The page of 80 has room for the 48 seeded players, and all of them must be in it. The new
    /// player has neither a document nor a game and must not be. The window reaches back 604800
    /// seconds, or seven days, from this machine's clock.
    /// </summary>
    [Fact]
    public async Task Recommendations_are_made_of_those_who_have_played_lately()
    {
        var crowd = await SeedPlayers.Add(server.Server.Address, 48);
        var player = await server.SignUp();
        var found = await player.Call("POST", "blob/finderDoc",
            $$"""{"queryId":"find-players-by-currentturns","params":{"page_size":80,"lastUpdatedTime":"lastUpdatedTimestamp","timestampType":"lastGameAccessedTimestamp","minTimestamp":{{DateTimeOffset.UtcNow.ToUnixTimeSeconds() - 604800}},"order":"asc","activeTurns":"numOfActiveTurns","maxActiveTurns":100} }""");
        var matches = found.Json["data"]!["matches"]!.AsArray().Select(match => (long)match!["playerID"]!);
        Assert.Empty(crowd.Except(matches));
        Assert.DoesNotContain(player.Id, matches);
    }
}
