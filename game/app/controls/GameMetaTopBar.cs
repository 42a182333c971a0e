namespace Pictaro.App;

/// <summary>
/// Fills the top bar on the same object with what the player has whenever it is shown, and knows where rewards fly to.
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
        return bar.Object.Add<GameMetaTopBar>();
    }

    public void RefreshProperties()
    {
        UpdateCoinBalance();
        UpdateBombBalance();
        UpdatePlayerLevelProgress();
        Bar.Picture.ShowPlayer(LambdaService.PlayerId);
    }

    public void UpdateCoinBalance() => Bar.Coins.Text = Number(PlayerManager.Instance.Coins);

    public void UpdateBombBalance() => Bar.Bombs.Text = Number(PlayerManager.Instance.Bombs);

    public void UpdatePlayerLevelProgress()
    {
        Bar.Level.Text = T("Level_Number", WordManager.Instance.CurrentLevel);
        Bar.LevelBar.Value = WordLevelManager.Instance.GetCurrentLevelProgress(PlayerManager.Instance.PlayerXP);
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

    protected override void OnEnabled() => RefreshProperties();

    protected override void Started()
    {
        Bar.Profile.OnPointerUpEvent.AddListener(OnSelfProfilePicClicked);
        Bar.Coins.Object.Add<CvButton>().OnPointerUpEvent.AddListener(OnAddCoinsClicked);
        Bar.Bombs.Object.Add<CvButton>().OnPointerUpEvent.AddListener(OnBombsClicked);
    }

    protected virtual void OnAddCoinsClicked() => GoToShop(StoreProductType.COIN);

    protected virtual void OnBombsClicked() => GoToShop(StoreProductType.BOMB);

    protected virtual void OnSelfProfilePicClicked() => GameStateManager.GoToProfileOf(LambdaService.PlayerId);

    static string Number(long value) => Formatter.formatNumber(value, "");
}
