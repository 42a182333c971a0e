/*
 * Checks the identities that players make from a name and a password, and what becomes of names,
 * sessions and games when players connect, disconnect or leave. Most tests get a token from
 * Identity or SignIn, tie it to a player with Attach, may free it again with Detach, and then look
 * at the result through other requests, such as the finderDoc blob, the friends list or a stored
 * game. An identity holds its name against others only once it is attached, so that step has to
 * come before a login is expected to work. All tests share one server, where names stay taken, so
 * they bring different ones.
 */
using System.Text.Json.Nodes;

namespace Backend.Tests;

public sealed class SocialTests(RunningServer server) : IClassFixture<RunningServer>
{
    const string App = "cvis/v2/app/5002714/";

    /// <summary>
    /// Refusals are not thrown: they come back as JSON with an "error", so callers look for that or
    /// for "token". The asker's token tells the server which player is asking, and null means
    /// nobody known. The values go into the JSON unescaped and must not contain quotes or
    /// backslashes.
    /// </summary>
    async Task<JsonNode> Identity(string name, string password = "secret word", string picture = "fox",
        string call = "identities", Player? asker = null) =>
        (await server.Send("POST", "social/" + call,
            $$"""{"name":"{{name}}","password":"{{password}}","picture":"{{picture}}"}""", asker?.Token)).Json;

    /// <summary>Whoever is asked whether the games are his says yes.</summary>
    async Task<JsonNode> SignIn(string name, string password = "secret word") =>
        await Identity(name, password, call: "login") is var answer && answer["name"] is { } known
            ? await Identity($"{known}", password, call: "login")
            : answer;

    /// <summary>
    /// The status is left to the caller. An identity that was refused has no token, and then the
    /// secret sent is empty, so a test that depends on the attachment has to check the answer.
    /// </summary>
    static Task<Answer> Attach(Player player, JsonNode? token) => player.Send("PUT", App + "account/attach",
        $$"""{"login":{"type":"FB","secret":"{{token}}"},"install_credentials":{{player.Install.ToJsonString()}}}""");

    static Task<Answer> Detach(Player player) => player.Send("PUT", App + "account/detach",
        $$"""{"login":{"type":"FB"},"install_credentials":{{player.Install.ToJsonString()}}}""");

    /// <summary>
    /// The path carries the identity's userId while the session is the player's, so tests can ask
    /// with an identity that is not, or no longer, his own.
    /// </summary>
    static async Task<JsonNode> Friends(Player player, JsonNode identity) =>
        (await player.Call("GET", $"friends/app/5002714/snId/1/userId/{identity["userId"]}/friends/")).Json;

    /// <summary>
    /// Returns the name that the server has settled on, which can differ from the one asked for: a
    /// taken name gives "player_" and the id, or leaves the old name. A first write has version 0,
    /// and later ones need a higher number.
    /// </summary>
    static async Task<string> Call(Player player, string name, int version = 0) =>
        NameIn(await player.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{player.Id}},"version":{{version}},"playerName":"{{name}}"}"""));

    /// <summary>
    /// Reads the name from a successful answer only. A test that expects a refusal looks at the
    /// status of Player.Call instead.
    /// </summary>
    static string NameIn(Answer answer) => (string)answer.Json["data"]!["playerName"]!;

    [Fact]
    public async Task The_code_of_an_outside_network_is_not_exchanged()
    {
        var answer = await server.Send("GET", "issuetoken");
        Assert.Equal((403, "cvis.auth.invalidExtToken"), (answer.Status, $"{answer.Json["error_data"]!["category"]}"));
    }

    /// <summary>
    /// Blanks around a name do not count, so " x" is too short. "ÄNNE" collides with "Änne", so
    /// case is ignored beyond plain ASCII as well. An unknown name gets the same wrongPassword as a
    /// known one with a wrong password, so the answer does not give away which names exist.
    /// </summary>
    [Theory]
    [InlineData(" ", "secret word", "fox", "identities", "noName")]
    [InlineData(" ", "secret word", "", "login", "noName")]
    [InlineData(" x", "secret word", "fox", "identities", "shortName")]
    [InlineData("Otto", "secret word", "../fox", "identities", "badName")]
    [InlineData("Shit", "secret word", "fox", "identities", "badName")]
    [InlineData("Otto", "short", "fox", "identities", "shortPassword")]
    [InlineData("ÄNNE", "another one", "fox", "identities", "nameTaken")]
    [InlineData("Änne", "another one", "", "login", "wrongPassword")]
    [InlineData("Nobody", "secret word", "", "login", "wrongPassword")]
    public async Task No_token_is_given_for(string name, string password, string picture, string call, string error)
    {
        // This runs for every case against the same server, so from the second one on the name has
        // its account already. That is why the answer is not checked.
        await Attach(await server.SignUp(), (await Identity("Änne"))["token"]);
        Assert.Equal($$"""{"error":"{{error}}"}""", (await Identity(name, password, picture, call)).ToJsonString());
    }

    /// <summary>
    /// The password is compared with the name loosely: "ZOE 2013!" is refused for "Zoé-Lou 2015"
    /// despite accent, case, year and punctuation, and "joerg_12" for "Jörg K" with ö written as
    /// oe. Runs of digits, blanks, repetitions and keyboard rows are refused for any name.
    /// </summary>
    [Theory]
    [InlineData("Zoé-Lou 2015", "ZOE 2013!")]
    [InlineData("Jörg K", "joerg_12")]
    [InlineData("Karl", "0987654321")]
    [InlineData("Karl", "      ")]
    [InlineData("Karl", "123123")]
    [InlineData("Karl", "Qwertz1")]
    [InlineData("Karlbaleine7", "baleine7")]
    public async Task Nobody_gets_a_password_that_everybody_tries_first(string name, string password) =>
        Assert.Equal("""{"error":"shortPassword","isEasy":true}""", (await Identity(name, password)).ToJsonString());

    /// <summary>
    /// Chosen and typed passwords differ by what one cannot see behind dots: caps lock, a swapped y
    /// and z, or a blank at the end. Turkish İ and German ẞ are here because plain lowercasing need
    /// not bring them together with i and ß. The name 葵 shows that a single character can be
    /// enough, unlike the "x" above.
    /// </summary>
    [Theory]
    [InlineData("Theo", "DRAGON 12", "dragon 12")]
    [InlineData("Lina", "Dragon 12", "dRAGON 12")]
    [InlineData("Emre", "İZMİR 35", "izmir 35")]
    [InlineData("Fritz", "GROẞ 12", "groß 12")]
    [InlineData("Franz", "GROß 12", "groß 12")]
    [InlineData("Marta", "sommeryeit", "sommerzeit")]
    [InlineData("葵", "dragon 12 ", "dragon 12")]
    [InlineData("Rose", "dragon 12", "dragon 12 ")]
    public async Task What_the_dots_of_a_password_hide_shuts_nobody_out(string name, string chosen, string typed)
    {
        // Without an account the login would answer wrongPassword whatever was typed, so the
        // identity is attached first.
        await Attach(await server.SignUp(), (await Identity(name, chosen))["token"]);
        Assert.NotNull((await Identity(name, typed, call: "login"))["token"]);
    }

    [Fact]
    public async Task A_name_is_taken_only_while_an_account_has_it()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        var givenUp = await Identity("Berta");
        // It would lead to an empty game.
        Assert.Equal("wrongPassword", (string?)(await Identity("Berta", call: "login"))["error"]);
        // The first Berta was never attached, so the name is still free and somebody with another
        // password gets it. From then on the older token is refused, even though it was validly
        // given.
        var berta = await Identity("berta", "another one");
        Assert.Equal(403, (await Attach(ann, givenUp["token"])).Status);
        Assert.Equal(200, (await Attach(ann, berta["token"])).Status);
        Assert.Equal("nameTaken", (string?)(await Identity("Berta"))["error"]);
        // She has not heard that it is hers already.
        Assert.Equal($"{berta["userId"]}", $"{(await Identity("Berta", "another one", asker: ann))["userId"]}");
        // Ben has games of his own to lose, and whoever plays nowhere may be another Berta.
        foreach (var asker in new[] { ben, null })
            Assert.Equal("hasAccount", (string?)(await Identity("Berta", "another one", asker: asker))["error"]);

        // Asked for again, because the first answer was lost.
        for (var times = 0; times < 2; times++)
        {
            // The second round finds nothing left to detach and must answer just like the first,
            // so that a client can repeat the request.
            var left = await Detach(ann);
            Assert.Equal((200, null), (left.Status, left.Json["data"]!["user_account"]));
        }
        // The token itself is unchanged, but it leads to no account once Ann is detached. The name
        // is free again as well, so Ben gets it with a password of his own.
        Assert.Equal(404, (await server.Send("POST", App + "account/recover",
            $$"""{"login":{"type":"FB","secret":"{{berta["token"]}}"} }""")).Status);
        Assert.Equal(200, (await Attach(ben, (await Identity("Berta"))["token"])).Status);
    }

    [Fact]
    public async Task A_player_is_shown_as_his_identity_and_found_by_it()
    {
        var (mia, pest) = (await server.SignUp(), await server.SignUp());
        // This name differs from the identity's on purpose: after the attachment she is still
        // found by it, while displayName shows the identity.
        var own = $$"""{"playerID":{{mia.Id}},"playerName":"draws_a_lot"}""";
        await mia.Call("PUT", "blob/finderDoc", own);
        await Attach(mia, (await Identity("Mia Fox"))["token"]);
        Assert.Equal(("Mia Fox", "%2Ffiles%2FSocial%2Ffox.png"), await Shown(mia));
        Assert.All(["mia fox", "MiaFox", "draws_a_lot"], name => Assert.Equal([mia.Id], Find(name, "by-name")));
        // The blank does not count in a search: "afo" is found in "Mia Fox" only when it is read
        // as "miafox".
        Assert.Equal([mia.Id], Find("afo", "by-name-substring"));
        // Her profile shows no blank, and the name that she had before. The second is cut short there.
        var frog = await Identity("Mia Frog");
        foreach (var name in new[] { "mia fox", "MiaFox", "draws_a_lot", "Mia Fox.", "Mia F.", "mia f" })
            Assert.NotNull((await SignIn(name))["token"]);
        // Until now Mia Frog was an identity without an account and did not matter. Once attached,
        // it fits "Mia F." as well as Mia Fox does, and the login no longer picks either.
        var other = await server.SignUp();
        await Attach(other, frog["token"]);
        await other.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{other.Id}},"playerName":"MiaFrog"}""");
        Assert.Equal("wrongPassword", (string?)(await Identity("Mia F.", call: "login"))["error"]);

        // Pest writes Mia's display name and picture into his own document. Both are shown empty,
        // since these fields come from the attached identity and not from what a player sends.
        await pest.Call("PUT", "blob/finderDoc", $$"""
            {"playerID":{{pest.Id}},"playerName":"Pest","displayName":"Mia Fox","playerPictureUrl":"%2Ffiles%2FSocial%2Ffox.png"}
            """);
        Assert.Equal(("", ""), await Shown(pest));
        await pest.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{pest.Id}},"version":1,"playerName":"mia fox"}""");
        // Pest has just asked for "mia fox" as his player name, and still the search finds Mia
        // alone.
        Assert.Equal([mia.Id], Find("Mia Fox", "by-name"));
        // The first name has a Cyrillic о that looks like the Latin one, and "Pest" is the player
        // name of a guest. Assert.All takes a synchronous check here, hence the blocking wait.
        Assert.All(["Mia F\u043ex", "Pest", "Otto", "PICTARO Support", "PictaroTeam", "Team Pictaro"], name =>
            Assert.Equal("nameTaken", (string?)Identity(name, "another one").GetAwaiter().GetResult()["error"]));
        Assert.NotNull((await Identity("Pest", asker: pest))["token"]);

        await Detach(mia);
        Assert.Equal(("", ""), await Shown(mia));
        // At another computer nobody else has her name, but nothing leads to her games.
        Assert.Equal("wrongPassword", (string?)(await Identity("Mia Fox", call: "login"))["error"]);
        // As the asker, Mia gets her name back although she is detached, and the new spelling and
        // picture replace the old ones.
        await Attach(mia, (await Identity("Mia FOX", picture: "owl", asker: mia))["token"]);
        Assert.Equal(("Mia FOX", "%2Ffiles%2FSocial%2Fowl.png"), await Shown(mia));
        await Detach(mia);
        // Meanwhile her identity's name is anybody's.
        await pest.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{pest.Id}},"version":2,"playerName":"Mia Fox"}""");
        // The password is right but Pest has the name now, so Mia hears nameTaken. Pest, who never
        // had that identity, only hears wrongPassword.
        Assert.Equal("nameTaken", (string?)(await Identity("Mia Fox", call: "login", asker: mia))["error"]);
        Assert.Equal("wrongPassword", (string?)(await Identity("Mia Fox", call: "login", asker: pest))["error"]);

        // Pest does the asking, so this is what other players get to see, not what the owner sees
        // of herself.
        async Task<(string, string)> Shown(Player player)
        {
            var json = (await pest.Call("GET", $"blob/finderDoc/ownerId/{player.Id}/version/0")).Json["data"]!;
            return ((string)json["displayName"]!, (string)json["playerPictureUrl"]!);
        }

        // Returns all matches, so comparing with a single id also proves that nobody else was
        // found.
        long[] Find(string name, string query)
        {
            var asked = $$"""{"queryId":"find-player-{{query}}","params":{"playerName":"{{name}}"} }""";
            var found = pest.Call("POST", "blob/finderDoc", asked).GetAwaiter().GetResult().Json["data"]!["matches"]!;
            return [.. found.AsArray().Select(match => (long)match!["playerID"]!)];
        }
    }

    /// <summary>At another computer, or where a child has played as a guest, "I'm new" is chosen already.</summary>
    [Theory]
    [InlineData("Ella Vogt", "ella")]
    [InlineData("Chloé", "Chloe")]
    [InlineData("Finn 🦊", "Finn")]
    [InlineData("Hanna Berg", "Hanna B.")]
    [InlineData("João da Silva", "Joao S.")]
    [InlineData("Gerda & Karl", "Gerda und Karl")]
    [InlineData("Inge & Piet", "inge und piet")]
    public async Task Whoever_comes_back_finds_her_games_however_she_writes_her_name(string name, string typed)
    {
        // The spellings differ by case, accents, emoji, a shortened last name or the word for "&".
        // "Joao S.", for example, must lead to "João da Silva": the accent is dropped, "da" is
        // passed over and "S." stands for "Silva".
        var (owner, guest) = (await server.SignUp(), await server.SignUp());
        // This first write gives no name and uses up version 0, which is why the guest's later
        // write has version 1.
        foreach (var player in new[] { owner, guest })
            await player.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{player.Id}}}""");
        await Attach(owner, (await Identity(name, asker: owner))["token"]);
        // She was asked for her name before she could sign in.
        await guest.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{guest.Id}},"version":1,"playerName":"{{typed}}"}""");
        Assert.NotNull((await SignIn(typed))["token"]);
        // The same name and password must not quietly start a second identity. With another
        // password, as below, the guest counts as a different person and can attach.
        Assert.Equal("hasAccount", (string?)(await Identity(typed, asker: guest))["error"]);
        // Somebody else is called so, too.
        Assert.Equal(200, (await Attach(guest, (await Identity(typed, "another one", asker: guest))["token"])).Status);
    }

    /// <summary>The teacher has given all of them the same password, and home shows no name.</summary>
    [Fact]
    public async Task Nobody_gets_into_the_games_of_her_namesake_unasked()
    {
        var (lea, leonie, zoe) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        foreach (var player in new[] { lea, leonie })
            await player.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{player.Id}}}""");
        Assert.Equal("ZoeMay", await Call(zoe, "ZoeMay"));
        await Attach(zoe, (await Identity("Zoe-May", asker: zoe))["token"]);
        await Attach(lea, (await Identity("Lea V", asker: lea))["token"]);
        // Leonie is attached, detached and attached again as "Nie B", so that her earlier name has
        // to lead to the identity she has now.
        await Attach(leonie, (await Identity("Leonie", asker: leonie))["token"]);
        await Detach(leonie);
        await Attach(leonie, (await Identity("Nie B", asker: leonie))["token"]);
        (string Typed, string Call, string? Asked)[] cases =
        [
            ("Lea", "identities", "Lea V"), ("Lea", "login", "Lea V"), ("Lea V", "identities", "Lea V"),
            ("Leonie", "login", "Nie B"), ("leav", "login", null), ("lea v.", "login", "Lea V"),
            ("Lea S", "identities", null), ("Zoe May", "identities", "Zoe-May"),
        ];
        // An answer with a name and no token is a question whether those games are hers. "leav"
        // differs from "Lea V" by the blank alone and signs in at once, whereas "Lea" is asked
        // about. "Lea V" typed exactly is still asked about when the call is for a new identity.
        foreach (var each in cases)
        {
            var answer = await Identity(each.Typed, call: each.Call);
            // Putting the server's name into a copy of the case compares the whole row, so a
            // failure shows which one it was. The second value states the rule that a token comes
            // exactly when nothing is asked.
            Assert.Equal((each, each.Asked is null),
                (each with { Asked = (string?)answer["name"] }, answer["token"] is not null));
        }
        // "I'm new", she says again.
        foreach (var (typed, isFree) in new[] { ("Lea", true), ("Lea V", false) })
        {
            var answer = await server.Send("POST", "social/identities",
                $$"""{"name":"{{typed}}","password":"secret word","picture":"fox","asked":"Lea V"}""");
            Assert.Equal(isFree, answer.Json["token"] is not null);
        }
    }

    [Fact]
    public async Task An_old_name_leads_to_its_owner_and_anybody_can_have_it()
    {
        var (eve, other) = (await server.SignUp(), await server.SignUp());
        await Attach(eve, (await Identity("Eve B.", asker: eve))["token"]);
        await Detach(eve);
        var now = await Identity("Tom and Eve", "another one", asker: eve);
        await Attach(eve, now["token"]);
        // The old name is typed with the new password and must give the new identity's userId: the
        // name leads to the player, and the password is that of the identity attached now.
        Assert.Equal($"{now["userId"]}", $"{(await SignIn("Eve B.", "another one"))["userId"]}");
        // Her brother can have it, with the password of them all.
        Assert.NotNull((await Identity("Eve B.", "another one", asker: other))["token"]);
    }

    /// <summary>The elder brother has gone on with her game, and connected it.</summary>
    [Fact]
    public async Task A_guests_name_is_hers_again_when_somebody_else_goes_on_with_her_games()
    {
        var (kofi, dani, late) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        Assert.Equal("Dani", await Call(kofi, "Dani"));
        await Attach(kofi, (await Identity("Kofi", asker: kofi))["token"]);
        // Until she wants it, the name leads to the games.
        Assert.Equal("Kofi", (string?)(await Identity("Dani", call: "login"))["name"]);
        // Kofi is known by his identity now, so his player name goes to the guest who asks for it
        // and his own turns into "player_" with his id. Late comes after her and finds "Dani" held
        // by a guest, so he gets such a name himself.
        Assert.Equal("Dani", await Call(dani, "Dani"));
        Assert.Equal($"player_{late.Id}", await Call(late, "Dani"));
        Assert.Equal($"player_{kofi.Id}",
            NameIn(await dani.Call("GET", $"blob/finderDoc/ownerId/{kofi.Id}/version/0")));
        await Attach(dani, (await Identity("Dani", asker: dani))["token"]);
    }

    [Fact]
    public async Task An_old_name_is_not_that_of_somebody_whose_name_only_begins_so()
    {
        var (ida, other) = (await server.SignUp(), await server.SignUp());
        await Attach(ida, (await Identity("Ida Lou", asker: ida))["token"]);
        await Detach(ida);
        // Without blanks and case, this name begins with all of "Ida Lou".
        await other.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{other.Id}},"playerName":"IdaLouHill"}""");
        await Attach(other, (await Identity("Ida Lou Hill", "another one", asker: other))["token"]);
        // Ida is detached, as Mia was when another player had taken exactly her name and she heard
        // nameTaken. A longer name must not count as the same, so she gets her token.
        Assert.NotNull((await Identity("Ida Lou", call: "login", asker: ida))["token"]);
    }

    [Fact]
    public async Task Whoever_has_left_keeps_his_name_from_nobody_and_can_come_back()
    {
        var (guest, connected, next) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        await Attach(connected, (await Identity("Conrad Berg"))["token"]);
        await Call(guest, "Gustav");
        await Call(connected, "Conrad");
        // Both leave in the same way, but only one has an identity to come back with. That decides
        // what happens to their names below.
        foreach (var left in new[] { guest, connected })
            await server.Send("POST", App + "account/abandon",
                $$"""{"install_credentials":{{left.Install.ToJsonString()}}}""");
        Assert.Equal("Gustav", await Call(next, "Gustav"));
        // "Conrad" still belongs to the connected player, so the write is accepted without the
        // name and "Gustav" stays.
        Assert.Equal("Gustav", await Call(next, "Conrad", version: 1));

        // His opponents go on seeing it. What he has sent before comes too late.
        Assert.Equal("Gustav", NameIn(await next.Call("GET", $"blob/finderDoc/ownerId/{guest.Id}/version/0")));
        // His old session is over, so even an empty write is refused.
        Assert.Equal(403, (await guest.Call("PUT", "blob/finderDoc", "{}")).Status);

        // His folder was copied to another computer before. Somebody else is Gustav now, but his games are there.
        guest = await guest.SignedInAgain();
        // The guest lost his name while he was away, so he gets the substitute made from his id.
        // He can write again after signing in, and a free name is accepted.
        Assert.Equal($"player_{guest.Id}", await Call(guest, "Gustav", version: 3));
        Assert.Equal("Gus", await Call(guest, "Gus", version: 4));
    }

    /// <summary>Often it is her own: at her second computer she is a guest until she signs in.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Nobody_waits_for_a_guest_who_has_left(bool hadOnlyLookedIn)
    {
        var (drawer, guest) = (await server.SignUp(), await server.SignUp());
        // Both games start without a chosen opponent. The guest leaves the first untouched and
        // plays her turn in the second, which is the difference the checks below depend on.
        var (given, answered) = (await Offer(), await Offer());
        Assert.Equal(200, (await guest.Act("on_guess", answered.Id, drawer.Id, guest.Id, 5, 0, 2)).Status);
        Assert.Equal(200, (await guest.Act("on_draw", answered.Id, drawer.Id, guest.Id, 4, 0, 0)).Status);
        Assert.True(await answered.Store(1, 2, guest));
        // Here the drawer has picked her by id, and in the next game she has drawn for him. So
        // there is one game for each way in which the two can be tied together.
        var chosen = await PlayedGame.Begin(drawer, guest.Id);
        Assert.Equal(200, (await drawer.Act("on_draw", chosen.Id, drawer.Id, guest.Id, 5, 0, 2)).Status);
        var sent = await PlayedGame.Begin(guest, drawer.Id);
        Assert.Equal(200, (await guest.Act("on_draw", sent.Id, guest.Id, drawer.Id, 4, 0, 0)).Status);
        Assert.True(await sent.Store(2, 1));
        const int bot = 7;
        var practice = await PlayedGame.Begin(guest, bot, type: 1);
        // Games against the bot raise her above level 1, which marks her as somebody who has
        // really played. With hadOnlyLookedIn the loop is skipped, and practice stays a game that
        // was merely begun.
        while (!hadOnlyLookedIn && (int)(await guest.Wallet())["Level"]! == 1)
        {
            Assert.Equal(200, (await guest.Act("on_draw", practice.Id, guest.Id, bot, 5, 0, 2)).Status);
            practice = await PlayedGame.Begin(guest, bot, type: 1);
        }
        // The line is opened before she leaves, so that the test can wait for the server to close
        // it. The inbox is read only after that.
        using var line = await SignalTests.Line.Open(server, drawer);
        await server.Send("POST", App + "account/abandon",
            $$"""{"install_credentials":{{guest.Install.ToJsonString()}}}""");
        // Cut off, the drawer's game looks at once for what has changed.
        while (await line.Hear() != null) ;

        // The offer she never answered ends in both cases. The game in which he chose her ends
        // only if she never got beyond level 1, since otherwise she may come back to it.
        PlayedGame[] over = hadOnlyLookedIn ? [given, chosen] : [given];
        // Both sides are sorted because the order of the commands does not matter. Equality also
        // proves that no command deletes the two games in which she has drawn.
        Assert.Equal(
            over.Select(game =>
                $"CommandType-DeleteGame:UniqueID-{game.Id["game_".Length..]}:SourceUserID-{guest.Id}").Order(),
            (await drawer.Inbox()).Commands.Order());
        Assert.True(await sent.Store(2, 1, drawer), "What he has drawn for her is still there to be guessed.");
        Assert.True(await answered.Store(1, 2, drawer, step: "MODE_GUESSING"), "Nor is what he has answered her lost.");
        // She would draw for nobody then.
        Assert.Equal(200, (await drawer.Act("on_guess", answered.Id, drawer.Id, guest.Id, 5, 0, 2)).Status);
        // The tuple is evaluated from left to right: the same store succeeds once and is refused
        // when it is repeated.
        Assert.Equal((true, false), (await answered.Store(1, 3, drawer), await answered.Store(1, 3, drawer)));
        // He may come back, and find what he has played and who has asked for him.
        Assert.Equal((false, !hadOnlyLookedIn), (await given.Store(2, 1), await chosen.Store(2, 1)));
        // Even the game against the bot is there after she has signed in again, so leaving has not
        // deleted what was hers.
        Assert.True(await practice.Store(2, 1, await guest.SignedInAgain()));

        // Opponent 0 means that nobody is named. The guest becomes the opponent by taking the
        // game.
        async Task<PlayedGame> Offer()
        {
            var game = await PlayedGame.Begin(drawer, 0, type: 2, seat: 2);
            await game.Take(guest);
            return game;
        }
    }

    /// <summary>
    /// The other one may be guessing it, unless it is she herself who has signed in now. Whom she has chosen or
    /// answered is somebody else.
    /// </summary>
    /// <param name="source">3 when they have met by chance.</param>
    [Theory]
    [InlineData(3, false, true, false)]
    [InlineData(3, false, false, true)]
    [InlineData(3, true, true, true)]
    [InlineData(0, false, true, true)]
    [InlineData(3, false, true, true, "Tilda")]
    public async Task What_a_guest_has_drawn_for_others_is_still_guessed_when_she_has_left(
        int source, bool isAnswer, bool isNext, bool isGuessed, string? name = null)
    {
        var (guest, other, next) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        // The name is what sets the last case apart from the first: with it the drawing can still
        // be guessed, although the other player is the next one at her computer.
        if (name != null)
            await guest.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{guest.Id}},"playerName":"{{name}}"}""");
        // In an answer the other player begins and the guest draws second, so the roles are
        // swapped and the number given to Store below is 1 instead of 2.
        var game = isAnswer
            ? await PlayedGame.Begin(other, guest.Id, source: source)
            : await PlayedGame.Begin(guest, other.Id, source: source);
        // The guest can only answer once the other's drawing is stored and guessed, so these turns
        // have to come before her own.
        if (isAnswer)
        {
            await Act(other, "on_draw");
            Assert.True(await game.Store(2, 1));
            await Act(guest, "on_guess");
        }
        await Act(guest, "on_draw");
        Assert.True(await game.Store(isAnswer ? 1 : 2, 1, guest));
        await server.Send("POST", App + "account/abandon", $$"""
            {"install_credentials":{{guest.Install.ToJsonString()}},"next_player":{{(isNext ? other : next).Id}} }
            """);
        // Only one combination makes the drawing unavailable: they met by chance, it is no answer,
        // she has no name, and next_player is the very one she drew for.
        Assert.Equal(isGuessed, await game.Store(isAnswer ? 1 : 2, 1, other));

        // The two ids keep their order whoever acts. The session of the given player tells whose
        // turn it is.
        async Task Act(Player player, string step) =>
            Assert.Equal(200, (await player.Act(step, game.Id, guest.Id, other.Id, 4, 0, 0)).Status);
    }

    [Fact]
    public async Task Passwords_are_not_guessed_without_end()
    {
        await Attach(await server.SignUp(), (await Identity("Guessed"))["token"]);
        await Attach(await server.SignUp(), (await Identity("Bystander"))["token"]);
        // The twenty guesses run at once and are split between both calls. That exactly ten are
        // turned away shows that the two share one allowance and that simultaneous requests are
        // counted properly.
        var guesses = await Task.WhenAll(Enumerable.Range(0, 20)
            .Select(guess => Identity("guessed", $"guess {guess}", call: guess < 10 ? "login" : "identities")));
        Assert.Equal(10, guesses.Count(answer => (string?)answer["error"] == "tooManyTries"));
        // Once the allowance is used up, even the right password is refused. Bystander still gets
        // in, so the count belongs to the name and not to the server as a whole.
        Assert.Equal("tooManyTries", (string?)(await Identity("Guessed", call: "login"))["error"]);
        Assert.NotNull((await Identity("Bystander", call: "login"))["token"]);
        // The clock counts seconds, so this is one second more than ten minutes.
        await server.Pass(601);
        Assert.NotNull((await Identity("Guessed", call: "login"))["token"]);
    }

    [Fact]
    public async Task A_new_password_ends_what_was_signed_in_elsewhere_and_nothing_else_does()
    {
        var mia = await server.SignUp();
        var identity = await Identity("Mila", "first word", asker: mia);
        await Attach(mia, identity["token"]);
        (string Name, string Password, bool IsNew)[] changes =
        [
            ("Mila", "first word", false), ("MILA", "first word", false), ("Mila Fox", "first word", false),
            ("Mila Fox", "second word", true), ("Mila", "first word", true), ("Mila Fox", "second word", true),
            ("Mila", "second word", false), ("Mila Fox", "second word", false),
        ];
        // Each round goes on from the identity of the one before, so IsNew compares a password
        // with that of the previous row. "Mila" with "first word" is therefore new in the fifth
        // row, where it follows "second word", though not in the first.
        foreach (var change in changes)
        {
            var elsewhere = new Player(server, (await server.Send("POST", App + "account/recover",
                $$"""{"login":{"type":"FB","secret":"{{identity["token"]}}"} }""")).Json["data"]!);
            // The order matters: the other computer recovers the account while it is attached, and
            // its refresh still works after the detachment. So whatever ends its session later is
            // the attachment with a different password.
            Assert.Equal(200, (await Detach(mia)).Status);
            Assert.Equal(200, await Refresh(elsewhere));
            identity = await Identity(change.Name, change.Password, asker: mia);
            // Asked for again, because the first answer was lost.
            for (var times = 0; times < 2; times++)
                Assert.Equal(200, (await Attach(mia, identity["token"])).Status);
            // The row is part of both tuples just so that a failure names it. Mia's own computer
            // has to stay signed in whatever the password is.
            Assert.Equal((change, 200), (change, await Refresh(mia)));
            var (status, wallet) = change.IsNew ? (403, 403) : (200, 200);
            Assert.Equal((change, status), (change, await Refresh(elsewhere)));
            // The access token that was already given out must end too, not only the means to get
            // a fresh one.
            Assert.Equal((change, wallet), (change, (await elsewhere.Call("GET", "blob/securePlayerBlob")).Status));
        }

        async Task<int> Refresh(Player player) => (await server.Send("POST", App + "token/refresh/v2",
            $$"""{"install_credentials":{{player.Install.ToJsonString()}}}""")).Status;
    }

    /// <summary>A session can be looked up for the first time in the very moment in which it ends.</summary>
    [Fact]
    public async Task Whoever_calls_while_a_new_password_signs_him_out_is_out_all_the_same()
    {
        var mira = await server.SignUp();
        var identity = await Identity("Mira", "word 0", asker: mira);
        await Attach(mira, identity["token"]);
        for (var change = 1; change <= 3; change++)
        {
            var elsewhere = new Player(server, (await server.Send("POST", App + "account/recover",
                $$"""{"login":{"type":"FB","secret":"{{identity["token"]}}"} }""")).Json["data"]!);
            // None of these hundred sessions has made a request yet, so each is looked up for the
            // first time while the attachment below is running.
            var sessions = await Task.WhenAll(Enumerable.Range(0, 100).Select(_ => elsewhere.SignedInAgain()));
            await Detach(mira);
            identity = await Identity("Mira", $"word {change}", asker: mira);
            // What these requests answer is not checked, as each may come before or after the
            // change. Only the second look counts: a session that was found just before the change
            // must not stay valid afterwards.
            await Task.WhenAll([Attach(mira, identity["token"]), .. sessions.Select(Look)]);
            Assert.All(await Task.WhenAll(sessions.Select(Look)), answer => Assert.Equal(403, answer.Status));
        }

        static Task<Answer> Look(Player player) => player.Call("GET", "blob/securePlayerBlob");
    }

    [Fact]
    public async Task Whoever_typed_her_password_years_ago_is_still_known()
    {
        var token = (await Identity("Ruth"))["token"];
        await Attach(await server.SignUp(), token);
        // Eleven steps of ten years make 110 years of 365 days, after which the token from the
        // beginning must still open the account.
        for (var decade = 0; decade < 11; decade++) await server.Pass(10 * 365 * 86400);
        Assert.Equal(200, (await server.Send("POST", App + "account/recover",
            $$"""{"login":{"type":"FB","secret":"{{token}}"} }""")).Status);
    }

    [Fact]
    public async Task A_token_opens_its_own_account_only_and_goes_with_it()
    {
        var (ann, ben) = (await server.SignUp(), await server.SignUp());
        var (anns, bens) = (await Identity("Ann"), await Identity("Ben"));
        // Ann has had this identity and given it up. It is used later for a computer that still
        // knows the old one, and for a login after her account is gone.
        var before = await Identity("Anna");
        await Attach(ann, before["token"]);
        await Detach(ann);
        // Refused because she is detached at this point, although she was connected before.
        Assert.Equal(422, (await ann.Act("on_fb_connect", "new_px_login_card_turns")).Status);
        Assert.Equal(200, (await Attach(ann, anns["token"])).Status);
        // Two different conflicts give 409: first Ann already has an identity and brings another,
        // then Ben brings one that belongs to Ann.
        Assert.Equal(409, (await Attach(ann, bens["token"])).Status);
        Assert.Equal(409, (await Attach(ben, anns["token"])).Status);
        // Ben's token with Ann's userId put into it gets 403 instead of the 409 above: the id is
        // bound to the rest of the token, so the altered one is not recognised at all.
        Assert.Equal(403,
            (await Attach(ben, $"{bens["token"]}".Replace($"{bens["userId"]}", $"{anns["userId"]}"))).Status);
        Assert.Equal(200, (await Attach(ben, bens["token"])).Status);
        // His computer may know only of an identity that he wanted to sign in with. He sees his own friends.
        foreach (var known in new[] { bens, anns })
            Assert.Contains($"{ann.Id}", (await Friends(ben, known)).ToJsonString());
        // Her other computer does not know yet that she has another one.
        Assert.Contains($"{ben.Id}", (await Friends(ann, before)).ToJsonString());
        // A player without an identity gets an error, even with a userId that exists.
        Assert.NotNull((await Friends(await server.SignUp(), anns))["error"]);

        // The report gives the deletion something outside the account to remove, which the last
        // line checks.
        await ben.Send("POST", "csreport/create", $$"""{"reporterCvid":"{{ben.Id}}","reportedCvid":"{{ann.Id}}"}""");
        var pin =
            (await ann.Send("POST", $"compliance/v1/apps/5002714/players/{ann.Id}/pin", "{}")).Json["data"]!["pin"];
        // The deletion takes two requests in this order, with the pin that Ann's own session has
        // fetched.
        foreach (var step in new[] { "ask", "confirm" })
            await server.Send(
                "POST", "portal/deletion", $$"""{"player":"{{ann.Id}}","pin":"{{pin}}","step":"{{step}}"}""");
        Assert.DoesNotContain($"{ann.Id}", (await Friends(ben, bens)).ToJsonString());
        Assert.Equal(403, (await Attach(await server.SignUp(), anns["token"])).Status);
        Assert.Equal("wrongPassword", (string?)(await Identity("Anna", call: "login"))["error"]);
        // This counts the whole table, so no other test on this server may leave a report behind.
        // SQLite counts in 64 bits, hence 0L.
        Assert.Equal(0L, RunningServer.Sql(server.DataFile, "SELECT count(*) FROM reports"));
    }
}
