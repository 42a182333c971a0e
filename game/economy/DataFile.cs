using System.Globalization;

namespace Pictaro.Economy;

/// <summary>
/// Reads prices and rewards strictly: half a catalogue would not be the one that the server sells by.
/// </summary>
static class DataFile
{
    /// <summary>Hands the whole document over. Damage, and whatever the reader objects to, is logged.</summary>
    public static void Read<TOwner>(string? text, Action<object?> read)
    {
        if (string.IsNullOrEmpty(text)) return;
        try
        {
            // The game's own reader would give what is left of a damaged text.
            System.Text.Json.JsonDocument.Parse(text).Dispose();
            read(Json.Deserialize(text));
        }
        catch (Exception e) when (e is System.Text.Json.JsonException or FormatException or OverflowException)
        {
            Log<TOwner>.Error("Parsing error : {0}", e.Message);
        }
    }

    /// <summary>The objects of a list.</summary>
    public static IEnumerable<JsonObject> Objects(object? list) => (list as List<object?> ?? []).OfType<JsonObject>();

    extension(JsonObject json)
    {
        public IEnumerable<JsonObject> ObjectsAt(string key) => Objects(json.GetValueOrDefault(key));

        public List<string> TextsAt(string key) =>
            (json.GetValueOrDefault(key) as List<object?> ?? []).ConvertAll(ConvertInvariant.ToString);

        public string? TextAt(string key) =>
            json.GetValueOrDefault(key) is { } value ? ConvertInvariant.ToString(value) : null;

        public long? LongAt(string key) =>
            json.TextAt(key) is { } text ? long.Parse(text, CultureInfo.InvariantCulture) : null;

        public int? IntAt(string key) => checked((int?)json.LongAt(key));

        public bool? FlagAt(string key) => json.TextAt(key) is { } text ? bool.Parse(text) : null;
    }
}
