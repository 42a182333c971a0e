/*
 * Turns the text tables of a content folder into binary files, after the checks of all the content
 * around them. Run stops at once at broken JSON; otherwise it gathers the faults of the tables,
 * the word rules, the word lists and the shop into one list. Only when nothing but gaps is in that
 * list does Write make a package for each table and locale. The caller gets the list in either
 * case and derives its exit code from it.
 */
using Corvane.Localisation;

namespace Pictaro.Content.Texts;

/// <summary>Writes the binary tables, one file per table and locale, and the manifest that lists the tables.</summary>
static class TableCompiler
{
    const string AssetFolder = "Localization";

    /// <summary>In the order in which they are loaded: a fault in one leaves the later ones unloaded.</summary>
    static readonly string[] tableNames = ["Gamekeys", "CvLocDateTimeFormats", "words", "specialwords", "categories",
        "robot"];

    /// <summary>Compiles the texts of a content folder, unless something is wrong with them.</summary>
    public static List<Fault> Run(string content)
    {
        // The other checks read these files as well.
        if (DataFiles.Check(content).ToList() is { Count: > 0 } broken) return broken;
        // The order of the lines matters: TextTable takes the first locale for English and fills
        // the gaps of the others from it.
        var locales = File.ReadAllLines(Path.Combine(content, "data", "languages.txt"));
        var tables = tableNames.ToDictionary(
            name => name, name => TextTable.Read(Path.Combine(content, "texts", name + ".txt"), locales));
        // WordRules adds what it finds to the same Faults lists that it yields from. Concat starts
        // it only after those lists have been read; the other way round its faults would come
        // twice.
        var faults = tables.Values.SelectMany(table => table.Faults).Concat(WordRules.Check(tables.Values)).ToList();
        faults.AddRange(new WordFiles(Path.Combine(content, "data"), tables).Check());
        faults.AddRange(new ShopFile(Path.Combine(content, "data", "store.json")).Check());
        // An empty list passes as well. With a real fault the files of an earlier run stay as they
        // are.
        if (faults.All(fault => fault.IsGap)) Write(tables.Values, locales, Path.Combine(content, AssetFolder));
        return faults;
    }

    static void Write(IEnumerable<TextTable> tables, string[] locales, string folder)
    {
        var serializer = new StringBinarySerializer();
        foreach (var table in tables)
        {
            Directory.CreateDirectory(Path.Combine(folder, table.Name));
            foreach (var locale in locales)
            {
                using var file = File.Create(Path.Combine(folder, table.Name, locale));
                serializer.Serialize(MakePackage(table, locale), null, file);
            }
        }
        File.WriteAllLines(Path.Combine(folder, "manifest"), tableNames.Select(name => $"{AssetFolder}/{name}"));
    }

    /// <summary>
    /// Each entry has a text for each locale by now, since TextTable.Read fills the gaps, so the
    /// lookup by locale needs no fallback.
    /// </summary>
    static LocPackage MakePackage(TextTable table, string locale)
    {
        var bundle = new LocBundle();
        var package = new LocPackage { Bundles = { [table.Name] = bundle } };
        var variations = new Dictionary<string, IReadOnlyList<string?>>();
        foreach (var entry in table.Entries.Values)
        {
            var text = bundle.Strings[entry.Key] = new LocString();
            if (!entry.Variations.TryGetValue(locale, out var forms)) continue;
            // The attributes go into the bundle and the texts into a list beside it. Both are made
            // from the same forms in the same order, so that position n means the same form in
            // each.
            text.Variations = [.. forms.Select(
                form => new LocVariationEntry { Attributes = [.. form.Attributes.Select(ParseAttributes)] })];
            variations[entry.Key] = [.. forms.Select(form => form.Text)];
        }
        package.AddStringData(table.Name,
            table.Entries.Values.ToDictionary(entry => entry.Key, entry => entry.Texts[locale]), variations);
        return package;
    }

    /// <summary>"-" asks for nothing; otherwise names joined by "+", such as "fem+plural".</summary>
    static LocStringAttributes ParseAttributes(string names)
    {
        var word = new LocStringAttributes();
        foreach (var name in names.Split('+').Where(name => name != "-"))
        {
            // A name is tried as each of the four attributes and has to change one of them. An
            // unknown name changes nothing and throws, and so does the second one in "fem+fem".
            var before = word;
            word.Gender = LocaleEnums.GenderFromString(name) ?? word.Gender;
            word.Article = LocaleEnums.ArticleFromString(name) ?? word.Article;
            word.Plural = LocaleEnums.PluralFromString(name) ?? word.Plural;
            word.Case = LocaleEnums.CaseFromString(name) ?? word.Case;
            if (word == before) throw new FormatException($"\"{name}\" is no grammatical attribute.");
        }
        return word;
    }
}
