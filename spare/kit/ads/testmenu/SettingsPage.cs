/*
 * Builds the settings page of the ads test menu and carries the stored choices over to the ad
 * manager. Build lays out one row per setting through Choices and Toggle, whose listeners write
 * the choice to the preferences under a fixed key. SetSettingsFromPrefs reads the same keys back
 * and passes them to the manager, so a key must stay the same on both sides. The banner position
 * is the exception: it goes to a static of the banner page and is not stored.
 */
using static Corvane.Ads.AdsRunner;

namespace Corvane.Ads;

/// <summary>
/// The settings of the ad network. They are stored at once; most reach it with the next start of the demo.
/// </summary>
public sealed class CVADEUISettingsManager : Component
{
    const string EnvironmentDropDownValueKey = "CVADE.EnvironmentDropDownValue";
    const string MediatorKey = "CVADE.Mediator";
    const string DevelopmentModeEnabledKey = "CVADE.DevelopmentModeEnabled";
    const string AdaptiveBannerRotateEnabledKey = "CVADE.AdaptiveBannerRotateEnabled";
    const string BannerHiddenLoadKey = "CVADE.BannerHiddenLoad";
    const string ContinueLoadingI12Key = "CVADE.ContinueLoadingI12";
    const string SurfaceNameEnabledKey = "CVADE.SurfaceNameEnabled";
    const string AutomationDialogEnabledKey = "CVADE.AutomationDialogEnabled";
    const string UseSafeAreaOnlyForBannersKey = "CVADE.UseSafeAreaOnlyForBannersEnabled";
    const string NetworksTestModeEnabledKey = "CVADE.NetworksTestModeEnabled";
    const string TelkEnabledKey = "CVADE.TelkEnabled";

    public static bool SurfaceNameEnabled => IsOn(SurfaceNameEnabledKey);
    public static bool TelkEnabled => IsOn(TelkEnabledKey);

    /// <summary>The place of the stored name among the choices, or -1; so with the mediator.</summary>
    public int CVAPEnvironment => Array.IndexOf(Enum.GetNames<CVAPEnvironment>(), StoredEnvironment);
    public int mediator => Array.IndexOf(Enum.GetNames<Mediator>(), StoredMediator);

    static Vaelo.Preferences Prefs => Engine.Prefs;
    static string StoredEnvironment => Prefs.GetString(EnvironmentDropDownValueKey, "production");
    static string StoredMediator => Prefs.GetString(MediatorKey, "gam");

    /// <summary>
    /// Throws when the text is no member of the enum, whereas the two index properties answer -1
    /// for such text.
    /// </summary>
    public static CVAPEnvironment EnvironmentFromString(string name) => Enum.Parse<CVAPEnvironment>(name);

    public static Mediator MediatorFromString(string name) => Enum.Parse<Mediator>(name);

    /// <summary>What is not stored stays as the manager has it.</summary>
    public static void SetSettingsFromPrefs()
    {
        var ads = CVADEManager.Provide();
        // Has is asked first because the getters fall back to "production" and "gam", which would
        // otherwise replace the manager's own values.
        if (Prefs.Has(EnvironmentDropDownValueKey)) ads.SetEnvironment(EnvironmentFromString(StoredEnvironment));
        if (Prefs.Has(MediatorKey)) ads.SetDefaultMediator(MediatorFromString(StoredMediator));
        Apply(AdaptiveBannerRotateEnabledKey, ads.SetAdaptiveBannerRotateEnabled);
        Apply(BannerHiddenLoadKey, ads.SetBannerHiddenLoadEnabled);
        Apply(ContinueLoadingI12Key, ads.SetContinueLoadingI12Enabled);
        Apply(NetworksTestModeEnabledKey, ads.SetNetworksTestModeEnabled);
        Apply(TelkEnabledKey, ads.SetTelkEnabled);

        // IsOn answers true for a missing key, so without the check each setting never touched
        // would be switched on in the manager.
        static void Apply(string key, Action<bool> set)
        {
            if (Prefs.Has(key)) set(IsOn(key));
        }
    }

    public void OnSettingsEnvironmentSelected(int position)
    {
        // The position on the page is cast straight to the enum. This holds as long as the members
        // are numbered from 0 without gaps, since the buttons follow the order of Enum.GetNames.
        var environment = (CVAPEnvironment)position;
        Prefs.SetString(EnvironmentDropDownValueKey, environment.ToString());
        CVADEManager.Instance?.SetEnvironment(environment);
        Commons.Toast($"Environment changed to {environment}");
    }

    public void OnMediatorSelected(int position)
    {
        // Picking the mediator already in force, stored or by default, ends here without a write
        // or a toast that asks for a restart.
        if (position == mediator) return;
        var chosen = (Mediator)position;
        // The name is stored, not the number, because the index property and MediatorFromString
        // both look it up by name.
        Prefs.SetString(MediatorKey, chosen.ToString());
        Prefs.Save();
        CVADEManager.Instance?.SetDefaultMediator(chosen);
        Commons.Toast($"Mediator changed to {chosen}. Restart the app to use the new mediator.");
    }

    public void OnSettingsBannerLocationSelected(int position) =>
        CVADEUIBannerManager.bannerPosition = (BannerPosition)position;

    internal static CVADEUISettingsManager Build(SceneObject parent)
    {
        var page = parent.MenuPage("Settings");
        var view = page.Object.Add<CVADEUISettingsManager>();
        Choices<CVAPEnvironment>(page, "Environment", view.CVAPEnvironment, view.OnSettingsEnvironmentSelected);
        Choices<Mediator>(page, "Mediator", view.mediator, view.OnMediatorSelected);
        Choices<BannerPosition>(
            page, "Banner", (int)CVADEUIBannerManager.bannerPosition, view.OnSettingsBannerLocationSelected);
        Toggle(page, "Development mode", DevelopmentModeEnabledKey);
        Toggle(page, "Rotate adaptive banners", AdaptiveBannerRotateEnabledKey);
        Toggle(page, "Load hidden banners", BannerHiddenLoadKey);
        Toggle(page, "Continue loading interstitials", ContinueLoadingI12Key);
        Toggle(page, "Surface names", SurfaceNameEnabledKey);
        Toggle(page, "Automation dialogs", AutomationDialogEnabledKey, on => Commons.ShowAutomationDialog = on);
        Toggle(page, "Safe area for banners", UseSafeAreaOnlyForBannersKey,
            on => BannerRectangle.UseSafeAreaForBanners = on);
        Toggle(page, "Networks in test mode", NetworksTestModeEnabledKey);
        Toggle(page, "Ad exchange", TelkEnabledKey, shownAtFirst: false);
        return view;
    }

    /// <summary>
    /// Switches are kept as 1 or 0. Any number but 0 counts as on, and a missing key gives the
    /// fallback.
    /// </summary>
    static bool IsOn(string key, bool otherwise = true) => Prefs.GetInt(key, otherwise ? 1 : 0) != 0;

    static SceneObject Setting(ScrollList page, string name)
    {
        var line = page.Group(name).Sized(1008, Theme.Touch);
        line.Text("Name", name, align: Alignment.MiddleLeft);
        return line;
    }

    static void Choices<T>(ScrollList page, string name, int selected, Action<int> changed) where T : struct, Enum
    {
        var line = Setting(page, name);
        var group = line.Add<CvTabGroup>();
        var options = Enum.GetNames<T>();
        foreach (var (position, option) in options.Index())
        {
            // The buttons are set flush right, 244 apart and 230 wide. Three options start at 290,
            // 534 and 778, and the last ends at 1008, the width that Setting gives the row.
            var choice =
                line.Choice(option, option, group).At(1022 - 244 * (options.Length - position), 0, 230, Theme.Touch);
            // The callback is held back so that building the page neither stores a value nor shows
            // a toast. A selected place of -1 leaves each choice off.
            choice.Set(position == selected, sendCallback: false);
            choice.OnValueChanged.AddListener(isChosen =>
            {
                // The listener also hears of a choice being switched off, which must not store its
                // position over the new one.
                if (isChosen) changed(position);
            });
        }
    }

    static void Toggle(ScrollList page, string name, string key, Action<bool>? apply = null, bool shownAtFirst = true)
    {
        // Runs once while the page is built, so that the static it sets follows the stored value
        // before anyone touches the switch.
        apply?.Invoke(IsOn(key));
        var toggle = Setting(page, name).Switch("Switch", IsOn(key, shownAtFirst)).Pin(Alignment.MiddleRight);
        toggle.OnValueChanged.AddListener(on =>
        {
            apply?.Invoke(on);
            Prefs.SetInt(key, on ? 1 : 0);
            Prefs.Save();
        });
    }
}
