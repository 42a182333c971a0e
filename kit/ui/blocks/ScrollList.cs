namespace Corvane.Ui;

/// <summary>A list that scrolls. What is put into it stands below each other, or side by side.</summary>
public sealed class ScrollList : Component
{
    public ScrollView Scroll { get; internal set; } = null!;
    public SceneObject Content { get; internal set; } = null!;

    public override SceneObject Inside => Content;
}

public static partial class Blocks
{
    /// <summary>Make it as wide as the screen: the margins are a part of it, so that shadows are not cut off.</summary>
    public static ScrollList List(this INode parent, string name, float gap = 14, Padding? padding = null,
        bool horizontal = false)
    {
        var o = new SceneObject(name, parent.Inside).Fill();
        o.Add<HitArea>();
        o.Add<Clip>();
        var list = o.Add<ScrollList>();
        list.Scroll = o.Add<ScrollView>();
        (list.Scroll.Horizontal, list.Scroll.Vertical) = (horizontal, !horizontal);
        var inside = padding ?? new(Theme.Margin, Theme.Margin, 14, 24);
        if (horizontal)
        {
            var row = o.Row("Content", gap, Alignment.MiddleLeft);
            row.Padding = inside;
            list.Content = row.Object;
            (row.Box.AnchorMin, row.Box.AnchorMax, row.Box.Pivot) = (Vector2.Zero, Vector2.UnitY, new(0, 0.5f));
        }
        else
        {
            list.Content = o.Column("Content", gap, inside).Object;
            var box = list.Content.Box;
            (box.AnchorMin, box.AnchorMax, box.Pivot) = (Vector2.UnitY, Vector2.One, new(0.5f, 1));
        }
        (list.Content.Box.SizeDelta, list.Content.Box.Position) = (Vector2.Zero, Vector2.Zero);
        list.Content.Hug(width: horizontal, height: !horizontal);
        list.Scroll.Content = list.Content;
        return list;
    }
}
