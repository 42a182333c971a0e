/*
 * Paints placed glyphs in runs: Draw gathers ids and positions while face, size and colour stay
 * the same, and Flush paints them as one text blob and empties the lists. Pictures bypass the
 * lists and are drawn at once. Lists and paint are static, so calls to Draw must not overlap.
 */
namespace Vaelo;

static class TextPainter
{
    static readonly List<ushort> ids = [];
    static readonly List<SKPoint> places = [];
    static readonly SKPaint paint = new() { IsAntialias = true };

    /// <summary>Draws glyphs, those that belong together in one go.</summary>
    public static void Draw(Painter p, IReadOnlyList<PlacedGlyph> glyphs, Vector2 origin, Color color,
        int visibleCharacters = int.MaxValue, int fadingCharacters = 0, Func<int, Vector2>? offset = null)
    {
        PlacedGlyph first = default;
        var firstColor = color;
        foreach (var placed in glyphs)
        {
            var glyph = placed.Glyph;
            if (glyph.Index >= visibleCharacters) continue;
            // With 10 visible and 3 fading, index 9 gets 1/4, index 8 gets 2/4, and index 6 or
            // lower gets 1.
            var strength = Math.Min(1, (visibleCharacters - glyph.Index) / (fadingCharacters + 1f));
            var faded = color with { A = color.A * strength };
            var shift = offset?.Invoke(glyph.Index) ?? default;
            // Placed positions count y downwards, so a positive shift.Y moves the glyph up.
            var at = origin + new Vector2(placed.X + shift.X, placed.Y - shift.Y) + glyph.Offset * placed.Size;
            if (glyph.Face == null)
            {
                if (glyph.Style.Sprite != null) DrawSprite(p, placed, at, faded.A);
                continue;
            }
            if (glyph.Face != first.Glyph.Face || placed.Size != first.Size
                || glyph.Style.Color != first.Glyph.Style.Color || faded != firstColor)
            {
                // Must come before first is replaced, as the gathered run needs its own face and
                // colour. At the first glyph the lists are empty and nothing is drawn.
                Flush(p, first, firstColor);
                first = placed;
                firstColor = faded;
            }
            ids.Add(glyph.Id);
            places.Add(new(at.X, at.Y));
        }
        Flush(p, first, firstColor);
    }

    static void Flush(Painter p, in PlacedGlyph like, Color color)
    {
        if (ids.Count == 0) return;
        using var builder = new SKTextBlobBuilder();
        builder.AddPositionedRun(CollectionsMarshal.AsSpan(ids), like.Glyph.Face!.At(like.Size),
            CollectionsMarshal.AsSpan(places));
        using var blob = builder.Build();
        // A style's own colour replaces the text's, but the alphas multiply, so fading still
        // shows.
        paint.ColorF = like.Glyph.Style.Color is { } own ? own with { A = own.A * color.A } : color;
        if (blob != null) p.Canvas.DrawText(blob, 0, 0, paint);
        ids.Clear();
        places.Clear();
    }

    /// <summary>As high as the size, in the middle of the capitals.</summary>
    static void DrawSprite(Painter p, in PlacedGlyph placed, Vector2 at, float alpha)
    {
        // At size 40 the middle is 14 above the base line, so the picture reaches from 34 above to
        // 6 below.
        var middle = at.Y - TextLayout.CapHeight / 2 * placed.Size;
        SpriteSheet.Resolve(placed.Glyph.Style.Sprite!)?.Draw(p,
            new(at.X, middle - placed.Size / 2, placed.Width, placed.Size), Color.White.WithAlpha(alpha));
    }
}
