namespace Pictaro.Turns;

/// <summary>The pencil of a replay. Its tip is where the ink ends; between two strokes it glides to where the next one begins.</summary>
sealed class ReplayPencil : Component
{
    const float Size = 168;

    /// <summary>The tip within the sprite, as parts of its size.</summary>
    static readonly Vector2 tip = new(0.181f, 0.146f);

    DrawingHandler canvas = null!;
    Vector2 target, behind;

    public static ReplayPencil Build(DrawingHandler canvas)
    {
        var image = canvas.Image("ReplayPencil", "tool-pencil", Size, Size);
        image.BlocksPointer = false;
        image.Object.Active = false;
        var pencil = image.Object.Add<ReplayPencil>();
        pencil.canvas = canvas;
        return pencil;
    }

    protected override void OnEnabled() => (target, behind) = (canvas.PenPosition, default);

    protected override void LateUpdate()
    {
        if (!canvas.IsPenDown) behind += target - canvas.PenPosition;
        target = canvas.PenPosition;
        behind *= MathF.Exp(-Engine.DeltaTime * (canvas.IsPenDown ? 60 : 14));
        var at = target + behind;
        Box.Pivot = tip;
        Box.AnchorMin = Box.AnchorMax = new(0, 1);
        Box.Position = new(at.X, -at.Y);
    }
}
