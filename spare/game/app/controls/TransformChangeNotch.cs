namespace Pictaro.App;

/// <summary>
/// Moves something out of the way on a tall screen, and may give its own object another size there.
/// </summary>
public sealed class TransformChangeNotch : Component
{
    public Box? TargetTransform { get; set; }
    public Vector2 Delta { get; set; }
    public Vector2? Scale { get; set; }

    public void UpdateTransform() => TargetTransform?.Position += Delta;

    protected override void Started()
    {
        if (!Utils.IsLongScreenDevice) return;
        UpdateTransform();
        if (Scale is { } scale) Box.Scale = scale;
    }
}
