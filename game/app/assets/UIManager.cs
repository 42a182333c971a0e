namespace Pictaro.App;

/// <summary>Finds the pictures that data names.</summary>
public sealed class UIManager
{
    public const string DefaultPicture = "default_pic";

    /// <summary>Pictures that rewards and products call by another name than their file has.</summary>
    static readonly Dictionary<string, string> files = new()
    {
        ["ArtbookICon"] = "tab-art-book",
        ["QUEST_icon_2_200px"] = "token-quest",
        ["VQM_logo"] = "badge-solo",
        ["credit_coin"] = "token-credit",
        ["Bomb"] = "bomb",
        ["bomb_bag"] = "bombs",
        ["ColorPack_Icon"] = "tool-colour",
        ["SoloStars"] = "star",
        ["XPstar"] = "star",
    };

    public UIManager()
    {
        if (Assets.Sprite("avatar-someone") is { } someone) CreateMappingOfSprites([(DefaultPicture, someone)]);
        // In the next frame: the loading screen needs its own pictures first.
        Engine.Post(Assets.ReadSpritesAhead);
    }

    public static UIManager Instance => Game.Get<UIManager>();

    /// <summary>Nothing for an empty name; a name without a picture is logged.</summary>
    public Sprite? GetSprite(string? name)
    {
        if (string.IsNullOrEmpty(name)) return null;
        var sprite = Assets.Sprite(FileOf(name));
        if (sprite == null) Log<UIManager>.Error("UIManager::GetSprite sprite not found {0}", name);
        return sprite;
    }

    /// <summary>Each takes the place of an earlier one of its name.</summary>
    public void CreateMappingOfSprites(IEnumerable<(string Name, Sprite Sprite)> sprites)
    {
        foreach (var (name, sprite) in sprites) Assets.AddSprite(FileOf(name), sprite);
    }

    /// <summary>For players without a picture of their own.</summary>
    public void SetDefaultProfilePic(CvImage? image)
    {
        if (image != null) image.Sprite = GetSprite(DefaultPicture);
    }

    static string FileOf(string name)
    {
        const string ofCategory = "_icon";
        if (files.TryGetValue(name, out var file)) return file;
        return name.EndsWith(ofCategory, StringComparison.Ordinal) ? "category-" + name[..^ofCategory.Length] : name;
    }
}
