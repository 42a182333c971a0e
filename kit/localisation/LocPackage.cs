using System.Text;

namespace Corvane.Localisation;

/// <summary>
/// The texts of one or more string tables. All of them lie in one buffer, as UTF-8 followed by a zero byte;
/// strings refer to them by offset.
/// </summary>
public sealed class LocPackage
{
    /// <summary>Texts that were asked for, so that a second lookup costs no memory.</summary>
    readonly Dictionary<int, string> decoded = [];
    byte[]? stringData;

    public Dictionary<string, LocBundle> Bundles { get; private set; } = [];

    public byte[]? StringData
    {
        get => stringData;
        set
        {
            stringData = value;
            decoded.Clear();
        }
    }

    public string GetString(int offset)
    {
        if (decoded.TryGetValue(offset, out var text)) return text;
        var rest = stringData.AsSpan(offset);
        var end = rest.IndexOf((byte)0);
        text = Encoding.UTF8.GetString(end < 0 ? rest : rest[..end]);
        return decoded[offset] = text;
    }

    /// <summary>Appends one text and returns its offset.</summary>
    public int AddStringData(string text)
    {
        var offset = Grow(Encoding.UTF8.GetByteCount(text) + 1);
        Write(text, offset);
        return offset;
    }

    /// <summary>
    /// Appends the texts of a bundle and of its variations and points the strings at them.
    /// A variation without a text of its own uses the string's default text.
    /// </summary>
    public void AddStringData(string bundleName, IReadOnlyDictionary<string, string> strings,
        IReadOnlyDictionary<string, IReadOnlyList<string?>> variationStrings)
    {
        var size = strings.Values.Concat(variationStrings.Values.SelectMany(texts => texts).OfType<string>())
            .Sum(text => Encoding.UTF8.GetByteCount(text) + 1);
        var end = Grow(size);
        var bundle = Bundles[bundleName];

        foreach (var (key, text) in strings)
        {
            bundle.Strings[key].Value = end;
            end = Write(text, end);
        }
        foreach (var (key, texts) in variationStrings)
        {
            var entry = bundle.Strings[key];
            for (var i = 0; i < texts.Count; i++)
            {
                entry.Variations![i].StringValue = texts[i] is null ? entry.Value : end;
                if (texts[i] is { } text) end = Write(text, end);
            }
        }
    }

    /// <summary>Takes over the other package's strings; the other package is not to be used afterwards.</summary>
    public void Merge(LocPackage other)
    {
        if (stringData is null)
        {
            Bundles = other.Bundles;
            StringData = other.stringData;
            return;
        }

        var added = other.stringData ?? [];
        var shift = Grow(added.Length);
        added.CopyTo(stringData, shift);
        foreach (var (name, bundle) in other.Bundles)
        {
            foreach (var entry in bundle.Strings.Values) entry.Move(shift);
            if (Bundles.TryGetValue(name, out var existing)) existing.Add(bundle);
            else Bundles.Add(name, bundle);
        }
    }

    /// <summary>Makes room at the end of the buffer and returns where it begins.</summary>
    int Grow(int size)
    {
        var end = stringData?.Length ?? 0;
        Array.Resize(ref stringData, end + size);
        return end;
    }

    /// <summary>
    /// Writes a text with its zero byte, which the new room already holds, and returns the next free place.
    /// </summary>
    int Write(string text, int offset) => offset + Encoding.UTF8.GetBytes(text, stringData.AsSpan(offset)) + 1;
}

/// <summary>One table: strings by key.</summary>
public sealed class LocBundle
{
    public Dictionary<string, LocString> Strings { get; } = [];

    /// <summary>Notes for translators, known to authoring tools only.</summary>
    public Dictionary<string, LocTranslatorAttributes>? Comments { get; set; }

    internal void Add(LocBundle other)
    {
        foreach (var (key, entry) in other.Strings) Strings[key] = entry;
        if (other.Comments is not { Count: > 0 } notes) return;
        Comments ??= [];
        foreach (var (key, note) in notes) Comments[key] = note;
    }
}

public sealed class LocString
{
    /// <summary>Offset of the default text.</summary>
    public int Value { get; set; }

    public LocStringAttributes Attributes { get; set; }

    /// <summary>What the text requires of the value at each placeholder.</summary>
    public LocStringAttributes[]? ReplacementAttributes { get; set; }

    public LocVariationEntry[]? Variations { get; set; }

    /// <summary>Placeholder index by parameter name.</summary>
    public Dictionary<string, int>? NamedParameters { get; set; }

    internal void Move(int shift)
    {
        Value += shift;
        for (var i = 0; i < Variations?.Length; i++) Variations[i].StringValue += shift;
    }
}

/// <summary>A text to use instead of the default when the values at the placeholders have these attributes.</summary>
public struct LocVariationEntry
{
    public LocStringAttributes[]? Attributes;
    public int StringValue;
}

public sealed class LocTranslatorAttributes
{
    public string? Comments { get; set; }
    public string? MaxLen { get; set; }
    public bool DoNotTranslate { get; set; }
}

public record struct LocCaseReplacementEntry(LocStringAttributes Attributes, Case Case);
