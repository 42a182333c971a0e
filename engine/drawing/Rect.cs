namespace Vaelo;

/// <summary>A rectangle from its lower left corner, or, where y grows downwards, from its upper left one.</summary>
public readonly record struct Rect(float X, float Y, float Width, float Height)
{
    public float XMax => X + Width;
    public float YMax => Y + Height;
    public Vector2 Min => new(X, Y);
    public Vector2 Max => new(XMax, YMax);
    public Vector2 Size => new(Width, Height);
    public Vector2 Center => new(X + Width / 2, Y + Height / 2);

    public bool Contains(Vector2 point) => point.X >= X && point.X < XMax && point.Y >= Y && point.Y < YMax;

    public bool Touches(Rect other) => X < other.XMax && other.X < XMax && Y < other.YMax && other.Y < YMax;

    public Rect Intersect(Rect other)
    {
        var min = Vector2.Max(Min, other.Min);
        return Between(min, Vector2.Max(min, Vector2.Min(Max, other.Max)));
    }

    /// <summary>The same rectangle with its sides moved outwards, or inwards by a negative distance.</summary>
    public Rect Grow(float by) => new(X - by, Y - by, Width + 2 * by, Height + 2 * by);

    public Rect Move(float x, float y) => new(X + x, Y + y, Width, Height);

    /// <summary>The upright rectangle round this one after the transformation.</summary>
    public Rect Transform(in Matrix3x2 by)
    {
        var center = Vector2.Transform(Center, by);
        var half = new Vector2(
            (MathF.Abs(by.M11) * Width + MathF.Abs(by.M21) * Height) / 2,
            (MathF.Abs(by.M12) * Width + MathF.Abs(by.M22) * Height) / 2);
        return Between(center - half, center + half);
    }

    public static Rect Between(Vector2 min, Vector2 max) => new(min.X, min.Y, max.X - min.X, max.Y - min.Y);

    public static implicit operator SKRect(Rect r) => new(r.X, r.Y, r.XMax, r.YMax);
}
