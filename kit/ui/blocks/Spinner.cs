namespace Corvane.Ui;

/// <summary>Something is under way: a circle, a square and a triangle hop in turn.</summary>
public sealed class Spinner : Graphic
{
    public const float Width = 260, Height = 120;

    const float Hop = 34, Stagger = 0.120f, HopSeconds = 0.420f, Ground = 100;

    /// <summary>Seconds. Every move draws the whole window anew, so a long wait is shown in slow steps.</summary>
    const float Eager = 3, SlowStep = 1;

    float time, since;

    /// <summary>In a long wait, the one shape that is in the air.</summary>
    int? raised;

    /// <summary>The sun square would vanish on a ground of its colour.</summary>
    public bool IsOnSun { get; set; }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        since = Engine.Time;
    }

    protected override void Update()
    {
        var isEager = Engine.Time - since < Eager;
        // By the engine's clock, so that all spinners step in the same frame.
        int? next = isEager ? null : (int)(Engine.Time / SlowStep) % 3;
        if (!isEager && next == raised) return;
        raised = next;
        time = (time + Engine.DeltaTime) % Motion.Spinner.Seconds;
        Changed();
    }

    protected override void Paint(Painter p)
    {
        p.Canvas.Translate((p.Rect.Width - Width) / 2, (p.Rect.Height - Height) / 2);
        var heights = (stackalloc float[3]);
        for (var i = 0; i < 3; i++)
        {
            heights[i] = raised is null ? HeightAt(time - i * Stagger) : raised == i ? Hop : 0;
            var reach = 28 - 8 * heights[i] / Hop;
            p.Ellipse(new(44 + i * 86 - reach, Ground + 2, 2 * reach, 14), IsOnSun ? Theme.SunShadow : Theme.Empty);
        }
        p.Circle(44, Ground - 33 - heights[0], 30, Tone.Tomato.Face);
        p.RoundRect(new(130 - 28, Ground - 59 - heights[1], 56, 56), 14, IsOnSun ? Theme.White : Tone.Sun.Face);
        p.Triangle(new(216 - 38, Ground - 70 - heights[2], 76, 67), 9, Tone.Cobalt.Face);
    }

    /// <summary>Up and down once, then rest until the round is over.</summary>
    static float HeightAt(float time)
    {
        if (time < 0) time += Motion.Spinner.Seconds;
        var part = time / HopSeconds;
        return part < 1 ? Hop * 4 * part * (1 - part) : 0;
    }
}
