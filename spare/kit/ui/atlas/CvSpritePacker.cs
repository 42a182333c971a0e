/*
 * Packs rectangles into a bin, and textures into one larger texture, by keeping a list of free
 * rectangles. ScoreRect tries a size in the corner of each free one and returns the best place;
 * PlaceRect then cuts that place out of the free list, and SplitFreeNode and PruneFreeList keep
 * the list complete and short. PackTextures drives this with images and starts again on a larger
 * bin whenever one finds no room. Init empties the bin for another use.
 */
namespace Corvane.Ui;

public enum FreeRectChoiceHeuristic
{
    RectBestShortSideFit,
    RectBestLongSideFit,
    RectBestAreaFit,
    RectBottomLeftRule,
    RectContactPointRule,
}

/// <summary>
/// Places rectangles in a bin. It knows all largest free rectangles, which may overlap; y grows upwards.
/// </summary>
public sealed class CvSpritePacker
{
    public CvSpritePacker(int width, int height, bool rotations = true) => Init(width, height, rotations);

    public int BinWidth { get; private set; }
    public int BinHeight { get; private set; }
    public bool AllowRotations { get; private set; }
    public List<Rect> UsedRectangles { get; } = [];
    public List<Rect> FreeRectangles { get; } = [];

    public void Init(int width, int height, bool rotations = true)
    {
        (BinWidth, BinHeight) = (width, height);
        AllowRotations = rotations;
        UsedRectangles.Clear();
        FreeRectangles.Clear();
        // At first the whole bin is one free rectangle.
        FreeRectangles.Add(new(0, 0, width, height));
    }

    /// <summary>A rectangle without height when there is no room.</summary>
    public Rect Insert(int width, int height, FreeRectChoiceHeuristic method)
    {
        // Without room the place is the default rectangle, whose height of zero tells the caller
        // so. A turned rectangle comes back with its sides exchanged.
        var place = ScoreRect(width, height, method).Place;
        if (place.Height > 0) PlaceRect(place);
        return place;
    }

    /// <summary>Places whichever fits best, again and again. What finds no room stays in the first list.</summary>
    public void Insert(List<Rect> rects, List<Rect> dst, FreeRectChoiceHeuristic method)
    {
        dst.Clear();
        while (rects.Count > 0)
        {
            // Scored anew in each round, because a placement changes the free list. The results in
            // dst therefore follow the order of placement, not that of the input.
            var (index, best) = rects.Select(size => ScoreRect((int)size.Width, (int)size.Height, method))
                .Index().MinBy(scored => scored.Item.Score);
            // Sizes without room carry the highest score, so when the best has no place, none of
            // the others has one.
            if (best.Place == default) return;
            PlaceRect(best.Place);
            dst.Add(best.Place);
            rects.RemoveAt(index);
        }
    }

    /// <summary>
    /// The used share of the bin: one 5 by 5 rectangle in a 10 by 10 bin gives 0.25. Products are
    /// taken as long, since 65536 by 65536 would overflow an int.
    /// </summary>
    public float Occupancy() =>
        (float)UsedRectangles.Sum(used => (long)used.Width * (long)used.Height) / ((long)BinWidth * BinHeight);

    /// <summary>
    /// Packs the images into the target. Their places are parts of its size; none when they do not fit.
    /// </summary>
    public static Rect[]? PackTextures(Texture target, IReadOnlyList<Texture?> images, int padding, int maxSize)
    {
        // The area without padding is a lower bound that saves useless tries. For an area of 100
        // the size grows from 4 by 4 over 8 by 4 and 8 by 8 to 16 by 8.
        var area = images.OfType<Texture>().Sum(image => (long)image.Width * image.Height);
        var (width, height) = (4, 4);
        while ((long)width * height < area) (width, height) = Grow(width, height);
        return width > maxSize || height > maxSize
            ? null : PackTextures(target, images, width, height, padding, maxSize);
    }

    /// <summary>The same from a size on, which grows until all fit.</summary>
    public static Rect[]? PackTextures(
        Texture target, IReadOnlyList<Texture?> images, int width, int height, int padding, int maxSize)
    {
        if (width > maxSize && height > maxSize) return null;
        if (width > maxSize || height > maxSize) (width, height) = (height, width);
        // Not rotated, because the pixels are copied as they stand.
        var packer = new CvSpritePacker(width, height, rotations: false);
        var places = new Rect[images.Count];
        foreach (var (i, image) in images.Index())
        {
            // A missing image keeps its index and gets an empty place, so the results still match
            // the list of images.
            if (image == null) continue;
            if (packer.Reserve(image, padding) is not { } place)
            {
                (width, height) = Grow(width, height);
                // All images are placed again from the beginning, as the places found belong to
                // the smaller bin.
                return PackTextures(target, images, width, height, padding, maxSize);
            }
            // The place has the size of the image alone; its padding stays free to the right and
            // above.
            places[i] = new(place.X, place.Y, image.Width, image.Height);
        }
        // The target is first touched here, when all images have a place, so a failed try does not
        // resize it.
        target.Resize(width, height);
        foreach (var (image, place) in images.Zip(places))
            if (image != null)
                target.SetPixels((int)place.X, (int)place.Y, image);
        target.Apply();
        // An image of 32 by 16 at (64, 0) in a texture of 128 by 64 becomes (0.5, 0, 0.25, 0.25).
        return [.. places.Select(at => new Rect(at.X / width, at.Y / height, at.Width / width, at.Height / height))];
    }

    /// <summary>
    /// Doubles the shorter side, and the width when both are equal. The minimum of 1 lets a side of
    /// zero grow at all.
    /// </summary>
    static (int, int) Grow(int width, int height) =>
        width <= height ? (Math.Max(1, width * 2), height) : (width, Math.Max(1, height * 2));

    /// <summary>With as much of the padding as there is room for.</summary>
    Rect? Reserve(Texture image, int padding)
    {
        // From full padding down to none, so that an image can still sit against the edge of the
        // bin. A try that fails changes nothing, which allows the next one.
        foreach (var (right, above) in new[] { (padding, padding), (padding, 0), (0, padding), (0, 0) })
        {
            var place = Insert(image.Width + right, image.Height + above, FreeRectChoiceHeuristic.RectBestAreaFit);
            if (place.Height > 0) return place;
        }
        return null;
    }

    /// <summary>The lowest score wins, and of equal ones the first.</summary>
    (Rect Place, (int, int) Score) ScoreRect(int width, int height, FreeRectChoiceHeuristic method)
    {
        (Rect Place, (int, int) Score) best = (default, (int.MaxValue, int.MaxValue));
        foreach (var free in FreeRectangles)
        {
            Consider(free, new(free.X, free.Y, width, height));
            // Tried after the upright position, which therefore wins when both score the same.
            if (AllowRotations) Consider(free, new(free.X, free.Y, height, width));
        }
        return best;

        void Consider(Rect free, Rect place)
        {
            if (!IsContainedIn(place, free)) return;
            var score = Score(free, place, method);
            if (score.CompareTo(best.Score) < 0) best = (place, score);
        }
    }

    (int, int) Score(Rect free, Rect place, FreeRectChoiceHeuristic method)
    {
        // The space left over in the free rectangle. For 4 by 5 in 10 by 6 it is 6 by 1, so the
        // short side rule gives (1, 6), the long side rule (6, 1) and the area rule (40, 1).
        var left = free.Size - place.Size;
        var (shorter, longer) = ((int)Math.Min(left.X, left.Y), (int)Math.Max(left.X, left.Y));
        // Lower is better in each rule. The contact length is negated for that reason, since there
        // more is better.
        return method switch
        {
            FreeRectChoiceHeuristic.RectBestShortSideFit => (shorter, longer),
            FreeRectChoiceHeuristic.RectBestLongSideFit => (longer, shorter),
            FreeRectChoiceHeuristic.RectBestAreaFit => (Area(free) - Area(place), shorter),
            FreeRectChoiceHeuristic.RectBottomLeftRule => ((int)place.YMax, (int)place.X),
            _ => (-(int)ContactPointScoreNode(place), 0),
        };

        static int Area(Rect rect) => (int)rect.Width * (int)rect.Height;
    }

    /// <summary>The length along which it would touch the bin and its neighbours.</summary>
    float ContactPointScoreNode(Rect place)
    {
        // A 4 by 3 place in the corner (0, 0) of an empty 10 by 10 bin scores 3 + 4 = 7; at (5, 5)
        // it scores 0.
        var score = 0f;
        if (place.X == 0 || place.XMax == BinWidth) score += place.Height;
        if (place.Y == 0 || place.YMax == BinHeight) score += place.Width;
        foreach (var used in UsedRectangles)
        {
            var common = used.Intersect(place);
            if (used.X == place.XMax || used.XMax == place.X) score += common.Height;
            if (used.Y == place.YMax || used.YMax == place.Y) score += common.Width;
        }
        return score;
    }

    void PlaceRect(Rect place)
    {
        // Made into a list before the removal below; a lazy query would run afterwards and find
        // those rectangles gone.
        var remainders = FreeRectangles.Where(place.Touches).SelectMany(free => SplitFreeNode(free, place)).ToList();
        FreeRectangles.RemoveAll(place.Touches);
        FreeRectangles.AddRange(remainders);
        PruneFreeList();
        UsedRectangles.Add(place);
    }

    /// <summary>
    /// Yields up to four strips around the used part, each as long as the free rectangle allows, so
    /// they overlap at the corners. Cutting 4 by 3 at (0, 0) from 10 by 10 leaves 10 by 7 above and
    /// 6 by 10 to the right.
    /// </summary>
    static IEnumerable<Rect> SplitFreeNode(Rect free, Rect used)
    {
        if (used.Y > free.Y) yield return free with { Height = used.Y - free.Y };
        if (used.YMax < free.YMax) yield return free with { Y = used.YMax, Height = free.YMax - used.YMax };
        if (used.X > free.X) yield return free with { Width = used.X - free.X };
        if (used.XMax < free.XMax) yield return free with { X = used.XMax, Width = free.XMax - used.XMax };
    }

    /// <summary>
    /// Removes free rectangles that lie within another. Removing at once, not after the loop, keeps
    /// one of two equal ones. The index steps back because the next rectangle moves into the gap.
    /// </summary>
    void PruneFreeList()
    {
        for (var i = 0; i < FreeRectangles.Count; i++)
        {
            var inner = FreeRectangles[i];
            if (FreeRectangles.Where((outer, j) => j != i && IsContainedIn(inner, outer)).Any())
                FreeRectangles.RemoveAt(i--);
        }
    }

    /// <summary>
    /// Shared edges count as inside, so a rectangle of exactly the free size fits.
    /// </summary>
    static bool IsContainedIn(Rect inner, Rect outer) =>
        inner.X >= outer.X && inner.Y >= outer.Y && inner.XMax <= outer.XMax && inner.YMax <= outer.YMax;
}
