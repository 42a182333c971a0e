/*
 * Builds the scene objects of the test menu and keeps the references that navigation works with.
 * Build makes a root with a button that opens the menu, then a hidden layout with its bars and
 * pages, and reads the slot tree last. Pages are filed under the ad kind, the same text that a
 * slot's type holds, and OpenPage finds them by it.
 */
namespace Corvane.Ads;

public sealed partial class CVADEUIManager
{
    const string PlaySprite = "icon-play", PauseSprite = "icon-pause";

    /// <summary>
    /// One page serves all slots of its kind; it is told the slot's name when it is opened.
    /// </summary>
    readonly Dictionary<string, AdPage> pages = [];
    SceneObject layoutPanel = null!, impressionsDetailPanel = null!, customAdSlotsPanel = null!;
    CVADEUISettingsManager settingsManager = null!;
    ScrollList selectionsPanel = null!;
    TextGraphic titleLabel = null!;
    PushButton managerControlButton = null!;
    TextInput customAdSlotType = null!, customAdSlotName = null!;

    /// <summary>The menu, closed; both texts are JSON.</summary>
    public static CVADEUIManager Build(SceneObject parent, string? slotTree, string? exchange)
    {
        var root = parent.Group("AdTestMenu");
        root.Add<SafeAreaPanel>();
        var menu = root.Add<CVADEUIManager>();
        root.Button("Open", "Ad test menu", Tone.Cobalt, clicked: menu.ShowMenu).Pin(Alignment.MiddleCenter);
        menu.layoutPanel = root.Panel("Layout", Theme.Ground, 0).Object;
        menu.layoutPanel.Active = false;
        menu.BuildBars(menu.layoutPanel);
        menu.BuildPages(menu.layoutPanel.Group("Pages").Fill(0, 160, 0, 90));
        // Toasts and dialogs hang on the root and not on the layout, so closing the menu doesn't
        // hide them.
        UIToastManager.Build(root);
        UIDialogManager.Build(root);
        // Load asks settingsManager for the environment, and BuildPages sets that field, so this
        // call can't move further up.
        menu.Load(slotTree, exchange);
        return menu;
    }

    void BuildBars(SceneObject layout)
    {
        var bar = layout.PageTop("Navigation", "");
        bar.Back.OnPointerUpEvent.AddListener(OnBackButtonPressed);
        // The title ends at 172 + 490 = 662, just short of the icons, which start at 680 and stand
        // 126 apart.
        titleLabel = bar.Title.At(172, 6, 490, 100);
        bar.IconButton("Impressions", "icon-info", clicked: OnImpressionsDetailButtonPressed).At(680, 0);
        managerControlButton = bar.IconButton("Pause", PlaySprite, clicked: OnPauseButtonPressed).At(806, 0);
        bar.IconButton("OpenSettings", "icon-settings", clicked: OnSettingsButtonPressed).At(932, 0);

        var version = $"CVADE {AdsRunner.WrapperVersion} Built with Vaelo {Engine.Version}";
        layout.Label("Version", version).At(0, 1830, CanvasRoot.Width, 90);
        Logger.Info(version);
    }

    void BuildPages(SceneObject parent)
    {
        selectionsPanel = parent.MenuPage("Selections");
        pages[BANNER_KEY] = AdPage.Build<CVADEUIBannerManager>(parent);
        pages[PRESTITIAL_KEY] = AdPage.Build<CVADEUIPrestitialManager>(parent);
        pages[INTERSTITIAL_KEY] = AdPage.Build<CVADEUIInterstitialManager>(parent);
        pages[REWARDED_KEY] = AdPage.Build<CVADEUIRewardedManager>(parent);
        // This kind is not in CustomKinds, so a tester can't add such a slot by hand; it opens
        // only from the slot tree.
        pages[REWARDED_MULTIPLE_KEY] = AdPage.Build<CVADEUIRewardedMultipleAdSlotManager>(parent);
        pages[CUSTOM_CONTENT_KEY] = AdPage.Build<CVADEUICustomContentManager>(parent);

        var form = parent.MenuPage("CustomSlot");
        // The hint reads "BAN, PRE, I12, RWD, CC", which are the spellings that the Add button
        // accepts.
        customAdSlotType = form.TextInput("Kind", string.Join(", ", CustomKinds));
        customAdSlotName = form.TextInput("Name", "Slot name");
        form.Action("Add", OnCustomAdSlotAddButtonPressed);
        customAdSlotsPanel = form.Object;

        settingsManager = CVADEUISettingsManager.Build(parent);
        impressionsDetailPanel = CVADEUIImpressionDetailsManager.Build(parent);
    }
}
