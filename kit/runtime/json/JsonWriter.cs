using System.Buffers;
using System.Globalization;
using System.Text;

namespace Corvane.Runtime;

/// <summary>Writes JSON straight into a text sink, which stays its owner's.</summary>
public sealed partial class JsonWriter : IJsonWriter
{
    enum GroupType { Array, Object }

    // Text outside ASCII is kept readable; only control characters, quotes and backslashes are escaped.
    static readonly SearchValues<char> escaped = SearchValues.Create(
        [.. Enumerable.Range(0, 0x20).Concat(Enumerable.Range(0x7F, 0x21)).Select(c => (char)c), '"', '\\']);

    readonly TextWriter writer;
    readonly Stack<GroupType> groups = new(10);
    readonly char[] buffer = new char[256]; // gathers what one call writes: the sink is slow for single characters
    int buffered;
    bool comma;
    bool keyWritten;

    public JsonWriter(TextWriter writer, bool prettyPrint = false)
    {
        Preconditions.NotNull(writer);
        this.writer = writer;
        PrettyPrint = prettyPrint;
    }

    public bool PrettyPrint { get; set; }
    public string TabString { get; set; } = "\t";

    public void WriteNull()
    {
        BeforeValue();
        Append("null");
        AfterValue();
    }

    public void Write(bool b)
    {
        BeforeValue();
        Append(b ? "true" : "false");
        AfterValue();
    }

    public void Write(int i) => Write((long)i);

    public void Write(long l)
    {
        BeforeValue();
        l.TryFormat(Room(JsonText.LongestToken), out var length, provider: CultureInfo.InvariantCulture);
        buffered += length;
        AfterValue();
    }

    public void Write(float f)
    {
        BeforeValue();
        var length = JsonText.Format(f, Room(JsonText.LongestToken));
        buffered += length;
        AfterValue();
    }

    public void Write(double d)
    {
        BeforeValue();
        var length = JsonText.Format(d, Room(JsonText.LongestToken));
        buffered += length;
        AfterValue();
    }

    public void Write(string? str)
    {
        BeforeValue();
        if (str is null)
            Append("null");
        else
            AppendEscaped(str);
        AfterValue();
    }

    public void WriteSerialized(string str)
    {
        Preconditions.NotNull(str);
        keyWritten = true; // the text may bring its own keys
        BeforeValue();
        ValidateAndWriteString(str);
        AfterValue();
    }

    public void WriteSerialized(StringBuilder sb, bool validate)
    {
        Preconditions.NotNull(sb);
        if (validate)
        {
            WriteSerialized(sb.ToString());
            return;
        }
        keyWritten = true;
        BeforeValue();
        foreach (var chunk in sb.GetChunks())
            Append(chunk.Span);
        AfterValue();
    }

    public void PutNull(string key)
    {
        AppendKey(key);
        WriteNull();
    }

    public void Put(string key, bool b)
    {
        AppendKey(key);
        Write(b);
    }

    public void Put(string key, int i)
    {
        AppendKey(key);
        Write(i);
    }

    public void Put(string key, long l)
    {
        AppendKey(key);
        Write(l);
    }

    public void Put(string key, float f)
    {
        AppendKey(key);
        Write(f);
    }

    public void Put(string key, double d)
    {
        AppendKey(key);
        Write(d);
    }

    public void Put(string key, string? str)
    {
        AppendKey(key);
        Write(str);
    }

    public void PutSerialized(string key, string str)
    {
        AppendKey(key);
        WriteSerialized(str);
    }

    public void ArrayBegin(int length = 0) => BeginSequence(GroupType.Array, '[');
    public void ArrayEnd() => EndSequence(GroupType.Array, ']');
    public void ObjectBegin(int length = 0) => BeginSequence(GroupType.Object, '{');
    public void ObjectEnd() => EndSequence(GroupType.Object, '}');

    public void ObjectKey(string str)
    {
        AppendKey(str);
        Flush();
    }

    void AppendKey(string key)
    {
        if (!Preconditions.NotNull(key))
            throw new ArgumentNullException(nameof(key));
        keyWritten = true;
        BeforeValue();
        AppendEscaped(key);
        Append(':');
    }

    void BeforeValue()
    {
        if (!keyWritten && groups.TryPeek(out var group) && group == GroupType.Object)
            throw new InvalidOperationException("Attempted to write a value when an object key was expected.");
        if (comma)
        {
            Append(',');
            EmitNewline(groups.Count);
        }
        comma = false;
    }

    void AfterValue()
    {
        comma = true;
        keyWritten = false;
        Flush();
    }

    void BeginSequence(GroupType type, char bracket)
    {
        BeforeValue();
        Append(bracket);
        EmitNewline(groups.Count + 1);
        groups.Push(type);
        keyWritten = false;
        Flush();
    }

    void EndSequence(GroupType type, char bracket)
    {
        var name = type == GroupType.Object ? "an object" : "an array";
        if (!groups.TryPop(out var group))
            throw new InvalidOperationException($"Attempted to end {name} while not in {name}.");
        if (group != type)
            throw new InvalidOperationException(
                $"Attempted to end {name} while inside {(type == GroupType.Object ? "an array" : "an object")}.");
        EmitNewline(groups.Count);
        Append(bracket);
        AfterValue();
    }

    void EmitNewline(int indent)
    {
        if (!PrettyPrint)
            return;
        Append(writer.NewLine);
        for (; indent > 0; indent--)
            Append(TabString);
    }

    void AppendEscaped(ReadOnlySpan<char> text)
    {
        Append('"');
        for (int next; (next = text.IndexOfAny(escaped)) >= 0; text = text[(next + 1)..])
        {
            Append(text[..next]);
            var length = JsonText.Escape(text[next], Room(JsonText.LongestToken), upperCase: true);
            buffered += length;
        }
        Append(text);
        Append('"');
    }

    void Append(char c)
    {
        if (buffered == buffer.Length)
            Flush();
        buffer[buffered++] = c;
    }

    void Append(ReadOnlySpan<char> text)
    {
        if (text.Length > buffer.Length - buffered)
        {
            Flush();
            if (text.Length > buffer.Length)
            {
                writer.Write(text);
                return;
            }
        }
        text.CopyTo(buffer.AsSpan(buffered));
        buffered += text.Length;
    }

    // May empty the buffer, so its fill is to be read only afterwards.
    Span<char> Room(int length)
    {
        if (buffer.Length - buffered < length)
            Flush();
        return buffer.AsSpan(buffered);
    }

    void Flush()
    {
        writer.Write(buffer.AsSpan(0, buffered));
        buffered = 0;
    }
}
