namespace Corvane.Ui;

/// <summary>
/// Cards side by side, of which one at a time comes to rest at the left margin. Dots below say which.
/// </summary>
public sealed class Carousel : Component
{
    /// <summary>Seconds for which a throw goes on, to find the card that it was meant for.</summary>
    const float Throw = 0.3f;

    /// <summary>With fewer cards the player would see them change ends.</summary>
    const int FewestToGoRound = 6;

    int page;

    /// <summary>The row lies on its page. Cards that are hidden cannot be laid out.</summary>
    bool isPlaced;

    /// <summary>How many cards have gone from the left end to the right one.</summary>
    int turned;
    Tween? moving;

    public ScrollView Scroll { get; private set; } = null!;
    public PageDots Dots { get; private set; } = null!;
    public override SceneObject Inside => Scroll.Content!;

    public event Action<int>? PageChanged;

    /// <summary>The first card follows the last one, when there are enough of them.</summary>
    public bool IsEndless { get; set; }

    int Cards => Inside.Children.Count;
    bool GoesRound => IsEndless && Cards >= FewestToGoRound;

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
            return [.. Inside.Children.Where(card => card.Active)
                .Select(card => MathF.Max(end, Theme.Margin - LeftOf(card))).Distinct()];
        }
    }

    /// <summary>To be called as well when cards have come or gone since the first frame.</summary>
    public void GoTo(int target, bool instant = false)
    {
        isPlaced = IsRunning;
        if (!isPlaced)
        {
            Page = target;
            return;
        }
        Layout.RebuildNow(Inside.Box);
        MoveTo(GoesRound ? Centre(Wrap(target - turned)) : target, instant);
    }

    public void Clear()
    {
        moving?.Kill();
        turned = 0;
        foreach (var card in Inside.Children.ToArray()) card.DestroyNow();
    }

    protected override void LateUpdate()
    {
        if (!isPlaced) GoTo(page, instant: true);
    }

    internal Carousel Bind(ScrollView scroll, PageDots dots)
    {
        (Scroll, Dots) = (scroll, dots);
        scroll.DragEnded += () => MoveTo(Nearest(Inside.Box.Position.X + scroll.Velocity.X * Throw), instant: false);
        scroll.Scrolled += _ => Page = Wrap(Nearest(Inside.Box.Position.X) + turned);
        return this;
    }

    void MoveTo(int stop, bool instant)
    {
        var stops = Stops;
        Dots.Count = GoesRound ? Cards : stops.Length;
        if (stops.Length == 0) return;
        stop = Math.Clamp(stop, 0, stops.Length - 1);
        moving?.Kill();
        Scroll.Velocity = default;
        var box = Inside.Box;
        moving = Motion.Sheet.Play(this, x => box.Position = box.Position with { X = x }, box.Position.X, stops[stop]);
        Page = Wrap(stop + turned);
        if (GoesRound && stop != Middle) moving.Then(() => GoTo(page));
        if (instant) moving.Finish();
    }

    int Middle => (Cards - 1) / 2;

    /// <summary>
    /// Takes cards from one end to the other until this one is in the middle. What is seen stays where it is.
    /// </summary>
    int Centre(int place)
    {
        var card = Inside.Children[place];
        var before = LeftOf(card);
        var steps = Wrap(place - Middle);
        for (var i = 0; i < steps; i++) Inside.Children[0].MoveToFront();
        turned = Wrap(turned + steps);
        Layout.RebuildNow(Inside.Box);
        Inside.Box.Position += new Vector2(before - LeftOf(card), 0);
        return Middle;
    }

    int Wrap(int place) => Cards == 0 ? 0 : (place % Cards + Cards) % Cards;

    int Nearest(float x)
    {
        var stops = Stops;
        return Enumerable.Range(0, stops.Length).DefaultIfEmpty()
            .MinBy(i => MathF.Abs(stops.ElementAtOrDefault(i) - x));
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
        var list = o.List("Cards", 20, new(Theme.Margin, Theme.Margin, 0, shadow), horizontal: true)
            .Fill(0, 0, 0, above + dots - shadow);
        return o.Add<Carousel>().Bind(list.Scroll, o.PageDots("Dots", 0).Pin(Alignment.LowerCenter));
    }
}
