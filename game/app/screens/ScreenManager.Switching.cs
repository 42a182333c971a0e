namespace Pictaro.App;

/// <summary>
/// Switches between screens by their ids and remembers the way back. The stack of states has screens of its own.
/// </summary>
public sealed partial class ScreenManager
{
    readonly List<Screen> screens = [];
    readonly List<string> backStack = [];
    Screen? currentScreen;

    /// <summary>With the ids of the screen that goes and of the one that comes.</summary>
    public event Action<string, string>? OnSwitchingScreens;
    public event Action<string>? OnShowingScreen;

    public string HomeScreenId { get; set; } = "main_screen";
    public string CurrentScreenId => currentScreen.Alive()?.id ?? "";

    /// <summary>Those that can be switched to.</summary>
    public IReadOnlyList<Screen> Screens => screens;

    /// <summary>It is hidden until it is switched to.</summary>
    public void Add(Screen screen)
    {
        screens.Add(screen);
        screen.Initialize();
        screen.Hide(null, back: false, immediate: true);
    }

    public void Show(string screenId)
    {
        if (screenId != CurrentScreenId) Show(screenId, false, false);
    }

    public void Show(string screenId, bool back, bool immediate)
    {
        if (GetScreenById(screenId) is not { } next)
        {
            Log<ScreenManager>.Error("[ScreenController] Could not find screen with the given screenId: " + screenId);
            return;
        }
        if (currentScreen.Alive() is { } left)
        {
            left.Hide(null, back, immediate);
            if (!back) backStack.Add(left.id);
            OnSwitchingScreens?.Invoke(left.id, screenId);
        }
        currentScreen = next;
        next.Show(null, back, immediate);
        OnShowingScreen?.Invoke(screenId);
    }

    /// <summary>False when there is no way back.</summary>
    public bool Back()
    {
        if (backStack.Count == 0) return false;
        var screenId = backStack[^1];
        backStack.RemoveAt(backStack.Count - 1);
        Show(screenId, true, false);
        return true;
    }

    /// <summary>There is no way back from home, only out.</summary>
    bool AskToQuit()
    {
        if (CurrentScreenId != HomeScreenId) return false;
        PopupManager.Instance.Show("quit_game");
        return true;
    }

    public void Home()
    {
        if (CurrentScreenId == HomeScreenId) return;
        Show(HomeScreenId, true, false);
        ClearBackStack();
    }

    public void ClearBackStack() => backStack.Clear();

    /// <summary>Does nothing: the loading screens are states of the game.</summary>
    public void ShowLoadingScreen() { }

    public Screen? GetScreenById(string id)
    {
        var screen = screens.Find(screen => screen.id == id);
        if (screen == null) Log<ScreenManager>.Error("[ScreenTransitionController] No Screen exists with the id " + id);
        return screen;
    }
}
