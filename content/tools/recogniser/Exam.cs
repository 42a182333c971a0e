/*
 * Measures how often a model's answers win the levels, and prints the shares to the console. Each
 * test places drawings or marks on the paper by lot and hands them to Won, which runs the
 * predictor on the whole drawing and on the drawing without its last stroke, and returns the
 * levels that either of them wins. Shares turns this into one number for each level, which the
 * tests average. The random numbers, the paper and the predictor are shared by the tests, which
 * therefore run one after another.
 */
using Vaelo;

namespace Pictaro.Content.Recogniser;

/// <summary>
/// Shows drawings to a finished model as the game does: once, when the pen rests, the paper as it is and as it was
/// before the last stroke. Every word counts the same, however many drawings it has.
/// </summary>
sealed class Exam(DrawingPredictor predictor, Doodles[] classes, LevelData[] levels)
{
    const int MostDrawings = 60, Rounds = 3;

    /// <summary>Another thing that wins so often is a hole.</summary>
    const double Often = 0.3;

    /// <summary>
    /// The fixed seed makes a run repeatable, as long as the tests are called in the same order:
    /// each goes on where the last one stopped.
    /// </summary>
    readonly Random random = new(1);
    readonly Paper paper = new();
    /// <summary>
    /// The predictor's scores are matched to these by position, so classes must be in the order in
    /// which the model was trained.
    /// </summary>
    readonly string[] labels = [.. classes.Select(doodles => doodles.Label)];

    /// <summary>How many drawings win the riddle that asks for them.</summary>
    public void RightThings()
    {
        var plain = Shares(Usual, Rounds);
        var hardest = List(plain.OrderBy(word => word.Value));
        Console.WriteLine($"plain: {plain.Values.Average():P1}, the hardest: {hardest}");
        foreach (var kind in Clutter.Kinds)
        {
            // The order matters because Won also looks at the drawing without its last stroke. A
            // stray stroke that comes last is taken away there and leaves the plain thing; one
            // that comes first stays in both views.
            Report($"then {kind}", drawing => Usual([.. drawing, .. Clutter.Around(drawing, kind, random)]));
            Report($"first {kind}", drawing => Usual([.. Clutter.Around(drawing, kind, random), .. drawing]));
        }
        Report("small", drawing => Paper.Place(drawing, random.Between(90, 190), Anywhere()));
        // Each coordinate is 0 or 1, which gives the four corners.
        Report("in a corner", drawing =>
            Paper.Place(drawing, random.Between(250, 600), new(random.Next(2), random.Next(2))));

        void Report(string what, Func<Strokes, Strokes> draw) =>
            Console.WriteLine($"{what}: {Shares(draw).Values.Average():P1}");
    }

    /// <summary>How many drawings win a riddle that asks for another thing.</summary>
    public void WrongThings()
    {
        var pairs =
            from word in classes
            where !word.IsDecoy
            let drawings = word.Drawings.Take(MostDrawings).ToArray()
            from pair in drawings.SelectMany(drawing => Won(Usual(drawing), levels)).CountBy(level => level.Answer)
            where pair.Key != word.Label
            select KeyValuePair.Create($"{word.Label} as {pair.Key}", (double)pair.Value / drawings.Length);
        // Kept as a list because it is read three times below: the query would place every drawing
        // anew and run the model again each time.
        var shares = pairs.OrderByDescending(pair => pair.Value).ToList();
        var others = classes.Count(word => !word.IsDecoy) - 1;
        // The sum is spread over all pairs of a level and another word. With 100 levels and 101
        // words, shares that add up to 20 give 20 / 100 / 100, or 0.20%.
        Console.WriteLine($"another thing wins: {shares.Sum(pair => pair.Value) / levels.Length / others:P2}, "
            + $"in {shares.Count(pair => pair.Value >= Often)} pairs often: {List(shares)}");
    }

    /// <summary>How many riddles are won by somebody who only tries his luck.</summary>
    public void PlainMarks()
    {
        // Each decoy gives 200 marks, by turns one that was recorded and one from Marks, so that
        // all kinds weigh the same.
        var marks = classes.Where(doodles => doodles.IsDecoy && doodles.Label != "triangle")
            .SelectMany(decoy => Enumerable.Range(0, 200)
                .Select(i => i % 2 == 0 ? random.OneOf(decoy.Drawings) : Marks.Make(decoy.Label, random)))
            .ToList();
        var wins = marks.SelectMany(mark => Won(Paper.Place(mark, random.Between(200, 850), Anywhere()), levels))
            .CountBy(level => level.Answer)
            .Select(word => KeyValuePair.Create(word.Key, (double)word.Value / marks.Count))
            .OrderByDescending(word => word.Value)
            .ToList();
        Console.WriteLine($"a plain mark wins: {wins.Sum(word => word.Value) / levels.Length:P2}, "
            + $"most often: {List(wins)}");
    }

    /// <summary>A hint is paid for.</summary>
    public void Hints(Dictionary<string, Strokes> hints)
    {
        // Every level needs a hint here, or the lookup throws. Only the level itself is asked, so
        // it does not count if the tracing wins another one.
        var lost = levels.Where(level =>
            !Won(Paper.Place(hints[level.Answer], 0.85f * SoloPaper.HintSide, new(0.5f)), [level]).Any());
        Console.WriteLine($"not won by tracing the hint: {string.Join(", ", lost.Select(level => level.Answer))}");
    }

    /// <summary>
    /// For each level the share of drawings that win it, from 0 to 1: Won gets a single level, so
    /// its count is 0 or 1. Answers must be unique and each must be the label of exactly one class
    /// with at least one drawing, or this throws.
    /// </summary>
    Dictionary<string, double> Shares(Func<Strokes, Strokes> draw, int rounds = 1) =>
        levels.ToDictionary(level => level.Answer, level =>
            classes.Single(word => word.Label == level.Answer).Drawings.Take(MostDrawings)
                .SelectMany(drawing => Enumerable.Repeat(drawing, rounds))
                .Average(drawing => Won(draw(drawing), [level]).Count()));

    /// <summary>
    /// The union holds a level once even if both views win it. The drawing needs at least one
    /// stroke; with exactly one there is no earlier view.
    /// </summary>
    IEnumerable<LevelData> Won(Strokes drawing, LevelData[] levels)
    {
        var now = Seen(drawing);
        return drawing.Length == 1 ? now : now.Union(Seen(drawing[..^1]));

        // Returns an array and not a query, because the results belong to the latest Invoke and
        // have to be read before the next view replaces them.
        LevelData[] Seen(Strokes strokes)
        {
            if (ModelInput.IsTooSmall(Paper.Box(strokes))) return [];
            predictor.Invoke(paper.See(strokes));
            return [.. levels.Where(level =>
                predictor.GetResults(labels, level.Answer, level.PredictionAllowance).Label == level.Answer)];
        }
    }

    Strokes Usual(Strokes drawing) => Paper.Place(drawing, random.Between(400, 850), Anywhere());

    Vector2 Anywhere() => new(random.Between(0.2f, 0.8f), random.Between(0.2f, 0.8f));

    static string List(IEnumerable<KeyValuePair<string, double>> shares) =>
        string.Join(", ", shares.Take(15).Select(share => $"{share.Key} {share.Value:P0}"));
}
