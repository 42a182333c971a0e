/*
 * Builds a popup whose window slides up from below while its scrim darkens in step. The Sheet
 * builder assembles scrim, window, ground and lid; PlayIn and PlayOut then tell the scrim that the
 * popup comes or goes and leave the movement to Slide. Both share one tween, so a new slide first
 * finishes the one before.
 */
namespace Corvane.Ui;

/// <summary>A popup that comes from the bottom over the full width, for lists that scroll sideways.</summary>
public sealed class Sheet : Component, IPopupFrame
{
    Tween? playing;

    public Scrim Scrim { get; internal set; } = null!;
    public SceneObject Window { get; internal set; } = null!;
    public Block Lid { get; internal set; } = null!;
    public TextGraphic Title { get; internal set; } = null!;
    public CvImage? Mascot { get; internal set; }

    /// <summary>The ground below the lid.</summary>
    public Panel Ground { get; internal set; } = null!;

    public override SceneObject Inside => Ground.Object;

    /// <summary>Slides in by its height.</summary>
    public Tween PlayIn()
    {
        Scrim.Come();
        return Slide(-Window.Box.Height, 0);
    }

    public Tween PlayOut()
    {
        Scrim.Go();
        return Slide(0, -Window.Box.Height);
    }

    Tween Slide(float from, float to)
    {
        var window = Window.Get<CanvasGroup>()!;
        // Finish comes before the pointer is turned off, so that nothing the former slide does at
        // its end can turn it back on during this one.
        playing?.Finish();
        window.BlocksPointer = false;
        Step(from);
        // Only a slide that ends at 0, the open place, lets the window take the pointer again;
        // after PlayOut it stays off.
        return playing = Motion.Sheet.Play(this, Step, from, to).Then(() => window.BlocksPointer = to == 0);

        void Step(float y)
        {
            Window.Box.Position = new(0, y);
            // With a height of 800, y = -200 gives 0.75: a quarter of the window is still below.
            Scrim.Part = 1 + y / Window.Box.Height;
        }
    }
}

public static partial class Blocks
{
    /// <summary>The height counts from the top of the lid, which takes 148 of it.</summary>
    public static Sheet Sheet(this INode parent, string name, Tone lid, string title, float height, string mascot = "")
    {
        const float lidHeight = 148, mascotSize = 400;
        var sheet = parent.Group(name).Add<Sheet>();
        sheet.Scrim = new(sheet.Object.Panel("Scrim", Theme.Scrim, 0));
        var window = sheet.Window = sheet.Object.Group("Window");
        window.Add<CanvasGroup>();
        (window.Box.AnchorMin, window.Box.AnchorMax, window.Box.Pivot) = (Vector2.Zero, Vector2.UnitX, new(0.5f, 0));
        (window.Box.SizeDelta, window.Box.Position) = (new(0, height), default);
        if (mascot != "")
        {
            // Its top is 340 above the window's, and its lowest 60 overlap the lid.
            sheet.Mascot = window.Image("Mascot", "mascot-" + mascot, mascotSize, mascotSize).At(672, 60 - mascotSize);
            // It stands on the right and looks towards the middle.
            sheet.Mascot.Box.Scale = new(-1, 1);
        }
        sheet.Ground = window.Panel("Ground", Theme.Ground, 0).Fill(0, lidHeight - Theme.BarEdge, 0, 0);
        sheet.Lid = window.Block("Lid", lid, Theme.BarEdge, Theme.CardRadius).At(0, 0, CanvasRoot.Width, lidHeight);
        (sheet.Lid.Corners, sheet.Lid.Shadow) = (Corners.Upper, false);
        sheet.Title = sheet.Lid.Text("Title", title, TextSize.Title).Fill(36, 0, 36, 0);
        return sheet;
    }
}
