using System.Text.RegularExpressions;

namespace Pictaro.Content.Texts;

/// <summary>What is only missing in some language does not stop the build.</summary>
record Fault(string File, int Line, string Message, bool IsGap = false);

/// <summary>
/// One text in one language, with the attributes that the values at its placeholders must have for it to be used.
/// </summary>
record Variation(string[] Attributes, string Text);

/// <summary>One key in all languages: the default texts and their variations, by locale.</summary>
record TextEntry(string Key, int Line)
{
    public Dictionary<string, string> Texts { get; } = [];
    public Dictionary<string, List<Variation>> Variations { get; } = [];

    public void SayInEnglish(string locale, string english)
    {
        Texts[locale] = Texts.GetValueOrDefault(english, "");
        if (Variations.TryGetValue(english, out var forms)) Variations[locale] = forms;
    }
}

/// <summary>
/// A source file. Either a key on a line of its own and its texts indented below it, a language each:
/// <code>
/// coin
///   en  coin
///   en [plural]  coins
/// </code>
/// or, for words, a grid with a row for each key. What a language lacks it says in English.
/// </summary>
sealed partial class TextTable(string file, IReadOnlyList<string> locales)
{
    public string Name { get; } = Path.GetFileNameWithoutExtension(file);
    public Dictionary<string, TextEntry> Entries { get; } = [];
    public List<Fault> Faults { get; } = [];
    public bool IsGrid { get; private set; }

    string English => locales[0];

    /// <param name="locales">English first.</param>
    public static TextTable Read(string file, IReadOnlyList<string> locales)
    {
        var table = new TextTable(file, locales);
        if (File.Exists(file)) table.Parse(File.ReadAllLines(file));
        else table.Report(1, $"the table \"{table.Name}\" is missing");
        table.FillGaps();
        table.CheckPlaceholders();
        return table;
    }

    public void Report(int line, string message, bool isGap = false) => Faults.Add(new(file, line, message, isGap));

    void Parse(string[] lines)
    {
        string[]? columns = null;
        TextEntry? entry = null;
        for (var i = 0; i < lines.Length; i++)
        {
            var line = lines[i].TrimEnd();
            if (line.Length == 0 || line[0] == '#') continue;
            if (columns is null && Entries.Count == 0 && line.StartsWith("key "))
            {
                columns = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
                IsGrid = true;
            }
            else if (columns is not null) ParseRow(columns, line, i + 1);
            else if (line[0] != ' ') entry = Add(line, i + 1);
            else ParseText(entry, line, i + 1);
        }
    }

    TextEntry Add(string key, int line)
    {
        var entry = new TextEntry(key, line);
        if (!Entries.TryAdd(key, entry)) Report(line, $"the key \"{key}\" is there twice");
        return entry;
    }

    void ParseRow(string[] columns, string line, int number)
    {
        var cells = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (cells.Length != columns.Length)
        {
            Report(number, $"\"{cells[0]}\" needs a word in each of {string.Join(", ", columns.Skip(1))}");
            return;
        }
        var entry = Add(cells[0], number);
        // A star only tells that the word is not what the computer players' drawing shows.
        for (var i = 1; i < cells.Length; i++) entry.Texts[LocaleOf(columns[i])!] = cells[i].TrimEnd('*');
    }

    [GeneratedRegex(@"^ +(?<language>[a-z]{2})(?: \[(?<attributes>[^\]]*)\])?  ?(?<text>.+)$")]
    private static partial Regex TextLine();

    void ParseText(TextEntry? entry, string line, int number)
    {
        var match = TextLine().Match(line);
        if (entry is null || !match.Success || LocaleOf(match.Groups["language"].Value) is not { } locale)
        {
            Report(number, "this is neither a key nor a text with its language");
            return;
        }

        var text = match.Groups["text"].Value.Replace("\\n", "\n");
        if (match.Groups["attributes"].Success)
        {
            if (!entry.Variations.TryGetValue(locale, out var variations)) entry.Variations[locale] = variations = [];
            variations.Add(
                new Variation(match.Groups["attributes"].Value.Split(',', StringSplitOptions.TrimEntries), text));
        }
        else if (!entry.Texts.TryAdd(locale, text)) Report(number, $"\"{entry.Key}\" has two texts for {locale}");
    }

    [GeneratedRegex(@"\{(?:\d+|n|time)\}")]
    private static partial Regex Placeholder();

    string? LocaleOf(string language) => locales.FirstOrDefault(locale => locale.StartsWith(language));

    void FillGaps()
    {
        foreach (var locale in locales)
        {
            var gaps = Entries.Values.Where(entry => !entry.Texts.ContainsKey(locale)).ToList();
            if (gaps.Count == 0) continue;
            if (locale == English)
                foreach (var entry in gaps) Report(entry.Line, $"\"{entry.Key}\" has no text for {locale}");
            // Words without a column are meant to be English: the tiles have no other letters.
            else if (!IsGrid)
                Report(gaps[0].Line, $"{locale} lacks {gaps.Count} of {Entries.Count} texts", isGap: true);
            foreach (var entry in gaps) entry.SayInEnglish(locale, English);
        }
    }

    void CheckPlaceholders()
    {
        foreach (var entry in Entries.Values)
        {
            var expected = entry.Texts.Values.SelectMany(Placeholders).ToHashSet();
            foreach (var (locale, text) in entry.Texts)
                foreach (var placeholder in expected.Except(Placeholders(text)))
                    Report(entry.Line, $"\"{entry.Key}\" lacks the placeholder {placeholder} for {locale}");
        }
    }

    static IEnumerable<string> Placeholders(string text) => Placeholder().Matches(text).Select(match => match.Value);
}
