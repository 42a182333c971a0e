namespace Pictaro.Solo;

/// <summary>What the robot says. It speaks English with everybody, as do the labels of its network.</summary>
sealed class RoboTalk
{
    public const string Thinking = "???";

    readonly ShuffledTexts errorMessages = new(
        "Doesn’t look right..", "Maybe.. ___?", "Well, that’s not right!", "Is that ___?", "Hmm.. Try again",
        "Could it be.. ___?", "Almost there..", "Looks like ___?", "Is it ___?");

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

    public string GetRandomErrorMessage(string prediction) =>
        errorMessages.Next().Replace("___", prediction).Replace('_', ' ');
}
