namespace Pictaro.Turns;

/// <summary>Where a hand went, and where it turned. All lengths are pixels of the canvas.</summary>
sealed class Way
{
    /// <summary>An arc never tells more of the way on either side.</summary>
    const int Reach = 60;

    /// <summary>So far beside its arc the way may lie on average. In a small window no mouse tells it better.</summary>
    const float Room = 1.25f;

    /// <summary>From a corner to where one sees that the hand has turned. A blunt one takes longer.</summary>
    const int Leg = 12, LongLeg = 20;

    /// <summary>About a pixel apart.</summary>
    readonly List<Vector2> places = [];

    /// <summary>Where the last stretch between two reports of the mouse begins, and the one before.</summary>
    int stretch, before;

    /// <summary>How much the hand bent there, and to which side.</summary>
    Vector2 bend;

    public int Count => places.Count;

    /// <summary>So much of the way will no longer be bent anew.</summary>
    public int Settled => stretch + 1;

    public void Begin(Vector2 at)
    {
        places.Clear();
        places.Add(at);
        stretch = before = 0;
        bend = default;
    }

    public void End() => places.Clear();

    /// <summary>
    /// A quick hand is seen only now and then. In between it bent as it did on both sides, or its rings would become
    /// too small. How it bent here is known only now, so the stretch before is bent anew, and with it the first one.
    /// </summary>
    public void GoOn(Vector2 to)
    {
        var here = places.Count - 1;
        var steps = (int)Vector2.Distance(places[here], to);
        if (steps == 0) return;
        var next = Bend(places[stretch], places[here], to);
        var common = Common(bend, next);
        if (before == 0) Lay(0, stretch, common);
        Lay(stretch, here, common);
        for (var i = 0; i < steps; i++) places.Add(to);
        Lay(here, here + steps, common);
        (before, stretch, bend) = (stretch, here, next);
    }

    /// <summary>As much of the way around a place, between two corners, as one arc can tell.</summary>
    public Arc Around(int at, int from, int to)
    {
        for (var reach = Reach; ; reach = reach * 2 / 3)
        {
            var first = Math.Max(from, Math.Min(at, to - reach) - reach);
            var arc = new Arc(places, first, Math.Min(to, first + 2 * reach));
            if (arc.Miss <= Room) return arc;
        }
    }

    /// <summary>At last, the end of the way.</summary>
    public int NextCorner(int at)
    {
        do at++;
        while (at < places.Count - 1 && !IsCorner(at));
        return at;
    }

    void Lay(int from, int to, Vector2 bend)
    {
        var (start, way) = (places[from], places[to] - places[from]);
        for (var i = from + 1; i < to; i++)
        {
            var part = (float)(i - from) / (to - from);
            places[i] = start + part * way - part * (1 - part) / 2 * way.LengthSquared() * bend;
        }
    }

    static Vector2 Bend(Vector2 from, Vector2 at, Vector2 to)
    {
        if (from == at) return default;
        var (before, after) = (at - from, to - at);
        var turn = Vector2.Normalize(after) - Vector2.Normalize(before);
        return turn / ((before.Length() + after.Length()) / 2);
    }

    /// <summary>None next to a straight stretch, and none where the hand changes sides.</summary>
    static Vector2 Common(Vector2 a, Vector2 b) =>
        Vector2.Dot(a, b) <= 0 ? default : a.LengthSquared() < b.LengthSquared() ? a : b;

    /// <summary>The hand turned all at once, and nowhere near by more.</summary>
    bool IsCorner(int at) => (IsSharp(at, Leg, 0.7f) || IsSharp(at, LongLeg, 0.55f))
        && Enumerable.Range(at - Leg, 2 * Leg + 1).MaxBy(Peak) == at;

    /// <summary>
    /// The hand turned by so many radians more than on either side; in a circle it turns everywhere. And it did so near
    /// by: the round of a "u" turns less there than further away.
    /// </summary>
    bool IsSharp(int at, int leg, float by)
    {
        var turn = Turn(at, leg);
        if (MathF.Abs(turn) < by || MathF.Abs(Turn(at, leg * 3 / 5)) < 0.85f * MathF.Abs(turn)) return false;
        int[] sides = [at - leg, at + leg];
        var turns = sides.Where(i => i >= leg && i + leg < places.Count).Select(i => Turn(i, leg)).ToList();
        // The stroke is short: a tick has a corner, the eye of a small face has none.
        if (turns.Count == 0) return leg == Leg;
        return MathF.Abs(turn - turns.Average()) >= by;
    }

    /// <summary>In radians, with a sign for each side.</summary>
    float Turn(int at, int leg)
    {
        var (from, to) = Legs(at, leg);
        return MathF.Atan2(from.X * to.Y - from.Y * to.X, Vector2.Dot(from, to));
    }

    /// <summary>
    /// How far the place stands out. Its turn would not tell: a hand that goes back the way it came turns as much next
    /// to the corner.
    /// </summary>
    float Peak(int at)
    {
        var (from, to) = Legs(at, Leg);
        return (to - from).Length();
    }

    /// <summary>How the hand came here and how it went on, for each step of the way.</summary>
    (Vector2 From, Vector2 To) Legs(int at, int leg)
    {
        leg = Math.Min(leg, Math.Min(at, places.Count - 1 - at));
        return leg < 5 ? default : ((Calm(at) - Calm(at - leg)) / leg, (Calm(at + leg) - Calm(at)) / leg);
    }

    /// <summary>The middle of a bit of the way. A single place may be a pixel of the window off.</summary>
    Vector2 Calm(int at)
    {
        var reach = Math.Min(3, Math.Min(at, places.Count - 1 - at));
        var sum = Vector2.Zero;
        for (var i = at - reach; i <= at + reach; i++) sum += places[i];
        return sum / (2 * reach + 1);
    }
}
