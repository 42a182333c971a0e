using System.Text.RegularExpressions;

namespace Pictaro.Backend.Players;

/// <summary>
/// A name in the letters that others type, who hear it, read it on a small card, or copy it with the signs around it.
/// </summary>
/// <param name="FirstName">The least by which its owner is meant.</param>
readonly partial record struct TypedName(string Letters, string FirstName)
{
    /// <summary>Cards show no more of a long word.</summary>
    const int LongestOnCards = 12;

    static readonly string[] joining = ["and", "e", "et", "und", "y"];

    /// <summary>"Jörg" is typed in two ways, and "João da Silva" reads "João S." on cards.</summary>
    public static IEnumerable<TypedName> AllOf(string name) =>
        from written in new[] { name, WithoutSmallWords(name) }.Distinct()
        from letters in LettersOf(written)
        from first in LettersOf(FirstNameIn(written))
        where letters.StartsWith(first, StringComparison.Ordinal)
        select new TypedName(letters, first);

    public static string[] LettersOf(string name) => LookAlikes.AsTyped(LookAlikes.Fold(name));

    /// <summary>
    /// "Nora Lee" reads "Nora L." on her own profile, and is "Nora" to her friends. But "Nora1" is not "Nora12".
    /// </summary>
    public bool IsBegunBy(string typed) => Letters.StartsWith(typed, StringComparison.Ordinal)
        && typed.StartsWith(FirstName, StringComparison.Ordinal) && !char.IsDigit(typed[^1]);

    /// <summary>Where nobody has typed a capital, only "and" is small for certain.</summary>
    public static string WithoutSmallWords(string name)
    {
        var words = name.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var hasCapitals = words.Skip(1).Any(IsCapital);
        string[] large = [.. words.Skip(1).Where(word => hasCapitals ? IsCapital(word) : !joining.Contains(word))];
        return large.Length > 0 ? string.Join(' ', [words[0], .. large]) : name;

        static bool IsCapital(string word) => char.IsUpper(word, 0);
    }

    static string FirstNameIn(string name)
    {
        var end = EndOfWord().Match(name) is { Success: true } found ? found.Index : name.Length;
        return name[..Math.Min(end, LongestOnCards)];
    }

    /// <summary>Names without blanks are written "NoraLee", "Nora_Lee" or "Nora7". One letter is no word.</summary>
    [GeneratedRegex(@"(?<=\p{L}\p{M}*\p{L}\p{M}*)(?![\p{L}\p{M}])|(?<=\p{L}\p{Ll})(?=\p{Lu})")]
    private static partial Regex EndOfWord();
}
