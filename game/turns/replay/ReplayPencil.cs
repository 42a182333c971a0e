namespace Pictaro.Turns;

/// <summary>
/// The pencil of a replay. Its tip is where the ink ends; between two strokes it glides to where the next one begins.
/// </summary>
sealed class ReplayPencil : Component
{
    const float Size = 168;

    /// <summary>The tip within the sprite, as parts of its size.</summary>
    static readonly Vector2 tip = new(0.181f, 0.146f);

    /// <summary>
    /// How quickly it catches up, in parts of the way a second: in the air one shall see it go, on the paper it has to
    /// be there.
    /// </summary>
    const float InTheAir = 30, OnPaper = 80;

    DrawingHandler canvas = null!;
    CvImage image = null!;
    Vector2 target, behind;

    public static ReplayPencil Build(DrawingHandler canvas)
    {
        var image = canvas.Image("ReplayPencil", "tool-pencil", Size, Size);
        image.BlocksPointer = false;
        image.Object.Active = false;
        var pencil = image.Object.Add<ReplayPencil>();
        (pencil.canvas, pencil.image) = (canvas, image);
        return pencil;
    }

    /// <summary>It comes into sight where the first stroke begins.</summary>
    protected override void OnEnabled()
    {
        target = canvas.PenPosition;
        image.Enabled = false;
    }

    protected override void LateUpdate()
    {
        if (!image.Enabled)
        {
            if (target == canvas.PenPosition) return;
            (target, behind, image.Enabled) = (canvas.PenPosition, default, true);
        }
        if (!canvas.IsPenDown) behind += target - canvas.PenPosition;
        target = canvas.PenPosition;
        behind *= MathF.Exp(-Engine.DeltaTime * (canvas.IsPenDown ? OnPaper : InTheAir));
        var at = target + behind;
        Box.Pivot = tip;
        Box.AnchorMin = Box.AnchorMax = new(0, 1);
        Box.Position = new(at.X, -at.Y);
    }
}
