/*
 * Plays the game through its screens against a real server in the same process, and follows an
 * account as it is connected, left, found again, renamed and deleted. Each test gets a server and
 * a game of its own; player clicks and types, while game can restart, run code within the game or
 * make chosen requests fail. The helpers at the end, such as Connect, Disconnect and AccountSays,
 * start from the home screen and lead back to it, so they can follow one another. LogOut ends at
 * the login screen instead. Whether it is still the same account is told by PlayerId, not by the
 * name.
 */
using System.Text.RegularExpressions;
using Backend.Tests;
using Pictaro.Account;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The whole life of an account by clicks. At each step the screen says what is so.</summary>
public sealed partial class AccountJourney : IAsyncLifetime
{
    readonly RunningServer server = new();
    GameWithoutWindow game = null!;
    Playing player = null!;

    /// <summary>
    /// This is read anew at each use and changes with the account, so a test has to keep the value
    /// that it wants to compare with later.
    /// </summary>
    static long PlayerId => LambdaService.PlayerId;

    public async ValueTask InitializeAsync()
    {
        // The server has to run before the game is made, since the game is given it and begins at
        // once.
        await server.InitializeAsync();
        game = new(server);
        player = new PlayingHere(game.Host);
    }

    public async ValueTask DisposeAsync()
    {
        // The game goes first, so that it does not talk to a server that is gone.
        game.Dispose();
        await server.DisposeAsync();
    }

    [Fact]
    public void Whoever_connects_as_the_game_begins_anew_leaves_no_error_behind()
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        // The request has to be marked before the sign-in sends it. Its answer is held until
        // LetGo, by which time the game that asked for it has been restarted.
        game.HoldNext(request => request.EndsWith("account/attach"));
        player.SignIn("New", "Nora Lee");
        player.Do("wait 1");
        game.Restart();
        // Errors from the restart itself are taken away here, so the check at the end sees only
        // what the late answer causes.
        game.TakeErrors();
        game.LetGo();
        player.Do("wait HomeScreen 60");
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public async Task Name_and_password_open_the_account_until_it_lets_go_of_them()
    {
        var friend = await server.SignUp();
        player.Do("wait HomeScreen 60");
        // Her ID is kept here for the whole journey. Names and passwords change below, but this
        // has to come back each time she signs in.
        var me = PlayerId;
        AccountSays("Not_Connected", Texts.T("Player_You"));
        // The window is closed before she has her reward.
        game.Line.Choose = request => request.Contains("on_fb_connect") ? Fault.Cut : null;
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.SignIn("New", "Nora Lee");
        player.Do("gone SocialLoginPopup");
        player.Do("wait 1");
        game.Line.Choose = _ => null;
        // The call for the reward was cut off, so she has none yet. After the restart the game
        // must ask again by itself, and the popup has to appear without another sign-in.
        game.Restart();
        player.Click("RewardPopup/Window/Box/Buttons/Collect");
        AccountSays("Logged_In", "Nora Lee");
        // An expiry of 1 lies far in the past, and yet she has to count as logged in.
        Pictaro.App.Game.Cvk.Preferences.SetLong("social_expiry", 1);
        Assert.True(AuthenticationUtil.IsFacebookLoggedIn);
        // Without a token here they bring the games back all the same, and only the password has to be typed.
        Pictaro.App.Game.Cvk.Preferences.DeleteKey("social_expiry");
        AccountSays("Logged_In", "Nora Lee");
        game.Restart();
        // The name is known already, so the text typed next goes straight into the password field.
        player.Click("LoginScreen/Connect");
        player.Do("wait SocialLoginPopup");
        player.Do("text " + Playing.Password);
        player.Do("key Enter");
        player.Do("wait HomeScreen 60");
        // Only writing to an inbox fails. The game with the friend is made, but the friend cannot
        // be told, so an errand stays behind on this device. That is what the warning at logging
        // out is about.
        game.Line.Choose = request => request.StartsWith("PUT") && request.EndsWith("inboxBlob") ? Fault.Cut : null;
        game.Play(() => GameManager.Instance.CreateGame(friend.Id, GameType.REGULAR, GameSource.SEARCH));
        game.Do(() => VFXManager.Instance.ToggleMusic(false));
        LogOut(hasUnheard: true);
        game.Line.Choose = _ => null;
        // As an earlier version has left it.
        var errands = Preferences.KeyOf(me, "errands");
        // The errands are copied to the old key before the new one is deleted. After the restart
        // they can be found under the old key alone.
        Engine.Prefs.SetString($"errands_{me}", Engine.Prefs.GetString(errands));
        Engine.Prefs.Delete(errands);
        game.Restart();

        // A guest plays here meanwhile. He takes nothing of hers along but the silence, and leaves his name.
        Assert.False(VFXManager.Instance.IsMusicEnabled());
        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        game.Do(() => PlayerManager.Instance.UpdatePlayerName("Gus"));
        LogOut();
        player.Click("LoginScreen/Connect");
        player.SignIn("Existing", "Nora Lee");
        player.Do("wait HomeScreen 60");
        // The guest had an account of his own in between. Signing in has to lead back to hers and
        // not to connect the guest's.
        Assert.Equal(me, PlayerId);
        game.FinishErrands();
        // Exactly one command has to be there: the errand survived the logout, the old key and the
        // guest, and was not delivered twice.
        Assert.Single((await friend.Inbox()).Commands);

        Disconnect();
        // Without the connection she goes by the name of the player, which has no space in it.
        AccountSays("Not_Connected", "NoraLee");
        // She wants only another password: her name stands there.
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.Do("wait 1");
        player.Do("key Enter");
        player.Do("wait 0.1");
        player.TypePassword("another word");
        player.Do("key Enter");
        player.Click("SettingScreen/Top/Back");
        AccountSays("Logged_In", "Nora Lee");
        Disconnect();
        game.Restart();
        player.Click("LoginScreen/Connect");
        player.SignIn("New", "Nora", "a new word");
        player.Do("wait HomeScreen 60");
        AccountSays("Logged_In", "Nora");
        // She has connected under more than one name by now, and the picture has to be the same
        // for all of them.
        Assert.Equal(1L, RunningServer.Sql(server.DataFile, "SELECT count(DISTINCT picture) FROM social_identities"));
        // As often as one call is repeated, and once more.
        var lost = 5;
        // The counter goes down only for detach requests, as the right side of && is not reached
        // for others. Five answers are lost, and the sixth gets through.
        game.Line.Choose = request => request.Contains("account/detach") && lost-- > 0 ? Fault.AnswerLost : null;
        Disconnect();
        Connect("Gus");
        AccountSays("Logged_In", "Gus");
        // Even after all those lost answers, connecting under another name must not make a new
        // account or leave her on another one.
        Assert.Equal(me, PlayerId);

        // What she was called before leads to her games, with the password that she has now.
        LogOut();
        player.Click("LoginScreen/Connect");
        player.SignIn("Existing", "Nora Lee", "another word");
        // The password is the one that went with this old name. Since then she has connected as
        // Gus with the usual one, and only that is valid now.
        player.WaitUntil(() => player.Says("SocialLoginPopup/Window/Box/Text", Texts.T("social_login_wrong")),
            "the refusal");
        player.Do("text " + Playing.Password);
        player.Do("key Enter");
        // Somebody else could have that name now, and the password of them all.
        player.WaitUntil(() => player.Says("SocialLoginPopup/Window/Box/Text", Texts.T("social_login_known")),
            "the question whether she is Gus");
        // Return says yes to the question. The old name and the current password together lead to
        // the account that is now called Gus.
        player.Do("key Enter");
        player.Do("wait HomeScreen 60");
        Assert.Equal(me, PlayerId);
        LogOut();

        // Somebody new cannot be called as she is now, but as she was before.
        lost = 1;
        // The counter is the variable from above, set anew. Losing the answer to account/create
        // once must not keep the new account from being made.
        game.Line.Choose = request => request.Contains("account/create") && lost-- > 0 ? Fault.AnswerLost : null;
        player.Click("LoginScreen/Connect");
        // She sees only dots, and not what the input method has made of her keys.
        player.SignIn("New", "GUS", "さくら２０１５");
        player.WaitUntil(
            () => player.Says("SocialLoginPopup/Window/Box/Text", Texts.T("social_login_composed_password")),
            "the advice");
        // The password typed with the input method was not accepted, so it is typed again in plain
        // letters. Only then is the name looked at.
        player.TypePassword("another word");
        player.Do("key Enter");
        bool IsTaken() => player.Says("SocialLoginPopup/Window/Box/Text", Texts.T("User_Name_Edit_Already_Taken"));
        // GUS is refused although the account is called Gus, so upper and lower case make no
        // difference to whether a name is taken.
        player.WaitUntil(IsTaken, "the refusal");
        // What she types now, without looking, is another name, and then the password once more.
        foreach (var typed in new[] { "Nora Lee", "another word", "another word" })
        {
            player.Do("text " + typed);
            player.Do("key Enter");
            player.Do("wait 0.1");
            // The refusal has to go as soon as the new name is sent, and must not come back while
            // the password is typed twice. Otherwise the three texts would have landed in the
            // wrong fields.
            Assert.False(IsTaken());
        }
        player.Do("wait HomeScreen 60");
        AccountSays("Logged_In", "Nora Lee");
        // The server is asked directly as well: the name that was given up now opens an account
        // with the new person's password.
        Assert.NotNull((await server.Send("POST", "social/login", """{"name":"Nora Lee","password":"another word"}"""))
            .Json["token"]);
        Disconnect();
        // She leaves that name to others, though she has had it from the start.
        Connect("Norma");
        Disconnect();
        // After disconnecting, the name from the last connection stays with the player, here
        // Norma.
        AccountSays("Not_Connected", "Norma");
        // The name that she chooses now is the one that she wants to have there.
        player.Click("Home/TopBar/Picture");
        player.Click("BasicStats/Edit");
        player.Do("wait 1");
        player.Do("text Norina");
        player.Do("key Enter");
        player.Do("gone EditUsernamePopup");
        player.Click("ProfileScreen/Top/Back");
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        // The name field is left alone and only the password is typed, so Norina at the end must
        // have been filled in from the profile.
        player.Click("SocialLoginPopup/Window/Box/Password");
        player.TypePassword(Playing.Password);
        player.Do("key Enter");
        player.Click("SettingScreen/Top/Back");
        AccountSays("Logged_In", "Norina");
        Disconnect();

        // Whoever does not get to his other account is where he was.
        game.Line.Choose = request => request.Contains("account/recover") ? Fault.Error : null;
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        // Gus and this password belong to the first account, though New was chosen. The game
        // therefore offers to go to that account instead of making one.
        player.SignIn("New", "Gus");
        // Only now does he ask for it.
        player.Click("SocialLoginPopup/Window/Box/Buttons/Connect");
        player.Click("GuestGamesPopup/Window/Box/Buttons/SignIn");
        player.Click("AuthenticationErrorPopUp/Window/Box/Buttons/Okay");
        player.Click("SettingScreen/Top/Back");
        game.Line.Choose = _ => null;
        // The player here is the one made as GUS was refused. As fetching the other account
        // failed, he must still be that one and not have become me.
        Assert.NotEqual(me, PlayerId);

        // Whoever comes after a failure has to say who he is, too.
        LogOut();
        game.Line.Choose = request => request.Contains("account/recover") ? Fault.Error : null;
        player.Click("LoginScreen/Connect");
        player.SignIn("Existing", "Gus");
        // Both waits are needed: the loading screen has to come up before its going means that the
        // attempt has failed.
        player.Do("wait LoadingScreen");
        player.Do("gone LoadingScreen 30");
        game.Line.Choose = _ => null;
        game.Restart();
        // The failed attempt must not have left anything that lets the game in without a password,
        // so after the restart the login screen has to be there again.
        player.Click("LoginScreen/Connect");
        player.SignIn("Existing", "Gus");
        player.Do("wait HomeScreen 60");
        Assert.Equal(me, PlayerId);
    }

    [Fact]
    public async Task Whoever_signs_in_where_a_guest_has_played_is_asked_before_those_games_are_gone()
    {
        await BeginBesideAnn();
        // Her ID is kept to tell at the end that signing in led to her account and not to the
        // guest's.
        var nora = PlayerId;
        Connect("Nora", isRewarded: true);
        LogOut();

        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        var guest = PlayerId;
        game.Do(() => PlayerManager.Instance.UpdatePlayerName("Gus"));
        // Whoever knows his name may be drawing for him.
        player.Click("Home/TopBar/Settings");
        // This is tried twice, before the guest has a game and after, as the question has to come
        // in both cases.
        TurnBackAtQuestion();
        player.StartGameWith("Ann");
        player.ChooseWord();
        player.Draw();
        player.Click("DrawingScreen/Header/Back");
        // The drawing is left unfinished on purpose, so that there is something to lose and
        // something to go on with after the restart.
        player.Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/LogOut");
        var question = Texts.T("guest_games_title");
        player.WaitUntil(() => player.Says("LogoutPopUp", question), "the guest's games");
        // Staying leaves the settings open, which is where TurnBackAtQuestion has to begin.
        player.Click("LogoutPopUp/Window/Box/Buttons/Stay");
        TurnBackAtQuestion();
        Assert.Equal(guest, PlayerId);

        // The next day somebody else sits down first, and reads whose games they are.
        game.Restart();
        player.Click("LoginScreen/Connect");
        player.SignIn("Existing", "Nora");
        player.Do("wait GuestGamesPopup");
        Assert.Contains(Texts.T("guest_games_text", "Gus"), player.Texts("GuestGamesPopup"));
        player.Click("GuestGamesPopup/Window/Box/Buttons/Back");
        // Going back leads to the login screen, and the guest's button there must open the old
        // guest account, not a new one.
        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        Assert.Equal(guest, PlayerId);
        player.Click("TurnsList/Card_Ann/Face/Button");
        player.WaitForCover();
        // Sending the drawing begun before the restart proves that his game came through the
        // question unharmed.
        player.Send();
        player.GoHome();

        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.Do("wait 1");
        // The form is open for a new name, and Return leads from field to field. Nora exists with
        // just this password, so instead of a refusal comes the question whether it is she.
        foreach (var typed in new[] { "Nora", Playing.Password, Playing.Password })
        {
            player.Do("text " + typed);
            player.Do("key Enter");
            player.Do("wait 0.1");
        }
        player.WaitUntil(() => player.Says("SocialLoginPopup/Window/Box/Text", Texts.T("social_login_known")),
            "that she is known here");
        player.Do("key Enter");
        player.Click("GuestGamesPopup/Window/Box/Buttons/SignIn");
        // The ID is waited for first, because a home screen alone does not say whose it is.
        player.WaitUntil(() => PlayerId == nora, "her own games");
        player.Do("wait HomeScreen 60");

        // Begins on the open settings screen and ends at home, with the sign-in given up at the
        // question.
        void TurnBackAtQuestion()
        {
            player.Click("AccountCard/Connect");
            player.SignIn("Existing", "Nora");
            player.Click("GuestGamesPopup/Window/Box/Buttons/Back");
            player.Click("SettingScreen/Top/Back");
        }
    }

    [Fact]
    public void Whatever_is_clicked_or_refused_at_connect_the_next_words_and_Return_are_where_they_are_meant()
    {
        player.Do("wait HomeScreen 60");
        game.Do(() => PlayerManager.Instance.UpdatePlayerName("Gus"));
        // The name of Luna, a bot, is taken.
        (string Does, string Sends)[] cases =
        [
            ("fox Enter secret", "New Gus secret"),
            ("Zed fox Tab secret", "New Zed secret"),
            ("Zed Enter secret fox", "New Zed secret"),
            ("Zed Enter Existing secret New", "New Zed secret"),
            ("Luna Enter secret Enter secret Enter fox Zed Tab", "New Zed secret"),
            ("Luna Enter secret Enter secret Enter Zed Password", "New Zed secret"),
            ("Luna Enter secret Enter secret Connect Connect Zed Tab", "New Zed secret"),
            ("Luna Enter secret Enter secret Enter Existing", "Existing Luna secret"),
            ("Luna Enter secret Enter secret Enter Existing Password other", "Existing Luna other"),
            ("Luna Enter secret Enter secret Enter Existing New Zed Enter", "New Zed secret"),
            ("Zed Enter short Enter short Enter longer", "New Zed longer"),
            ("Zed Enter secret Enter secrte Enter other", "New Zed other"),
            ("Zed Enter secret Connect secret", "New Zed secret"),
            ("secret Enter secret Enter secret Enter", "New Gus secret"),
            ("Zed Enter Zed Enter Zed Enter", "New Gus Zed"),
            ("Existing Zed Enter secret Enter Tab Zoe Tab", "Existing Zoe secret"),
            ("Existing Enter secret Enter New", "New Gus secret"),
            ("Existing Enter secret Enter New other", "New Gus other"),
        ];
        // Example: Luna is refused, then fox is clicked and Zed typed. The text has to replace the
        // name although a picture was clicked last, and the password typed before is kept, which
        // gives New Zed secret. All cases are compared at once, as pairs of steps and result.
        Assert.Equal(cases, cases.Select(each => (each.Does, SentAfter(each.Does))));

        string SentAfter(string steps)
        {
            // The form is opened anew for each case and closed again at the end, so no case begins
            // with the texts of another.
            game.Do(() => PopupManager.Instance.Show("social_login"));
            player.Do("wait 1");
            foreach (var step in steps.Split(' '))
            {
                // Words that are none of the keys or buttons are typed wherever the cursor is at
                // that moment. That is what is tested, so no field is clicked unless the steps say
                // so.
                player.Do(step switch
                {
                    "Enter" or "Tab" => "key " + step,
                    "New" or "Existing" => "click Ways/" + step,
                    "fox" => "click Pictures/fox",
                    "Password" => "click SocialLoginPopup/Window/Box/Password",
                    "Connect" => "click SocialLoginPopup/Window/Box/Buttons/Connect",
                    _ => "text " + step,
                });
                player.Do("wait 0.1");
                // Return may ask the server, for example whether a name is taken. The next step
                // has to wait for the answer, which can move the cursor.
                player.Do("gone LoadingIndicatorPopup 60");
                player.Do("wait 0.1");
            }
            var (name, password, again) = (Field("Name"), Field("Password"), Field("Again"));
            var way = Shows("Pictures") ? "New" : "Existing";
            // The last sending is not done but foretold from the form: it is ready if the cursor
            // is in the password, or in its repetition with the same text in both. With the cursor
            // in the name the result is nothing.
            var isReady = password.Focused || again.Focused && again.Text == password.Text;
            var sent = isReady ? $"{way} {name.Text} {password.Text}" : "nothing";
            player.Click("SocialLoginPopup/Window/Box/Buttons/Back");
            player.Do("gone SocialLoginPopup");
            return sent;
        }

        static TextField Field(string name) =>
            Scene.Current.Find("SocialLoginPopup/Window/Box/" + name)!.Get<TextInput>()!.Field;
    }

    [Fact]
    public async Task Whoever_can_go_on_elsewhere_reads_that_his_drawing_stays_here()
    {
        await BeginBesideAnn();
        player.StartGameWith("Ann");
        player.ChooseWord();
        player.Draw();
        // The same drawing is left twice. As a guest she reads one text, and once connected
        // another, since only then could she go on elsewhere.
        LeaveDrawing("continue_later_text");

        Connect("Nora", isRewarded: true);
        player.Click("TurnsList/Card_Ann/Face/Button");
        player.WaitForCover();
        LeaveDrawing("continue_later_drawing");

        void LeaveDrawing(string said)
        {
            player.Click("DrawingScreen/Header/Back");
            Assert.Equal([Texts.T(said)], player.Texts("ContinueLaterPopup/Window/Box/Text"));
            player.Click("ContinueLaterPopup/Window/Box/Buttons/Leave");
            player.Do("wait HomeScreen");
        }
    }

    /// <summary>Who sits here may be the one whom it is to keep out, or herself.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task A_password_chosen_elsewhere_is_asked_for_here_before_anything_of_hers_is_shown(bool isOpen)
    {
        await BeginBesideAnn();
        var nora = PlayerId;
        Connect("Nora", isRewarded: true);
        player.StartGameWith("Ann");
        player.ChooseWord();
        player.Draw();
        // The wait falls between letting go of the old password and setting the new one, so the
        // game also runs for a while with the account connected to nothing.
        await ChooseElsewhere("another word", meanwhile: () => player.Do("wait 30"));
        Assert.True(Shows("DrawingScreen"));
        // A running game has to notice the change by itself, and a restarted one as it begins.
        // From here on both cases must go the same way.
        if (!isOpen) game.Restart();
        player.WaitUntil(() => player.Says("GenericInfoPopup/Window/Box/Text", Texts.T("New_Password")),
            "the reason");
        player.Click("GenericInfoPopup/Window/Box/Buttons/Okay");
        // Having read the reason must not open the account: after another restart the login screen
        // still has to stand before it.
        game.Restart();
        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        Assert.NotEqual(nora, PlayerId);
        // The guest is a new player and must not see the card of her game, although its drawing is
        // still kept on this device.
        Assert.False(player.Shows("TurnsList/Card_Ann"));
        LogOut();

        player.Click("LoginScreen/Connect");
        // SignIn is given no password here and so types the usual one, which has just been
        // replaced elsewhere.
        player.SignIn("Existing", "Nora");
        player.WaitUntil(() => player.Says("SocialLoginPopup/Window/Box/Text", Texts.T("social_login_wrong")),
            "the refusal");
        player.Do("text another word");
        player.Do("key Enter");
        player.Do("wait HomeScreen 60");
        Assert.Equal(nora, PlayerId);
        player.Click("TurnsList/Card_Ann/Face/Button");
        player.WaitForCover();
        // The drawing begun before all this has to be there still, and it can be sent once she has
        // shown the new password.
        player.Send();
    }

    /// <summary>
    /// Acts as a second device, straight through the server: signs in with the old password,
    /// recovers the account there, lets go of the old identity, makes one with the new password and
    /// attaches it. The meanwhile action runs between the last two halves, when the account has no
    /// identity.
    /// </summary>
    async Task ChooseElsewhere(string password, Action meanwhile)
    {
        const string account = "cvis/v2/app/5002714/account/";
        var known = await server.Send(
            "POST", "social/login", $$"""{"name":"Nora","password":"{{Playing.Password}}"}""");
        var signedIn = await server.Send("POST", account + "recover", Login(known));
        var elsewhere = new Player(server, signedIn.Json["data"]!);
        // This text starts with a comma and ends with a brace. Login(...)[..^1] drops its last
        // brace, so that the two together make one object with a login and install_credentials.
        var install = $$""","install_credentials":{{elsewhere.Install.ToJsonString()}}}""";
        Assert.Equal(200, (await elsewhere.Send("PUT", account + "detach", Login(known)[..^1] + install)).Status);
        meanwhile();
        var chosen = await elsewhere.Send(
            "POST", "social/identities", $$"""{"name":"Nora","password":"{{password}}","picture":"fox"}""");
        Assert.Equal(200, (await elsewhere.Send("PUT", account + "attach", Login(chosen)[..^1] + install)).Status);

        // Three dollar signs mean that a value needs three braces, so the double braces at the end
        // can stand for themselves.
        static string Login(Answer identity) =>
            $$$"""{"login":{"type":"FB","secret":"{{{identity.Json["token"]}}}"}}""";
    }

    [Fact]
    public async Task What_is_asked_for_on_the_privacy_page_is_told_in_the_middle_of_a_turn()
    {
        await BeginBesideAnn();
        var me = PlayerId;
        player.Click("Home/TopBar/Settings");
        // The card for deleting lies further down the page and has to be dragged into view before
        // it can be clicked.
        player.Do("drag 0.3 540 1500 540 500");
        player.Click("Settings_Help_HeadingCard/DeleteAccount");
        player.WaitUntil(() => game.Host.Opened.Count > 0, "the page");
        // The page is not really opened. Its address is kept in Opened, and the PIN that the
        // server asks for is read from there.
        var pin = Pin().Match(game.Host.Opened[0]).Groups[1].Value;
        player.Click("SettingScreen/Top/Back");
        player.StartGameWith("Ann");
        player.ChooseWord();
        player.Draw();

        await Ask("ask");
        player.Do("wait GDPRAccountBlocked");
        await Ask("keep");
        player.Do("gone GDPRAccountBlocked");
        // Taking the request back has to leave her where she was, in the middle of the drawing and
        // not at home.
        Assert.True(Shows("DrawingScreen"));
        await Ask("ask");
        player.Do("wait GDPRAccountBlocked");
        await Ask("confirm");
        player.Do("gone GDPRAccountBlocked");
        player.Click("AccountDeletedPopup/Window/Box/Buttons/Button");
        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        // After the deletion a guest begins from nothing, with an ID of his own.
        Assert.NotEqual(me, PlayerId);

        async Task Ask(string step)
        {
            // The step is taken on the page while the game is in the background, as it would be
            // with a browser in front. Only when the game has the focus again do the callers look
            // for what has changed.
            game.Host.SetFocused(false);
            player.Do("wait 1");
            Assert.Equal(200, (await server.Send("POST", "portal/deletion",
                $$"""{"player":"{{me}}","pin":"{{pin}}","step":"{{step}}"}""")).Status);
            game.Host.SetFocused(true);
        }
    }

    void AccountSays(string key, string name)
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Account");
        player.Do("wait 0.5");
        // All texts found there are compared as a list, so a second heading or name would fail as
        // well as a wrong one.
        Assert.Equal([Texts.T(key)], player.Texts("AccountScreen/State/Heading"));
        Assert.Equal([name], player.Texts("AccountScreen/Head/Name"));
        player.Click("AccountScreen/Top/Back");
        player.Click("SettingScreen/Top/Back");
    }

    /// <summary>The player is at home, and can start a game with her.</summary>
    async Task BeginBesideAnn()
    {
        var ann = await server.SignUp();
        // Ann plays no game herself. She exists on the server only, and the document with her name
        // is what StartGameWith needs to find her by.
        await ann.Call("PUT", "blob/finderDoc", $$"""{"playerID":{{ann.Id}},"playerName":"Ann"}""");
        player.Do("wait HomeScreen 60");
    }

    /// <param name="isRewarded">Whoever connects for the first time is.</param>
    void Connect(string name, string password = Playing.Password, bool isRewarded = false)
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        player.SignIn("New", name, password);
        // The reward lies over the settings and has to be collected before the way back can be
        // clicked.
        if (isRewarded) player.Click("RewardPopup/Window/Box/Buttons/Collect");
        player.Click("SettingScreen/Top/Back");
    }

    void Disconnect()
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/Connect");
        // The button is the same as for connecting; on a connected account it leads to a popup
        // that offers to disconnect.
        player.Click("Buttons/Disconnect");
        player.Do("gone LoadingIndicatorPopup");
        player.Click("SettingScreen/Top/Back");
    }

    /// <param name="hasUnheard">He is told that the others have not heard of everything.</param>
    void LogOut(bool hasUnheard = false)
    {
        player.Click("Home/TopBar/Settings");
        player.Click("AccountCard/LogOut");
        player.Click("Buttons/LogOut");
        if (hasUnheard)
        {
            var warning = Texts.T("Log_Out_Unheard");
            player.WaitUntil(() => player.Says("LogoutPopUp/Window/Box/Text", warning), "the warning");
            // The first click brought up the warning instead of logging out, so the button has to
            // be clicked once more.
            player.Click("Buttons/LogOut");
        }
        player.Do("wait LoginScreen 60");
        // By that he finds his things, whatever address his server has by then.
        var (id, key) = AuthenticationUtil.FindLastGivenUp(Pictaro.App.Game.Cvk.Preferences)!.Value;
        // What the device has kept of the account just left must match what the server holds for
        // that install, or she could not come back to it. If nothing was kept, the line before
        // fails.
        Assert.Equal(key, RunningServer.Sql(server.DataFile, $"SELECT secret FROM installs WHERE id = {id}"));
    }

    [GeneratedRegex(@"playerPin=(\d+)")]
    private static partial Regex Pin();
}
