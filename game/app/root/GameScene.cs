namespace Pictaro.App;

/// <summary>The one scene of the game. The entry component comes last and finds the rest in place.</summary>
public static class GameScene
{
    static Action? between;

    /// <summary>
    /// Starts the game, or starts it anew. The action runs when the game before is gone, and may change its world.
    /// </summary>
    public static void Start(Action prepare)
    {
        between = prepare;
        Register();
        Bootstrap.Reload();
    }

    /// <summary>Compiles the game beside the start, so that no screen stutters when it is first shown.</summary>
    public static Task WarmUp() => Vaelo.WarmUp.Compile(
    [
        .. typeof(Engine).Assembly.GetTypes(),
        .. typeof(PopupBox).Assembly.GetTypes().Where(type =>
            type.Namespace?.Split('.') is [_, "Ui" or "Ads" or "Localisation" or "Analytics" or "Tracking", ..]),
        .. typeof(Bootstrap).Assembly.GetTypes(),
    ]);

    public static void Register()
    {
        GameTemplates.Register();
        Scene.Register(Bootstrap.SceneName, () => Build(isStage: false));
        Scene.Register(Bootstrap.StageName, () => Build(isStage: true));
    }

    static void Build(bool isStage)
    {
        Interlocked.Exchange(ref between, null)?.Invoke();
        UICanvasRoot.Build();
        var managers = new SceneObject("Managers");
        managers.Add<ScreenManager>();
        managers.Add<PopupManager>();
        new SceneObject(IDFAManager.ObjectName).Add<IDFAManager>();
        new SceneObject("Bootstrap").Add<Bootstrap>().IsStage = isStage;
    }
}
