namespace Pictaro.App;

/// <summary>
/// Lets plain objects run code in every frame. Whoever subscribes has to leave before the scene does, or at the latest
/// with it.
/// </summary>
public sealed class UpdateManager : Component
{
    public static UpdateManager Instance => Game.Get<UpdateManager>();

    public event Action? OnUpdate;

    /// <summary>With the seconds of the frame; follows <see cref="OnUpdate"/>.</summary>
    public event Action<float>? UpdateTimeDelta;

    /// <summary>After the update of every component.</summary>
    public event Action? OnLateUpdate;

    protected override void Update()
    {
        OnUpdate?.Invoke();
        UpdateTimeDelta?.Invoke(Engine.DeltaTime);
    }

    protected override void LateUpdate() => OnLateUpdate?.Invoke();
}
