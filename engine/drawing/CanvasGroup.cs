namespace Vaelo;

/// <summary>Fades an object with all below it as one picture, and switches its controls and its pointer hits.</summary>
public class CanvasGroup : Component
{
    float alpha = 1;
    bool interactable = true;
    bool ignoreParents;

    public float Alpha
    {
        get => alpha;
        set
        {
            value = float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1);
            if (alpha == value) return;
            alpha = value;
            SceneObject.Redraw(Object.Parent);
        }
    }

    /// <summary>Whether the controls inside can be used.</summary>
    public bool Interactable
    {
        get => interactable;
        set
        {
            if (interactable == value) return;
            interactable = value;
            TellWatchers(Object);
        }
    }

    /// <summary>Whether the pointer meets what lies inside, or goes through it.</summary>
    public bool BlocksPointer { get; set; } = true;

    /// <summary>
    /// Groups further up have no say in <see cref="Interactable"/> and <see cref="BlocksPointer"/> here.
    /// </summary>
    public bool IgnoreParents
    {
        get => ignoreParents;
        set
        {
            if (ignoreParents == value) return;
            ignoreParents = value;
            TellWatchers(Object);
        }
    }

    /// <summary>Whether all groups from this object upwards let its controls be used.</summary>
    public static bool AllowsInteraction(SceneObject of)
    {
        for (var at = of; at != null; at = at.Parent)
        {
            if (at.Box.Visuals.Group is not { } group) continue;
            if (!group.Interactable) return false;
            if (group.IgnoreParents) return true;
        }
        return true;
    }

    protected override void OnEnabled() => TellWatchers(Object);

    protected override void OnDisabled() => TellWatchers(Object);

    /// <summary>Other groups than before may hold for all that lies here.</summary>
    internal static void TellWatchers(SceneObject top)
    {
        foreach (var watcher in top.GetAllBelow<IGroupWatcher>()) watcher.GroupsChanged();
    }
}

/// <summary>A component that shows whether the groups above it allow interaction.</summary>
public interface IGroupWatcher
{
    void GroupsChanged();
}

/// <summary>Cuts everything below the object at its rectangle, for the eye and for the pointer.</summary>
public class Clip : Component
{
    float radius;

    public float Radius
    {
        get => radius;
        set
        {
            radius = value;
            SceneObject.Redraw(Object);
        }
    }
}

/// <summary>
/// Lifts an object with all below it over everything of a lower order, out of its place and its clips. Order 0 leaves
/// it in its place.
/// </summary>
public class DrawOrder : Component
{
    int order;

    public int Order
    {
        get => order;
        set
        {
            order = value;
            SceneObject.Redraw(Object);
        }
    }
}
