using System.Text.RegularExpressions;

namespace Corvane.Analytics;

/// <summary>What must not get into any report.</summary>
public static partial class Secrets
{
    /// <summary>The text with stars for its addresses, tokens, passwords, PINs and codes.</summary>
    public static string Mask(string text) => Secret().Replace(text, "${name}***");

    [GeneratedRegex("""
        [\w.+-]{1,64} (@|%40) [\w-]+ (\.[\w-]+)+                    # an address
        | (?<name> (token|secret) \w{0,20} \W{1,6}) [\w+/=|.-]{16,}
        | (?<name> password \\?"? \s? [:=] \W{0,3}) [^\s",]+
        | (?<name> (pin|code) \W{1,6}) \d{6,}
        """, RegexOptions.IgnorePatternWhitespace | RegexOptions.IgnoreCase | RegexOptions.ExplicitCapture)]
    private static partial Regex Secret();
}
