namespace Pictaro.Turns;

/// <summary>The colours that a player owns, in two rows, and the way to more of them.</summary>
public sealed class ColorSelectPanel : Component
{
    const int Columns = 8, PageSize = 2 * Columns;
    const float Gap = 11, RowGap = 14;

    /// <summary>The ring of a chosen colour reaches over its field.</summary>
    const float Ring = 8;

    const float PageWidth = Columns * (ColorSwatch.Width + Gap) - Gap + 2 * Ring;

    readonly List<ColorSwatch> swatches = [];
    ObjectPool colorSwatchItemPool = null!;
    SceneObject colorSwatchContainer = null!;
    ScrollView scroll = null!;
    PushButton next = null!;
    int pages;

    public Color selectedColor { get; private set; } = Color.Black;

    public PushButton More { get; private set; } = null!;

    internal static ColorSelectPanel Build(INode card)
    {
        var panel = card.Object.Add<ColorSelectPanel>();
        var view = card.Group("Swatches").At(24 - Ring, 24 - Ring, PageWidth, 2 * ColorSwatch.Height + RowGap + 2 * Ring);
        view.Add<Clip>().Radius = Theme.InnerRadius + Ring;
        panel.colorSwatchContainer = view.Group("colorSwatchContainer");
        panel.scroll = view.Add<ScrollView>();
        (panel.scroll.Content, panel.scroll.Horizontal) = (panel.colorSwatchContainer, true);
        panel.colorSwatchItemPool = new(ColorSwatch.Build, 0,
            ObjectPool.CreatePoolContainer(card.Object, "swatch_pool"));
        panel.next = card.Button("Next", "", Tone.Pale, ButtonSize.Small, "icon-next", panel.TurnPage);
        panel.next.At(896, 24, 88, ColorSwatch.Height);
        panel.More = card.Button("More", "", Tone.Pale, ButtonSize.Small, "icon-plus");
        return panel;
    }

    /// <summary>Lays out the colours anew. Who begins draws in the first one.</summary>
    public void CreateColorSwatches(IReadOnlyList<Color> colors, Action<Color> onSelect)
    {
        colorSwatchItemPool.ReturnAllObjectsToPool();
        swatches.Clear();
        foreach (var color in colors)
        {
            // Sixteen fill the card; then it goes on to the right.
            var (page, place) = Math.DivRem(swatches.Count, PageSize);
            var swatch = colorSwatchItemPool.GetObject<ColorSwatch>(colorSwatchContainer)!;
            swatch.At(page * PageWidth + Ring + place % Columns * (ColorSwatch.Width + Gap),
                Ring + place / Columns * (ColorSwatch.Height + RowGap));
            swatch.Init(color, onSelect);
            swatches.Add(swatch);
        }
        pages = Math.Max(1, (colors.Count + PageSize - 1) / PageSize);
        colorSwatchContainer.At(0, 0, pages * PageWidth, 2 * ColorSwatch.Height + RowGap + 2 * Ring);
        scroll.Enabled = next.Object.Active = pages > 1;
        // With two pages a double click would come back to the first.
        next.TakesQuickClicks = pages > 2;
        var top = 24 + (pages > 1 ? ColorSwatch.Height + RowGap : 0);
        More.At(896, top, 88, 24 + 2 * ColorSwatch.Height + RowGap - top);
        if (selectedColor == Color.Black && colors.Count > 0) selectedColor = colors[0];
        Find(selectedColor)?.setClicked(true);
    }

    public void setColorSwatchSelected(Color color)
    {
        Find(selectedColor)?.setClicked(false);
        selectedColor = color;
        Find(color)?.setClicked(true);
    }

    /// <summary>After the last one comes the first.</summary>
    void TurnPage()
    {
        var page = (int)MathF.Round(scroll.NormalizedPosition.X * (pages - 1));
        scroll.NormalizedPosition = new((page + 1) % pages / (float)(pages - 1), 1);
    }

    ColorSwatch? Find(Color color) => swatches.Find(swatch => swatch.SwatchColor == color);
}
