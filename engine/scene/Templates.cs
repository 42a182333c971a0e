namespace Vaelo;

/// <summary>Trees that can be built again and again, by the path under which the game asks for them.</summary>
public static class Templates
{
    static readonly Dictionary<string, Func<SceneObject, SceneObject>> builders = [];

    public static IEnumerable<string> Paths => builders.Keys;

    /// <summary>The function gets the parent for the new tree and returns its topmost object.</summary>
    public static void Register(string path, Func<SceneObject, SceneObject> build) => builders[path] = build;

    public static bool Has(string path) => builders.ContainsKey(path);

    /// <summary>
    /// Builds a tree whose components have all run their creation step; null when nothing is registered under the path.
    /// </summary>
    public static SceneObject? Create(string path, SceneObject? parent)
    {
        if (!builders.TryGetValue(path, out var build))
        {
            Engine.Log(LogKind.Error, $"There is no template \"{path}\".");
            return null;
        }
        using (Scene.Build()) return build(parent!);
    }
}
