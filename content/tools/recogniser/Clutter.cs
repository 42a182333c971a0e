/*
 * Invents strokes to add to a drawing: a slip, a ground line, hatching, a frame or a sun. Around
 * scales the drawing's box until its longer side is 1, lets the maker of the given kind draw in
 * those units, and brings the new strokes back to the drawing's own place and scale. Lessons adds
 * them to samples for training and Exam to drawings for testing, both with a kind taken from
 * Kinds.
 */
using Vaelo;

namespace Pictaro.Content.Recogniser;

/// <summary>What people add to the thing itself: by a slip, or to make it a picture.</summary>
static class Clutter
{
    /// <param name="thing">Where the thing is. Its longer side is 1.</param>
    delegate Strokes Maker(Rect thing, Random random);

    /// <summary>
    /// Has to stand before Kinds, which reads its keys: static fields are initialised in the order
    /// of the text.
    /// </summary>
    static readonly Dictionary<string, Maker> makers = new()
    {
        ["a stray stroke"] = Slip,
        ["ground"] = Ground,
        ["coloured in"] = Hatching,
        ["a frame"] = Frame,
        ["a sun"] = Sun,
    };

    public static readonly string[] Kinds = [.. makers.Keys];

    /// <summary>
    /// Returns the added strokes alone, so the caller decides whether they come before or after the
    /// thing.
    /// </summary>
    public static Strokes Around(Strokes thing, string kind, Random random)
    {
        var box = Paper.Box(thing);
        // The lower bound keeps a lone dot, whose box has no size, from a division by zero.
        var side = MathF.Max(0.001f, MathF.Max(box.Width, box.Height));
        var added = makers[kind](Rect.Between(Vector2.Zero, box.Size / side), random);
        return [.. added.Select(stroke => stroke.Select(place => box.Min + place * side).ToArray())];
    }

    static Strokes Slip(Rect thing, Random random)
    {
        var start = Inside(thing.Grow(0.15f), random);
        var way = Towards(random.Between(0, MathF.Tau)) * random.Between(0.08f, 0.5f);
        // At right angles to the way and at most 0.4 of its length, so a short slip bends less
        // than a long one.
        var bend = new Vector2(-way.Y, way.X) * random.Between(-0.4f, 0.4f);
        return [[start, start + way / 2 + bend, start + way]];
    }

    static Strokes Ground(Rect thing, Random random)
    {
        var (left, right) = (thing.X - random.Between(0, 0.4f), thing.XMax + random.Between(0, 0.4f));
        var height = thing.YMax + random.Between(-0.06f, 0.1f);
        // The waves are radians over the whole line: 12 gives nearly two full swings, 0 a straight
        // line.
        var (waves, depth) = (random.Between(0, 12), random.Between(0, 0.03f));
        return [[.. Enumerable.Range(0, 21).Select(i =>
            new Vector2(left + (right - left) * i / 20, height + depth * MathF.Sin(waves * i / 20)))]];
    }

    /// <summary>One line to and fro, over all of the thing or a part of it.</summary>
    static Strokes Hatching(Rect thing, Random random)
    {
        var (centre, reach) = (Inside(thing.Grow(-0.25f * thing.Size.Length()), random), random.Between(0.15f, 0.45f));
        var turn = Matrix3x2.CreateRotation(random.Between(0, MathF.Tau));
        var lines = random.Next(5, 16);
        return
        [
            [.. Enumerable.Range(0, lines).Select(i =>
            {
                var along = 2f * i / (lines - 1) - 1;
                // With 5 lines, along is -1, -0.5, 0, 0.5 and 1, and half follows the outline of a
                // circle. The 1.05 leaves a half of about 0.2 at both ends, where a plain 1 would
                // leave nothing.
                var half = MathF.Sqrt(1.05f - along * along) * random.Between(0.8f, 1);
                var place = Vector2.Transform(new(along, i % 2 == 0 ? half : -half), turn);
                return centre + reach * place * thing.Size;
            })],
        ];
    }

    static Strokes Frame(Rect thing, Random random)
    {
        Vector2 Away(float x, float y) => new Vector2(x, y) * random.Between(0.03f, 0.2f);
        // Kept for the last corner too: a second call of Away would give another place and leave
        // the frame open.
        var first = thing.Min + Away(-1, -1);
        return
        [
            [
                first, new Vector2(thing.XMax, thing.Y) + Away(1, -1), thing.Max + Away(1, 1),
                new Vector2(thing.X, thing.YMax) + Away(-1, 1), first,
            ],
        ];
    }

    static Strokes Sun(Rect thing, Random random)
    {
        var radius = random.Between(0.07f, 0.16f);
        var isLeft = random.Chance(0.5);
        var centre = new Vector2(isLeft ? thing.X : thing.XMax, thing.Y)
            + new Vector2(isLeft ? -1 : 1, -1) * random.Between(0, 0.25f);
        Vector2 At(float angle, float distance) => centre + Towards(angle) * radius * distance;
        // The first factor is 0 or 1, so half of the suns have no rays and the others 5 to 10.
        // With none, the range below is empty and nothing is divided by zero.
        var rays = random.Next(2) * random.Next(5, 11);
        return
        [
            [.. Enumerable.Range(0, 17).Select(i => At(MathF.Tau * i / 16, 1))],
            .. Enumerable.Range(0, rays).Select(i => MathF.Tau * i / rays)
                .Select(angle => new[] { At(angle, 1.3f), At(angle, 1.8f) }),
        ];
    }

    static Vector2 Inside(Rect box, Random random) =>
        box.Min + box.Size * new Vector2(random.NextSingle(), random.NextSingle());

    static Vector2 Towards(float angle) => new(MathF.Cos(angle), MathF.Sin(angle));
}
