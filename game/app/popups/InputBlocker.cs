namespace Pictaro.App;

/// <summary>Keeps the player from pressing anything for a moment, and shows nothing.</summary>
public sealed class InputBlocker : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var blocker = parent.Group("InputBlocker");
        blocker.Add<HitArea>();
        blocker.Add<InputBlocker>().canAndroidBackClose = false;
        return blocker;
    }
}
