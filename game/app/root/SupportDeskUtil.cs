namespace Pictaro.App;

/// <summary>The way to the people who help players.</summary>
public static class SupportDeskUtil
{
    /// <summary>Opens the answers to common questions in the player's language.</summary>
    public static void ShowFAQs() => Engine.OpenAddress($"{GameConstants.HelpshiftWebpage}?language={GetLocaleCodePrefix(LocaleCode)}");

    public static string GetLocaleCodePrefix(string localeCode) => localeCode switch
    {
        "zh_CN" => "zh-Hans",
        "zh_TW" => "zh-Hant",
        _ => localeCode[..2],
    };
}
