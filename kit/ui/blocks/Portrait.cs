namespace Corvane.Ui;

/// <summary>
/// A player's picture in its frame. On a strong colour it has a white rim, or the frame would vanish.
/// </summary>
public sealed class Portrait : Component
{
    /// <summary>The frame's own grid.</summary>
    const float Grid = 120, Window = 94, WindowHeight = 88, Inset = 13, ImageTop = 10, WindowRadius = 25,
        FrameRadius = 38;

    /// <summary>Frames that reach over the grid.</summary>
    const float CrownScale = 1.17f;

    string frameName = "";
    bool hasRim;

    public CvImage Photo { get; internal set; } = null!;
    public CvImage Frame { get; internal set; } = null!;
    public Panel Rim { get; internal set; } = null!;

    /// <summary>A sprite's name, such as "frame-plain-cobalt"; nothing for no frame.</summary>
    public string FrameName
    {
        get => frameName;
        set
        {
            frameName = value;
            Frame.Sprite = value == "" ? null : Assets.Sprite(value);
            Frame.Enabled = Frame.Sprite != null;
            Arrange();
        }
    }

    public bool HasRim
    {
        get => hasRim;
        set
        {
            hasRim = value;
            Arrange();
        }
    }

    /// <summary>Shows a picture from anywhere, or the default one.</summary>
    public void Show(Sprite? photo) => Photo.Sprite = photo ?? Assets.Sprite("avatar-someone");

    internal void Arrange()
    {
        var unit = Box.Width / Grid;
        // A picture that is not square is cut, not squeezed.
        Photo.Object.Parent!.At(Inset * unit, Inset * unit, Window * unit, WindowHeight * unit);
        Photo.Object.Parent!.Get<Clip>()!.Radius = WindowRadius * unit;
        Photo.At(0, (ImageTop - Inset) * unit, Window * unit, Window * unit);
        var whole = Grid * unit * (frameName == "frame-crown" ? CrownScale : 1);
        Frame.At((Box.Width - whole) / 2, (Box.Height - whole) / 2, whole, whole);
        var rim = MathF.Max(Theme.Line, Box.Width / 20);
        Rim.At(-rim, -rim, Box.Width + 2 * rim, Box.Height + 2 * rim);
        Rim.Radius = FrameRadius * unit + rim;
        // A white frame needs none: two white edges look like a mistake.
        Rim.Object.Active = hasRim && frameName != "frame-plain-white";
    }
}

public static partial class Blocks
{
    /// <summary>The photo and the frame are names of sprites.</summary>
    public static Portrait Portrait(this INode parent, string name, float size, string photo = "avatar-someone",
        string frame = "frame-plain-white", bool rim = false)
    {
        var portrait = new SceneObject(name, parent.Inside).Add<Portrait>().Sized(size, size);
        portrait.Rim = portrait.Panel("Rim", Theme.White);
        var window = portrait.Group("Window");
        window.Add<Clip>();
        portrait.Photo = window.Image("Photo", photo, size, size);
        portrait.Frame = portrait.Image("Frame", null, size, size);
        portrait.HasRim = rim;
        portrait.FrameName = frame;
        return portrait;
    }
}
