namespace Pictaro.Turns;

/// <summary>
/// Leads a line along the way of the hand. Its corners lie where the hand turned. In between it goes on in arcs, each
/// drawn after as much of the way as one arc can tell. So neither the tremble of the hand nor the coarse pixels of the
/// mouse can be seen, and a circle is as large as the hand made it.
/// </summary>
public sealed class SteadyHand(Action<Vector2> draw)
{
    /// <summary>An arc never tells more of the way on either side. All lengths are pixels of the canvas.</summary>
    const int Reach = 60;

    /// <summary>How far behind the hand a place is final.</summary>
    const int Final = 72;

    /// <summary>So far beside its arc the way may lie on average. In a small window no mouse tells it better.</summary>
    const float Room = 1.25f;

    /// <summary>From a corner to where one sees that the hand has turned. A blunt one takes longer.</summary>
    const int Leg = 12, LongLeg = 20;

    /// <summary>Where the hand was, a pixel apart.</summary>
    readonly List<Vector2> way = [];

    /// <summary>
    /// The places of the line, each with the corner before it and with how far it leads, both as steps of the way. A
    /// corner is there twice.
    /// </summary>
    readonly List<(int Corner, int End, Vector2 Place)> line = [];

    int drawn;

    /// <summary>How the line would end if the hand let go now.</summary>
    public IEnumerable<Vector2> Ahead => line.Skip(drawn).Select(step => step.Place);

    public void Begin(Vector2 at)
    {
        way.Clear();
        line.Clear();
        way.Add(at);
        line.Add((0, 0, at));
        drawn = 1;
    }

    public void Move(Vector2 to)
    {
        while (Vector2.Distance(way[^1], to) >= 1) way.Add(way[^1] + Vector2.Normalize(to - way[^1]));
        Plan(to);
        while (drawn < line.Count && line[drawn].End + Final < way.Count) draw(line[drawn++].Place);
    }

    /// <summary>The line ends exactly where the hand lets go. A replay may have left the pen down without any.</summary>
    public void End(Vector2 at)
    {
        if (way.Count == 0) return;
        Move(at);
        while (drawn < line.Count) draw(line[drawn++].Place);
        way.Clear();
    }

    void Plan(Vector2 hand)
    {
        line.RemoveRange(drawn, line.Count - drawn);
        var end = way.Count - 1;
        var (corner, at, _) = line[^1];
        while (at < end)
        {
            var next = NextCorner(at);
            while (at < next) at = Follow(at, corner, next);
            if (next == end) break;
            var place = (Around(at, corner, at).At(at) + Around(at, at, NextCorner(at)).At(at)) / 2;
            corner = at;
            line.AddRange([(at, at, place), (at, at, place)]);
        }
        if (hand != line[^1].Place) line.Add((corner, end, hand));
    }

    /// <summary>Goes on by one place between two corners, and says how far on the way that is.</summary>
    int Follow(int at, int from, int to)
    {
        var arc = Around(at, from, to);
        var step = Math.Max(1, arc.Length / 6);
        var next = at + step * 3 / 2 < to ? at + step : to;
        line.Add((from, next, arc.Handle(at, next)));
        return next;
    }

    /// <summary>As much of the way around a place as one arc can tell.</summary>
    Arc Around(int at, int from, int to)
    {
        for (var reach = Reach; ; reach = reach * 2 / 3)
        {
            var first = Math.Max(from, Math.Min(at, to - reach) - reach);
            var arc = new Arc(way, first, Math.Min(to, first + 2 * reach));
            if (arc.Miss <= Room) return arc;
        }
    }

    /// <summary>At last, the end of the way.</summary>
    int NextCorner(int at)
    {
        do at++;
        while (at < way.Count - 1 && !IsCorner(at));
        return at;
    }

    /// <summary>The hand turned all at once, and nowhere near by more.</summary>
    bool IsCorner(int at) => (StandsOut(at, Leg, 0.7f) || IsBlunt(at))
        && Enumerable.Range(at - Leg, 2 * Leg + 1).MaxBy(i => Turn(i, Leg)) == at;

    /// <summary>As from a wall to a roof. The round of a "u" turns less near by than further away.</summary>
    bool IsBlunt(int at) => StandsOut(at, LongLeg, 0.55f) && Turn(at, Leg) > 0.8f * Turn(at, LongLeg);

    /// <summary>The hand turned by so many radians more than on either side. In a circle it turns everywhere.</summary>
    bool StandsOut(int at, int leg, float by)
    {
        var turn = Turn(at, leg);
        if (turn < by) return false;
        int[] sides = [at - leg, at + leg];
        var bends = sides.Where(i => i >= leg && i + leg < way.Count).Select(i => Turn(i, leg)).ToList();
        // The stroke is short: a tick has a corner, the eye of a small face has none.
        if (bends.Count == 0) return leg == Leg;
        return turn - bends.Average() >= by;
    }

    float Turn(int at, int leg)
    {
        leg = Math.Min(leg, Math.Min(at, way.Count - 1 - at));
        if (leg < 5) return 0;
        var (from, to) = (Calm(at) - Calm(at - leg), Calm(at + leg) - Calm(at));
        return MathF.Abs(MathF.Atan2(from.X * to.Y - from.Y * to.X, Vector2.Dot(from, to)));
    }

    /// <summary>The middle of a bit of the way. A single place may be a pixel of the window off.</summary>
    Vector2 Calm(int at)
    {
        var reach = Math.Min(3, Math.Min(at, way.Count - 1 - at));
        var sum = Vector2.Zero;
        for (var i = at - reach; i <= at + reach; i++) sum += way[i];
        return sum / (2 * reach + 1);
    }
}
