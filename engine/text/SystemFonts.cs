namespace Vaelo;

/// <summary>
/// The fonts of this computer, for letters that the game brings none for: a friend's name may be in any script.
/// </summary>
static class SystemFonts
{
    /// <summary>Where the signs begin that people know as coloured pictures.</summary>
    const int FirstPicture = 0x1F000;

    static readonly Dictionary<int, FontFace?> known = [];
    static readonly Dictionary<string, FontFace> faces = [];

    public static FontFace? For(int character)
    {
        if (known.TryGetValue(character, out var face)) return face;
        try
        {
            if (Find(character) is { } typeface && !faces.TryGetValue(typeface.FamilyName, out face))
                faces[typeface.FamilyName] = face = new(typeface, 1);
        }
        catch (Exception e)
        {
            Engine.LogException(e, $"Font for U+{character:X4}");
        }
        return known[character] = face;
    }

    static SKTypeface? Find(int character)
    {
        var fonts = SKFontManager.Default;
        if (fonts.MatchCharacter(null, SKFontStyle.Bold, null, character) is { } match) return match;
        // On Linux nobody answers that question.
        return fonts.FontFamilies
            .OrderByDescending(family => family.Contains(character >= FirstPicture ? "Emoji" : "Sans"))
            .Select(family => fonts.MatchFamily(family, SKFontStyle.Bold))
            .FirstOrDefault(typeface => Has(typeface, character));
    }

    static bool Has(SKTypeface? typeface, int character)
    {
        using var font = typeface?.ToFont();
        return font?.ContainsGlyph(character) == true;
    }
}
