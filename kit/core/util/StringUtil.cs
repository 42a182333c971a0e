using System.Globalization;

namespace Corvane.Core;

/// <summary>Values to text and back, independent of the system's language.</summary>
public static class StringUtil
{
    static readonly CultureInfo culture = CultureInfo.InvariantCulture;

    public static string ToStringInvariant(object? o) => ConvertInvariant.ToString(o);
    public static string ToStringInvariant(IFormattable formattable, string format) =>
        formattable.ToString(format, culture);

    public static int ParseInt(string? s, int defaultValue) =>
        TryParseInvariant(s, out int value) ? value : defaultValue;
    public static bool ParseBool(string? s, bool defaultValue) =>
        bool.TryParse(s, out var value) ? value : defaultValue;
    public static float ParseFloat(string? s, float defaultValue) =>
        float.TryParse(s, NumberStyles.Any, culture, out var value) ? value : defaultValue;

    /// <summary>
    /// Whole numbers take a sign and digits; the others a fraction and digit groups too, floating ones an exponent.
    /// </summary>
    public static bool TryParseInvariant<T>(string? s, out T result) where T : struct, INumber<T>
    {
        var style = typeof(T) == typeof(decimal) ? NumberStyles.Number
            : typeof(T) == typeof(double) || typeof(T) == typeof(float)
            ? NumberStyles.Float | NumberStyles.AllowThousands
            : NumberStyles.Integer;
        return T.TryParse(s, style, culture, out result);
    }
}

public static class CultureUtil
{
    public static CultureInfo GetCultureInfo(string languageCode) => CultureInfo.GetCultureInfo(languageCode);
}
