namespace Vaelo;

/// <summary>Pictures that a text can show by their names, besides those of the content.</summary>
public class SpriteSheet
{
    /// <summary>Where the sprite tags of all texts look first.</summary>
    public static SpriteSheet? Primary { get; set; }

    public Dictionary<string, Sprite> Sprites { get; } = [];

    /// <summary>Searched in their order for what this sheet does not have.</summary>
    public List<SpriteSheet> Fallbacks { get; } = [];

    public Sprite? Find(string name) =>
        Fallbacks.Prepend(this).Select(sheet => sheet.Sprites.GetValueOrDefault(name)).OfType<Sprite>()
            .FirstOrDefault();

    internal static Sprite? Resolve(string name) => Primary?.Find(name) ?? Assets.Sprite(name);
}
