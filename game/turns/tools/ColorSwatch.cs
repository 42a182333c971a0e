/*
 * Builds, fills and paints one field of the palette. Build makes a blank swatch for a pool, so
 * Init has to set colour, callback and mark anew whenever one is taken out. A click marks the
 * swatch, hands its colour to OnSelect and counts it; the mark of the former swatch is not touched
 * here, and has to be removed by whoever holds them all.
 */
namespace Pictaro.Turns;

/// <summary>A colour to choose. The chosen one lies in a ring and has a tick.</summary>
public sealed class ColorSwatch : CvButton
{
    public const float Width = 98, Height = 119;

    SwatchGraphic colorImage = null!;
    CvImage tick = null!;

    public Action<Color>? OnSelect { get; set; }
    public Color SwatchColor { get; private set; }
    public uint ColorValue => Utils.ColorValue(SwatchColor);

    public static SceneObject Build(SceneObject parent)
    {
        var swatch = new SceneObject("ColorSwatch", parent).Sized(Width, Height).Add<ColorSwatch>();
        swatch.colorImage = swatch.Object.Add<SwatchGraphic>();
        swatch.tick = swatch.Icon("Tick", "icon-check", 52, Theme.White);
        swatch.OnPointerUpEvent.AddListener(swatch.OnClick);
        return swatch.Object;
    }

    public void Init(Color color, Action<Color> onSwatchSelect)
    {
        OnSelect = onSwatchSelect;
        InitWithColor(color);
        setClicked(false);
    }

    public void InitWithColor(Color color)
    {
        SwatchColor = color;
        colorImage.Color = color;
        // The weighted brightness decides the tick: pure yellow gives 0.3 + 0.59 = 0.89 and a dark
        // one, pure red only 0.3 and a white one.
        tick.Color = 0.3f * color.R + 0.59f * color.G + 0.11f * color.B > 0.6f ? Theme.Ink : Theme.White;
    }

    public void setClicked(bool chosen) => tick.Object.Active = colorImage.IsChosen = chosen;

    void OnClick()
    {
        setClicked(true);
        OnSelect?.Invoke(SwatchColor);
        var c = SwatchColor;
        // Invariant, so that decimals have a point in every locale, as in RGBA(1.000, 0.500,
        // 0.000, 1.000).
        var text = FormattableString.Invariant($"RGBA({c.R:F3}, {c.G:F3}, {c.B:F3}, {c.A:F3})");
        CvTrackManager.Instance.LogCounter("drawing", 1, "select_color", "select", "", text);
    }
}

sealed class SwatchGraphic : StyledGraphic
{
    const float InkRing = 7, WhiteRing = 6, Edge = Theme.SmallEdge;

    bool isChosen;

    public bool IsChosen { get => isChosen; set => Set(ref isChosen, value); }

    protected override void Paint(Painter p)
    {
        if (isChosen)
        {
            // Each shape covers the middle of the one before, which leaves an ink ring of 7
            // outside the field and a white one of 6 inside.
            p.RoundRect(p.Rect.Grow(InkRing), Theme.InnerRadius + InkRing, Theme.Ink);
            p.RoundRect(p.Rect, Theme.InnerRadius, Theme.White);
            p.RoundRect(p.Rect.Grow(-WhiteRing), Theme.InnerRadius - WhiteRing, Color);
            return;
        }
        // White would not be seen on a white card.
        var isWhite = Color.R + Color.G + Color.B > 2.9f;
        p.Block(p.Rect, Theme.InnerRadius, Edge, Color, isWhite ? Theme.Well : Color.Lerp(Color, Theme.Ink, 0.25f));
        if (isWhite) p.RoundRectLine(p.Rect, Theme.InnerRadius, Theme.NarrowLine, Theme.Well);
    }
}
