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

    /// <summary>Parses what a caller sends, which may be whatever the game writes.</summary>
    public static JsonElement? TryParse(string text)
    {
        try
        {
            using var document = JsonDocument.Parse(Mend(text));
            return document.RootElement.Clone();
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>
    /// The game writes an absent value as nothing at all after the colon; here it becomes null. And it may cut a name in the
    /// middle of a character: half a character would parse, but fail whoever reads it later.
    /// </summary>
    static string Mend(string text)
    {
        StringBuilder? mended = null;
        var copied = 0;
        var quoted = false;
        for (var i = 0; i < text.Length; i++)
        {
            var next = text.AsSpan(i).IndexOfAny('"', quoted ? '\\' : ':');
            if (next < 0)
                break;
            i += next;
            if (text[i] == '"')
                quoted = !quoted;
            else if (text[i] == ':')
            {
                if (i + 1 < text.Length && text[i + 1] is ',' or '}')
                    Replace(i + 1, 0, "null");
            }
            else if (char.IsHighSurrogate(Escaped(text, i)) && char.IsLowSurrogate(Escaped(text, i + 6)))
                i += 11;
            else if (char.IsSurrogate(Escaped(text, i)))
            {
                Replace(i, 6, @"\ufffd");
                i += 5;
            }
            else
                i++;
        }
        return mended?.Append(text, copied, text.Length - copied).ToString() ?? text;

        void Replace(int at, int length, string piece)
        {
            mended ??= new StringBuilder();
            mended.Append(text, copied, at - copied).Append(piece);
            copied = at + length;
        }
    }

    /// <summary>What an escape like "\u0041" at this place stands for.</summary>
    static char Escaped(string text, int at) =>
        at + 6 <= text.Length && text[at] == '\\' && text[at + 1] == 'u'
            && ushort.TryParse(text.AsSpan(at + 2, 4), NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var unit)
            ? (char)unit
            : '\0';
}
