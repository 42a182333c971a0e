/*
 * Compares the CSV and JSON lists of the data folder with the text tables and with each other.
 * Check reads the three CSV files, compares their keys, drops the word rows that later steps could
 * not use, and then runs the checks that need several files together. All of them add to one list
 * of faults through Report. None of these faults is a gap, so a single one keeps the tables from
 * being written.
 */
using System.Text.Json;

namespace Pictaro.Content.Texts;

/// <summary>
/// The lists in content/data that the game reads beside the texts: every word in them has a text, and there are enough
/// words for everybody.
/// </summary>
sealed class WordFiles(string folder, IReadOnlyDictionary<string, TextTable> tables)
{
    /// <summary>The tutorials offer these words by id; the last one belongs to the first art-book category.</summary>
    static readonly string[] tutorialWords = ["5632", "92", "62", "9"];

    /// <summary>
    /// Spelt as in the CSV files; levels.json has the same names in small letters.
    /// </summary>
    static readonly string[] difficulties = ["EASY", "MEDIUM", "HARD"];

    /// <summary>Words that a new player must find at each difficulty, so that none comes back soon.</summary>
    const int wordsAtStart = 60;

    /// <summary>What the game offers of the day's category.</summary>
    const int wordsOfTheDay = 15;

    /// <summary>
    /// Grows with every call of Check, so an instance is good for one run.
    /// </summary>
    readonly List<Fault> faults = [];

    public IReadOnlyList<Fault> Check()
    {
        // Later code reads the cells by position. A word has its id, key, difficulty, level and
        // art-book category; a special word its key, category id and difficulty; a category its id
        // and key.
        var words = ReadRows("words.csv", 5);
        var specialWords = ReadRows("specialwords.csv", 3);
        var categories = ReadRows("categories.csv", 5);
        // The keys are compared before any row is dropped for its difficulty or level, or such a
        // word would also be reported as missing from the list.
        CompareKeys("words.csv", words.Select(row => "wordlist_" + row[1]), "words");
        CompareKeys("specialwords.csv", specialWords.Select(row => "wordlist_" + row[0]), "specialwords");
        CompareKeys("categories.csv", categories.Select(row => row[1]), "categories");

        foreach (var id in words.CountBy(row => row[0]).Where(id => id.Value > 1))
            Report("words.csv", $"the id {id.Key} is there twice");
        // ToList ends the search before the loop removes rows from the same list. CheckFirstLevel
        // relies on the removal: it parses the level of the remaining rows without a test.
        foreach (var row in words.Where(row => !difficulties.Contains(row[2]) || !int.TryParse(row[3], out _)).ToList())
        {
            Report("words.csv", $"\"{row[1]}\" needs a difficulty and a level");
            words.Remove(row);
        }
        foreach (var row in specialWords.Where(row => !difficulties.Contains(row[2])))
            Report("specialwords.csv", $"\"{row[0]}\" needs a difficulty");

        CheckArtBook(words);
        CheckSpecialDays(specialWords, categories);
        CheckFirstLevel(words);
        CheckRobot();
        return faults;
    }

    void Report(string file, string message) => faults.Add(new Fault(Path.Combine(folder, file), 1, message));

    /// <summary>
    /// The game takes every line after the first for a record, so that an empty one at the end counts as a broken one.
    /// </summary>
    List<string[]> ReadRows(string file, int columns)
    {
        var rows = ReadLines(file).Skip(1).Select(line => line.Split(',')).ToList();
        // Rows of another width are dropped as well as reported, so that the checks can index
        // every cell.
        if (rows.RemoveAll(row => row.Length != columns) > 0)
            Report(file, $"every line needs {columns} columns, and the file may not end with an empty line");
        return rows;
    }

    /// <summary>
    /// Split keeps the empty piece behind a last line break, which File.ReadAllLines would swallow:
    /// "a\nb\n" gives three lines here, and ReadRows can report the third.
    /// </summary>
    string[] ReadLines(string file) =>
        File.ReadAllText(Path.Combine(folder, file)).ReplaceLineEndings("\n").Split('\n');

    /// <summary>
    /// Each key found is taken out of the set, so a second one fails like an unknown one, and what
    /// remains has no row. With keys a, a, c and texts a, b, the second a, c and b are reported.
    /// </summary>
    void CompareKeys(string file, IEnumerable<string> keys, string table)
    {
        var texts = tables[table].Entries.Keys.ToHashSet();
        foreach (var key in keys)
            if (!texts.Remove(key)) Report(file, $"\"{key}\" is there twice or has no text in the table \"{table}\"");
        foreach (var key in texts) Report(file, $"\"{key}\" of the table \"{table}\" is missing here");
    }

    /// <summary>
    /// The document is left undisposed because the returned element still reads from it.
    /// </summary>
    JsonElement ReadJson(string file) => JsonDocument.Parse(File.ReadAllText(Path.Combine(folder, file))).RootElement;

    void CheckArtBook(List<string[]> words)
    {
        var categories = ReadJson("artbook.json").EnumerateArray()
            .Select(category => category.GetProperty("ID").GetInt32().ToString()).ToHashSet();
        // A category of "0" stands for none and is not looked up.
        foreach (var row in words.Where(row => row[4] != "0" && !categories.Contains(row[4])))
            Report("words.csv", $"\"{row[1]}\" is of an unknown category");
        foreach (var id in tutorialWords.Except(words.Select(row => row[0])))
            Report("words.csv", $"the word {id} of the tutorials is missing");
        // If the word is missing altogether, only the check above reports it.
        if (words.Exists(row => row[0] == tutorialWords[^1] && row[4] != "1"))
            Report("words.csv", $"the word {tutorialWords[^1]} belongs to the first category");
    }

    void CheckSpecialDays(List<string[]> specialWords, List<string[]> categories)
    {
        foreach (var category in categories)
            if (specialWords.Count(row => row[1] == category[0]) < wordsOfTheDay)
                Report("specialwords.csv", $"\"{category[1]}\" needs {wordsOfTheDay} words");
        // A day whose category is not in categories.csv is left out here, and so is reported below
        // as having none.
        var days = ReadJson("specialdays.json").EnumerateArray()
            .Where(entry => categories.Exists(category => category[0] == entry.GetProperty("category_id").ToString()))
            .Select(entry => entry.GetProperty("day").GetInt32());
        foreach (var day in Enumerable.Range(1, 31).Except(days))
            Report("specialdays.json", $"day {day} has no category");
    }

    /// <summary>The robot names whatever its network knows.</summary>
    void CheckRobot()
    {
        // Works in one direction only: a name in the table that the network has no label for is no
        // fault.
        foreach (var label in ReadLines("../models/doodles.txt").Except(tables["robot"].Entries.Keys))
            Report("../texts/robot.txt", $"\"{label}\" has no name");
    }

    void CheckFirstLevel(List<string[]> words)
    {
        var filters = ReadJson("levels.json").GetProperty("levels")[0].GetProperty("filter");
        foreach (var difficulty in difficulties)
        {
            var filter = filters.GetProperty(difficulty.ToLowerInvariant());
            // Both bounds count: a filter from 1 to 3 takes the levels 1, 2 and 3.
            var found = words.Count(
                row => row[2] == difficulty && int.Parse(row[3]) >= filter.GetProperty("min").GetInt32()
                    && int.Parse(row[3]) <= filter.GetProperty("max").GetInt32());
            if (found < wordsAtStart)
                Report("words.csv", $"a new player has {found} words at {difficulty}, not {wordsAtStart}");
        }
    }
}
