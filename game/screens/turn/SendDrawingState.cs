// Not in use: the program never comes here.
namespace Pictaro.Screens;

public sealed class SendDrawingScreenContext : GameStateContextBase
{
    public required GameBlob GameBlob { get; init; }
    public required DrawingBlob DrawingBlob { get; init; }
}

/// <summary>Shows the loading screen while a finished drawing and its game are stored, and leads home.</summary>
public sealed class SendDrawingState : GameStateBase<SendDrawingScreenContext>
{
    public override bool RemoveOnDeactivated => true;

    public override void OnAdd()
    {
        CreateView<StartGameLoadingScreen>();
        Send(Context.GameBlob, Context.DrawingBlob).LogIfAnyErrors(Log<SendDrawingState>.Instance, "SendDrawing");
    }

    async Task Send(GameBlob game, DrawingBlob drawing)
    {
        var isStored = await TurnSteps.StoreTrack(drawing, game, game.Step)
            && await GameManager.Instance.PassTurn(game);
        if (GameStateManager.Instance.CurrentState() != this) return;
        GameStateManager.Home();
        if (!isStored) await TurnSteps.ShowFailure(game);
    }
}
