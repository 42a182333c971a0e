namespace Corvane.Ui;

/// <summary>A sunken bar that fills from the left.</summary>
public sealed class ProgressBar : StyledGraphic
{
    const float UpperEdge = 6, LowerEdge = 7;

    Tone tone = Tone.Jade;
    Color well = Theme.Well;
    Color wellEdge = Theme.WellEdge;
    float value;
    Tween? filling;

    /// <summary>Jade; sun for a streak, tomato for a quest.</summary>
    public Tone Tone { get => tone; set => Set(ref tone, value); }

    public Color Well { get => well; set => Set(ref well, value); }
    public Color WellEdge { get => wellEdge; set => Set(ref wellEdge, value); }

    /// <summary>How much is filled, from 0 to 1.</summary>
    public float Value
    {
        get => value;
        set
        {
            filling?.Kill();
            Show(value);
        }
    }

    /// <summary>Fills or empties the bar over a time.</summary>
    public Tween FillTo(float to, float seconds)
    {
        filling?.Kill();
        return filling = new Motion(seconds).Play(this, Show, value, to);
    }

    protected override void Paint(Painter p)
    {
        var (width, height) = (p.Rect.Width, p.Rect.Height);
        p.RoundRect(p.Rect, height / 2, wellEdge);
        p.RoundRect(new(0, UpperEdge, width, height - UpperEdge), height / 2, well);
        // Less than a round end cannot be drawn, but a little has to be told from nothing.
        if (value > 0)
            p.Block(new(0, 0, MathF.Max(height, width * value), height), height / 2, LowerEdge, tone.Face, tone.Edge);
    }

    void Show(float to) => Set(ref value, float.IsNaN(to) ? 0 : Math.Clamp(to, 0, 1));
}
