/*
 * Names common anchor pairs and adds helpers that measure and align boxes. GetWorldRect turns the
 * corners of a box into a rectangle with y downwards; AlignEdges compares two of these and returns
 * a way with y upwards again. It moves nothing, so the caller has to apply the result. The canvas
 * helpers climb to the topmost object and accept it only if it is the root canvas.
 */
namespace Corvane.Ui;

public enum Edge { Left, Right, Top, Bottom }

/// <summary>A pair of anchors, each part kept between 0 and 1.</summary>
public readonly record struct MinMax
{
    public MinMax(Vector2 min, Vector2 max) =>
        (Min, Max) = (Vector2.Clamp(min, Vector2.Zero, Vector2.One), Vector2.Clamp(max, Vector2.Zero, Vector2.One));

    public MinMax(float minx, float miny, float maxx, float maxy) : this(new(minx, miny), new(maxx, maxy)) { }

    public Vector2 Min { get; }
    public Vector2 Max { get; }
}

/// <summary>Anchors by name.</summary>
public static class Anchors
{
    /// <summary>
    /// The numbers are min x, min y, max x and max y, with y upwards, so 1 is the top. Equal values
    /// on an axis pin the box to a point; 0 and 1 stretch it.
    /// </summary>
    public static readonly MinMax TopLeft = new(0, 1, 0, 1);
    public static readonly MinMax TopCenter = new(0.5f, 1, 0.5f, 1);
    public static readonly MinMax TopRight = new(1, 1, 1, 1);
    public static readonly MinMax TopStretch = new(0, 1, 1, 1);
    public static readonly MinMax MiddleLeft = new(0, 0.5f, 0, 0.5f);
    public static readonly MinMax TrueCenter = new(0.5f, 0.5f, 0.5f, 0.5f);
    /// <summary>
    /// Static fields are set in the order of the text, so the field copied here must stand above
    /// this one; otherwise the copy would be all zeros, the lower left.
    /// </summary>
    public static readonly MinMax MiddleCenter = TrueCenter;
    public static readonly MinMax MiddleRight = new(1, 0.5f, 1, 0.5f);
    public static readonly MinMax MiddleStretch = new(0, 0.5f, 1, 0.5f);
    public static readonly MinMax BottomLeft = new(0, 0, 0, 0);
    public static readonly MinMax BottomCenter = new(0.5f, 0, 0.5f, 0);
    public static readonly MinMax BottomRight = new(1, 0, 1, 0);
    public static readonly MinMax BottomStretch = new(0, 0, 1, 0);
    public static readonly MinMax StretchLeft = new(0, 0, 0, 1);
    public static readonly MinMax StretchCenter = new(0.5f, 0, 0.5f, 1);
    public static readonly MinMax StretchRight = new(1, 0, 1, 1);
    public static readonly MinMax TrueStretch = new(0, 0, 1, 1);
    public static readonly MinMax StretchStretch = TrueStretch;
}

public static class CvRectTransformExtensions
{
    /// <summary>The rectangle on the canvas with y turned round, so that the top is the smaller value.</summary>
    public static Rect GetWorldRect(this Box box)
    {
        Span<Vector2> corners = stackalloc Vector2[4];
        box.WorldCorners(corners);
        var (bottomLeft, topLeft, topRight) = (corners[0], corners[1], corners[2]);
        // A box that reaches from 10 up to 30 gets a y of -30 and a height of 20, so its lower
        // edge is at -10.
        return new(topLeft.X, -topLeft.Y, topRight.X - topLeft.X, topLeft.Y - bottomLeft.Y);
    }

    /// <summary>
    /// Anchors outside 0 to 1 come back clamped, so writing them back can change the box.
    /// </summary>
    public static MinMax GetAnchors(this Box box) => new(box.AnchorMin, box.AnchorMax);

    public static void SetAnchors(this Box box, MinMax anchors) =>
        (box.AnchorMin, box.AnchorMax) = (anchors.Min, anchors.Max);

    public static Box? GetParent(this Box box) => box.Owner.Parent?.Box;

    public static float GetWidth(this Box box) => box.Width;

    public static float GetHeight(this Box box) => box.Height;

    public static Vector2 GetSize(this Box box) => box.Size;

    /// <summary>
    /// Calls the box's own method that takes two numbers, not this one again.
    /// </summary>
    public static void SetSize(this Box box, Vector2 size) => box.SetSize(size.X, size.Y);

    public static Vector2 GetLeft(this Box box) => new(box.OffsetMin.X, box.Position.Y);

    public static Vector2 GetRight(this Box box) => new(box.OffsetMax.X, box.Position.Y);

    public static Vector2 GetTop(this Box box) => new(box.Position.X, box.OffsetMax.Y);

    public static Vector2 GetBottom(this Box box) => new(box.Position.X, box.OffsetMin.Y);

    /// <summary>
    /// The canvas that the box lies on. There is one for the whole screen, so it is the root canvas too.
    /// </summary>
    public static SceneObject? GetParentCanvas(this Box box) => GetRootCanvas(box);

    public static Box? GetParentCanvasRectTransform(this Box box) => GetRootCanvas(box)?.Box;

    public static SceneObject? GetRootCanvas(this Box box)
    {
        var at = box.Owner;
        while (at.Parent is { } above) at = above;
        // A tree with any other object at its top, such as one not attached to the canvas, gives
        // null.
        return at == CanvasRoot.Root ? at : null;
    }

    public static Box? GetRootCanvasRectTransform(this Box box) => GetRootCanvas(box)?.Box;

    /// <summary>The way on the canvas that brings an edge of this box onto the same edge of the other.</summary>
    public static Vector2 AlignEdges(this Box box, Box other, Edge edge) => box.AlignEdges(other, edge, edge);

    public static Vector2 AlignEdges(this Box box, Box other, Edge myEdge, Edge otherEdge)
    {
        var (own, theirs) = (box.GetWorldRect(), other.GetWorldRect());
        var there = At(theirs, otherEdge);
        // Y is subtracted the other way round, because the rectangles count downwards and the
        // result upwards: an own top of -30 and another of -50 give 20, a move up. Both edges must
        // belong to the same axis, as nothing here checks it.
        return myEdge switch
        {
            Edge.Left or Edge.Right => new(there - At(own, myEdge), 0),
            Edge.Top or Edge.Bottom => new(0, At(own, myEdge) - there),
            _ => Vector2.Zero,
        };
    }

    static float At(Rect rect, Edge edge) => edge switch
    {
        Edge.Left => rect.X,
        Edge.Right => rect.XMax,
        Edge.Top => rect.Y,
        Edge.Bottom => rect.YMax,
        _ => 0,
    };
}
