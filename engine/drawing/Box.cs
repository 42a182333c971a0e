namespace Vaelo;

/// <summary>The rectangle of a scene object in canvas units, y upwards.</summary>
public sealed class Box(SceneObject owner)
{
    public Vector2 AnchorMin { get; set; } = new(0.5f, 0.5f);
    public Vector2 AnchorMax { get; set; } = new(0.5f, 0.5f);
    public Vector2 Pivot { get; set; } = new(0.5f, 0.5f);
    public Vector2 Position { get; set; }
    public Vector2 SizeDelta { get; set; } = new(100, 100);
    public Vector2 Scale { get; set; } = Vector2.One;
    public float Rotation { get; set; }

    public Vector2 WorldPosition
    {
        get => (owner.Parent?.Box.WorldPosition ?? default) + Position;
        set => Position = value - (owner.Parent?.Box.WorldPosition ?? default);
    }

    internal void ParentChanged() { }

    internal void ChildrenChanged() { }
}
