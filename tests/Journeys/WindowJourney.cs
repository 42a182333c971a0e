using System.Text.Json.Nodes;
using Backend.Tests;
using Pictaro.Records;

namespace Journeys.Tests;

/// <summary>Needs a screen and xdotool, so it runs only when asked for: ".ci/window" does.</summary>
public sealed class WindowJourney(ProgramServer server) : IClassFixture<ProgramServer>
{
    [Fact(Explicit = true)]
    public void A_round_against_a_bot_is_played_with_the_pointer()
    {
        // The player is the first to draw, and the bot does not keep him waiting.
        server.Edit(("draw_guess_ratio", 1), ("no_pvp_moves_response_time_seconds_max", 5));
        using var me = new PlayedWindow(server.Port);
        me.Click("StartGameButton");
        me.Click("QuickGameButton");
        me.ChooseWord();
        PlayedWindow.TakeWithAlt();
        me.Do("wait 0.5");
        Assert.False(IsDark(me));
        PlayedWindow.DrawOutAndQuicklyBack();
        AssertMarked(me);
        PlayedWindow.DrawOutAndComeBack();
        var hasCard = Environment.GetEnvironmentVariable("VAELO_OPENGL") == "1";
        // On a still screen nothing is drawn that would tell of the loss.
        me.Do("wait 1");
        Assert.False(IsDark(me));
        Assert.Equal(hasCard, me.LoseCard());
        PlayedWindow.SleepAndWake();
        Assert.Equal(hasCard, me.LoseCard());
        AssertDrawn(me);
        Assert.Equal(hasCard, me.LoseCard());
        AssertDrawn(me);
        // Twice so soon, and the window does without the card.
        Assert.False(me.LoseCard());
        PlayedWindow.PutAwayAndBack();
        AssertDrawn(me);
        me.Draw();
        me.Send();
        me.GoHome();

        me.WaitUntil(() => me.Says("TurnsList", "Watch"), "the bot's answer");
        var cards = JsonNode.Parse(me.Do("state TurnsList"))!["children"]!.AsArray().Select(child => $"{child}");
        me.Click($"TurnsList/{cards.First(name => name.StartsWith("Card_"))}/Face/Button");
        me.Click("WatchFast");
        me.WaitForGuess();
        me.Spell(StoredGame().CurrentWord!);
        me.CollectUntil("WordSelectPopup");
        Assert.Equal((3, 1), (StoredGame().CurrentStreak, StoredGame().Players[0].CorrectNumGuessKey));
    }

    /// <summary>What lay on the graphics card may be gone, and the next stroke is seen all the same.</summary>
    static void AssertDrawn(PlayedWindow me)
    {
        me.Click("DrawingSurface");
        AssertMarked(me);
    }

    /// <summary>By the last stroke alone.</summary>
    static void AssertMarked(PlayedWindow me)
    {
        me.WaitUntil(() => IsDark(me), "the new stroke");
        me.Click("ToolsHorizontalLayoutGroup/Undo");
        me.WaitUntil(() => !IsDark(me), "the empty paper");
    }

    /// <summary>In the middle of the paper. On a small screen a dot has hardly a pixel, and that is grey.</summary>
    static bool IsDark(PlayedWindow me) => me.ColorOf("DrawingSurface").Red < 160;

    GameData StoredGame()
    {
        var game = new GameData("");
        game.MergeFrom((string)RunningServer.Sql(server.DataFile,
            "SELECT value FROM records WHERE name GLOB 'game_*' AND expires = 0")!);
        return game;
    }
}
