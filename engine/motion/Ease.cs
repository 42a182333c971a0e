namespace Vaelo;

/// <summary>How a movement is spread over its time.</summary>
public enum Ease { Linear, In, Out, InOut, BackOut, QuartOut }

public static class Eases
{
    /// <summary>
    /// The part of the way that is done after a part of the time. Overshoot is how far <see cref="Ease.BackOut"/>
    /// swings over.
    /// </summary>
    public static float At(this Ease ease, float time, float overshoot = 1.7f)
    {
        var t = Math.Clamp(time, 0, 1);
        var left = 1 - t;
        return ease switch
        {
            Ease.In => t * t,
            Ease.Out => 1 - left * left,
            Ease.InOut => t < 0.5f ? 2 * t * t : 1 - 2 * left * left,
            Ease.BackOut => 1 - left * left * (left * (overshoot + 1) - overshoot),
            Ease.QuartOut => 1 - left * left * left * left,
            _ => t,
        };
    }
}
