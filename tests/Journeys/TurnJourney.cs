/*
 * Plays turns between two running copies of the program, ann and ben, that meet at one back end.
 * xUnit builds the class anew for each test, so both copies start afresh, while the server is
 * shared by the tests of a class. A word returned by whoever draws it is what the other has to
 * spell, so the steps of a test depend on their order. Open waits until a card names the next
 * step, and thereby proves that the other's turn has arrived. FarTurnJourney inherits these tests
 * and repeats them with Ben connected by invitation.
 */
using System.Net;
using Backend.Tests;
using Bench;

namespace Journeys.Tests;

/// <summary>A back end at which copies of the program can meet.</summary>
public sealed class ProgramServer : RunningServer
{
    /// <summary>
    /// Set once per server: a getter that asked for a free port at each call could give the two
    /// programs different ones.
    /// </summary>
    public override int Port { get; } = ServerProcess.FreePort();
    protected override IPEndPoint Door { get; } = new(IPAddress.Loopback, ServerProcess.FreePort());
}

/// <summary>Two copies of the program play with each other, by clicks and drags alone.</summary>
public class TurnJourney : IClassFixture<ProgramServer>, IDisposable
{
    const int Day = 86400;

    readonly ProgramServer server;
    protected readonly PlayedProgram ann, ben;

    public TurnJourney(ProgramServer server) : this(server, ann => new(server.Port, "ben", ann)) { }

    /// <summary>
    /// Ann must run before Ben, for his start is given her program. Protected, because xUnit
    /// accepts only one public constructor in a test class.
    /// </summary>
    protected TurnJourney(ProgramServer server, Func<PlayedProgram, PlayedProgram> startBen)
    {
        this.server = server;
        ann = new(server.Port, "ann");
        ben = startBen(ann);
    }

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        ben.Dispose();
        ann.Dispose();
    }

    [Fact]
    public void Two_players_draw_guess_and_watch_until_one_ends_the_game()
    {
        ann.Do("wait HomeScreen 60");
        ben.Do("wait HomeScreen 60");
        var coins = ann.Owns("Coins");
        ann.StartGameWith("player_" + ben.PlayerId);
        var word = ann.DrawAndSend(place: 2);

        // Ben tries a wrong letter first, and Ann is to see that.
        Open(ben, "Guess");
        ben.WaitForGuess();
        var dealt = ben.Pool();
        // Wrong for the first place only, it may well occur later in the word: for CAT and the
        // tiles A, C, X, T it is A.
        var wrong = dealt.First(letter => letter != word[..1]);
        // The pauses keep apart the three states that Ann has to see below: the wrong letter, the
        // empty row and the word.
        ben.Do("wait 2");
        ben.Spell(wrong);
        ben.Do("wait 2");
        ben.Click("RackActions/Recall");
        ben.Do("wait 2");
        ben.Spell(word);
        var answer = DrawBack(ben);

        Open(ann, "Watch");
        ann.Do("wait WatchFast 60");
        // Ben's tiles were read before he touched one, so the replay has to begin with the same
        // letters in the same order.
        Assert.Equal(dealt, ann.Pool());
        ann.WaitUntil(() => AnswerRow(ann) == wrong, "Ben's wrong letter");
        ann.WaitUntil(() => AnswerRow(ann) == "", "Ben to take it back");
        ann.WaitUntil(() => AnswerRow(ann) == word, "Ben's answer");
        ann.WaitForGuess();
        ann.Spell(answer);
        word = DrawBack(ann);
        Assert.True(ann.Owns("Coins") > coins, "The streak has not paid.");
        // One whole text on the card must be 3. After Ben has given up, the same card has to show
        // 1.
        Assert.Contains("3", ann.Texts(ben.Card));
        Assert.Equal(1, ann.LevelsCollected);
        Assert.Contains("Level 2", ann.Texts("Home/TopBar"));

        // The argument is played first: Ben gives up Ann's word and sends the special one, which
        // she then solves with a bomb.
        Bomb(GiveUpAndDrawSpecialWord(word));
        NudgeAndDelete();
        foreach (var player in new[] { ann, ben }) AssertWallet(player);
    }

    [Fact]
    public async Task A_drawing_arrives_although_it_took_a_day_and_its_sender_does_not_wait_for_the_fanfare()
    {
        ann.Do("wait HomeScreen 60");
        ben.Do("wait HomeScreen 60");
        ann.StartGameWith("player_" + ben.PlayerId);
        ann.ChooseWord();
        ann.Draw();
        // Ben has heard of the new game by now, and will not look again by himself.
        ben.Do("wait 10");
        // One second more than a day, 86401, passes between the last stroke and the sending.
        await server.Pass(Day + 1);
        ann.Click("SendButton/SendButton");
        ann.Do("wait 1");
        ann.Kill();
        Open(ben, "Guess");
    }

    [Fact]
    public void Two_who_begin_with_each_other_at_once_go_on_with_one_game_and_both_drawings()
    {
        var (players, words) = (new[] { ann, ben }, new List<string>());
        foreach (var player in players) player.Do("wait HomeScreen 60");
        // Both searches are filled in before either player presses Start, so that neither joins a
        // game that the other has already begun.
        foreach (var player in players)
        {
            player.Click("StartGameButton");
            player.Click("SearchButton");
            player.Do("wait StartGameSearchPopup");
            player.Do("text player_" + (player == ann ? ben : ann).PlayerId);
        }
        foreach (var player in players) player.Click("Buttons/Start");
        foreach (var player in players)
        {
            words.Add(player.ChooseWord());
            player.Draw();
        }
        ann.Send();
        ann.GoHome();
        ben.Click("SendButton/SendButton");
        ben.Click("GenericInfoPopup/Window/Box/Buttons/Okay");
        ben.WaitForGuess();
        ben.Spell(words[0]);
        ben.Do("wait GuessResultPopup 60");
        // Ben's own drawing is still unsent here, so it has to outlive the restart.
        ben.Restart();
        ben.Click("LoginScreen/Guest");
        ben.WaitUntil(() => ben.Says(ann.Card, "Finish your drawing"), "his drawing");
        Open(ben, "Draw");
        // No word has to be chosen, and the house is there.
        ben.CollectUntil("DandGCoverPopup");
        ben.Do("gone DandGCoverPopup");
        // Sent without another stroke. Ann can spell words[1] below only if this is still the
        // drawing of his first word.
        ben.Send();
        ben.GoHome();

        Open(ann, "Watch");
        ann.Click("WatchFast");
        ann.WaitForGuess();
        ann.Spell(words[1]);
        ann.CollectUntil("WordSelectPopup");
        ann.Click("WordSelectPopup/Back");
        ann.Click("Buttons/Leave");
        ann.Do("wait HomeScreen");
        // A second game with the same opponent would put a second card of that name on the list,
        // and Single would fail.
        foreach (var (player, other) in new[] { (ann, ben), (ben, ann) })
            Assert.Single(player.Texts("TurnsList"), text => other.Card == "TurnsList/Card_" + text);
    }

    /// <summary>Gives the special word.</summary>
    string GiveUpAndDrawSpecialWord(string word)
    {
        Open(ben, "Watch");
        ben.Click("WatchFast");
        ben.WaitForGuess();
        ben.Click("RackActions/GiveUp");
        ben.Click("Buttons/Confirm");
        ben.Do("wait GuessResultPopup 60");
        Assert.Contains(word, string.Concat(ben.Texts("GuessResultPopup")));
        ben.Click("Okay");

        ben.Click("SpecialCategory/Buttons/Open");
        ben.Do("wait SpecialWordSelectPopup");
        // The path Word0 names no popup, so the ordinary selection has to be gone before the
        // special word is read.
        ben.Do("gone WordSelectPopup");
        var special = ben.Texts("Word0")[0].ToUpperInvariant();
        ben.Click("Word0");
        ben.WaitForCover();
        ben.Draw();
        ben.Send();
        ben.GoHome();
        Assert.Contains("1", ben.Texts(ann.Card));
        return special;
    }

    void Bomb(string word)
    {
        var bombs = ann.Owns("Bombs");
        Open(ann, "Watch");
        ann.Click("WatchFast");
        ann.WaitForGuess();
        ann.Click("BombButton");
        // A tile that the bomb has taken away leaves an empty text in the pool.
        ann.WaitUntil(() => ann.Pool().Contains(""), "the bomb");
        ann.Do("wait 2");
        Assert.Contains((bombs - 1).ToString(), ann.Texts("BombButton"));
        // Only cells that show nothing are still to be filled: with HOUSE and an O already in
        // Cell1, H, U, S and E are spelled.
        ann.Spell(string.Concat(word.Where((_, place) => ann.Texts($"contents/Cell{place}") is [])));
        DrawBack(ann);
    }

    void NudgeAndDelete()
    {
        ann.Click(ben.Card + "/Button");
        ann.Do("wait HomeScreen/Toast");
        ann.Do("gone HomeScreen/Toast");
        Assert.Contains("Nudged", ann.Texts(ben.Card));

        // Ben's card has to say this first, or the wait for its disappearance at the end would
        // succeed at once and prove nothing.
        ben.WaitUntil(() => ben.Says(ann.Card, "Watch"), "Ann's last drawing");
        ann.Click(ben.Card + "/Delete");
        ann.Click("Buttons/End");
        // Each may be recommended to the other from now on, on a card of the same name.
        ann.WaitUntil(() => !ann.Says(ben.Card, "Nudged"), "the game to end");
        // Her program only runs on a command, and has yet to tell Ben.
        ann.Do("wait 2");
        ben.WaitUntil(() => !ben.Says(ann.Card, "Watch"), "the game to end for Ben");
    }

    /// <summary>A new start shows what the server has.</summary>
    static void AssertWallet(PlayedProgram player)
    {
        var shown = (player.Owns("Coins"), player.Owns("Bombs"));
        player.Restart();
        player.Click("LoginScreen/Guest");
        player.Do("wait HomeScreen 60");
        Assert.Equal(shown, (player.Owns("Coins"), player.Owns("Bombs")));
    }

    /// <summary>
    /// Empty cells add nothing, so a cleared row gives an empty string and a single letter gives
    /// itself, whichever cell it is in.
    /// </summary>
    static string AnswerRow(Playing player) => string.Concat(player.Texts("WordGrid"));

    /// <summary>The card has to change without a click.</summary>
    protected void Open(Playing player, string step)
    {
        var card = player == ann ? ben.Card : ann.Card;
        player.WaitUntil(() => player.Says(card, step), $"a card that says {step}");
        player.Click(card + "/Face/Button");
    }

    /// <summary>
    /// Starts from a guess just made, clears the way to the choice of a word, and returns the word
    /// drawn, for the other player to spell.
    /// </summary>
    static string DrawBack(Playing player)
    {
        player.CollectUntil("WordSelectPopup");
        return player.DrawAndSend(place: 2);
    }
}

/// <summary>The same, and Ben sits at another computer.</summary>
public sealed class FarTurnJourney(ProgramServer server)
    : TurnJourney(server, ann => new(server.Server.Invitation!, "ben", ann))
{
    readonly ProgramServer server = server;

    [Fact]
    public async Task A_guest_goes_on_with_his_drawing_after_an_outage_and_what_he_has_sent_in_one_arrives()
    {
        ann.Do("wait HomeScreen 60");
        ben.Do("wait HomeScreen 60");
        ben.StartGameWith("player_" + ann.PlayerId);
        ben.ChooseWord();
        ben.Draw();
        // The steps passed in are played while the server is down: the notice has to appear, and
        // the outage then lasts another 30 seconds.
        await server.Restart(() =>
        {
            ben.Do("wait NoInternetConnection 60");
            ben.Do("wait 30");
        });
        ben.Do("gone NoInternetConnection 60");
        ben.Draw();
        await server.Restart(() =>
        {
            ben.Do("click SendButton/SendButton");
            ben.Do("wait NoInternetConnection 60");
            // Killed while the server is still away, so the drawing can only come from what his
            // program has kept.
            ben.Kill();
        });
        ben.Restart();
        ben.Click("LoginScreen/Guest");
        // Nobody presses Send again: the new start has to deliver the drawing by itself.
        ben.Do("wait DrawingSentPopup 60");
        Open(ann, "Guess");
    }
}
