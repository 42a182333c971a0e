namespace Pictaro.Screens;

/// <summary>The pages of the home screen; the numbers are their places in the tab bar.</summary>
public enum HomeTab { ArtBook = 1, Events, Home, Friends, Shop }

/// <summary>The middle of the game: five pages and the bar that leads to them.</summary>
public sealed class HomeScreen : Screen
{
    public TabBar TabBar { get; private set; } = null!;
    public TabGroup Tabs { get; private set; } = null!;

    /// <summary>Of the main page.</summary>
    public GameMetaTopBar TopBar { get; private set; } = null!;

    public HomeTab Selected => (HomeTab)Tabs.GetSelectedTabPage()!.ID;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("HomeScreen");
        var view = screen.Add<HomeScreen>();
        view.id = "homescreen";
        screen.Panel("Ground", Theme.Ground, 0);
        var content = screen.Group("Pages").Fill(0, 0, 0, 188);
        view.TabBar = screen.TabBar("TabBar");
        view.Tabs = view.TabBar.Object.Add<TabGroup>();
        view.AddPage(content, HomeTab.ArtBook, T("Tab_Art_Book"), "tab-art-book");
        view.AddPage(content, HomeTab.Events, T("Tab_Events"), "tab-events");
        view.TopBar = view.AddPage(content, HomeTab.Home, T("Tab_Home"), "tab-home").TopBar("TopBar").Object.Add<GameMetaTopBar>();
        // Lights up when there is a page of settings.
        view.TopBar.Object.Get<TopBar>()!.Settings.Interactable = false;
        view.AddPage(content, HomeTab.Friends, T("Tab_Friends"), "tab-friends", "tab-friends-on");
        view.AddPage(content, HomeTab.Shop, T("Tab_Shop"), "tab-shop");
        view.Select(HomeTab.Home);
        return screen;
    }

    public override void Show(Action? opened, bool back, bool immediate)
    {
        VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 3);
        base.Show(opened, back, immediate);
        ScreenManager.Instance.ViewDoneLoading(id + "_loaded");
    }

    public void Select(HomeTab tab) => Tabs.SelectTab((int)tab);

    /// <summary>The back key leads out of the game, unless something over this screen takes it.</summary>
    protected override void Update()
    {
        if (!Keys.BackPressed || !GameStateManager.Instance.Current<GameStateHome>() || PopupManager.Instance.IsAnyPopUpActive()
            || FTUEManager.Instance.IsFTUEActive()) return;
        Keys.UseBack();
        PopupManager.Instance.Show("exitGame");
    }

    SceneObject AddPage(SceneObject content, HomeTab place, string title, string icon, string? selectedIcon = null)
    {
        var page = content.Group(place.ToString());
        page.NothingHereYet(title);
        Tabs.Add((int)place, TabBar.Tab(place.ToString(), title, icon, selectedIcon), page.Add<TabPage>());
        return page;
    }
}

static class EmptyPage
{
    /// <summary>Says plainly that a page has nothing to show.</summary>
    public static void NothingHereYet(this SceneObject page, string title)
    {
        var message = page.Column("Empty", 24).Sized(840, null).Hug(height: true).Pin(Alignment.MiddleCenter);
        message.Image("Mascot", "mascot-think", 420, 420);
        message.Text("Title", title, TextSize.Title);
        message.Paragraph("Text", T("Events_Coming_Soon"));
    }
}
