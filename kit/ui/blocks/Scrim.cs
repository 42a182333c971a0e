namespace Corvane.Ui;

/// <summary>
/// The dark ground under a popup. Where one popup follows another it is handed on, or it would flicker between them.
/// </summary>
public sealed class Scrim(Panel panel)
{
    /// <summary>Of the popup that has begun to come or to go last.</summary>
    static Scrim? last;

    readonly SceneObject popup = panel.Object.Parent!;
    float part, least;
    bool isGoing, isHandedOn;

    /// <summary>How much of its popup is there, from 0 to 1.</summary>
    public float Part
    {
        get => part;
        set
        {
            part = value;
            var shown = isHandedOn ? 0 : MathF.Max(part, least);
            panel.Color = Theme.Scrim.WithAlpha(shown * Theme.Scrim.A);
        }
    }

    public void Come()
    {
        (isGoing, isHandedOn, least) = (false, false, 0);
        if (last is { isGoing: true } other) other.HandOnTo(this);
        last = this;
    }

    public void Go()
    {
        isGoing = true;
        if (last is { isGoing: false, Part: < 1 } other) HandOnTo(other);
        last = this;
    }

    /// <summary>The popup that goes fades out above the other one, whose ground would darken it.</summary>
    void HandOnTo(Scrim next)
    {
        if (next == this || !popup.ActiveInTree || !next.popup.IsAlive) return;
        var root = popup;
        while (root.Parent is { } above && above != next.popup.Parent) root = above;
        root.SiblingIndex = next.popup.SiblingIndex;
        next.least = popup.Get<CanvasGroup>() is { } fade ? part * fade.Alpha : part;
        isHandedOn = true;
        // Both show it at once.
        Part = part;
        next.Part = next.part;
    }
}
