namespace Pictaro.App;

public sealed partial class VFXManager
{
    public const int MostFlyers = 30;
    public const float LongestFlight = 1.4f;

    const float FlyerSize = 64;

    /// <summary>
    /// Lets copies of a picture fly from one place of the canvas to another, and calls back as each arrives. They are
    /// made from a template if one is named, and lie over everything unless a screen is given.
    /// </summary>
    /// <param name="number">
    /// Stands beside the source, and can be read all the while. What opens over its popup covers them all.
    /// </param>
    public void FlyerSprite(string name, int amount, Vector2 source, Vector2 target, float duration,
        Action? callback = null, SceneObject? screen = null, string? templateToSpawn = null,
        TextGraphic? number = null)
    {
        var popup = number?.Object.GetAbove<Popup>();
        if (number != null) KeepAbove(number, popup);
        var parent = screen ?? popup?.Object ?? UICanvasRoot.Instance.PopupContainer;
        for (var i = 0; i < Math.Min(MostFlyers, amount); i++)
        {
            var flyer = (templateToSpawn == null ? null : Templates.Create(templateToSpawn, parent))
                ?? Picture(parent, name);
            var offset = amount < 2
                ? default
                : new Vector2(Random.Shared.Next(-100, 100), Random.Shared.Next(-100, 100));
            flyer.Box.Scale = new(2);
            flyer.Box.WorldPosition = source + offset;
            // On a curve, so that they do not cross what stands between.
            var seconds = Random.Shared.Next(5, 15) * 0.1f;
            Tween.MoveAlong(flyer, seconds, target * new Vector2(0.9f, 0.5f), target).With(Ease.InOut).Then(() =>
            {
                OnFlyerComplete(flyer);
                callback?.Invoke();
            });
            Tween.Scale(flyer, Vector2.One, duration);
        }
    }

    /// <summary>The same for each of these rewards. Only the last one calls back.</summary>
    public void FlyerRewards(IReadOnlyDictionary<string, int>? rewards, Vector2 source, Vector2 target, float duration,
        Action? callback = null, SceneObject? screen = null)
    {
        if (rewards == null) return;
        foreach (var (place, (key, amount)) in rewards.Index())
        {
            var arrived = place == rewards.Count - 1 ? callback : null;
            FlyerSprite(RewardManager.GetValidSpriteKey(key), amount, source, target, duration, arrived, screen);
        }
    }

    /// <summary>What has flown there is seen and heard to arrive.</summary>
    public void Land(INode place)
    {
        place.Swell();
        PlaySound("earn", volume: 0.5f);
    }

    static void KeepAbove(TextGraphic number, Popup? popup)
    {
        var above = number.Object.Add<DrawOrder>();
        Tween.Float(0, 1, LongestFlight, _ => above.Order = PopupManager.Instance.Top == popup ? 1 : 0, number.Object)
            .Then(above.Destroy);
    }

    static SceneObject Picture(SceneObject parent, string name)
    {
        var image = parent.Image(name, null, FlyerSize, FlyerSize);
        image.Sprite = UIManager.Instance.GetSprite(name);
        return image.Object;
    }

    static void OnFlyerComplete(SceneObject flyerItem) => flyerItem.Destroy();
}
