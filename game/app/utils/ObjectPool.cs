namespace Pictaro.App;

/// <summary>How an object of a pool is hidden: switched off, or made invisible by its group.</summary>
public enum PoolBehaviour { ActiveFlag, GroupAlpha }

/// <summary>Marks an object as one of a pool.</summary>
public sealed class PoolObject : Component
{
    public bool isInPool { get; internal set; }
    public ObjectPool? pool { get; internal set; }
    internal CanvasGroup? groupComponent;
}

/// <summary>Rows and tiles that are used again when a list is filled anew.</summary>
public sealed class ObjectPool
{
    readonly Func<SceneObject, SceneObject> objectTemplate;
    readonly SceneObject parent;
    readonly PoolBehaviour poolBehaviour;
    readonly List<PoolObject> poolObjects = [];

    /// <summary>The template builds one object; those not in use wait under the parent.</summary>
    public ObjectPool(Func<SceneObject, SceneObject> objectTemplate, int initialSize, SceneObject parent,
        PoolBehaviour poolBehaviour = PoolBehaviour.ActiveFlag)
    {
        (this.objectTemplate, this.parent, this.poolBehaviour) = (objectTemplate, parent, poolBehaviour);
        for (var i = 0; i < initialSize; i++) Make();
    }

    public IReadOnlyList<PoolObject> GetPoolObjects => poolObjects;

    /// <summary>A place for waiting objects that nobody sees.</summary>
    public static SceneObject CreatePoolContainer(SceneObject containerParent, string name) =>
        new(name, containerParent) { Active = false };

    public SceneObject GetObject(SceneObject? under = null) => GetObject(under, out _);

    public SceneObject GetObject(SceneObject? under, out bool instantiated)
    {
        var free = poolObjects.Find(o => o is { isInPool: true, IsAlive: true });
        instantiated = free == null;
        free ??= Make();
        Show(free, true);
        if (under != null) free.Object.SetParent(under);
        // Lists show their rows in the order in which they were taken.
        free.Object.MoveToFront();
        return free.Object;
    }

    public T? GetObject<T>(SceneObject? under = null) where T : class => GetObject(under).Get<T>();

    public T? GetObject<T>(SceneObject? under, out bool instantiated) where T : class =>
        GetObject(under, out instantiated).Get<T>();

    public void ReturnObjectToPool(PoolObject poolObject)
    {
        poolObject.Object.SetParent(parent);
        Show(poolObject, false);
    }

    /// <summary>Ignores what is of no pool.</summary>
    public static void ReturnObjectToPool(SceneObject pooled)
    {
        if (pooled.Get<PoolObject>() is { pool: { } pool } poolObject) pool.ReturnObjectToPool(poolObject);
    }

    public void ReturnAllObjectsToPool()
    {
        foreach (var poolObject in poolObjects)
            if (poolObject.IsAlive)
                ReturnObjectToPool(poolObject);
    }

    public void DestroyAllObjects()
    {
        foreach (var poolObject in poolObjects) poolObject.Object.Destroy();
        poolObjects.Clear();
    }

    PoolObject Make()
    {
        SceneObject made;
        using (Scene.Build()) made = objectTemplate(parent);
        var poolObject = made.Add<PoolObject>();
        poolObject.pool = this;
        if (poolBehaviour == PoolBehaviour.GroupAlpha)
            poolObject.groupComponent = made.Get<CanvasGroup>() ?? made.Add<CanvasGroup>();
        poolObjects.Add(poolObject);
        ReturnObjectToPool(poolObject);
        return poolObject;
    }

    static void Show(PoolObject poolObject, bool visible)
    {
        poolObject.isInPool = !visible;
        if (poolObject.groupComponent is not { } group) poolObject.Object.Active = visible;
        else (group.Alpha, group.Interactable, group.BlocksPointer) = (visible ? 1 : 0, visible, visible);
    }
}
