namespace Pictaro.App;

/// <summary>A place in the stack of screens.</summary>
public interface IGameState
{
    /// <summary>Stays as it is when another one is pushed on it.</summary>
    bool AlwaysActive { get; }

    /// <summary>Goes for good when another one is pushed on it.</summary>
    bool RemoveOnDeactivated { get; }

    /// <summary>Whether there is something to see yet.</summary>
    bool IsReady { get; }

    /// <summary>Of the game that the screen belongs to, if it belongs to one.</summary>
    string? GameId { get; }

    /// <summary>There is a drawing that would be lost if the program ended now.</summary>
    bool HasDrawingToLose { get; }

    void OnAdd();

    /// <summary>Going back, the state is the one that was left, else this one.</summary>
    void OnActivate(Action? activated, bool back, IGameState gameState);

    void OnDeactivate(Action? deactivated);

    void OnRemove();
}

/// <summary>What a state is given when it is pushed.</summary>
public class GameStateContextBase
{
    /// <summary>The path of a template that takes the place of the screen's own.</summary>
    public string? ViewTemplate { get; init; }
    public bool DeactivatesPreviousGameState { get; init; } = true;
}

/// <summary>The context of a screen that belongs to a game.</summary>
public interface IGameContext
{
    string? GameId { get; }
}

/// <summary>A state that shows one screen.</summary>
public abstract class GameStateBase<TContext> : IGameState where TContext : GameStateContextBase
{
    Screen? screen;

    public TContext Context { get; internal set; } = null!;
    public bool isActive { get; private set; }
    public virtual bool AlwaysActive => false;
    public virtual bool RemoveOnDeactivated => false;
    public bool IsReady => screen.Alive() is not { IsReady: false };
    public string? GameId => (Context as IGameContext)?.GameId;
    public virtual bool HasDrawingToLose => false;

    public abstract void OnAdd();

    public virtual void OnActivate(Action? activated, bool back, IGameState gameState)
    {
        isActive = true;
        if (screen.Alive() is { } shown) shown.Open(activated, back);
        else activated?.Invoke();
    }

    public virtual void OnDeactivate(Action? deactivated)
    {
        isActive = false;
        if (screen.Alive() is { } shown) shown.Close(deactivated);
        else deactivated?.Invoke();
    }

    public virtual void OnRemove() => screen.Alive()?.DestroyView();

    protected TScreen CreateView<TScreen>() where TScreen : Screen
    {
        var made = ViewManager.CreateScreen<TScreen>(Context.ViewTemplate);
        screen = made;
        return made;
    }
}

/// <summary>A state whose screen has a controller.</summary>
public abstract class GameState<TContext, TScreen, TController> : GameStateBase<TContext>
    where TContext : GameStateContextBase
    where TScreen : Screen
    where TController : class, IDisposable
{
    /// <summary>From the push to the removal, also while other screens cover this one.</summary>
    public TController? ViewController { get; private set; }

    public override void OnAdd()
    {
        var view = CreateView<TScreen>();
        try
        {
            ViewController = Control(view);
        }
        catch (Exception e)
        {
            Log<GameStateManager>.Error(e, "Callback for task '{0}' has faulted.", ScreenName + "OnAdd");
        }
    }

    public override void OnRemove()
    {
        base.OnRemove();
        ViewController?.Dispose();
    }

    /// <summary>For the log.</summary>
    protected virtual string ScreenName => typeof(TScreen).Name;

    /// <summary>Makes the model from the context, and the controller from both.</summary>
    protected abstract TController Control(TScreen view);
}
