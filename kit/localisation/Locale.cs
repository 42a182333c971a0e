/*
 * Builds a locale from a code such as en_US. The constructor derives the language from the code,
 * takes the plural, conjugation and substitution rules from static tables unless the caller passes
 * its own, and creates the matching .NET culture. The properties are set there and only read
 * afterwards. Equality and hash code rest on the culture alone, so rules passed by hand do not
 * tell two locales apart.
 */
using System.Globalization;

namespace Corvane.Localisation;

/// <summary>A locale code with its culture and the rules of its language.</summary>
public sealed class Locale : IEquatable<Locale>
{
    /// <summary>
    /// Keyed by two-letter language; a language without an entry gets the English plural rules, so
    /// Pluralizer is never left to a null lookup.
    /// </summary>
    static readonly Dictionary<string, Pluralizer> standardPluralizers = new()
    {
        ["ar"] = Pluralizers.Ar, ["fr"] = Pluralizers.Fr, ["pl"] = Pluralizers.Pl, ["ru"] = Pluralizers.Ru,
    };

    static readonly Dictionary<string, Conjugator> standardConjugators = new()
    {
        ["de"] = Conjugators.De, ["es"] = Conjugators.Es, ["fr"] = Conjugators.Fr, ["it"] = Conjugators.It,
        ["pt"] = Conjugators.Pt,
    };

    /// <summary>
    /// A language without an entry leaves Substituter null, as a missing conjugator does, so
    /// callers have to allow for both.
    /// </summary>
    static readonly Dictionary<string, Substituter> standardSubstituters = new()
    {
        ["da"] = Substituters.Da, ["de"] = Substituters.De, ["en"] = Substituters.En, ["fr"] = Substituters.Fr,
        ["nb"] = Substituters.No, ["nl"] = Substituters.Nl, ["no"] = Substituters.No, ["sv"] = Substituters.Sv,
    };

    public string Code { get; }
    public CultureInfo Culture { get; }
    public Pluralizer Pluralizer { get; }
    public Conjugator? Conjugator { get; }
    public Substituter? Substituter { get; }

    /// <summary>The first two letters of the code, in lower case.</summary>
    internal string Language { get; }

    public string Name => Culture.NativeName;
    public bool IsRtl => Language is "ar" or "he";

    public Locale(string code, Pluralizer? pluralizer = null, Conjugator? conjugator = null,
        Substituter? substituter = null)
    {
        Code = code;
        // The slice throws for a code of fewer than two characters. Lower case is needed because
        // the rule tables compare keys by exact case.
        Language = code[..2].ToLowerInvariant();
        Pluralizer = pluralizer ?? standardPluralizers.GetValueOrDefault(Language, Pluralizers.En);
        Conjugator = conjugator ?? standardConjugators.GetValueOrDefault(Language);
        Substituter = substituter ?? standardSubstituters.GetValueOrDefault(Language);

        var name = code.Replace('_', '-');
        // The constructor gives a culture of its own that can be written to, which UseThaiNames
        // needs; a read-only culture would throw on assignment. The name takes hyphens, so en_US
        // becomes en-US.
        Culture = new CultureInfo(name);
        if (name.Equals("th-TH", StringComparison.OrdinalIgnoreCase)) UseThaiNames(Culture.DateTimeFormat);
    }

    static void UseThaiNames(DateTimeFormatInfo format)
    {
        // Day arrays hold seven names and start with Sunday, as DateTimeFormatInfo expects.
        format.AbbreviatedDayNames = ["อา.", "จ.", "อ.", "พ.", "พฤ.", "ศ.", "ส."];
        format.ShortestDayNames = ["อา", "จ", "อ", "พ", "พฤ", "ศ", "ส"];
        format.DayNames = ["อาทิตย์", "จันทร์", "อังคาร", "พุธ", "พฤหัสบดี", "ศุกร์", "เสาร์"];
        // Month arrays need thirteen entries, the last one empty for a calendar of twelve months.
        // The genitive names are set too because .NET uses them when a pattern has a day number
        // beside the month.
        format.AbbreviatedMonthNames = format.AbbreviatedMonthGenitiveNames =
            ["ม.ค.", "ก.พ.", "มี.ค.", "เม.ย.", "พ.ค.", "มิ.ย.", "ก.ค.", "ส.ค.", "ก.ย.", "ต.ค.", "พ.ย.", "ธ.ค.", ""];
        format.MonthNames = format.MonthGenitiveNames =
        [
            "มกราคม", "กุมภาพันธ์", "มีนาคม", "เมษายน", "พฤษภาคม", "มิถุนายน",
            "กรกฎาคม", "สิงหาคม", "กันยายน", "ตุลาคม", "พฤศจิกายน", "ธันวาคม", "",
        ];
    }

    public bool Equals(Locale? other) =>
        ReferenceEquals(this, other) || (other is not null && Culture.Equals(other.Culture));
    public override bool Equals(object? obj) => Equals(obj as Locale);
    public override int GetHashCode() => Culture.GetHashCode();
    public override string ToString() => Code;
}
