/*
 * Builds the address of a help page from what the game knows of the player and hands it to the
 * engine to open. The user and language are set beforehand and kept for the whole program; all
 * else is read from the managers at each opening.
 */
namespace Pictaro.App;

/// <summary>The way to the people who help players.</summary>
public static class SupportDeskUtil
{
    /// <summary>
    /// Both may be unset: the id then goes out as null, and the language is taken from the current
    /// locale.
    /// </summary>
    static string? user, language;

    public static void SetUser(string pid) => user = pid;

    public static void SetLanguage(string localeCode) => language = GetLocaleCodePrefix(localeCode);

    /// <summary>
    /// Opens the answers to common questions. What helps to help the player comes after the "#", and so into no log.
    /// </summary>
    public static void ShowFAQs()
    {
        var configuration = new JsonObject
        {
            ["userId"] = user,
            ["customIssueFields"] = IssueFields(),
            ["tags"] = new List<object?> { "new_pictaro", "android", LocaleCode },
        };
        // Escaped whole, since a player's name may hold characters that would break the address.
        var details = Uri.EscapeDataString(Json.Serialize(configuration) ?? "");
        Engine.OpenAddress(
            $"{GameConstants.HelpshiftWebpage}?language={language ?? GetLocaleCodePrefix(LocaleCode)}#{details}");
    }

    /// <summary>
    /// Chinese is told apart by script, which two letters cannot do; "pt_BR" gives "pt". A code
    /// shorter than two characters throws.
    /// </summary>
    public static string GetLocaleCodePrefix(string localeCode) => localeCode switch
    {
        "zh_CN" => "zh-Hans",
        "zh_TW" => "zh-Hant",
        _ => localeCode[..2],
    };

    static JsonObject IssueFields()
    {
        var player = PlayerManager.Instance;
        // Without details for this player the date goes out as 0.
        var lastPlayed = FinderManager.Instance.GetPlayerDetails(player.PlayerId)?.LastUpdatedTimeStamp ?? 0;
        return new()
        {
            ["cvid"] = Field("singleline", ConvertInvariant.ToString(player.PlayerId)),
            ["player_name"] = Field("singleline", player.PlayerName),
            ["premium_currency_balance"] = Field("number", player.Coins),
            ["player_level"] = Field("number", player.Level),
            ["date_last_played"] = Field("date", lastPlayed * 1000),
        };

        static JsonObject Field(string type, object value) => new() { ["type"] = type, ["value"] = value };
    }
}
