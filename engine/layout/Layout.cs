namespace Vaelo;

/// <summary>Sizes that a component wants for its object. A negative size means that it has no opinion.</summary>
public interface ILayoutElement
{
    /// <summary>Called before the widths are read, after the same on the children.</summary>
    void MeasureHorizontal() { }

    /// <summary>Called before the heights are read, when all widths are set.</summary>
    void MeasureVertical() { }

    float MinWidth => 0;
    float PreferredWidth => 0;
    float FlexibleWidth => -1;
    float MinHeight => 0;
    float PreferredHeight => 0;
    float FlexibleHeight => -1;

    /// <summary>
    /// Where several components of an object have an opinion, the highest priority counts, and among equals the largest
    /// size.
    /// </summary>
    int LayoutPriority => 0;
}

/// <summary>Places the children of its object, first along x, and along y once all widths are set.</summary>
public interface ILayoutController
{
    void SetHorizontal();
    void SetVertical();
}

/// <summary>Sizes its own object, before the children are placed.</summary>
public interface ILayoutSelfController : ILayoutController;

/// <summary>Runs the layout of what has changed, once a frame before drawing.</summary>
public static class Layout
{
    static readonly HashSet<SceneObject> dirty = [];
    static readonly List<LayoutGroup> groups = [];

    /// <summary>
    /// The sizes of this object have changed: it and the groups around it are laid out before the next picture.
    /// </summary>
    public static void MarkDirty(SceneObject o) => dirty.Add(o);

    /// <summary>Lays out this object and all below it at once, for whoever has to read places now.</summary>
    public static void RebuildNow(Box box)
    {
        Pass(box.Owner, Step.MeasureHorizontal);
        Pass(box.Owner, Step.SetHorizontal);
        Pass(box.Owner, Step.MeasureVertical);
        Pass(box.Owner, Step.SetVertical);
    }

    public static float Min(Box box, int axis) =>
        Math.Max(0, Best(box, axis == 0 ? static e => e.MinWidth : static e => e.MinHeight));

    public static float Preferred(Box box, int axis) =>
        Math.Max(Min(box, axis), Best(box, axis == 0 ? static e => e.PreferredWidth : static e => e.PreferredHeight));

    public static float Flexible(Box box, int axis) =>
        Math.Max(0, Best(box, axis == 0 ? static e => e.FlexibleWidth : static e => e.FlexibleHeight));

    internal static void Join(LayoutGroup group) => groups.Add(group);

    internal static void Leave(LayoutGroup group) => groups.Remove(group);

    /// <summary>Everything marked, and every group whose own size has changed, until all is at rest.</summary>
    internal static void Run()
    {
        // Groups that never come to rest must not hold up the frame.
        for (var round = 0; round < 8; round++)
        {
            for (var i = 0; i < groups.Count; i++)
                if (groups[i].HasNewSize())
                    dirty.Add(groups[i].Object);
            if (dirty.Count == 0) return;
            var roots = new HashSet<SceneObject>();
            foreach (var o in dirty)
                if (o.ActiveInTree && Root(o) is { } root)
                    roots.Add(root);
            dirty.Clear();
            foreach (var root in roots) RebuildNow(root.Box);
            // Placing children marks nothing; only real changes of size do.
        }
        dirty.Clear();
    }

    /// <summary>The outermost of the groups that directly enclose each other around the object.</summary>
    static SceneObject? Root(SceneObject o)
    {
        var root = IsControlled(o) ? o : null;
        for (var at = o.Parent; at != null && IsControlled(at); at = at.Parent) root = at;
        return root;
    }

    static bool IsControlled(SceneObject o)
    {
        foreach (var component in o.ComponentArray)
            if (component is ILayoutController && component.IsRunning)
                return true;
        return false;
    }

    static void Pass(SceneObject o, Step step)
    {
        if (!o.Active) return;
        var measures = step is Step.MeasureHorizontal or Step.MeasureVertical;
        if (measures)
            foreach (var child in o.ChildArray)
                Pass(child, step);
        foreach (var component in o.ComponentArray)
            if (measures ? component is ILayoutElement : component is ILayoutSelfController)
                Guard(component, step);
        if (measures) return;
        foreach (var component in o.ComponentArray)
            if (component is ILayoutController and not ILayoutSelfController)
                Guard(component, step);
        foreach (var child in o.ChildArray) Pass(child, step);
    }

    static void Guard(Component component, Step step)
    {
        if (!component.IsRunning) return;
        try
        {
            switch (step)
            {
                case Step.MeasureHorizontal: ((ILayoutElement)component).MeasureHorizontal(); break;
                case Step.MeasureVertical: ((ILayoutElement)component).MeasureVertical(); break;
                case Step.SetHorizontal: ((ILayoutController)component).SetHorizontal(); break;
                case Step.SetVertical: ((ILayoutController)component).SetVertical(); break;
            }
        }
        catch (Exception e)
        {
            component.Report(e, "layout");
        }
    }

    static float Best(Box box, Func<ILayoutElement, float> read)
    {
        var best = -1f;
        var priority = int.MinValue;
        foreach (var component in box.Owner.ComponentArray)
        {
            if (component is not ILayoutElement element || !component.IsRunning || element.LayoutPriority < priority)
                continue;
            var size = read(element);
            if (size < 0) continue;
            best = element.LayoutPriority > priority ? size : Math.Max(best, size);
            priority = element.LayoutPriority;
        }
        return best;
    }

    enum Step { MeasureHorizontal, SetHorizontal, MeasureVertical, SetVertical }
}
