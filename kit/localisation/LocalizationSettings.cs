namespace Corvane.Localisation;

public sealed class LocalizationSettings
{
    /// <summary>The list of tables: a path a line, without the locale.</summary>
    public string ManifestFile { get; init; } = "Localization/manifest";

    /// <summary>A missing text shows as its key in square brackets, not as nothing.</summary>
    public bool MissingStringsReturnToken { get; init; } = true;
}

/// <summary>How a translator finds its files and makes its localizers.</summary>
public sealed class TranslatorSettings
{
    public Func<string, StreamResult>? FindResource { get; }
    public Func<Locale, ILocalizer>? CreateLocalizer { get; }
    public ILocaleSelector? LocaleSelector { get; }

    /// <summary>The files of a locale by its code, in place of the manifest.</summary>
    public Func<string, IReadOnlyList<string>>? GetLocaleFiles { get; }

    public TranslatorSettings() { }

    public TranslatorSettings(Func<string, StreamResult>? findResource, Func<Locale, ILocalizer>? createLocalizer,
        ILocaleSelector? localeSelector, Func<string, IReadOnlyList<string>>? getLocaleFiles)
    {
        FindResource = findResource;
        CreateLocalizer = createLocalizer;
        LocaleSelector = localeSelector;
        GetLocaleFiles = getLocaleFiles;
    }

    public sealed class Builder
    {
        public Func<string, StreamResult>? FindResource { get; set; }
        public Func<Locale, ILocalizer>? CreateLocalizer { get; set; }
        public ILocaleSelector? LocaleSelector { get; set; }
        public Func<string, IReadOnlyList<string>>? GetLocaleFiles { get; set; }

        /// <summary>With the standard localizer over tables in memory.</summary>
        public Builder(LocalizationSettings settings, ILocaleSelector localeSelector,
            Func<string, StreamResult>? findResource, Func<string, IReadOnlyList<string>>? getLocaleFiles)
            : this(findResource, StandardLocalizer(settings), localeSelector, getLocaleFiles) { }

        public Builder(Func<string, StreamResult>? findResource, Func<Locale, ILocalizer>? createLocalizer,
            ILocaleSelector? localeSelector, Func<string, IReadOnlyList<string>>? getLocaleFiles)
        {
            FindResource = findResource;
            CreateLocalizer = createLocalizer;
            LocaleSelector = localeSelector;
            GetLocaleFiles = getLocaleFiles;
        }

        public Builder(TranslatorSettings settings)
            : this(settings.FindResource, settings.CreateLocalizer, settings.LocaleSelector,
                settings.GetLocaleFiles) { }

        public TranslatorSettings Build() => new(FindResource, CreateLocalizer, LocaleSelector, GetLocaleFiles);

        static Func<Locale, ILocalizer> StandardLocalizer(LocalizationSettings settings)
        {
            var serializer = new StringBinarySerializer();
            return locale => new FastLocalizer(locale, new InMemoryStringLookup(serializer), settings);
        }
    }
}
