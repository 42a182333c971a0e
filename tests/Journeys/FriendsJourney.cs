/*
 * Checks how a player gets into an account by way of an identity, whom the game takes for friends,
 * and what these friends are told and shown. Each test has a server of its own, where Somebody,
 * Friend and PlayWith put other players and games straight into the back end without a second game
 * running. The one game is then started as me, or led through the login screen by Connect, and the
 * player looks at the pages and rows that result. Changes on the server reach the game when it
 * starts, refreshes or asks again, which is why many steps restart, refresh or wait. Pushes reads
 * and empties what was left for the others.
 */
using System.Text.Json.Nodes;
using Backend.Tests;
using Pictaro.Records;
using Pictaro.Social;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>Connecting before the home screen, what friends hear of the player, and how he finds them.</summary>
public sealed class FriendsJourney : IAsyncLifetime
{
    const int Day = 86400;

    /// <summary>
    /// A new one for each test, so names and friends from one test cannot turn up in another.
    /// </summary>
    readonly RunningServer server = new();
    GameWithoutWindow game = null!;
    Playing player = null!;
    /// <summary>
    /// The account that the game is to play with. PlayWith reads it when it is called, so a test
    /// that moves to another account has to change it first.
    /// </summary>
    Player me = null!;

    public async ValueTask InitializeAsync()
    {
        await server.InitializeAsync();
        game = new(server);
        player = new PlayingHere(game.Host);
        // Signed up but not started: the tests decide when and how this account reaches the game.
        me = await server.SignUp();
    }

    public async ValueTask DisposeAsync()
    {
        game.Dispose();
        await server.DisposeAsync();
    }

    /// <summary>
    /// Going back from the sign-in popup must leave the login screen usable, since Connect begins
    /// there again. The test holds both for a good account and for one that the server refuses.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task The_login_screen_leads_back_to_the_account_of_an_identity(bool isAccountRefused)
    {
        var ann = await Friend("Ann");
        // The id and the install credentials are his own, but the token is Ann's, so the account
        // does not fit together.
        if (isAccountRefused) me = new(server, new JsonObject
        {
            ["game_account"] = new JsonObject { ["player_id"] = $"{me.Id}" },
            ["cvis_token"] = new JsonObject { ["token"] = ann.Token },
            ["install_credentials"] = me.Install.DeepClone(),
        });
        Scene.Load(Bootstrap.StageName);
        game.Host.Step();
        Remember(me);
        game.Restart();
        player.Click("LoginScreen/Connect");
        player.Click("SocialLoginPopup/Window/Box/Buttons/Back");
        // Of two accounts that were signed in within the same second, the next start takes the first.
        await server.Pass(2);
        Connect("Existing", "Ann");
        Assert.Equal(ann.Id, LambdaService.PlayerId);
    }

    /// <summary>
    /// The computer has played as Nora and as a guest before anybody signs in. Her suspension shows
    /// when she signs in, and after a restart Ann still gets to her own account.
    /// </summary>
    [Fact]
    public async Task Whoever_is_suspended_reads_that_and_leaves_the_computer_to_the_others()
    {
        var (ann, nora) = (await Friend("Ann"), await Friend("Nora"));
        Assert.True(game.Start(nora));
        await server.SendAsHost("POST", $"reports/{nora.Id}/suspend");
        Assert.True(game.Start(me));
        await server.Pass(2);
        SignIn("Nora", "CSAccountSuspended");
        await server.Pass(2);
        game.Restart();
        SignIn("Ann", "HomeScreen");
        Assert.Equal(ann.Id, LambdaService.PlayerId);

        // Like Connect, but the screen that it leads to differs: a suspended player does not come
        // home.
        void SignIn(string name, string leadsTo)
        {
            player.Click("LoginScreen/Connect");
            player.SignIn("Existing", name);
            player.Do($"wait {leadsTo} 60");
        }
    }

    /// <summary>
    /// A new identity does not lift the suspension of the guest it is made on. Friend then signs
    /// Emil up with the same name and password on an account of its own, as another computer would,
    /// and signing in leads to that account.
    /// </summary>
    [Fact]
    public async Task Whoever_is_new_where_a_guest_is_suspended_keeps_his_name_for_another_computer()
    {
        Assert.True(game.Start(me));
        await server.SendAsHost("POST", $"reports/{me.Id}/suspend");
        game.Restart();
        player.Click("LoginScreen/Connect");
        player.SignIn("New", "Emil");
        player.Do("wait CSAccountSuspended 60");
        var emil = await Friend("Emil");
        await server.Pass(2);
        game.Restart();
        Connect("Existing", "Emil");
        Assert.Equal(emil.Id, LambdaService.PlayerId);
    }

    [Fact]
    public void Whose_token_has_run_out_is_told_why_a_new_identity_will_not_do()
    {
        Assert.True(game.Start(me));
        Connect("New", "Nora");
        player.Click("RewardPopup/Window/Box/Buttons/Collect");
        // Without the stored expiry the token counts as run out, while the account on the server
        // is still tied to Nora. A second identity is therefore turned down, and the message has
        // to say so.
        Pictaro.App.Game.Cvk.Preferences.DeleteKey("social_expiry");
        GameStateManager.GoToSettingScreen();
        player.Click("AccountCard/Connect");
        player.SignIn("New", "Somebody whose name is longer than the field");
        player.Do("wait AuthenticationErrorPopUp");
        Assert.Equal([Texts.T("Other_Identity_Attached")], player.Texts("AuthenticationErrorPopUp/Window/Box/Text"));
    }

    /// <summary>
    /// Of the first three friends only Idle hears of the player: the one called Playing has a game
    /// in which it is the player's turn, and Pest is blocked. The later steps add players with
    /// games but without an identity.
    /// </summary>
    [Fact]
    public async Task Friends_hear_of_the_player_under_his_name_and_only_when_there_is_a_reason()
    {
        await Friend("Idle");
        await PlayWith(await Friend("Playing"), streak: 5);
        var pest = await Friend("Pest");
        Assert.True(game.Start(me));
        Assert.True(game.Play(() => FriendManager.Instance.Block(pest.Id)));
        Connect("New", "Nora Lee");
        Assert.Equal(["Idle: Nora Lee plays Pictaro too"], Pushes());
        // The name in the game loses its space, while the pushes carry the name of the identity as
        // it was typed.
        Assert.Equal("NoraLee", PlayerManager.Instance.PlayerName);

        // Nobody is back who has never been away.
        Assert.Equal(["Idle: Nora Lee was here"], PushesOfStartAfter(days: 0));
        Assert.Empty(PushesOfStartAfter(days: 1));
        // The server's clock has not moved with the player's, and the same again comes too soon.
        await server.Pass(600);
        Assert.Equal(["Idle: Nora Lee is back", "Idle: Nora Lee was here"], PushesOfStartAfter(days: 14));

        // A streak of 6 in which it is Faithful's turn is a reason to write to him. Waiting, with
        // a streak of 1 and the player's turn, hears nothing.
        await PlayWith(await Somebody("Faithful"), streak: 6, isMyTurn: false);
        Assert.Equal(["Faithful: Nora Lee has been here again"], PushesOfStartAfter(days: 0));
        await PlayWith(await Somebody("Waiting"), streak: 1);
        Assert.Empty(PushesOfStartAfter(days: 2));
    }

    /// <summary>
    /// The page has to show 300 friends while only five are called. It also has to tell a failed
    /// request from an honest answer that there are none.
    /// </summary>
    [Fact]
    public async Task Somebody_with_hundreds_of_friends_sees_them_all_and_calls_five()
    {
        var friends = await SeedPlayers.Add(server.Server.Address, 300);
        // Written into the database at once, which spares 300 sign-ins. Each seeded player gets an
        // identity, a person under the same id and a contact for pushes, and the accounts are tied
        // to these persons last.
        RunningServer.Sql(server.DataFile, """
            INSERT INTO social_identities SELECT player, player, 'Friend', 'fox', x'', x'' FROM documents;
            INSERT INTO people (id, social) SELECT player, player FROM documents;
            INSERT INTO contacts SELECT player, 'pn', '{}' FROM documents;
            UPDATE accounts SET person = player WHERE player IN (SELECT player FROM documents);
            """);
        Assert.True(game.Start(me));
        Connect("New", "Nora");
        Assert.Equal(5, Pushes().Length);
        // Both sides are sorted, since the order of friends is not the point here.
        Assert.Equal(friends.Order(), FriendManager.Instance.GetFriends().Select(friend => friend.PlayerID).Order());

        // The page asks for them again, and a line that drops meanwhile takes nobody away.
        player.Click("RewardPopup/Window/Box/Buttons/Collect");
        // Cuts each request for friends. The list must keep its 300: a lost answer is no news
        // about anybody.
        game.Line.Choose = request => request.Contains("/friends") ? Fault.Cut : null;
        player.Click("TabBar/Friends");
        player.Do("wait 20");
        Assert.Equal(friends.Length, FriendManager.Instance.GetFriends().Count);

        // All of them disconnect, and the open page shows none any more.
        game.Line.Choose = _ => null;
        // Here the server does answer, and says that nobody is connected any more, so the open
        // page has to become empty without being opened anew.
        RunningServer.Sql(server.DataFile, $"UPDATE accounts SET person = NULL WHERE player != {me.Id}");
        player.Do("wait 20");
        Assert.Empty(Scene.Current.Find("FriendsMenu")!.Children);
    }

    /// <summary>
    /// The four names that match "Ann" differ in turn, streak and time of update, so that each rule
    /// of the order shows. Without a search the page lists Hanna and Ann, whose games have a streak
    /// of 3, but not Annika with her 2.
    /// </summary>
    [Fact]
    public async Task A_search_lists_friends_before_strangers_and_an_exact_name_first()
    {
        await PlayWith(await Somebody("Ann", updated: 1), streak: 3, isMyTurn: false);
        await PlayWith(await Somebody("Hanna", updated: 2), streak: 3);
        await PlayWith(await Somebody("Annika", updated: 3), streak: 2);
        await Somebody("Joanne", updated: 4);
        var pest = await Somebody("Annoying");
        Assert.True(game.Start(me));
        game.ReachHome();
        Assert.True(game.Play(() => FriendManager.Instance.Block(pest.Id)));
        player.Click("TabBar/Friends");
        Assert.Equal(["Hanna Play", "Ann Nudge"], Rows());

        // The page may stay open for days.
        var activity = player.Texts("Friend_Hanna/Face/Line");
        // The text about a friend's activity depends on the time, so after two days it has to read
        // differently without the page being left.
        game.Host.Step(2 * 86400);
        player.Do("gone HomeScreen");
        player.Do("wait Friend_Hanna/Face/Line");
        Assert.NotEqual(activity, player.Texts("Friend_Hanna/Face/Line"));

        player.Click("Friend_Ann/Face/Button");
        player.Click("Friends/Search");
        player.Do("text Ann");
        player.Do("key Enter");
        // Ann comes first as the exact name, then Hanna, who is listed as a friend. Of the others
        // Joanne, updated at 4, stands before Annika, updated at 3, and the blocked player offers
        // a profile but no game.
        Assert.Equal(["Ann Nudged", "Hanna Play", "Joanne Start", "Annika Play", "Annoying Profile"], Rows());
        // Emptying the field brings the list of friends back without Enter.
        game.Host.Press(Key.A, control: true);
        game.Host.Press(Key.Backspace);
        Assert.Equal(["Hanna Play", "Ann Nudged"], Rows());
        player.Do("text Joa");
        // The button does the same as Enter did above.
        player.Click("Friends/Find");
        Assert.Equal(["Joanne Start"], Rows());
        // Out of the search first, and only then out of the game.
        foreach (var asks in new[] { false, true })
        {
            game.Host.Press(Key.Escape);
            Assert.Equal(asks, PopupManager.Instance.IsPopUpActive("exitGame"));
            Assert.Equal(["Hanna Play", "Ann Nudged"], Rows());
        }
        // Closes the question about leaving, so that the page can be used again.
        game.Host.Press(Key.Escape);
        player.Do("gone ExitGamePopup");

        // Nobody has a badge to show before the art book opens.
        // A click that just misses the picture is meant for it.
        var (x, y) = HeadlessHost.Centre(Scene.Current.Find("Friend_Hanna/Face/Picture")!);
        game.Host.Click(x - 70, y - 70);
        player.Do("wait Comparison");
        Assert.Equal(["Play"], player.Texts("ProfileScreen/StartGame"));
        Assert.False(Shows("BadgesAndFrames"));
        player.Click("ProfileScreen/Top/Back");
        Assert.Equal(["Hanna Play", "Ann Nudged"], Rows());

        // A row follows its game.
        var round = GameManager.Instance.GetTheirTurnGames().Single();
        // The row says Play once the turn is the player's. The turn is switched back because the
        // steps below need it to be Ann's.
        game.Do(round.SwitchTurn);
        Assert.Equal(["Hanna Play", "Ann Play"], Rows());
        game.Do(round.SwitchTurn);

        // It is Ann's turn, and that is what can be seen, also by a click beside the button.
        player.Click("Friend_Ann");
        player.Do("wait GameNudgeScreen");
        player.Click("GameNudgeScreen/Top/Back");
        player.Click("TabBar/Friends");
        player.Click("Friend_Ann/Face/Picture");
        player.Click("ProfileScreen/StartGame");
        player.Do("wait GameNudgeScreen");

        // Gives each row as its first and last text, the name and the button: "Ann Nudge". The
        // second of waiting lets the list follow the last input.
        string[] Rows()
        {
            player.Do("wait 1");
            return [.. Scene.Current.Find("FriendsMenu")!.Children.Select(row => player.Texts(row.Name))
                .Select(texts => $"{texts[0]} {texts[^1]}")];
        }
    }

    /// <summary>
    /// An own name outlives connecting: Dani stays Dani although the identity is called Kofi. Only
    /// when somebody else has taken that name in the meantime does the next start fall back on the
    /// identity.
    /// </summary>
    [Fact]
    public async Task Whose_name_from_before_has_gone_to_somebody_else_goes_by_the_present_one()
    {
        Assert.True(game.Start(me));
        game.ReachHome();
        game.Do(() => PlayerManager.Instance.UpdatePlayerName("Dani"));
        // Time for the new name to be saved before the identity comes into play.
        game.Host.Advance(2);
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.SignIn("New", "Kofi");
        player.Do("gone SocialLoginPopup");
        Assert.Equal("Dani", PlayerManager.Instance.PlayerName);
        var sister = await server.SignUp();
        // Takes the name directly on the server, while the running game knows nothing of it.
        await sister.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{sister.Id}},"playerName":"Dani"}""");
        game.Restart();
        Assert.True(game.Host.WaitUntil(() => PlayerManager.Instance.PlayerName == "Kofi"));
    }

    /// <summary>
    /// Vogt and Veit both shorten to "Anna V.", so the typed text fits two friends and no one is
    /// chosen. A game with one of them decides it.
    /// </summary>
    [Fact]
    public async Task Of_two_with_the_same_short_name_the_one_is_meant_with_whom_there_is_a_game()
    {
        var ann = await Friend("Ann");
        var (vogt, _) = (await Friend("Anna Vogt"), await Friend("Anna Veit"));
        Scene.Load(Bootstrap.StageName);
        game.Host.Step();
        Remember(me);
        game.Restart();
        Connect("Existing", "Ann");
        game.Host.Advance(3);
        Assert.Equal(0, Found());
        // The game is now signed in to Ann's account, so PlayWith has to write the game for her
        // and not for the guest of before.
        me = ann;
        await PlayWith(vogt, streak: 1);
        game.Do(() => GameManager.RefreshGames(false));
        game.Host.Advance(3);
        Assert.Equal(vogt.Id, Found());

        // Typed in small letters and without the dot. The second item is the id of the opponent,
        // and 0 as long as it is undecided.
        long Found() => game.Play(() => NewGameFlow.ValidateOpponent("anna v")).Item2;
    }

    /// <summary>
    /// Names can be found by first name, last name, parts of Chinese names and without accents, and
    /// rows show the last name shortened. When a text fits several, the player lands on the friends
    /// page with a search instead of in a game.
    /// </summary>
    [Fact]
    public async Task Where_several_are_called_so_the_player_sees_them_all()
    {
        string[] names =
            ["Max", "Max Kern", "Paul Kern", "Mia Lind", "Mia Kaiser", "王小明", "Zoé Roy", "Zoé Lefèvre"];
        foreach (var name in names) await Friend(name);
        await Somebody("Paul");
        // Updated later than anybody else, and still listed behind Paul: the exact name counts for
        // more than the date.
        await Somebody("Paula", updated: long.MaxValue / 2);
        Assert.True(game.Start(me));
        Connect("New", "Nora");
        player.Click("RewardPopup/Window/Box/Buttons/Collect");
        // The player is called Nora himself. A search for that name has to find the friend and
        // leave him out.
        await PlayWith(await Friend("Nora Ott"), streak: 1);
        game.Restart();
        foreach (var (typed, expected) in new (string, string[])[]
        {
            ("paul", ["Paul K.", "Paul", "Paula"]), ("max", ["Max", "Max K."]), ("Mia", ["Mia K.", "Mia L."]),
            ("Lind", ["Mia L."]), ("Nora", ["Nora O."]),
            ("小明", ["王小明"]), ("zoe", ["Zoé R.", "Zoé L."]), ("lefevre", ["Zoé L."]),
        })
        {
            player.Click("TabBar/Home");
            player.StartGameWith(typed);
            // Waits for the last row that is expected; by then the list is complete enough to be
            // compared.
            player.Do($"wait Friend_{expected[^1]}");
            Assert.Equal(expected,
                Scene.Current.Find("FriendsMenu")!.Children.Select(row => row.Name["Friend_".Length..]));
        }
        player.Click("TabBar/Home");
        // She becomes a friend while the game is running and has to be found without a restart.
        await Friend("Inge Brandt");
        player.StartGameWith("brandt");
        player.Do("wait Friend_Inge B.");
        player.Click("TabBar/Home");
        // A full name fits one friend alone, so the game starts right away.
        player.StartGameWith("Paul Kern");
        player.Do("wait GameStartingPopup");
    }

    /// <summary>
    /// Follows one friend through a new name and picture, suspension, disconnecting and deletion.
    /// Each change is made on the server, and the running game has to show it on its cards and on
    /// the friends page.
    /// </summary>
    [Fact]
    public async Task What_friends_do_is_seen_on_the_page_where_they_are()
    {
        var ann = await Friend("Ann");
        await PlayWith(ann, streak: 3);
        Assert.True(game.Start(me));
        Connect("New", "Nora");
        player.Click("RewardPopup/Window/Box/Buttons/Collect");
        // Nothing is said of her yet, because her document has no recent time of update. Update
        // sets the present time, after which there is a text.
        Assert.Equal("", Activity("Ann"));
        var fox = FriendManager.Instance.GetKnownPic(ann.Id);
        Assert.NotNull(fox);

        player.Click("TabBar/Home");
        // Changes the identity and not the player's document. The card must then say Anna,
        // although Update still writes "Ann" as the name in the game.
        RunningServer.Sql(server.DataFile, "UPDATE social_identities SET name = 'Anna', picture = 'owl'");
        await Update("Ann");
        player.Do("wait Card_Anna");
        Assert.NotEqual("", Activity("Anna"));
        Assert.NotSame(fox, FriendManager.Instance.GetKnownPic(ann.Id));

        player.Click("TabBar/Home");
        // A suspended friend's card leaves the list after a refresh, and comes back when she is
        // restored.
        foreach (var (step, card) in new[] { ("suspend", "gone"), ("restore", "wait") })
        {
            await server.SendAsHost("POST", $"reports/{ann.Id}/{step}");
            game.Do(() => GameManager.RefreshGames(false));
            player.Do($"{card} Card_Anna 30");
        }

        // Without the network she is called as she likes, whether or not anybody has looked at his friends since.
        await ann.Send("PUT", "cvis/v2/app/5002714/account/detach",
            $$"""{"login":{"type":"FB"},"install_credentials":{{ann.Install}}}""");
        await Update("Bella");
        player.Do("wait Card_Bella");

        // The deletion needs the pin issued to her account, and takes two steps with it, asking
        // and confirming.
        var issued = await ann.Send("POST", $"compliance/v1/apps/5002714/players/{ann.Id}/pin", "{}");
        foreach (var step in new[] { "ask", "confirm" })
            await server.Send("POST", "portal/deletion",
                $$"""{"player":"{{ann.Id}}","pin":"{{issued.Json["data"]!["pin"]}}","step":"{{step}}"}""");
        player.Click("TabBar/Friends");
        player.Do("gone Friend_Bella 30");
        // Somewhere else she may still be on a card.
        game.Do(() => GameManager.Instance.CreateNewGame(ann.Id, "Ann", ""));
        player.Do("wait GameAlreadyDeleted");

        async Task Update(string name)
        {
            // Reads the document first, because the version found there has to go along with the
            // new text.
            var known = await ann.Call("GET", $"blob/finderDoc/ownerId/{ann.Id}/version/0");
            await ann.Call("PUT", "blob/finderDoc", $$"""
                {"playerID":{{ann.Id}},"playerName":"{{name}}","version":{{known.Json["data"]!["_version"]}},
                 "lastUpdatedTimestamp":{{DateTimeOffset.UtcNow.ToUnixTimeSeconds()}}}
                """);
            game.Do(() => GameManager.RefreshGames(false));
        }

        string Activity(string name)
        {
            player.Click("TabBar/Friends");
            player.Do("wait 2");
            // A row without such a line gives an empty text, which the test can compare like any
            // other.
            return player.Texts($"Friend_{name}/Face/Line").FirstOrDefault() ?? "";
        }
    }

    [Fact]
    public async Task Somebody_without_a_name_is_found_by_the_one_that_is_shown_also_to_be_unblocked()
    {
        var nameless = await Somebody("");
        // The name the game makes up for somebody without one: "Player" and the last four digits
        // of the id, filled up with zeros.
        var name = $"Player {nameless.Id % 10_000:0000}";
        Assert.True(game.Start(me));
        game.ReachHome();
        Search("Start");
        player.Click("TabBar/Home");
        player.StartGameWith(name);
        player.Do("wait WordSelectPopup 60");
        Assert.True(game.Play(() => FriendManager.Instance.Block(nameless.Id)));
        // A fresh start after blocking, so the search has to work with what the server has kept of
        // it.
        Assert.True(game.Start(me));
        game.ReachHome();
        Search("Profile");

        void Search(string button)
        {
            player.Click("TabBar/Friends");
            player.Click("Friends/Search");
            // Small letters and a dot at the end must not keep the name from being found.
            player.Do($"text {name.ToLowerInvariant()}.");
            player.Do("key Enter");
            player.Do("wait 1");
            var found = player.Texts("FriendsMenu");
            // The last text of the row is its button: Start for a stranger, Profile once he is
            // blocked.
            Assert.Equal((name, button), (found[0], found[^1]));
        }
    }

    /// <summary>
    /// The rate is a percentage of all guesses, rounded: 2 right and 1 wrong give 66.666..., so
    /// 66.67. Without any guess it is 0 and not a division by zero.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(5, 0, 100)]
    [InlineData(1, 2, 33.33f)]
    [InlineData(2, 1, 66.67f)]
    public void The_rate_of_guesses_has_two_decimals(long correct, long failed, float rate) =>
        Assert.Equal(rate, PlayerProfileManager.GetGuessRate(correct, failed));

    /// <summary>
    /// Needs the login screen to be open, and returns when the home screen is there.
    /// </summary>
    void Connect(string way, string name)
    {
        player.Click("LoginScreen/Connect");
        player.SignIn(way, name);
        player.Do("wait HomeScreen 60");
    }

    /// <summary>
    /// Moves the game's clock alone. A test that wants the server's clock to move as well has to
    /// call its Pass beforehand.
    /// </summary>
    string[] PushesOfStartAfter(int days)
    {
        Scene.Load(Bootstrap.StageName);
        game.Host.Step();
        game.Host.Step(days * Day);
        // Whoever starts the game is there.
        game.Host.Press(Key.Tab);
        game.Restart();
        game.ReachHome();
        return Pushes();
    }

    /// <summary>Takes what has been left for the others, each as "receiver: title".</summary>
    string[] Pushes()
    {
        // Leaves the game time to send before the table is read.
        game.Host.Advance(6);
        var left = RunningServer.Sql(server.DataFile, """
            SELECT group_concat((d.text ->> 'playerName') || ': ' || (p.text ->> 'title'), '|')
            FROM pushes p JOIN documents d USING (player)
            """);
        // Emptied after each reading, so that the next call sees what has come since.
        RunningServer.Sql(server.DataFile, "DELETE FROM pushes");
        // Over no rows group_concat gives NULL, which is not a string and becomes an empty list.
        // The rest is sorted because the rows come in no fixed order.
        return left is string all ? [.. all.Split('|').Order()] : [];
    }

    /// <summary>
    /// A player with a name and a channel for pushes but no identity, and so a stranger until there
    /// is a game. A later time of update can move him up in a search.
    /// </summary>
    async Task<Player> Somebody(string name, long updated = 0)
    {
        var other = await server.SignUp();
        await other.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{other.Id}},"playerName":"{{name}}","lastUpdatedTimestamp":{{updated}}}""");
        await other.Send("PUT", $"messaging/v1/app/1/channel/pn/id/{other.Id}", """{"locale":"en_US"}""");
        return other;
    }

    /// <summary>
    /// Somebody with an identity under the same name, attached to the account by the token that the
    /// server returns. The password is the one that the player types in SignIn, so a test can sign
    /// in as this friend.
    /// </summary>
    async Task<Player> Friend(string name)
    {
        var friend = await Somebody(name);
        var identity = await friend.Send("POST", "social/identities",
            $$"""{"name":"{{name}}","password":"{{Playing.Password}}","picture":"fox"}""");
        await friend.Send("PUT", "cvis/v2/app/5002714/account/attach", $$"""
            {"login":{"type":"FB","secret":"{{identity.Json["token"]}}"},"install_credentials":{{friend.Install}}}
            """);
        return friend;
    }

    /// <summary>
    /// Puts a game between the two on the server in three places: the row that holds the streak,
    /// the game itself, and a command in my inbox that tells my game to add it. The id comes from
    /// the other player alone, so one call for each partner is what it allows.
    /// </summary>
    async Task PlayWith(Player other, int streak, bool isMyTurn = true)
    {
        // So far the two have come.
        RunningServer.Sql(server.DataFile, $"""
            INSERT INTO turns (game, last, player, streak, watcher, watched)
            VALUES ('game_{other.Id}', 0, 0, {streak}, 0, 0)
            """);
        // The players are counted from 1 in the order of the list, the other first and me second.
        // CurrentPlayer is therefore 2 when it is my turn.
        await other.Save("gameBlob", $$"""
            {"Creator":{{other.Id}},"GameId":"game_{{other.Id}}","CurrentPlayer":{{(isMyTurn ? 2 : 1)}},
             "GameMode":"MODE_PLAYBACK","CurrentWord":"CAT","LongestStreak":{{streak}},
             "Players":[{"PlayerId":{{other.Id}}},{"PlayerId":{{me.Id}}}]}
            """);
        // Saved by the other player but with my id as Creator, for the command is meant for my
        // inbox and names the other as its source.
        await other.Save("inboxBlob", $$"""
            {"Creator":{{me.Id}},"Commands":"CommandType-AddGame:UniqueID-{{other.Id}}:SourceUserID-{{other.Id}}"}
            """);
    }
}
