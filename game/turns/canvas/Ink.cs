namespace Pictaro.Turns;

/// <summary>
/// Paints with a round pen. Within a stroke every pixel is covered once, by whatever comes nearest to it, so a line
/// drawn in a thousand small pieces looks as if drawn in one go: no thicker edges or darker spots where the pieces
/// overlap. The same points always give the same pixels, and a piece costs the same in the first stroke as in the last.
/// </summary>
public sealed class Ink
{
    /// <summary>The widest pen that any drawing was made with. Tracks from elsewhere may ask for more.</summary>
    const float LargestSize = DrawingToolSettings.DEFAULT_SIZE;

    const int Full = 255;
    static readonly int Lanes = Vector<int>.Count;
    static readonly Vector<float> LaneCentres = new(
        [.. Enumerable.Range(0, Vector<float>.Count).Select(i => i + 0.5f)]);

    readonly RenderTarget picture;
    readonly int[] covers;
    readonly int stride;
    int stroke;
    int opacity;
    float reach;
    uint colour;

    public Ink(RenderTarget picture)
    {
        this.picture = picture;
        stride = (picture.Width + Lanes - 1) / Lanes * Lanes;
        covers = new int[stride * picture.Height];
    }

    /// <summary>Begins a stroke. Its size is the width of the line in pixels.</summary>
    public void Begin(float size, Color color)
    {
        // The number of the stroke stands above its cover in each pixel, so nothing has to be wiped between two
        // strokes.
        if ((stroke += Full + 1) > int.MaxValue - 2 * Full)
        {
            Array.Clear(covers);
            stroke = Full + 1;
        }
        reach = Math.Clamp(size, 0, LargestSize) / 2 + 0.5f;
        var solid = (SKColor)color;
        colour = (uint)solid.WithAlpha(Full);
        opacity = size > 0 ? solid.Alpha : 0;
    }

    /// <summary>Goes on through these points, with round ends. A single one gives a dot.</summary>
    public void Draw(ReadOnlySpan<Vector2> points)
    {
        if (points.IsEmpty || opacity == 0) return;
        var (min, max) = (points[0], points[0]);
        for (var i = 0; i < points.Length; i++)
        {
            if (i > 0 || points.Length == 1) Piece(points[Math.Max(0, i - 1)], points[i]);
            (min, max) = (Vector2.Min(min, points[i]), Vector2.Max(max, points[i]));
        }
        picture.Touched(Rect.Between(min, max).Grow(reach));
    }

    void Piece(Vector2 from, Vector2 to)
    {
        var way = to - from;
        var length = way.LengthSquared();
        var (wayX, wayY, shorter) =
            (new Vector<float>(way.X), new Vector<float>(way.Y), new Vector<float>(length > 0 ? 1 / length : 0));
        var (edge, full, half) = (new Vector<float>(reach), new Vector<float>(opacity), new Vector<float>(0.5f));
        var (number, solid) = (new Vector<int>(stroke), new Vector<int>(stroke + Full));
        var top = Math.Max(0, (int)(MathF.Min(from.Y, to.Y) - reach));
        var bottom = Math.Min(picture.Height - 1, (int)(MathF.Max(from.Y, to.Y) + reach));
        for (var y = top; y <= bottom; y++)
        {
            var (left, right) = PartOfRow(from, way, y + 0.5f - from.Y);
            ref var row = ref covers[y * stride];
            var dy = new Vector<float>(y + 0.5f - from.Y);
            for (var x = left / Lanes * Lanes; x < right; x += Lanes)
            {
                var before = Vector.LoadUnsafe(ref row, (nuint)x);
                if (before == solid) continue;

                // The distance of each pixel to the nearest point of the piece.
                var dx = LaneCentres + new Vector<float>(x - from.X);
                var along = Vector.Min(Vector.Max((dx * wayX + dy * wayY) * shorter, Vector<float>.Zero),
                    Vector<float>.One);
                var (offX, offY) = (dx - along * wayX, dy - along * wayY);
                var distance = Vector.SquareRoot(offX * offX + offY * offY);
                var cover = Vector.ConvertToInt32(
                    Vector.Min(Vector.Max(edge - distance, Vector<float>.Zero), Vector<float>.One) * full + half);
                if (cover == Vector<int>.Zero) continue;

                var after = Vector.Max(before, cover + number);
                if (after == before) continue;
                after.StoreUnsafe(ref row, (nuint)x);
                var pixels = picture.Pixels.Slice(y * picture.Width + x, Math.Min(Lanes, picture.Width - x));
                if (after == solid) pixels.Fill(colour);
                else Mix(pixels, before, after);
            }
        }
    }

    /// <summary>The part of a row of pixels that the piece can touch.</summary>
    (int Left, int Right) PartOfRow(Vector2 from, Vector2 way, float y)
    {
        var (first, last) = (0f, 1f);
        if (way.Y != 0) (first, last) = (Math.Clamp((y - reach) / way.Y, 0, 1), Math.Clamp((y + reach) / way.Y, 0, 1));
        var (a, b) = (from.X + first * way.X, from.X + last * way.X);
        return (Math.Max(0, (int)(MathF.Min(a, b) - reach)), Math.Min(picture.Width,
            (int)(MathF.Max(a, b) + reach) + 1));
    }

    void Mix(Span<uint> pixels, Vector<int> before, Vector<int> after)
    {
        Span<int> old = stackalloc int[Lanes], now = stackalloc int[Lanes];
        before.CopyTo(old);
        after.CopyTo(now);
        for (var i = 0; i < pixels.Length; i++)
            if (now[i] > old[i])
                Cover(ref pixels[i], Math.Max(0, old[i] - stroke), now[i] - stroke);
    }

    /// <summary>Raises the cover of one pixel. What shone through it so far is known from the pixel itself.</summary>
    void Cover(ref uint pixel, int before, int after)
    {
        if (after == Full)
        {
            pixel = colour;
            return;
        }
        var (more, all) = (after - before, Full - before);
        if (more == 0) return;
        uint mixed = 0;
        for (var shift = 0; shift < 32; shift += 8)
        {
            var (old, ink) = ((int)(pixel >> shift & Full), (int)(colour >> shift & Full));
            mixed |= (uint)((old * (all - more) + ink * more + all / 2) / all) << shift;
        }
        pixel = mixed;
    }
}
