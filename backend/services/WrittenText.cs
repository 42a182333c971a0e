using System.Text.RegularExpressions;

namespace Pictaro.Backend.Services;

/// <summary>
/// The letters of a text as a reader takes them, without what stands between them, each with its place.
/// </summary>
sealed partial class WrittenText
{
    readonly string plain, letters;
    readonly List<(int Start, int End)> places = [];

    /// <summary>The features name the disguises to see through.</summary>
    public WrittenText(string text, string[] features)
    {
        plain = text.ToLowerInvariant();
        if (features.Contains("confusables"))
            plain = Swap(plain, "аеіорсѕухкαιοκνı", "aeiopcsyxkaiokvi");
        if (features.Contains("leet_speak"))
            plain = Swap(plain, "01!34@5$7", "oiieaasst");
        foreach (Match letter in (features.Contains("txt_speak") ? StretchedLetter() : Letter()).Matches(plain))
            places.Add((letter.Index, letter.Index + letter.Length));
        letters = string.Concat(places.Select(place => plain[place.Start]));
    }

    public static IEnumerable<string> Words(string text) => Word().Matches(text).Select(word => word.Value);

    public static bool HasNoBlanks(string word) => word[0] >= '\u3000';

    /// <summary>Short words stand inside many harmless ones, so they count only by themselves.</summary>
    public IEnumerable<Range> Find(string word)
    {
        var isClearInside = word.Length > 4 || HasNoBlanks(word) || letters == word;
        for (var at = -1; (at = letters.IndexOf(word, at + 1, StringComparison.Ordinal)) >= 0;)
        {
            var (start, end) = (places[at].Start, places[at + word.Length - 1].End);
            if (isClearInside || !IsLetter(start - 1) && !IsLetter(end) && plain[start..end].All(char.IsLetter))
                yield return start..end;
        }
    }

    bool IsLetter(int at) => at >= 0 && at < plain.Length && char.IsLetter(plain[at]);

    static string Swap(string text, string these, string those) =>
        string.Concat(text.Select(letter => these.IndexOf(letter) is >= 0 and var at ? those[at] : letter));

    [GeneratedRegex(@"\p{L}")]
    private static partial Regex Letter();

    /// <summary>Three or more of a kind stand for one.</summary>
    [GeneratedRegex(@"(\p{L})(\1{2,})?")]
    private static partial Regex StretchedLetter();

    [GeneratedRegex(@"[\p{L}\p{M}\p{N}']+")]
    private static partial Regex Word();
}
