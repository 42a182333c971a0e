namespace Corvane.Ui;

public enum GradientDirection { Horizontal, Vertical, Diagonal }

/// <summary>
/// Tints all that its object paints with a gradient, from the left, from the top, or from the upper left corner.
/// </summary>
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

    /// <summary>
    /// Shows every key. Without it only the corners take their colours, and all between them is blended.
    /// </summary>
    public bool ModifyVertices { get; set => Set(ref field, value); } = true;

    public ColorGradient EffectGradient { get => effectGradient; set => Set(ref effectGradient, value); }

    public void Apply(Painter p, Action paint)
    {
        using var layer = new SKAutoCanvasRestore(p.Canvas, false);
        p.Canvas.SaveLayer();
        paint();
        if (!Enum.IsDefined(gradientType)) return;
        using var shader = ModifyVertices ? Shader(p.Rect) : null;
        using var tint = new SKPaint { Shader = shader, Color = SKColors.White, BlendMode = SKBlendMode.Modulate };
        if (ModifyVertices) p.Canvas.DrawPaint(tint);
        else TintCorners(p, tint);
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

    Vector2 Way(Rect rect) => gradientType switch
    {
        GradientDirection.Horizontal => new(rect.Width, 0),
        GradientDirection.Vertical => new(0, rect.Height),
        // Half the sum of both sides along each: then the corners are the ends.
        _ => new Vector2((rect.Width + rect.Height) / 2),
    };

    void TintCorners(Painter p, SKPaint tint)
    {
        var way = Way(p.Rect);
        SKPoint[] corners = [new(0, p.Rect.Height), new(0, 0), new(p.Rect.Width, 0), new(p.Rect.Width, p.Rect.Height)];
        SKColor[] colors =
            [.. corners.Select(at => (SKColor)ColorAt((at.X * way.X + at.Y * way.Y) / way.LengthSquared()))];
        p.Canvas.DrawVertices(SKVertexMode.TriangleFan, corners, colors, tint);
    }

    SKShader Shader(Rect rect)
    {
        var way = Way(rect);
        var start = way * Shift * zoom;
        var end = start + way * zoom;
        var times = effectGradient.ColorKeys.Select(static k => k.Time)
            .Concat(effectGradient.AlphaKeys.Select(static k => k.Time)).Distinct().Order().ToArray();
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
