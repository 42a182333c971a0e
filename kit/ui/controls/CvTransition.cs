/*
 * Shows the state of a control on a graphic by a tint, another picture or an animation clip. Show
 * and Clear choose the way by Transition; the For method of the matching settings turns a state
 * into a colour, sprite or clip name, and a private method applies it. The settings are read at
 * each call, so a change to them is seen from the next Show or Clear on.
 */
namespace Corvane.Ui;

public enum Transition { None, ColorTint, SpriteSwap, Animation }

public enum SelectionState { Normal, Highlighted, Pressed, Disabled }

/// <summary>One way in which a control shows its state.</summary>
public sealed class CvTransition
{
    /// <summary>
    /// Kept so that a newer tint can stop the older one; two at once would both write RendererTint.
    /// </summary>
    Tween? fade;

    public Graphic? TargetGraphic { get; set; }
    /// <summary>
    /// Clear undoes the way that is set when it runs, so call it before changing this or
    /// TargetGraphic, or the old look stays.
    /// </summary>
    public Transition Transition { get; set; } = Transition.ColorTint;
    /// <summary>
    /// A struct, so reading it gives a copy: change the copy and assign it back as a whole.
    /// </summary>
    public CvColorBlock Colors { get; set; } = CvColorBlock.DefaultColorBlock;
    public SpriteState SpriteState { get; set; }
    public AnimationTriggers AnimationTriggers { get; set; } = new();

    internal void Show(SelectionState state, Animator? animator, bool instant)
    {
        switch (Transition)
        {
            case Transition.ColorTint: StartColorTween(TargetGraphic, Colors, Colors.For(state), instant); break;
            case Transition.SpriteSwap: DoSpriteSwap(SpriteState.For(state)); break;
            case Transition.Animation: TriggerAnimation(animator, AnimationTriggers.For(state), instant); break;
        }
    }

    /// <summary>Back to how the graphic looks without a control.</summary>
    internal void Clear(Animator? animator)
    {
        switch (Transition)
        {
            case Transition.ColorTint: StartColorTween(TargetGraphic, Colors, Color.White, true); break;
            case Transition.SpriteSwap: DoSpriteSwap(null); break;
            case Transition.Animation: TriggerAnimation(animator, AnimationTriggers.Normal, false); break;
        }
    }

    /// <summary>Fades the tint that lies over the graphic's own colour.</summary>
    void StartColorTween(Graphic? graphic, CvColorBlock colors, Color tint, bool instant)
    {
        if (graphic.Alive() == null) return;
        fade?.Kill();
        // Read once, before the fade. It is the tint at which an interrupted fade stopped, so the
        // colour does not jump. From 1 to 0.5, a part of 0.5 gives 0.75; reading the tint anew at
        // each step would blend from a moving start.
        var from = graphic!.RendererTint;
        fade = new Motion(colors.FadeDuration, Ease.Linear)
            .Play(graphic, part => graphic.RendererTint = Color.Lerp(from, tint, part));
        // A duration of zero or less counts as instant. The tween is made all the same and brought
        // to its end, so both cases set the tint through the same callback.
        if (instant || colors.FadeDuration <= 0) fade.Finish();
    }

    void DoSpriteSwap(Sprite? sprite)
    {
        // Only a CvImage has a picture to replace, so other graphics stay as they are. Null takes
        // the replacement away.
        if (TargetGraphic.Alive() is CvImage image) image.OverrideSprite = sprite;
    }

    static void TriggerAnimation(Animator? animator, string trigger, bool instant)
    {
        // A control without an animator, or with one that is not running or has no clips, keeps
        // its look.
        if (animator is not { IsRunning: true, HasClips: true } || trigger == "") return;
        animator.Play(trigger, instant);
    }
}

/// <summary>The colours that a control lays over a graphic in its states.</summary>
public struct CvColorBlock
{
    /// <summary>
    /// Start from this block when changing single colours, because it also fills in the multiplier
    /// and the fade time.
    /// </summary>
    public static readonly CvColorBlock DefaultColorBlock = new()
    {
        NormalColor = Color.White,
        HighlightedColor = Color.FromBytes(245, 245, 245),
        PressedColor = Color.FromBytes(200, 200, 200),
        DisabledColor = Color.FromBytes(200, 200, 200, 128),
        ColorMultiplier = 1,
        FadeDuration = 0.1f,
    };

    /// <summary>Names of a skin and its entry, for layout tools.</summary>
    public string? ColorBlockRef { get; set; }
    public string? ColorBlockSkinRef { get; set; }
    public Color NormalColor { get; set; }
    public Color HighlightedColor { get; set; }
    public Color PressedColor { get; set; }
    public Color DisabledColor { get; set; }
    /// <summary>
    /// A block made with a plain new() has 0 here, which makes the colour of each state transparent
    /// black.
    /// </summary>
    public float ColorMultiplier { get; set; }
    public float FadeDuration { get; set; }

    /// <summary>Compares the colours only.</summary>
    public static bool Equals(CvColorBlock mine, CvColorBlock other) =>
        mine.NormalColor == other.NormalColor && mine.HighlightedColor == other.HighlightedColor
        && mine.PressedColor == other.PressedColor && mine.DisabledColor == other.DisabledColor;

    internal readonly Color For(SelectionState state)
    {
        var color = state switch
        {
            SelectionState.Normal => NormalColor,
            SelectionState.Highlighted => HighlightedColor,
            SelectionState.Pressed => PressedColor,
            SelectionState.Disabled => DisabledColor,
            _ => Color.Black,
        };
        // The multiplier scales alpha as well: white with 0.5 gives 0.5 in all four channels.
        // Nothing is clamped here, so a factor above 1 can lead to channels above 1.
        var by = ColorMultiplier;
        return new(color.R * by, color.G * by, color.B * by, color.A * by);
    }
}

/// <summary>The pictures that replace an image's own; none shows its own.</summary>
public record struct SpriteState(Sprite? HighlightedSprite, Sprite? PressedSprite, Sprite? DisabledSprite)
{
    /// <summary>
    /// Normal has no sprite of its own and gives null, as does a state whose sprite is not set;
    /// DoSpriteSwap then shows the image's own picture.
    /// </summary>
    internal readonly Sprite? For(SelectionState state) => state switch
    {
        SelectionState.Highlighted => HighlightedSprite,
        SelectionState.Pressed => PressedSprite,
        SelectionState.Disabled => DisabledSprite,
        _ => null,
    };
}

/// <summary>The names of the clips that a control plays.</summary>
public sealed record AnimationTriggers(
    string Normal = "Normal", string Highlighted = "Highlighted", string Pressed = "Pressed",
    string Disabled = "Disabled")
{
    internal string For(SelectionState state) => state switch
    {
        SelectionState.Normal => Normal,
        SelectionState.Highlighted => Highlighted,
        SelectionState.Pressed => Pressed,
        SelectionState.Disabled => Disabled,
        _ => "",
    };
}
