using System.Collections;
using System.Globalization;

namespace Pictaro.App;

/// <summary>Small helpers that many parts of the game share.</summary>
public static partial class Utils
{
    /// <summary>
    /// The text of a stored record: dictionaries keep the order in which they were filled, texts are escaped, what is
    /// missing is null. With quote escapes the whole can stand inside another JSON text.
    /// </summary>
    public static string ConvertToJsonString(object? data, bool addQuoteEscapes = false)
    {
        var text = new StringWriter();
        WriteValue(new JsonWriter(text), data);
        return addQuoteEscapes ? ConvertToJsonString(text.ToString())[1..^1] : text.ToString();
    }

    public static string GetStringOrDefault(IDictionary<string, object?>? jsonObject, string key) =>
        Member(jsonObject, key) is { } value ? ConvertInvariant.ToString(value) : "";

    public static int GetIntOrDefault(IDictionary<string, object?>? jsonObject, string key, int defaultVal = 0) =>
        ToLong(Member(jsonObject, key)) is { } value and >= int.MinValue and <= int.MaxValue ? (int)value : defaultVal;

    public static long GetLongOrDefault(IDictionary<string, object?>? jsonObject, string key, long defaultVal = 0) =>
        ToLong(Member(jsonObject, key)) ?? defaultVal;

    public static bool GetBoolOrDefault(IDictionary<string, object?>? jsonObject, string key,
        bool defaultVal = false) =>
        Member(jsonObject, key) switch
        {
            bool flag => flag,
            string text when bool.TryParse(text, out var flag) => flag,
            { } other when ToLong(other) is { } number => number != 0,
            _ => defaultVal,
        };

    /// <summary>The same entries with values of any kind, as the record writers pass them on.</summary>
    public static Dictionary<string, object?> GetObjectDict<T>(IEnumerable<KeyValuePair<string, T>>? products)
    {
        var result = new Dictionary<string, object?>();
        foreach (var (key, value) in products ?? []) result[key] = value;
        return result;
    }

    /// <summary>
    /// Bodies may come as JSON inside a JSON text; that text is decoded, and everything else stays as it is.
    /// </summary>
    public static string CleanJsonResponseString(string responseValue) =>
        responseValue.Contains('\\') && responseValue.AsSpan().TrimStart().StartsWith('"')
            && Json.Deserialize(responseValue) is string inner
            ? inner
            : responseValue;

    static object? Member(IDictionary<string, object?>? jsonObject, string key) =>
        jsonObject != null && jsonObject.TryGetValue(key, out var value) ? value : null;

    /// <summary>Whole numbers are read exactly; a fraction is dropped.</summary>
    static long? ToLong(object? value) => value switch
    {
        long number => number,
        int number => number,
        double number when Math.Abs(number) < long.MaxValue => (long)number,
        string text when long.TryParse(
            text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) => number,
        string text when double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) =>
            ToLong(number),
        _ => null,
    };

    /// <summary>What reads as a number stands bare. Anything else would damage the record without its quotes.</summary>
    static void WriteTextForm(JsonWriter writer, string text)
    {
        if (decimal.TryParse(text, CultureInfo.InvariantCulture, out var number)
            && number.ToString(CultureInfo.InvariantCulture) == text)
            writer.WriteSerialized(text);
        else
            writer.Write(text);
    }

    static void WriteValue(JsonWriter writer, object? value)
    {
        switch (value)
        {
            case null:
                writer.WriteNull();
                break;
            case IDictionary<string, object?> map:
                writer.ObjectBegin();
                foreach (var (key, member) in map)
                {
                    writer.ObjectKey(key);
                    WriteValue(writer, member);
                }
                writer.ObjectEnd();
                break;
            case IDictionary:
                throw new ArgumentException(
                    $"A record holds texts and their values, not a {value.GetType()}.", nameof(value));
            case IList list:
                writer.ArrayBegin();
                foreach (var item in list) WriteValue(writer, item);
                writer.ArrayEnd();
                break;
            case string text: writer.Write(text); break;
            case bool flag: writer.Write(flag); break;
            case float number: writer.Write(number); break;
            case double number: writer.Write(number); break;
            case Enum: writer.Write(Convert.ToInt64(value, CultureInfo.InvariantCulture)); break;
            case int number: writer.Write(number); break;
            case long number: writer.Write(number); break;
            default: WriteTextForm(writer, Convert.ToString(value, CultureInfo.InvariantCulture) ?? ""); break;
        }
    }
}
