using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Pictaro.App;

public static partial class Utils
{
    const string Letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

    /// <summary>Names games, so two copies that start in the same moment must not draw the same letters.</summary>
    public static string RandomString(int size) => size <= 0 ? "" : RandomNumberGenerator.GetString(Letters, size);

    /// <summary>
    /// A name for lists: the first word and the initial of the second, cut when the first is too long. "Mama von Lena"
    /// is "Mama L.", or all mothers of a class were called the same.
    /// </summary>
    public static string formatPlayerName(string? PlayerName, int characterLimit)
    {
        var name = (PlayerName ?? "").Trim();
        var blank = name.IndexOf(' ');
        if (blank < 0) return name.Length <= characterLimit ? name : Cut(name, characterLimit) + "...";
        if (blank - 1 > characterLimit) return Cut(name, characterLimit) + "...";
        var second = name[blank..].TrimStart();
        // A heart, a number or "& Opa" is no surname.
        if (!char.IsLetter(second, 0))
            return second.Length <= 4 || name.Length <= characterLimit ? name : Cut(name, characterLimit) + "...";
        if (char.IsLower(second[0]))
            second = Array.Find(second.Split(' '), word => word != "" && char.IsUpper(word[0])) ?? second;
        return $"{name[..blank]} {Cut(second, char.IsHighSurrogate(second[0]) ? 2 : 1)}.";
    }

    /// <summary>A span of time of at most so many parts; the days always count as one.</summary>
    public static string SecondsAsFormattedString(long timeInSeconds, int partLimit, string format)
    {
        var left = Math.Max(0, timeInSeconds);
        if (partLimit == int.MaxValue) return Formatter.formatRelativeTime(left, format);
        var kept = left / 86400 * 86400;
        var parts = kept > 0 ? 1 : 0;
        left -= kept;
        foreach (var unit in (ReadOnlySpan<long>)[3600, 60, 1])
        {
            if (parts >= partLimit) break;
            var part = left / unit * unit;
            left -= part;
            kept += part;
            // After 19 hours and no minute nobody counts the seconds.
            if (kept > 0) parts++;
        }
        return Formatter.formatRelativeTime(kept, format);
    }

    /// <summary>Puts the language's part of the address in place of "$$LANG$$"; English has none.</summary>
    public static string PreProcessLink(string url, string localeCode) => url.Replace("$$LANG$$", localeCode switch
    {
        _ when localeCode.StartsWith("en_", StringComparison.Ordinal) => "",
        "zh_CN" => "zh_CN/",
        "zh_TW" => "zh-hant/",
        _ => localeCode[..Math.Min(2, localeCode.Length)] + "/",
    });

    public static bool IsValidEmailID(string? emailID) => emailID != null && EmailPattern().IsMatch(emailID);

    public static string FirstCharToUpper(string? str) =>
        string.IsNullOrEmpty(str) ? "" : char.ToUpper(str[0]) + str[1..].ToLowerInvariant();

    /// <summary>Only A to Z.</summary>
    public static char CharToLower(char c) => char.IsAsciiLetterUpper(c) ? (char)(c + 32) : c;

    public static string EscapeURL(string url) => HttpUtility.UrlEncode(url)!.Replace("+", "%20");

    /// <summary>For names, not for secrets. What is not ASCII counts as "?".</summary>
    public static string CalculateMD5Hash(string input) =>
        Convert.ToHexStringLower(MD5.HashData(Encoding.ASCII.GetBytes(input)));

    /// <summary>Knows no quotes, and leaves carriage returns where they are.</summary>
    public static List<string[]> ParseCSVFile(string fileContents, char delimiter) =>
        [.. fileContents.Split('\n').Select(line => line.Split(delimiter))];

    /// <summary>Never leaves half a character behind.</summary>
    static string Cut(string text, int length) =>
        text[..(length > 0 && char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)];

    [GeneratedRegex(@"\A(?:[a-z0-9!#$%&'*+/=?^_`{|}~-]+(?:\.[a-z0-9!#$%&'*+/=?^_`{|}~-]+)*@(?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\.)+[a-z0-9](?:[a-z0-9-]*[a-z0-9])?)\z",
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant, matchTimeoutMilliseconds: 1000)]
    private static partial Regex EmailPattern();
}
