/*
 * Drives the sign-in through the screens of the game against a real server: guests, e-mail
 * addresses, logging out, expired sessions, deleted and refused accounts, and failing lines. Each
 * test waits with Reach for a screen, acts with Click and Type, and then compares PlayerId with
 * the one it noted before to see whether the account was kept or replaced. Faults are set through
 * the game's line, and the server's own clock is moved by requests to it. Codes come from the
 * server's mailbox, so a code has to be requested before MailedCode can read it.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Backend.Tests;
using Corvane.Account;

namespace Journeys.Tests;

/// <summary>
/// From the first picture to the home screen, for every kind of player, and with everything going wrong that can.
/// </summary>
public sealed partial class SignInJourney : IAsyncLifetime
{
    /// <summary>
    /// Each test gets its own instance of the class and so its own server. A clock moved forward or
    /// a mail sent in one test is unknown to the others.
    /// </summary>
    readonly RunningServer server = new();
    /// <summary>
    /// Created in InitializeAsync, because the server has to be running first.
    /// </summary>
    GameWithoutWindow game = null!;

    /// <summary>
    /// Needs a session, so it is read only after a screen has been reached that comes with one.
    /// </summary>
    static long PlayerId => Pictaro.App.Game.Cvk.ServiceClient.Session!.PlayerId.Value;

    public async ValueTask InitializeAsync()
    {
        await server.InitializeAsync();
        game = new(server);
    }

    public async ValueTask DisposeAsync()
    {
        // The game goes first, as it still talks to the server.
        game.Dispose();
        await server.DisposeAsync();
    }

    /// <summary>
    /// The path doubles as the message of a failure, which so names the screen that did not come.
    /// </summary>
    void Reach(string path, double seconds = 20) => Assert.True(game.Host.WaitUntil(() => Shows(path), seconds), path);

    /// <summary>
    /// An object that exists but is hidden, itself or through a parent, counts as not shown.
    /// </summary>
    static bool Shows(string path) => Scene.Current.Find(path) is { ActiveInTree: true };

    /// <summary>Not before what was there has faded away.</summary>
    void Click(string path)
    {
        game.Host.Advance(0.5);
        game.Host.Click(Scene.Current.Find(path)!);
    }

    void LogOut()
    {
        // Showing the popup over a screen still loading would not work as a player's logout does,
        // so home is awaited first.
        Reach("HomeScreen");
        PopupManager.Instance.Show("allLogout");
        Click("Buttons/LogOut");
        Reach("LoginScreen/Guest");
    }

    void Type(string path, string text)
    {
        Click(path);
        game.Host.Type(text);
    }

    /// <summary>
    /// Reads the first mail of the list and leaves it there, so calling it again without a new mail
    /// gives the same code.
    /// </summary>
    async Task<string> MailedCode()
    {
        var mails = (await server.SendAsHost("GET", "mailbox.json")).Json.AsArray();
        return SixDigits().Match(mails[0]!["text"]!.GetValue<string>()).Value;
    }

    /// <summary>Somebody has played on another computer, and can be found by his address.</summary>
    async Task<JsonNode> SignUpWithAddress()
    {
        const string login =
            """{"login":{"type":"EMAIL_AUTHCODE","id":"ann@example.org","secret":"typed"},"locale":"en_US"}""";
        await server.Send("POST", "cvis/v3/app/5002714/auth_code/request", login);
        // The account is created with the text of the first request, in which the mailed code
        // takes the place of the secret. The code is valid only because the request before it had
        // it sent.
        return (await server.Send("POST", "cvis/v2/app/5002714/account/create", login.Replace("typed", await MailedCode()))).Json["data"]!;
    }

    /// <summary>
    /// Finds the first six digits in a row, so the mail may not hold another such number before the
    /// code.
    /// </summary>
    [GeneratedRegex(@"\d{6}")]
    private static partial Regex SixDigits();

    [Fact]
    public async Task Guest_comes_home_again_and_takes_the_account_along()
    {
        Reach("HomeScreen");
        // The first start makes a guest account without asking; the id is kept to recognise it
        // later.
        var guest = PlayerId;

        game.Restart();
        Reach("LoginScreen/Guest");
        Click("LoginScreen/Guest");
        Reach("HomeScreen");
        // The choice of guest after a restart takes up the account stored here and does not make a
        // new one.
        Assert.Equal(guest, PlayerId);

        // An address makes the account one that can be found again.
        GameStateManager.GoToCorvaneEmailSignUpScreen();
        Type("EmailSignUpScreen/Address", "ann@example.org");
        Click("EmailSignUpScreen/GetCode");
        // An address without an account is confirmed before the code is sent. On the second
        // computer below the address is known and the code screen follows at once.
        Reach("Buttons/Yes");
        Click("Buttons/Yes");
        Reach("AuthCodeScreen");
        Type("AuthCodeScreen/Code", await MailedCode());
        Click("AuthCodeScreen/Verify");
        Reach("HomeScreen");
        Assert.True(Pictaro.App.Game.Cvk.Authentication.Flow.Account!.UserAccount!.Email!.Verified);

        // Attribution hears of it, but no report holds the address or the code.
        Pictaro.App.Game.Instance.EnableInstallAttribution();
        // Gives the reports time to reach the server before they are read there.
        game.Host.Advance(6);
        var token = Pictaro.App.Game.Cvk.ServiceClient.Session!.Token;
        var reports = (await server.Send("GET", "track/recent", token: token)).Text;
        Assert.Contains("af_complete_registration", reports);
        // The code is looked for as a whole quoted text, with the closing quotation mark escaped
        // as it is inside a nested report. Six digits within a longer number, such as a time,
        // therefore do not count.
        Assert.DoesNotMatch($@"example\.org|""{await MailedCode()}\\""", reports);

        // Another computer knows nothing of it until the address is typed there.
        Engine.Prefs.DeleteAll();
        game.Restart();
        Reach("HomeScreen");
        // With the stored preferences gone the program starts as a new guest, who has to differ
        // from the first for the later comparison to mean anything.
        Assert.NotEqual(guest, PlayerId);
        GameStateManager.GoToCorvaneEmailSignUpScreen();
        Type("EmailSignUpScreen/Address", "ann@example.org");
        Click("EmailSignUpScreen/GetCode");
        Reach("AuthCodeScreen");
        // The code has already been mailed when the server's clock moves on, and it must still be
        // accepted.
        await server.Send("POST", "clock/advance/60");
        Type("AuthCodeScreen/Code", await MailedCode());
        Click("AuthCodeScreen/Verify");
        Reach("LoadingScreen");
        // An address alone does not lead past the offer to connect.
        Reach("LoginScreen");
        // The address has led back to the first guest's account, in place of the one made on this
        // computer.
        Assert.Equal(guest, PlayerId);
    }

    [Fact]
    public async Task Wrong_codes_and_going_back_leave_everything_as_it_was()
    {
        // The address has to belong to an account already, so that entering it leads straight to
        // the code.
        await SignUpWithAddress();
        Reach("HomeScreen");
        var player = PlayerId;
        GameStateManager.GoToCorvaneEmailSignUpScreen();
        // Without an at sign the address is refused on the spot. The rest is typed afterwards into
        // the same field, which has kept its text.
        Type("EmailSignUpScreen/Address", "ann");
        Click("EmailSignUpScreen/GetCode");
        Reach("AuthenticationErrorPopUp");
        Click("Buttons/Okay");
        Type("EmailSignUpScreen/Address", "@example.org");
        Click("EmailSignUpScreen/GetCode");
        Reach("AuthCodeScreen");
        Type("AuthCodeScreen/Code", "wrong");
        Click("AuthCodeScreen/Verify");
        game.Host.Advance(1);
        Assert.True(Scene.Current.Find("AuthCodeScreen/Code")!.Get<TextInput>()!.IsWrong);
        Click("AuthCodeScreen/Top/Back");
        game.Host.Advance(1);
        Assert.True(Shows("EmailSignUpScreen") && !Shows("AuthenticationErrorPopUp"));
        // The button has to be usable again after going back, or no new code could be requested.
        Assert.True(Scene.Current.Find("EmailSignUpScreen/GetCode")!.Get<PushButton>()!.Interactable);
        game.Host.Press(Key.Escape);
        Reach("HomeScreen");
        // Neither the wrong code nor leaving may change the player or tie the address to him.
        Assert.Equal((player, true), (PlayerId, Pictaro.App.Game.Cvk.Authentication.Flow.Account!.IsAnonymous));
    }

    [Fact]
    public void A_code_that_cannot_be_checked_at_all_is_answered()
    {
        Reach("HomeScreen");
        // One of the two callbacks throws at once and the other returns a cancelled task, so both
        // ways of breaking off are met.
        var prompt = new CorvaneAccountAuthCodeFlow(AuthenticationMethod.CorvaneEmailAuthCode,
            Pictaro.App.Game.Cvk.Authentication.Tracking, "ann@example.org", AuthContext.Recover,
            _ => throw new OperationCanceledException(),
            () => Task.FromCanceled<Result<IdentityServiceError>>(new(true)));
        GameStateManager.GoToCorvaneEmailAuthCode(prompt);
        Click("AuthCodeScreen/SendAgain");
        // Sending again has been cancelled, and the button may not stay locked because of it.
        Assert.True(Scene.Current.Find("AuthCodeScreen/SendAgain")!.Get<PushButton>()!.Interactable);
        Type("AuthCodeScreen/Code", "123456");
        Click("AuthCodeScreen/Verify");
        Reach("AuthenticationErrorPopUp");
        Assert.Equal([Texts.T("Email_Auth_Aborted")],
            new PlayingHere(game.Host).Texts("AuthenticationErrorPopUp/Window/Box/Text"));
    }

    [Fact]
    public async Task A_strangers_server_cannot_have_the_player_type_a_code()
    {
        await SignUpWithAddress();
        Reach("HomeScreen");
        var login = new LoginCredentials(AuthenticationMethod.CorvaneEmailAuthCode, "ann@example.org", null);
        foreach (var isVisit in new[] { true, false })
        {
            // The setting is static, so it is on only for the restart and is reset before anything
            // can fail.
            AppSettings.IsVisit = isVisit;
            game.Restart();
            AppSettings.IsVisit = false;
            Reach("LoginScreen/Guest");
            // Not awaited: the login goes on only while the host is stepped, and it would wait for
            // a code that nobody types.
            _ = Pictaro.App.Game.Cvk.Authentication.Flow.Login(login, false);
            game.Host.Advance(1);
            // The same login opens the code screen on an ordinary start and must not open it on a
            // visit.
            Assert.Equal(!isVisit, Shows("AuthCodeScreen"));
        }
    }

    [Fact]
    public void Whoever_logs_out_is_forgotten_here()
    {
        Reach("HomeScreen");
        var player = PlayerId;
        // Any value will do as a trace of the old player; logging out has to clear it with
        // everything else.
        Engine.Prefs.SetInt("left over", 1);
        LogOut();
        Assert.False(Engine.Prefs.Has("left over"));
        Click("LoginScreen/Guest");
        Reach("HomeScreen");
        Assert.NotEqual(player, PlayerId);
        // Only the new guest may be stored, with nothing left of the one who logged out.
        Assert.Single(new AccountStorePreferences(new VaeloPreferences(), GameConstants.AppId).GetAccounts()!);
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public void Whoever_logs_out_cannot_let_go_of_his_login_at_the_same_time()
    {
        Reach("HomeScreen");
        // Set up before the change that causes the save, so that it is this save that is held.
        game.HoldNext(request => request.Contains("playerBlob"));
        PlayerManager.Instance.SetFTUECompleted("any");
        PopupManager.Instance.Show("allLogout");
        Click("Buttons/LogOut");
        Assert.True(game.Host.WaitUntil(() => game.Host.IsCallHeld));
        // While the save is held the loading indicator has to be up, which keeps the player from
        // pressing anything else.
        Assert.True(PopupManager.Instance.IsPopUpActive(LoadingIndicatorPopup.Id));
        game.LetGo();
        Reach("LoginScreen/Guest");
    }

    [Fact]
    public void Whoever_cannot_be_signed_in_is_back_at_the_choice_and_knows_why()
    {
        LogOut();
        // Fails every request, so the sign-in cannot succeed until the line is restored below.
        game.Line.Choose = _ => Fault.Error;
        Click("LoginScreen/Guest");
        Reach("AuthenticationErrorPopUp");
        game.Line.Choose = _ => null;
        Click("AuthenticationErrorPopUp/Window/Box/Buttons/Okay");
        Click("LoginScreen/Guest");
        Reach("HomeScreen");
    }

    /// <summary>Nothing answers from this request on.</summary>
    [Theory]
    [InlineData("Guest", "")]
    [InlineData("Guest", "account/create")]
    [InlineData("Guest", "Blob")]
    [InlineData("Connect", "social/identities")]
    [InlineData("Connect", "game_account/exists")]
    public void A_choice_on_the_login_screen_is_carried_out_as_soon_as_the_line_is_back(string choice, string request)
    {
        LogOut();
        var isCut = false;
        // Once the named request has been seen, isCut stays true and everything after it is cut
        // too. With account/create, the requests before it still get through, and from that one on
        // nothing does.
        game.Line.Choose = asked => (isCut |= asked.Contains(request)) ? Fault.Cut : null;
        Click("LoginScreen/" + choice);
        if (choice == "Connect") new PlayingHere(game.Host).SignIn("New", "Ann");
        Reach("NoInternetConnection");
        // The outage lasts longer than a short retry would cover, so the choice has to be
        // remembered until the line is back.
        game.Host.Advance(60);
        game.Line.Choose = _ => null;
        Reach("HomeScreen", 60);
        Assert.False(Shows("AuthenticationErrorPopUp"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_session_that_has_run_out_is_renewed_unnoticed(bool isNoticedByLine)
    {
        Reach("HomeScreen");
        var (client, line) = (Pictaro.App.Game.Cvk.ServiceClient, Pictaro.App.Game.Cvk.Palvin);
        var session = client.Session!;
        Assert.True(game.Host.WaitUntil(() => line.IsAuthenticated));
        var signIns = 0;
        // Counts the renewals, since several refused requests must lead to only one.
        game.Line.Watch = (request, _) => signIns += request.Contains("token/refresh") ? 1 : 0;
        // Moves only the server's clock, so the server regards the session as run out while the
        // client has not yet noticed.
        await server.Send("POST", "clock/advance/90000");
        // Either the standing connection meets the refusal first, on reconnecting, or five
        // simultaneous requests do. Each of those five must still be answered with 200.
        if (isNoticedByLine) game.Do(line.ForceReconnect);
        else
            Assert.All(game.Play(() => Task.WhenAll(Enumerable.Range(0, 5).Select(_ => Ask()))),
                answer => Assert.Equal(200, answer.Response!.Status));
        // A renewal puts a new session object into the client, so comparing references shows that
        // it has happened. The old object is still used afterwards to check that the player is the
        // same.
        Assert.True(game.Host.WaitUntil(() => client.Session != session && line.IsAuthenticated));
        Assert.Equal((true, session.PlayerId.Value, 1), (Shows("HomeScreen"), PlayerId, signIns));
        Assert.Empty(game.TakeErrors());

        Task<ServiceClientResult<string>> Ask() =>
            client.RequestString("px-lambda:release-1/blob/inboxBlob", WebMethod.Get);
    }

    [Fact]
    public async Task Deleted_account_gives_way_to_a_new_one()
    {
        Reach("HomeScreen");
        var player = PlayerId;
        var client = Pictaro.App.Game.Cvk.ServiceClient;
        var pin = game.Play(() => new ComplianceService(client).PlayerGeneratePin()).SuccessValue!.Pin;
        // The deletion is asked for first and confirmed second, both with the pin the player
        // fetched while signed in.
        foreach (var step in new[] { "ask", "confirm" })
            await server.Send(
                "POST", "portal/deletion", $$"""{"player":"{{player}}","pin":"{{pin}}","step":"{{step}}"}""");
        game.Restart();
        Reach("LoadingScreen");
        // Others at this computer may want to sign in.
        Reach("LoginScreen/Connect");
        Click("LoginScreen/Guest");
        Reach("HomeScreen");
        Assert.NotEqual(player, PlayerId);
    }

    [Theory]
    [InlineData("", null, "Invalid_Email_Address")]
    [InlineData("ann@example.org", Fault.Damaged, "Authentication_Method_Failure")]
    public void An_address_that_leads_nowhere_is_answered(string address, Fault? fault, string text)
    {
        Reach("HomeScreen");
        // Only the question whether the address exists is disturbed. Where fault is null every
        // request gets through, and the refusal comes from the address itself.
        game.Line.Choose = request => request.Contains("user_account/exists") ? fault : null;
        GameStateManager.GoToCorvaneEmailSignUpScreen();
        Type("EmailSignUpScreen/Address", address);
        Click("EmailSignUpScreen/GetCode");
        Reach("AuthenticationErrorPopUp");
        // The expected text is built from the same table of texts, with the name of the method
        // filled in.
        Assert.Equal([Texts.T(text, Texts.T("Method_Email"))],
            new PlayingHere(game.Host).Texts("AuthenticationErrorPopUp/Window/Box/Text"));
    }

    [Fact]
    public async Task A_start_that_ends_on_the_login_screen_is_a_session()
    {
        var player = await server.SignUp();
        Assert.True(game.Start(player));
        Reach("LoginScreen");
        // The session has to be counted although the home screen is never reached.
        Assert.Equal(1, Pictaro.Player.PlayerManager.Instance.SessionDaySessionCount);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Account_that_is_refused_for_good_leaves_a_way_on(bool hasSignOnToken)
    {
        var account = await SignUpWithAddress();
        // The token is taken from another new player, so it does not fit the remembered account
        // and the server refuses it.
        account["cvis_token"]!["token"] = (await server.SignUp()).Token;
        var refused = new Player(server, account);
        GameWithoutWindow.Remember(refused);
        // Saved before the restart, since that is when the program looks for a way to sign in.
        if (hasSignOnToken)
            Pictaro.App.Game.Cvk.Authentication.SsoTokenStore.Save(
                SsoTokenInfo.Parse((Dictionary<string, object?>)Json.Deserialize(account.ToJsonString())!)!);
        game.Restart();
        Reach("AuthenticationErrorPopUp", 60);
        Click("AuthenticationErrorPopUp/Window/Box/Buttons/Okay");
        Click("LoginScreen/Guest");
        Reach("HomeScreen");
        // With the sign-on token the way on leads back to the same account; without it, to another
        // one.
        Assert.Equal(hasSignOnToken, refused.Id == PlayerId);
    }

    [Theory]
    [InlineData("", Fault.Cut, "NoInternetConnection")]
    [InlineData("cvis/", Fault.Error, "LoadingScreen/ContactUs")]
    [InlineData("gameListBlob", Fault.Error, "LoadingScreen/ContactUs")]
    [InlineData("gameListBlob", Fault.Expired, "LoadingScreen/ContactUs")]
    [InlineData("finderDoc", Fault.Expired, "LoadingScreen/ContactUs")]
    public void What_is_away_for_a_minute_is_waited_for_with_growing_pauses(string path, Fault fault, string shown)
    {
        Reach("HomeScreen");
        game.Host.Advance(15);
        game.Line.Choose = request => request.Contains(path) ? fault : null;
        var starts = 0;
        // Counts the starts by their log line. It is attached before the restart, so the first one
        // is included.
        Engine.MessageLogged += Count;
        game.Restart();
        game.Host.Advance(0.5);
        Assert.False(Shows("LoadingScreen/ContactUs"), "Nobody has waited yet.");
        // Together with the half second before, this makes a full minute of failure.
        game.Host.Advance(59.5);
        // Detached before the remaining checks, because the event is static and would otherwise
        // keep the handler.
        Engine.MessageLogged -= Count;
        Assert.True(Shows(shown));
        // A retry at a fixed pause of one second would give about sixty starts in this minute; at
        // most seven are allowed, and at least one is required.
        Assert.InRange(starts, 1, 7);
        game.Line.Choose = _ => null;
        Reach("LoginScreen", 60);

        void Count(string text, string trace, LogKind kind) => starts += text.StartsWith("loading_screen") ? 1 : 0;
    }
}
