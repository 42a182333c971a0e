/*
 * Shows the shop as a screen of its own and takes the player back when he leaves it. Build makes
 * the view without knowing its target. The controller then hands over the section to scroll to and
 * the back action through Init, and Show fills the menu, so Init has to come before Show.
 */
namespace Pictaro.Economy;

public sealed class ShopModel : GameStateContextBase
{
    public StoreProductType TargetSectionType { get; init; }
    public Action? OnCloseCallback { get; init; }
}

public sealed class GameStateShop : GameState<ShopModel, ShopScreen, ShopController>
{
    protected override ShopController Control(ShopScreen view) => new(Context, view);
}

public sealed class ShopController : BaseController<ShopModel, ShopScreen>
{
    public ShopController(ShopModel model, ShopScreen view) : base(model, view) =>
        view.Init(model.TargetSectionType, OnBackButtonClicked);

    void OnBackButtonClicked()
    {
        // The shop is popped first, so the callback runs after it has been told to go.
        GameStateManager.Instance.Pop();
        model.OnCloseCallback?.Invoke();
    }
}

/// <summary>The shop over whatever has sent the player there.</summary>
public sealed class ShopScreen : Screen
{
    StoreMenu storeMenu = null!;
    StoreProductType scrollTargetSectionType;
    Action? onBackButtonClick;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("ShopScreen");
        var view = screen.Add<ShopScreen>();
        view.id = "shop_screen";
        screen.Panel("Ground", Theme.Ground, 0);
        // The action is looked up at the click, since Init sets it only after Build.
        screen.BackTitleBar(T("Tab_Shop"), () => view.onBackButtonClick?.Invoke());
        var chips = screen.Row("Wallet", 18, Alignment.MiddleRight).At(552, 40, 492, 88);
        chips.Chip("Coins", "coin", "").ShowsCoins();
        chips.Chip("Bombs", "bomb", "").ShowsBombs();
        view.storeMenu = StoreMenu.Build(screen);
        return screen;
    }

    public void Init(StoreProductType targetSectionType, Action onBack)
    {
        scrollTargetSectionType = targetSectionType;
        onBackButtonClick = onBack;
        CvTrackManager.Instance.LogCounter("navigate", 1, "shop", "view");
        InitializeAdSection();
    }

    public override void Show(Action? opened, bool back, bool immediate)
    {
        base.Show(opened, back, immediate);
        // Every showing builds the sections anew and scrolls to the target again, also on coming
        // back.
        storeMenu.InitializeMenus(scrollTargetSectionType);
        VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 3);
    }
}
