namespace Pictaro.App;

/// <summary>A text that waves.</summary>
public sealed class TextEffect : TextGraphic
{
    const float Height = 10, Strip = 4;

    protected override void Update() => Changed();

    /// <summary>In narrow strips, each lifted by the wave where it stands.</summary>
    protected override void Paint(Painter p)
    {
        for (var x = 0f; x < p.Rect.Width; x += Strip)
        {
            p.Canvas.Save();
            p.Canvas.ClipRect(new(x, -Height, x + Strip, p.Rect.Height + Height));
            p.Canvas.Translate(0, -Height * MathF.Sin(2 * Engine.Time + 0.01f * x));
            base.Paint(p);
            p.Canvas.Restore();
        }
    }
}

/// <summary>Keeps its object just behind the end of a text.</summary>
public sealed class AlignToText : Component
{
    public TextGraphic? textField { get; set; }
    public float offset { get; set; }

    protected override void Update()
    {
        if (textField is { IsAlive: true }) Box.Position = Box.Position with { X = textField.PreferredWidth + offset };
    }
}

/// <summary>Lets a shine sweep over a button again and again, with pauses of chance.</summary>
public sealed class BtnShine : Component
{
    public Box shine { get; set; } = null!;

    /// <summary>The sweep goes from this far left of the middle to as far right of it.</summary>
    public float offset { get; set; }

    /// <summary>All three in seconds.</summary>
    public float speed { get; set; }
    public float minDelay { get; set; }
    public float maxDelay { get; set; }

    protected override void Started()
    {
        MoveTo(-offset);
        Tween.Float(-offset, offset, speed, MoveTo, Object).With(Ease.Linear)
            .After(float.Lerp(minDelay, maxDelay, Random.Shared.NextSingle())).Then(Started);
    }

    void MoveTo(float x) => shine.Position = shine.Position with { X = x };
}
