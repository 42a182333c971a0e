namespace Corvane.Localisation;

/// <summary>Called before every lookup; it may replace what is looked up.</summary>
public delegate void LookupStringInterceptor(ref Locale locale, ref string bundleName, ref string key,
    ref object?[]? replacements);

/// <summary>What a screen needs of the translator.</summary>
public interface ITranslator
{
    LookupStringInterceptor? LookupStringInterceptor { get; set; }
    string T(string bundleName, string key, params object?[]? replacements);
    string T(Locale locale, string bundleName, string key, params object?[]? replacements);
    string TNamed(string bundleName, string key, IReadOnlyDictionary<string, object?>? replacements);
    string TNamed(Locale locale, string bundleName, string key, IReadOnlyDictionary<string, object?>? replacements);
    string TNamed2(string bundleName, string key, params object?[] namesAndValues);
    string TNamed2(Locale locale, string bundleName, string key, params object?[] namesAndValues);
    bool Exists(string bundleName, string key);
    bool Exists(Locale locale, string bundleName, string key);
    LocalizerToken? TK(string bundleName, string key, decimal? count);
    LocalizerToken? TK(string bundleName, string key);
    LocalizerToken? TK(Locale locale, string bundleName, string key, decimal? count);
    LocalizerToken? TK(Locale locale, string bundleName, string key);
    LocalizerToken? TN(string name, Gender? gender = null);
    LocalizerToken? TN(Locale locale, string name, Gender? gender = null);
    Result<LoadError> ReloadStrings(Locale? locale = null, string? bundleName = null);
    void UnloadStrings(Locale? locale = null, string? bundleName = null);
}

/// <summary>The one road from a table and a key to a finished text.</summary>
public abstract class TranslatorBase : ITranslator
{
    public abstract LookupStringInterceptor? LookupStringInterceptor { get; set; }

    /// <summary>The text with the values at its placeholders; the key itself when there is no such table.</summary>
    public abstract string T(string bundleName, string key, params object?[]? replacements);
    public abstract string T(Locale locale, string bundleName, string key, params object?[]? replacements);

    public abstract string TNamed(string bundleName, string key, IReadOnlyDictionary<string, object?>? replacements);
    public abstract string TNamed(Locale locale, string bundleName, string key,
        IReadOnlyDictionary<string, object?>? replacements);

    /// <summary>
    /// As <see cref="TNamed(string, string, IReadOnlyDictionary{string, object?}?)"/>, with name, value, name, value.
    /// </summary>
    public abstract string TNamed2(string bundleName, string key, params object?[] namesAndValues);
    public abstract string TNamed2(Locale locale, string bundleName, string key, params object?[] namesAndValues);

    /// <summary>A noun to be put into a text, in the form that its count and the text ask for.</summary>
    public abstract LocalizerToken? TK(string bundleName, string key, decimal? count);
    public abstract LocalizerToken? TK(Locale locale, string bundleName, string key, decimal? count);
    public LocalizerToken? TK(string bundleName, string key) => TK(bundleName, key, (decimal?)null);
    public LocalizerToken? TK(Locale locale, string bundleName, string key) => TK(locale, bundleName, key, null);

    /// <summary>The same with attributes such as "masc,accusative".</summary>
    public abstract LocalizerToken? TK(string bundleName, string key, string? attributes, decimal? count);

    /// <summary>A name to be put into a text.</summary>
    public abstract LocalizerToken? TN(string name, Gender? gender = null);
    public abstract LocalizerToken? TN(Locale locale, string name, Gender? gender = null);
    public LocalizerToken? TN(string name, string gender) => ParseGender(gender) is { } known ? TN(name, known) : null;

    /// <summary>A value without text that only carries a gender.</summary>
    public abstract LocalizerToken? TS(Gender? gender = null);
    public LocalizerToken? TS(string gender) => ParseGender(gender) is { } known ? TS(known) : null;

    public abstract string Truncate(string text, int limit, int modRange);

    /// <summary>The default text with its parameters by name.</summary>
    public abstract string GetOriginalString(string bundleName, string key);

    public abstract bool Exists(string bundleName, string key);
    public abstract bool Exists(Locale locale, string bundleName, string key);

    /// <summary>Loads the tables of a locale, or one of them; without a locale those of the current one.</summary>
    public abstract Result<LoadError> ReloadStrings(Locale? locale = null, string? bundleName = null);
    public abstract void UnloadStrings(Locale? locale = null, string? bundleName = null);

    static Gender? ParseGender(string gender) =>
        gender.Equals("fem", StringComparison.InvariantCultureIgnoreCase) ? Gender.Feminine
        : gender.Equals("masc", StringComparison.InvariantCultureIgnoreCase) ? Gender.Masculine
        : null;
}

/// <summary>Stands in where no tables can be found: every text is empty.</summary>
public sealed class TranslatorNoOp : TranslatorBase
{
    public override LookupStringInterceptor? LookupStringInterceptor { get; set; }

    public override string T(string bundleName, string key, params object?[]? replacements) => "";
    public override string T(Locale locale, string bundleName, string key, params object?[]? replacements) => "";
    public override string TNamed(string bundleName, string key, IReadOnlyDictionary<string, object?>? replacements) =>
        "";
    public override string TNamed(Locale locale, string bundleName, string key,
        IReadOnlyDictionary<string, object?>? replacements) =>
        "";
    public override string TNamed2(string bundleName, string key, params object?[] namesAndValues) => "";
    public override string TNamed2(Locale locale, string bundleName, string key, params object?[] namesAndValues) => "";
    public override LocalizerToken? TK(string bundleName, string key, decimal? count) => null;
    public override LocalizerToken? TK(Locale locale, string bundleName, string key, decimal? count) => null;
    public override LocalizerToken? TK(string bundleName, string key, string? attributes, decimal? count) => null;
    public override LocalizerToken? TN(string name, Gender? gender = null) => null;
    public override LocalizerToken? TN(Locale locale, string name, Gender? gender = null) => null;
    public override LocalizerToken? TS(Gender? gender = null) => null;
    public override string Truncate(string text, int limit, int modRange) => "";
    public override string GetOriginalString(string bundleName, string key) => "";
    public override bool Exists(string bundleName, string key) => false;
    public override bool Exists(Locale locale, string bundleName, string key) => false;
    public override Result<LoadError> ReloadStrings(Locale? locale = null, string? bundleName = null) =>
        Result<LoadError>.Success();
    public override void UnloadStrings(Locale? locale = null, string? bundleName = null) { }
}
