namespace Pictaro.Screens;

/// <summary>The pages of the home screen; the numbers are their places in the tab bar.</summary>
public enum HomeTab { ArtBook = 1, Events, Home, Friends, Shop }

/// <summary>The middle of the game: five pages and the bar that leads to them.</summary>
public sealed class HomeScreen : Screen
{
    readonly Dictionary<HomeTab, (MainTab Tab, SceneObject Page)> pages = [];

    public TabBar TabBar { get; private set; } = null!;

    /// <summary>Of the main page.</summary>
    public TopBar TopBar { get; private set; } = null!;

    public HomeTab Selected => pages.First(page => page.Value.Tab.IsSelected).Key;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("HomeScreen");
        var view = screen.Add<HomeScreen>();
        view.id = "homescreen";
        screen.Panel("Ground", Theme.Ground, 0);
        var content = screen.Group("Pages").Fill(0, 0, 0, 188);
        view.TabBar = screen.TabBar("TabBar");
        view.AddPage(content, HomeTab.ArtBook, T("Tab_Art_Book"), "tab-art-book");
        view.AddPage(content, HomeTab.Events, T("Tab_Events"), "tab-events");
        view.TopBar = view.AddPage(content, HomeTab.Home, T("Tab_Home"), "tab-home").TopBar("TopBar");
        view.AddPage(content, HomeTab.Friends, T("Tab_Friends"), "tab-friends", "tab-friends-on");
        view.AddPage(content, HomeTab.Shop, T("Tab_Shop"), "tab-shop");
        view.Select(HomeTab.Home);
        return screen;
    }

    public void Select(HomeTab tab) => pages[tab].Tab.IsSelected = true;

    SceneObject AddPage(SceneObject content, HomeTab place, string title, string icon, string? selectedIcon = null)
    {
        var page = content.Group(place.ToString());
        page.Active = false;
        page.NothingHereYet(title);
        var tab = TabBar.Tab(place.ToString(), title, icon, selectedIcon);
        tab.OnValueChanged.AddListener(selected => page.Active = selected);
        pages.Add(place, (tab, page));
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
