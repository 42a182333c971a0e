namespace Pictaro.Turns;

/// <summary>The colours that a player owns, in two rows, and the way to more of them.</summary>
public sealed class ColorSelectPanel : Component
{
    const int Columns = 8;
    const float Gap = 11, RowGap = 14;

    /// <summary>The ring of a chosen colour reaches over its field.</summary>
    const float Ring = 8;

    readonly List<ColorSwatch> swatches = [];
    ObjectPool colorSwatchItemPool = null!;
    SceneObject colorSwatchContainer = null!;
    ScrollView scroll = null!;

    public Color selectedColor { get; private set; } = Color.Black;

    public PushButton More { get; private set; } = null!;

    internal static ColorSelectPanel Build(INode card)
    {
        var panel = card.Object.Add<ColorSelectPanel>();
        var view = card.Group("Swatches").At(24 - Ring, 24 - Ring, Columns * (ColorSwatch.Width + Gap) - Gap + 2 * Ring,
            2 * ColorSwatch.Height + RowGap + 2 * Ring);
        view.Add<Clip>().Radius = Theme.InnerRadius + Ring;
        panel.colorSwatchContainer = view.Group("colorSwatchContainer");
        panel.scroll = view.Add<ScrollView>();
        (panel.scroll.Content, panel.scroll.Horizontal) = (panel.colorSwatchContainer, true);
        panel.colorSwatchItemPool = new(ColorSwatch.Build, 0,
            ObjectPool.CreatePoolContainer(card.Object, "swatch_pool"));
        panel.More = card.Button("More", "", Tone.Pale, ButtonSize.Small, "icon-plus").At(896, 24, 88, 252);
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
            var (page, place) = Math.DivRem(swatches.Count, 2 * Columns);
            var swatch = colorSwatchItemPool.GetObject<ColorSwatch>(colorSwatchContainer)!;
            swatch.At(Ring + (page * Columns + place % Columns) * (ColorSwatch.Width + Gap),
                Ring + place / Columns * (ColorSwatch.Height + RowGap));
            swatch.Init(color, onSelect);
            swatches.Add(swatch);
        }
        var columns = Math.Max(Columns, (colors.Count + 2 * Columns - 1) / (2 * Columns) * Columns);
        colorSwatchContainer.At(0, 0, columns * (ColorSwatch.Width + Gap) - Gap + 2 * Ring,
            2 * ColorSwatch.Height + RowGap + 2 * Ring);
        scroll.Enabled = colors.Count > 2 * Columns;
        if (selectedColor == Color.Black && colors.Count > 0) selectedColor = colors[0];
        Find(selectedColor)?.setClicked(true);
    }

    public void setColorSwatchSelected(Color color)
    {
        Find(selectedColor)?.setClicked(false);
        selectedColor = color;
        Find(color)?.setClicked(true);
    }

    ColorSwatch? Find(Color color) => swatches.Find(swatch => swatch.SwatchColor == color);
}
