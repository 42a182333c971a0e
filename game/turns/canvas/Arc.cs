namespace Pictaro.Turns;

/// <summary>
/// The parabola that lies nearest to a piece of a way: its middle, how it leads on from there, and how it bends.
/// </summary>
readonly struct Arc
{
    readonly float middle, half;
    readonly Vector2 place, direction, bend;

    /// <param name="way">Places that are evenly apart.</param>
    public Arc(List<Vector2> way, int first, int last)
    {
        var count = last - first + 1;
        (middle, half) = ((first + last) / 2f, count / 2f);
        for (var i = first; i <= last; i++) place += way[i] / count;
        // From -1 to 1 along the piece, these two (and the 1 of the place) are Legendre's polynomials: each finds its
        // share of the way whatever the others are. On average their squares are 1/3 and 1/5.
        for (var i = first; i <= last; i++)
        {
            var (along, off) = ((i - middle) / half, (way[i] - place) / count);
            direction += 3 * along * off;
            bend += 5 * (3 * along * along - 1) / 2 * off;
        }
        for (var i = first; i <= last; i++) Miss += Vector2.DistanceSquared(way[i], At(i)) / count;
        Miss = MathF.Sqrt(Miss);
    }

    /// <summary>How far the way lies beside it, on average.</summary>
    public float Miss { get; }

    /// <summary>In steps of the way.</summary>
    public int Length => (int)(2 * half);

    public Vector2 At(float step) => Handle(step, step);

    /// <summary>Where the tangents at two of its places meet: the handle of the curve between them.</summary>
    public Vector2 Handle(float from, float to)
    {
        (from, to) = ((from - middle) / half, (to - middle) / half);
        return place + (from + to) / 2 * direction + (3 * from * to - 1) / 2 * bend;
    }
}
