/*
 * Checks the words of the grid tables for their letters and for doubles, reporting into each
 * table's own Faults and yielding what was added. As an iterator it does both only while it is
 * enumerated.
 */
using System.Text.RegularExpressions;

namespace Pictaro.Content.Texts;

/// <summary>Words to draw are spelt with letter tiles, and the game finds them by their text.</summary>
static partial class WordRules
{
    [GeneratedRegex("^[A-Z]{3,12}$")]
    private static partial Regex Tiles();

    public static IEnumerable<Fault> Check(IEnumerable<TextTable> tables)
    {
        // Shared by all grids, so a word may not recur in another table either. The locale is part
        // of the key, since words filled in from English are the same in several locales.
        var taken = new Dictionary<(string Locale, string Word), string>();
        foreach (var table in tables.Where(table => table.IsGrid))
        {
            // Faults from reading the table are already in the list and are skipped below.
            var known = table.Faults.Count;
            foreach (var entry in table.Entries.Values)
                foreach (var (locale, word) in entry.Texts)
                {
                    if (!Tiles().IsMatch(word))
                        table.Report(entry.Line, $"\"{word}\" ({locale}) is not 3 to 12 capital letters A to Z");
                    if (!taken.TryAdd((locale, word), entry.Key))
                        table.Report(entry.Line,
                            $"\"{word}\" ({locale}) is the word of \"{taken[(locale, word)]}\" already");
                }
            foreach (var fault in table.Faults.Skip(known)) yield return fault;
        }
    }
}
