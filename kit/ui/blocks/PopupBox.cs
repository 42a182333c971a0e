namespace Corvane.Ui;

/// <summary>
/// What a popup comes and goes with. Each movement ends the one before it. While it lasts nothing on the popup can be
/// pressed: a second click was meant for what was there before.
/// </summary>
public interface IPopupFrame
{
    Tween PlayIn();
    Tween PlayOut();
}

/// <summary>
/// A popup: a dark scrim over everything, and a box with a coloured lid, or a plain card when it has no title. What is
/// put into it stands below each other.
/// </summary>
public sealed class PopupBox : Component, IPopupFrame
{
    const float LidDrop = 60, Rise = 40, FromScale = 0.92f, ToScale = 0.96f, LidDelay = 0.06f, MascotDelay = 0.12f;

    /// <summary>
    /// Seconds in which it can only be read. Many popups come by themselves, and whoever clicks then has aimed at what
    /// was there before.
    /// </summary>
    public const float ReadingTime = 0.46f;

    /// <summary>Part of the way up on which the box becomes visible, or it would jump into the picture.</summary>
    const float Appearing = 0.5f;

    CvHorizontalLayoutGroup? buttons;
    CanvasGroup? fade;
    readonly List<Tween> playing = [];

    public Scrim Scrim { get; internal set; } = null!;

    /// <summary>Everything but the scrim.</summary>
    public SceneObject Window { get; internal set; } = null!;
    public Column Column { get; internal set; } = null!;

    /// <summary>None on a plain card.</summary>
    public Block? Lid { get; internal set; }
    public TextGraphic? Title { get; internal set; }

    /// <summary>Only where the popup can be closed.</summary>
    public PushButton? Close { get; internal set; }
    public CvImage? Mascot { get; internal set; }

    /// <summary>
    /// It only comes when the player has asked for it or waits for it, and often he knows already what he will press. So
    /// it can be pressed as soon as it is there.
    /// </summary>
    public bool IsAwaited { get; set; }

    public override SceneObject Inside => Column.Object;

    /// <summary>
    /// All buttons share one row and are equally wide. The main one is jade and comes last; a choice that loses
    /// something is pale.
    /// </summary>
    public PushButton Button(string name, string text, Tone? tone = null, string icon = "", QuickAction? clicked = null)
    {
        if (buttons == null)
        {
            buttons = new SceneObject("Buttons", Column.Object).Add<CvHorizontalLayoutGroup>();
            buttons.Spacing = 24;
        }
        var button = buttons.Button(name, text, tone ?? Tone.Jade, ButtonSize.Large, icon, clicked);
        button.Object.Add<LayoutElement>().PreferredWidth = 0;
        return button;
    }

    /// <summary>The box grows and rises, the lid drops onto it, and the mascot comes up behind.</summary>
    public Tween PlayIn()
    {
        Settle();
        if (fade != null) fade.Alpha = 1;
        var window = Window.Get<CanvasGroup>()!;
        window.BlocksPointer = false;
        Scrim.Come();
        Begin(Motion.Scrim, part => Scrim.Part = part, 0, 1);
        if (Lid is { } lid) Begin(Motion.PopupIn, Shift(lid.Box), LidDrop, 0, LidDelay);
        if (Mascot is { } mascot) Begin(Motion.Mascot, Shift(mascot.Box), -0.7f * mascot.Box.Height, 0, MascotDelay);
        var shift = Shift(Window.Box);
        Begin(IsAwaited ? Motion.PopupIn : new(ReadingTime), _ => { }, 0, 1).Then(() => window.BlocksPointer = true);
        return Begin(Motion.PopupIn, part =>
        {
            window.Alpha = part / Appearing;
            Window.Box.Scale = new(float.Lerp(FromScale, 1, part));
            shift(-Rise * (1 - part));
        }, 0, 1);
    }

    /// <summary>Shrinks a little and fades. The popup is still there afterwards.</summary>
    public Tween PlayOut()
    {
        Settle();
        fade ??= Object.Get<CanvasGroup>() ?? Object.Add<CanvasGroup>();
        Scrim.Go();
        Window.Get<CanvasGroup>()!.BlocksPointer = false;
        var tween = Motion.PopupOut.Play(this, part =>
        {
            fade.Alpha = 1 - part;
            Window.Box.Scale = new(float.Lerp(1, ToScale, part));
        });
        playing.Add(tween);
        return tween;
    }

    /// <summary>
    /// Puts everything where its movement would have taken it, or the next one would start from the wrong place.
    /// </summary>
    void Settle()
    {
        foreach (var tween in playing) tween.Finish();
        playing.Clear();
    }

    /// <summary>Takes the first step at once, or things would be seen in their final places before they come.</summary>
    Tween Begin(Motion motion, Action<float> step, float from, float to, float delay = 0)
    {
        step(from);
        var tween = motion.Play(this, step, from, to).After(delay);
        playing.Add(tween);
        return tween;
    }

    /// <summary>Moves a box up from where it is now.</summary>
    static Action<float> Shift(Box box)
    {
        var place = box.Position;
        return up => box.Position = place + new Vector2(0, up);
    }
}

public static partial class Blocks
{
    /// <summary>
    /// A box with a lid in the colour of its phase: jade for success, sun for coins, ink for the system. The mascot's
    /// pose is "think", "cheer", "oops", "wave" or "point".
    /// </summary>
    public static PopupBox Popup(this INode parent, string name, Tone lid, string title, string mascot = "",
        bool closable = false, float mascotSize = 336)
    {
        const float lidWidth = 960, lidHeight = 148, boxWidth = 912, boxTop = 104, content = 840,
            hidden = lidHeight - boxTop;
        var popup = parent.PopupGround(name, lidWidth, mascot, mascotSize,
            new((lidWidth - boxWidth) / 2, (lidWidth - boxWidth) / 2, boxTop, 0),
            new((boxWidth - content) / 2, (boxWidth - content) / 2, hidden + 44, 36 + Theme.LargeEdge), 24);
        var shade = popup.Panel("LidShadow", Theme.LidShadow, 0);
        shade.Object.Add<LayoutElement>().IsLeftOut = true;
        shade.At(0, hidden, boxWidth, 12);
        popup.Lid = popup.Window.Block("Lid", lid, Theme.LargeEdge, Theme.CardRadius);
        popup.Lid.Object.Add<LayoutElement>().IsLeftOut = true;
        popup.Lid.At(0, 0, lidWidth, lidHeight);
        popup.Title = popup.Lid.Text("Title", title, TextSize.Title)
            .Fill(closable ? 130 : 36, 0, closable ? 130 : 36, 0);
        if (closable)
        {
            popup.Close = popup.Lid.Object.IconButton("Close", "icon-close", small: true).At(lidWidth - 26 - 88, 22);
            popup.Close.Object.Add<CloseGuard>();
        }
        return popup;
    }

    /// <summary>A message without a title: a plain card with its text. The spinner's card is 620 wide.</summary>
    public static PopupBox Message(this INode parent, string name, string text, string mascot = "", float width = 840)
    {
        var popup = parent.PopupGround(name, width, mascot, 336, default, new(48, 48, 56, 50 + Theme.LargeEdge), 32);
        if (text != "") popup.Paragraph("Text", text, TextSize.Head);
        return popup;
    }

    /// <summary>The spinner on a card, with what it waits for.</summary>
    public static PopupBox Waiting(this INode parent, string name, string text)
    {
        var popup = parent.Message(name, "", width: 620);
        popup.Spinner();
        popup.Paragraph("Text", text, TextSize.Head);
        return popup;
    }

    static PopupBox PopupGround(this INode parent, string name, float width, string mascot, float mascotSize,
        Padding outside, Padding inside, float gap)
    {
        var popup = parent.Group(name).Add<PopupBox>();
        popup.Scrim = new(popup.Object.Panel("Scrim", Theme.Scrim, 0));
        // The window is as high as its box, and the box as high as what is in it.
        var window = popup.Object.Column("Window", 0, outside).Hug(height: true).Sized(width, null)
            .Pin(Alignment.MiddleCenter, 0, mascot == "" ? 0 : 0.22f * mascotSize);
        popup.Window = window.Object;
        popup.Window.Add<CanvasGroup>();
        if (mascot != "")
        {
            const float hidden = 0.32f;
            popup.Mascot = window.Image("Mascot", "mascot-" + mascot, mascotSize, mascotSize);
            popup.Mascot.Object.Add<LayoutElement>().IsLeftOut = true;
            popup.Mascot.At((width - mascotSize) / 2, -mascotSize * (1 - hidden));
        }
        popup.Column = window.Column("Box", gap, inside);
        var ground = popup.Column.Object.Add<Block>();
        (ground.Edge, ground.Radius, ground.Shadow) = (Theme.LargeEdge, Theme.CardRadius, false);
        return popup;
    }
}
