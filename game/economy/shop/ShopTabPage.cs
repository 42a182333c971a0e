namespace Pictaro.Economy;

/// <summary>The shop as a page of the home screen.</summary>
public sealed class ShopTabPage : TabPage
{
    StoreMenu storeMenu = null!;

    public static ShopTabPage Build(SceneObject parent)
    {
        var page = parent.Group("Shop").Add<ShopTabPage>();
        var bar = GameMetaTopBar.Build(page);
        page.storeMenu = StoreMenu.Build(page.Object);
        page.storeMenu.BombsRealm = "bomb";
        bar.GoToShop = page.storeMenu.OnShortcutClicked;
        return page;
    }

    /// <summary>A page that is not shown is built when it comes up.</summary>
    public void Refresh()
    {
        if (Object.Active) storeMenu.InitializeMenus(StoreProductType.COIN);
    }

    public void OnAddCoinsClicked() => storeMenu.OnShortcutClicked(StoreProductType.COIN);

    protected internal override void onTabButtonClicked()
    {
        CvTrackManager.Instance.LogCounter("navigate", 1, "shop", "view");
        CvTrackManager.Instance.LogCounter("navigate", 1, "shop", "view", "coin");
        storeMenu.InitializeMenus(StoreProductType.COIN);
    }
}
