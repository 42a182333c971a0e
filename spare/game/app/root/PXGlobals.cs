namespace Pictaro.App;

/// <summary>Finds managers that are components, on the scene objects that were registered for it.</summary>
public static class PXGlobals
{
    static readonly HashSet<SceneObject> gameObjects = [];
    static readonly Dictionary<Type, object> managerCache = [];

    static IEnumerable<SceneObject> Alive => gameObjects.Where(o => o.IsAlive);

    public static void Register(SceneObject o) => gameObjects.Add(o);

    public static void Reset()
    {
        gameObjects.Clear();
        managerCache.Clear();
    }

    /// <summary>The first one, which is remembered.</summary>
    public static T? GetManager<T>() where T : class
    {
        if (managerCache.TryGetValue(typeof(T), out var known) && known is not Component { IsAlive: false })
            return known as T;
        var found = Alive.Select(o => o.Get<T>()).FirstOrDefault(manager => manager != null);
        if (found != null) managerCache[typeof(T)] = found;
        return found;
    }

    /// <summary>By the name of its class, on the first of the objects only.</summary>
    public static T? GetManager<T>(string managerName) where T : Component
    {
        if (managerCache.TryGetValue(typeof(T), out var known) && known is T { IsAlive: true } manager) return manager;
        var found = Alive.FirstOrDefault()?.Components
            .FirstOrDefault(component => component.GetType().Name == managerName) as T;
        if (found != null) managerCache[typeof(T)] = found;
        return found;
    }

    public static T[] GetManagers<T>() where T : class => [.. Alive.SelectMany(GetManagersFromSceneObject<T>)];

    public static T[] GetManagersFromSceneObject<T>(SceneObject? o) where T : class =>
        o == null ? [] : [.. o.GetAll<T>()];
}
