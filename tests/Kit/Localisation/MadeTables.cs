/*
 * Builds a LocalizationPackage whose files live in a dictionary, so that a test can write its own
 * tables and read them through the real loader. Add serializes a table under the current locale
 * and enters it in the manifest, and Load then makes the translator read everything. Tables must
 * therefore be added before Load, and both return the object so that calls can be chained.
 */
using Corvane.Core;
using Corvane.Localisation;

namespace Kit.Tests.Localisation;

/// <summary>A localisation package over tables made in a test.</summary>
sealed class MadeTables
{
    public Dictionary<string, byte[]> Files { get; } = [];
    public LocalizationPackage Package { get; }
    public TranslatorBase Translator => Package.Translator;

    public MadeTables(string locale = "en_US")
    {
        // The dictionary is searched each time a path is opened, so tables added after
        // construction are found. An unknown path gives a NotFound result, not an exception.
        Package = new LocalizationPackage(new LocalizationSettings(), path => Files.TryGetValue(path, out var bytes)
            ? new StreamResult(new MemoryStream(bytes))
            : new StreamResult(LoadError.NotFound, "no " + path));
        Package.LocaleSelector.RegisterLocale(new Locale(locale));
        Package.LocaleSelector.ChangeLocale(locale);
    }

    public MadeTables Add(string table, params (string Key, string Text)[] texts)
    {
        var package = new LocPackage { Bundles = { [table] = new LocBundle() } };
        // The text itself goes into the package, and the entry keeps only what AddStringData
        // returns for it. A key given twice keeps the last text.
        foreach (var (key, text) in texts)
            package.Bundles[table].Strings[key] = new LocString { Value = package.AddStringData(text) };
        return Add(table, package);
    }

    public MadeTables Add(string table, LocPackage package)
    {
        var manifest = Files.GetValueOrDefault("Localization/manifest", []);
        // The manifest grows with each call: after tables a and b it reads
        // "Localization/a\n\nLocalization/b\n\n". Adding a table again replaces its file but lists
        // it twice.
        Files["Localization/manifest"] = [.. manifest,
            .. System.Text.Encoding.UTF8.GetBytes($"Localization/{table}\n\n")];
        Files[$"Localization/{table}/{Package.LocaleSelector.CurrentLocale.Code}"] = Write(package);
        return this;
    }

    public MadeTables Load()
    {
        Assert.True(Translator.ReloadStrings().IsSuccessful);
        return this;
    }

    public static byte[] Write(LocPackage package)
    {
        var stream = new MemoryStream();
        new StringBinarySerializer().Serialize(package, null, stream);
        // ToArray still works on a MemoryStream that has been closed, so it does not matter
        // whether the serializer closes it.
        return stream.ToArray();
    }
}
