namespace Pictaro.App;

/// <summary>Tells who asks that a screen or popup has come up, and hands on the back key.</summary>
public sealed partial class ScreenManager : SingletonComponent<ScreenManager>
{
    /// <summary>With the id of the screen or popup. Tutorials begin here.</summary>
    public event Action<string>? OnViewDoneLoading;

    internal void ViewDoneLoading(string id)
    {
        Engine.Log(LogKind.Info, $"{id} is shown.");
        CrashReporterWrapper.LeaveBreadcrumb("shown", id);
        OnViewDoneLoading?.Invoke(id);
    }

    protected override void Update()
    {
        if (Keys.BackPressed && (BackKey.Press() || AskToQuit() || Back())) Keys.UseBack();
        else if (backStack.Count > 0 && Keys.Typed.Any(typing => typing.Text == "b")) Back();
    }
}
