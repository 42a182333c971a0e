namespace Pictaro.Solo;

/// <summary>What the recogniser says: the answer if it has seen that, and else its best guess.</summary>
/// <param name="Score">How sure it is, up to 1.</param>
/// <param name="IsNear">It has thought of the answer.</param>
public readonly record struct Prediction(bool Won, string Result, float Score, bool IsNear);

/// <summary>One neural network that names drawings. It may be used on any thread, but on one at a time.</summary>
public sealed class DrawingPredictor
{
    /// <summary>With less, a word is there because something has to come next: a fish would win as a whale.</summary>
    const float LeastScore = 0.03f;

    /// <summary>The robot says that the answer is near when it is among so many guesses.</summary>
    const int NearPlaces = 6;

    readonly NeuralNetwork interpreter;

    /// <summary>Throws where the model is damaged, or has other classes.</summary>
    public DrawingPredictor(byte[] model, int numberOfClasses)
    {
        interpreter = new(model, ModelInput.Side);
        if (interpreter.Scores.Length != numberOfClasses)
            throw new InvalidDataException(
                $"The model knows {interpreter.Scores.Length} things, and has names for {numberOfClasses}.");
    }

    /// <summary>A line for each tensor that goes in or comes out.</summary>
    public IEnumerable<string> IOInfo => [$"input 0: {interpreter.Input}", $"output 0: {interpreter.Output}"];

    public void Invoke(float[] values) => interpreter.Run(values);

    /// <summary>
    /// What the drawing shows. One stroke too many takes nothing away: what was there before it counts as well.
    /// </summary>
    public Prediction Judge(float[] drawing, float[]? beforeLastStroke, string[] labels, string answer, int allowance)
    {
        Invoke(drawing);
        var seen = Predict();
        if (seen.Won || beforeLastStroke == null) return seen;
        Invoke(beforeLastStroke);
        return Predict() is { Won: true } earlier ? earlier : seen;

        Prediction Predict()
        {
            var (label, score) = answer == "" ? ("", 0) : GetResults(labels, answer, allowance);
            var isNear = Rank(labels).Take(NearPlaces).Any(guess => guess.Label == answer);
            return new(label.Replace('_', ' ') == answer.Replace('_', ' '), label, score, isNear);
        }
    }

    /// <summary>
    /// What the last run saw: the word if it is among the best so many, and else the best label. Only the first place
    /// counts however small its score is.
    /// </summary>
    public (string Label, float Score) GetResults(string[] labels, string word, int numberOfTopPredictions)
    {
        var ranking = Rank(labels);
        return ranking.Take(numberOfTopPredictions)
            .Where((guess, place) => place == 0 || guess.Score >= LeastScore)
            .LastOrDefault(guess => guess.Label == word, ranking.FirstOrDefault());
    }

    /// <summary>The best first.</summary>
    List<(string Label, float Score)> Rank(string[] labels) =>
    [
        .. labels.Select((label, i) => (Label: label, Score: interpreter.Scores[i]))
            .OrderByDescending(guess => guess.Score),
    ];
}
