/*
 * Wires the selector, translator, settings and formatter into one package, either directly from a
 * resource function or through the container. In both cases the translator is built from settings
 * that carry the selector, and the formatter works on top of translator and selector. The
 * container setup falls back to a translator that does nothing while no resource function is
 * known. A static loader offers such a function over the game's assets.
 */
namespace Corvane.Localisation;

/// <summary>The texts of the game and what belongs to them.</summary>
public interface ILocalizationPackage : IDisposable
{
    LocaleSelectorBase? LocaleSelector { get; }
    TranslatorBase? Translator { get; }
    LocalizationSettings? Settings { get; }
}

public abstract class LocalizationPackageBase : ILocalizationPackage
{
    public abstract LocaleSelectorBase? LocaleSelector { get; }
    public abstract TranslatorBase? Translator { get; }
    public abstract LocalizationSettings? Settings { get; }

    /// <summary>
    /// Hook for packages that own resources; the two packages below do not override it, so
    /// disposing them releases nothing.
    /// </summary>
    protected virtual void Dispose(bool disposing) { }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }
}

/// <summary>The package without the container.</summary>
public sealed class LocalizationPackage : LocalizationPackageBase
{
    public override LocaleSelectorBase LocaleSelector { get; }
    public override TranslatorBase Translator { get; }
    public override LocalizationSettings Settings { get; }
    public LocaleFormatter Formatter { get; }

    public LocalizationPackage(LocalizationSettings settings, Func<string, StreamResult> findResource,
        Func<string, IReadOnlyList<string>>? getLocaleFiles = null)
    {
        Settings = settings;
        // The order matters: the translator settings take the selector, and the formatter takes
        // both, so each must be assigned before the next line reads it.
        LocaleSelector = new LocaleSelector();
        Translator = new Translator(
            new TranslatorSettings.Builder(settings, LocaleSelector, findResource, getLocaleFiles).Build(), settings);
        Formatter = new LocaleFormatter(Translator, LocaleSelector);
    }
}

/// <summary>The package as the container builds it.</summary>
public sealed class LocalizationContainerPackage : LocalizationPackageBase
{
    public override LocaleSelectorBase? LocaleSelector { get; }
    public override TranslatorBase? Translator { get; }
    public override LocalizationSettings? Settings { get; }
    public LocaleFormatter? Formatter { get; }

    public LocalizationContainerPackage(LocalizationSettings settings, LocaleSelectorBase localeSelector,
        TranslatorBase translator, LocaleFormatter? formatter)
    {
        var preconditions = new MultiPreconditions();
        preconditions.NotNull(settings, "settings");
        preconditions.NotNull(localeSelector, "localeSelector");
        preconditions.NotNull(translator, "translator");
        // If a check fails, the constructor returns early and every property stays null, which is
        // why they are nullable here. The formatter is not among the checks and may be null in a
        // package that is otherwise complete.
        if (!preconditions.IsSuccessful) return;

        Settings = settings;
        LocaleSelector = localeSelector;
        Translator = translator;
        Formatter = formatter;
    }
}

/// <summary>
/// Registers the package. The translator works only when a decorator of <see cref="TranslatorSettings"/>
/// says how files are found.
/// </summary>
public sealed class CvkDependencyContentLocalization : Cvk.Dependency<CvkDependencyCoreUtil>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => new LocalizationSettings());
        // Registered under the abstract type because the factories below ask for
        // LocaleSelectorBase; a replacement has to use the same type to reach them.
        builder.SetFactory<LocaleSelectorBase>(_ => new LocaleSelector());
        // The two nulls are the resource function and the locale file list, left for a decorator
        // to supply.
        builder.SetFactory(c => new TranslatorSettings.Builder(
            c.Get<LocalizationSettings>(), c.Get<LocaleSelectorBase>(), null, null).Build());
        // The choice is made from the settings as the container returns them, so a FindResource
        // added by a decorator leads to the real translator. Without one, consumers still get an
        // object and not null.
        builder.SetFactory<TranslatorBase>(c => c.Get<TranslatorSettings>() is { FindResource: not null } settings
            ? new Translator(settings, c.Get<LocalizationSettings>())
            : new TranslatorNoOp());
        builder.SetFactory(c => new LocaleFormatter(c.Get<TranslatorBase>(), c.Get<LocaleSelectorBase>()));
        builder.SetFactory<LocalizationPackageBase>(c => new LocalizationContainerPackage(
            c.Get<LocalizationSettings>(), c.Get<LocaleSelectorBase>(), c.Get<TranslatorBase>(),
            c.Get<LocaleFormatter>()));
    }
}

/// <summary>Opens string tables among the game's assets.</summary>
public static class VaeloCvLocAssetLoader
{
    /// <summary>
    /// A missing asset is reported as a NotFound result and not as an exception. An asset of zero
    /// bytes still counts as found and gives an empty stream. The stream reads the asset's array
    /// directly, without a copy, and is opened read-only so that readers cannot change it.
    /// </summary>
    public static StreamResult FindResource(string path) =>
        Assets.Bytes(path) is { } bytes
            ? new StreamResult(new MemoryStream(bytes, writable: false))
            : new StreamResult(LoadError.NotFound, "Could not find Vaelo asset at: " + path);
}
