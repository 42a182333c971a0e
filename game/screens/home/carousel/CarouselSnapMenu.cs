namespace Pictaro.Screens;

/// <summary>The cards at the top of the main page. They go round, and one of them is in front.</summary>
public sealed class CarouselSnapMenu : Component
{
    public const float CardHeight = 424, WideCard = 690, NarrowCard = 344;

    readonly List<CarouselItem> carouselItems = [];
    Carousel carousel = null!;
    SceneObject loadingIndicator = null!;
    bool isBrowsed;

    public int Count => carouselItems.Count;

    /// <summary>Where the player has moved the cards to, since they last came into view.</summary>
    public int? BrowsedPage => isBrowsed ? carousel.Page : null;

    /// <summary>While the first recommended players are looked for, a spinner stands in place of the cards.</summary>
    public bool IsLoading
    {
        set
        {
            loadingIndicator.Active = value;
            Object.Active = !value;
        }
    }

    public static CarouselSnapMenu Build(INode parent)
    {
        var carousel = parent.Carousel("Carousel", CardHeight).At(0, 0);
        carousel.IsEndless = true;
        carousel.Scroll.Object.Add<ScrollListener>();
        var menu = carousel.Object.Add<CarouselSnapMenu>();
        menu.carousel = carousel;
        menu.loadingIndicator = parent.Spinner("CarouselLoading").At(410, 152).Object;
        menu.IsLoading = false;
        carousel.PageChanged += menu.OnPageChange;
        carousel.Scroll.DragEnded += () => menu.isBrowsed = true;
        return menu;
    }

    public void ClearMenu()
    {
        carouselItems.Clear();
        carousel.Clear();
    }

    /// <summary>
    /// A wide card. The function puts its contents on it, and has the card's own click pressed by them.
    /// </summary>
    public void AddItemToCarousel(CarouselCardType type, Action<CarouselItem> build, Action<SurfacingPoints> clicked)
    {
        using var building = Scene.Build();
        var item = Add(type.ToString(), WideCard);
        item.Init(type, Count - 1, clicked);
        build(item);
    }

    /// <summary>Somebody to begin a game with.</summary>
    public void AddItemToCarousel(
        long playerId, string name, CardProperties? cardProperties, Action<long, string> clicked)
    {
        using var building = Scene.Build();
        var item = Add("Player" + Count, NarrowCard);
        item.Init(CarouselCardType.RECOMMENDED, Count - 1, playerId, name, clicked);
        RecommendedPlayersCarouselItem.Build(item, cardProperties);
    }

    public void SetFocusedCarouselItem(int page)
    {
        carousel.GoTo(page, instant: true);
        OnPageChange(page);
    }

    protected override void OnDisabled() => isBrowsed = false;

    /// <summary>
    /// Which way a card leans: the nearer half of the others one way on each side, the further half the other.
    /// </summary>
    static int Direction(int card, int page, int count) =>
        card == page ? 0 : Math.Sign(page - card) * (Math.Abs(card - page) <= count / 2 ? 1 : -1);

    void OnPageChange(int page)
    {
        foreach (var item in carouselItems)
            item.setFocused(item.pageIndex == page, Direction(item.pageIndex, page, Count));
    }

    /// <summary>Blocks stand upright and side by side, all at their own size.</summary>
    CarouselItem Add(string name, float width)
    {
        var item = carousel.Group(name).Sized(width, CardHeight).Add<CarouselItem>();
        item.Poses = CarouselPoses.Flat;
        carouselItems.Add(item);
        return item;
    }
}
