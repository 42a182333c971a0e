namespace Vaelo;

/// <summary>Finds what lies on top at a point, by walking the tree in the order in which it is drawn.</summary>
static class HitTest
{
    static readonly List<Lifted> lifted = [];

    /// <summary>The topmost object whose graphic stops a pointer at this place in screen pixels.</summary>
    public static SceneObject? Top(Vector2 screen)
    {
        var point = CanvasRoot.ToWorld(screen);
        if (!CanvasRoot.Rect.Contains(point)) return null;
        SceneObject? top = null;
        foreach (var root in Scene.Current.RootArray) Visit(root, point, ref top);
        while (Lifted.Next(lifted) is { } next) Visit(next.Object, point, ref top, true);
        return top;
    }

    static void Visit(SceneObject o, Vector2 point, ref SceneObject? top, bool isLifted = false, bool blocked = true)
    {
        if (!o.Active) return;
        var box = o.Box;
        var visuals = box.Visuals;
        if (!isLifted && visuals.Order > 0)
        {
            if (blocked) lifted.Add(new(o, visuals.Order, 1));
            return;
        }
        if (visuals.Group is { } group) blocked = group.BlocksPointer && (blocked || group.IgnoreParents);
        var graphics = visuals.Graphics;
        var clip = visuals.Clip;
        if (graphics.Length > 0 || clip != null)
        {
            // What is scaled to nothing cannot be hit, nor can anything in it.
            if (!Matrix3x2.Invert(box.ToWorldMatrix, out var toLocal)) return;
            var local = Vector2.Transform(point, toLocal);
            if (blocked)
                foreach (var graphic in graphics)
                    if (graphic is { BlocksPointer: true, IsRunning: true } && Hits(graphic, local))
                        top = o;
            if (clip != null && !box.Rect.Contains(local)) return;
        }
        foreach (var child in o.ChildArray) Visit(child, point, ref top, false, blocked);
    }

    static bool Hits(Graphic graphic, Vector2 local)
    {
        try
        {
            return graphic.Hit(local);
        }
        catch (Exception e)
        {
            graphic.Report(e, "hit test");
            return false;
        }
    }
}
