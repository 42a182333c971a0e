namespace Pictaro.Backend.Services;

/// <summary>Letters that nobody can tell apart, and those that nobody sees.</summary>
static class LookAlikes
{
    const string Others = "авеіјкмнорсѕтухԁһӏαβεικμνορτυχı";
    const string Latin = "abeijkmhopcstyxdhlabeikmvoptuxi";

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
        if (rune.IsAscii)
            return Rune.ToLowerInvariant(rune).ToString();
        var letters = rune.ToString().Normalize(NormalizationForm.FormKC).ToLowerInvariant();
        return string.Concat(letters.Select(letter => Others.IndexOf(letter) is >= 0 and var at ? Latin[at] : letter));
    }

    static bool IsUnseen(Rune rune) =>
        Rune.IsWhiteSpace(rune) || Rune.GetUnicodeCategory(rune) is UnicodeCategory.Format or UnicodeCategory.Control;
}
