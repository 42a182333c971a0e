using System.Text;
using System.Text.Json;

namespace Pictaro.Records;

/// <summary>The stored form of nearly every record: base64 of its JSON.</summary>
static class RecordText
{
    public static string Write(object? json) => Encode(Utils.ConvertToJsonString(json));

    /// <summary>
    /// Null for empty text. Damaged text throws: the forgiving reader would give what is left of it, and the next save
    /// would make the loss last.
    /// </summary>
    public static object? Read(string text)
    {
        var json = Decode(text);
        if (string.IsNullOrWhiteSpace(json)) return null;
        try
        {
            using (JsonDocument.Parse(json, new() { MaxDepth = 512 })) return Json.Deserialize(json);
        }
        catch (System.Text.Json.JsonException e)
        {
            throw new FormatException(e.Message, e);
        }
    }

    /// <summary>A record whose text is anything but an object or nothing is damaged.</summary>
    public static JsonObject? ReadObject(string text) => Read(text) switch
    {
        null => null,
        JsonObject json => json,
        _ => throw new FormatException("The record is no object."),
    };

    public static List<object?>? ReadList(string text) => Read(text) switch
    {
        null => null,
        List<object?> json => json,
        _ => throw new FormatException("The record is no list."),
    };

    public static string Encode(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(text));
    public static string Decode(string text) => Encoding.UTF8.GetString(Convert.FromBase64String(text));
}
