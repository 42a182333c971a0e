/*
 * Keeps one static reference for each type T. Created registers the component; Find returns the
 * registered one while it is alive, and otherwise searches the current scene and remembers the
 * result. Instance throws where Find gives null, and Exists reads the reference without searching.
 */
namespace Pictaro.App;

/// <summary>A component of which the scene has one, found from everywhere.</summary>
public abstract class SingletonComponent<T> : Component where T : SingletonComponent<T>
{
    static T? instance;

    public static T Instance => Find() ?? throw new InvalidOperationException($"The scene has no {typeof(T).Name}.");

    public static T? Find()
    {
        if (instance.Alive() is { } registered) return registered;
        instance = Scene.Current.FindComponent<T>();
        if (instance == null)
            Engine.Log(LogKind.Warning,
                $"[SingletonComponent] Returning null instance for component of type {typeof(T).Name}.");
        return instance;
    }

    public static bool Exists => instance.Alive() != null;

    /// <summary>The first one stays; false for any other.</summary>
    public bool SetInstance()
    {
        // Registering the same component again succeeds, and a dead one is replaced.
        if (instance.Alive() is { } registered && registered != this)
        {
            Engine.Log(LogKind.Warning, "[SingletonComponent] Instance already set for type " + typeof(T).Name);
            return false;
        }
        instance = (T)this;
        return true;
    }

    protected override void Created() => SetInstance();
}
