namespace Pictaro.App;

/// <summary>Makes screens and popups from their templates. They start hidden.</summary>
public static class ViewManager
{
    public static float CanvasScaleFactor => UICanvasRoot.GetCanvasScaleFactor();

    public static UICanvasRoot GetUIRoot() => UICanvasRoot.Instance;

    /// <summary>From the template of its class, unless another is named.</summary>
    public static T CreateScreen<T>(string? template = null) where T : Screen =>
        CreateView<T>(template ?? AssetManifest.ScreenPath(typeof(T)));

    public static T CreateView<T>(
        string path, UICanvasRoot.CanvasLayer canvasLayer = default) where T : UIComponentBase =>
        CreateView<T>(path, GetUIRoot().GetCanvas(canvasLayer));

    /// <summary>The view is there at once.</summary>
    public static Task<T> CreateViewTask<T>(
        string path, UICanvasRoot.CanvasLayer canvasLayer = default) where T : UIComponentBase =>
        Task.FromResult(CreateView<T>(path, canvasLayer));

    public static Popup CreatePopup(string path)
    {
        var popup = CreateView<Popup>(path, UICanvasRoot.Instance.PopupContainer);
        popup.Initialize();
        return popup;
    }

    /// <summary>
    /// A template that is missing or builds something else than the wanted class is a mistake in the program.
    /// </summary>
    public static T CreateView<T>(string path, SceneObject parent) where T : UIComponentBase
    {
        var made = Templates.Create(path, parent)
            ?? throw new InvalidOperationException($"There is no template \"{path}\".");
        if (made.Get<T>() is { } view)
        {
            made.Active = false;
            return view;
        }
        made.Destroy();
        throw new InvalidCastException($"\"{path}\" builds no {typeof(T).Name}.");
    }
}
