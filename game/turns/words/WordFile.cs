/*
 * Turns the text of the word lists into models of words and categories. The public readers hand
 * Read a function that builds one record from the fields of a line; Read splits the text and deals
 * with lines that fail. Reading is lazy: lines are parsed, translated and reported only while the
 * result is enumerated, and again on each new enumeration.
 */
using System.Globalization;

namespace Pictaro.Turns;

/// <summary>
/// Reads the lists of words: a header, then a record a line, its fields parted by commas. A damaged line is reported
/// and passed over.
/// </summary>
static class WordFile
{
    public static IEnumerable<WordModel> ReadWords(string? file) => Read(file, fields =>
    {
        var difficulty = ReadDifficulty(fields[2]);
        return new WordModel
        {
            ID = ReadNumber(fields[0]),
            Key = fields[1],
            WordText = Translate("words", "wordlist_" + fields[1]),
            Difficulty = difficulty,
            XPPayout = WordManager.GetXPPayoutForDifficulty(difficulty),
            Level = ReadNumber(fields[3]),
            CategoryId = ReadNumber(fields[4]),
        };
    });

    public static IEnumerable<WordCategoryModel> ReadCategories(string? file) => Read(file, fields =>
        new WordCategoryModel(
            ReadNumber(fields[0]), Translate("categories", fields[1]), ReadNumber(fields[2]), ReadNumber(fields[3]))
        {
            Increment = ReadNumber(fields[4]),
        });

    public static IEnumerable<(int Category, WordModel Word)> ReadSpecialWords(
        string? file, IReadOnlyDictionary<int, WordCategoryModel> categories) => Read(file, fields =>
    {
        // The increment of the category is added to the payout for the difficulty: 5 and 10 give
        // 15. An unknown category adds 0, and the word is kept.
        var (category, difficulty) = (ReadNumber(fields[1]), ReadDifficulty(fields[2]));
        return (category, new WordModel
        {
            Key = fields[0],
            WordText = Translate("specialwords", "wordlist_" + fields[0]),
            Difficulty = difficulty,
            XPPayout = (categories.GetValueOrDefault(category)?.Increment ?? 0)
                + WordManager.GetXPPayoutForDifficulty(difficulty),
            IsSpecialWord = true,
        });
    });

    static IEnumerable<T> Read<T>(string? file, Func<string[], T> read)
    {
        // The first line is dropped before empty ones are filtered, so a blank first line counts
        // as the header. The '\r' goes first, or blank lines of a Windows file would be reported
        // as damaged. Null gives no records.
        foreach (var line in (file ?? "").Split('\n').Skip(1).Select(line => line.TrimEnd('\r'))
            .Where(line => line != ""))
        {
            // Declared outside because C# allows no yield return inside a try that has a catch.
            T record;
            try
            {
                record = read(line.Split(','));
            }
            catch (Exception e) when (e is FormatException or IndexOutOfRangeException or OverflowException)
            {
                Log<WordManager>.Error("A line of a word list cannot be read: {0}", line);
                continue;
            }
            yield return record;
        }
    }

    /// <summary>What the word is called in another language of the game, whose texts have been loaded.</summary>
    public static string TextIn(Locale locale, WordModel word) =>
        Texts.Translator.T(locale, word.IsSpecialWord ? "specialwords" : "words", "wordlist_" + word.Key);

    static string Translate(string bundle, string key) => Texts.Translator.T(bundle, key);
    static int ReadNumber(string field) => int.Parse(field, CultureInfo.InvariantCulture);
    /// <summary>
    /// TryParse also takes bare numbers, even ones without a name in the enum, so IsDefined has to
    /// turn those away. The exception makes Read skip the line.
    /// </summary>
    static WordComplexity ReadDifficulty(string field) =>
        Enum.TryParse<WordComplexity>(field, out var difficulty) && Enum.IsDefined(difficulty)
            ? difficulty
            : throw new FormatException();
}
