namespace Pictaro.Content.Recogniser;

/// <summary>
/// Measures a finished model as the game runs it. Every word counts the same, however many drawings it has.
/// </summary>
sealed class Exam(DrawingPredictor predictor, Doodles[] classes, Dictionary<string, LevelData> levels)
{
    readonly Random random = new(1);
    readonly Paper paper = new();
    readonly string[] labels = [.. classes.Select(doodles => doodles.Label)];

    public void Drawings()
    {
        var first = Shares(1, 400, 850, Anywhere);
        var usual = Shares(3, 400, 850, Anywhere);
        var worst = usual.Where(word => levels.ContainsKey(word.Key)).OrderBy(word => word.Value).Take(5);
        Console.WriteLine($"first guess right: {first.Values.Average():P1}");
        Console.WriteLine($"among the first three: {usual.Values.Average():P1}");
        Console.WriteLine($"  when small: {Shares(3, 150, 250, Anywhere).Values.Average():P1}");
        Console.WriteLine($"  in a corner: {Shares(3, 250, 600, Corner).Values.Average():P1}");
        Console.WriteLine($"  worst level words: {List(worst)}");
    }

    public void PlainMarks()
    {
        var marks = classes.Where(doodles => doodles.IsDecoy && doodles.Label != "triangle")
            .SelectMany(decoy => Enumerable.Range(0, 200)
                .Select(i => i % 2 == 0 ? random.OneOf(decoy.Drawings) : Marks.Make(decoy.Label, random)))
            .ToList();
        var wins = levels.Keys.ToDictionary(word => word, _ => 0.0);
        foreach (var mark in marks)
        {
            predictor.Invoke(paper.See(mark, random.Between(200, 850), Anywhere()));
            foreach (var level in levels.Values.Where(Wins)) wins[level.Answer] += 1.0 / marks.Count;
        }
        Console.WriteLine($"won most often by plain marks: {List(wins.OrderByDescending(word => word.Value).Take(5))}");
    }

    public void Hints(Dictionary<string, Strokes> hints)
    {
        var won = levels.Values.Count(level =>
        {
            predictor.Invoke(paper.See(hints[level.Answer], 0.85f * SoloPaper.HintSide, new(0.5f)));
            return Wins(level);
        });
        Console.WriteLine($"tracing the hint wins {won} of {levels.Count} levels");
    }

    Dictionary<string, double> Shares(int allowance, float smallest, float largest, Func<Vector2> place)
    {
        return classes.Where(doodles => !doodles.IsDecoy).ToDictionary(word => word.Label, Share);

        double Share(Doodles word) => word.Drawings.Take(100).Average(drawing =>
        {
            predictor.Invoke(paper.See(drawing, random.Between(smallest, largest), place()));
            return Sees(word.Label, allowance) ? 1.0 : 0;
        });
    }

    bool Wins(LevelData level) => Sees(level.Answer, level.PredictionAllowance);

    bool Sees(string word, int allowance) => predictor.GetResults(labels, word, allowance).Label == word;

    Vector2 Anywhere() => new(random.Between(0.2f, 0.8f), random.Between(0.2f, 0.8f));

    Vector2 Corner() => new(random.Next(2), random.Next(2));

    static string List(IEnumerable<KeyValuePair<string, double>> words) =>
        string.Join(", ", words.Select(word => $"{word.Key} {word.Value:P1}"));
}
