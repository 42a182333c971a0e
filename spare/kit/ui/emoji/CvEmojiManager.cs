using System.Diagnostics.CodeAnalysis;
using System.Text;

namespace Corvane.Ui;

/// <summary>Turns the emojis of a text into sprite tags, so that they look the same on every machine.</summary>
public sealed class CvEmojiManager
{
    public const string OpenTag = "<voffset=-0.2em><size=125%>";
    public const string CloseTag = "</size></voffset>";

    static readonly int tagsPerEmoji = 1 + (OpenTag + CloseTag).Count(c => c == '<');

    /// <summary>By their first code point.</summary>
    static ILookup<int, Emoji>? emojiMap;
    static Func<string, CvSpriteAsset?>? archive;
    static string? resourcePath;

    CvEmojiManager() { }

    /// <summary>The sheet that was needed first; all others are its fallbacks.</summary>
    public static CvSpriteAsset? EmojiAtlas => SpriteSheet.Primary as CvSpriteAsset;

    /// <summary>The archive gives sheets by their names.</summary>
    public static void Init(CvEmojiAsset catalogue, Func<string, CvSpriteAsset?>? assetArchive)
    {
        archive = assetArchive;
        BuildEmojiMap(catalogue);
    }

    /// <summary>The sheets lie in the content, at paths that begin like this.</summary>
    public static void Init(CvEmojiAsset catalogue, string? resourcePathPrefix)
    {
        resourcePath = resourcePathPrefix;
        BuildEmojiMap(catalogue);
    }

    public static string ApplyEmojis(string text) => Replace(text, emoji =>
    {
        LoadEmojiAtlasIfNeeded(emoji.AtlasIndex);
        return EmojiToInlineSpriteTag(emoji.RenderedUnicodeHexCode);
    });

    public static string RemoveEmojis(string text) => Replace(text, _ => "");

    public static bool IsCharacterAnEmoji(int codePoint) => IsInitialized() && emojiMap.Contains(codePoint);

    public static string EmojiToInlineSpriteTag(string hexCode) => $"{OpenTag}<sprite name=\"{hexCode}\">{CloseTag}";

    /// <summary>For texts whose emojis have been applied. A number of 0 allows any.</summary>
    public static bool IsStringOnlyEmojis(string text, int maxNumberOfEmojis = 0)
    {
        var tags = 0;
        var isInTag = false;
        foreach (var c in text)
        {
            if (maxNumberOfEmojis > 0 && tags / tagsPerEmoji > maxNumberOfEmojis) return false;
            if (!isInTag && c != '<') return false;
            if (!isInTag) tags++;
            isInTag = c != '>';
        }
        return true;
    }

    /// <summary>The sheets are loaded again when they are needed.</summary>
    public static void ClearAtlasData()
    {
        if (EmojiAtlas is not { } primary) return;
        primary.Fallbacks.Clear();
        SpriteSheet.Primary = null;
    }

    static void BuildEmojiMap(CvEmojiAsset catalogue) =>
        emojiMap = catalogue.Emojis.ToLookup(emoji => emoji.UTF32CharacterCode);

    [MemberNotNullWhen(true, nameof(emojiMap))]
    static bool IsInitialized()
    {
        if (emojiMap != null) return true;
        Log<CvEmojiManager>.Error("No emoji data loaded. Did you forget to initialize CvEmojiManager?");
        return false;
    }

    static string Replace(string text, Func<Emoji, string> by)
    {
        if (!IsInitialized()) return text;
        var codes = text.ToUnicodeCharacterCodes();
        var result = new StringBuilder();
        for (var at = 0; at < codes.Count; at++)
        {
            var emoji = FindValidEmoji(codes, at, [.. emojiMap[codes[at]]]);
            result.Append(emoji == null ? UnicodeExtensions.ConvertUTF32IntToString(codes[at]) : by(emoji));
            at += emoji?.SurrogateCodes.Length ?? 0;
        }
        return result.ToString();
    }

    /// <summary>
    /// The first that is left alone by the code points that follow; otherwise the one of a single code point.
    /// </summary>
    static Emoji? FindValidEmoji(List<int> codes, int at, List<Emoji> candidates)
    {
        var fallback = candidates.Find(emoji => emoji.SurrogateCodes.Length == 0);
        for (var i = 0; at + i + 1 < codes.Count && candidates.Count > 0; i++)
        {
            candidates.RemoveAll(emoji => i >= emoji.SurrogateCodes.Length
                || emoji.SurrogateCodes[i] != codes[at + i + 1]);
            if (candidates is [var match]) return match;
        }
        return fallback;
    }

    static void LoadEmojiAtlasIfNeeded(int index)
    {
        var primary = EmojiAtlas;
        var loaded = primary?.Fallbacks.OfType<CvSpriteAsset>().Prepend(primary) ?? [];
        if (loaded.Any(known => known.EmojiAtlasIndex == index) || LoadEmojiSpriteAsset(index) is not { } sheet) return;
        if (primary == null) SpriteSheet.Primary = sheet;
        else primary.Fallbacks.Add(sheet);
    }

    static CvSpriteAsset? LoadEmojiSpriteAsset(int index)
    {
        var name = $"EmojiAtlas{index}";
        var sheet =
            archive?.Invoke(name) ?? (resourcePath == null ? null : CvSpriteAsset.Load(resourcePath + name, index));
        if (sheet == null)
            Log<CvEmojiManager>.Error($"{name} could be loaded from neither the asset archive nor the resources. "
                + "Was CvEmojiManager initialized?");
        return sheet;
    }
}
