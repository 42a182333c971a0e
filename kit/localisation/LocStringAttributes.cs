using System.Text;

namespace Corvane.Localisation;

/// <summary>The grammar of a text or of a value put into one, packed into one 32-bit word.</summary>
public struct LocStringAttributes : IEquatable<LocStringAttributes>
{
    const int genderShift = 0, genderMask = 7;
    const int articleShift = 3, articleMask = 24;
    const int caseShift = 5, caseMask = 480;
    const int pluralShift = 9, pluralMask = 3584;
    const int nameMask = 4096;
    const int possessiveMask = 8192;
    const int indexMask = 4177920;
    const int objectMask = 4194304;
    const int silentMask = 8388608;

    /// <summary>What every tolerated difference costs in a comparison.</summary>
    const int differenceCost = 32;

    public int Value { get; private set; }

    public LocStringAttributes(int value) => Value = value;

    /// <summary>
    /// Reads the short form that <see cref="ToString"/> writes: gender with article, case, a character that is skipped,
    /// plural form.
    /// </summary>
    public LocStringAttributes(string? encodedValue, int start)
    {
        if (encodedValue is null || encodedValue.Length < start + 4) return;
        var first = encodedValue[start] - '0';
        Value = ((first >> 4) & 15)
            | ((first & 15) << articleShift)
            | ((encodedValue[start + 1] - '0') << caseShift)
            | ((encodedValue[start + 3] - '0') << pluralShift);
    }

    public Gender? Gender
    {
        readonly get => (Gender?)Field(genderMask, genderShift);
        set => SetField(genderMask, genderShift, (int?)value);
    }

    public Article? Article
    {
        readonly get => (Article?)Field(articleMask, articleShift);
        set => SetField(articleMask, articleShift, (int?)value);
    }

    public Case? Case
    {
        readonly get => (Case?)Field(caseMask, caseShift);
        set => SetField(caseMask, caseShift, (int?)value);
    }

    public Plural? Plural
    {
        readonly get => (Plural?)Field(pluralMask, pluralShift);
        set => SetField(pluralMask, pluralShift, (int?)value);
    }

    public bool IsName { readonly get => HasFlag(nameMask); set => SetFlag(nameMask, value); }
    public bool IsPossessive { readonly get => HasFlag(possessiveMask); set => SetFlag(possessiveMask, value); }

    /// <summary>The default text counts as the indefinite singular form.</summary>
    public bool IsObject { readonly get => HasFlag(objectMask); set => SetFlag(objectMask, value); }

    /// <summary>The value only selects a variation and is not printed.</summary>
    public bool IsSilent { readonly get => HasFlag(silentMask); set => SetFlag(silentMask, value); }

    /// <summary>Takes over what the other word has set; nothing is cleared.</summary>
    public void Merge(LocStringAttributes? other)
    {
        if (other is not { } added) return;
        Gender = added.Gender ?? Gender;
        Article = added.Article ?? Article;
        Case = added.Case ?? Case;
        Plural = added.Plural ?? Plural;
        Value |= added.Value & (possessiveMask | nameMask | objectMask | silentMask);
    }

    /// <summary>
    /// Tells whether a text that requires <paramref name="other"/> suits a value with these attributes,
    /// and adds to the distance for everything that the text leaves open.
    /// </summary>
    public readonly bool Matches(LocStringAttributes other, bool ignoreCase, ref int distance) =>
        CheckDistance(other, articleMask, 1, ref distance)
        && (ignoreCase || CheckDistanceCase(other, caseMask, 2, ref distance))
        && CheckDistancePlurality(other, pluralMask, 4, ref distance)
        && CheckDistance(other, genderMask, 8, ref distance)
        && CheckDistance(other, indexMask, 16, ref distance);

    public readonly bool CheckDistance(LocStringAttributes other, int mask, int attributeMask, ref int distance) =>
        Compare(other, mask, attributeMask, tolerated: false, ref distance);

    /// <summary>A value without a case may stand where the nominative is required.</summary>
    public readonly bool CheckDistanceCase(LocStringAttributes other, int mask, int attributeMask, ref int distance) =>
        Compare(other, mask, attributeMask, Case is null && other.Case == Localisation.Case.Nominative, ref distance);

    /// <summary>A language's finer plural forms may use a text for the general plural.</summary>
    public readonly bool CheckDistancePlurality(LocStringAttributes other, int mask, int attributeMask,
        ref int distance) =>
        Compare(other, mask, attributeMask,
            Plural is Localisation.Plural.Few or Localisation.Plural.Two && other.Plural == Localisation.Plural.Plural,
            ref distance);

    readonly bool Compare(LocStringAttributes other, int mask, int attributeMask, bool tolerated, ref int distance)
    {
        if ((Value & mask) == (other.Value & mask)) return true;
        if ((other.Value & mask) != 0 && !tolerated) return false;
        distance = (distance + differenceCost) | attributeMask;
        return true;
    }

    readonly int? Field(int mask, int shift) => (Value & mask) is not 0 and var bits ? bits >> shift : null;

    void SetField(int mask, int shift, int? value) => Value = (Value & ~mask) | (((value ?? 0) << shift) & mask);

    readonly bool HasFlag(int mask) => (Value & mask) != 0;

    void SetFlag(int mask, bool on) => Value = on ? Value | mask : Value & ~mask;

    public readonly bool Equals(LocStringAttributes other) => Value == other.Value;
    public override readonly bool Equals(object? obj) => obj is LocStringAttributes other && Equals(other);
    public override readonly int GetHashCode() => Value;
    public static bool operator ==(LocStringAttributes a, LocStringAttributes b) => a.Value == b.Value;
    public static bool operator !=(LocStringAttributes a, LocStringAttributes b) => a.Value != b.Value;

    public override readonly string ToString() => string.Create(3, this, static (text, word) =>
    {
        text[0] = (char)((int)(word.Gender ?? 0) * 16 + (int)(word.Article ?? 0) + '0');
        text[1] = (char)((int)(word.Case ?? 0) + '0');
        text[2] = (char)((int)(word.Plural ?? 0) + '0');
    });

    public readonly string ToStringVerbose()
    {
        var text = new StringBuilder();
        foreach (var name in new[] { Article?.ToString(), Case?.ToString(), Plural?.ToString(), Gender?.ToString() })
            if (name is not null)
                text.Append(name).Append(' ');
        return text.ToString();
    }
}
