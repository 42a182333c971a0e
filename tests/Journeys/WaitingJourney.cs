namespace Journeys.Tests;

/// <summary>Whatever a player looks at, it follows what the other one does in their game.</summary>
public sealed class WaitingJourney(ProgramServer server) : IClassFixture<ProgramServer>
{
    [Fact]
    public void What_one_does_is_seen_by_the_other()
    {
        using var ann = new PlayedProgram(server.Port, "ann");
        using var ben = new PlayedProgram(server.Port, "ben", ann);
        ann.Do("wait HomeScreen 60");
        ben.Do("wait HomeScreen 60");

        // From the middle of a turn nothing leads into another.
        ann.StartGameWith("player_" + ben.PlayerId);
        ann.ChooseWord();
        ann.Draw();
        ann.Click("Players/Opponent");
        ann.Do("wait Comparison");
        Assert.False(ann.Shows("ProfileScreen/StartGame"));
        ann.Click("ProfileScreen/Top/Back");
        ann.Send();

        // Whoever has sent his drawing is still asked who is next when its game ends.
        End(ben, ann, "Guess");
        ann.Do("wait 3");
        Assert.True(ann.Shows("NextPlayersPopup"));
        ann.GoHome();

        ann.StartGameWith("player_" + ben.PlayerId);
        var word = ann.DrawAndSend();
        ann.Click(ben.Card + "/Picture");
        ann.Click("ProfileScreen/StartGame");
        ann.Do("wait GameNudgeScreen");
        ben.WaitUntil(() => ben.Says(ann.Card, "Guess"), "the new game");
        ben.Click(ann.Card + "/Face/Button");
        ben.WaitForGuess();
        ben.Spell(word);
        ben.CollectUntil("WordSelectPopup");
        ann.Do("wait 2");
        Assert.True(ann.Shows("GameNudgeScreen"));
        ann.Click("GameNudgeScreen/Top/Back");
        ann.WaitUntil(() => ann.Says(ben.Card, "Drawing for you"), "the guess");
        ann.Click(ben.Card + "/Picture");
        ann.Click("ProfileScreen/StartGame");
        ann.Do("wait GameNudgeScreen");
        ben.DrawAndSend();
        ann.WaitUntil(() => ann.Says(ben.Card, "Watch"), "the way home");

        // The end comes while the two players are shown.
        ann.Click(ben.Card + "/Face/Button");
        End(ben, ann, "Nudge");
        ann.Do("wait GameAlreadyDeleted 4");
        Assert.False(ann.Shows("GuessingScreen"));
    }

    static void End(PlayedProgram player, PlayedProgram other, string step)
    {
        player.WaitUntil(() => player.Says(other.Card, step), "the game");
        player.Click(other.Card + "/Delete");
        player.Click("DeleteGamePopup/Window/Box/Buttons/End");
        player.WaitUntil(() => !player.Says(other.Card, step), "its end");
        player.Do("wait 2");
    }
}
