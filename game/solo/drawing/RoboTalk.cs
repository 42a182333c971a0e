namespace Pictaro.Solo;

/// <summary>What the robot says. Its texts lie in content/texts/robot.txt, also the names of what it knows.</summary>
sealed class RoboTalk
{
    public const string Thinking = "???";

    const string Table = "robot";

    /// <summary>Below this score its best guess is none.</summary>
    const float Clueless = 0.2f;

    readonly ShuffledTexts clueless = new("clueless", 3), guesses = new("guess", 5), predictionTexts = new("start", 23);

    public static string Say(string key, params object?[] values) => Texts.Translator.T(Table, key, values);

    /// <summary>The player's word for a label of the network.</summary>
    public static string NameOf(string label) => Say(KeyOf(label));

    public static string InCapitals(string label) => NameOf(label).ToUpperInvariant();

    public static string Revealed(string answer) => Say("reveal", $"<color=#FF0000>{InCapitals(answer)}</color>");

    public string GetRandomPredictionTexts() => predictionTexts.Next();

    public string GetRandomErrorMessage(Prediction wrong) =>
        wrong.IsNear ? Say("near")
        : wrong.Score < Clueless ? clueless.Next()
        : guesses.Next(Texts.Translator.TK(Table, KeyOf(wrong.Result), "indefinite", null));

    static string KeyOf(string label) => label.Replace(' ', '_');
}
