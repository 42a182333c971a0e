namespace Pictaro.App;

/// <summary>Finds the pictures that data names.</summary>
public sealed class UIManager
{
    const string DefaultPicture = "default_pic";

    public UIManager()
    {
        if (Assets.Sprite("avatar-someone") is { } someone) Assets.AddSprite(DefaultPicture, someone);
        // In the next frame: the loading screen needs its own pictures first.
        Engine.Post(Assets.ReadSpritesAhead);
    }

    public static UIManager? Instance => Game.Get<UIManager>();

    /// <summary>Nothing for an empty name; a name without a picture is logged.</summary>
    public Sprite? GetSprite(string? name) => string.IsNullOrEmpty(name) ? null : Assets.Sprite(name);

    /// <summary>For players without a picture of their own.</summary>
    public void SetDefaultProfilePic(CvImage? image)
    {
        if (image != null) image.Sprite = GetSprite(DefaultPicture);
    }
}
