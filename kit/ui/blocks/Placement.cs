namespace Corvane.Ui;

/// <summary>
/// Puts things in their places, measured as in a design picture: from the parent's top left corner, y downwards.
/// </summary>
public static class Placement
{
    /// <summary>Keeps the width or height that is not given.</summary>
    public static T At<T>(this T view, float x, float y, float? width = null, float? height = null) where T : INode
    {
        var box = view.Object.Box;
        box.Place(x, y, width ?? box.Width, height ?? box.Height);
        GrowFromAnchor(view.Object);
        return view;
    }

    /// <summary>Covers the parent, with margins.</summary>
    public static T Fill<T>(this T view, float left = 0, float top = 0, float right = 0, float bottom = 0)
        where T : INode
    {
        view.Object.Box.Fill(left, top, right, bottom);
        return view;
    }

    /// <summary>
    /// Hangs on a side, a corner or the middle of the parent, moved by x to the right and y downwards.
    /// </summary>
    public static T Pin<T>(this T view, Alignment to, float x = 0, float y = 0) where T : INode
    {
        var box = view.Object.Box;
        var size = box.Size;
        var at = new Vector2(to.AcrossX(), 1 - to.DownY());
        box.AnchorMin = box.AnchorMax = at;
        box.SizeDelta = size;
        box.Position = new Vector2(x, -y) + (box.Pivot - at) * size;
        GrowFromAnchor(view.Object);
        return view;
    }

    /// <summary>A row or column follows what it holds where no size is given; other things keep theirs.</summary>
    public static T Sized<T>(this T view, float? width, float? height) where T : INode
    {
        var o = view.Object;
        var box = o.Box;
        var size = new Vector2(width ?? box.Width, height ?? box.Height);
        if (box.AnchorMin != box.AnchorMax) box.Place(0, 0, size.X, size.Y);
        else box.SizeDelta = size;
        if (o.Get<LayoutGroup>() == null) return view;
        var wish = o.Get<LayoutElement>() ?? o.Add<LayoutElement>();
        (wish.PreferredWidth, wish.PreferredHeight) = (width ?? -1, height ?? -1);
        return view;
    }

    /// <summary>
    /// Makes a row or column as large as what it holds. It grows away from the side at which it hangs.
    /// </summary>
    public static T Hug<T>(this T view, bool width = false, bool height = false) where T : INode
    {
        var fitter = view.Object.Get<ContentFitter>() ?? view.Object.Add<ContentFitter>();
        if (width) fitter.Horizontal = Fit.Preferred;
        if (height) fitter.Vertical = Fit.Preferred;
        GrowFromAnchor(view.Object);
        return view;
    }

    static void GrowFromAnchor(SceneObject o)
    {
        var box = o.Box;
        if (o.Get<ContentFitter>() == null || box.AnchorMin != box.AnchorMax) return;
        var (min, max) = (box.OffsetMin, box.OffsetMax);
        box.Pivot = box.AnchorMin;
        (box.OffsetMin, box.OffsetMax) = (min, max);
    }

    /// <summary>An object without a look of its own, as large as its parent.</summary>
    public static SceneObject Group(this INode parent, string name) => new SceneObject(name, parent.Inside).Fill();
}
