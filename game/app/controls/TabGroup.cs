namespace Pictaro.App;

/// <summary>One page behind a tab bar.</summary>
public class TabPage : Component
{
    public int ID { get; internal set; }

    public TabGroup? tabGroup { get; internal set; }

    /// <summary>The page has come up.</summary>
    protected internal virtual void onTabButtonClicked() { }

    /// <summary>Another page takes its place.</summary>
    protected internal virtual void onTabFocusLost() { }
}

/// <summary>A tab and the page to which it leads.</summary>
public sealed record TabNavButton(MainTab Tab, TabPage Page)
{
    public int ID => Page.ID;

    public void OnClick() => Page.tabGroup?.OnTabButtonSelected(this);

    /// <summary>Does nothing: the colours of a tab are the theme's.</summary>
    public void SetColor(Color color) { }
}

/// <summary>
/// The pages of a tab bar, of which one is shown. A page hears of it only when it really comes or goes.
/// </summary>
public class TabGroup : Component
{
    readonly List<TabNavButton> tabButtons = [];

    public IReadOnlyList<TabNavButton> TabButtons => tabButtons;

    /// <summary>The page object is hidden until its tab is selected.</summary>
    public void Add(int id, MainTab tab, TabPage page)
    {
        (page.ID, page.tabGroup, page.Object.Active) = (id, this, tab.IsSelected);
        tabButtons.Add(new(tab, page));
        tab.OnValueChanged.AddListener(selected =>
        {
            page.Object.Active = selected;
            if (selected) page.onTabButtonClicked();
            else page.onTabFocusLost();
        });
    }

    /// <summary>Nothing happens when no tab has this id, or when it is selected already.</summary>
    public void SelectTab(int id)
    {
        if (GetTabButton(id) is { } button) OnTabButtonSelected(button);
    }

    public void OnTabButtonSelected(TabNavButton tabButton) => tabButton.Tab.IsSelected = true;

    public TabNavButton? GetTabButton(int id) => tabButtons.Find(button => button.ID == id);

    public TabPage? GetTabPage(int id) => GetTabButton(id)?.Page;

    public TabPage? GetSelectedTabPage() => tabButtons.Find(button => button.Tab.IsSelected)?.Page;
}
