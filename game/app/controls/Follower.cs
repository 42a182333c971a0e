namespace Pictaro.App;

/// <summary>Shows a value whenever it has become another one, so that nobody has to tell of the change.</summary>
public sealed class Follower : Component
{
    Func<long>? value;
    Action<long>? show;
    long shown;

    /// <param name="value">Read in each frame in which the object is shown, so it has to be at hand.</param>
    public void Init(Func<long> value, Action<long> show)
    {
        this.value = value;
        this.show = show;
        Refresh();
    }

    protected override void OnEnabled() => Refresh();

    protected override void Update()
    {
        if (value?.Invoke() != shown) Refresh();
    }

    void Refresh()
    {
        if (value == null) return;
        shown = value();
        show!(shown);
    }
}

public static class Followers
{
    public static Amount ShowsCoins(this Amount chip) => chip.Shows("Coins", () => PlayerManager.Instance.Coins);
    public static Amount ShowsBombs(this Amount chip) => chip.Shows("Bombs", () => PlayerManager.Instance.BombsAtHand);
    public static Amount ShowsStars(this Amount chip) => chip.Shows("SoloStars", () => PlayerManager.Instance.SoloStars);

    static Amount Shows(this Amount chip, string currency, Func<long> owned)
    {
        chip.Object.Add<Follower>().Init(() => RewardManager.Instance.Arrived(currency, owned()),
            now => chip.Text = Formatter.formatNumber(now, ""));
        return chip;
    }
}
