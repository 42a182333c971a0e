namespace Corvane.Ui;

/// <summary>The top of the main pages: who plays, the level, what the player owns, and the settings.</summary>
public sealed class TopBar : Component
{
    public Portrait Picture { get; internal set; } = null!;

    /// <summary>The picture opens the profile.</summary>
    public CvButton Profile { get; internal set; } = null!;
    public TextGraphic Level { get; internal set; } = null!;
    public ProgressBar LevelBar { get; internal set; } = null!;
    public Amount Coins { get; internal set; } = null!;
    public Amount Bombs { get; internal set; } = null!;
    public PushButton Settings { get; internal set; } = null!;
}

/// <summary>The top of a page that is left by going back.</summary>
public sealed class PageTop : Component
{
    public PushButton Back { get; internal set; } = null!;
    public TextGraphic Title { get; internal set; } = null!;
}

public static partial class Blocks
{
    public static TopBar TopBar(this INode parent, string name)
    {
        const float height = 128, settings = 104;
        var o = new SceneObject(name, parent.Inside).At(0, 28, CanvasRoot.Width, height);
        var bar = o.Add<TopBar>();
        bar.Picture = o.Portrait("Picture", height).At(Theme.Margin, 0);
        bar.Picture.Object.Add<HitArea>();
        bar.Profile = bar.Picture.Object.Add<CvButton>();
        bar.Level = o.Text("Level", "", TextSize.Text, align: Alignment.MiddleLeft).At(182, 20, 236, 40);
        bar.LevelBar = o.ProgressBar("LevelBar", 0).At(182, 70, 236);
        bar.Settings = o.IconButton("Settings", "icon-settings")
            .At(CanvasRoot.Width - Theme.Margin - settings, 18, settings, settings);
        // The chips keep to the right, however long their numbers are.
        var chips = o.Row("Chips", 18, Alignment.MiddleRight).At(430, 20, 492, 88);
        bar.Coins = chips.Chip("Coins", "coin", "");
        bar.Bombs = chips.Chip("Bombs", "bomb", "");
        return bar;
    }

    public static PageTop PageTop(this INode parent, string name, string title)
    {
        var o = new SceneObject(name, parent.Inside).At(0, 28, CanvasRoot.Width, 112);
        var top = o.Add<PageTop>();
        top.Back = o.IconButton("Back", "icon-back").At(Theme.Margin, 0);
        top.Title = o.Text("Title", title, TextSize.Title, align: Alignment.MiddleLeft).At(172, 6, 740, 100);
        return top;
    }
}
