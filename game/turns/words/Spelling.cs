using System.Text;

namespace Pictaro.Turns;

/// <summary>How a word is written whose tiles lack its accents, spaces or hyphens: "Löwe" for LOEWE.</summary>
public static class Spelling
{
    /// <summary>By the language and the tiles. A line of the file names a language and some of its words.</summary>
    public static IReadOnlyDictionary<(string Language, string Tiles), string> All { get; } =
        AssetManifest.spellingsFile!.Split('\n', StringSplitOptions.RemoveEmptyEntries)
            .Select(line => line.Split(':', StringSplitOptions.TrimEntries))
            .SelectMany(line => line[1].Split(", "), (line, word) => (Language: line[0], Word: word))
            .ToDictionary(entry => (entry.Language, TilesOf(entry.Word, entry.Language)), entry => entry.Word);

    /// <summary>In the player's language, or in English where that has no words of its own.</summary>
    public static string Of(string word) =>
        All.GetValueOrDefault((LocalizationManager.Instance.GetCurrentLocaleParent(), word))
            ?? All.GetValueOrDefault(("en", word)) ?? Utils.FirstCharToUpper(word);

    /// <summary>The letters from A to Z that stand for it.</summary>
    static string TilesOf(string word, string language)
    {
        word = word.ToUpperInvariant().Replace("ß", "SS").Replace("Œ", "OE");
        if (language == "de") word = word.Replace("Ä", "AE").Replace("Ö", "OE").Replace("Ü", "UE");
        return string.Concat(word.Normalize(NormalizationForm.FormD).Where(char.IsAsciiLetterUpper));
    }
}
