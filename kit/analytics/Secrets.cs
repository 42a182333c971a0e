using System.Text.RegularExpressions;

namespace Corvane.Analytics;

/// <summary>
/// What must not get into any report. Both patterns are looked for by a fixed text in them: some messages hold a whole
/// record.
/// </summary>
public static partial class Secrets
{
    static readonly string home =
        System.Environment.GetFolderPath(System.Environment.SpecialFolder.UserProfile);

    /// <summary>The text with stars for its addresses, tokens, passwords, PINs and codes.</summary>
    public static string Mask(string text) =>
        Address().Replace(Secret().Replace(HideHome(text), "${name}***"), "***");

    /// <summary>The path of a file often begins with the full name of whoever uses the computer.</summary>
    public static string HideHome(string text) => home.Length > 1 ? text.Replace(home, "~") : text;

    // In a web address, "%40" stands for the "@".
    [GeneratedRegex(@"[\w.+-]+[@%](?<=@|%(?=40))[\w-]+(\.[\w-]+)+", RegexOptions.ExplicitCapture)]
    private static partial Regex Address();

    [GeneratedRegex("""
        (?<name> (token|secret) \w{0,20} \W{1,6}) [\w+/=|.-]{16,}
        | (?<name> password \\?"? \s? [:=] \W{0,3}) [^\s",]+
        | (?<name> (pin|code) \W{1,6}) \d{6,}
        """, RegexOptions.IgnorePatternWhitespace | RegexOptions.IgnoreCase | RegexOptions.ExplicitCapture)]
    private static partial Regex Secret();
}
