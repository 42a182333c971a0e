namespace Pictaro.App;

/// <summary>The game's texts in the player's language.</summary>
public static class Texts
{
    public const string Gamekeys = "Gamekeys";

    /// <summary>For templates that are looked at without a running game.</summary>
    static readonly Lazy<LocalizationPackage> alone = new(() =>
    {
        var package = new LocalizationPackage(new LocalizationSettings(), VaeloCvLocAssetLoader.FindResource);
        LocalizationManager.Choose(package.LocaleSelector);
        package.Translator.ReloadStrings();
        return package;
    });

    public static TranslatorBase Translator =>
        Game.IsRunning ? Game.Cvk.Localization.Translator! : alone.Value.Translator;

    public static LocaleFormatter Formatter =>
        Game.Has<LocaleFormatter>() ? Game.Get<LocaleFormatter>() : alone.Value.Formatter;

    public static LocaleSelectorBase LocaleSelector =>
        Game.IsRunning ? Game.Cvk.Localization.LocaleSelector! : alone.Value.LocaleSelector;

    /// <summary>"en_US" and the like.</summary>
    public static string LocaleCode => LocaleSelector.CurrentLocale.Code;

    /// <summary>
    /// A text with its values filled in. A server elsewhere may choose one for a card, but its own words would pass for
    /// the game's.
    /// </summary>
    public static string T(string key, params object?[] values)
    {
        var text = Translator.T(Gamekeys, key, values);
        return AppSettings.IsVisit && !Translator.Exists(Gamekeys, key) ? "" : text;
    }

    /// <summary>The same for every player. Its language is loaded for it where the game speaks another.</summary>
    public static string InDefaultLanguage(string key)
    {
        var language = new Locale(LocalizationManager.DefaultLocale);
        var isLoaded = LocaleSelector.CurrentLocale.Code == language.Code;
        if (!isLoaded) Translator.ReloadStrings(language, Gamekeys);
        var text = Translator.T(language, Gamekeys, key);
        if (!isLoaded) Translator.UnloadStrings(language);
        return text;
    }

    /// <summary>A counted noun, to be used as the value of a text: "3 days".</summary>
    public static LocalizerToken? Counted(string key, decimal count) => Translator.TK(Gamekeys, key, count);
}
