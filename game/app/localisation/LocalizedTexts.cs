namespace Pictaro.App;

/// <summary>
/// One text in several languages, as settings from afar bring it. Their codes may be written in any case.
/// </summary>
public sealed class LocalizedTexts
{
    readonly Dictionary<string, string> texts = [];

    /// <summary>Languages that the game does not know are left out. Throws when it is no map of texts.</summary>
    public static LocalizedTexts Parse(JsonReader reader)
    {
        var parsed = new LocalizedTexts();
        if (!reader.ReadObjectStart()) return parsed;
        while (reader.ReadKey() is { } locale)
            if (reader.ReadString() is { } text)
                parsed.Add(locale.ToString(), text.ToString());
        return parsed;
    }

    /// <summary>The same of a map that has been read already. What is no text is left out as well.</summary>
    public static LocalizedTexts Parse(JsonObject json)
    {
        var parsed = new LocalizedTexts();
        foreach (var (locale, value) in json)
            if (value is string text)
                parsed.Add(locale, text);
        return parsed;
    }

    /// <summary>In the same languages, with the other one's texts where it has any.</summary>
    public LocalizedTexts AmendedBy(LocalizedTexts? other)
    {
        var amended = new LocalizedTexts();
        foreach (var (locale, text) in texts) amended.texts[locale] = other?.texts.GetValueOrDefault(locale) ?? text;
        return amended;
    }

    /// <summary>In this language, else in that of the game, else empty.</summary>
    public string Get(string locale) =>
        texts.GetValueOrDefault(locale.ToLowerInvariant())
            ?? texts.GetValueOrDefault(LocalizationManager.DefaultLocale.ToLowerInvariant(), "");

    void Add(string locale, string text)
    {
        locale = locale.ToLowerInvariant();
        if (LocalizationManager.Instance.IsLocaleSupported(locale)) texts[locale] = text;
    }
}
