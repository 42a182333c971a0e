namespace Corvane.Ui;

/// <summary>
/// Icons, texts and small blocks side by side. What has no opinion of its own keeps the size it was given. When the row
/// is too narrow its texts step down together through the sizes of the theme; if even that is too wide, the icons go,
/// never the text.
/// </summary>
public sealed class Row : CvHorizontalLayoutGroup
{
    float scale = 1;
    float squeeze = 1;

    public override void MeasureHorizontal()
    {
        (scale, squeeze) = (1, 1);
        foreach (var child in Object.Children)
            if (child.Get<CvImage>() is { Enabled: false } icon)
                icon.Enabled = true;
        base.MeasureHorizontal();
    }

    public override void SetHorizontal()
    {
        if (!Fits() && Texts().Any())
        {
            if (!StepDown())
            {
                foreach (var child in Items.ToArray())
                {
                    if (child.Owner.Get<CvImage>() is not { } icon) continue;
                    icon.Enabled = false;
                    LeaveOut(child);
                }
                if (!StepDown()) Squeeze();
            }
        }
        base.SetHorizontal();
    }

    protected override (float Min, float Preferred, float Flexible) SizesOf(Box child, int axis)
    {
        if (child.Owner.Get<TextGraphic>() is { } text)
            return axis == 1 ? (0, text.Size, 1) : (0, WidthOf(text), 0);
        var size = Natural.Size(child, axis);
        // A row within gives way, and its texts step down in their turn.
        var isRow = axis == 0 && child.Owner.Get<Row>() != null;
        return (isRow ? 0 : size, size, 0);
    }

    bool Fits()
    {
        CalcAlongAxis(0, false);
        return PreferredWidth <= Box.Width + 0.5f;
    }

    /// <summary>Finds the first size at which all fits, from the wished one down.</summary>
    bool StepDown()
    {
        scale = 1;
        if (Fits()) return true;
        var largest = Texts().Max(static text => text.Size);
        foreach (var smaller in TextSize.Steps)
        {
            if (smaller >= largest) continue;
            scale = smaller / largest;
            if (Fits()) return true;
        }
        return false;
    }

    /// <summary>No translation should get here, but one that does is still read better small than cut.</summary>
    void Squeeze()
    {
        var texts = Texts().Sum(WidthOf);
        squeeze = MathF.Max(0.1f, 1 - (PreferredWidth - Box.Width) / texts);
        foreach (var text in Texts()) text.ShrinkTo = [.. TextSize.Steps, MathF.Floor(text.Size * ScaleOf(text))];
        CalcAlongAxis(0, false);
    }

    IEnumerable<TextGraphic> Texts() =>
        Items.Select(static child => child.Owner.Get<TextGraphic>()).OfType<TextGraphic>();

    float WidthOf(TextGraphic text) => MathF.Ceiling(text.PreferredWidth * ScaleOf(text));

    /// <summary>The same step for all texts, but none smaller than the last resort.</summary>
    float ScaleOf(TextGraphic text) =>
        squeeze * (scale == 1 ? 1 : MathF.Max(scale, MathF.Min(1, TextSize.LastResort / text.Size)));
}

/// <summary>
/// Things below each other, each as wide as the column. What has no opinion of its own keeps the height it was given.
/// </summary>
public sealed class Column : CvVerticalLayoutGroup
{
    protected override (float Min, float Preferred, float Flexible) SizesOf(Box child, int axis)
    {
        if (axis == 0) return base.SizesOf(child, axis);
        var height = child.Owner.Get<TextGraphic>() is not { } text ? Natural.Size(child, axis)
            : text.Wrap ? text.PreferredHeight : text.Size * text.LineHeight;
        return (height, height, 0);
    }
}

static class Natural
{
    /// <summary>The size a block was given, unless it follows what it holds.</summary>
    public static float Size(Box box, int axis)
    {
        var o = box.Owner;
        var follows = o.Get<LayoutGroup>() != null
            || (axis == 0 && o.Get<PushButton>() != null)
            || (o.Get<LayoutElement>() is { } wish && (axis == 0 ? wish.PreferredWidth : wish.PreferredHeight) >= 0);
        return follows ? Layout.Preferred(box, axis) : axis == 0 ? box.Width : box.Height;
    }
}
