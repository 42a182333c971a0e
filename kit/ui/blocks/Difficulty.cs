namespace Corvane.Ui;

/// <summary>Three squares, of which one, two or three are filled.</summary>
public sealed class Difficulty : StyledGraphic
{
    const float Side = 20, Radius = 7, Gap = 7, Off = 0.32f;

    public const float Width = 3 * Side + 2 * Gap;

    int level;

    /// <summary>1 easy, 2 medium, 3 hard.</summary>
    public int Level { get => level; set => Set(ref level, value); }

    protected override void Paint(Painter p)
    {
        var unit = p.Rect.Width / Width;
        for (var i = 0; i < 3; i++)
            p.RoundRect(new(i * (Side + Gap) * unit, (p.Rect.Height - Side * unit) / 2, Side * unit, Side * unit),
                Radius * unit, i < level ? Color : Color.WithAlpha(Color.A * Off));
    }
}
