using System.Globalization;

namespace Corvane.Ui;

/// <summary>The rendered code names the sprite; the surrogate codes are the code points after the first.</summary>
public sealed record Emoji(
    string UnicodeHexCode, string RenderedUnicodeHexCode, int UTF32CharacterCode, int[] SurrogateCodes, int AtlasIndex);

/// <summary>All emojis that can be shown. Of two that match equally well, the earlier one is taken.</summary>
public sealed record CvEmojiAsset(Emoji[] Emojis)
{
    /// <summary>
    /// A line for each emoji: its code points such as "1f3f3-200d-1f308", and the number of its sheet.
    /// </summary>
    public static CvEmojiAsset Parse(string text) => new([.. CvSpriteAsset.Rows(text).Select(row =>
    {
        int[] codes = [.. row[0].Split('-').Select(hex => Convert.ToInt32(hex, 16))];
        return new Emoji(row[0], row[0], codes[0], codes[1..], int.Parse(row[1], CultureInfo.InvariantCulture));
    })]);
}

/// <summary>One sheet of emojis.</summary>
public sealed class CvSpriteAsset : SpriteSheet
{
    const int Side = 126;

    public Texture? AlphaTexture { get; set; }
    public int EmojiAtlasIndex { get; set; }

    /// <summary>Packs the sheet that a file of the content lists: on each line a name in texts, and a sprite.</summary>
    public static CvSpriteAsset? Load(string path, int index)
    {
        if (!Assets.Has(path) || Assets.Text(path) is not { } text) return null;
        var rows = Rows(text).ToList();
        var images =
            rows.ConvertAll(row => Assets.Sprite(row[1]) is { } sprite ? Texture.FromSprite(sprite, Side, Side) : null);
        var texture = new Texture(0, 0);
        if (CvSpritePacker.PackTextures(texture, images, padding: 2, maxSize: 4096) is not { } places) return null;
        var sheet = new CvSpriteAsset { EmojiAtlasIndex = index };
        foreach (var (row, place) in rows.Zip(places))
            if (texture.Cut(place) is { } cut)
                sheet.Sprites[row[0]] = cut;
        return sheet;
    }

    internal static IEnumerable<string[]> Rows(string text) =>
        text.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries)
            .Select(line => line.Split(' '));
}
