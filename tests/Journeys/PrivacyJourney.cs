/*
 * Plays through consent, age gate, account deletion, suspension, names, reports and the connecting
 * of an account, with the real client in this process and a server of its own for each test. The
 * player clicks and reads the screen, while the tests also ask the managers and the server
 * directly, to see that both agree with what is shown. Faults come from game.Line.Choose, which
 * returns null for a request that may pass and stays in place until it is replaced. Start brings a
 * new player home, Somebody makes another who exists on the server alone, and StaysAt proves that
 * a popup can't be passed.
 */
using Backend.Tests;
using Pictaro.Account;
using Pictaro.Records;
using Pictaro.Social;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>
/// What the player is asked and may ask for, and that every popup that waits for the server tells the truth.
/// </summary>
public sealed class PrivacyJourney : IAsyncLifetime
{
    /// <summary>
    /// Settings, accounts and the clock that Pass moves belong to this server, so no test disturbs
    /// another.
    /// </summary>
    readonly RunningServer server = new();
    GameWithoutWindow game = null!;
    Playing player = null!;

    /// <summary>
    /// The order matters: the game needs a running server, and the player needs the game's host to
    /// click on.
    /// </summary>
    public async ValueTask InitializeAsync()
    {
        await server.InitializeAsync();
        game = new(server);
        player = new PlayingHere(game.Host);
    }

    public async ValueTask DisposeAsync()
    {
        game.Dispose();
        await server.DisposeAsync();
    }

    [Fact]
    public async Task Terms_are_asked_once_per_version_and_a_child_waits_until_its_time_is_over()
    {
        server.Edit(("tosppVersion", 1));
        server.SwitchOn("regional_age_gate");
        Assert.True(game.Start(await server.SignUp()));
        StaysAt("GDPRWelcome");
        player.Click("Buttons/Accept");
        // The first range is the child's. Its answer has to survive the restart below, or the
        // child could simply choose again.
        player.Click("Ranges/Range0");
        player.Click("Buttons/Continue");
        player.Do("wait 1");
        game.Restart();
        StaysAt("AgeGateBlockedPopup");
        player.Click("Buttons/Update");
        // The button leads neither back to the ranges nor to the terms while the time runs.
        Assert.False(Shows("RegionalAgeGatePopup") || Shows("GDPRWelcome"));

        // The block lasts a day: after 86400 - 3600 = 82800 seconds it still holds, and the 3600
        // that follow complete it.
        await server.Pass(86400 - 3600);
        game.Restart();
        StaysAt("AgeGateBlockedPopup");
        await server.Pass(3600);
        var button = Texts.T("regional_age_gate_blocked_button");
        // The popup stays open when the time is over and merely gets another button, so the text
        // is awaited before the click. That click then leads to the ranges again.
        player.WaitUntil(() => player.Texts("Buttons/Update").Contains(button), button);
        player.Click("Buttons/Update");
        player.Click("Ranges/Range1");
        player.Click("Buttons/Continue");
        player.Do("gone RegionalAgeGatePopup");
        game.ReachHome();

        // A higher version asks a player who has agreed before, and does so with a popup of its
        // own.
        server.Edit(("tosppVersion", 2));
        server.SwitchOn("regional_age_gate");
        game.Restart();
        player.Click("GDPRWelcomeBack/Window/Box/Buttons/Accept");
        player.Do("gone GDPRWelcomeBack");
        game.ReachHome();
    }

    [Fact]
    public async Task Every_link_leads_to_a_page_and_the_portal_decides_about_the_account()
    {
        server.SwitchOn("ccpa_all_games");
        var me = await Start();
        player.Click("Home/TopBar/Settings");
        player.Do("drag 0.3 540 1500 540 500");
        foreach (var link in new[] { "Help", "Follow", "Terms", "Privacy", "DataSale", "DeleteAccount" })
        {
            // Counted anew for each link, since the list of opened pages keeps growing.
            var opened = game.Host.Opened.Count;
            player.Click("Settings_Help_HeadingCard/" + link);
            // A second click right after the first must not open the page twice. The wait of a
            // second gives a late one time to show up before the count is compared.
            player.Do("click Settings_Help_HeadingCard/" + link);
            player.WaitUntil(() => game.Host.Opened.Count > opened, link);
            player.Do("wait 1");
            Assert.Equal(opened + 1, game.Host.Opened.Count);
            // Takes the path without its leading slash and without the query, and asks the server
            // whether there is such a page.
            Assert.Equal(200, (await server.Send("GET", new Uri(game.Host.Opened[^1]).AbsolutePath[1..])).Status);
        }
        // "DeleteAccount" is last in the list, so the last page opened is the one whose address is
        // checked.
        Assert.Matches($@"/player/{me.Id}/request/delete\?playerPin=\d+&locale=en_US&deleteAccount=true&once=true$",
            game.Host.Opened[^1]);
        player.Click("Settings_Help_HeadingCard/MyData");
        player.WaitUntil(() => ComplianceManager.Instance.Pin is not null, "the PIN");
        // Kept for the portal, because the manager's own value need not outlast the restarts and
        // the change of player.
        var pin = ComplianceManager.Instance.Pin;
        player.Do("key Escape");
        player.Do("gone GDPRPersonalDataRequest");

        await Portal("sale", "\"allowed\":false");
        // The choice was made outside the game, which takes notice of it on the way out of the
        // settings.
        player.Click("SettingScreen/Top/Back");
        player.WaitUntil(() => ComplianceManager.Instance.IsCCPAOptedOut, "the choice");

        await Portal("deletion", "\"step\":\"ask\"");
        game.Restart();
        StaysAt("GDPRAccountBlocked");
        // When the state of the account can't be read, the block must hold, or a failing request
        // would open the way in.
        game.Line.Choose = request => request.Contains("getUserAttributes") ? Fault.Error : null;
        game.Restart();
        StaysAt("GDPRAccountBlocked");
        game.Line.Choose = _ => null;
        await Portal("deletion", "\"step\":\"confirm\"");
        game.Restart();
        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        // The confirmed deletion ends the old account for this device: the guest gets a new
        // number, and the stored PIN of the old one is gone.
        Assert.NotEqual(me.Id, LambdaService.PlayerId);
        Assert.False(new VaeloPreferences().HasKey($"compliance_pin_{GameConstants.AppId}_{me.Id}"));

        // Sends a form as the portal's page does. The player and his PIN go with it, and "more" is
        // put in as raw JSON members, so it has to bring its own quotes.
        async Task Portal(string page, string more) =>
            Assert.Equal(200, (await server.Send("POST", "portal/" + page,
                $$"""{"player":"{{me.Id}}","pin":"{{pin}}",{{more}}}""")).Status);
    }

    [Fact]
    public async Task A_game_goes_with_the_account_of_the_opponent()
    {
        var other = await Somebody("\"playerName\":\"Ann\"");
        await Start();
        player.StartGameWith("Ann");
        player.DrawAndSend();
        Assert.True(Shows("Card_Ann"));

        var pin = (await other.Send("POST", $"compliance/v1/apps/1/players/{other.Id}/pin", "{}")).Json["data"]!["pin"];
        // Deletion takes two steps in this order; asking alone leaves the account blocked but
        // present.
        foreach (var step in new[] { "ask", "confirm" })
            await server.Send("POST", "portal/deletion",
                $$"""{"player":{{other.Id}},"pin":"{{pin}}","step":"{{step}}"}""");
        game.Restart();
        game.ReachHome();
        Assert.Empty(Pictaro.Turns.GameListManager.Instance.GetGameIdsForPlayerIds([other.Id]));
    }

    [Fact]
    public async Task A_suspended_player_stays_outside_and_is_told_his_number()
    {
        var me = await server.SignUp();
        SetStatus("suspend");
        // Nor does a disk that refuses let him in.
        var obstacle = Directory.CreateDirectory(Path.Combine(Engine.DataFolder, "preferences.json.new"));
        // A folder stands where the new preferences would be written, so saving them fails during
        // this start.
        Assert.True(game.Start(me));
        StaysAt("GDPRAccountSuspended");
        obstacle.Delete();
        Assert.Contains($"{me.Id}", player.Texts("GDPRAccountSuspended/Window/Box/Player")[0]);
        // The popup has to notice this by itself, as the game is not started again.
        SetStatus("live");
        player.Do("gone GDPRAccountSuspended");
        game.ReachHome();

        // Whoever is in the middle of the game does not go on either.
        await Close(true);
        player.Do("wait CSAccountSuspended 30");
        // Nor by another program. What others leave for him is there when he comes back.
        Assert.Equal(403, (await me.Act("on_zero_bomb_purchase")).Status);
        // An older game first stores his events, and only then reads why it can't begin.
        Assert.Equal(200, (await me.Save("eventListBlob", "{}")).Status);
        var friend = await server.SignUp();
        // Begun past the game while he is suspended, so that something is waiting for him at his
        // return.
        await new RawGame(friend, me).Begin();
        game.Restart();
        player.Click("LoginScreen/Guest");
        player.Do("wait CSAccountSuspended");
        player.Do("key Escape");
        player.Do("wait 1");
        Assert.True(Shows("CSAccountSuspended") && !Shows("HomeScreen"));
        await Close(false);
        player.Do("wait HomeScreen");
        player.Do("gone CSAccountSuspended");
        // The friend's game was kept for him and appears after the suspension is lifted, without
        // another start.
        Assert.True(game.Host.WaitUntil(
            () => Pictaro.Turns.GameListManager.Instance.GetGameIdsForPlayerIds([friend.Id]).Any()));

        // Writes straight into the data file and has no WHERE, so it changes all accounts. It is
        // called while there is just the one.
        void SetStatus(string status) => RunningServer.Sql(server.DataFile, $"UPDATE accounts SET status = '{status}'");

        // Suspends or restores through the host's own request, unlike SetStatus. The answer lists
        // him after a suspension and no longer after he is restored.
        async Task Close(bool isClosed)
        {
            var listed = await server.SendAsHost("POST", $"reports/{me.Id}/{(isClosed ? "suspend" : "restore")}");
            // Nobody has reported him, but he can be let back in.
            Assert.Equal(isClosed, listed.Text.Contains($"{me.Id}"));
        }
    }

    [Fact]
    public async Task A_name_that_will_not_do_gets_its_answer()
    {
        await Somebody("\"playerName\":\"Taken\"");
        var me = await Start();
        player.Click("Home/TopBar/Picture");
        player.Click("BasicStats/Edit");
        // Each row holds the name typed, the one request that fails, and the end of the text's
        // key. "tAKEN" and its full-width form both count as "Taken", and a name of 23 characters
        // is Refused rather than Long, so words are judged before length. The last two pass the
        // checks and fail at the server.
        foreach (var (name, failing, answer) in new[]
        {
            ("  ", "", "Empty"), ("ab", "", "Short"), (new string('a', 19), "", "Long"), ("two words", "", "Invalid"),
            ("___", "", "Invalid"), ("😀😀😀", "", "Invalid"), ("a\"b'c", "", "Invalid"), ("shit", "", "Refused"),
            ("tAKEN", "", "Already_Taken"), ("ｔａｋｅｎ\u3000", "", "Already_Taken"),
            ("player_20000000099", "", "Already_Taken"), ("shit_and_then_some_more", "", "Refused"),
            ("शर्मा7", "POST px-lambda:release-1/blob/finderDoc", "Failed"),
            ("Free", "PUT px-lambda:release-1/blob/finderDoc", "Failed"),
        })
        {
            // The whole request is compared, method included, so "" matches none and lets the row
            // run undisturbed.
            game.Line.Choose = request => request == failing ? Fault.Error : null;
            // Selects what the row before has left, so that typing replaces it.
            game.Host.Press(Key.A, control: true);
            game.Host.Type(name);
            player.Do("wait 0.1");
            // Typing has to clear the old answer, or the check below could be met by the error of
            // the row before.
            Assert.Empty(player.Texts("EditUsernamePopup/Window/Box/Error"));
            player.Click("Buttons/Save");
            player.Do("wait 0.1");
            player.Do("gone LoadingIndicatorPopup 60");
            Assert.Equal([Texts.T("User_Name_Edit_" + answer)], player.Texts("EditUsernamePopup/Window/Box/Error"));
        }
        game.Line.Choose = _ => null;
        // An update without changes shows that the refused names have not stuck: he still has
        // "player_" and his number. That is also why "player_20000000099" counts as taken.
        Assert.True(game.Play(() => FinderManager.Instance.UpdateSelfPlayerDocument([])));
        Assert.Equal("player_" + me.Id, FinderManager.Instance.GetPlayerDetails(me.Id)!.PlayerName);
    }

    /// <summary>The game has begun anew since.</summary>
    [Fact]
    public async Task A_profile_waits_for_its_own_figures_when_older_ones_come_first()
    {
        var friend = await Somebody("\"level\":2");
        await Start();
        // All three calls run in one go, so the first request is still on its way when Initialize
        // begins anew. Its answer then comes ahead of the one the profile waits for.
        game.Do(() =>
        {
            PlayerProfileManager.Instance.GetPlayerProfileData(friend.Id);
            PlayerProfileManager.Instance.Initialize();
            GameStateManager.GoToProfileOf(friend.Id);
        });
        Assert.True(game.Host.WaitUntil(() => Shows("Actions/Report")));
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public async Task A_report_or_block_that_has_failed_says_so_and_can_be_tried_again()
    {
        var pest = await Somebody("\"playerPictureUrl\":\"/mailbox.json\"");
        await Start();
        // Becomes true when a request for the picture's address goes out while the hook of
        // FailsOnce is set.
        var isFetched = false;
        game.Do(() => GameStateManager.GoToProfileOf(pest.Id));
        player.Click("Actions/Report");
        FailsOnce("ReportPlayerPopup", "Report", "csreport");
        player.Click("ReportPlayerConfirmationPopup/Window/Box/Buttons/Block");
        FailsOnce("BlockPlayerPopup", "Block", "blockList");
        Assert.False(isFetched);
        // Asked after a restart, so the answer rests on what was stored and not on what the popup
        // has set in memory.
        Assert.True(IsBlockedAtNextStart());

        game.Line.Choose = request => request.Contains("blockList") ? Fault.Error : null;
        // A failed attempt has to report false, and the same call must succeed once the line is
        // whole.
        Assert.False(game.Play(() => FriendManager.Instance.UnBlock(pest.Id)));
        game.Line.Choose = _ => null;
        Assert.True(game.Play(() => FriendManager.Instance.UnBlock(pest.Id)));
        Assert.False(IsBlockedAtNextStart());

        void FailsOnce(string popup, string button, string failing)
        {
            // The first pass fails and must leave the popup open with its message, because the
            // second clicks the same button there. The second passes and must show no failure.
            foreach (var fault in new Fault?[] { Fault.Error, null })
            {
                // The |= keeps a fetch once seen. Requests without the failing part pass in both
                // rounds.
                game.Line.Choose = request =>
                    (isFetched |= request.Contains("mailbox")) || !request.Contains(failing) ? null : fault;
                player.Click($"{popup}/Window/Box/Buttons/{button}");
                player.Do("gone LoadingIndicatorPopup 60");
                player.Do("wait 0.5");
                Assert.Equal(fault != null, Shows(popup + "/Window/Box/Failure"));
            }
        }

        bool IsBlockedAtNextStart()
        {
            game.Restart();
            game.ReachHome();
            return FriendManager.Instance.IsFriendBlocked(pest.Id);
        }
    }

    [Theory]
    [InlineData("social/identities", Fault.Damaged, "SocialLoginPopup/Window/Box/Buttons/Connect")]
    [InlineData("on_fb_connect", Fault.Damaged, null)]
    [InlineData("on_fb_connect", Fault.Error, "GenericInfoPopup/Window/Box/Buttons/Okay")]
    public async Task Connecting_is_rewarded_once_whatever_is_lost(string lost, Fault fault, string? tryAgain)
    {
        var me = await Start();
        var coins = PlayerManager.Instance.Coins;
        // With a null in tryAgain the fault stays in place to the end, and the game has to get
        // over it without the player. Otherwise the named button must appear, and it is clicked
        // after the line is whole again.
        game.Line.Choose = request => request.Contains(lost) ? fault : null;
        Connect();
        player.Do("gone LoadingIndicatorPopup 60");
        if (tryAgain != null)
        {
            player.Do($"wait {tryAgain} 60");
            game.Line.Choose = _ => null;
            player.Click(tryAgain);
        }
        player.Do("wait RewardPopup");
        // Exactly 50 more, so a reward given once for each attempt would be noticed.
        Assert.Equal(coins + 50, PlayerManager.Instance.Coins);
        // One more claim, sent past the game, is answered with 202.
        Assert.Equal(202, (await me.Act("on_fb_connect", "new_px_login_card_turns")).Status);
    }

    [Fact]
    public async Task Whoever_closes_the_window_while_connecting_is_rewarded_at_the_next_start()
    {
        await Start();
        var coins = PlayerManager.Instance.Coins;
        // Set before Connect, which sends its requests without waiting for their end.
        game.CutOffAt("account/attach");
        Connect();
        game.Kill();
        game.Restart();
        player.Do("wait RewardPopup 60");
        // The reward that was broken off is made good at the next start, and once: 50 coins, not
        // 100.
        Assert.Equal(coins + 50, PlayerManager.Instance.Coins);
    }

    /// <summary>
    /// Starts from the home screen and ends with the click, so the caller has to wait for the
    /// outcome. TypePassword repeats the password when the name is new and a second field is shown.
    /// </summary>
    void Connect()
    {
        player.Click("TabBar/Friends");
        player.Click("Cards/Content/ConnectCard");
        player.Do("text Nora");
        player.Do("key Enter");
        player.Do("wait 0.1");
        player.TypePassword("secret word");
        player.Click("Buttons/Connect");
    }

    /// <summary>Neither waiting nor the back key leads on.</summary>
    void StaysAt(string popup)
    {
        // After the popup has come it gets 5 seconds to go by itself, and another second after the
        // back key. It must still be there, with neither the home nor the login screen behind it.
        player.Do($"wait {popup} 60");
        player.Do("wait 5");
        player.Do("key Escape");
        player.Do("wait 1");
        Assert.True(Shows(popup) && !Shows("HomeScreen") && !Shows("LoginScreen"));
    }

    /// <summary>
    /// Leaves a new player on the home screen; settings that matter at the start have to be edited
    /// before.
    /// </summary>
    async Task<Player> Start()
    {
        var me = await server.SignUp();
        Assert.True(game.Start(me));
        game.ReachHome();
        return me;
    }

    /// <summary>
    /// Signs up a player who is never started in the game. The members are raw JSON and follow a
    /// comma, so they can't be empty: "level":2 becomes the second member after playerID.
    /// </summary>
    async Task<Player> Somebody(string members)
    {
        var other = await server.SignUp();
        Assert.Equal(200, (await other.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{other.Id}},{{members}}}""")).Status);
        return other;
    }
}
