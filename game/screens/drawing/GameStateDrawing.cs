namespace Pictaro.Screens;

public sealed class DrawingContext : GameStateContextBase, IGameContext
{
    public GameBlob? GameBlob { get; init; }
    public string? GameId => GameBlob?.GameId;
    public DrawingBlob? PlayerDrawingBlob { get; init; }
    public string OpponentName { get; init; } = "";

    /// <summary>The player goes on with this one.</summary>
    public DrawingParser? BegunDrawing { get; init; }

    /// <summary>The drawing is offered to others who look for a game, too.</summary>
    public bool CreateGameClones { get; init; }
}

public sealed class GameStateDrawing : GameState<DrawingContext, DrawingScreen, DrawingController>
{
    /// <summary>The turn that is on the screen, if it is one of drawing.</summary>
    public static DrawingController? OnTop =>
        (GameStateManager.Instance.CurrentState() as GameStateDrawing)?.ViewController;

    /// <summary>Whoever goes from game to game would pile up a canvas for each.</summary>
    public override bool RemoveOnDeactivated => ViewController is { isDrawingSent: true, showNextPlayersPopup: false };

    protected override DrawingController Control(DrawingScreen view) => new(new DrawingModel(Context), view);
}

public sealed class DrawingModel(DrawingContext context) : ModelBase
{
    /// <summary>The same record that the cache of the games holds.</summary>
    public GameBlob? GameBlob { get; } = context.GameBlob;
    public DrawingBlob? PlayerDrawingBlob { get; set; } = context.PlayerDrawingBlob;
    public string OpponentName =>
        FriendManager.Instance.NameOf(context.GameBlob?.OpponentId ?? 0, context.OpponentName);
    public bool CreateGameClones { get; } = context.CreateGameClones;
    public DrawingParser? BegunDrawing { get; } = context.BegunDrawing;
}
