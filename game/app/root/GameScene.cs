namespace Pictaro.App;

/// <summary>The one scene of the game. The entry component comes last and finds the rest in place.</summary>
public static class GameScene
{
    public static void Register() => Scene.Register(Bootstrap.SceneName, Build);

    static void Build() => new SceneObject("Bootstrap").Add<Bootstrap>();
}
