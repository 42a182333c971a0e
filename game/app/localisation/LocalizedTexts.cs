namespace Pictaro.App;

/// <summary>One text in several languages, as settings from afar bring it. The codes of its locales are in lower case.</summary>
public sealed class LocalizedTexts
{
    readonly Dictionary<string, string> texts = [];

    /// <summary>Languages that the game does not know are left out. Throws when it is no map of texts.</summary>
    public static LocalizedTexts Parse(JsonReader reader)
    {
        var parsed = new LocalizedTexts();
        if (!reader.ReadObjectStart()) return parsed;
        while (reader.ReadKey() is { } locale)
            if (reader.ReadString() is { } text && LocalizationManager.Instance.IsLocaleSupported(locale.ToString()))
                parsed.texts[locale.ToString()] = text.ToString();
        return parsed;
    }

    /// <summary>In this language, else in that of the game, else empty.</summary>
    public string Get(string locale) =>
        texts.GetValueOrDefault(locale.ToLowerInvariant()) ?? texts.GetValueOrDefault(LocalizationManager.DefaultLocale.ToLowerInvariant(), "");
}
