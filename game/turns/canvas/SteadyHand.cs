namespace Pictaro.Turns;

/// <summary>
/// Chooses the places through which a line follows the hand. The tremble of the hand and the coarse pixels of the mouse
/// are left out; the corners are kept.
/// </summary>
public sealed class SteadyHand
{
    /// <summary>A place with a sharper turn than this is named twice, which makes it a corner of the line.</summary>
    static readonly float sharp = MathF.Cos(75 * MathF.PI / 180);

    readonly Action<Vector2> draw;
    readonly List<Vector2> between = [];
    Vector2 hand, calm, last, beforeLast;
    float way;

    /// <summary>
    /// How far a tremble reaches, in pixels of the canvas. The broader the pen, the more one sees of every little turn.
    /// </summary>
    float tremble;

    /// <summary>Places are whole numbers. Nearer to each other than this their rounding would show.</summary>
    float leastStep;

    public SteadyHand(Action<Vector2> draw) => this.draw = draw;

    public void Begin(Vector2 at, float size)
    {
        (tremble, leastStep) = (6 + size / 12, 11 + size / 7);
        hand = calm = last = beforeLast = at;
        between.Clear();
        way = 0;
    }

    public void Move(Vector2 to)
    {
        var step = Vector2.Distance(to, hand);
        if (step == 0) return;
        // A hand that goes far is followed at once, a slow one with some calm.
        calm = Vector2.Lerp(to, calm, MathF.Exp(-step / tremble));
        hand = to;
        way += step;
        // Whoever scribbles on the spot gets nowhere, but leaves ink.
        if (Vector2.Distance(calm, last) >= leastStep || way >= 1.7f * leastStep) Reach(calm);
        else between.Add(calm);
    }

    /// <summary>The line ends exactly where the hand lets go.</summary>
    public void End(Vector2 at)
    {
        Move(at);
        if (Vector2.Distance(at, last) >= 1) Reach(at);
    }

    void Reach(Vector2 to)
    {
        // What lies too far beside the straight way must not be cut off.
        var (widest, corner) = (leastStep / 5, to);
        foreach (var place in between)
        {
            var beside = Vector2.Distance(place, Nearest(last, to, place));
            if (beside > widest) (widest, corner) = (beside, place);
        }
        if (corner != to) Place(corner);
        Place(to);
        between.Clear();
        way = 0;
    }

    void Place(Vector2 to)
    {
        var (came, goes) = (last - beforeLast, to - last);
        if (Vector2.Dot(came, goes) < sharp * came.Length() * goes.Length()) draw(last);
        draw(to);
        (beforeLast, last) = (last, to);
    }

    static Vector2 Nearest(Vector2 from, Vector2 to, Vector2 place)
    {
        var line = to - from;
        var length = line.LengthSquared();
        return length == 0 ? from : from + line * Math.Clamp(Vector2.Dot(place - from, line) / length, 0, 1);
    }
}
