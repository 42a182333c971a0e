namespace Corvane.Ui;

public enum GradientDirection { Horizontal, Vertical, Diagonal }

/// <summary>Tints all that its object paints with a gradient, from the left, from the top, or from the upper left corner.</summary>
public sealed class CvGradient : Component, IPaintEffect
{
    GradientDirection gradientType;
    float offset;
    float zoom = 1;
    ColorGradient effectGradient = new((0, Color.Black), (1, Color.White));

    public GradientDirection GradientType { get => gradientType; set => Set(ref gradientType, value); }

    /// <summary>Moves the gradient along its way; 1 is the whole way.</summary>
    public float Offset { get => offset; set => Set(ref offset, value); }

    /// <summary>2 shows only the middle half of the gradient.</summary>
    public float Zoom { get => zoom; set => Set(ref zoom, value); }

    public ColorGradient EffectGradient { get => effectGradient; set => Set(ref effectGradient, value); }

    public void Apply(Painter p, Action paint)
    {
        using var layer = new SKAutoCanvasRestore(p.Canvas, false);
        p.Canvas.SaveLayer();
        paint();
        using var shader = Shader(p.Rect);
        using var tint = new SKPaint { Shader = shader, BlendMode = SKBlendMode.Modulate };
        p.Canvas.DrawPaint(tint);
    }

    /// <summary>The colour over a place, given as a part of the way across the graphic.</summary>
    public Color ColorAt(float part) => effectGradient.At(part / zoom - Shift);

    protected override void OnEnabled() => Repaint();

    protected override void OnDisabled() => Repaint();

    /// <summary>How far the gradient is moved, in its own time.</summary>
    float Shift
    {
        get
        {
            var margin = (1 - 1 / zoom) / 2;
            return offset * (1 - margin) - margin;
        }
    }

    SKShader Shader(Rect rect)
    {
        var way = gradientType switch
        {
            GradientDirection.Horizontal => new(rect.Width, 0),
            GradientDirection.Vertical => new(0, rect.Height),
            // Half the sum of both sides along each: then the corners are the ends.
            _ => new Vector2((rect.Width + rect.Height) / 2),
        };
        var start = way * Shift * zoom;
        var end = start + way * zoom;
        var times = effectGradient.ColorKeys.Select(static k => k.Time).Concat(effectGradient.AlphaKeys.Select(static k => k.Time)).Distinct().Order().ToArray();
        return SKShader.CreateLinearGradient(new(start.X, start.Y), new(end.X, end.Y),
            [.. times.Select(time => (SKColor)effectGradient.At(time))], times, SKShaderTileMode.Clamp);
    }

    void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        Repaint();
    }

    void Repaint()
    {
        foreach (var graphic in Object.GetAll<Graphic>()) graphic.Changed();
    }
}
