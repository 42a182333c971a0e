namespace Pictaro.Turns;

/// <summary>
/// Leads a line along the way of the hand. Its corners lie where the hand turned. In between it goes on in arcs, each
/// drawn after as much of the way as one arc can tell. So neither the tremble of the hand nor the coarse pixels of the
/// mouse can be seen, and a circle is as large as the hand made it.
/// </summary>
public sealed class SteadyHand(Action<Vector2> draw)
{
    /// <summary>So many pixels of the canvas behind what is settled of the way a place is final.</summary>
    const int Final = 72;

    readonly Way way = new();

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
        way.Begin(at);
        line.Clear();
        line.Add((0, 0, at));
        drawn = 1;
    }

    public void Move(Vector2 to)
    {
        way.GoOn(to);
        Plan(to);
        while (drawn < line.Count && line[drawn].End + Final < way.Settled) draw(line[drawn++].Place);
    }

    /// <summary>The line ends exactly where the hand lets go. A replay may have left the pen down without any.</summary>
    public void End(Vector2 at)
    {
        if (way.Count == 0) return;
        Move(at);
        while (drawn < line.Count) draw(line[drawn++].Place);
        way.End();
    }

    void Plan(Vector2 hand)
    {
        line.RemoveRange(drawn, line.Count - drawn);
        var end = way.Count - 1;
        var (corner, at, _) = line[^1];
        while (at < end)
        {
            var next = way.NextCorner(at);
            while (at < next) at = Follow(at, corner, next);
            if (next == end) break;
            // Where the hand turned, the arcs on both sides tell better than the mouse.
            var (before, after) = (way.Around(at, corner, at), way.Around(at, at, way.NextCorner(at)));
            var place = (before.At(at) + after.At(at)) / 2;
            corner = at;
            line.AddRange([(at, at, place), (at, at, place)]);
        }
        if (hand != line[^1].Place) line.Add((corner, end, hand));
    }

    /// <summary>Goes on by one place between two corners, and says how far on the way that is.</summary>
    int Follow(int at, int from, int to)
    {
        var arc = way.Around(at, from, to);
        var step = Math.Max(1, arc.Length / 6);
        // What would be left over is not worth a place of its own.
        var next = at + step * 3 / 2 < to ? at + step : to;
        line.Add((from, next, arc.Handle(at, next)));
        return next;
    }
}
