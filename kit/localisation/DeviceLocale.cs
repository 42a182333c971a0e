using System.Globalization;

namespace Corvane.Localisation;

/// <summary>What the machine says of its language.</summary>
public static class DeviceLocale
{
    /// <summary>The machine's locale in the form of our codes: "en_US", or "de" when it names no region.</summary>
    public static string GetDeviceLocaleCode() => ToCode(CultureInfo.CurrentCulture.Name);

    public static string ToCode(string platformName)
    {
        var code = platformName.Replace('-', '_').ToLowerInvariant();
        var region = code.IndexOf('_') + 1;
        return region == 0 ? code : code[..region] + code[region..].ToUpperInvariant();
    }

    /// <summary>The first culture with a region whose name holds the name of the machine's language.</summary>
    public static string GetCultureIdByLanguage()
    {
        var language = CultureInfo.CurrentUICulture;
        while (language.Parent.Name.Length > 0) language = language.Parent;
        var culture = CultureInfo.GetCultures(CultureTypes.SpecificCultures)
            .FirstOrDefault(c => language.Name.Length > 0
                && c.DisplayName.Contains(language.DisplayName, StringComparison.Ordinal));
        if (culture is { Name.Length: > 0 }) return culture.Name;
        Engine.Log(LogKind.Info, "Language not found!");
        return "en_US";
    }
}
