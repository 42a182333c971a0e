/*
 * Checks how a translator fills texts, picks forms and behaves when something is missing, and how
 * locales are chosen. MadeTables builds the tables in memory; Load gives back an object with the
 * Translator and the Files it reads, so a test can damage a file and reload. T returns finished
 * text, while TK and TN return tokens that carry attributes and can be put into other texts as
 * values.
 */
using Corvane.Core;
using Corvane.Localisation;

namespace Kit.Tests.Localisation;

public class TranslatorTests
{
    /// <summary>
    /// A preposition in the text merges with the article of the value: "zu" and "der Park" give
    /// "zum Park". A value at the start gets a capital, but the single letter "a" stays small.
    /// Blanks around a number are accepted, so "{ 1 }" takes the second value. Placeholders without
    /// a matching value stay as written, a lone opening brace disappears, and null becomes empty
    /// text.
    /// </summary>
    [Theory]
    [InlineData("de_DE", "Ich gehe zu {0}", "Ich gehe zum Park", "der Park")]
    [InlineData("de_DE", "Ich gehe zu {0}", "Ich gehe zur Oma", "die Oma")]
    [InlineData("it_IT", "di {0}", "del gatto", "il gatto")]
    [InlineData("it_IT", "di {0}", "dell'amico", "l'amico")]
    [InlineData("fr_FR", "de {0}", "d'amis", "des amis")]
    [InlineData("fr_FR", "de {0}", "de chats", "des chats")]
    [InlineData("fr_FR", "de {0}", "du chat", "le chat")]
    [InlineData("pt_BR", "o tempo de {0}", "o tempo da Ana", "a Ana")]
    [InlineData("es_ES", "voy a {0}", "voy a la playa", "la playa")]
    [InlineData("en_US", "{0} draws", "Anna draws", "anna")]
    [InlineData("en_US", "{0} draws", "a draws", "a")]
    [InlineData("en_US", "{ 1 }{2}{x}{-1}{{0}}", "Two{2}{x}{-1}{{0}}", "one", "two")]
    [InlineData("en_US", "a { b", "a  b", "one")]
    [InlineData("en_US", "{0}, {1}", ", 7", null, 7)]
    public void Values_are_put_into_the_text(string locale, string text, string expected, params object?[] values)
    {
        var tables = new MadeTables(locale).Add("Gamekeys", ("key", text)).Load();
        Assert.Equal(expected, tables.Translator.T("Gamekeys", "key", values));
    }

    [Fact]
    public void Asking_for_no_key_is_logged()
    {
        var translator = new MadeTables("en_US").Add("Gamekeys", ("key", "text")).Load().Translator;
        // The capture starts after loading, so just the call below can add to it. The message of
        // the exception stands in front of the logged line, hence the check of the end alone.
        using var log = new LogCapture();
        Assert.False(translator.Exists("Gamekeys", null!));
        Assert.EndsWith("Error checking if Gamekeys/(null) exists.", Assert.Single(log.Take()));
    }

    [Theory]
    [InlineData("en", "James' Anna's")]
    [InlineData("no", "James' Annas")]
    [InlineData("sv", "James Annas")]
    [InlineData("fr", "de James d'Anna")]
    [InlineData("es", "James Anna")]
    public void Names_become_possessive_once(string language, string expected)
    {
        var package = new LocPackage { Bundles = { ["Gamekeys"] = new LocBundle() } };
        // Both places ask for the possessive, and the language decides how it looks. Neither value
        // begins the text, where it would get a capital and turn "de James" into "De James".
        var possessive = new LocStringAttributes { IsPossessive = true };
        package.Bundles["Gamekeys"].Strings["key"] =
            new LocString
            {
                Value = package.AddStringData("- {0} {1}"),
                ReplacementAttributes = [possessive, possessive],
            };
        var translator = new MadeTables(language + "_XX").Add("Gamekeys", package).Load().Translator;
        object?[] names = [translator.TN("James"), translator.TN("Anna")];
        Assert.Equal("- " + expected, translator.T("Gamekeys", "key", names));
        // The same tokens are used a second time. If T changed them while building the possessive,
        // a second ending would show up here.
        Assert.Equal("- " + expected, translator.T("Gamekeys", "key", names));
    }

    [Theory]
    [InlineData("en_US", "1 -1", "0 2 1.5")]
    [InlineData("en_US", "10000000000000000001 -10000000000000000001", "10000000000000000002")]
    [InlineData("fr_FR", "0 1 1.5", "2 2.5")]
    [InlineData("ru_RU", "1 21 101", "11 5 12 13 14 1.5", "2 3 4 22")]
    [InlineData("pl_PL", "1", "12 5 21", "22 2")]
    [InlineData("ar_EG", "0 1 11 100", "3 10 103", "", "2")]
    public void Counts_take_their_plural_form(string locale, string singular, string plural, string few = "",
        string two = "")
    {
        var pluralizer = new Locale(locale).Pluralizer;
        // A form that a locale lacks has an empty list, which the split turns into no cases at
        // all.
        foreach (var (counts, form) in new[] { (singular, Plural.Singular), (plural, Plural.Plural), (few, Plural.Few), (two, Plural.Two) })
            foreach (var count in counts.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                Assert.Equal((count, form),
                    (count, pluralizer.ForDecimal(
                        decimal.Parse(count, System.Globalization.CultureInfo.InvariantCulture))));
    }

    [Fact]
    public void What_is_missing_shows_as_its_key()
    {
        var translator = new MadeTables().Add("Gamekeys", ("Empty", "")).Load().Translator;
        // Without the bundle the bare key comes back; with the bundle but without the key it
        // stands in brackets. An empty text counts as missing too.
        Assert.Equal("Now", translator.T("words", "Now"));
        Assert.Equal("[Now]", translator.T("Gamekeys", "Now"));
        Assert.Equal("[Empty]", translator.T("Gamekeys", "Empty"));
        // TK still returns a token for a missing key, with empty text, so callers cannot tell from
        // null that something is missing.
        Assert.Equal("", translator.TK("words", "Now", 2)!.ToString());
        Assert.False(translator.Exists("Gamekeys", "Now"));
    }

    [Fact]
    public void Tokens_take_attributes_by_name()
    {
        var translator = new MadeTables().Add("Gamekeys", ("coin", "coin")).Load().Translator;
        // Names are separated by commas without blanks, and the count of 3 sets the plural form.
        var exact = translator.TK("Gamekeys", "coin", "masc,accusative,silent", 3)!.Attributes;
        Assert.Equal((Gender.Masculine, Case.Accusative, Plural.Plural, true),
            (exact.Gender, exact.Case, exact.Plural, exact.IsSilent));
        // The blank after the comma keeps "accusative" from being recognised, and the case stays
        // unset without an error.
        Assert.Null(translator.TK("Gamekeys", "coin", "masc, accusative", null)!.Attributes.Case);
        Assert.Equal(Gender.Feminine, translator.TN("Anna", "FEM")!.Attributes.Gender);
        // An unknown name as the whole attribute text gives no token at all, unlike the unknown
        // second name above.
        Assert.Null(translator.TN("Anna", "neuter"));
    }

    [Fact]
    public void A_damaged_table_drops_the_locale_or_only_itself()
    {
        var tables = new MadeTables().Add("Gamekeys", ("a", "A")).Add("words", ("b", "B"))
            .Add("categories", ("c", "C")).Load();
        // Files are changed after loading, so the damage takes effect with the next ReloadStrings.
        tables.Files["Localization/words/en_US"] = [1, 4];

        Assert.Equal(LoadError.InvalidFormat, tables.Translator.ReloadStrings(bundleName: "words").ErrorValue);
        // A lost bundle shows as its bare key. Reloading one bundle costs just that bundle.
        Assert.Equal(("A", "b", "C"), Look());
        Assert.Equal(LoadError.InvalidFormat, tables.Translator.ReloadStrings().ErrorValue);
        // When everything is reloaded, one unreadable table takes the whole locale with it, even
        // the sound ones.
        Assert.Equal(("a", "b", "c"), Look());
        tables.Files.Remove("Localization/words/en_US");
        Assert.Equal(LoadError.NotFound, tables.Translator.ReloadStrings().ErrorValue);
        // A missing file is milder than a damaged one: Gamekeys is back, though categories is not.
        Assert.Equal(("A", "b", "c"), Look());

        (string, string, string) Look() =>
            (tables.Translator.T("Gamekeys", "a"), tables.Translator.T("words", "b"),
                tables.Translator.T("categories", "c"));
    }

    /// <summary>
    /// A limit of 8 falls inside "wonderful"; a blank lies within 3 characters before it, so the
    /// cut moves there. Without a blank in range the word itself is cut at the limit. "short" is
    /// one over its limit of 4 but within limit plus range, and stays whole.
    /// </summary>
    [Theory]
    [InlineData("hello wonderful world", 8, 3, "hello ...")]
    [InlineData("abcdefghijklmnop", 6, 2, "abcdef...")]
    [InlineData("short", 4, 2, "short")]
    public void Long_texts_are_cut_between_words(string text, int limit, int range, string expected) =>
        Assert.Equal(expected,
            new MadeTables().Add("Gamekeys", ("a", "A")).Load().Translator.Truncate(text, limit, range));

    [Fact]
    public void Locales_are_found_by_device_code()
    {
        var selector = new LocaleSelector();
        selector.RegisterLocale(new Locale("zh_CN"));
        selector.RegisterLocaleOverride("zh_hant", "en_US");
        // An unknown region falls back to a locale of the same language, and en_US is there
        // without being registered. The override is found although its case differs from the code
        // asked for, whereas "EN_US" finds nothing.
        Assert.Equal("en_US", selector.GetLocale("en_GB")!.Code);
        Assert.Equal("zh_CN", selector.GetLocale("zh_SG")!.Code);
        Assert.Equal("en_US", selector.GetLocale("zh_Hant_TW")!.Code);
        Assert.Null(selector.GetLocale("EN_US"));

        Locale? previous = null;
        selector.LocaleChanged += (_, e) => previous = e.PrevLocale;
        Assert.Equal("zh_CN", selector.ChangeLocale("zh_CN").Code);
        Assert.Equal("en_US", previous!.Code);
        // Cleared so that an event from the next call would be seen. An unknown code keeps the
        // current locale and raises none.
        previous = null;
        Assert.Equal("zh_CN", selector.ChangeLocale("xx_XX").Code);
        Assert.Null(previous);
    }
}
