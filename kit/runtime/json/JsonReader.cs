using System.Diagnostics.CodeAnalysis;

namespace Corvane.Runtime;

/// <summary>
/// Walks a JSON text value by value. Reads allocate nothing, and are lenient where stored texts need it: the comma
/// between the members of an object is optional.
/// </summary>
public sealed partial class JsonReader
{
    readonly string text;
    int position;
    int tokenPosition;
    int depth;

    public JsonReader(string jsonString, int offset = 0)
    {
        text = jsonString;
        position = tokenPosition = offset;
    }

    /// <summary>An independent reader that goes on from where the other one stands.</summary>
    public JsonReader(JsonReader reader)
    {
        text = reader.text;
        position = reader.position;
        tokenPosition = reader.tokenPosition;
        depth = reader.depth;
    }

    /// <summary>False when the object is a null.</summary>
    public bool ReadObjectStart() => ReadStart(JsonToken.ObjectBegin);

    /// <summary>
    /// The next key of an object that was started, or nothing at its end. Its value must be read or ignored.
    /// </summary>
    public JsonString? ReadKey()
    {
        var token = Next();
        if (token == JsonToken.ObjectEnd)
            return null;
        if (token == JsonToken.Comma)
            token = Next();
        Expect(token, JsonToken.String);
        var key = ParseJsonString();
        Expect(Next(), JsonToken.Colon);
        return key;
    }

    /// <summary>False when the array is a null.</summary>
    public bool ReadArrayStart() => ReadStart(JsonToken.ArrayBegin);

    /// <summary>Whether an array that was just started has a first element.</summary>
    public bool ReadArrayInitial()
    {
        if (Peek() != JsonToken.ArrayEnd)
            return true;
        Next();
        return false;
    }

    /// <summary>Whether another element follows the one that was read.</summary>
    public bool ReadArrayNext()
    {
        var token = Next();
        if (token == JsonToken.ArrayEnd)
            return false;
        Expect(token, JsonToken.Comma);
        return true;
    }

    /// <summary>The next token, which stays unread.</summary>
    public JsonToken Peek()
    {
        for (var i = position; i < text.Length; i++)
            if (TokenAt(i) is var token and not JsonToken.Whitespace)
                return token;
        position = text.Length;
        ThrowError("Cannot peek token");
        return default;
    }

    public void ReadNull()
    {
        Expect(Next(), JsonToken.Null);
        ParseNull();
    }

    public int? ReadInt() => ReadNumberToken() ? (int)ParseWhole(int.MinValue, "Int", "an int") : null;
    public long? ReadLong() => ReadNumberToken() ? ParseWhole(long.MinValue, "Long", "a long") : null;
    public float? ReadFloat() => (float?)ReadDouble();
    public double? ReadDouble() => ReadNumberToken() ? ParseNumber() : null;

    public bool? ReadBool()
    {
        var token = Next();
        Expect(token, JsonToken.Null | JsonToken.True | JsonToken.False);
        if (token != JsonToken.Null)
            return ParseBool();
        ParseNull();
        return null;
    }

    public JsonString? ReadString()
    {
        var token = Next();
        Expect(token, JsonToken.String | JsonToken.Null);
        if (token == JsonToken.String)
            return ParseJsonString();
        ParseNull();
        return null;
    }

    /// <summary>An object as a map in the order of its keys.</summary>
    public Dictionary<string, object?>? ReadDictionary()
    {
        if (!ReadObjectStart())
            return null;
        Enter();
        var result = new Dictionary<string, object?>();
        while (ReadKey() is { } key)
            result[key.ToString()] = ReadObject();
        depth--;
        return result;
    }

    public List<object?>? ReadList()
    {
        if (!ReadArrayStart())
            return null;
        Enter();
        var result = new List<object?>();
        for (var more = ReadArrayInitial(); more; more = ReadArrayNext())
            result.Add(ReadObject());
        depth--;
        return result;
    }

    /// <summary>Any value: null, a bool, a string, a double, a map or a list.</summary>
    public object? ReadObject()
    {
        var token = Next();
        switch (token)
        {
            case JsonToken.Null:
                ParseNull();
                return null;
            case JsonToken.True or JsonToken.False:
                return ParseBool();
            case JsonToken.String:
                return ParseJsonString().ToString();
            case JsonToken.Number:
                return ParseNumber();
            case JsonToken.ObjectBegin:
                position = tokenPosition;
                return ReadDictionary();
            case JsonToken.ArrayBegin:
                position = tokenPosition;
                return ReadList();
            default:
                ThrowError("Unexpected token: " + token);
                return null;
        }
    }

    /// <summary>Skips one value of any kind, checking it as if it were read.</summary>
    public void IgnoreObject()
    {
        var token = Next();
        switch (token)
        {
            case JsonToken.Null:
                ParseNull();
                break;
            case JsonToken.True or JsonToken.False:
                ParseBool();
                break;
            case JsonToken.String:
                ParseJsonString();
                break;
            case JsonToken.Number:
                ParseNumber();
                break;
            case JsonToken.ObjectBegin:
                Enter();
                while (ReadKey() is not null)
                    IgnoreObject();
                depth--;
                break;
            case JsonToken.ArrayBegin:
                Enter();
                for (var more = ReadArrayInitial(); more; more = ReadArrayNext())
                    IgnoreObject();
                depth--;
                break;
            default:
                ThrowError("Unexpected token: " + token);
                break;
        }
    }

    bool ReadStart(JsonToken begin)
    {
        var token = Next();
        Expect(token, begin | JsonToken.Null);
        if (token != JsonToken.Null)
            return true;
        ParseNull();
        return false;
    }

    bool ReadNumberToken()
    {
        var token = Next();
        Expect(token, JsonToken.Number | JsonToken.Null);
        if (token == JsonToken.Number)
            return true;
        ParseNull();
        return false;
    }

    void Enter()
    {
        if (++depth > JsonText.MaxDepth)
            ThrowError("The text is nested too deeply");
    }

    JsonToken Next()
    {
        for (var i = position; i < text.Length; i++)
            if (TokenAt(i) is var token and not JsonToken.Whitespace)
            {
                tokenPosition = i;
                position = i + 1;
                return token;
            }
        position = text.Length;
        ThrowError("Cannot get token");
        return default;
    }

    void Expect(JsonToken actual, JsonToken expected)
    {
        if ((actual & expected) == 0)
            ThrowError($"Unexpected token '{actual}' expected '{expected}'");
    }

    [DoesNotReturn]
    void ThrowError(string message) => throw new ParseException(
        message, TextLocation.Create(text, 0, position, 32), text[tokenPosition..Math.Max(position, tokenPosition)]);
}
