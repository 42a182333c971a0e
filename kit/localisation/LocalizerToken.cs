using System.Globalization;

namespace Corvane.Localisation;

/// <summary>
/// A name or a counted noun to be put into a text. It is looked up when the text is made,
/// in the grammatical form that its count and the text ask for.
/// </summary>
public sealed class LocalizerToken
{
    readonly Locale locale;
    readonly IStringLookup? stringLookup;
    readonly string bundle = "";
    readonly string key = "";

    /// <summary>The text, once it is known.</summary>
    public string? Value { get; set; }

    /// <summary>Open to the translator, which adapts it to the surrounding text.</summary>
    public LocStringAttributes Attributes;

    public LocalizerToken(Locale locale, string value)
    {
        this.locale = locale;
        Value = value;
    }

    public LocalizerToken(Locale locale, IStringLookup stringLookup, string bundle, string key)
    {
        this.locale = locale;
        this.stringLookup = stringLookup;
        this.bundle = bundle;
        this.key = key;
    }

    public bool IsSingular => Attributes.Plural == Plural.Singular;

    public string? LookupValue() => stringLookup?.GetBestVariation(bundle, key, false, [Attributes]);

    public void SetCountDecimal(decimal? count) =>
        Attributes.Plural = count is { } number ? locale.Pluralizer.ForDecimal(number) : Plural.Singular;

    public void SetCount(double? count) =>
        SetCountDecimal(count is { } number ? Convert.ToDecimal(number, CultureInfo.InvariantCulture) : null);

    public override string? ToString() => Value?.ToString(locale.Culture);
}
