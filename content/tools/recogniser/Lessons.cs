namespace Pictaro.Content.Recogniser;

/// <summary>
/// Makes samples to learn from, no two alike: first a label is drawn by lot, then one of its drawings.
/// </summary>
sealed class Lessons(Doodles[] classes, Dictionary<string, Strokes> hints)
{
    const float DecoyShare = 0.08f, HintShare = 0.015f, ClutterShare = 0.3f, Smoothing = 0.1f;

    /// <summary>
    /// This much of a decoy's target is spread over all decoys, so that they fill the first three places.
    /// </summary>
    const float DecoySpread = 0.4f;

    /// <summary>
    /// Drawing takes longer than learning, so every sample comes once more, this much later, as its mirror image.
    /// </summary>
    const int MirrorDelay = 5000;

    /// <summary>People draw these like any other animal or thing, so they get more than their share.</summary>
    static readonly string[] hardWords = ["dog", "elephant", "fork", "frog", "lion", "moon", "mouse", "snake"];
    const float HardWordsShare = 0.12f;

    readonly Random random = new(1);
    readonly Paper paper = new();
    readonly int words = classes.Count(doodles => !doodles.IsDecoy);
    readonly Queue<(int Label, float[] Seen)> toMirror = [];

    public void Next(Span<float> input, Span<float> target)
    {
        var (label, seen) = toMirror.Count > MirrorDelay ? Mirrored() : Fresh();
        seen.CopyTo(input);

        var isDecoy = label >= words;
        target.Clear();
        if (isDecoy) target[words..].Fill(DecoySpread / (classes.Length - words));
        else target.Fill(Smoothing / classes.Length);
        target[label] += 1 - (isDecoy ? DecoySpread : Smoothing);
    }

    (int Label, float[] Seen) Fresh()
    {
        var label = random.Chance(DecoyShare) ? random.Next(words, classes.Length) : NextWord();
        var size = random.Chance(0.6) ? random.Between(350, 900) : random.Between(90, 1000);
        var place = new Vector2(Along(), Along());
        var pen = SoloPaper.PencilWidth * random.Between(0.9f, 1.3f);
        var strokes = Paper.Place(Embellish(Vary(Pick(classes[label]))), size, place, pen);
        var sample = (label, paper.See(strokes, pen));
        toMirror.Enqueue(sample);
        return sample;
    }

    int NextWord()
    {
        if (!random.Chance(HardWordsShare)) return random.Next(words);
        var hard = random.OneOf(hardWords);
        return Array.FindIndex(classes, doodles => doodles.Label == hard);
    }

    (int Label, float[] Seen) Mirrored()
    {
        var sample = toMirror.Dequeue();
        foreach (var row in Enumerable.Range(0, ModelInput.Side))
            Array.Reverse(sample.Seen, row * ModelInput.Side, ModelInput.Side);
        return sample;
    }

    Strokes Pick(Doodles doodles)
    {
        if (doodles.IsDecoy && random.Chance(0.5)) return Marks.Make(doodles.Label, random);
        // A hint is paid for, so tracing it has to win.
        if (hints.TryGetValue(doodles.Label, out var hint) && random.Chance(HintShare)) return hint;
        return random.OneOf(doodles.Drawings);
    }

    /// <summary>Now and then right at the rim, where the crop is lopsided.</summary>
    float Along() => Math.Clamp(random.Between(-0.05f, 1.05f), 0, 1);

    /// <summary>The same thing as another hand would have drawn it.</summary>
    Strokes Vary(Strokes strokes)
    {
        if (strokes.Length > 3 && random.Chance(0.25))
        {
            var dropped = random.Next(1, strokes.Length);
            strokes = [.. strokes[..dropped], .. strokes[(dropped + 1)..]];
        }
        var box = Paper.Box(strokes);
        var whole = Matrix3x2.CreateTranslation(-box.X, -box.Y)
            * Matrix3x2.CreateScale(1 / MathF.Max(0.001f, MathF.Max(box.Width, box.Height)))
            * Matrix3x2.CreateScale(random.Between(0.8f, 1.25f) * (random.Chance(0.5) ? -1 : 1), 1)
            * Matrix3x2.CreateSkew(random.Between(-0.12f, 0.12f), 0)
            * Matrix3x2.CreateRotation(random.Between(-0.2f, 0.2f));
        var (phase, pace, depth) = (Pair(MathF.PI), Pair(6), Pair(0.04f));
        var (swellPhase, swell) = (Pair(MathF.PI), Pair(0.06f));

        Vector2 Warp(Vector2 point) => point
            + depth * Vector2.Sin(phase + pace * new Vector2(point.Y, point.X))
            + swell * Vector2.Sin(swellPhase + 5 * point);

        Vector2[] Move(Vector2[] stroke)
        {
            var slip = Pair(0.015f);
            return [.. stroke.Select(point => Warp(Vector2.Transform(point, whole)) + slip)];
        }

        return [.. strokes.Select(Move)];
    }

    Strokes Embellish(Strokes strokes)
    {
        while (random.Chance(ClutterShare))
            strokes = [.. strokes, .. Clutter.Around(strokes, random.OneOf(Clutter.Kinds), random)];
        return strokes;
    }

    Vector2 Pair(float most) => new(random.Between(-most, most), random.Between(-most, most));
}
