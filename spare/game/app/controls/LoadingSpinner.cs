namespace Pictaro.App;

/// <summary>Turns its object round and round.</summary>
public sealed class LoadingSpinner : Component
{
    /// <summary>Degrees in a second.</summary>
    public float speed { get; set; } = 250;

    protected override void Update() => Box.Rotation = (Box.Rotation + speed * Engine.DeltaTime) % 360;
}
