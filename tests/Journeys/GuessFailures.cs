/*
 * Repeats solving, giving up and watching with one request in trouble at a time, and checks that
 * the stored game and the wallet show the step exactly once. Each test hands a request and a
 * trouble to Survive, inherited from TurnFailures, and the classes supply the parts that differ:
 * the rounds before, the play itself, the signs that it is over, and the expected result.
 * GuessFailures holds what solving and giving up share. Its WaitForTiles remembers the tiles
 * dealt, and StoredGuess compares the stored guess with them, so Play has to come before Check.
 */
using Backend.Tests;
using Pictaro.Records;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>What solving and giving up have in common.</summary>
public abstract class GuessFailures(RunningServer server) : TurnFailures(server)
{
    /// <summary>
    /// Overwritten whenever tiles are dealt, so after a repeated play it stands for the last guess.
    /// </summary>
    string dealt = "";

    /// <summary>
    /// Looked up in the scene at each use, and usable only while the guessing screen exists.
    /// </summary>
    protected static TileRackHandler Rack =>
        Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!.TileRackHandler;

    protected override bool IsOver => Shows("DrawingScreen");

    protected override bool HasGoneOn(GameData stored) => stored.GameMode == GameMode.MODE_WORD_SELECTION;

    /// <summary>
    /// So far into the game that the guess brings a level and the coins of a streak, and a give-up has one to end.
    /// </summary>
    protected override async Task Arrange()
    {
        await Round.Draw(Opponent);
        await Round.Guess(Me);
        await Round.Draw(Me);
        await Round.GiveUp(Opponent);
        await Round.Draw(Opponent);
        await Round.GiveUp(Me);
        await Round.Draw(Me);
        await Round.Guess(Opponent);
        await Round.Draw(Opponent);
        await Round.Watch(Me);
    }

    protected void WaitForTiles()
    {
        Until(() => GameStateManager.Instance.Current<GameStateGuessing>() && !Shows("GuessingScreen/Shield"));
        // The tiles are read only after the shield has gone and a little more time has passed;
        // before that the rack may not be ready.
        Wait(0.6);
        dealt = Rack.TileRackModel.StringLetterPool;
        IsUnderWay = true;
    }

    /// <summary>The guess that the opponent will watch, which has to be the one that was made last.</summary>
    protected async Task<GuessParser> StoredGuess()
    {
        var guess = new GuessParser();
        guess.SetData(await Round.StoredGuess(Me));
        guess.ReadCommands();
        Assert.Equal(dealt, guess.StringTiles);
        return guess;
    }
}

public sealed class SolveFailures(RunningServer server) : GuessFailures(server)
{
    public static TheoryData<string, Trouble> Cases => Table("guessingBlob", "on_guess", "gameBlob");

    [Theory, MemberData(nameof(Cases))]
    public Task A_solved_word_counts_once(string request, Trouble trouble) => Survive(request, trouble);

    /// <summary>While the drawing still appears.</summary>
    protected override void Play()
    {
        WaitForTiles();
        Game.Solve();
    }

    protected override async Task Check(GameData stored, Wallet won)
    {
        // Paid twice, the first figure would be 30 instead of 15.
        Assert.Equal(new(5 + 10, 1, 3), won);
        // The streak goes from 2 to 3; a word counted twice would make it 4.
        Assert.Equal((3, 2), (stored.CurrentStreak, stored.Players[1].CorrectNumGuessKey));
        if (IsOver) Assert.Contains(RawGame.Word, PlayerManager.Instance.LastGuessedWords);
        // One move for each letter. Moves left over from an interrupted attempt would raise the
        // count.
        Assert.Equal(RawGame.Word.Length,
            (await StoredGuess()).GuessCommands.Count(command => command.Type == GuessCommandType.MoveTiles));
    }
}

public sealed class GiveUpFailures(RunningServer server) : GuessFailures(server)
{
    public static TheoryData<string, Trouble> Cases => Table("guessingBlob", "on_give_up", "gameBlob");

    [Theory, MemberData(nameof(Cases))]
    public Task Giving_up_ends_the_streak_once(string request, Trouble trouble) => Survive(request, trouble);

    protected override void Play()
    {
        WaitForTiles();
        Click("RackActions/GiveUp");
        Click("GiveUpPopup/Window/Box/Buttons/Confirm");
    }

    protected override async Task Check(GameData stored, Wallet won)
    {
        Assert.Equal(default, won);
        // A streak that has ended stands at 1, not at 0.
        Assert.Equal((1, 1), (stored.CurrentStreak, stored.Players[1].WrongNumGuessKey));
        Assert.True((await StoredGuess()).DidGiveUp);
    }
}

public sealed class WatchFailures(RunningServer server) : TurnFailures(server)
{
    /// <summary>
    /// No guess is stored while watching, so there is no guessingBlob among the requests.
    /// </summary>
    public static TheoryData<string, Trouble> Cases => Table("on_playback", "gameBlob");

    protected override bool IsOver => GameStateManager.Instance.Current<GameStateGuessing>();

    [Theory, MemberData(nameof(Cases))]
    public Task Watching_pays_once(string request, Trouble trouble) => Survive(request, trouble);

    protected override bool HasGoneOn(GameData stored) => stored.GameMode == GameMode.MODE_GUESSING;

    /// <summary>
    /// Ends with a drawing by the opponent that nobody has watched, which leaves the playback to
    /// Play.
    /// </summary>
    protected override async Task Arrange()
    {
        await Round.Draw(Opponent);
        await Round.Guess(Me);
        await Round.Draw(Me);
        await Round.Guess(Opponent);
        await Round.Draw(Opponent);
    }

    protected override void Play()
    {
        IsUnderWay = true;
        Until(() => Shows("RackActions/WatchFast"));
        // How the drawing was guessed is still to be seen.
        Assert.Equal("2", Scene.Current.Find("GuessingScreen")!.GetAllBelow<Players>(false).Single().Streak.Text);
        Click("RackActions/WatchFast");
        Until(() => Shows("CorrectFlag"));
    }

    protected override Task Check(GameData stored, Wallet won)
    {
        // Watching pays but leaves the streak at 3, as only a guess changes it.
        Assert.Equal((new Wallet(5, 0, 0), 3), (won, stored.CurrentStreak));
        return Task.CompletedTask;
    }
}
