using System.Text.Encodings.Web;

namespace Pictaro.Backend.Web;

/// <summary>Reading what callers send, which may be anything, and writing what they can read.</summary>
static class JsonText
{
    /// <summary>Leaves letters and "+" as they are: some readers drop every backslash.</summary>
    static readonly JsonSerializerOptions Relaxed = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public static string Of(JsonNode? node) => node?.ToJsonString(Relaxed) ?? "null";

    public static JsonElement? Member(this JsonElement json, string name) =>
        json.ValueKind == JsonValueKind.Object && json.TryGetProperty(name, out var value) && value.ValueKind != JsonValueKind.Null ? value : null;

    /// <summary>The text of a member; a number counts as its digits.</summary>
    public static string? Text(this JsonElement json, string name) => json.Member(name)?.AsText();

    public static string? AsText(this JsonElement value) => value.ValueKind switch
    {
        JsonValueKind.String => value.GetString(),
        JsonValueKind.Number or JsonValueKind.True or JsonValueKind.False => value.GetRawText(),
        _ => null,
    };

    /// <summary>A whole number, also when it comes as text or with a fraction.</summary>
    public static long? Number(this JsonElement json, string name) => json.Member(name)?.AsNumber();

    public static long? AsNumber(this JsonElement value) => value.AsReal() is { } real && Math.Abs(real) < 9e15 ? (long)real : null;

    public static double? Real(this JsonElement json, string name) => json.Member(name)?.AsReal();

    public static double? AsReal(this JsonElement value) =>
        double.TryParse(value.AsText(), NumberStyles.Float, CultureInfo.InvariantCulture, out var real) && double.IsFinite(real) ? real : null;

    public static bool? Flag(this JsonElement json, string name) =>
        bool.TryParse(json.Text(name), out var flag) ? flag : null;

    public static IEnumerable<JsonElement> Items(this JsonElement json, string name) =>
        json.Member(name) is { ValueKind: JsonValueKind.Array } list ? list.EnumerateArray() : [];

    /// <summary>
    /// Parses a record's text. The game writes an absent value as nothing at all after the colon; here it becomes null.
    /// </summary>
    public static JsonElement? TryParse(string text)
    {
        try
        {
            using var document = JsonDocument.Parse(FillGaps(text));
            return document.RootElement.Clone();
        }
        catch (JsonException)
        {
            return null;
        }
    }

    static string FillGaps(string text)
    {
        StringBuilder? filled = null;
        var copied = 0;
        var quoted = false;
        for (var i = 0; i < text.Length; i++)
        {
            if (quoted && text[i] == '\\')
                i++;
            else if (text[i] == '"')
                quoted = !quoted;
            else if (!quoted && text[i] == ':' && i + 1 < text.Length && text[i + 1] is ',' or '}')
            {
                filled ??= new StringBuilder();
                filled.Append(text, copied, i + 1 - copied).Append("null");
                copied = i + 1;
            }
        }
        return filled?.Append(text, copied, text.Length - copied).ToString() ?? text;
    }
}
