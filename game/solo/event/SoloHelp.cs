namespace Pictaro.Solo;

/// <summary>What the player can buy for a riddle that is too hard. Then it rests for a while.</summary>
/// <param name="Icon">Of its button, as is the text.</param>
/// <param name="Rule">How the names of its price and its rest begin in the rules.</param>
/// <param name="Action">What the server is asked for.</param>
/// <param name="Report">Its name in the reports.</param>
/// <param name="Show">What the player gets.</param>
public sealed record SoloHelp(
    string Name, string Icon, string Text, string Rule, string Action, string Report, Action<SoloDrawingScreen> Show)
{
    /// <summary>A line drawing to trace.</summary>
    public static readonly SoloHelp Hint = new("hint", "icon-draw", "SoloHintPopup_picture",
        "drawing_guide", "on_solo_hint_reveal", "reveal_image", screen => screen.ShowHint());

    /// <summary>The word itself.</summary>
    public static readonly SoloHelp Reveal = new("reveal", "icon-help", "SoloHintPopup_word",
        "word_hint", "on_solo_word_reveal", "reveal_word", screen => screen.ShowWordRevealPopup())
        { RevealedKey = "word_revealed" };

    /// <summary>In the order in which they are offered.</summary>
    public static readonly SoloHelp[] All = [Hint, Reveal];

    /// <summary>How the player's progress names what stands in <see cref="HelpUse"/>.</summary>
    public string RevealedKey { get; init; } = Name + "_revealed";
    public string TimeKey => Name + "_time";
}

/// <summary>Whether the player has a help for his riddle, and when he last bought one of its kind.</summary>
public sealed class HelpUse
{
    public bool IsRevealed { get; set; }
    public long LastTime { get; set; }
}
