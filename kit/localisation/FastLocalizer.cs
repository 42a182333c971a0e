/*
 * Turns a bundle and key into finished text for one locale. Translate gathers the grammatical
 * attributes of the values, lets the string lookup choose the variation that fits them, passes the
 * case this requires back to the tokens, and only then has Substitute fill the placeholders.
 * Substitute resolves each token through GetString and lets the locale's conjugator merge a value
 * with the word before it. Tokens are changed along the way, so the order of these steps matters.
 * Loading and plain queries go to the lookup.
 */
using System.Globalization;
using System.Text;

namespace Corvane.Localisation;

/// <summary>
/// The texts of one locale: finds them, picks the form that suits the values, and puts the values in.
/// </summary>
public interface ILocalizer
{
    Locale Locale { get; }
    string? Translate(string bundleName, string key, object?[]? replacements);
    IReadOnlyDictionary<string, int>? GetNamedReplacements(string bundleName, string key);
    LocalizerToken CreateTokenDecimal(string bundleName, string key, decimal? count);
    LocalizerToken CreateToken(string bundleName, string key, double? count);
    bool Exists(string bundleName, string key);

    /// <summary>The default text with its parameters by name.</summary>
    string? GetOriginalString(string bundleName, string key);

    string Truncate(string text, int limit, int modRange);
    Result<LoadError> LoadStringData(Stream? stream);
    IEnumerable<string> GetBundles();
}

public sealed class FastLocalizer(Locale locale, IStringLookup stringLookup, LocalizationSettings settings) : ILocalizer
{
    const char kOpenBrace = '{', kCloseBrace = '}', kSpace = ' ';

    /// <summary>
    /// For these locales Truncate cuts at the first blank near the limit, or at the start of the
    /// window when there is none.
    /// </summary>
    static readonly HashSet<string> whitespaceTruncateLocales = ["th_TH", "th", "ar_EG", "ar"];

    /// <summary>Where words may break in languages that write them without blanks.</summary>
    static readonly Dictionary<string, string> wordBreakCharMap =
        new[] { "th", "zh", "th_TH", "zh_TW", "zh_CN" }.ToDictionary(code => code, _ => "\u200B");

    public Locale Locale => locale;

    public string? Translate(string bundleName, string key, object?[]? replacements)
    {
        var text = stringLookup.GetString(bundleName, key);
        if (text is not null && replacements is { Length: > 0 })
        {
            var attributes = GetAllReplacementAttributes(bundleName, key, replacements);
            // Besides choosing the text, this call writes the case it requires into attributes,
            // which the loop below reads.
            text = stringLookup.GetBestVariation(bundleName, key, true, attributes);
            for (var i = 0; i < replacements.Length; i++)
            {
                // Runs after the choice, so a silent value still influences the variation but
                // appears as empty text. The slot is cleared in the caller's own array.
                if (attributes[i].IsSilent) replacements[i] = null;
                if (replacements[i] is LocalizerToken token && attributes[i].Case is { } grammaticalCase)
                    token.Attributes.Case = grammaticalCase;
            }
            text = Substitute(text, replacements, key, bundleName);
        }
        // Without the setting, a missing text comes back as null and an empty one as empty.
        return string.IsNullOrEmpty(text) && settings.MissingStringsReturnToken ? $"[{key}]" : text;
    }

    LocStringAttributes[] GetAllReplacementAttributes(string bundleName, string key, object?[] replacements)
    {
        // One entry per replacement, because the lookup only matches variations with the same
        // number of attributes. Values that are not tokens keep default attributes.
        var attributes = new LocStringAttributes[replacements.Length];
        for (var i = 0; i < replacements.Length; i++)
        {
            if (replacements[i] is not LocalizerToken token) continue;
            token.Attributes.Merge(stringLookup.GetReplacementAttributes(bundleName, key, i));
            // A token without a count is treated as singular.
            token.Attributes.Plural ??= Plural.Singular;
            attributes[i] = token.Attributes;
        }
        return attributes;
    }

    /// <summary>The text of a token at a placeholder of a message.</summary>
    string? GetString(LocalizerToken token, int tokenIndex, string messageKey, string messageBundleName)
    {
        token.Attributes.Merge(stringLookup.GetReplacementAttributes(messageBundleName, messageKey, tokenIndex));
        // The text is looked up only now, when the case is known; a token that already has a value
        // keeps it.
        if (token.Value is null)
        {
            token.Attributes.Plural ??= Plural.Singular;
            token.Value = token.LookupValue();
        }
        // The token keeps the plain name: used a second time, it must not become "Anna's's".
        return token.Attributes.IsPossessive && locale.Substituter is { } possessive && token.Value is { } name
            ? possessive(name)
            : token.ToString();
    }

    /// <summary>
    /// Replaces "{0}", "{1}" and so on by the values; a preposition before one may melt into its article.
    /// </summary>
    internal string? Substitute(string? input, object?[]? replacements, string messageKey, string messageBundleName)
    {
        if (input is null || replacements is not { Length: > 0 }) return input;
        // All values are resolved before the search for braces, even those that no placeholder
        // uses.
        var values = new string[replacements.Length];
        for (var i = 0; i < values.Length; i++)
            values[i] = (replacements[i] is LocalizerToken token
                ? GetString(token, i, messageKey, messageBundleName)
                : Convert.ToString(replacements[i], locale.Culture)) ?? "";

        var open = input.IndexOf(kOpenBrace);
        if (open < 0) return input;

        var built = new StringBuilder();
        var done = 0;
        for (; open >= 0; open = input.IndexOf(kOpenBrace, done))
        {
            built.Append(input, done, open - done);
            var close = input.IndexOf(kCloseBrace, open);
            if (close < 0)
            {
                // A brace that is never closed is left out, and the text after it is kept.
                done = open + 1;
                continue;
            }

            done = close + 1;
            var content = input.AsSpan(open + 1, close - open - 1).Trim();
            // Blanks inside the braces are allowed, so "{ 0 }" works. A name, or an index without
            // a value, is put back in braces without those blanks: "{ name }" becomes "{name}".
            if (!int.TryParse(content, NumberStyles.Integer, locale.Culture, out var index) || index < 0
                || index >= values.Length)
            {
                built.Append(kOpenBrace).Append(content).Append(kCloseBrace);
                continue;
            }

            var value = Conjugate(built, values[index]);
            // Only a placeholder at the very start of the message is capitalised: "{0} wins" with
            // "the king" gives "The king wins".
            if (open == 0 && value.Length >= 2) value = locale.Culture.TextInfo.ToUpper(value[0]) + value[1..];
            built.Append(value);
        }
        return built.Append(input, done, input.Length - done).ToString();
    }

    /// <summary>Takes the last word off what was built and returns it joined with the value.</summary>
    string Conjugate(StringBuilder built, string value)
    {
        // Without a conjugator or any preceding text, nothing is taken off and the value goes in
        // as it is.
        if (locale.Conjugator is not { } conjugator || built.Length == 0) return value;
        var text = built.ToString();
        var useSpace = text[^1] == kSpace;
        var end = useSpace ? text.Length - 1 : text.Length;
        // For "Vengo de " end is 8 and the blank before "de" lies at 5, so start is 6 and "de" is
        // taken off. With no earlier blank, -1 + 1 gives 0, the whole text. If the text is a
        // single blank, end is 0 and searching from -1 would throw.
        var start = end == 0 ? 0 : text.LastIndexOf(kSpace, end - 1) + 1;
        built.Length = start;
        return conjugator(text[start..end], value, useSpace);
    }

    public IReadOnlyDictionary<string, int>? GetNamedReplacements(string bundleName, string key) =>
        stringLookup.GetNamedReplacements(bundleName, key);

    public LocalizerToken CreateTokenDecimal(string bundleName, string key, decimal? count)
    {
        var token = new LocalizerToken(locale, stringLookup, bundleName, key)
        {
            Attributes = stringLookup.GetStringAttributes(bundleName, key),
        };
        token.SetCountDecimal(count);
        return token;
    }

    /// <summary>
    /// Convert.ToDecimal throws an OverflowException for NaN, infinities and numbers beyond
    /// decimal's range, and keeps about 15 significant digits.
    /// </summary>
    public LocalizerToken CreateToken(string bundleName, string key, double? count) =>
        CreateTokenDecimal(
            bundleName, key, count is { } number ? Convert.ToDecimal(number, CultureInfo.InvariantCulture) : null);

    public bool Exists(string bundleName, string key) => stringLookup.Exists(bundleName, key);

    public string? GetOriginalString(string bundleName, string key)
    {
        var text = stringLookup.GetString(bundleName, key);
        // Turns indexes back into names: with "player" at 0, "{0} wins" becomes "{player} wins". A
        // missing text stays null.
        foreach (var (name, index) in stringLookup.GetNamedReplacements(bundleName, key)
            ?? new Dictionary<string, int>())
            text = text?.Replace($"{{{index}}}", $"{{{name}}}");
        return text;
    }

    /// <summary>
    /// Text of up to limit + modRange characters is returned whole. Longer text is cut near the
    /// limit, and the dots come on top of that length.
    /// </summary>
    public string Truncate(string text, int limit, int modRange)
    {
        if (text.Length <= limit + modRange) return text;
        var start = Math.Max(0, limit - modRange);
        var window = text.AsSpan(start, limit + modRange - start);

        int cut;
        if (whitespaceTruncateLocales.Contains(locale.Code))
            cut = start + Math.Max(0, window.IndexOf(kSpace));
        else
        {
            // With limit 10 and modRange 3, "The quick brown fox" has the window "ck bro" from 7
            // on. Its first blank is at 2, so the cut is 10 - (3 - 2) = 9 and the result "The
            // quick ...". No break in the window means a cut exactly at the limit. With modRange 0
            // the window is empty, so the remainder is never computed.
            var i = window.IndexOf(wordBreakCharMap.GetValueOrDefault(locale.Code, " "));
            cut = i < 0 || i == modRange ? limit
                : i < modRange ? limit - (modRange - i)
                : limit + i % modRange;
        }
        cut = Math.Max(0, cut);
        return text[..cut] + (text[cut] == kSpace ? " ..." : "...");
    }

    public Result<LoadError> LoadStringData(Stream? stream)
    {
        var result = stringLookup.Merge(stream);
        if (result.IsSuccessful) return Result<LoadError>.Success();
        var info = result.ErrorInfo!;
        // InvalidFormat is reported only if there was a stream to read; every other failure
        // becomes Unknown, with the message and exception passed along.
        var error = stream is not null && info.Error == DeserializationError.InvalidFormat
            ? LoadError.InvalidFormat
            : LoadError.Unknown;
        return Result<LoadError>.Error(error, info.Message, info.InnerError, info.Exception);
    }

    public IEnumerable<string> GetBundles() => stringLookup.GetBundles();
}
