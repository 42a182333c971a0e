namespace Pictaro.Turns;

/// <summary>
/// Makes a smooth line of the places where the pen was seen: curves from the middle between two places to the next
/// middle, with the places themselves as handles.
/// </summary>
public sealed class DrawingPoints
{
    /// <summary>How far the straight pieces of a curve may lie beside it, in pixels.</summary>
    const float Tolerance = 0.2f;

    const int MostPieces = 16;

    readonly Vector2[] curve = new Vector2[MostPieces + 1];

    /// <summary>The last place and the one before.</summary>
    public Vector2 LastPoint { get; private set; }
    public Vector2 LastlastPoint { get; private set; }

    /// <summary>A stroke is under way.</summary>
    public bool IsOpen { get; private set; }

    /// <summary>Where the line ends so far.</summary>
    public Vector2 End => VectorUtils.MidPoint(LastPoint, LastlastPoint);

    public void InitPoints(Vector2 point)
    {
        LastPoint = LastlastPoint = point;
        IsOpen = true;
    }

    public void Clear() => IsOpen = false;

    /// <summary>Takes the next place and gives the points by which the line grows, valid until the next call.</summary>
    public ReadOnlySpan<Vector2> GetInterpolatedPositions(Vector2 point)
    {
        var (from, to) = (End, VectorUtils.MidPoint(point, LastPoint));
        var bend = (from - 2 * LastPoint + to).Length();
        var pieces = Math.Clamp((int)MathF.Ceiling(MathF.Sqrt(bend / (4 * Tolerance))), 1, MostPieces);
        for (var i = 0; i <= pieces; i++)
        {
            var t = (float)i / pieces;
            curve[i] = (1 - t) * (1 - t) * from + 2 * t * (1 - t) * LastPoint + t * t * to;
        }
        (LastlastPoint, LastPoint) = (LastPoint, point);
        return curve.AsSpan(0, pieces + 1);
    }

    /// <summary>The whole line through these places.</summary>
    public static List<Vector2> GetInterpolatedPositions(IReadOnlyList<Vector2> places)
    {
        if (places.Count == 0) return [];
        var line = new DrawingPoints();
        line.InitPoints(places[0]);
        return line.Foresee(places);
    }

    /// <summary>What would be missing if the line went on through these places and ended. It does not go there yet.</summary>
    public List<Vector2> Foresee(IEnumerable<Vector2> places)
    {
        var line = new DrawingPoints { LastPoint = LastPoint, LastlastPoint = LastlastPoint };
        List<Vector2> points = [End];
        foreach (var place in places) points.AddRange(line.GetInterpolatedPositions(place));
        return [.. points, line.LastPoint];
    }

    /// <summary>What is still missing between the line and the last place.</summary>
    public ReadOnlySpan<Vector2> GetLastPositions()
    {
        (curve[0], curve[1]) = (End, LastPoint);
        return curve.AsSpan(0, 2);
    }
}
