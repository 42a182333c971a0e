using System.Buffers;
using System.Text.Encodings.Web;
using System.Text.Unicode;

namespace Pictaro.Backend.Web;

/// <summary>Reading what callers send, which may be anything, and writing what they can read.</summary>
static class JsonText
{
    /// <summary>
    /// Bytes. A value takes hundreds of them once it is read, so a long text is only read when it consists of long ones.
    /// </summary>
    const int Long = 64 * 1024, LeastForValue = 8;

    /// <summary>Leaves letters and "+" as they are: some readers drop every backslash.</summary>
    static readonly JsonWriterOptions Relaxed = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>What is read here is later written inside an answer, and a writer gives up at 64 levels.</summary>
    static readonly JsonDocumentOptions Shallow = new() { MaxDepth = 32 };

    public static string Of(JsonNode? node) => node is null ? "null" : Encoding.UTF8.GetString(Write(node));

    public static byte[] Bytes(JsonNode node) => Write(node).ToArray();

    /// <summary>The serializer would borrow the memory, and each thread keeps the largest that it has ever needed.</summary>
    static ReadOnlySpan<byte> Write(JsonNode node)
    {
        var buffer = new ArrayBufferWriter<byte>(1024);
        using (var writer = new Utf8JsonWriter(buffer, Relaxed))
            node.WriteTo(writer);
        return buffer.WrittenSpan;
    }

    /// <summary>A list, one element after another.</summary>
    public static IEnumerable<byte[]> Pieces(IEnumerable<JsonNode> list)
    {
        var separator = "[";
        foreach (var element in list)
        {
            yield return Encoding.UTF8.GetBytes(separator + Of(element));
            separator = ",";
        }
        yield return separator == "[" ? "[]"u8.ToArray() : "]"u8.ToArray();
    }

    public static JsonElement? Member(this JsonElement json, string name) =>
        json.ValueKind == JsonValueKind.Object && json.TryGetProperty(name, out var value)
            && value.ValueKind != JsonValueKind.Null ? value : null;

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

    public static long? AsNumber(this JsonElement value) =>
        value.AsReal() is { } real && Math.Abs(real) < 9e15 ? (long)real : null;

    public static double? Real(this JsonElement json, string name) => json.Member(name)?.AsReal();

    public static double? AsReal(this JsonElement value) =>
        double.TryParse(value.AsText(), NumberStyles.Float, CultureInfo.InvariantCulture, out var real)
            && double.IsFinite(real) ? real : null;

    public static bool? Flag(this JsonElement json, string name) =>
        bool.TryParse(json.Text(name), out var flag) ? flag : null;

    public static IEnumerable<JsonElement> Items(this JsonElement json, string name) =>
        json.Member(name) is { ValueKind: JsonValueKind.Array } list ? list.EnumerateArray() : [];

    public static JsonElement? TryParse(string text) => TryParse(Encoding.UTF8.GetBytes(text));

    /// <summary>Parses what a caller sends, which may be whatever the game writes.</summary>
    public static JsonElement? TryParse(ReadOnlySpan<byte> text)
    {
        try
        {
            if (!Utf8.IsValid(text) || IsSwollen(text))
                return null;
            var mended = Mend(text);
            return mended.Length > Long ? ParseLong(mended.ToArray()) : JsonElement.Parse(mended, Shallow);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>
    /// The parser borrows memory, and each thread keeps the largest that it has ever needed. So this one ends with it.
    /// </summary>
    static JsonElement? ParseLong(byte[] text)
    {
        JsonElement? json = null;
        var parser = new Thread(() =>
        {
            try
            {
                json = JsonElement.Parse(text, Shallow);
            }
            catch (JsonException)
            {
                // It is none.
            }
        });
        parser.Start();
        parser.Join();
        return json;
    }

    static bool IsSwollen(ReadOnlySpan<byte> text) =>
        text.Length > Long && text.Count((byte)',') > text.Length / LeastForValue;

    /// <summary>
    /// The game writes an absent value as nothing at all after the colon; here it becomes null. And it may cut a name
    /// in the middle of a character: half a character would parse, but fail whoever reads it later.
    /// </summary>
    static ReadOnlySpan<byte> Mend(ReadOnlySpan<byte> text)
    {
        ArrayBufferWriter<byte>? mended = null;
        var copied = 0;
        var quoted = false;
        for (var i = 0; i < text.Length; i++)
        {
            var next = text[i..].IndexOfAny((byte)'"', quoted ? (byte)'\\' : (byte)':');
            if (next < 0)
                break;
            i += next;
            if (text[i] == '"')
                quoted = !quoted;
            else if (text[i] == ':')
            {
                if (i + 1 < text.Length && text[i + 1] is (byte)',' or (byte)'}')
                    Replace(text, i + 1, 0, "null"u8);
            }
            else if (char.IsHighSurrogate(Escaped(text, i)) && char.IsLowSurrogate(Escaped(text, i + 6)))
                i += 11;
            else if (char.IsSurrogate(Escaped(text, i)))
            {
                Replace(text, i, 6, @"\ufffd"u8);
                i += 5;
            }
            else
                i++;
        }
        if (mended is null)
            return text;
        mended.Write(text[copied..]);
        return mended.WrittenSpan;

        void Replace(ReadOnlySpan<byte> text, int at, int length, ReadOnlySpan<byte> piece)
        {
            mended ??= new ArrayBufferWriter<byte>(text.Length + piece.Length);
            mended.Write(text[copied..at]);
            mended.Write(piece);
            copied = at + length;
        }
    }

    /// <summary>What an escape like "\u0041" at this place stands for.</summary>
    static char Escaped(ReadOnlySpan<byte> text, int at) =>
        at + 6 <= text.Length && text[at] == '\\' && text[at + 1] == 'u'
            && ushort.TryParse(text.Slice(at + 2, 4), NumberStyles.AllowHexSpecifier,
                CultureInfo.InvariantCulture, out var unit)
            ? (char)unit
            : '\0';
}
