namespace Pictaro.App;

/// <summary>
/// Fills the top bar on the same object with what the player has, and knows where rewards fly to.
/// </summary>
public class GameMetaTopBar : Component
{
    TopBar? bar;

    TopBar Bar => bar ??= Object.Get<TopBar>()!;

    /// <summary>Where the chips lead.</summary>
    public Action<StoreProductType> GoToShop { get; set; } = section => GameStateManager.GoToShop(section);

    public static GameMetaTopBar Build(INode page)
    {
        var bar = page.TopBar("TopBar");
        bar.Settings.OnPointerUpEvent.AddListener(GameStateManager.GoToSettingScreen);
        bar.Coins.ShowsCoins();
        bar.Bombs.ShowsBombs();
        bar.Level.Object.Add<Follower>().Init(() => WordManager.Instance.CurrentLevel,
            level => bar.Level.Text = T("Level_Number", level));
        bar.LevelBar.Object.Add<Follower>().Init(() => PlayerManager.Instance.PlayerXP,
            xp => bar.LevelBar.Value = WordLevelManager.Instance.GetCurrentLevelProgress(xp));
        return bar.Object.Add<GameMetaTopBar>();
    }

    /// <summary>
    /// The place on the canvas for "Coins", "Bombs", "XP" or "frame"; for anything else that of the bar itself.
    /// </summary>
    public Vector2 GetFlyerReference(string? key) => PlaceOf(key).WorldPosition;

    /// <summary>Something has flown there, and the place swells for a moment.</summary>
    public void Land(string? key) => PlaceOf(key).Owner.Swell();

    Box PlaceOf(string? key) => key switch
    {
        "Coins" => Bar.Coins.Icon.Box,
        "Bombs" => Bar.Bombs.Icon.Box,
        "XP" => Bar.LevelBar.Box,
        "frame" => Bar.Picture.Box,
        _ => Bar.Box,
    };

    protected override void OnEnabled() => Bar.Picture.ShowPlayer(LambdaService.PlayerId);

    protected override void Started()
    {
        Bar.Profile.OnPointerUpEvent.AddListener(OnSelfProfilePicClicked);
        Bar.Coins.Object.Add<CvButton>().OnPointerUpEvent.AddListener(OnAddCoinsClicked);
        Bar.Bombs.Object.Add<CvButton>().OnPointerUpEvent.AddListener(OnBombsClicked);
    }

    protected virtual void OnAddCoinsClicked() => GoToShop(StoreProductType.COIN);

    protected virtual void OnBombsClicked() => GoToShop(StoreProductType.BOMB);

    protected virtual void OnSelfProfilePicClicked() => GameStateManager.GoToProfileOf(LambdaService.PlayerId);
}
