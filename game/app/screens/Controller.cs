namespace Pictaro.App;

/// <summary>What a screen shows.</summary>
public abstract class ModelBase;

/// <summary>
/// Joins a model and its screen to the managers of the game. Subscribes when it is made, and leaves when disposed.
/// </summary>
public abstract class BaseController<TModel, TView>(TModel model, TView view) : IDisposable where TView : Screen
{
    protected TModel model { get; } = model;
    protected TView view { get; } = view;
    protected bool disposed { get; private set; }

    /// <summary>
    /// The player is at this screen, also with a popup over it. Whatever opens something after an await asks for it.
    /// </summary>
    protected bool IsShown => !disposed && view.IsOpen;

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Called once.</summary>
    protected virtual void Dispose(bool disposing) { }
}
