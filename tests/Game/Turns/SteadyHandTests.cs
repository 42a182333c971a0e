using Pictaro.Turns;

namespace Game.Tests.Turns;

/// <summary>
/// What becomes of the way of a hand that trembles, told in the coarse pixels of a small window. All lengths are pixels
/// of the canvas.
/// </summary>
public sealed class SteadyHandTests
{
    static readonly Vector2 middle = new(400.3f, 300.6f);

    /// <summary>From one report of the mouse to the next, for a slow hand and a quick one.</summary>
    [Theory, InlineData(1), InlineData(7), InlineData(20)]
    public void Corners_stay_where_they_are_and_what_lies_between_is_smooth(int step)
    {
        Vector2[][] cornered =
        [
            // A star.
            [.. Enumerable.Range(0, 6).Select(i => middle + 150 * Turned(0.8f * MathF.PI * i + 0.1f))],
            // A house. Where the roof begins, the hand turns by much less than at the tips of a star.
            [new(100, 400), new(100, 200), new(250, 80), new(400, 200), new(400, 400)],
            // Grass, teeth, the edge of a saw.
            [.. Enumerable.Range(0, 12).Select(i => new Vector2(100 + i * 15, 100 + i % 2 * 13))],
            // Shading: the hand goes back nearly the way it came.
            [.. Enumerable.Range(0, 12).Select(i => new Vector2(100 + i % 2 * 200, 100 + i * 6))],
        ];
        foreach (var corners in cornered)
        {
            var line = Draw(step, corners);
            Assert.All(corners, corner => Assert.InRange(line.Min(place => Vector2.Distance(place, corner)), 0, 2));
        }

        var sides = Draw(step, middle, middle + 500 * Turned(0.3f))
            .Select(place => Vector2.Dot(place - middle, Turned(0.3f + MathF.PI / 2))).ToList();
        Assert.InRange(sides.Max() - sides.Min(), 0, 1.6f);

        // The eye of a small face, letters, a head, a sun. What a mouse tells of them in less than ten places is none.
        Assert.All([10, 18, 30, 46, 150], radius =>
        {
            if (radius * MathF.Tau >= 10 * step) Assert.InRange(OffCircle(radius, step), 0, 1.6f);
        });
    }

    [Fact]
    public void A_large_ring_is_round_however_far_the_hand_gets_between_two_reports() =>
        Assert.InRange(OffCircle(150, 90), 0, 3);

    /// <summary>Water, curly hair. A corner is there twice.</summary>
    [Theory, InlineData(2), InlineData(7)]
    public void Small_waves_have_no_points(int step)
    {
        List<Vector2> places = [];
        var hand = new SteadyHand(places.Add);
        hand.Begin(default);
        const float size = 14, end = size * 10 * MathF.PI;
        for (var x = step; x < end; x += step) hand.Move(Seen(new(x, size * MathF.Sin(x / size)), x));
        hand.End(new(end, 0));
        Assert.Equal(places.Distinct(), places);
    }

    [Fact]
    public void What_is_foreseen_is_what_comes_if_the_hand_lets_go()
    {
        List<Vector2> drawn = [];
        var hand = new SteadyHand(drawn.Add);
        hand.Begin(default);
        for (var i = 1; i < 60; i++) hand.Move(new(i * 5, i % 20 * 9));
        Vector2[] all = [.. drawn, .. hand.Ahead];
        hand.End(all[^1]);
        Assert.Equal(all, drawn);
    }

    /// <summary>How far from where it should be a circle is at its worst place, its closing included.</summary>
    static float OffCircle(float radius, int step)
    {
        var all = (int)MathF.Ceiling(radius * MathF.Tau / step);
        var circle = Enumerable.Range(0, all + 1).Select(i => middle + radius * Turned(i * MathF.Tau / all)).ToArray();
        return Draw(step, circle).Max(place => MathF.Abs(Vector2.Distance(place, middle) - radius));
    }

    static Vector2 Turned(float angle) => new(MathF.Cos(angle), MathF.Sin(angle));

    /// <summary>The line of a hand that goes from corner to corner.</summary>
    static List<Vector2> Draw(int step, params Vector2[] corners)
    {
        List<Vector2> ink = [];
        var line = new DrawingPoints();
        var hand = new SteadyHand(place => ink.AddRange(line.GetInterpolatedPositions(place)));
        var way = 0f;
        line.InitPoints(Seen(corners[0], way));
        hand.Begin(Seen(corners[0], way));
        for (var i = 1; i < corners.Length; i++)
        {
            var steps = MathF.Ceiling(Vector2.Distance(corners[i - 1], corners[i]) / step);
            for (var k = 1; k <= steps; k++)
                hand.Move(Seen(Vector2.Lerp(corners[i - 1], corners[i], k / steps), way += step));
        }
        hand.End(Seen(corners[^1], way));
        ink.AddRange(line.GetLastPositions());
        return ink;
    }

    static Vector2 Seen(Vector2 hand, float way)
    {
        const int pixel = 2;
        hand += 0.4f * new Vector2(MathF.Sin(way / 11), MathF.Cos(way / 13));
        return new Vector2(MathF.Round(hand.X / pixel), MathF.Round(hand.Y / pixel)) * pixel;
    }
}
