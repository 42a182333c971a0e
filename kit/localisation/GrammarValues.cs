/*
 * Defines the grammatical values and converts them to and from their texts. The link is position
 * alone: enums count from 1 and arrays from 0, so each array must list its names in the order of
 * its enum.
 */
namespace Corvane.Localisation;

public enum Gender { Common = 1, Feminine, Masculine, Neuter }

public enum Article { Definite = 1, Indefinite, Construct }

public enum Case { Accusative = 1, Nominative, Genitive, Dative, Instrumental, Vocative, Locative, Prepositional }

public enum Plural { Singular = 1, Two, Few, Plural }

/// <summary>The texts by which tables and callers name the grammatical values.</summary>
public static class LocaleEnums
{
    static readonly string[] genders = ["common", "fem", "masc", "neuter"];
    static readonly string[] articles = ["definite", "indefinite", "construct"];
    static readonly string[] cases =
        ["accusative", "nominative", "genitive", "dative", "instrumental", "vocative", "locative", "prepositional"];
    static readonly string[] plurals = ["singular", "two", "few", "plural"];

    public static Gender? GenderFromString(string? text) => (Gender?)Find(genders, text);
    public static Article? ArticleFromString(string? text) => (Article?)Find(articles, text);
    public static Case? CaseFromString(string? text) => (Case?)Find(cases, text);
    public static Plural? PluralFromString(string? text) => (Plural?)Find(plurals, text);

    public static string StringValue(Gender value) => Name(genders, (int)value);
    public static string StringValue(Article value) => Name(articles, (int)value);
    public static string StringValue(Case value) => Name(cases, (int)value);
    public static string StringValue(Plural value) => Name(plurals, (int)value);

    /// <summary>
    /// Matches exactly, including case. "fem" is at index 1 and gives 2, Feminine; unknown or null
    /// text gives null.
    /// </summary>
    static int? Find(string[] names, string? text) =>
        Array.IndexOf(names, text) is >= 0 and var index ? index + 1 : null;

    /// <summary>
    /// A number outside the enum, such as 0, gives an empty text instead of an exception.
    /// </summary>
    static string Name(string[] names, int value) => value >= 1 && value <= names.Length ? names[value - 1] : "";
}
