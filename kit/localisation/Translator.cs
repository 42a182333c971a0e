/*
 * Turns a bundle and key into text through the localizers loaded for a locale. ReloadStrings fills
 * the table of localizers from files named by a delegate or a manifest, and has to run for a
 * locale before its texts can be found. Lookups without a locale use the selector's current one.
 * The named variants turn their values into an array by position and end in T, while TK, TN and TS
 * make tokens to be passed as values. Failed text lookups are logged and give the key, so a screen
 * still has something to show.
 */
using System.Diagnostics.CodeAnalysis;
using System.Text;

namespace Corvane.Localisation;

public sealed class Translator(TranslatorSettings translatorSettings, LocalizationSettings localizationSettings)
    : TranslatorBase
{
    /// <summary>By locale and bundle; one localizer serves all bundles of the files that it loaded.</summary>
    readonly Dictionary<Locale, Dictionary<string, ILocalizer>> localizers = [];

    public override LookupStringInterceptor? LookupStringInterceptor { get; set; }

    /// <summary>
    /// Asked anew at each use, so a change of locale counts from the next call; the tables of the
    /// new locale must be loaded separately.
    /// </summary>
    Locale Current => translatorSettings.LocaleSelector!.CurrentLocale;

    public override string T(string bundleName, string key, params object?[]? replacements) =>
        T(Current, bundleName, key, replacements);

    public override string T(Locale locale, string bundleName, string key, params object?[]? replacements)
    {
        try
        {
            // The arguments go by reference, so the lookup and the log messages below use what the
            // interceptor leaves in them. It runs inside the try block, so its exceptions also end
            // in the key being returned.
            LookupStringInterceptor?.Invoke(ref locale, ref bundleName, ref key, ref replacements);
            if (TryFind(locale, bundleName, out var localizer))
            {
                // A missing key is only logged here; the localizer still decides what text to give
                // for it.
                if (!localizer.Exists(bundleName, key)) ReportMissing(locale, bundleName, key);
                return localizer.Translate(bundleName, key, replacements)!;
            }
            ReportMissing(locale, bundleName, key);
        }
        catch (Exception e)
        {
            ReportMissing(locale, bundleName, key, e);
        }
        return key;
    }

    public override string TNamed(string bundleName, string key, IReadOnlyDictionary<string, object?>? replacements) =>
        TNamed(Current, bundleName, key, replacements);

    public override string TNamed(Locale locale, string bundleName, string key,
        IReadOnlyDictionary<string, object?>? replacements)
    {
        if (!TryFind(locale, bundleName, out var localizer))
        {
            ReportMissing(locale, bundleName, key);
            return key;
        }

        // Stays null when no values were given or the text has no named parameters, and T then
        // gets no replacements.
        object?[]? values = null;
        if (replacements is not null && localizer.GetNamedReplacements(bundleName, key) is { } indexes)
        {
            // One slot per named parameter: with name at 0 and count at 1, passing only count = 3
            // gives [null, 3]. Names that the text doesn't know are ignored, and the range test
            // keeps an index read from a file from throwing, as there is no try block here.
            values = new object?[indexes.Count];
            foreach (var (name, value) in replacements)
                if (indexes.TryGetValue(name, out var index) && index >= 0 && index < values.Length)
                    values[index] = value;
        }
        return T(locale, bundleName, key, values);
    }

    public override string TNamed2(string bundleName, string key, params object?[] namesAndValues) =>
        TNamed2(Current, bundleName, key, namesAndValues);

    public override string TNamed2(Locale locale, string bundleName, string key, params object?[] namesAndValues)
    {
        var values = new Dictionary<string, object?>();
        // Stops before a last name that has no value. A repeated name keeps its last value, and a
        // null name counts as "".
        for (var i = 0; i + 1 < namesAndValues.Length; i += 2)
            values[StringUtil.ToStringInvariant(namesAndValues[i]) ?? ""] = namesAndValues[i + 1];
        return TNamed(locale, bundleName, key, values);
    }

    public override LocalizerToken? TK(string bundleName, string key, decimal? count) =>
        TK(Current, bundleName, key, count);

    public override LocalizerToken? TK(Locale locale, string bundleName, string key, decimal? count)
    {
        try
        {
            // A token has no replacements, but the interceptor's signature needs a variable to
            // refer to; what it stores there is dropped.
            object?[]? none = null;
            LookupStringInterceptor?.Invoke(ref locale, ref bundleName, ref key, ref none);
            if (TryFind(locale, bundleName, out var localizer))
                return localizer.CreateTokenDecimal(bundleName, key, count);
            Log<Translator>.Error("Error creating token for {0}/{1}.", bundleName, key);
        }
        catch (Exception e)
        {
            Log<Translator>.Error(e, $"Error creating token for {bundleName}/{key}.");
        }
        // Failure gives a token with empty text and not null, so the overload with attributes can
        // go on to set them.
        return new LocalizerToken(locale, "");
    }

    public override LocalizerToken? TK(string bundleName, string key, string? attributes, decimal? count)
    {
        if (TK(bundleName, key, count) is not { } token) return null;
        // Runs after the count has set the plural form, so a plural named in the list wins over
        // the count. Names are not trimmed: " object" with a leading space does not set IsObject.
        foreach (var name in (attributes ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            // A reference to the token's own field; with a plain variable the changes would go to
            // a copy and be lost.
            ref var word = ref token.Attributes;
            // Each name is offered to all the parsers; one that doesn't know it gives null and the
            // old value stays. The flags below can only be switched on.
            word.Gender = LocaleEnums.GenderFromString(name) ?? word.Gender;
            word.Article = LocaleEnums.ArticleFromString(name) ?? word.Article;
            word.Plural = LocaleEnums.PluralFromString(name) ?? word.Plural;
            word.Case = LocaleEnums.CaseFromString(name) ?? word.Case;
            word.IsPossessive |= name == "possessive";
            word.IsObject |= name == "object";
            word.IsSilent |= name == "silent";
            word.IsName |= name == "name";
        }
        return token;
    }

    public override LocalizerToken? TN(string name, Gender? gender = null) => TN(Current, name, gender);

    /// <summary>
    /// The name is the finished text, so no table is searched and it works before anything is
    /// loaded.
    /// </summary>
    public override LocalizerToken? TN(Locale locale, string name, Gender? gender = null) =>
        new(locale, name) { Attributes = new LocStringAttributes { Gender = gender, IsName = true } };

    public override LocalizerToken? TS(Gender? gender = null) => TN("", gender);

    /// <summary>
    /// No bundle is given, so the first localizer of the current locale does the work; with none
    /// loaded the text comes back uncut.
    /// </summary>
    public override string Truncate(string text, int limit, int modRange) =>
        localizers.GetValueOrDefault(Current)?.Values.FirstOrDefault() is { } localizer
            ? localizer.Truncate(text, limit, modRange)
            : text;

    public override string GetOriginalString(string bundleName, string key)
    {
        try
        {
            if (TryFind(Current, bundleName, out var localizer)) return localizer.GetOriginalString(bundleName, key)!;
            ReportMissing(Current, bundleName, key);
        }
        catch (Exception e)
        {
            ReportMissing(Current, bundleName, key, e);
        }
        return key;
    }

    public override bool Exists(string bundleName, string key) => Exists(Current, bundleName, key);

    /// <summary>
    /// A missing key gives false quietly, while a missing table or an exception is logged as well.
    /// </summary>
    public override bool Exists(Locale locale, string bundleName, string key)
    {
        try
        {
            if (TryFind(locale, bundleName, out var localizer)) return localizer.Exists(bundleName, key);
            Log<Translator>.Error("Error checking if {0}/{1} exists.", bundleName, key);
        }
        catch (Exception e)
        {
            Log<Translator>.Error(e, "Error checking if {0}/{1} exists.", bundleName, key);
        }
        return false;
    }

    /// <summary>
    /// Fails without throwing on a null or empty bundle name, on a locale that isn't loaded and on
    /// an unknown bundle.
    /// </summary>
    bool TryFind(Locale locale, string? bundleName, [NotNullWhen(true)] out ILocalizer? localizer)
    {
        localizer = null;
        return !string.IsNullOrEmpty(bundleName)
            && localizers.TryGetValue(locale, out var bundles)
            && bundles.TryGetValue(bundleName, out localizer);
    }

    static void ReportMissing(Locale locale, string bundleName, string key, Exception? cause = null)
    {
        if (cause is null) Log<Translator>.Error("Error translating {0}/{1} for {2}.", bundleName, key, locale.Code);
        else Log<Translator>.Error(cause, $"Error translating {bundleName}/{key} for {locale.Code}.");
    }

    public override Result<LoadError> ReloadStrings(Locale? locale = null, string? bundleName = null)
    {
        locale ??= Current;
        // Whichever branch runs, the locale has an entry afterwards, and LoadStringsFromPath
        // relies on it. A reload of one bundle keeps the others.
        if (bundleName is null) localizers[locale] = [];
        else if (localizers.TryGetValue(locale, out var bundles)) bundles.Remove(bundleName);
        else localizers[locale] = [];

        // A delegate for the files takes the place of the manifest, and its paths are used as they
        // are, without the locale added.
        if (translatorSettings.GetLocaleFiles is { } getFiles)
            return LoadAll(getFiles(locale.Code), locale, bundleName, preformatted: true);

        var manifest = translatorSettings.FindResource!(localizationSettings.ManifestFile);
        if (!manifest.IsSuccessful) return manifest;
        string[] paths;
        try
        {
            using var reader = new StreamReader(manifest.Stream!, Encoding.UTF8);
            // One path per line; splitting at both characters and dropping empty parts copes with
            // either kind of line ending and with blank lines.
            paths = reader.ReadToEnd().Split(['\r', '\n'], StringSplitOptions.RemoveEmptyEntries);
        }
        catch (Exception e)
        {
            Log<Translator>.Error(e, $"Could not load data from manifest stream: {localizationSettings.ManifestFile}");
            return Result<LoadError>.Error(LoadError.Unknown,
                "Could not read from stream: " + localizationSettings.ManifestFile, null, e);
        }
        return LoadAll(paths, locale, bundleName, preformatted: false);
    }

    Result<LoadError> LoadAll(IEnumerable<string> paths, Locale locale, string? bundleName, bool preformatted)
    {
        // Stops at the first failure, which may have removed the locale's entry, so going on to
        // another file could throw.
        foreach (var path in paths)
            if (LoadStringsFromPath(path, locale, bundleName, preformatted) is { IsSuccessful: false } failure)
                return failure;
        return Result<LoadError>.Success();
    }

    Result<LoadError> LoadStringsFromPath(string path, Locale locale, string? bundleName, bool preformatted)
    {
        // The last part of the path names the bundle: "ui/menu" gives "menu". Without a slash
        // LastIndexOf gives -1 and the whole path is taken.
        var fileBundle = path[(path.LastIndexOf('/') + 1)..];
        // A file of another bundle counts as a success, so that LoadAll goes on to the next.
        if (bundleName is not null && bundleName != fileBundle) return Result<LoadError>.Success();

        var file = translatorSettings.FindResource!(preformatted ? path : $"{path}/{locale.Code}");
        if (!file.IsSuccessful) return file;
        using var stream = file.Stream;
        var bundles = localizers[locale];
        // A localizer already registered under this name takes in the file too; otherwise a new
        // one is made, and it is registered only once loading succeeds.
        var localizer = bundles.GetValueOrDefault(fileBundle) ?? translatorSettings.CreateLocalizer!(locale);
        var result = localizer.LoadStringData(stream);
        // Registered under the bundle names that the localizer reports, which need not match the
        // file name, so several names can share one instance.
        if (result.IsSuccessful)
            foreach (var name in localizer.GetBundles()) bundles[name] = localizer;
        else
            UnloadStrings(locale, bundleName);
        return result;
    }

    /// <summary>
    /// Does nothing when the locale or bundle isn't loaded. Removing one bundle drops only its
    /// name: a localizer shared with other bundles goes on serving them.
    /// </summary>
    public override void UnloadStrings(Locale? locale = null, string? bundleName = null)
    {
        locale ??= Current;
        if (bundleName is null) localizers.Remove(locale);
        else localizers.GetValueOrDefault(locale)?.Remove(bundleName);
    }
}
