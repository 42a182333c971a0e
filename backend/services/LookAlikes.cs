namespace Pictaro.Backend.Services;

/// <summary>Letters that nobody can tell apart, and those that nobody sees.</summary>
static class LookAlikes
{
    const string Others = "авеіјкмнорсѕтухԁһӏαβεικμνορτυχıİ";
    const string Latin = "abeijkmhopcstyxdhlabeikmvoptuxii";

    /// <summary>Those whose small letters look like others, or like none.</summary>
    const string OtherCapitals = "ΖΗΝΥ", LatinCapitals = "ZHNY";

    const string Strokes = "lI|ΙІӀӏǀ∣";

    /// <summary>
    /// Greek has no accents in capitals, and another "s" at the end of a word. Russian and Arabic leave some out, and
    /// Arabic and Persian keyboards have different letters for the same.
    /// </summary>
    const string Careful = "άέήίόύώϊϋΐΰςё\u0622\u0623\u0625\u0649\u064A\u0643";
    const string Hasty = "aeηiouωiuiuσe\u0627\u0627\u0627\u06CC\u06CC\u06A9";

    /// <summary>
    /// What Unicode calls "default ignorable", beside the format characters, the Braille sign without a dot, and the one
    /// that stands for a picture.
    /// </summary>
    static readonly (int First, int Last)[] ignorable =
    [
        (0x034F, 0x034F), (0x115F, 0x1160), (0x17B4, 0x17B5), (0x180B, 0x180F), (0x2065, 0x2065), (0x2800, 0x2800),
        (0x3164, 0x3164), (0xFE00, 0xFE0F), (0xFFA0, 0xFFA0), (0xFFF0, 0xFFF8), (0xFFFC, 0xFFFC),
        (0xE0000, 0xE0FFF),
    ];

    /// <summary>
    /// By this a name is found: in small Latin letters wherever those look like them, without blanks and whatever else
    /// leaves no mark.
    /// </summary>
    public static string Fold(string text) =>
        string.Concat(WhatIsSeen(text).ToLowerInvariant().Select(letter => Alike(letter, Others, Latin)));

    /// <summary>
    /// By this a name is taken: two that are the same are so to everybody who reads them. A stroke may be a small L or
    /// a capital I: it is read as the one among small letters, as the other at the beginning of a word.
    /// </summary>
    public static string Look(string text) => string.Concat(text.Split(' ').Select(LookOfWord));

    static string LookOfWord(string word)
    {
        var seen = WhatIsSeen(word);
        var isSmall = seen.Any(letter => char.IsLower(letter) && !Strokes.Contains(letter));
        return Fold(string.Concat(seen.Select((letter, at) =>
            Strokes.Contains(letter) ? isSmall && at > 0 ? 'l' : 'i' : Alike(letter, OtherCapitals, LatinCapitals))));
    }

    /// <summary>Also wide, bold and circled ones are letters like any other.</summary>
    public static string Plain(Rune rune) =>
        rune.IsAscii ? Rune.ToLowerInvariant(rune).ToString() : Fold(rune.ToString());

    /// <summary>
    /// As somebody writes a folded name who has heard it, or whose keyboard has no accents, and no hearts or footballs
    /// either. "Jörg" becomes "jorg" or "joerg". Signs count only in a name that has nothing else.
    /// </summary>
    public static string[] AsTyped(string text)
    {
        var letters = string.Concat(
            text.EnumerateRunes().Where(rune => !Rune.IsPunctuation(rune) && !Rune.IsSymbol(rune)));
        if (letters == "")
            letters = text;
        if (Ascii.IsValid(letters))
            return [letters];
        letters = string.Concat(letters.Select(AsHeard));
        var written = letters.Replace("ä", "ae").Replace("ö", "oe").Replace("ø", "oe").Replace("ü", "ue");
        return [.. new[] { WithoutAccents(letters), WithoutAccents(written) }.Distinct()];
    }

    /// <summary>Each sound of Japanese has two signs, and nobody hears which of them a name has.</summary>
    static char AsHeard(char letter) => letter is >= 'ァ' and <= 'ヶ' ? (char)(letter - 'ァ' + 'ぁ') : letter;

    /// <summary>Of what was folded.</summary>
    public static string WithoutAccents(string text) =>
        Ascii.IsValid(text) ? text : string.Concat(text.Select(WithoutAccent));

    /// <summary>
    /// Some letters are written as others where the keyboard lacks them, though they have no accent to leave out.
    /// Outside of Latin, whose last accents are those of Vietnamese, most make another letter.
    /// </summary>
    static string WithoutAccent(char letter) => letter switch
    {
        'ß' => "ss",
        'æ' => "ae",
        'œ' => "oe",
        'ø' => "o",
        'ł' => "l",
        'đ' or 'ð' => "d",
        'ə' => "e",
        'þ' => "th",
        > '\u007f' and < '\u0250' or >= '\u1E00' and < '\u1F00' =>
            letter.ToString().Normalize(NormalizationForm.FormD)[..1],
        _ => Alike(letter, Careful, Hasty).ToString(),
    };

    static char Alike(char letter, string others, string latin) =>
        others.IndexOf(letter) is >= 0 and var at ? latin[at] : letter;

    /// <summary>
    /// A letter and its accent are one, however they are written. An accent that belongs to none can lie on what is
    /// there already, as a dot on that of an "i".
    /// </summary>
    static string WhatIsSeen(string text)
    {
        var seen = new StringBuilder(text.Length);
        foreach (var rune in text.EnumerateRunes())
            if (!IsUnseen(rune))
                seen.Append(IsCharacter(rune) ? rune : Rune.ReplacementChar);
        return string.Concat(seen.ToString().Normalize(NormalizationForm.FormKC)
            .Where(letter => letter is not (>= '\u0300' and <= '\u036F')));
    }

    /// <summary>What is none can't be normalised: that would throw, also at the names of a whole data file.</summary>
    static bool IsCharacter(Rune rune) => Rune.GetUnicodeCategory(rune) != UnicodeCategory.OtherNotAssigned;

    static bool IsUnseen(Rune rune) =>
        Rune.IsWhiteSpace(rune) || Rune.GetUnicodeCategory(rune) is UnicodeCategory.Format or UnicodeCategory.Control
            || ignorable.Any(range => range.First <= rune.Value && rune.Value <= range.Last);
}
