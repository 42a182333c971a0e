/*
 * Paints a centred row of dots whose total width stays the same whichever page is current.
 */
namespace Corvane.Ui;

/// <summary>One dot for each page; the current one is long.</summary>
public sealed class PageDots : StyledGraphic
{
    const float Size = 18, Current = 52, Gap = 14;

    int count = 1;
    int page;

    public int Count { get => count; set => Set(ref count, value); }
    public int Page { get => page; set => Set(ref page, value); }

    protected override void Paint(Painter p)
    {
        // One dot is long: three pages take 2 * 32 + 52 = 116, so in a width of 200 the row starts
        // at 42.
        var x = (p.Rect.Width - (count - 1) * (Size + Gap) - Current) / 2;
        var y = (p.Rect.Height - Size) / 2;
        for (var i = 0; i < count; i++)
        {
            var width = i == page ? Current : Size;
            p.RoundRect(new(x, y, width, Size), Size / 2, i == page ? Theme.Ink : Theme.Dot);
            x += width + Gap;
        }
    }
}
