namespace Pictaro.Turns;

/// <summary>
/// Leads a line along the way of the hand. Its corners lie where the hand turned. In between it bends as little as it
/// can, so that neither the tremble of the hand nor the coarse pixels of the mouse can be seen.
/// </summary>
public sealed class SteadyHand(Action<Vector2> draw)
{
    /// <summary>
    /// From one place of the line to the next, where it is nearly straight. All lengths are pixels of the canvas.
    /// </summary>
    const int Stride = 12;

    /// <summary>The same where it bends, so that the eye of a small face stays round.</summary>
    const int ShortStride = 4;

    /// <summary>How far behind the hand a place is final.</summary>
    const int Final = 6 * Stride;

    /// <summary>So far beside the way of the hand there is room for the line.</summary>
    const float Room = 1;

    const int Rounds = 10;

    /// <summary>Where the hand was, a pixel apart.</summary>
    readonly List<Vector2> way = [];

    /// <summary>Where on the way the places of the line are, a corner twice.</summary>
    readonly List<int> steps = [];

    /// <summary>The places as the hand gave them, and as they are drawn.</summary>
    readonly List<Vector2> given = [], line = [];

    int drawn;

    /// <summary>How the line would end if the hand let go now.</summary>
    public IEnumerable<Vector2> Ahead => line.Skip(drawn);

    public void Begin(Vector2 at)
    {
        way.Clear();
        Forget(0);
        way.Add(at);
        Add(0, at);
        Add(0, at);
        drawn = line.Count;
    }

    public void Move(Vector2 to)
    {
        while (Vector2.Distance(way[^1], to) >= 1) way.Add(way[^1] + Vector2.Normalize(to - way[^1]));
        Plan(to);
        while (drawn < line.Count && steps[drawn] + Final < way.Count) draw(line[drawn++]);
    }

    /// <summary>The line ends exactly where the hand lets go. A replay may have left the pen down without any.</summary>
    public void End(Vector2 at)
    {
        if (way.Count == 0) return;
        Move(at);
        while (drawn < line.Count) draw(line[drawn++]);
        way.Clear();
    }

    void Plan(Vector2 end)
    {
        Forget(drawn);
        for (var i = steps[^1] + 1; i + Stride / 2 < way.Count; i++)
        {
            var stride = IsBend(i) ? ShortStride : Stride;
            if (IsCorner(i))
            {
                Add(i, way[i]);
                Add(i, way[i]);
            }
            else if (i >= steps[^1] + stride) Add(i, Mean(i, stride / 2));
        }
        if (end != given[^1]) Add(way.Count, end);
        for (var round = 0; round < Rounds; round++) Straighten();
    }

    void Forget(int from)
    {
        steps.RemoveRange(from, steps.Count - from);
        given.RemoveRange(from, given.Count - from);
        line.RemoveRange(from, line.Count - from);
    }

    void Add(int step, Vector2 place)
    {
        steps.Add(step);
        given.Add(place);
        line.Add(place);
    }

    /// <summary>Moves each place, except corners and the end, to where the line bends least.</summary>
    void Straighten()
    {
        var end = line.Count - 1;
        for (var i = drawn; i < end; i++)
        {
            if (steps[i] == steps[i - 1] || steps[i] == steps[i + 1]) continue;
            var best = (4 * (line[i - 1] + line[i + 1]) - line[i - 2] - line[Math.Min(i + 2, end)]) / 6;
            var off = best - given[i];
            line[i] = given[i] + off * MathF.Min(1, Room / off.Length());
        }
    }

    /// <summary>Of the way around a place.</summary>
    Vector2 Mean(int at, int reach)
    {
        reach = Math.Min(reach, at);
        return way.GetRange(at - reach, 2 * reach + 1).Aggregate(Vector2.Add) / (2 * reach + 1);
    }

    /// <summary>
    /// Next to an end of the way, the first place with enough of it on both sides tells, or a circle closes in a beak.
    /// </summary>
    bool IsBend(int at) =>
        Straightness(Math.Max(Stride, Math.Min(at, way.Count - 1 - Stride)), Stride) < 0.93f;

    /// <summary>The hand turned all at once, and nowhere near by more.</summary>
    bool IsCorner(int at) => (IsSharp(at) || IsBetweenStraights(at))
        && Enumerable.Range(at - Stride, 2 * Stride + 1).MinBy(i => Straightness(i, Stride)) == at;

    /// <summary>By more than 60 degrees.</summary>
    bool IsSharp(int at) => Straightness(at, Stride) < 0.87f && Straightness(at, 5) < 0.87f;

    /// <summary>
    /// By more than 36 degrees, as from a wall to a roof. A bend turns less near by than further away.
    /// </summary>
    bool IsBetweenStraights(int at)
    {
        const int far = 2 * Stride;
        const float turned = 0.95f;
        if (at < far || at + far >= way.Count) return false;
        var (near, around) = (Straightness(at, Stride), Straightness(at, far));
        return near < turned && around < turned && near < around + 0.03f;
    }

    /// <summary>From 0, where the hand went back the way it had come, to 1.</summary>
    float Straightness(int at, int reach)
    {
        reach = Math.Min(reach, Math.Min(at, way.Count - 1 - at));
        if (reach < 5) return 1;
        var (from, to) = (way[at - reach], way[at + reach]);
        return Vector2.Distance(from, to) / (Vector2.Distance(from, way[at]) + Vector2.Distance(way[at], to));
    }
}
