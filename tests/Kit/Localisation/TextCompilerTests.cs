/*
 * Runs TableCompiler over a damaged copy of the shipped sources and checks the faults it returns.
 * The constructor copies the folders, a test then edits files in the copy, and Dispose deletes it.
 * xUnit makes a new instance for each test, so no edit reaches another test or the real sources.
 */
using Pictaro.Content.Texts;

namespace Kit.Tests.Localisation;

/// <summary>Faults in the sources that must stop the build, put into a copy of the real ones.</summary>
public sealed class TextCompilerTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("texts").FullName;

    public TextCompilerTests()
    {
        // Just the files directly inside these three folders are copied. The copy therefore starts
        // without a "Localization" folder, on which the check for written output relies.
        foreach (var name in new[] { "texts", "data", "models" })
        {
            Directory.CreateDirectory(Path.Combine(folder, name));
            foreach (var file in Directory.EnumerateFiles(Path.Combine(ShippedTextsTests.content, name)))
                File.Copy(file, Path.Combine(folder, name, Path.GetFileName(file)));
        }
    }

    public void Dispose() => Directory.Delete(folder, true);

    [Fact]
    public void Every_fault_is_named_and_nothing_is_written()
    {
        (string File, string Text, string Broken, string Fault)[] cases =
        [
            ("texts/categories.txt", "  en  Pirates\n", "", "\"pirates\" has no text for en_US"),
            ("texts/Gamekeys.txt", "  fr  Étape {0}\n", "  fr  Étape\n",
                "\"art_book_tier_num\" lacks the placeholder {0} for fr_FR"),
            ("texts/words.txt", " ERIZO ", " ERIZÓ ", "\"ERIZÓ\" (es_ES) is not 3 to 12 capital letters A to Z"),
            ("texts/specialwords.txt", " BARRIL ", " TORTUGA",
                "\"TORTUGA\" (es_ES) is the word of \"wordlist_turtle\" already"),
            ("models/doodles.txt", "lighthouse", "beacon", "\"beacon\" has no name"),
            ("data/words.csv", ",moon,", ",mooon,", "\"wordlist_moon\" of the table \"words\" is missing here"),
            ("data/words.csv", "\n9,", "\n900,", "the word 9 of the tutorials is missing"),
            ("data/specialwords.csv", "hook,101", "hook,102", "\"pirates\" needs 15 words"),
            ("data/specialdays.json", "\"day\": 31", "\"day\": 30", "day 31 has no category"),
            ("data/store.json", "\"price\": 330", "\"prize\": 330", "the product \"bombs_20\" has no \"price\""),
            ("data/store.json", "{\"ID\": \"sunset\"}", "{\"ID\": \"sunrise\"}",
                "there is no product \"sunrise\" to list"),
            ("data/categories.csv", ",gadgets,15,1,2", ",gadgets,15,1,2\n",
                "every line needs 5 columns, and the file may not end with an empty line"),
        ];
        // All cases are put in before a single run, so one fault must not keep the compiler from
        // finding the others. Files are read again for each case, which lets several edits to one
        // file add up.
        foreach (var (file, text, broken, _) in cases)
        {
            var path = Path.Combine(folder, file);
            var source = File.ReadAllText(path);
            // Just the first place is changed. If the sources no longer contain the text, the
            // index is -1 and the slice below throws, so an outdated case fails here instead of
            // testing nothing.
            var at = source.IndexOf(text, StringComparison.Ordinal);
            File.WriteAllText(path, source[..at] + broken + source[(at + text.Length)..]);
        }

        var faults = TableCompiler.Run(folder).ConvertAll(fault => fault.Message);

        // Further faults are allowed, since one edit can cause more than the one it is listed
        // with.
        foreach (var (_, _, _, fault) in cases) Assert.Contains(fault, faults);
        Assert.False(Directory.Exists(Path.Combine(folder, "Localization")));
    }

    [Fact]
    public void A_data_file_that_cannot_be_read_is_named_with_the_line()
    {
        var file = Path.Combine(folder, "data", "titles.json");
        var lines = File.ReadAllLines(file);
        // The search starts at index 1 and so skips the first line of the file.
        var comma = Array.FindIndex(lines, 1, line => line.EndsWith(','));
        lines[comma] = lines[comma].TrimEnd(',');
        File.WriteAllLines(file, lines);

        var fault = Assert.Single(TableCompiler.Run(folder));

        // It is missed where the next thing begins.
        Assert.Equal((file, comma + 2), (fault.File, fault.Line));
    }

    [Fact]
    public void Line_ends_of_another_system_are_no_fault()
    {
        // Other kinds of files are left alone, because reading and writing them as text could
        // damage them.
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
            if (Path.GetExtension(file) is ".txt" or ".csv" or ".json")
                File.WriteAllText(file, File.ReadAllText(file).ReplaceLineEndings("\r\n"));

        // Gaps are let through, as the shipped sources may have some. Any other fault fails the
        // test and shows its message.
        Assert.All(TableCompiler.Run(folder), fault => Assert.True(fault.IsGap, fault.Message));
    }
}
