namespace Pictaro.App;

/// <summary>
/// A list in which each press costs or begins something. Whoever presses once more, where a popup or another screen had
/// its button, has not chosen what lies there now.
/// </summary>
public sealed class OfferList : Component, IOffer
{
    float enabledAt;

    public float ShownAt => Math.Max(enabledAt, PopupManager.Instance.LastGone);

    protected override void OnEnabled() => enabledAt = Engine.RealTime;
}
