namespace Vaelo;

public static class Lifetime
{
    /// <summary>The object itself, or null when it has been destroyed.</summary>
    public static T? Alive<T>(this T? held) where T : class =>
        held is SceneObject { IsAlive: false } or Component { IsAlive: false } ? null : held;
}
