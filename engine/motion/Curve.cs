namespace Vaelo;

/// <summary>
/// A value over time, drawn through keys. Between two keys the curve is smooth and leaves and meets them at their
/// slopes.
/// </summary>
public sealed class Curve
{
    readonly (float Time, float Value, float Slope)[] keys;

    public Curve(params ReadOnlySpan<(float Time, float Value, float Slope)> keys) =>
        this.keys = [.. keys.ToArray().OrderBy(k => k.Time)];

    public static Curve Linear(float from = 0, float to = 1) => new((0, from, to - from), (1, to, to - from));

    /// <summary>Before the first key and after the last one the curve is level.</summary>
    public float At(float time)
    {
        if (keys.Length == 0) return 0;
        if (!(time > keys[0].Time)) return keys[0].Value;
        for (var i = 1; i < keys.Length; i++)
        {
            var (a, b) = (keys[i - 1], keys[i]);
            if (time >= b.Time) continue;
            var length = b.Time - a.Time;
            var t = (time - a.Time) / length;
            var (t2, t3) = (t * t, t * t * t);
            return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * length * a.Slope
                + (3 * t2 - 2 * t3) * b.Value + (t3 - t2) * length * b.Slope;
        }
        return keys[^1].Value;
    }
}

/// <summary>A colour over time, from 0 to 1, with keys for colour and for opacity.</summary>
public sealed class ColorGradient
{
    public static readonly (float Time, float Alpha)[] Opaque = [(0, 1), (1, 1)];

    readonly (float Time, Color Color)[] colors;
    readonly (float Time, float Alpha)[] alphas;

    public ColorGradient(ReadOnlySpan<(float Time, Color Color)> colors, ReadOnlySpan<(float Time, float Alpha)> alphas)
    {
        this.colors = [.. colors.ToArray().OrderBy(k => k.Time)];
        this.alphas = [.. alphas.ToArray().OrderBy(k => k.Time)];
    }

    public ColorGradient(params ReadOnlySpan<(float Time, Color Color)> colors) : this(colors, Opaque) { }

    public IReadOnlyList<(float Time, Color Color)> ColorKeys => colors;
    public IReadOnlyList<(float Time, float Alpha)> AlphaKeys => alphas;

    public Color At(float time) =>
        Between(colors, time, Color.White, Color.Lerp)
            .WithAlpha(Between(alphas, time, 1f, static (a, b, t) => a + (b - a) * t));

    static T Between<T>((float Time, T Value)[] keys, float time, T none, Func<T, T, float, T> mix)
    {
        if (keys.Length == 0) return none;
        if (!(time > keys[0].Time)) return keys[0].Value;
        for (var i = 1; i < keys.Length; i++)
            if (time < keys[i].Time)
                return mix(keys[i - 1].Value, keys[i].Value,
                    (time - keys[i - 1].Time) / (keys[i].Time - keys[i - 1].Time));
        return keys[^1].Value;
    }
}
