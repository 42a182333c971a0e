namespace Pictaro.Backend.Services;

/// <summary>Letters that nobody can tell apart, and those that nobody sees.</summary>
static class LookAlikes
{
    const string Others = "авеіјкмнорсѕтухԁһӏαβεικμνορτυχı";
    const string Latin = "abeijkmhopcstyxdhlabeikmvoptuxi";

    /// <summary>
    /// What Unicode calls "default ignorable", beside the format characters, and the Braille sign without a dot.
    /// </summary>
    static readonly (int First, int Last)[] ignorable =
    [
        (0x034F, 0x034F), (0x115F, 0x1160), (0x17B4, 0x17B5), (0x180B, 0x180F), (0x2065, 0x2065), (0x2800, 0x2800),
        (0x3164, 0x3164), (0xFE00, 0xFE0F), (0xFFA0, 0xFFA0), (0xFFF0, 0xFFF8), (0xE0000, 0xE0FFF),
    ];

    /// <summary>
    /// The text in small Latin letters wherever it looks like them, without blanks and whatever else leaves no mark.
    /// Two names that are the same by this are the same to everybody who reads them.
    /// </summary>
    public static string Fold(string text)
    {
        var folded = new StringBuilder(text.Length);
        foreach (var rune in text.EnumerateRunes())
            if (!IsUnseen(rune))
                folded.Append(Plain(rune));
        return folded.ToString();
    }

    /// <summary>Also wide, bold and circled ones are letters like any other.</summary>
    public static string Plain(Rune rune)
    {
        // What is no character can't be normalised: that would throw, also at the names of a whole data file.
        if (rune.IsAscii || Rune.GetUnicodeCategory(rune) == UnicodeCategory.OtherNotAssigned)
            return Rune.ToLowerInvariant(rune).ToString();
        var letters = rune.ToString().Normalize(NormalizationForm.FormKC).ToLowerInvariant();
        return string.Concat(letters.Select(letter => Others.IndexOf(letter) is >= 0 and var at ? Latin[at] : letter));
    }

    static bool IsUnseen(Rune rune) =>
        Rune.IsWhiteSpace(rune) || Rune.GetUnicodeCategory(rune) is UnicodeCategory.Format or UnicodeCategory.Control
            || ignorable.Any(range => range.First <= rune.Value && rune.Value <= range.Last);
}
