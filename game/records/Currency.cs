namespace Pictaro.Records;

public enum CurrencyType { Coins, Bombs, Colors, SoloStars }

public class Currency(CurrencyType type)
{
    public CurrencyType Type { get; } = type;
    public long Count { get; set; }
}

/// <summary>The colours that a player may draw with, in their order.</summary>
public sealed class ColorCurrency(Dictionary<Color, ColorProperties> colors) : Currency(CurrencyType.Colors)
{
    /// <summary>Colours that stay for ever.</summary>
    public ColorCurrency(IEnumerable<Color> colors)
        : this(colors.ToDictionary(color => color, _ => new ColorProperties(-1))) { }

    public Dictionary<Color, ColorProperties> ColorList { get; } = colors;
}

/// <summary>The colour is gone after this time, in seconds; it stays for ever when that is 0 or less.</summary>
public sealed record ColorProperties(long expiryDate);
