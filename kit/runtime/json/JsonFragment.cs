/*
 * Builds a piece of JSON in memory with a JsonWriter whose StringWriter appends to the fragment's
 * own StringBuilder, so what the writer puts out can be read from there. The write, put, begin and
 * end calls go on to that writer in the order in which the text is to appear. The result leaves
 * through WriteTo or ToString, or enters another fragment through Write or Put. Equality and hash
 * code follow the text as it stands at the moment of the call.
 */
using System.Text;

namespace Corvane.Runtime;

/// <summary>A piece of JSON to be put into others. Fragments are equal when their texts are.</summary>
public sealed class JsonFragment : IJsonWriter, IEquatable<JsonFragment>
{
    readonly StringBuilder text = new(64);
    readonly JsonWriter writer;

    public JsonFragment(bool prettyPrint = false) => writer = new(new StringWriter(text), prettyPrint);

    /// <summary>
    /// The chained constructor runs first, so the writer exists when the text reaches it. Null is
    /// passed on as an empty text.
    /// </summary>
    public JsonFragment(string? json, bool prettyPrint = false) : this(prettyPrint) =>
        writer.WriteSerialized(json ?? "");

    public void WriteNull() => writer.WriteNull();
    public void Write(bool b) => writer.Write(b);
    public void Write(int i) => writer.Write(i);
    public void Write(long l) => writer.Write(l);
    public void Write(float f) => writer.Write(f);
    public void Write(double d) => writer.Write(d);
    public void Write(string? str) => writer.Write(str);
    /// <summary>
    /// Hands over the other fragment's builder without making a string of it, and asks for no
    /// validation.
    /// </summary>
    public void Write(JsonFragment json) => writer.WriteSerialized(json.text, validate: false);
    public void WriteSerialized(string str) => writer.WriteSerialized(str);
    public void WriteSerialized(StringBuilder sb, bool validate) => writer.WriteSerialized(sb, validate);

    public void PutNull(string key) => writer.PutNull(key);
    public void Put(string key, bool b) => writer.Put(key, b);
    public void Put(string key, int i) => writer.Put(key, i);
    public void Put(string key, long l) => writer.Put(key, l);
    public void Put(string key, float f) => writer.Put(key, f);
    public void Put(string key, double d) => writer.Put(key, d);
    public void Put(string key, string? str) => writer.Put(key, str);
    public void PutSerialized(string key, string str) => writer.PutSerialized(key, str);

    public void Put(string key, JsonFragment json)
    {
        writer.ObjectKey(key);
        Write(json);
    }

    /// <summary>
    /// The length is accepted but not used.
    /// </summary>
    public void ArrayBegin(int length = 0) => writer.ArrayBegin();
    public void ArrayEnd() => writer.ArrayEnd();
    public void ObjectBegin(int length = 0) => writer.ObjectBegin();
    public void ObjectEnd() => writer.ObjectEnd();
    public void ObjectKey(string str) => writer.ObjectKey(str);

    public void WriteTo(StringBuilder sb)
    {
        Preconditions.NotNull(sb, "sb");
        sb.Append(text);
    }

    public override string ToString() => text.ToString();

    public bool Equals(JsonFragment? other) => other is not null && text.Equals(other.text);
    public override bool Equals(object? obj) => Equals(obj as JsonFragment);
    /// <summary>
    /// Hashes the characters, to agree with Equals. Writing more changes the hash, so leave a
    /// fragment alone while it is a key in a hash table.
    /// </summary>
    public override int GetHashCode() => ToString().GetHashCode();
}
