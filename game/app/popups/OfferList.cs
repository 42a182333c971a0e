namespace Pictaro.App;

/// <summary>
/// A list in which each press costs, begins or opens something. Whoever presses once more, where a popup or another
/// screen had its button, has not chosen what lies there now.
/// </summary>
public sealed class OfferList : Component, IOffer
{
    double renewedAt;

    public double ShownAt => Math.Max(renewedAt, PopupManager.Instance.LastGone);
    public bool IsUncovered => true;

    /// <summary>It offers something else.</summary>
    public void Renew() => renewedAt = Engine.RealTime;

    protected override void OnEnabled() => Renew();
}
