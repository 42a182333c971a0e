using System.Globalization;

namespace Pictaro.App;

/// <summary>The languages of the game, and which of them the player gets.</summary>
public sealed class LocalizationManager
{
    const string DefaultFont = "Fredoka-Bold";

    /// <summary>For the scripts that the usual font lacks.</summary>
    static readonly Dictionary<string, string> LocaleToFontMap = new()
    {
        ["zh_CN"] = "NotoSansSC-Black",
        ["ja_JP"] = "MPLUSRounded1c-ExtraBold",
    };

    readonly LocalizationPackageBase package;

    public LocalizationManager(LocalizationPackageBase package)
    {
        this.package = package;
        Choose(package.LocaleSelector!);
        // The texts of the first language are loaded with the start of the game.
        package.LocaleSelector!.LocaleChanged += (_, _) =>
        {
            Fonts.Language = package.LocaleSelector.CurrentLocale.Code;
            package.Translator?.ReloadStrings();
            // Friends' notices are to come in it too.
            var notices = Game.Cvk.Notifications.Center;
            if (notices.ArePushNotificationsEnabled) notices.EnablePushNotifications();
        };
    }

    public static LocalizationManager Instance => Game.Get<LocalizationManager>();

    /// <summary>English first.</summary>
    public static IReadOnlyList<string> SupportedLocaleList { get; } = AssetManifest.languagesFile!
        .Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);

    public static string DefaultLocale => SupportedLocaleList[0];

    /// <summary>Also true for another country that speaks one of the languages.</summary>
    public bool IsLocaleSupported(string locale) => package.LocaleSelector?.GetLocale(locale) != null;

    /// <summary>The language alone: "pt" for "pt_BR".</summary>
    public string GetCurrentLocaleParent() => package.LocaleSelector?.CurrentLocale.Code[..2].ToLowerInvariant() ?? "";

    /// <summary>
    /// So that single texts can be looked up in another of the game's languages. None when the game does not speak it.
    /// </summary>
    public Locale? LoadTextsOf(string language)
    {
        var code = SupportedLocaleList.FirstOrDefault(code => code.StartsWith(language + "_", StringComparison.Ordinal));
        if (code == null) return null;
        var locale = package.LocaleSelector!.GetLocale(code)!;
        package.Translator!.ReloadStrings(locale);
        return locale;
    }

    public bool FontReplacementRequired() =>
        LocaleToFontMap.ContainsKey(package.LocaleSelector?.CurrentLocale.Code ?? "");

    /// <summary>The name of a file among the fonts of the content. Texts turn to it by themselves.</summary>
    public static string GetFontNameForLocale(string localeCode) =>
        LocaleToFontMap.GetValueOrDefault(localeCode, DefaultFont);

    /// <summary>Makes the first language that the player wishes and the game knows the current one.</summary>
    internal static void Choose(LocaleSelectorBase selector)
    {
        foreach (var code in SupportedLocaleList.Skip(1)) selector.RegisterLocale(new Locale(code));
        var locale = DevicePreferredLocales.GetDevicePreferredLanguages()
            .Select(selector.GetLocale).FirstOrDefault(known => known != null)
            ?? selector.CurrentLocale;
        selector.ChangeLocale(locale.Code);
        Fonts.Language = locale.Code;
    }
}

public static class DevicePreferredLocales
{
    /// <summary>
    /// The languages that the player has listed, the one in which the machine talks to him and its other choices,
    /// then the one in which it writes dates. A machine without a language speaks English.
    /// </summary>
    public static string[] GetDevicePreferredLanguages()
    {
        var listed = (Environment.GetEnvironmentVariable("LANGUAGE") ?? "")
            .Split(':', StringSplitOptions.RemoveEmptyEntries)
            .Select(entry => entry.Split('.', '@')[0].Replace('_', '-'));
        string[] all = [.. listed, CultureInfo.CurrentUICulture.Name, .. Machine.PreferredLocales,
            CultureInfo.CurrentCulture.Name];
        return [.. all.Where(name => name != "").DefaultIfEmpty("en").Select(Code).Distinct()];
    }

    public static string GetDeviceLocaleCode() => DeviceLocale.GetDeviceLocaleCode();

    /// <summary>"en_US" for "en-us".</summary>
    public static string? FixDeviceLocaleCode(string? deviceLocale) =>
        deviceLocale == null ? null : DeviceLocale.ToCode(deviceLocale);

    /// <summary>A language without a country stands for any of its countries.</summary>
    static string Code(string culture)
    {
        var code = DeviceLocale.ToCode(culture);
        return code.Contains('_') ? code : code + "_";
    }
}
