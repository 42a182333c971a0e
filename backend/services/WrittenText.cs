using System.Text.RegularExpressions;

namespace Pictaro.Backend.Services;

/// <summary>
/// The letters of a text as a reader takes them, without what stands between them, each with its place.
/// </summary>
sealed partial class WrittenText
{
    const string Digits = "01!34@5$7", AsLetters = "oiieaasst";

    readonly string text, letters;
    readonly List<(int Start, int End)> places = [];

    /// <summary>For each letter, the place of all of its kind that stand together there.</summary>
    readonly (int Start, int End)[] stretches;
    readonly bool seesDigits, seesLookAlikes, seesStretched;

    /// <summary>The features name the disguises to see through.</summary>
    public WrittenText(string text, string[] features)
    {
        this.text = text;
        seesDigits = features.Contains("leet_speak");
        seesLookAlikes = features.Contains("confusables");
        seesStretched = features.Contains("txt_speak");
        var read = new StringBuilder();
        var at = 0;
        foreach (var rune in text.EnumerateRunes())
        {
            var end = at + rune.Utf16SequenceLength;
            foreach (var letter in Read(rune).Where(char.IsLetter))
            {
                read.Append(letter);
                places.Add((at, end));
            }
            at = end;
        }
        letters = read.ToString();
        stretches = new (int, int)[letters.Length];
        for (int start = 0, end; start < letters.Length; start = end)
        {
            end = start + 1;
            while (end < letters.Length && letters[end] == letters[start] && Touch(end))
                end++;
            stretches.AsSpan(start..end).Fill((start, end));
        }
    }

    public static IEnumerable<string> Words(string text) => Word().Matches(text).Select(word => word.Value);

    public static bool HasNoBlanks(string word) => word[0] >= '\u3000';

    /// <summary>
    /// Short words stand inside many harmless ones, so they count only by themselves. So does a longer one that begins
    /// with "=", and a short one with "+" counts everywhere.
    /// </summary>
    public IEnumerable<Range> Find(string word)
    {
        var isClearInside = word[0] == '+' || word[0] != '=' && (word.Length > 4 || HasNoBlanks(word));
        word = word.TrimStart('=', '+');
        for (var start = 0; (start = letters.IndexOf(word[0], start)) >= 0; start++)
        {
            if (EndOf(word, start) is not { } end)
                continue;
            var isAll = start == 0 && end == letters.Length;
            if (isAll || (isClearInside ? IsOne(start, end) : StandsAlone(start, end)))
                yield return places[start].Start..places[end - 1].End;
            start = end - 1;
        }
    }

    string Read(Rune rune)
    {
        if (seesDigits && rune.IsAscii && Digits.IndexOf((char)rune.Value) is >= 0 and var digit)
            return AsLetters[digit].ToString();
        return seesLookAlikes
            ? LookAlikes.WithoutAccents(LookAlikes.Plain(rune))
            : Rune.ToLowerInvariant(rune).ToString();
    }

    /// <summary>None when the word does not begin there.</summary>
    int? EndOf(string word, int start)
    {
        var end = start;
        for (var i = 0; i < word.Length; i++)
        {
            if (end == letters.Length || letters[end] != word[i])
                return null;
            end++;
            var isLastOfItsKind = i + 1 == word.Length || word[i + 1] != word[i];
            if (seesStretched && isLastOfItsKind)
                end = EndOfStretched(end);
        }
        return end;
    }

    /// <summary>Three or more of a kind stand for as many as it takes; of vowels two are too many already.</summary>
    int EndOfStretched(int end)
    {
        var (first, last) = stretches[end - 1];
        return last - first > 2 || "aeiou".Contains(letters[end - 1]) ? last : end;
    }

    /// <summary>The end of a word and the beginning of the next make none, unless each letter stands apart.</summary>
    bool IsOne(int start, int end)
    {
        var inner = Enumerable.Range(start + 1, end - start - 1);
        return !inner.Any(HasBlankBefore) || !inner.Any(Touch);
    }

    /// <summary>A name has no blanks: there a capital begins the next word.</summary>
    bool StandsAlone(int start, int end) =>
        (start == 0 || !Touch(start) || IsCapitalAfterSmall(start))
        && (end == letters.Length || !Touch(end) || IsCapitalAfterSmall(end))
        && Enumerable.Range(start + 1, end - start - 1).All(Touch);

    /// <summary>Nothing stands between this letter and the one before.</summary>
    bool Touch(int at) => places[at - 1].End >= places[at].Start;

    bool HasBlankBefore(int at) =>
        text.AsSpan(places[at - 1].End..Math.Max(places[at - 1].End, places[at].Start)).ContainsAny(" '’\n");

    bool IsCapitalAfterSmall(int at) =>
        char.IsUpper(text[places[at].Start]) && char.IsLower(text[places[at - 1].Start]);

    [GeneratedRegex(@"[\p{L}\p{M}\p{N}']+")]
    private static partial Regex Word();
}
