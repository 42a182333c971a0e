/*
 * Keeps the registered locales by code and tracks which one is current and which is the default.
 * ChangeLocale resolves a code through GetLocale, which tries a device override, then the exact
 * code, then a locale of the same language, and it raises LocaleChanged after the switch. Locales
 * and overrides must be registered before a change can find them.
 */
namespace Corvane.Localisation;

public sealed class LocaleChangedEventArgs(Locale prevLocale) : EventArgs
{
    public Locale PrevLocale { get; } = prevLocale;
}

public interface ILocaleSelector
{
    event EventHandler<LocaleChangedEventArgs>? LocaleChanged;
    Locale ChangeLocale(string code);
    void RegisterLocale(Locale locale);
    Locale? GetLocale(string code);
    Locale DefaultLocale { get; }
    Locale CurrentLocale { get; }
    IEnumerable<Locale> AllLocales { get; }
}

public abstract class LocaleSelectorBase : ILocaleSelector
{
    public abstract event EventHandler<LocaleChangedEventArgs>? LocaleChanged;

    /// <summary>Makes the locale that suits the code current, if there is one; returns the current locale.</summary>
    public abstract Locale ChangeLocale(string code);

    public abstract void RegisterLocale(Locale locale);

    /// <summary>Names the locale for a device code, which is given in lower case and with two parts at most.</summary>
    public abstract void RegisterLocaleOverride(string deviceCode, string overrideCode);

    public abstract Locale? GetLocale(string code);
    public abstract Locale DefaultLocale { get; }
    public abstract Locale CurrentLocale { get; }
    public abstract IEnumerable<Locale> AllLocales { get; }
}

public sealed class LocaleSelector : LocaleSelectorBase
{
    readonly Dictionary<string, Locale> localeMap = [];
    readonly Dictionary<string, string> localeOverrideMap = [];
    Locale defaultLocale;
    Locale currentLocale;

    public LocaleSelector(Locale? defaultLocale = null)
    {
        this.defaultLocale = currentLocale = defaultLocale ?? new Locale("en_US");
        // The starting locale is registered too, so that GetLocale and AllLocales include it from
        // the beginning.
        localeMap.Add(currentLocale.Code, currentLocale);
    }

    public override event EventHandler<LocaleChangedEventArgs>? LocaleChanged;

    public override Locale DefaultLocale => defaultLocale;
    public override Locale CurrentLocale => currentLocale;
    public override IEnumerable<Locale> AllLocales => localeMap.Values;

    public override Locale ChangeLocale(string code)
    {
        // An unknown code leaves the current locale in place and raises no event.
        if (GetLocale(code) is not { } locale) return currentLocale;
        var previous = currentLocale;
        // Assigned before the event, so handlers read the new locale from CurrentLocale and the
        // old one from the arguments. The event is also raised when the code resolves to the
        // locale already in use.
        currentLocale = locale;
        EventsUtil.SafeInvoke(LocaleChanged, Log<LocaleSelector>.Instance, this, new LocaleChangedEventArgs(previous));
        return currentLocale;
    }

    public override void RegisterLocale(Locale locale)
    {
        // Registering a code again replaces its locale. The current and default references are
        // moved along, since they would otherwise keep pointing at the replaced object;
        // LocaleChanged is not raised for this.
        localeMap[locale.Code] = locale;
        if (currentLocale.Code == locale.Code) currentLocale = locale;
        if (defaultLocale.Code == locale.Code) defaultLocale = locale;
    }

    public override void RegisterLocaleOverride(string deviceCode, string overrideCode) =>
        localeOverrideMap[deviceCode] = overrideCode;

    public override Locale? GetLocale(string code)
    {
        var deviceCode = code.ToLowerInvariant();
        // Cuts zh_hans_cn to zh_hans, the two-part form in which overrides are stored. The
        // shortened lower-case code serves only this lookup; without an override the code goes on
        // as it was given.
        if (deviceCode.Length > 5) deviceCode = string.Join('_', deviceCode.Split('_').Take(2));
        code = localeOverrideMap.GetValueOrDefault(deviceCode, code);

        if (localeMap.TryGetValue(code, out var locale)) return locale;
        // With only en_US registered, en_GB is cut to "en" and finds en_US. A code without an
        // underscore has to match exactly, so "en" alone gives null. If several locales share the
        // prefix, the choice follows the dictionary's enumeration order.
        return code.IndexOf('_') is > 0 and var end
            ? localeMap.Values.FirstOrDefault(l => l.Code.StartsWith(code[..end], StringComparison.Ordinal))
            : null;
    }
}
