namespace Vaelo;

/// <summary>
/// The rectangle of a scene object in canvas units, y upwards. Its anchors are places in the parent's rectangle, from 0
/// to 1; the size is what lies between them plus <see cref="SizeDelta"/>, and the pivot is the point that is placed,
/// scaled and turned about.
/// </summary>
public sealed class Box
{
    Vector2 anchorMin = new(0.5f);
    Vector2 anchorMax = new(0.5f);
    Vector2 pivot = new(0.5f);
    Vector2 position;
    Vector2 sizeDelta = new(100);
    Vector2 scale = Vector2.One;
    float rotation;

    // What follows from the above and the parents. While a box is stale, so are all below it.
    bool stale = true;
    Rect rect;
    Matrix3x2 toWorld;

    internal Box(SceneObject owner)
    {
        Owner = owner;
        Visuals = new(owner);
    }

    public Vector2 AnchorMin { get => anchorMin; set => Set(ref anchorMin, value); }
    public Vector2 AnchorMax { get => anchorMax; set => Set(ref anchorMax, value); }
    public Vector2 Pivot { get => pivot; set => Set(ref pivot, value); }

    /// <summary>Where the pivot lies, seen from its place between the anchors.</summary>
    public Vector2 Position { get => position; set => Move(ref position, value); }
    public Vector2 SizeDelta { get => sizeDelta; set => Set(ref sizeDelta, value); }
    public Vector2 Scale { get => scale; set => Move(ref scale, value); }

    /// <summary>Degrees, counter-clockwise.</summary>
    public float Rotation { get => rotation; set => Move(ref rotation, value); }

    /// <summary>The lower left corner, seen from the lower anchors.</summary>
    public Vector2 OffsetMin
    {
        get => position - sizeDelta * pivot;
        set
        {
            var max = OffsetMax;
            SizeDelta = max - value;
            Position = value + sizeDelta * pivot;
        }
    }

    /// <summary>The upper right corner, seen from the upper anchors.</summary>
    public Vector2 OffsetMax
    {
        get => position + sizeDelta * (Vector2.One - pivot);
        set
        {
            var min = OffsetMin;
            SizeDelta = value - min;
            Position = min + sizeDelta * pivot;
        }
    }

    /// <summary>The rectangle itself, seen from the pivot.</summary>
    public Rect Rect
    {
        get
        {
            Refresh();
            return rect;
        }
    }

    public float Width => Rect.Width;
    public float Height => Rect.Height;
    public Vector2 Size => Rect.Size;

    /// <summary>Where the pivot lies, seen from the parent's pivot.</summary>
    public Vector2 LocalPosition
    {
        get => AnchorPoint + position;
        set => Position = value - AnchorPoint;
    }

    /// <summary>Where the pivot lies on the canvas, seen from its centre.</summary>
    public Vector2 WorldPosition
    {
        get => ToWorldMatrix.Translation;
        set
        {
            if (Matrix3x2.Invert(Owner.Parent?.Box.ToWorldMatrix ?? Matrix3x2.Identity, out var toParent))
                LocalPosition = Vector2.Transform(value, toParent);
        }
    }

    internal Matrix3x2 ToWorldMatrix
    {
        get
        {
            Refresh();
            return toWorld;
        }
    }

    /// <summary>The object whose rectangle this is.</summary>
    public SceneObject Owner { get; }
    internal Visuals Visuals { get; }

    Rect ParentRect => Owner.Parent?.Box.Rect ?? CanvasRoot.Rect;

    Vector2 AnchorPoint
    {
        get
        {
            var parent = ParentRect;
            return parent.Min + (anchorMin + (anchorMax - anchorMin) * pivot) * parent.Size;
        }
    }

    /// <summary>The corners on the canvas: bottom left, top left, top right, bottom right.</summary>
    public void WorldCorners(Span<Vector2> corners)
    {
        var matrix = ToWorldMatrix;
        corners[0] = Vector2.Transform(rect.Min, matrix);
        corners[1] = Vector2.Transform(new(rect.X, rect.YMax), matrix);
        corners[2] = Vector2.Transform(rect.Max, matrix);
        corners[3] = Vector2.Transform(new(rect.XMax, rect.Y), matrix);
    }

    /// <summary>
    /// Places the box as in a design picture: measured from the parent's top left corner, y downwards.
    /// </summary>
    public void Place(float x, float y, float width, float height)
    {
        AnchorMin = AnchorMax = new(0, 1);
        SizeDelta = new(width, height);
        Position = new(x + width * pivot.X, -y - height * (1 - pivot.Y));
    }

    /// <summary>Covers the parent, with margins.</summary>
    public void Fill(float left = 0, float top = 0, float right = 0, float bottom = 0)
    {
        AnchorMin = Vector2.Zero;
        AnchorMax = Vector2.One;
        SizeDelta = new(-left - right, -top - bottom);
        Position = new Vector2(left, bottom) + sizeDelta * pivot;
    }

    /// <summary>Gives the box a size and keeps its anchors.</summary>
    public void SetSize(float width, float height) =>
        SizeDelta = new Vector2(width, height) - (anchorMax - anchorMin) * ParentRect.Size;

    public void SetWidth(float width) => SetSize(width, Height);

    public void SetHeight(float height) => SetSize(Width, height);

    /// <summary>
    /// A point of the screen in pixels, seen from the pivot. A box that is scaled to nothing has no such point.
    /// </summary>
    public bool TryToLocal(Vector2 screen, out Vector2 local)
    {
        var invertible = Matrix3x2.Invert(ToWorldMatrix, out var toLocal);
        local = invertible ? Vector2.Transform(CanvasRoot.ToWorld(screen), toLocal) : default;
        return invertible;
    }

    /// <summary>From a place of the object to the one on the canvas.</summary>
    public Vector2 ToWorld(Vector2 local) => Vector2.Transform(local, ToWorldMatrix);

    public Vector2 ToLocal(Vector2 screen) => TryToLocal(screen, out var local) ? local : default;

    /// <summary>Another box, seen from this one.</summary>
    public Rect RectOf(Box other) =>
        Matrix3x2.Invert(ToWorldMatrix, out var toLocal)
            ? other.Rect.Transform(other.ToWorldMatrix * toLocal)
            : default;

    internal void ParentChanged() => MarkStale();

    internal void ChildrenChanged() => Layout.MarkDirty(Owner);

    void Set<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (field.Equals(value)) return;
        field = value;
        MarkStale();
        SceneObject.Redraw(Owner);
    }

    /// <summary>The object itself looks the same at its new place.</summary>
    void Move<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (field.Equals(value)) return;
        field = value;
        MarkStale();
        SceneObject.Redraw(Owner.Parent);
    }

    void MarkStale()
    {
        if (stale) return;
        stale = true;
        foreach (var child in Owner.ChildArray) child.Box.MarkStale();
    }

    void Refresh()
    {
        if (!stale) return;
        var above = Owner.Parent?.Box.ToWorldMatrix ?? Matrix3x2.Identity;
        var size = (anchorMax - anchorMin) * ParentRect.Size + sizeDelta;
        rect = Rect.Between(-pivot * size, (Vector2.One - pivot) * size);
        var matrix = Matrix3x2.CreateScale(scale);
        if (rotation != 0) matrix *= Matrix3x2.CreateRotation(rotation * (MathF.PI / 180));
        matrix.Translation = AnchorPoint + position;
        toWorld = matrix * above;
        stale = false;
    }
}
