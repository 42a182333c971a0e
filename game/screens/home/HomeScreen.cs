/*
 * Puts five tab pages under one bar and carries out what the controller asks of them: choosing a
 * page, marking news, opening the shop, showing reminders and toasts. Build makes the objects
 * once, Init then sets what depends on events and experiments, and Show runs at each opening. Show
 * also calls OnHomeScreenLoaded, through which the controller looks for recommended players again.
 * Toasts appear only while the screen is open.
 */
namespace Pictaro.Screens;

/// <summary>The pages of the home screen; the numbers are their places in the tab bar.</summary>
public enum TabPageIndex { ARTBOOK = 1, EVENTS, HOME, FRIENDS, SHOP }

/// <summary>The middle of the game: five pages and the bar that leads to them.</summary>
public sealed class HomeScreen : Screen
{
    /// <summary>
    /// Keyed by template: a second reminder with the same one fills the toast that is already
    /// there. The notice of an expired category also looks here to see whether a reminder is
    /// showing.
    /// </summary>
    readonly Dictionary<string, EventReminderToast> reminders = [];
    Toast toast = null!;
    ShopTabPage shop = null!;

    public TabBar TabBar { get; private set; } = null!;
    public TabGroup Tabs { get; private set; } = null!;
    public HomeTabPage HomeTabPage { get; private set; } = null!;
    public FriendsTabPage FriendsTabPage { get; private set; } = null!;
    public EventsTabPage EventsTabPage { get; private set; } = null!;

    /// <summary>Of the main page.</summary>
    public GameMetaTopBar TopBar => HomeTabPage.TopBar;

    /// <summary>
    /// The tabs are added under the numbers of the enum, so the id can be cast straight back. A
    /// page must be selected, which Build sees to.
    /// </summary>
    public TabPageIndex Selected => (TabPageIndex)Tabs.GetSelectedTabPage()!.ID;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("HomeScreen");
        var view = screen.Add<HomeScreen>();
        view.id = "homescreen";
        screen.Add<BackKey>();
        screen.Panel("Ground", Theme.Ground, 0);
        var content = screen.Group("Pages").Fill(0, 0, 0, 188);
        view.TabBar = screen.TabBar("TabBar");
        view.Tabs = view.TabBar.Object.Add<TabGroup>();
        view.Tabs.Add((int)TabPageIndex.ARTBOOK,
            view.TabBar.Tab("ArtBook", T("Tab_Art_Book"), "tab-art-book"), ArtBookTabPage.Build(content));
        view.EventsTabPage = EventsTabPage.Build(content);
        view.Tabs.Add((int)TabPageIndex.EVENTS,
            view.TabBar.Tab("Events", T("Tab_Events"), "tab-events"), view.EventsTabPage);
        view.HomeTabPage = HomeTabPage.Build(content);
        view.Tabs.Add((int)TabPageIndex.HOME, view.TabBar.Tab("Home", T("Tab_Home"), "tab-home"), view.HomeTabPage);
        view.FriendsTabPage = FriendsTabPage.Build(content);
        view.Tabs.Add((int)TabPageIndex.FRIENDS,
            view.TabBar.Tab("Friends", T("Tab_Friends"), "tab-friends", "tab-friends-on"), view.FriendsTabPage);
        view.shop = ShopTabPage.Build(content);
        view.Tabs.Add((int)TabPageIndex.SHOP, view.TabBar.Tab("Shop", T("Tab_Shop"), "tab-shop"), view.shop);
        // Comes after the tabs are added, since it selects one of them by its number.
        view.GoToMainTab();
        view.toast = screen.Toast("Toast");
        return screen;
    }

    public void Init()
    {
        HandleIndicators();
        // Without the experiments the shop's tab starts out disabled; RefreshShop enables it when
        // the controller hears that loading has completed.
        Tabs.GetTabButton((int)TabPageIndex.SHOP)!.Tab.Interactable = OvraManager.Instance.ExperimentsLoaded;
        InitializeAdSection();
        AdManager.Instance.ShowBannerAd();
    }

    public override void Show(Action? opened, bool back, bool immediate)
    {
        VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 3);
        base.Show(opened, back, immediate);
        var tutorials = FTUEManager.Instance;
        // Counts only for a player who has completed the introduction but not yet the home
        // screen's tutorial, and does so again at each opening in between.
        if (tutorials.CheckFTUECompleted("intro_ftue") && !tutorials.CheckFTUECompleted("homescreen"))
            CvTrackManager.Instance.LogCounter("tutorial", 1, "active_games_ftue", "complete", "continue");
        Renewal.WhenPlayerIsThere(() => Run(TellOfExpiredCategory()));
        var artBook = ArtBookManager.Instance;
        // While the art book is still to be introduced, that runs instead and nothing is reported
        // as loaded here. Otherwise the id set in Build makes this "homescreen_loaded".
        if (artBook.IsIntroductionDue) artBook.Introduce().LogIfAnyErrors(Log<HomeScreen>.Instance, "art_book");
        else ScreenManager.Instance.ViewDoneLoading(id + "_loaded");
        HomeScreenManager.Instance.OnHomeScreenLoaded?.Invoke();
        DelayRoutineManager.Instance.DoAfterDelay(0.2f, CloseNextPlayers);
    }

    /// <summary>
    /// Asks for the present state instead of being handed it, so the same method serves the first
    /// fill in Init and each later change.
    /// </summary>
    public void HandleIndicators() =>
        Tabs.GetTabButton((int)TabPageIndex.EVENTS)!.Tab.HasNews = EventManager.HasPendingNotifications;

    public void ShowReminder(EventReminder reminder)
    {
        if (!reminders.TryGetValue(reminder.Template, out var shown))
        {
            // A template that cannot be made, or has no reminder toast on it, shows nothing and is
            // not stored, so the next reminder tries again.
            if (Templates.Create(reminder.Template, Object)?.Get<EventReminderToast>() is not { } made) return;
            reminders[reminder.Template] = shown = made;
        }
        shown.Init(reminder);
        shown.Show();
    }

    public void Select(TabPageIndex tab) => Tabs.SelectTab((int)tab);

    public void GoToMainTab() => Select(TabPageIndex.HOME);
    public void GoToFriendsTab() => Select(TabPageIndex.FRIENDS);
    public void GoToEventsTab() => Select(TabPageIndex.EVENTS);
    public void GoToArtBookTab() => Select(TabPageIndex.ARTBOOK);

    public void SearchFriend(string name)
    {
        GoToFriendsTab();
        FriendsTabPage.Search(name);
    }

    public static void OnHelpClick() => SupportDeskUtil.ShowFAQs();

    public static void OnCoinIconClicked() => PopupManager.Instance.Show("test_popup");

    public void AddCoinButtonClick()
    {
        Select(TabPageIndex.SHOP);
        shop.OnAddCoinsClicked();
    }

    /// <summary>The shop knows its prices once the experiments are there.</summary>
    public void RefreshShop()
    {
        Tabs.GetTabButton((int)TabPageIndex.SHOP)!.Tab.Interactable = true;
        shop.Refresh();
    }

    /// <summary>Other players have been found to recommend.</summary>
    public void UpdateFriendsPlayerDocs(bool success)
    {
        if (FriendsTabPage.IsRunning) FriendsTabPage.UpdateFriendsTabRecommendedPlayer(clearVisited: false);
    }

    /// <summary>
    /// The cards are refreshed whether the nudge went through or not; the toast tells which, with a
    /// tick only for success.
    /// </summary>
    public void OnNudge(bool success)
    {
        HomeTabPage.TurnsMenu.RefreshNudgeTexts();
        ShowToast(T(success ? "Nudge_success_toast" : "Nudge_failed_toast"), success);
    }

    public void ShowToast(string text, bool hasTick = false)
    {
        if (IsOpen) toast.Tell(text, hasTick);
    }

    /// <summary>Under the popups that greet the player it would run out unread, and cover a reminder.</summary>
    IEnumerator<object?> TellOfExpiredCategory()
    {
        // Needs one second without a break: a closed screen, a covering popup or an active
        // reminder sets the count back to 0. If a popup comes after 0.8 seconds, a whole second
        // must pass again once it has gone, not just the remaining 0.2.
        for (var seen = 0f; seen < 1; seen += Engine.DeltaTime)
        {
            if (!IsOpen || PopupManager.Instance.IsScreenCovered
                || reminders.Values.Any(static reminder => reminder.Object.Active))
                seen = 0;
            yield return null;
        }
        ArtBookManager.Instance.ShowCategoryExpiredToastMessageIfApplicable(text => ShowToast(text));
    }

    /// <summary>
    /// Runs 0.2 seconds after Show, when the player may have gone on already; the popup is then
    /// left alone.
    /// </summary>
    void CloseNextPlayers()
    {
        if (IsOpen) PopupManager.Instance.CloseActivePopup("next_players");
    }
}
