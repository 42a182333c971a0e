/*
 * Joins a preposition with the value that follows it and contracts the two where the language does
 * so, as in Spanish "de" and "el mercado" giving "del mercado". Each public Conjugator hands its
 * language's plugin and culture to the private Conjugate. That method has the plugin cut the
 * leading article off the value, then asks it for the contracted form of article and preposition.
 * When either step yields null, the two texts are joined unchanged. Plugins are built on first use
 * and kept.
 */
using System.Text.RegularExpressions;

namespace Corvane.Localisation;

/// <summary>Joins a word and the value after it; a preposition may melt into the value's article.</summary>
public delegate string Conjugator(string antecedent, string replacement, bool useSpace);

/// <summary>The contractions of one language.</summary>
public interface IConjugatorPlugin
{
    /// <summary>The article that begins the text, as it stands there, or none.</summary>
    string? GetConjunction(string replacement);

    /// <summary>
    /// Expects article and preposition in lower case and the article without its trailing blank;
    /// null means there is no contraction.
    /// </summary>
    string? Conjugate(string conjunction, string antecedent, string phrase);
}

public abstract class ConjugatorPluginBase : IConjugatorPlugin
{
    readonly Regex conjugationRegex;

    protected ConjugatorPluginBase(IEnumerable<string> conjunctions)
    {
        // An article must be followed by a blank, so "il" does not match the start of "illusione";
        // one ending in an apostrophe, like "l'", touches its noun and needs none.
        var forms = conjunctions.Select(article => Regex.Escape(article) + (article.EndsWith('\'') ? "" : " "));
        conjugationRegex = new Regex($"^({string.Join('|', forms)})",
            RegexOptions.IgnoreCase | RegexOptions.CultureInvariant);
    }

    /// <summary>
    /// The match includes the blank: "Der Hund" gives "Der ", so its length is exactly what must be
    /// cut off to reach the noun.
    /// </summary>
    public string? GetConjunction(string replacement) =>
        conjugationRegex.Match(replacement) is { Success: true } match ? match.Value : null;

    public abstract string? Conjugate(string conjunction, string antecedent, string phrase);
}

/// <summary>Article and preposition alone decide.</summary>
public sealed class SimpleConjugatorPlugin(Dictionary<string, Dictionary<string, string>> conjugations)
    : ConjugatorPluginBase(conjugations.Keys)
{
    /// <summary>
    /// A missing article and a missing preposition both end in null, so the caller falls back to
    /// plain joining.
    /// </summary>
    public override string? Conjugate(string conjunction, string antecedent, string phrase) =>
        conjugations.GetValueOrDefault(conjunction)?.GetValueOrDefault(antecedent);
}

/// <summary>In French the first letter after the article counts too.</summary>
public sealed partial class FrenchConjugatorPlugin() : ConjugatorPluginBase(conjugations.Keys)
{
    record struct ConjugatedForms(string VowelForm, string ConsonantForm);

    /// <summary>
    /// Article first, then preposition. Only "des" has two different forms. Articles not listed,
    /// such as "la" or "l'", never match, so "de" and "l'eau" stay "de l'eau".
    /// </summary>
    static readonly Dictionary<string, Dictionary<string, ConjugatedForms>> conjugations = new()
    {
        ["le"] = new() { ["de"] = new("du", "du"), ["à"] = new("au", "au") },
        ["les"] = new() { ["de"] = new("des", "des"), ["à"] = new("aux", "aux") },
        ["un"] = new() { ["de"] = new("d'un", "d'un") },
        ["une"] = new() { ["de"] = new("d'une", "d'une") },
        ["des"] = new() { ["de"] = new("d'", "de") },
    };

    [GeneratedRegex(@"(?<firstLetter>\S)")]
    private static partial Regex FirstLetterRegex();

    public override string? Conjugate(string conjunction, string antecedent, string phrase)
    {
        // Covers both an unknown article, where the lookup is null, and a preposition the article
        // does not contract with.
        if (conjugations.GetValueOrDefault(conjunction)?.TryGetValue(antecedent, out var forms) is not true)
            return null;
        var letter = FirstLetterRegex().Match(phrase).Groups["firstLetter"].Value;
        // "de" with "des amis" gives "d'" for the vowel, with "des livres" it gives "de". A phrase
        // without any visible character takes the consonant form.
        return letter.Length > 0 && Substituters.IsFrenchVowel(letter[0]) ? forms.VowelForm : forms.ConsonantForm;
    }
}

public static class Conjugators
{
    /// <summary>
    /// In these tables the outer key is the article and the inner one the preposition, both in
    /// lower case, because Conjugate lowers its input before the lookup.
    /// </summary>
    static readonly Lazy<IConjugatorPlugin> deConjugator = new(() => new SimpleConjugatorPlugin(new()
    {
        ["der"] = new() { ["an"] = "am", ["bei"] = "beim", ["in"] = "im", ["von"] = "vom", ["zu"] = "zum" },
        ["die"] = new() { ["zu"] = "zur" },
        ["das"] = new() { ["an"] = "ans", ["in"] = "ins", ["zu"] = "zum", ["von"] = "vom", ["bei"] = "beim" },
        ["den"] = new() { ["an"] = "am", ["bei"] = "beim", ["in"] = "im", ["von"] = "vom", ["zu"] = "zum" },
    }));

    static readonly Lazy<IConjugatorPlugin> esConjugator = new(() => new SimpleConjugatorPlugin(new()
    {
        ["el"] = new() { ["de"] = "del", ["a"] = "al" },
    }));

    static readonly Lazy<IConjugatorPlugin> frConjugator = new(() => new FrenchConjugatorPlugin());

    static readonly Lazy<IConjugatorPlugin> itConjugator = new(() => new SimpleConjugatorPlugin(new()
    {
        ["le"] = Italian("alle", "sulle", "colle", "nelle", "delle", "dalle"),
        ["lo"] = Italian("allo", "sullo", "collo", "nello", "dello", "dallo"),
        ["il"] = Italian("al", "sul", "col", "nel", "del", "dal"),
        ["gli"] = Italian("agli", "sugli", "cogli", "negli", "degli", "dagli"),
        ["l'"] = Italian("all'", "sull'", "coll'", "nell'", "dell'", "dall'"),
        ["i"] = Italian("ai", "sui", "coi", "nei", "dei", "dai"),
        ["la"] = Italian("alla", "sulla", "colla", "nella", "della", "dalla"),
    }));

    static readonly Lazy<IConjugatorPlugin> ptConjugator = new(() => new SimpleConjugatorPlugin(new()
    {
        ["o"] = new() { ["de"] = "do", ["em"] = "no", ["por"] = "pelo", ["a"] = "ao" },
        ["a"] = new() { ["de"] = "da", ["em"] = "na", ["por"] = "pela", ["a"] = "à" },
        ["os"] = new() { ["de"] = "dos", ["em"] = "nos", ["por"] = "pelos", ["a"] = "aos" },
        ["as"] = new() { ["de"] = "das", ["em"] = "nas", ["por"] = "pelas", ["a"] = "às" },
    }));

    public static readonly Conjugator De =
        (word, value, useSpace) => Conjugate(deConjugator, "de-DE", word, value, useSpace);
    public static readonly Conjugator Es =
        (word, value, useSpace) => Conjugate(esConjugator, "es-ES", word, value, useSpace);
    public static readonly Conjugator Fr =
        (word, value, useSpace) => Conjugate(frConjugator, "fr-FR", word, value, useSpace);
    public static readonly Conjugator It =
        (word, value, useSpace) => Conjugate(itConjugator, "it-IT", word, value, useSpace);
    public static readonly Conjugator Pt =
        (word, value, useSpace) => Conjugate(ptConjugator, "pt-BR", word, value, useSpace);

    /// <summary>
    /// All six forms are strings, so a swapped pair compiles unnoticed; keep the order a, su, con,
    /// in, di, da.
    /// </summary>
    static Dictionary<string, string> Italian(string a, string su, string con, string @in, string di, string da) => new()
    {
        ["a"] = a, ["su"] = su, ["con"] = con, ["in"] = @in, ["di"] = di, ["da"] = da,
    };

    static string Conjugate(Lazy<IConjugatorPlugin> plugin, string culture, string antecedent,
        string replacement, bool useSpace)
    {
        if (plugin.Value.GetConjunction(replacement) is { } conjunction)
        {
            var phrase = replacement[conjunction.Length..];
            // Lowering by the text's own language keeps the lookup independent of the machine:
            // under Turkish rules "IL" would not become "il".
            var lower = CultureUtil.GetCultureInfo(culture).TextInfo;
            var joined = plugin.Value.Conjugate(
                lower.ToLower(conjunction).TrimEnd(), lower.ToLower(antecedent), phrase);
            // A form ending in an apostrophe touches the noun, others get a blank: "di" with
            // "l'acqua" gives "dell'acqua", "di" with "il re" gives "del re". useSpace plays no
            // part here.
            if (joined is { } form)
                return form.EndsWith('\'') ? form + phrase : $"{form} {phrase}";
        }
        return antecedent + (useSpace ? " " : "") + replacement;
    }
}
