namespace Pictaro.Turns;

public enum WordComplexity { EASY = 1, MEDIUM, HARD }

/// <summary>A word to draw. Games store and compare words by the text that the player reads.</summary>
public sealed class WordModel
{
    /// <summary>0 for special words.</summary>
    public int ID { get; init; }
    public string WordText { get; init; } = "";

    /// <summary>What the list calls it in all languages.</summary>
    public string Key { get; init; } = "";

    /// <summary>That of the text, such as "de". Empty for the one that the game speaks.</summary>
    public string Language { get; init; } = "";
    public WordComplexity Difficulty { get; set; }

    /// <summary>Experience for drawing it.</summary>
    public int XPPayout { get; set; }

    /// <summary>Players of some levels are offered it.</summary>
    public int Level { get; init; }
    public bool IsSpecialWord { get; init; }

    /// <summary>Of the art book; 0 for special words.</summary>
    public int CategoryId { get; init; }

    internal bool Is(string? text) => string.Equals(WordText, text, StringComparison.OrdinalIgnoreCase);
}

/// <summary>A category of special words.</summary>
public sealed record WordCategoryModel(int ID, string Category, int Price, int Weight)
{
    /// <summary>Experience that its words bring on top of that for their difficulty.</summary>
    public int Increment { get; init; }
}
