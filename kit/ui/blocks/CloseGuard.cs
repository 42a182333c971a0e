namespace Corvane.Ui;

/// <summary>
/// The "x" of a popup can come to lie on the button that has opened it. Whoever presses that twice, however slowly, does
/// not mean the "x".
/// </summary>
sealed class CloseGuard : Component, IOffer
{
    public double ShownAt { get; private set; }

    protected override void OnEnabled() => ShownAt = Engine.RealTime;
}
