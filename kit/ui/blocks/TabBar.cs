/*
 * Builds the bar at the bottom, fills it with tabs and keeps a marker under the selected one.
 * TabBar() comes first, as it makes the marker and the group that Tab() hands to each new tab.
 * Selecting a tab lets the group deselect the others, then raises OnValueChanged, to which Join
 * has tied the sliding of the marker.
 */
namespace Corvane.Ui;

/// <summary>One of the pages at the bottom of the screen.</summary>
public sealed class MainTab : CvTab
{
    public TextGraphic Label { get; internal set; } = null!;
    public TextGraphic SelectedLabel { get; internal set; } = null!;
    public SceneObject Dot { get; internal set; } = null!;

    /// <summary>Something new waits there.</summary>
    public bool HasNews { get => Dot.Active; set => Dot.Active = value; }

    public string Text
    {
        get => Label.Text;
        // Only one of the two labels is visible at a time, so both must get the text or it would
        // change back on selection.
        set => Label.Text = SelectedLabel.Text = value;
    }
}

/// <summary>The bar at the bottom with the five pages. A sun block slides to the chosen one.</summary>
public sealed class TabBar : Component
{
    readonly List<MainTab> tabs = [];
    Tween? sliding;
    /// <summary>
    /// False until the first selection, whose slide is finished at once because the marker has no
    /// earlier tab to come from.
    /// </summary>
    bool isPlaced;

    public IReadOnlyList<MainTab> Tabs => tabs;
    public CvTabGroup Group { get; internal set; } = null!;
    public Block Marker { get; internal set; } = null!;

    internal void Join(MainTab tab)
    {
        tabs.Add(tab);
        tab.OnValueChanged.AddListener(selected =>
        {
            // The tab being left raises this event too, with false, and must not pull the marker
            // back.
            if (selected) Slide(tab.Box.Position.X);
        });
    }

    void Slide(float x)
    {
        Marker.Object.Active = true;
        sliding?.Kill();
        sliding = Motion.Tab.Play(this, now => Marker.Box.Position = Marker.Box.Position with { X = now },
            Marker.Box.Position.X, x);
        if (!isPlaced) sliding.Finish();
        isPlaced = true;
    }
}

public static partial class Blocks
{
    const float TabWidth = 190;

    /// <summary>Add the five tabs from left to right.</summary>
    public static TabBar TabBar(this INode parent, string name)
    {
        const float height = 188, line = 6, rise = 34;
        var o = new SceneObject(name, parent.Inside);
        (o.Box.AnchorMin, o.Box.AnchorMax, o.Box.Pivot) = (Vector2.Zero, Vector2.UnitX, new(0.5f, 0));
        (o.Box.SizeDelta, o.Box.Position) = (new(0, height), default);
        o.Panel("Line", Theme.Well, 0).Fill(0, -line, 0, height);
        o.Panel("Ground", Theme.White, 0);
        var bar = o.Add<TabBar>();
        bar.Marker = o.Block("Marker", Tone.Sun).At(0, -rise, TabWidth, 196);
        bar.Marker.Object.Active = false;
        bar.Group = o.Add<CvTabGroup>();
        return bar;
    }

    /// <summary>Some icons need another form on sun.</summary>
    public static MainTab Tab(this TabBar bar, string name, string text, string icon, string? selectedIcon = null)
    {
        // The number of tabs already joined picks the place, so the third call gets 445. A sixth
        // would throw, as there are five places.
        ReadOnlySpan<float> places = [20, 232, 445, 658, 870];
        var o = new SceneObject(name, bar.Object).At(places[bar.Tabs.Count], 0, TabWidth, bar.Box.Height);
        o.Add<HitArea>();
        var tab = o.Add<MainTab>();
        tab.DefaultState = o.Group("Default");
        tab.DefaultState.Icon("Icon", icon, 84).At((TabWidth - 84) / 2, 22);
        tab.Label = tab.DefaultState.Label("Label", text).At(4, 112, TabWidth - 8, 40);
        tab.SelectedState = o.Group("Selected");
        tab.SelectedState.Icon("Icon", selectedIcon ?? icon, 96).At((TabWidth - 96) / 2, -4);
        tab.SelectedLabel = tab.SelectedState.Text("Label", text, TextSize.Label).At(4, 98, TabWidth - 8, 40);
        // The dot hangs in the default state, so it is hidden while the tab is selected, yet
        // HasNews keeps its value.
        tab.Dot = tab.DefaultState.NewsDot("News").At(113, 13).Object;
        tab.HasNews = false;
        tab.Group = bar.Group;
        // Shows the default look without touching IsSelected or raising OnValueChanged.
        tab.SetState(false);
        bar.Join(tab);
        return tab;
    }

    /// <summary>A tomato dot with a white rim, for something new.</summary>
    public static Panel NewsDot(this INode parent, string name)
    {
        const float size = 34, rim = 5;
        // A radius of half the size, 17 of 34, makes the square a circle.
        var dot = parent.Panel(name, Theme.White, size / 2).Sized(size, size);
        dot.Panel("Dot", Tone.Tomato.Face, size / 2).Fill(rim, rim, rim, rim).BlocksPointer = false;
        dot.BlocksPointer = false;
        return dot.Pin(Alignment.UpperRight);
    }
}
