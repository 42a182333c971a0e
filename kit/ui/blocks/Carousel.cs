namespace Corvane.Ui;

/// <summary>Cards side by side, of which one at a time comes to rest at the left margin. Dots below say which.</summary>
public sealed class Carousel : Component
{
    /// <summary>Seconds for which a throw goes on, to find the card that it was meant for.</summary>
    const float Throw = 0.3f;

    int page;
    Tween? moving;

    public ScrollView Scroll { get; private set; } = null!;
    public PageDots Dots { get; private set; } = null!;
    public override SceneObject Inside => Scroll.Content!;

    public event Action<int>? PageChanged;

    /// <summary>The first card that is seen. The last ones share a page when they fit together.</summary>
    public int Page
    {
        get => page;
        private set
        {
            if (page == value) return;
            page = Dots.Page = value;
            PageChanged?.Invoke(value);
        }
    }

    /// <summary>Where the row lies on each page.</summary>
    float[] Stops
    {
        get
        {
            var end = MathF.Min(0, Scroll.Box.Width - Inside.Box.Width);
            return [.. Inside.Children.Where(card => card.Active).Select(card => MathF.Max(end, Theme.Margin - LeftOf(card))).Distinct()];
        }
    }

    /// <summary>To be called as well when cards have come or gone since the first frame.</summary>
    public void GoTo(int target, bool instant = false)
    {
        Layout.RebuildNow(Inside.Box);
        var stops = Stops;
        Dots.Count = stops.Length;
        if (stops.Length == 0) return;
        target = Math.Clamp(target, 0, stops.Length - 1);
        moving?.Kill();
        Scroll.Velocity = default;
        var box = Inside.Box;
        moving = Motion.Sheet.Play(this, x => box.Position = box.Position with { X = x }, box.Position.X, stops[target]);
        if (instant) moving.Finish();
        Page = target;
    }

    protected override void Started() => GoTo(page, instant: true);

    internal Carousel Bind(ScrollView scroll, PageDots dots)
    {
        (Scroll, Dots) = (scroll, dots);
        scroll.DragEnded += () => GoTo(Nearest(Inside.Box.Position.X + scroll.Velocity.X * Throw));
        scroll.Scrolled += _ => Page = Nearest(Inside.Box.Position.X);
        return this;
    }

    int Nearest(float x)
    {
        var stops = Stops;
        return Enumerable.Range(0, stops.Length).MinBy(i => MathF.Abs(stops[i] - x));
    }

    float LeftOf(SceneObject card) => card.Box.LocalPosition.X + card.Box.Rect.X - Inside.Box.Rect.X;
}

public static partial class Blocks
{
    /// <summary>As wide as the screen. Cards are added like to a list.</summary>
    public static Carousel Carousel(this INode parent, string name, float height)
    {
        const float dots = 18, above = 22, shadow = 20;
        var o = new SceneObject(name, parent.Inside).Sized(CanvasRoot.Width, height + above + dots);
        var list = o.List("Cards", 20, new(Theme.Margin, Theme.Margin, 0, shadow), horizontal: true).Fill(0, 0, 0, above + dots - shadow);
        return o.Add<Carousel>().Bind(list.Scroll, o.PageDots("Dots", 0).Pin(Alignment.LowerCenter));
    }
}
