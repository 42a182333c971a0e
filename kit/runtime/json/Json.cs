using System.Text;

namespace Corvane.Runtime;

/// <summary>
/// Whole JSON texts as maps (string to value, in key order), lists, strings, longs, doubles and bools, and back.
/// </summary>
public static class Json
{
    internal static LoggerBase Log => field ??= LoggerFactory.Instance.ForType(typeof(Json));

    /// <summary>Malformed text gives null, for all of it or for the broken part.</summary>
    public static object? Deserialize(string? json) => json is null ? null : new JsonParser(json).Parse();

    public static object? Deserialize(TextReader? jsonReader) => Deserialize(jsonReader?.ReadToEnd());

    public static string Serialize(object? obj) => Serialize(obj, makeHumanReadable: false);

    public static string SerializeHumanReadable(object? obj) => Serialize(obj, makeHumanReadable: true);

    static string Serialize(object? obj, bool makeHumanReadable)
    {
        var text = new StringBuilder();
        var serializer = new JsonSerializer(text, makeHumanReadable);
        serializer.Begin(obj);
        while (true)
            try
            {
                if (!serializer.Step())
                    return text.ToString();
            }
            catch (Exception e) when (serializer.IsInArray)
            {
                Log.Error(e, "CvMiniJSON SerializeArray threw an exception: ");
                serializer.CloseArray();
            }
    }
}

/// <summary>A map for a log line: becomes text only when the line is written.</summary>
public readonly struct JsonToStringWrapper(IDictionary<string, object?> json)
{
    public override string ToString() => Json.SerializeHumanReadable(json);
}
