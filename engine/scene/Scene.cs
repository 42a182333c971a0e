namespace Vaelo;

/// <summary>
/// The objects that live now. Loading another scene replaces all of them but the kept ones; statics live on.
/// </summary>
public sealed class Scene
{
    static readonly Dictionary<string, Action> builders = [];
    static readonly List<SceneObject> buried = [];
    static List<Component>? building;
    static string? next;

    public static Scene Current { get; private set; } = new();

    /// <summary>The scene is about to be taken down; all its objects are still there.</summary>
    public event Action? Ending;

    public IReadOnlyList<SceneObject> Roots => RootArray;

    internal SceneObject[] RootArray { get; set; } = [];

    /// <summary>True from the call of <see cref="Load"/> on: what is about to go gets no more updates.</summary>
    internal static bool IsLeaving => next != null;

    public T? FindComponent<T>() where T : class
    {
        foreach (var root in RootArray)
            if (root.GetBelow<T>() is { } found)
                return found;
        return null;
    }

    /// <summary>An object by name or slash-separated path; one that is shown goes before one that is hidden.</summary>
    public SceneObject? Find(string pathOrName)
    {
        var path = pathOrName.Split('/');
        return SceneObject.Find(RootArray, path, false) ?? SceneObject.Find(RootArray, path, true);
    }

    public static void Register(string name, Action build) => builders[name] = build;

    /// <summary>Replaces the scene once the callbacks of this frame are through. Its era ends at once.</summary>
    public static void Load(string name)
    {
        if (!builders.ContainsKey(name)) throw new ArgumentException($"There is no scene \"{name}\".");
        next = name;
        Era.End();
    }

    /// <summary>
    /// Until disposed, new components wait with their creation step; then all of them run it, parents first.
    /// </summary>
    public static IDisposable Build()
    {
        if (building != null) return new Batch(null);
        return new Batch(building = []);
    }

    internal static void Create(Component component)
    {
        if (building != null)
        {
            building.Add(component);
            return;
        }
        component.Create();
        component.RefreshRunning();
        Frame.Join(component);
    }

    internal static void Bury(SceneObject destroyed) => buried.Add(destroyed);

    /// <summary>
    /// End of the frame: tells the components of what was destroyed, then changes the scene if asked to.
    /// </summary>
    internal static void EndFrame()
    {
        DismantleBuried();
        if (next is not { } name) return;
        Clear(false);
        next = null;
        Engine.SceneChanging();
        Era.Begin(builders[name].Method.Module.Assembly);
        try
        {
            using (Build()) builders[name]();
        }
        catch (Exception e)
        {
            Engine.LogException(e, $"Scene \"{name}\"");
        }
    }

    /// <summary>Destroys the objects of the scene, and those kept across scenes as well when the engine ends.</summary>
    internal static void Clear(bool keptToo)
    {
        Era.End();
        if (Current.Ending is { } ending) Engine.Guard(ending);
        // What has been destroyed there would still count as open when the next scene begins.
        DismantleBuried();
        // Twice, because a dying component may leave a new object behind.
        for (var pass = 0; pass < 2; pass++)
            foreach (var root in Current.RootArray)
                if (keptToo || !root.IsKept)
                    root.DestroyNow();
        Current = new Scene { RootArray = Current.RootArray };
    }

    static void DismantleBuried()
    {
        for (var i = 0; i < buried.Count; i++) buried[i].Dismantle();
        buried.Clear();
    }

    sealed class Batch(List<Component>? made) : IDisposable
    {
        public void Dispose()
        {
            if (made == null || building != made) return;
            building = null;
            var ordered = made.OrderBy(c => Depth(c.Object)).ToArray();
            foreach (var component in ordered) component.Create();
            foreach (var component in ordered) component.RefreshRunning();
            foreach (var component in ordered) Frame.Join(component);
        }

        static int Depth(SceneObject o) => o.Parent == null ? 0 : 1 + Depth(o.Parent);
    }
}
