namespace Pictaro.Screens;

public sealed class LoadGameLoadingScreenContext : GameStateContextBase
{
    public string GameId { get; init; } = "";
    public string OpponentName { get; init; } = "";
}

/// <summary>Between two steps of a turn: fetches what the next one needs.</summary>
public sealed class LoadGameLoadingState : LoadingStateBase<LoadGameLoadingScreenContext>
{
    protected override StartGameLoadingModel Load() =>
        new(GameManager.Instance.LoadGame(Context.GameId, opponentId: 0, loadSubBlobs: true), Context.OpponentName);
}

public sealed class StartGameLoadingScreenContext : GameStateContextBase
{
    public long OpponentId { get; init; }
    public bool CreateNewGame { get; init; }
    public string OpponentName { get; init; } = "";
    public GameType gameType { get; init; }
}

/// <summary>The same for the game with a player, which may still have to be begun. Not in use.</summary>
public sealed class StartGameLoadingState : LoadingStateBase<StartGameLoadingScreenContext>
{
    protected override StartGameLoadingModel Load() => new(
        GameManager.Instance.StartGame(Context.OpponentId, Context.CreateNewGame, Context.gameType, GameSource.SEARCH),
        Context.OpponentName);
}

/// <summary>The game under way. None comes when it is gone.</summary>
public sealed record StartGameLoadingModel(Task<ActiveGameInfo?> ActiveGameInfo, string OpponentName);

/// <summary>Waits for a game and leads on to its turn. Where there is none, it leads home.</summary>
public abstract class LoadingStateBase<TContext> : GameStateBase<TContext> where TContext : GameStateContextBase
{
    public override bool RemoveOnDeactivated => true;

    bool IsOnTop => GameStateManager.Instance.CurrentState() == this;

    public override void OnAdd()
    {
        CreateView<StartGameLoadingScreen>();
        Route().LogIfAnyErrors(Log<StartGameLoadingScreen>.Instance, "HandleGameLoadEvent");
    }

    protected abstract StartGameLoadingModel Load();

    async Task Route()
    {
        try
        {
            // What is known already comes at once, and no state can be pushed before this one is in its place.
            await DelayRoutineManager.Instance.Delay(0);
            if (!IsOnTop) return;
            var model = Load();
            var loaded = await PopupManager.Instance.BehindSpinner(model.ActiveGameInfo);
            if (loaded is { } info && IsOnTop) await HandleGameLoadEvent(info, model.OpponentName);
        }
        finally
        {
            if (IsOnTop) GameStateManager.Home();
        }
    }

    static Task HandleGameLoadEvent(ActiveGameInfo info, string opponentName) =>
        GameManager.Instance.OnGameAvailable(info, opponentName);
}

/// <summary>Only seen when the server has to be asked again and again.</summary>
public sealed class StartGameLoadingScreen : Screen
{
    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("StartGameLoadingScreen");
        var view = screen.Add<StartGameLoadingScreen>();
        view.id = "start_game_loading";
        view.IsReady = false;
        screen.Panel("Ground", Theme.Ground, 0);
        screen.Spinner().Pin(Alignment.MiddleCenter);
        return screen;
    }
}
