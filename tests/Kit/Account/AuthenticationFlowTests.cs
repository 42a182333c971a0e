/*
 * Runs the login, attach, e-mail, verification and migration flows against `Serve`, which answers
 * as the identity service would. A test sets the refusal fields and starts an operation, through
 * `Do` or directly; `TypingPlayer` answers the prompts from its callbacks while `Wait` waits for
 * the outcome. Requests pile up until `TakeAll` removes them, so a test that signs in first must
 * empty them before it checks what was sent. The accounts and tokens that are checked come from
 * the package's own stores. `Dispose` then searches the log and the tracking for the address and
 * the secret.
 */
using Corvane.Account;
using Corvane.Core;
using Corvane.Runtime;
using Kit.Tests.Services;

namespace Kit.Tests.Account;

/// <summary>The whole flow against a scripted identity service, with a player who types what he is asked for.</summary>
public sealed class AuthenticationFlowTests : ServiceTest
{
    const string Address = "ann@example.org";
    const string Secret = "s3cret";

    readonly InMemoryPreferences preferences = new();
    readonly RecordedTracking counts = new();
    /// <summary>
    /// Being a field initialiser, the capture starts before the constructor body, so whatever is
    /// logged while the package is built is searched as well.
    /// </summary>
    readonly LogCapture log = new();
    readonly TypingPlayer player = new();
    readonly Channel channel = new();
    readonly AccountStorePreferences accounts;
    readonly SingularSsoTokenStore tokens;
    readonly IdentityService identity;
    readonly AuthenticationPackage package;
    readonly AuthenticationFlow flow;

    // The call that is refused, how often, and with what.
    string refusedCall = "", category = "", detail = "null";
    /// <summary>
    /// Counts down by one for each matching call. The default refuses without end, which shows
    /// whether a flow gives up; a test that wants the repeated call to succeed sets 1, and sets it
    /// again before the next operation because it has been used up.
    /// </summary>
    int refusals = int.MaxValue;

    public AuthenticationFlowTests()
    {
        // `Serve` reads the refusal fields at each request, so a test can change them between two
        // operations without building the package again.
        Restart(Serve);
        var client = MakeClient(new());
        var identityPackage = new IdentityPackage(client);
        package = new(new(player), identityPackage, new(client, DeviceInfo.Instance), counts, client,
            preferences, [channel]);
        accounts = package.AccountStore;
        tokens = package.SsoTokenStore;
        identity = identityPackage.Service;
        flow = (AuthenticationFlow)package.Flow;
    }

    /// <summary>Whatever happened, no secret and no address was told to anybody but the service.</summary>
    public override void Dispose()
    {
        // The same constant serves as install secret, token and social network secret, so one
        // search covers them all. A new test that brings in another secret has to use this
        // constant, or the search will miss it.
        Assert.DoesNotContain(log.Take().Concat(counts.Counts),
            line => line.Contains(Address) || line.Contains(Secret));
        log.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// An empty category stands for a service that cannot be reached properly (503 without a body);
    /// any other is sent as a 403 with that category. `detail` is pasted in as raw JSON, so it must
    /// be valid JSON by itself, quotes included if it is a string. The consent question is answered
    /// first and so is never refused.
    /// </summary>
    Answer Serve(Asked asked)
    {
        if (asked.Path.EndsWith("/consent")) return """{"status":0,"data":{"ask_consent":true}}""";
        // The counter stands last in the condition, so that calls to other paths don't use it up.
        // With `refusals` at 1, the first matching call is refused and the second is served.
        if (refusedCall.Length > 0 && asked.Path.EndsWith(refusedCall) && refusals-- > 0)
            return category.Length == 0
                ? new(503, "")
                : new(403, $$"""{"http_code":403,"error_data":{"code":7,"category":"{{category}}","message":"why","detail":{{detail}} } }""");
        // One answer holds the fields of several calls at once, and each caller picks out what it
        // reads; `/email/update` is the exception, with null data. The spaces between closing
        // braces are needed: in a `$$` string two braces together would be taken for the end of an
        // inserted value.
        return asked.Path.EndsWith("/email/update") ? """{"http_code":200,"data":null}""" : $$"""
            {"http_code":200,"data":{"install_credentials":{"id":"9","secret":"{{Secret}}"},
            "game_account":{"app_id":5000,"player_id":"42","active":true,"logins":[]},
            "cvis_token":{"token":"{{Secret}}","issued_at":"1900000000","expires_at":"1900086400","auth_context":[]},
            "user_account":{"id":"7","name":"","email":{"id":"{{Address}}","verified":false,"marketing_opt_in":false} },
            "sso_token":{"token":"{{Secret}}","issued_at":"1900000000","auth_context":["EMAIL_AUTHCODE"]},
            "method":"code","game_account_exists":true,"user_account_exists":true} }
            """;
    }

    /// <summary>Signs in as on an earlier day.</summary>
    void SignIn()
    {
        // The served answer leaves both a stored account and a sign-on token behind, which is why
        // a later "start" goes to `/refresh/v2` and not to `/account/create`. The requests made
        // here are thrown away so that counts cover the tested operation alone.
        Assert.True(Wait(() => flow.LoginNew(false)).IsSuccessful);
        TakeAll();
    }

    /// <summary>
    /// Brings operations with different error types down to one string, so that a single theory can
    /// cover them. "e-mail" starts with a prompt for the address, while "new e-mail" hands over
    /// address and code at once. The cast to object in "attach" gives both arms of `Match` a common
    /// type.
    /// </summary>
    async Task<string> Do(string operation) => operation switch
    {
        "start" => Tell(await flow.Login(true), error => error),
        "create" => Tell(await flow.LoginNew(false), error => error),
        "e-mail" => Tell(await flow.Login(AuthenticationMethod.CorvaneEmailUnverified, true), error => error),
        "new e-mail" => Tell(await flow.Login(new LoginCredentials(AuthenticationMethod.CorvaneEmailAuthCode, Address, "123456"), true), error => error),
        "attach" =>
            Tell(await flow.Attach(AuthenticationMethod.Facebook),
                error => error.Match(conflict => (object)$"conflict with {conflict.PlayerId}", info => info)),
        "change" => Tell(await flow.UpdateEmail(), error => error.Match<object>(conflict => conflict, info => info)),
        "verify" => Tell(await flow.VerifyAccount(), error => error.Error),
        _ => throw new ArgumentOutOfRangeException(nameof(operation)),
    };

    /// <summary>
    /// Success becomes an empty string. A `LoginErrorInfo` becomes its code and the message of the
    /// result, as in "RequestDenied: Create account failed - why"; other error values are shown by
    /// their own text.
    /// </summary>
    static string Tell<TError>(Result<AccountDetails, TError> result, Func<TError, object> value) =>
        result.IsSuccessful
            ? ""
            : value(result.ErrorValue!) is LoginErrorInfo info
                ? $"{info.LoginError}: {result.ErrorInfo!.Message}"
                : value(result.ErrorValue!).ToString()!;

    /// <summary>
    /// Each row gives the operation, the call refused, the category of the refusal, the expected
    /// outcome and its side effect. An empty category is the 503, and an empty outcome means
    /// success in spite of the refusal. In the last column "gone" stands for account and token
    /// deleted, "network out" for a logout from the social channel.
    /// </summary>
    [Theory]
    // At a start, the account is given up only when it is gone for good.
    [InlineData("start", "/refresh/v2", "cvis.account.accountNotFound",
        "AccountNotFound: Token issue failed - account not found", "gone")]
    [InlineData("start", "/refresh/v2", "cvis.auth.invalidAccountCredentials",
        "InvalidInstallCredentials: The install credentials are invalid or have been revoked.", "gone")]
    [InlineData("start", "/refresh/v2", "cvis.request.denied", "RequestDenied: Token issue failed - why", "")]
    [InlineData("start", "/refresh/v2", "cvis.server.mysqlError", "Unknown: Token issue failed.", "")]
    [InlineData("start", "/refresh/v2", "cvis.token.invalid", "", "")]
    [InlineData("start", "/refresh/v2", "", "NoConnection: Token issue failed - no Internet connection.", "")]
    [InlineData("create", "/account/create", "cvis.request.denied", "RequestDenied: Create account failed - why", "")]
    [InlineData("create", "/account/create", "anything", "Unknown: Create account failed.", "")]
    [InlineData("create", "/account/create", "", "NoConnection: Create account failed - no Internet connection.", "")]
    [InlineData("e-mail", "/game_account/exists", "cvis.userAccount.invalidEmailAddress", "InvalidEmailAddress", "")]
    [InlineData("e-mail", "/auth_code/request", "cvis.userAccount.undeliverableEmailAddress",
        "RecoveringUndeliverableEmailAddress", "")]
    [InlineData("e-mail", "/account/info", "cvis.auth.codeInvalid", "SecuringCanceledLogin", "")]
    [InlineData("e-mail", "/account/recover", "cvis.auth.accountInactive", "Unknown", "")]
    [InlineData("new e-mail", "/account/recover", "cvis.account.accountNotFound", "", "")]
    [InlineData("attach", "/attach", "cvis.account.extLoginAttachedToDifferentAccount", "conflict with 77", "")]
    [InlineData("attach", "/attach", "cvis.userAccount.emailAlreadyAttached", "", "")]
    [InlineData("attach", "/attach", "cvis.auth.invalidExtToken", "InvalidExtToken: Attach failed - why", "")]
    [InlineData("attach", "/attach", "cvis.auth.invalidCaptcha",
        "CaptchaVerificationFailed: Attach failed - could not validate captcha token", "network out")]
    [InlineData("attach", "/attach", "cvis.userAccount.undeliverableEmailAddress",
        "Unknown: Unexpected securing error: UndeliverableEmailAddress", "network out")]
    [InlineData("attach", "/attach", "", "NoConnection: Attach failed - no Internet connection", "network out")]
    [InlineData("change", "/email/update", "cvis.cvua.exists", "AuthMethodAlreadyAttached", "")]
    [InlineData("change", "/confirm_update", "cvis.auth.codeInvalid",
        "SecuringCanceledLogin: User canceled getting an auth code", "")]
    [InlineData("verify", "/auth_code/request", "cvis.userAccount.emailAlreadyVerified", "AlreadyVerified", "")]
    [InlineData("verify", "/refresh/v2", "cvis.request.denied", "ServiceError", "")]
    public void Every_refusal_has_its_end(string operation, string call, string refusal, string expected, string effect)
    {
        // The refusal is set only after signing in; set earlier, a refused `/account/create` would
        // already make the sign-in fail.
        SignIn();
        (refusedCall, category, detail) = (call, refusal, """{"game_account_id":"77"}""");
        var outcome = Wait(() => Do(operation));
        // An expected text with a colon, or an empty one, must match exactly. A bare code such as
        // "InvalidEmailAddress" is compared as a prefix, so the message after it is left open.
        Assert.True(expected.Contains(':') || expected.Length == 0 ? outcome == expected : outcome.StartsWith(expected),
            outcome);
        // Compares in both directions: for "gone" both stores must be empty, and for the other
        // rows at least one of them must still hold something.
        Assert.Equal(effect == "gone", accounts.GetAccounts()!.Count == 0 && tokens.Get() is null);
        Assert.Equal(effect == "network out", channel.LogOuts > 0);
        // The refusal never runs out in this test, so the upper bound of 6 requests catches a flow
        // that keeps repeating a refused call.
        Assert.InRange(TakeAll().Length, 1, 6);
    }

    /// <summary>
    /// The call is refused once with a challenge, the player types the code, and the flow sends the
    /// same call again with the answer in it. That is why the last matching request is the one
    /// examined.
    /// </summary>
    [Theory]
    [InlineData("start", "/refresh/v2")]
    [InlineData("create", "/account/create")]
    [InlineData("new e-mail", "/account/recover")]
    [InlineData("attach", "/attach")]
    public void Challenge_is_answered_with_a_mailed_code(string operation, string call)
    {
        SignIn();
        (refusedCall, category, refusals) = (call, "cvis.auth.securityChallenge", 1);
        detail =
            $$"""{"security_challenge_options":{"email_authcode":{"id":"{{Address}}","label":"your address"} } }""";
        Assert.Equal("", Wait(() => Do(operation)));
        var last = TakeAll().Last(asked => asked.Path.EndsWith(call));
        Assert.Contains("\"security_challenge_login\":{\"type\":\"EMAIL_AUTHCODE\",\"id\":\"" + Address + "\",\"secret\":\"123456\"}", last.Body);

        (refusals, player.Code) = (1, null);
        // With no code to type, the loop in `TypingPlayer` is skipped and the prompt is cancelled,
        // which ends the operation without a repeated call.
        Assert.StartsWith("SecuringCanceledLogin", Wait(() => Do(operation)));
    }

    [Fact]
    public void Prompt_stays_open_until_the_right_code()
    {
        (refusedCall, category, refusals) = ("/account/info", "cvis.auth.malformed", 1);
        // `Serve` doesn't compare codes; the first one fails only because one refusal is set. So
        // 123456 is refused and reported as expired, and 654321, taken from the queue, gets
        // through.
        player.MoreCodes.Enqueue("654321");
        Assert.Equal("", Wait(() => Do("e-mail")));
        Assert.Equal([AuthSecretError.Expired], player.Refused);
        // An expired code is replaced at once by a new one.
        Assert.Equal(2, TakeAll().Count(asked => asked.Path.EndsWith("/auth_code/request")));

        // A malformed address is turned down before any request is made, hence the empty list
        // afterwards.
        player.Address = "no address";
        Assert.StartsWith("InvalidEmailAddress", Wait(() => Do("e-mail")));
        Assert.Empty(TakeAll());
    }

    /// <summary>
    /// With the accounts deleted but the token kept, login recovers the account and asks for no
    /// mailed code. Logout removes both, so the login after it has nothing to go by and creates an
    /// account.
    /// </summary>
    [Fact]
    public void Sign_on_token_leads_back_without_asking()
    {
        SignIn();
        accounts.DeleteAll();
        Assert.True(Wait(() => flow.Login(true)).IsSuccessful);
        Assert.Equal(["exists", "exists", "recover"], TakeAll().Select(asked => asked.Path.Split('/')[^1]));
        Assert.True(Wait(() => flow.Logout()).IsSuccessful);
        Assert.Equal((0, null, null), (accounts.GetAccounts()!.Count, tokens.Get(), flow.Account));
        Assert.True(Wait(() => flow.Login(true)).IsSuccessful);
        // The requests since the last check include those of the logout, so a lone "create" also
        // shows that logging out sends nothing.
        Assert.Equal(["create"], TakeAll().Select(asked => asked.Path.Split('/')[^1]));
    }

    /// <summary>
    /// The paths are matched by their ending, so `/migrate` covers `Migrate` and `MigrateV2` but
    /// not `/recoverAndMigrate`, which is refused separately at the end. The first migration is
    /// challenged once and sent again, which makes two requests. This challenge has no label, and
    /// must work without one.
    /// </summary>
    [Fact]
    public void Old_account_is_brought_over_once()
    {
        var migration = package.MigrationFlow!;
        var login = new LoginCredentials(AuthenticationMethod.LegacyAnon, "old", Secret);
        (refusedCall, category, refusals) = ("/migrate", "cvis.auth.securityChallenge", 1);
        detail = $$"""{"security_challenge_options":{"email_authcode":{"id":"{{Address}}"} } }""";
        Assert.True(Wait(() => migration.Migrate(login, [], false)).IsSuccessful);
        Assert.Equal(2, TakeAll().Count(asked => asked.Path.EndsWith("/migrate")));
        Assert.Equal(flow.Account, accounts.GetLastUsedAccount());

        (refusals, category, detail) = (1, "cvis.cvua.loginAttachedToDifferentUserAccount", "\"half {\"");
        // The detail is a string holding broken JSON, so the other account can't be read from it.
        // The conflict must still be reported, with null for that account. The second arm of
        // `Match` returns null, so a plain error would fail the comparison.
        Assert.Equal(new AttachConflict(login, null),
            Wait(() => migration.MigrateV2(login, [], false)).ErrorValue!.Match(conflict => conflict, _ => null!));
        refusals = 1;
        // The same refusal through `Migrate` comes back as an error message and not as a conflict
        // value.
        Assert.Equal("Migrate to CVIS failed due to Attach conflict",
            Wait(() => migration.Migrate(login, [], false)).ErrorInfo!.Message);
        (refusedCall, category, refusals) = ("/recoverAndMigrate", "cvis.auth.invalidExtToken", 1);
        Assert.Equal(LoginError.Unknown, Wait(() => migration.RecoverAndMigrate(login)).ErrorValue!.LoginError);
    }

    /// <summary>
    /// Missing arguments are turned down as failed preconditions, and so is a login after the
    /// package is disposed. Disposal has to come after the null checks, since it alone is enough to
    /// produce the same error. The request list is read at the end and covers all of these calls.
    /// </summary>
    [Fact]
    public void Nothing_is_sent_without_what_it_needs()
    {
        Assert.Equal(IdentityServiceErrorCategory.PreconditionFailure,
            Wait(identity.Recover(null!, "en_US")).ErrorValue!.Category);
        Assert.Equal(LoginError.Preconditions, Wait(flow.Login((SsoToken)null!, true)).ErrorValue!.LoginError);
        Assert.Equal(LoginError.Preconditions,
            Wait(package.MigrationFlow!.RecoverAndMigrate(null!)).ErrorValue!.LoginError);
        package.Dispose();
        Assert.Equal(LoginError.Preconditions, Wait(flow.Login(true)).ErrorValue!.LoginError);
        // Null, unlike the empty list after a logout, tells a disposed store from one without
        // accounts.
        Assert.Null(accounts.GetAccounts());
        Assert.Empty(TakeAll());
    }

    [Fact]
    public void New_account_may_come_with_consent_and_advertising_ids()
    {
        var ids =
            new Dictionary<AdvertisementIdentifier, string> { [AdvertisementIdentifier.GoogleAdvertisingId] = "g" };
        var created = Wait(() => identity.Create(null, "de_DE", false, ids)).SuccessValue!;
        // The null first argument leaves no key in the body, whereas the false opt-in is sent. The
        // text is compared whole, so the order of the keys counts as well.
        Assert.Equal("""{"locale":"de_DE","marketing_opt_in":false,"adv_metadata":[{"type":"goog_adv_id","id":"g"}]}""",
            TakeOne().Body);
        // What was created is written to JSON and parsed again, and must come back equal, consent
        // included.
        Assert.Equal(created, AccountCreated.Parse(Json.Serialize(created.ToJson())));
    }

    /// <summary>
    /// The two errors tell the cases apart. A page that isn't on the web is turned down with
    /// `Unknown`; the https page gets past that check and ends as cancelled, as `TypingPlayer` does
    /// nothing to solve a captcha.
    /// </summary>
    [Theory]
    [InlineData("/captcha/page", LoginError.Unknown)]
    [InlineData("file:///etc/passwd", LoginError.Unknown)]
    [InlineData("https://example.org/captcha", LoginError.SecuringCanceledLogin)]
    public void Only_a_page_of_the_web_is_shown_as_a_captcha(string page, LoginError expected)
    {
        player.Choice = SecurityMethodChoice.Captcha;
        var proof = Wait(() => flow.ResolveSecurityChallenge(new(null, null, null, new("id", page)), null));
        Assert.Equal(expected, proof.ErrorValue!.LoginError);
    }

    /// <summary>
    /// The leading number runs on across separate flows: creating an account takes 1 and 2, the
    /// e-mail login goes on with 3. The whole list is compared, so an additional step in either
    /// flow shifts the numbers and fails here.
    /// </summary>
    [Fact]
    public void Steps_are_numbered()
    {
        Wait(() => Do("create"));
        player.Address = "no address";
        Wait(() => Do("e-mail"));
        Assert.Equal(
            ["1 game_account create submit 10", "2 game_account create success 11",
             "3 email connect view 3", "4 email connect submit 4", "5 email connect fail InvalidEmailAddress 5"], counts.Counts);
        package.Tracking.FlowStep((AuthenticationMethod)99, (TrackFlowState)99, (TrackPromptAction)99);
        // Values outside the enums are still counted, under "unknown" names, and take the next
        // number.
        Assert.Equal("6 unknown_auth unknown_state unknown_action -7", counts.Counts.Last());
    }

    /// <summary>Types one code after the other, and goes back when there is none left.</summary>
    sealed class TypingPlayer : AuthenticationFlowCallbacksBase
    {
        /// <summary>
        /// The outer constant needs its class name here, because the property of the same name
        /// hides it.
        /// </summary>
        public string Address { get; set; } = AuthenticationFlowTests.Address;
        public string? Code { get; set; } = "123456";
        public SecurityMethodChoice Choice { get; set; } = SecurityMethodChoice.EmailAuth;
        public Queue<string> MoreCodes { get; } = [];
        public List<AuthSecretError> Refused { get; } = [];

        /// <summary>
        /// The callbacks start typing and return without awaiting it. An exception inside `Type` is
        /// therefore not seen by the flow and would show only as an operation that doesn't finish.
        /// </summary>
        public override void OnPromptUserAccountLogin(CorvaneAccountLoginFlow loginFlow) => _ = Type(loginFlow);
        public override void OnPromptEmailChange(CorvaneAccountLoginFlow loginFlow) => _ = Type(loginFlow);
        public override void OnPromptAuthCode(CorvaneAccountAuthCodeFlow authCodeFlow) => _ = Type(authCodeFlow);

        async Task Type(CorvaneAccountLoginFlow loginFlow)
        {
            var result = await loginFlow.SubmitIdentifier(Address);
            // A refused address is handed back through `Fail`, which ends the login with that
            // error; the player doesn't try a second address.
            if (!result.IsSuccessful) loginFlow.Fail(result.ErrorInfo!);
        }

        async Task Type(CorvaneAccountAuthCodeFlow authCodeFlow)
        {
            // `Code` is read afresh at each prompt, while `MoreCodes` is used up for good. With
            // 123456 and a queue of 654321, two codes are tried and then the prompt is cancelled;
            // a null `Code` cancels at once, whatever is queued.
            for (var code = Code; code is not null; code = MoreCodes.TryDequeue(out var next) ? next : null)
            {
                var result = await authCodeFlow.SubmitCode(code);
                if (result.IsSuccessful) return;
                Refused.Add(result.ErrorValue);
            }
            authCodeFlow.Cancel();
        }

        public override Task<SecurityMethodChoice> OnHandleSecurityChallenge(string? identifier,
            SecurityChallengeInfo info) =>
            Task.FromResult(Choice);
    }

    sealed class Channel : LoginChannelBase
    {
        public int LogOuts { get; private set; }
        public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.Facebook;
        public override bool SupportsFrictionless => false;
        public override Task<bool> IsAuthenticated => Task.FromResult(true);

        public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login() =>
            Task.FromResult(Result<LoginCredentials, LoginChannelErrorInfo>.Success(
                new(AuthenticationMethod.Facebook, null, Secret)));

        public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() => Login();

        public override Task<Result<LoginChannelErrorInfo>> Logout()
        {
            // The count is how the refusal theory sees that a failed attach has signed the player
            // out of the network again.
            LogOuts++;
            return Task.FromResult(Result<LoginChannelErrorInfo>.Success());
        }
    }
}
