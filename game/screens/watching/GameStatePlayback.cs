namespace Pictaro.Screens;

public sealed class PlaybackContext : GameStateContextBase, IGameContext
{
    public required GameBlob GameBlob { get; init; }
    public string GameId => GameBlob.GameId;
    public required DrawingBlob PlayerDrawingBlob { get; init; }

    /// <summary>A bot has none.</summary>
    public GuessBlob? OpponentGuessBlob { get; init; }
    public string OpponentName { get; init; } = "";
}

/// <summary>Uses the screen for guessing.</summary>
public sealed class GameStatePlayback : GameState<PlaybackContext, GuessingScreen, PlaybackController>
{
    /// <summary>Nobody may come back to a step that is over.</summary>
    public override bool RemoveOnDeactivated => ViewController is { IsDone: true };

    protected override string ScreenName => "PlaybackScreen";

    protected override PlaybackController Control(GuessingScreen view) =>
        new(new(Context.GameBlob, Context.PlayerDrawingBlob, Context.OpponentGuessBlob, Context.OpponentName), view);
}

public sealed class PlaybackModel(
    GameBlob gameBlob, DrawingBlob playerDrawingBlob, GuessBlob? opponentGuessBlob, string opponentName) : ModelBase
{
    public GameBlob GameBlob { get; } = gameBlob;

    /// <summary>The one that is played here, wherever the game goes.</summary>
    public GameStep Step { get; } = gameBlob.Step;
    public DrawingBlob PlayerDrawingBlob { get; } = playerDrawingBlob;
    public GuessBlob? OpponentGuessBlob { get; } = opponentGuessBlob;
    public string OpponentName => FriendManager.Instance.NameOf(GameBlob.OpponentId, opponentName);
}
