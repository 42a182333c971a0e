/*
 * Drives headless copies of the program against one shared server and checks what each player then
 * sees. The long journey runs in a fixed order, each step standing on the ones before: naming,
 * searching, playing, connecting both accounts for a reward, disconnecting, signing in from a
 * fresh profile, and at last reporting and blocking. The helpers below it fill in the sign-in
 * popup, compare a friend's picture and read the report back from the server. The other test
 * restarts a single copy to see that its switches were kept.
 */
using Backend.Tests;
using SkiaSharp;

namespace Journeys.Tests;

/// <summary>Two copies of the program find each other, become friends and part, by clicks alone.</summary>
public sealed class PeopleJourney(ProgramServer server) : IClassFixture<ProgramServer>
{
    const string Password = "open sesame";

    [Fact]
    public void Two_players_find_each_other_connect_and_part()
    {
        // Ann's copy owns the data folder and the later ones are started beside it. They are
        // disposed in reverse order, so the others have ended before hers deletes the folder.
        using var ann = new PlayedProgram(server.Port, "ann");
        using var ben = new PlayedProgram(server.Port, "ben", ann);
        ann.Click("Home/TopBar/Picture");
        ann.Click("BasicStats/Edit");
        ann.Do("wait EditUsernamePopup");
        ann.Do("text ann_draws");
        ann.Click("Buttons/Save");
        ann.Do("gone EditUsernamePopup");
        Assert.Equal(["ann_draws"], ann.Texts("BasicStats/Name"));
        ann.Do("gone InputBlocker");
        ann.Click("ProfileScreen/Top/Back");

        ben.Click("TabBar/Friends");
        ben.Click("Friends/Search");
        // Part of a name in the other case is enough: N_DR is found inside ann_draws.
        ben.Do("text N_DR");
        ben.Do("key Enter");
        ben.Click("Friend_ann_draws/Face/Button");
        ben.DrawAndSend();

        // Read before she connects, because the checks below expect exactly 50 more, here and
        // again from the new profile.
        var coins = ann.Owns("Coins");
        ben.WaitUntil(() => ben.Says("TurnsList", "ann_draws"), "the game");
        // Others see the name of a connected account shortened, so Ann L. has to replace ann_draws
        // in Ben's list.
        ConnectForReward(ann, "Ann Lee", "fox");
        ben.WaitUntil(() => ben.Says("TurnsList", "Ann L."), "the new name");
        // Taken before Ben connects, so that the comparison below shows that a new friend leaves
        // the recommendations alone.
        var others = ann.Texts("Recommendations");
        ConnectForReward(ben, "Ben", "frog", inSettings: true);
        ann.Do("wait Friend_Ben 60");
        Assert.Equal(others, ann.Texts("Recommendations"));
        ann.Click("TabBar/Home");
        Assert.Equal(coins + 50, ann.Owns("Coins"));
        SeesFriend(ben, "Friend_Ann L.", "fox");
        SeesFriend(ann, "Friend_Ben", "frog");

        // The second time there is nothing to promise and nothing to get.
        ann.Click("Friends/TopBar/Settings");
        ann.Click("AccountCard/Connect");
        ann.Click("Buttons/Disconnect");
        ann.Click("SettingScreen/Top/Back");
        ann.Click("TabBar/Friends");
        Assert.False(ann.Shows("Friend_Ben"));
        Assert.True(ann.Shows("Cards/Content/ConnectCard"));
        Assert.Empty(ann.Texts("Cards/Content/ConnectCard/Face/Reward"));
        ann.Click("Cards/Content/ConnectCard");
        // The account was made as Ann Lee, so signing in must not depend on the case of the name.
        SignIn(ann, "ann lee", Password);
        ann.Do("wait Friend_Ben");
        Assert.False(ann.Shows("RewardPopup"));
        ann.Do("quit");
        ann.End();

        // The profile is new, so this copy starts as a guest although it shares Ann's folder.
        using var again = new PlayedProgram(server.Port, "elsewhere", ann);
        again.Click("Home/TopBar/Settings");
        again.Click("AccountCard/Connect");
        SignIn(again, "Ann Lee", "guessed");
        again.WaitUntil(() => again.Texts("SocialLoginPopup/Window/Box/Text")[0].Contains("don't match"),
            "the refusal");
        // Her name stands there already, whichever way she tries.
        again.Click("Ways/New");
        again.TypePassword("guessed");
        again.Do("key Enter");
        again.WaitUntil(
            () => again.Texts("SocialLoginPopup/Window/Box/Text")[0].Contains("is taken"), "the other refusal");
        again.Click("Ways/Existing");
        again.Do("text " + Password);
        again.Do("key Enter");
        // As a guest he has been recommended Ben already.
        again.WaitUntil(() => again.Shows("Home/TopBar/Chips/Coins") && again.Owns("Coins") == coins + 50, "her coins");

        again.Click("Card_Ben/Face/Button");
        again.WaitForGuess();
        again.Click("Players/Opponent");
        again.Click("Actions/Report");
        again.Click("ReportPlayerPopup/Window/Box/Buttons/Report");
        // Ben has to be in a game with Ann before she confirms the block, or he could not be told
        // in the middle of it that the game is gone.
        ben.Click("Friend_Ann L./Face/Picture");
        ben.Click("ProfileScreen/StartGame");
        ben.Do("wait GameNudgeScreen");
        again.Click("ReportPlayerConfirmationPopup/Window/Box/Buttons/Block");
        again.Click("BlockPlayerPopup/Window/Box/Buttons/Block");
        again.Do("wait HomeScreen");
        again.Do("wait 2");
        Assert.False(again.Shows("Card_Ben"));
        ben.WaitUntil(() => ben.Shows("GameAlreadyDeleted"), "the block");
        ben.Click("GameAlreadyDeleted/Window/Box/Buttons/Button");
        // Ignoring case catches both of her names, ann_draws and Ann L.
        Assert.DoesNotContain(ben.Texts("TurnsList"), text => text.Contains("ann", StringComparison.OrdinalIgnoreCase));
        TheReportShowsTheDrawing();
    }

    [Fact]
    public void Switches_hold_after_a_restart()
    {
        using var cleo = new PlayedProgram(server.Port, "cleo");
        cleo.Click("Home/TopBar/Settings");
        cleo.Do("wait Sounds/Switch");
        // Where a knob stands when its switch is on. It is the measure for the other switches too,
        // so their knobs must share the same two places.
        var on = cleo.Place("Sounds/Switch/Knob");
        cleo.Click("Sounds/Switch");
        cleo.Click("Music");
        // Restart kills the process, so the changes need time to be stored first.
        cleo.Do("wait 1");
        cleo.Restart();
        cleo.Click("LoginScreen/Guest");
        cleo.Click("Home/TopBar/Settings");
        cleo.Do("wait 1");
        // AutoStart was not touched and must still stand at on, while the two that were clicked
        // must stand before it.
        Assert.Equal(on, cleo.Place("AutoStart/Switch/Knob"));
        Assert.All(["Sounds", "Music"], name => Assert.True(cleo.Place(name + "/Switch/Knob") < on));
    }

    /// <summary>
    /// Both ways in lead to the same popup. The reward is collected and its popup gone before this
    /// returns, so the caller can click on the screen beneath.
    /// </summary>
    static void ConnectForReward(Playing player, string name, string animal, bool inSettings = false)
    {
        player.Click(inSettings ? "Home/TopBar/Settings" : "TabBar/Friends");
        player.Click(inSettings ? "AccountCard/Connect" : "Cards/Content/ConnectCard");
        player.Do("wait Pictures/" + animal);
        player.Do("wait 1");
        Fill(player, name, Password, animal);
        player.Click("RewardPopup/Window/Box/Buttons/Collect");
        player.Do("gone RewardPopup");
        if (inSettings) player.Click("SettingScreen/Top/Back");
    }

    static void SignIn(Playing player, string name, string password)
    {
        player.Click("Ways/Existing");
        // Whoever makes sure of it goes on typing as well.
        player.Click("Ways/Existing");
        Fill(player, name, password);
    }

    static void Fill(Playing player, string name, string password, string? animal = null)
    {
        if (animal != null) player.Click("Pictures/" + animal);
        player.Do("text " + name);
        // The right password is reached with Tab and any other with Enter, so the journey tries
        // both keys for leaving the name field.
        player.Do(password == Password ? "key Tab" : "key Enter");
        player.Do("wait 0.1");
        player.TypePassword(password);
        player.Click("SocialLoginPopup/Window/Box/Buttons/Connect");
    }

    /// <summary>The picture is told by the colour of its middle.</summary>
    static void SeesFriend(Playing player, string card, string animal)
    {
        player.Click("TabBar/Home");
        player.Click("TabBar/Friends");
        player.Do("wait " + card);
        player.Do("wait 1");
        using var chosen = SKBitmap.Decode(Path.Combine(RunningServer.RealContent, "files", "Social", animal + ".png"));
        var wanted = chosen.GetPixel(chosen.Width / 2, chosen.Height / 2);
        var seen = player.ColorOf(card + "/Face/Picture/Window/Photo");
        int[] differences = [wanted.Red - seen.Red, wanted.Green - seen.Green, wanted.Blue - seen.Blue];
        // The differences of the three channels are added up: 10, 10 and 5 make 25 and pass, while
        // 14 in each makes 42 and fails.
        Assert.InRange(differences.Sum(Math.Abs), 0, 40);
    }

    void TheReportShowsTheDrawing()
    {
        // There must be exactly one report with exactly one drawing. The tests of this class share
        // the server, so another one that reports somebody would break this.
        var reported = Assert.Single(AskAsHost("reports.json").Json.AsArray())!;
        var page = AskAsHost($"px-drawing/0/{reported["player"]}/{Assert.Single(reported["drawings"]!.AsArray())}");
        // The stroke has to end at 300 748, where it began. The points between are left open.
        Assert.Matches("<path stroke=\"#000000FF\" stroke-width=\"16\" d=\"M300 748h0L.*L300 748\"/>", page.Text);

        Answer AskAsHost(string path) => server.SendAsHost("GET", path).GetAwaiter().GetResult();
    }
}
