namespace Corvane.Runtime;

/// <summary>
/// A string of a JSON text, still escaped: a slice that is decoded only when somebody needs its characters.
/// </summary>
public struct JsonString : IEquatable<JsonString>
{
    int length = -1;
    int hash;

    public JsonString(string s) : this(s, 0, s.Length) { }

    public JsonString(string s, int offset, int length)
    {
        BaseString = s;
        Offset = offset;
        EscapedLength = length;
    }

    public string BaseString { get; }
    public int Offset { get; }
    public int EscapedLength { get; }
    public readonly bool IsEmpty => EscapedLength == 0;

    /// <summary>The number of characters after decoding.</summary>
    public int Length => length >= 0 ? length : length = CountDecoded();

    readonly ReadOnlySpan<char> Raw => BaseString.AsSpan(Offset, EscapedLength);

    public override string ToString()
    {
        if (IsEmpty)
            return "";
        if (Length == EscapedLength)
            return EscapedLength == BaseString.Length ? BaseString : BaseString.Substring(Offset, EscapedLength);
        return string.Create(length, this, static (target, source) =>
        {
            var position = source.Offset;
            for (var i = 0; i < target.Length; i++)
                target[i] = source.ReadCharAt(ref position);
        });
    }

    /// <summary>Compares the decoded text, without allocating.</summary>
    public readonly bool Equals(string? other)
    {
        if (other is null || EscapedLength < other.Length)
            return false;
        var raw = Raw;
        if (!raw.Contains('\\'))
            return raw.SequenceEqual(other);
        var position = Offset;
        var end = Offset + EscapedLength;
        foreach (var c in other)
            if (position >= end || ReadCharAt(ref position) != c)
                return false;
        return position >= end;
    }

    /// <summary>Compares the escaped texts: two spellings of one word differ.</summary>
    public readonly bool Equals(JsonString other) => Raw.SequenceEqual(other.Raw);

    public override readonly bool Equals(object? obj) => obj switch
    {
        string text => Equals(text),
        JsonString slice => Equals(slice),
        _ => false,
    };

    public override int GetHashCode() => hash != 0 ? hash : hash = ComputeHash();

    public static bool operator ==(JsonString a, JsonString b) => a.Equals(b);
    public static bool operator !=(JsonString a, JsonString b) => !a.Equals(b);
    public static bool operator ==(JsonString a, string? b) => a.Equals(b);
    public static bool operator !=(JsonString a, string? b) => !a.Equals(b);
    public static bool operator ==(string? a, JsonString b) => b.Equals(a);
    public static bool operator !=(string? a, JsonString b) => !b.Equals(a);

    /// <summary>0 to 15, or -1 for a character that is no hex digit.</summary>
    public static int ParseHexDigit(char c) => c switch
    {
        >= '0' and <= '9' => c - '0',
        >= 'a' and <= 'f' => c - 'a' + 10,
        >= 'A' and <= 'F' => c - 'A' + 10,
        _ => -1,
    };

    readonly int CountDecoded()
    {
        if (!Raw.Contains('\\'))
            return EscapedLength;
        var count = 0;
        for (var position = Offset; position < Offset + EscapedLength; count++)
            ReadCharAt(ref position);
        return count;
    }

    readonly int ComputeHash()
    {
        var result = 1;
        for (var position = Offset; position < Offset + EscapedLength;)
            result = unchecked(result * 33 + ReadCharAt(ref position));
        return result == 0 ? 1 : result;
    }

    readonly char ReadCharAt(ref int position)
    {
        var c = CharAt(position++);
        if (c != '\\')
            return c;
        var letter = CharAt(position++);
        if (letter != 'u')
            return JsonText.Unescape(letter) ?? throw new ArgumentException(
                $"Invalid escape sequence '{letter}' at pos {position - 1}.  String: {BaseString}");
        var code = 0;
        for (var i = 0; i < 4; i++, position++)
        {
            var digit = ParseHexDigit(CharAt(position));
            if (digit < 0)
                throw new ArgumentException($"Invalid hex character at position {position}.  String: {BaseString}");
            code = code * 16 + digit;
        }
        return (char)code;
    }

    // An escape cut off by the end of the slice reads as one that is not valid.
    readonly char CharAt(int position) => position < Offset + EscapedLength ? BaseString[position] : '\0';
}
