/*
 * Plays the game's side of signing in against a running server: attaching an email address,
 * recovering an account, refreshing a token, changing the address, and being refused. A request
 * goes out through Ask, which hands back the JSON answer. Codes are read from the server's mailbox
 * through MailedCode, and refusals are compared by the text that Category picks out. The server is
 * shared by the tests of the class, so its accounts, its mails and its clock carry over from one
 * to the next. That is why each test has addresses of its own and moves the clock forward instead
 * of counting on a certain time.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;

namespace Backend.Tests;

public partial class IdentityTests(RunningServer server) : IClassFixture<RunningServer>
{
    /// <summary>
    /// The v3 path that asks for a code does not begin like this and is written out where it is
    /// used.
    /// </summary>
    const string App = "cvis/v2/app/5002714";

    /// <summary>
    /// Gives back the body and drops the headers, so a test that needs a header has to call the
    /// server itself. Without a session the request carries no token.
    /// </summary>
    async Task<JsonNode> Ask(string method, string path, string body, Player? session = null) =>
        (await server.Send(method, path, body, session?.Token)).Json;

    /// <summary>
    /// Null when the answer has no error_data. An unexpected success therefore fails the comparison
    /// with the expected category instead of throwing here.
    /// </summary>
    static string? Category(JsonNode answer) => answer["error_data"]?["category"]?.GetValue<string>();

    /// <summary>
    /// Throws when no mail went to exactly this address, capitals included.
    /// </summary>
    async Task<string> MailedCode(string address)
    {
        // The first mail that fits is taken. Where an address gets a second code, the test relies
        // on the newer mail being found before the older one.
        var mails = (await server.SendAsHost("GET", "mailbox.json")).Json.AsArray();
        return SixDigits()
            .Match(mails.First(mail => mail!["to"]!.GetValue<string>() == address)!["text"]!.GetValue<string>()).Value;
    }

    /// <summary>
    /// Takes the first six digits in a row, so no other such number may stand before the code in a
    /// mail.
    /// </summary>
    [GeneratedRegex(@"\d{6}")]
    private static partial Regex SixDigits();

    [Fact]
    public async Task An_account_is_recovered_with_a_mailed_code_and_with_nothing_less()
    {
        var player = await server.SignUp();
        // The address is attached unproved, hence the answer has to ask for verification by code
        // and show the address as not verified.
        const string address = "ann@example.org";
        var attached = await Ask("PUT", App + "/account/attach",
            $$"""{"login":{"type":"EMAIL_UNVERIFIED","id":"{{address}}","secret":""},"locale":"de_DE","install_credentials":{{player.Install.ToJsonString()}}}""", player);
        Assert.Equal("code", attached["data"]!["verification_method"]!.GetValue<string>());
        Assert.False(attached["data"]!["user_account"]!["email"]!["verified"]!.GetValue<bool>());

        // The locale de_DE sent with the address decides the language of the mail.
        Assert.Contains("Dein Code ist ", (await server.SendAsHost("GET", "mailbox.json")).Json.ToJsonString());

        // The typed code is tried first and then sent again with the refresh, which verifies the address.
        var code = await MailedCode(address);
        Assert.Equal(200, (await Ask("PUT", App + "/account/info", $$"""{"login":{"type":"EMAIL_AUTHCODE","id":"{{address}}","secret":"{{code}}"} }"""))["http_code"]!.GetValue<int>());
        // The token is made up, and the refresh still succeeds, because the install credentials
        // come together with a proof of the address.
        var refreshed = await Ask("POST", App + "/token/refresh/v2",
            $$"""{"install_credentials":{{player.Install.ToJsonString()}},"security_challenge_login":{"type":"EMAIL_AUTHCODE","id":"{{address}}","secret":"{{code}}"},"token":"long forgotten"}""");
        Assert.True(refreshed["data"]!["user_account"]!["email"]!["verified"]!.GetValue<bool>());

        // A device that knows only the address is asked for a code.
        var login = $$"""{"type":"EMAIL_UNVERIFIED","id":"{{address}}","secret":""}""";
        // Whether a game account exists is told for the bare address, while recovering with the
        // same login below is refused until there is a code.
        Assert.True((await Ask("PUT", App + "/account/game_account/exists", $$"""{"login":{{login}}}"""))["data"]!["game_account_exists"]!.GetValue<bool>());
        var challenged = await Ask("POST", App + "/account/recover", $$"""{"login":{{login}},"locale":"en_US"}""");
        Assert.Equal("cvis.auth.securityChallenge", Category(challenged));
        Assert.Equal(address, challenged["error_data"]!["detail"]!["security_challenge_options"]!["email_authcode"]!["id"]!.GetValue<string>());
        await Ask("POST", "cvis/v3/app/5002714/auth_code/request",
            $$"""{"login":{{login}},"locale":"en_US","context":"RECOVER"}""");
        // One wrong code is refused but does not use up the right one, which is accepted just
        // below.
        Assert.Equal("cvis.auth.codeInvalid",
            Category(await Ask("POST", App + "/account/recover",
                $$"""{"login":{"type":"EMAIL_AUTHCODE","id":"{{address}}","secret":"x"} }""")));
        var proof = $$"""{"login":{"type":"EMAIL_AUTHCODE","id":"{{address}}","secret":"{{await MailedCode(address)}}"} }""";
        var recovered = await Ask("POST", App + "/account/recover", proof);
        // The same id shows that the old account came back and no new one was made.
        Assert.Equal(player.Id, new Player(server, recovered["data"]!).Id);
        // Whoever finds the mail later has nothing from it.
        await server.Send("POST", "clock/advance/61");
        Assert.Equal("cvis.auth.malformed", Category(await Ask("POST", App + "/account/recover", proof)));

        // Its single sign-on token opens the same account, and somebody else cannot take the address over.
        var token = recovered["data"]!["sso_token"]!["token"]!.GetValue<string>();
        // The id is empty, so the token alone has to lead to the account.
        Assert.Equal(player.Id, new Player(server, (await Ask("POST", App + "/account/recover", $$"""{"login":{"type":"SSO","id":"","secret":"{{token}}"} }"""))["data"]!).Id);
        var other = await server.SignUp();
        // The other player is signed in properly, but the token belongs to the first account. The
        // refusal names the account that has it, so the id expected below is that of the first
        // player.
        var conflict = await Ask("PUT", App + "/account/attach",
            $$"""{"login":{"type":"SSO","id":"","secret":"{{token}}"},"install_credentials":{{other.Install.ToJsonString()}}}""", other);
        Assert.Equal("cvis.account.extLoginAttachedToDifferentAccount", Category(conflict));
        Assert.Equal(player.Id.ToString(), conflict["error_data"]!["detail"]!["game_account_id"]!.GetValue<string>());
        // The clock counts in seconds: 366 * 86400 is 366 days, after which the single sign-on
        // token no longer finds the account.
        await server.Send("POST", $"clock/advance/{366 * 86400}");
        Assert.Equal("cvis.account.accountNotFound",
            Category(await Ask("POST", App + "/account/recover",
                $$"""{"login":{"type":"SSO","id":"","secret":"{{token}}"} }""")));
    }

    [Fact]
    public async Task An_address_that_somebody_has_only_typed_stays_its_owners()
    {
        // Typed with a capital letter here and proved in small letters below: both have to count
        // as one address.
        const string typed = """{"type":"EMAIL_UNVERIFIED","id":"Eve@example.org","secret":""}""";
        var stranger = new Player(server, (await Ask("POST", App + "/account/create", $$"""{"login":{{typed}}}"""))["data"]!);
        // An account was created with the address, yet none exists under it as long as nobody has
        // proved it.
        Assert.False((bool)(await Ask("PUT", App + "/user_account/exists", $$"""{"login":{{typed}}}"""))["data"]!["user_account_exists"]!);
        var proved = $$"""{"type":"EMAIL_AUTHCODE","id":"eve@example.org","secret":"{{await MailedCode("Eve@example.org")}}"}""";
        // The code is right, so the refusal is not about the code: the address does not lead to
        // the stranger's account.
        Assert.Equal("cvis.account.accountNotFound",
            Category(await Ask("POST", App + "/account/recover", $$"""{"login":{{proved}}}""")));
        var owner = await server.SignUp();
        // The same code serves again here and in the two requests after it. That works because the
        // clock stands where it was between them.
        var attached = await Ask("PUT", App + "/account/attach",
            $$"""{"login":{{proved}},"install_credentials":{{owner.Install.ToJsonString()}}}""", owner);
        Assert.True((bool)attached["data"]!["user_account"]!["email"]!["verified"]!);
        var recovered = await Ask("POST", App + "/account/recover", $$"""{"login":{{proved}}}""");
        Assert.Equal(owner.Id, new Player(server, recovered["data"]!).Id);

        // The stranger keeps his game, but not even the code gives him the address now.
        Assert.Equal(stranger.Id, (await stranger.SignedInAgain()).Id);
        // His install credentials are valid and so is the code, but the address now belongs to the
        // owner, and the refresh must not move it.
        Assert.Equal("cvis.cvua.exists", Category(await Ask("POST", App + "/token/refresh/v2",
            $$"""{"install_credentials":{{stranger.Install.ToJsonString()}},"security_challenge_login":{{proved}},"token":""}""")));
    }

    [Fact]
    public async Task Codes_run_out_after_a_few_tries_and_a_few_minutes()
    {
        const string request =
            """{"login":{"type":"EMAIL_AUTHCODE","id":"bob@example.org","secret":""},"locale":"en_US"}""";
        // Sends a code for the one address of this test. No account belongs to that address, which
        // decides what a right code is answered with.
        Task<JsonNode> Try(string code) =>
            Ask("PUT", App + "/account/info",
                $$"""{"login":{"type":"EMAIL_AUTHCODE","id":"bob@example.org","secret":"{{code}}"} }""");
        await Ask("POST", "cvis/v3/app/5002714/auth_code/request", request);
        // Somebody else has mails sent without end.
        for (var i = 0; i < 500; i++)
            await Ask("POST", "cvis/v3/app/5002714/auth_code/request", request.Replace("bob", "eve" + i));
        // 501 mails were asked for and at most 400 may be there. The one to bob, asked for before
        // the others, still has to be among them, or the next line fails.
        Assert.InRange((await server.SendAsHost("GET", "mailbox.json")).Json.AsArray().Count, 1, 400);
        var code = await MailedCode("bob@example.org");
        // These five use up the tries, so the right code is refused afterwards as if it were none.
        for (var i = 0; i < 5; i++)
            Assert.Equal("cvis.auth.codeInvalid", Category(await Try("wrong")));
        Assert.Equal("cvis.auth.malformed", Category(await Try(code)));
        // Nor does a new code help at once, since it would bring five more tries.
        Assert.Equal("cvis.request.denied",
            Category(await Ask("POST", "cvis/v3/app/5002714/auth_code/request", request)));

        // 601 seconds are just over ten minutes. After them a new code may be asked for again.
        await server.Send("POST", "clock/advance/601");
        await Ask("POST", "cvis/v3/app/5002714/auth_code/request", request);
        code = await MailedCode("bob@example.org");
        // This is the answer to a right code: it was accepted, and then no account was found for
        // the address.
        Assert.Equal("cvis.account.accountNotFound", Category(await Try(code)));
        // The same code once more, now 601 seconds old and without wrong tries, so its age alone
        // makes it fail.
        await server.Send("POST", "clock/advance/601");
        Assert.Equal("cvis.auth.malformed", Category(await Try(code)));
    }

    [Fact]
    public async Task Refusals_tell_the_game_what_to_do()
    {
        var player = await server.SignUp();
        // Already JSON, and therefore put into the bodies below without quotes.
        var install = player.Install.ToJsonString();
        // The first two rows differ in nothing but the sso_token, which turns an unknown account
        // into invalid credentials. The fourth has valid credentials, but the token of another
        // player who has just signed up.
        var cases = new (string Method, string Path, string Body, string Category)[]
        {
            ("POST", App + "/token/refresh/v2", """{"install_credentials":{"id":"1","secret":"x"},"token":"t"}""",
                "cvis.account.accountNotFound"),
            // Somebody connected, whom an older copy of the data does not know.
            ("POST", App + "/token/refresh/v2",
                """{"install_credentials":{"id":"1","secret":"x"},"token":"t","sso_token":"s"}""",
                "cvis.auth.invalidAccountCredentials"),
            ("POST", App + "/token/refresh/v2", $$"""{"install_credentials":{"id":{{player.Install["id"]!.ToJsonString()}},"secret":"x"},"token":"t"}""", "cvis.auth.invalidAccountCredentials"),
            ("POST", App + "/token/refresh/v2",
                $$"""{"install_credentials":{{install}},"token":"{{(await server.SignUp()).Token}}"}""",
                "cvis.token.invalid"),
            ("POST", App + "/account/recover",
                """{"login":{"type":"EMAIL_UNVERIFIED","id":"no@example.org","secret":""} }""",
                "cvis.account.accountNotFound"),
            ("POST", App + "/account/create",
                """{"login":{"type":"EMAIL_UNVERIFIED","id":"no address","secret":""} }""",
                "cvis.userAccount.invalidEmailAddress"),
            ("POST", App + "/account/create", """{"login":{"type":"FB","id":"","secret":"x"} }""",
                "cvis.auth.invalidExtToken"),
            ("POST", "cvis/v1/token/impersonate", """{"app_id":"1","cvid":"20000000001"}""", "cvis.auth.accessDenied"),
            ("PUT", App + "/user_account/email/update", $$"""{"login":{"type":"EMAIL_UNVERIFIED","id":"a@b.org","secret":""},"install_credentials":{{install}}}""", "cvis.userAccount.emailNotFound"),
        };
        foreach (var (method, path, body, category) in cases)
            Assert.Equal(category, Category(await Ask(method, path, body, player)));

        // 90000 seconds are 25 hours, enough for the session token to run out.
        await server.Send("POST", "clock/advance/90000");
        Assert.Equal("cvis.auth.Expired", (await player.Call("GET", "blob/playerBlob")).Headers["ERROR-CATEGORY"]);
        // The expired token is still good for a refresh when the right install credentials come
        // with it.
        Assert.Equal(200, (await Ask("POST", App + "/token/refresh/v2", $$"""{"install_credentials":{{install}},"token":"{{player.Token}}"}"""))["http_code"]!.GetValue<int>());
    }

    [Fact]
    public async Task An_email_address_changes_once_the_new_one_is_proved()
    {
        await Ask("POST", "cvis/v3/app/5002714/auth_code/request",
            """{"login":{"type":"EMAIL_AUTHCODE","id":"old@example.org","secret":""} }""");
        // The address is proved before there is an account, so the answer asks for no further
        // verification.
        var created = await Ask("POST", App + "/account/create", $$"""{"login":{"type":"EMAIL_AUTHCODE","id":"old@example.org","secret":"{{await MailedCode("old@example.org")}}"} }""");
        Assert.Null(created["data"]!["verification_method"]);
        var player = new Player(server, created["data"]!);
        var install = player.Install.ToJsonString();
        var asked = await Ask("PUT", App + "/user_account/email/update", $$"""{"login":{"type":"EMAIL_UNVERIFIED","id":"new@example.org","secret":""},"install_credentials":{{install}}}""", player);
        // Reading a missing key gives null too, so the key is looked for first: data has to be
        // there and be null.
        Assert.True(asked.AsObject().ContainsKey("data") && asked["data"] is null);
        // Nobody asked for this code separately. The update above has to mail it to the new
        // address, and the address changes with this request.
        var confirmed = await Ask("POST", App + "/user_account/email/confirm_update",
            $$"""{"login":{"type":"EMAIL_AUTHCODE","id":"new@example.org","secret":"{{await MailedCode("new@example.org")}}"},"install_credentials":{{install}}}""", player);
        Assert.Equal("new@example.org", confirmed["data"]!["user_account"]!["email"]!["id"]!.GetValue<string>());
    }
}
