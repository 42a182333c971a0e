namespace Corvane.Ui;

/// <summary>
/// A short notice of the system that goes away by itself, or when it is clicked. Everything else can be used meanwhile.
/// It belongs to its page and is shown again and again.
/// </summary>
public class Toast : Component, IPointerClick
{
    const float Side = 36, Gap = 18, IconSize = 44;

    /// <summary>So much of a line is read in a second: a dozen letters, or seven of the Chinese and Japanese ones.</summary>
    const float ReadingPace = 250;

    CanvasGroup group = null!;
    Tween? moving;
    Vector2 originalPosition;
    Action? ended;

    /// <summary>It has gone, or has been destroyed.</summary>
    public event Action? OnToastDestroy;

    public TextGraphic Label { get; internal set; } = null!;
    public CvImage Tick { get; internal set; } = null!;

    /// <summary>Seconds for coming, and for going.</summary>
    public float fadeInTime { get; set; } = 0.5f;

    /// <summary>Seconds from the start until it begins to go. A longer text stays until it has been read.</summary>
    public float visibleTime { get; set; } = 1;

    /// <summary>From the start of the movement until it is gone.</summary>
    public bool IsShowing { get; private set; }

    /// <summary>Shows a text that is not there already.</summary>
    public void Tell(string text, bool hasTick = true)
    {
        if (IsShowing && Label.Text == text) return;
        EnableTick(hasTick);
        Show(text);
    }

    /// <summary>
    /// Fades in, stays and rises away. Whoever wants to know is told once, when it is gone or destroyed.
    /// </summary>
    public void Show(string text, Action? onShowCallback = null, Action? onDestroy = null)
    {
        Hide();
        Label.Text = text;
        Fit();
        originalPosition = Box.Position;
        ended = onDestroy;
        // Above whatever has come to its page since it was built.
        Object.MoveToFront();
        IsShowing = Object.Active = true;
        onShowCallback?.Invoke();
        group.Alpha = 0;
        var stay = MathF.Max(visibleTime - fadeInTime, Label.PreferredWidth / ReadingPace);
        moving = Tween.Fade(group, 1, fadeInTime).With(Ease.Linear).Then(() =>
            moving = Tween.Float(0, 1, fadeInTime, Leave, Object).With(Ease.Linear).After(stay).Then(Hide));
    }

    public void Hide()
    {
        if (!IsShowing) return;
        moving?.Kill();
        IsShowing = false;
        Object.Active = false;
        Box.Position = originalPosition;
        TellEnd();
    }

    void IPointerClick.OnPointerClick(PointerEvent e) => Hide();

    public void EnableTick(bool enable) => Tick.Object.Active = enable;

    protected override void Created() => group = Object.Get<CanvasGroup>() ?? Object.Add<CanvasGroup>();

    /// <summary>Its page is left, and may come back with something else to say.</summary>
    protected override void OnDisabled() => Hide();

    protected override void Destroyed() => TellEnd();

    /// <summary>As wide as its text, within the margins of the screen.</summary>
    void Fit()
    {
        var icon = Tick.Object.Active ? IconSize + Gap : 0;
        Box.SetWidth(MathF.Min(CanvasRoot.Width - 2 * Theme.Margin, icon + Label.PreferredWidth + 2 * Side));
    }

    void Leave(float part)
    {
        group.Alpha = 1 - part;
        Box.Position = originalPosition + new Vector2(0, part * Box.Height);
    }

    void TellEnd()
    {
        var waiting = ended;
        ended = null;
        waiting?.Invoke();
        OnToastDestroy?.Invoke();
    }

    internal static Toast Build(INode parent, string name, string icon)
    {
        var row = parent.Row(name, Gap).Sized(400, 112);
        row.Padding = new(Side, Side, 0, Theme.MediumEdge);
        var ground = row.Object.Add<Block>();
        (ground.Tone, ground.Edge, ground.HasLight, ground.Shadow) = (Tone.Ink, Theme.MediumEdge, false, false);
        var toast = row.Object.Add<Toast>();
        toast.Tick = row.Icon("Icon", icon, IconSize, Theme.White);
        toast.Label = row.Text("Label", "", color: Theme.White);
        toast.Object.Active = false;
        return toast;
    }
}

public static partial class Blocks
{
    /// <summary>In the middle, above the tab bar. Hidden until it is shown with a text.</summary>
    public static Toast Toast(this INode parent, string name, string icon = "icon-check")
    {
        const float tabBar = 188, above = 40;
        return Ui.Toast.Build(parent, name, icon).Pin(Alignment.LowerCenter, 0, -tabBar - above);
    }
}
