/*
 * Wraps the platform's Convert and Parse calls with one shared culture, so callers need not pass
 * it. Texts that don't parse and integers out of range throw, as they do in the platform. A
 * missing value reads as the type's default, except for a character parsed from a string. Doubles
 * and floats are written rounded, so reading one back may give a slightly different value.
 */
using System.Globalization;

namespace Corvane.Core;

/// <summary>
/// The platform's conversions, always with the invariant culture: stored and sent texts must not depend on the system's
/// language.
/// </summary>
public static class ConvertInvariant
{
    static readonly CultureInfo culture = CultureInfo.InvariantCulture;

    /// <summary>
    /// A boxed 1 gives true, but the text "1" throws, boxed or not: texts must be "True" or
    /// "False", in upper or lower case.
    /// </summary>
    public static bool ToBoolean(object? value) => Convert.ToBoolean(value, culture);
    public static bool ToBoolean(string? value) => Convert.ToBoolean(value, culture);
    public static byte ToByte(object? value) => Convert.ToByte(value, culture);
    public static byte ToByte(string? value) => Convert.ToByte(value, culture);
    public static char ToChar(object? value) => Convert.ToChar(value, culture);
    /// <summary>
    /// Needs exactly one character: null, "" and longer texts throw, while the object overload
    /// turns null into '\0'.
    /// </summary>
    public static char ToChar(string? value) => char.Parse(value!);
    public static DateTime ToDateTime(object? value) => Convert.ToDateTime(value, culture);
    public static DateTime ToDateTime(string? value) => Convert.ToDateTime(value, culture);
    public static decimal ToDecimal(object? value) => Convert.ToDecimal(value, culture);
    public static decimal ToDecimal(string? value) => Convert.ToDecimal(value, culture);
    public static double ToDouble(object? value) => Convert.ToDouble(value, culture);
    public static double ToDouble(string? value) => Convert.ToDouble(value, culture);
    public static short ToInt16(object? value) => Convert.ToInt16(value, culture);
    public static short ToInt16(string? value) => Convert.ToInt16(value, culture);
    /// <summary>
    /// Boxed fractions are rounded, with halves going to the even neighbour: 2.5 gives 2 and 3.5
    /// gives 4.
    /// </summary>
    public static int ToInt32(object? value) => Convert.ToInt32(value, culture);
    public static int ToInt32(string? value) => Convert.ToInt32(value, culture);
    public static long ToInt64(object? value) => Convert.ToInt64(value, culture);
    public static long ToInt64(string? value) => Convert.ToInt64(value, culture);
    public static sbyte ToSByte(object? value) => Convert.ToSByte(value, culture);
    /// <summary>
    /// The platform's sbyte parser throws on null where the other integer conversions return zero,
    /// so null is read as "0" here.
    /// </summary>
    public static sbyte ToSByte(string? value) => Convert.ToSByte(value ?? "0", culture);
    public static float ToSingle(object? value) => Convert.ToSingle(value, culture);
    public static float ToSingle(string? value) => Convert.ToSingle(value, culture);
    public static ushort ToUInt16(object? value) => Convert.ToUInt16(value, culture);
    public static ushort ToUInt16(string? value) => Convert.ToUInt16(value, culture);
    public static uint ToUInt32(object? value) => Convert.ToUInt32(value, culture);
    public static uint ToUInt32(string? value) => Convert.ToUInt32(value, culture);
    public static ulong ToUInt64(object? value) => Convert.ToUInt64(value, culture);
    public static ulong ToUInt64(string? value) => Convert.ToUInt64(value, culture);

    public static string ToString(long value) => value.ToString(culture);
    public static string ToString(ulong value) => value.ToString(culture);
    public static string ToString(decimal value) => value.ToString(culture);
    public static string ToString(char value) => value.ToString();
    // Adding zero turns a negative zero into a plain one.
    public static string ToString(double value) => (value + 0.0).ToString("G15", culture);
    /// <summary>
    /// Seven significant digits, so larger numbers lose their tail: 16777216 gives "1.677722E+07".
    /// </summary>
    public static string ToString(float value) => (value + 0f).ToString("G7", culture);
    /// <summary>
    /// Boxed doubles and floats go to their own overloads to get the same rounding as unboxed ones.
    /// </summary>
    public static string ToString(object? value) => value switch
    {
        double number => ToString(number),
        float number => ToString(number),
        _ => Convert.ToString(value, culture) ?? "",
    };
}
