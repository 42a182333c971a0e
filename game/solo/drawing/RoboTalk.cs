namespace Pictaro.Solo;

/// <summary>What the robot says. It speaks English with everybody, as do the labels of its network.</summary>
sealed class RoboTalk
{
    public const string Thinking = "???";

    const string Near = "Almost there..";

    /// <summary>Below this score its best guess is none.</summary>
    const float Clueless = 0.2f;

    readonly ShuffledTexts clueless = new("Doesn’t look right..", "Well, that’s not right!", "Hmm.. Try again");

    readonly ShuffledTexts guesses = new(
        "Maybe.. ___?", "Is that ___?", "Could it be.. ___?", "Looks like ___?", "Is it ___?");

    readonly ShuffledTexts predictionTexts = new(
        "C'mon, this level is easy", "Give this a try!", "You can do it..", "Take your time and guess",
        "You can crack this code", "You can guess this", "Show your skills, c'mon..", "Beat this epic level..",
        "You can crack this code", "No puzzle can stop you!", "Let's play..", "Start guessing..",
        "It's fun playing with you", "C'mon, guess and draw", "Oooh, is this tricky?", "Seems like an easy one..",
        "Smart cookie, beat this!", "1..2..3..go", "Start cracking..", "You can solve this..",
        "Let's see how fast you are!", "Hey Artist, draw this", "Can you draw this word?");

    public static string InCapitals(string label) => label.Replace('_', ' ').ToUpperInvariant();

    public static string Revealed(string answer) => $"DRAW <color=#FF0000>{InCapitals(answer)}</color>";

    public string GetRandomPredictionTexts() => predictionTexts.Next();

    public string GetRandomErrorMessage(Prediction wrong)
    {
        if (wrong.IsNear) return Near;
        var text = wrong.Score < Clueless ? clueless.Next() : guesses.Next();
        return text.Replace("___", wrong.Result).Replace('_', ' ');
    }
}
