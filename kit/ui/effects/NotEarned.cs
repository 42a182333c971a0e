namespace Corvane.Ui;

/// <summary>
/// Shows what its object paints in pale tones, for what the player does not have yet. Switch it off when it is earned.
/// </summary>
public sealed class NotEarned : Component, IPaintEffect
{
    /// <summary>From the brightness of a colour to a narrow range of pale ones.</summary>
    static readonly float[] tones = [.. Row(0.40f, 0.54f), .. Row(0.37f, 0.60f), .. Row(0.34f, 0.63f), 0, 0, 0, 1, 0];

    public void Apply(Painter p, Action paint)
    {
        using var filter = SKColorFilter.CreateColorMatrix(tones);
        using var pale = new SKPaint { ColorFilter = filter };
        using var layer = new SKAutoCanvasRestore(p.Canvas, false);
        p.Canvas.SaveLayer(pale);
        paint();
    }

    protected override void OnEnabled() => Repaint();

    protected override void OnDisabled() => Repaint();

    static float[] Row(float strength, float least) =>
        [0.2126f * strength, 0.7152f * strength, 0.0722f * strength, 0, least];

    void Repaint()
    {
        foreach (var graphic in Object.GetAll<Graphic>()) graphic.Changed();
    }
}
