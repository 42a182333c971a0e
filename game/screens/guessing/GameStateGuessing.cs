namespace Pictaro.Screens;

public sealed class GuessingContext : GameStateContextBase, IGameContext
{
    public required GameBlob GameBlob { get; init; }
    public string GameId => GameBlob.GameId;

    /// <summary>A game with a bot has neither record.</summary>
    public DrawingBlob? OpponentDrawingBlob { get; init; }
    public GuessBlob? PlayerGuessBlob { get; init; }
    public string OpponentName { get; init; } = "";
}

public sealed class GameStateGuessing : GameState<GuessingContext, GuessingScreen, GuessingController>
{
    /// <summary>Nobody may come back to a step that is over.</summary>
    public override bool RemoveOnDeactivated => ViewController is { IsDone: true };

    protected override GuessingController Control(GuessingScreen view) =>
        new(new(Context.GameBlob, Context.OpponentDrawingBlob, Context.PlayerGuessBlob, Context.OpponentName), view);
}

public sealed class GuessingModel(
    GameBlob gameBlob, DrawingBlob? opponentDrawingBlob, GuessBlob? playerGuessBlob, string opponentName) : ModelBase
{
    public GameBlob GameBlob { get; } = gameBlob;

    /// <summary>The one that is played here, wherever the game goes.</summary>
    public GameStep Step { get; } = gameBlob.Step;
    public DrawingBlob? OpponentDrawingBlob { get; } = opponentDrawingBlob;
    public GuessBlob? PlayerGuessBlob { get; } = playerGuessBlob;
    public string OpponentName => FriendManager.Instance.NameOf(GameBlob.OpponentId, opponentName);
}
