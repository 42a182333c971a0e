namespace Pictaro.App;

/// <summary>The one scene of the game. The entry component comes last and finds the rest in place.</summary>
public static class GameScene
{
    public static void Register()
    {
        GameTemplates.Register();
        Scene.Register(Bootstrap.SceneName, () => Build(isStage: false));
        Scene.Register(Bootstrap.StageName, () => Build(isStage: true));
    }

    static void Build(bool isStage)
    {
        UICanvasRoot.Build();
        var managers = new SceneObject("Managers");
        managers.Add<ScreenManager>();
        managers.Add<PopupManager>();
        new SceneObject("Bootstrap").Add<Bootstrap>().IsStage = isStage;
    }
}
