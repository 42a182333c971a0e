namespace Vaelo;

public readonly record struct Padding(float Left, float Right, float Top, float Bottom)
{
    public Padding(float all) : this(all, all, all, all) { }

    public float Along(int axis) => axis == 0 ? Left + Right : Top + Bottom;

    public float Before(int axis) => axis == 0 ? Left : Top;
}

/// <summary>Base of what arranges the children of its object. Axis 0 runs to the right, axis 1 down.</summary>
public abstract class LayoutGroup : Component, ILayoutElement, ILayoutController
{
    readonly List<Box> items = [];
    Vector3 horizontal;
    Vector3 vertical;
    Vector2 sizeLaidOut;
    Padding padding;
    Alignment childAlignment;

    public Padding Padding { get => padding; set => SetProperty(ref padding, value); }
    public Alignment ChildAlignment { get => childAlignment; set => SetProperty(ref childAlignment, value); }

    public float MinWidth => horizontal.X;
    public float PreferredWidth => horizontal.Y;
    public float FlexibleWidth => horizontal.Z;
    public float MinHeight => vertical.X;
    public float PreferredHeight => vertical.Y;
    public float FlexibleHeight => vertical.Z;

    /// <summary>The children that take part: those that are shown and do not ask to be left out.</summary>
    protected IReadOnlyList<Box> Items => items;

    /// <summary>Until it is measured again, the child takes no part and keeps the size it has.</summary>
    protected void LeaveOut(Box child) => items.Remove(child);

    public virtual void MeasureHorizontal()
    {
        items.Clear();
        foreach (var child in Object.ChildArray)
            if (child.Active && child.Get<LayoutElement>() is not { Enabled: true, IsLeftOut: true })
                items.Add(child.Box);
    }

    public abstract void MeasureVertical();
    public abstract void SetHorizontal();
    public abstract void SetVertical();

    internal bool HasNewSize()
    {
        var size = Box.Size;
        if (size == sizeLaidOut) return false;
        sizeLaidOut = size;
        return true;
    }

    /// <summary>What the group itself wants along an axis.</summary>
    protected void SetTotals(int axis, float min, float preferred, float flexible)
    {
        if (axis == 0) horizontal = new(min, preferred, flexible);
        else vertical = new(min, preferred, flexible);
    }

    /// <summary>Minimum, preferred and flexible size as last set.</summary>
    protected (float Min, float Preferred, float Flexible) Totals(int axis)
    {
        var totals = axis == 0 ? horizontal : vertical;
        return (totals.X, totals.Y, totals.Z);
    }

    protected float OwnSize(int axis) => axis == 0 ? Box.Width : Box.Height;

    /// <summary>Where a block of this size begins under the alignment, padding not counted in the size.</summary>
    protected float StartOffset(int axis, float size)
    {
        var free = OwnSize(axis) - size - Padding.Along(axis);
        return Padding.Before(axis) + free * (axis == 0 ? ChildAlignment.AcrossX() : ChildAlignment.DownY());
    }

    /// <summary>Gives a child its place and size along an axis, measured from the left or from the top.</summary>
    protected static void Place(Box child, int axis, float position, float size)
    {
        if (axis == 0)
        {
            child.AnchorMin = child.AnchorMin with { X = 0 };
            child.AnchorMax = child.AnchorMax with { X = 0 };
            child.SizeDelta = child.SizeDelta with { X = size };
            child.Position = child.Position with { X = position + size * child.Pivot.X };
        }
        else
        {
            child.AnchorMin = child.AnchorMin with { Y = 1 };
            child.AnchorMax = child.AnchorMax with { Y = 1 };
            child.SizeDelta = child.SizeDelta with { Y = size };
            child.Position = child.Position with { Y = -position - size * (1 - child.Pivot.Y) };
        }
    }

    protected void SetProperty<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        Layout.MarkDirty(Object);
        SceneObject.Redraw(Object);
    }

    protected override void OnEnabled()
    {
        Layout.Join(this);
        Layout.MarkDirty(Object);
    }

    protected override void OnDisabled()
    {
        Layout.Leave(this);
        Layout.MarkDirty(Object);
    }
}

/// <summary>Cells of equal size in rows.</summary>
public class GridGroup : LayoutGroup
{
    Vector2 cellSize = new(100);
    Vector2 spacing;
    int columns;

    /// <summary>A width of 0 shares the group's width among the columns.</summary>
    public Vector2 CellSize { get => cellSize; set => SetProperty(ref cellSize, value); }
    public Vector2 Spacing { get => spacing; set => SetProperty(ref spacing, value); }

    /// <summary>0 takes as many as fit.</summary>
    public int Columns { get => columns; set => SetProperty(ref columns, value); }

    int ColumnCount => Columns > 0 ? Columns
        : CellSize.X <= 0 ? 1
        : Math.Max(1, (int)((Box.Width - Padding.Along(0) + Spacing.X + 0.001f) / (CellSize.X + Spacing.X)));

    float CellWidth => CellSize.X > 0 ? CellSize.X
        : Math.Max(0, (Box.Width - Padding.Along(0) - (ColumnCount - 1) * Spacing.X) / ColumnCount);

    public override void MeasureHorizontal()
    {
        base.MeasureHorizontal();
        var wanted = Columns > 0 ? Columns : Math.Max(1, (int)MathF.Ceiling(MathF.Sqrt(Items.Count)));
        SetTotals(0, Padding.Along(0) + Block(Math.Max(1, Columns), CellSize.X, Spacing.X),
            Padding.Along(0) + Block(wanted, CellSize.X, Spacing.X), -1);
    }

    public override void MeasureVertical()
    {
        var height = Padding.Along(1) + Block((Items.Count + ColumnCount - 1) / ColumnCount, CellSize.Y, Spacing.Y);
        SetTotals(1, height, height, -1);
    }

    public override void SetHorizontal() =>
        Set(0, CellWidth, Math.Min(ColumnCount, Math.Max(1, Items.Count)), Spacing.X);

    public override void SetVertical() => Set(1, CellSize.Y, (Items.Count + ColumnCount - 1) / ColumnCount, Spacing.Y);

    void Set(int axis, float cell, int count, float gap)
    {
        var start = StartOffset(axis, Block(count, cell, gap));
        for (var i = 0; i < Items.Count; i++)
            Place(Items[i], axis, start + (axis == 0 ? i % ColumnCount : i / ColumnCount) * (cell + gap), cell);
    }

    static float Block(int count, float cell, float gap) => count <= 0 ? 0 : count * (cell + gap) - gap;
}

/// <summary>
/// Sizes set by hand, which count more than those of the object's graphics. A negative one leaves the choice to them.
/// </summary>
public class LayoutElement : Component, ILayoutElement
{
    float minWidth = -1, preferredWidth = -1, flexibleWidth = -1;
    float minHeight = -1, preferredHeight = -1, flexibleHeight = -1;
    bool isLeftOut;

    public float MinWidth { get => minWidth; set => Set(ref minWidth, value); }
    public float PreferredWidth { get => preferredWidth; set => Set(ref preferredWidth, value); }
    public float FlexibleWidth { get => flexibleWidth; set => Set(ref flexibleWidth, value); }
    public float MinHeight { get => minHeight; set => Set(ref minHeight, value); }
    public float PreferredHeight { get => preferredHeight; set => Set(ref preferredHeight, value); }
    public float FlexibleHeight { get => flexibleHeight; set => Set(ref flexibleHeight, value); }
    public int LayoutPriority => 1;

    /// <summary>The group above does not place the object.</summary>
    public bool IsLeftOut { get => isLeftOut; set => Set(ref isLeftOut, value); }

    void Set<T>(ref T field, T value)
    {
        field = value;
        Layout.MarkDirty(Object);
        SceneObject.Redraw(Object);
    }
}

public enum Fit { Free, Min, Preferred }

/// <summary>Makes an object as large as its content wants to be.</summary>
public class ContentFitter : Component, ILayoutSelfController
{
    Fit horizontal;
    Fit vertical;

    public Fit Horizontal { get => horizontal; set => Set(ref horizontal, value); }
    public Fit Vertical { get => vertical; set => Set(ref vertical, value); }

    public void SetHorizontal()
    {
        if (Horizontal != Fit.Free) Box.SetWidth(Horizontal == Fit.Min ? Layout.Min(Box, 0) : Layout.Preferred(Box, 0));
    }

    public void SetVertical()
    {
        if (Vertical != Fit.Free) Box.SetHeight(Vertical == Fit.Min ? Layout.Min(Box, 1) : Layout.Preferred(Box, 1));
    }

    protected override void OnEnabled() => Layout.MarkDirty(Object);

    void Set(ref Fit field, Fit value)
    {
        field = value;
        Layout.MarkDirty(Object);
        SceneObject.Redraw(Object);
    }
}
