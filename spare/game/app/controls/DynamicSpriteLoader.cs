namespace Pictaro.App;

/// <summary>Fills the image of its object with a picture that is known by its name only.</summary>
public sealed class DynamicSpriteLoader : Component
{
    public string spriteName { get; set; } = "";

    public void SetSprite() =>
        (Object.Get<CvImage>() ?? Object.Add<CvImage>()).Sprite = UIManager.Instance.GetSprite(spriteName);

    protected override void Started() => SetSprite();
}
