namespace Pictaro.Turns;

/// <summary>
/// A softer line than that of <see cref="DrawingPoints"/>, which lags behind the pen: each place is averaged with those
/// before it, and cubic curves join the averages.
/// </summary>
public sealed class CubicSmoother(Vector2 start)
{
    const float NewestShare = 0.345f;

    /// <summary>A piece of a curve counts as straight when its handles lie no further beside it, in pixels.</summary>
    const float Tolerance = 1;
    const int CurveRecursionLimit = 32;

    Vector2 before = start, from = start, to = start;

    /// <summary>
    /// Takes the next place and gives the points by which the line grows; it ends at the average before this one.
    /// </summary>
    public List<Vector2> GetSmoothedPointsCubic(Vector2 point)
    {
        var after = Vector2.Lerp(to, point, NewestShare);
        List<Vector2> points = [from];
        Divide(points, from, from + (to - before) / 4, to - (after - from) / 4, to, 0);
        (before, from, to) = (from, to, after);
        return points;
    }

    static void Divide(List<Vector2> points, Vector2 a, Vector2 b, Vector2 c, Vector2 d, int depth)
    {
        if (depth == CurveRecursionLimit || Distance(b, a, d) + Distance(c, a, d) <= Tolerance)
        {
            points.Add(d);
            return;
        }
        var (ab, bc, cd) = (VectorUtils.MidPoint(a, b), VectorUtils.MidPoint(b, c), VectorUtils.MidPoint(c, d));
        var (abc, bcd) = (VectorUtils.MidPoint(ab, bc), VectorUtils.MidPoint(bc, cd));
        var middle = VectorUtils.MidPoint(abc, bcd);
        Divide(points, a, ab, abc, middle, depth + 1);
        Divide(points, middle, bcd, cd, d, depth + 1);
    }

    /// <summary>Of a point from the stretch between two others.</summary>
    static float Distance(Vector2 point, Vector2 start, Vector2 end)
    {
        var way = end - start;
        var part = way == default ? 0 : Math.Clamp(Vector2.Dot(point - start, way) / way.LengthSquared(), 0, 1);
        return Vector2.Distance(point, start + part * way);
    }
}
