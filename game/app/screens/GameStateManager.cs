namespace Pictaro.App;

/// <summary>The stack of screens. The one on top is shown.</summary>
public sealed partial class GameStateManager : IDisposable
{
    readonly Stack<IGameState> gameStates = new();
    bool disposed;

    public static GameStateManager Instance => Game.Get<GameStateManager>();

    /// <summary>Kept here for the levels, which set it, and for the way home, which waits for it.</summary>
    public bool HasLevelCurveToChange { get; set; }

    public IGameState? CurrentState() => gameStates.TryPeek(out var top) ? top : null;

    public IGameState? GetPeek() => CurrentState();

    public bool Current<T>() => CurrentState() is T;

    public bool Contains<T>() => gameStates.Any(state => state is T);

    public T? Find<T>() => gameStates.OfType<T>().FirstOrDefault();

    /// <summary>
    /// The game that the player is in, also while a shop or a profile covers it. With the drawing he has left it.
    /// </summary>
    public string? CurrentGameId => gameStates
        .Where(state => state is not GameStateDrawing { ViewController.isDrawingSent: true })
        .Select(state => state.GameId).FirstOrDefault(gameId => gameId != null);

    /// <summary>The player is in the middle of something, also while a shop or a profile covers it.</summary>
    public bool IsInTurn => gameStates.Any(state => state is GameStateDrawing or GameStateGuessing or GameStatePlayback
        or SoloDrawingState or LoadGameLoadingState or StartGameLoadingState or SendDrawingState);

    public bool HasDrawingToLose => gameStates.Any(state => state.HasDrawingToLose);

    /// <summary>The next screen has nothing to show yet, or work is under way that decides what comes.</summary>
    public bool IsSomethingComing =>
        CurrentState() is { IsReady: false } || PopupManager.Instance.IsPopUpActive("loading_spinner");

    /// <summary>Shows a new screen on top; the one below closes or goes.</summary>
    public void Add<TState, TContext>(TContext context, Action? activated = null)
        where TState : GameStateBase<TContext>, new() where TContext : GameStateContextBase
    {
        var state = new TState { Context = context };
        if (CurrentState() is { AlwaysActive: false } top && context.DeactivatesPreviousGameState)
        {
            if (top.RemoveOnDeactivated) Pop(null, false);
            else top.OnDeactivate(null);
        }
        gameStates.Push(state);
        state.OnAdd();
        state.OnActivate(activated, false, state);
    }

    /// <summary>
    /// Leaves the top screen. The one below comes back at once; the removal waits until the old one has closed.
    /// </summary>
    public void Pop(Action? deactivated = null, bool activateNextState = true)
    {
        if (!gameStates.TryPop(out var popped)) return;
        popped.OnDeactivate(() =>
        {
            EventsUtil.SafeInvoke(deactivated, Log<GameStateManager>.Instance);
            popped.OnRemove();
        });
        if (activateNextState) CurrentState()?.OnActivate(null, true, popped);
    }

    /// <summary>Nothing happens when there is no such state.</summary>
    public void PopUntil<T>()
    {
        if (!Contains<T>()) return;
        while (!Current<T>()) Pop();
    }

    public void PopUntilAndIncluding<T>(bool recursive = false)
    {
        PopUntil<T>();
        do
        {
            if (!Current<T>()) return;
            Pop();
        }
        while (recursive);
    }

    /// <summary>Empties the stack without waiting for any screen to close.</summary>
    public void PopAll()
    {
        while (gameStates.TryPop(out var popped))
        {
            popped.OnDeactivate(null);
            popped.OnRemove();
        }
    }

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        PopAll();
    }
}
