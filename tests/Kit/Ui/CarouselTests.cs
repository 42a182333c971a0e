/*
 * Drives carousels through a HeadlessHost with drags, clicks and the wheel, and compares the page
 * they report with where the cards really lie. A first Step or Advance lets the layout settle
 * before input begins. After a drag the clock runs on for a second so that the row can come to
 * rest, except where a press has to meet it in motion.
 */
using System.Numerics;
using Corvane.Ui;
using Vaelo;

namespace Kit.Tests.Ui;

public class CarouselTests
{
    [Fact]
    public void Cards_come_to_rest_one_by_one()
    {
        using var host = new HeadlessHost();
        var carousel = CanvasRoot.Root.Carousel("Carousel", 400).At(0, 200);
        foreach (var width in new[] { 690, 690, 344, 344 }) carousel.Panel("Card", Theme.White).Sized(width, 400);
        host.Step();
        var pages = new List<int>();
        // Pages expected from the drags: 140 units in 0.1 s turn to page 1, 200 in a second fall
        // back, 500 in a second turn to page 2, and the last throw has nowhere to go.
        carousel.PageChanged += pages.Add;

        // A short throw, a slow drag that is not far enough, one that is, and one against the end.
        Drag(0.1, 700, 560);
        Drag(1, 700, 500);
        Drag(1, 900, 400);
        Drag(0.1, 900, 100);
        Assert.Equal([1, 2], pages);
        // Four cards give three pages, because the two narrow ones share the last.
        Assert.Equal((3, 2), (carousel.Dots.Count, carousel.Dots.Page));
        // At the end the last card rests against the right margin; on other pages the page's card
        // stands at the left one.
        Assert.Equal(CanvasRoot.Rect.XMax - Theme.Margin, carousel.Inside.Children[3].Box.GetWorldRect().XMax, 1f);

        carousel.GoTo(1);
        host.Advance(1);
        Assert.Equal(CanvasRoot.Rect.X + Theme.Margin, carousel.Inside.Children[1].Box.GetWorldRect().X, 1f);

        void Drag(double seconds, float from, float to)
        {
            host.Drag(seconds, new Vector2(from, 400), new Vector2(to, 400));
            host.Advance(1);
        }
    }

    [Fact]
    public void Whoever_stops_the_row_in_its_course_presses_no_card()
    {
        using var host = new HeadlessHost();
        var carousel = CanvasRoot.Root.Carousel("Carousel", 400).At(0, 200);
        var pressed = 0;
        for (var i = 0; i < 6; i++)
            carousel.CardButton("Card", Tone.Cobalt, 690, 400, clicked: () => pressed++);
        host.Step();
        host.Drag(0.1, new Vector2(900, 400), new Vector2(500, 400));
        host.Advance(0.1);
        // The row is still moving 0.1 s after the throw, so this click only stops it. The same
        // click at rest, below, counts, which proves that a card lies there.
        host.Click(540, 400);
        host.Advance(1);
        Assert.Equal(0, pressed);
        host.Click(540, 400);
        Assert.Equal(1, pressed);
    }

    /// <summary>Two fingers on a trackpad turn a wheel in both directions.</summary>
    [Theory]
    [InlineData(0.1f, -1, true)]
    [InlineData(1, -0.1f, false)]
    public void A_page_scrolls_under_a_row_as_its_player_means_it(float right, float up, bool movesPage)
    {
        using var host = new HeadlessHost();
        var page = CanvasRoot.Root.List("Page").Fill();
        var carousel = page.Carousel("Carousel", 400);
        // Both get more cards than fit, so either could scroll and the result depends on the
        // direction of the wheel alone.
        foreach (var parent in new INode[] { carousel, page })
            for (var i = 0; i < 6; i++) parent.Panel("Card", Theme.White).Sized(690, 400);
        host.Step();
        var (row, list) = (carousel.Inside.Box.Position, page.Inside.Box.Position);
        // Feed counts height from the bottom, so this point is 200 below the top, over the
        // carousel.
        PointerInput.Feed(PointerAction.Wheel, new(540, CanvasRoot.Height - 200), wheel: new(right, up));
        host.Advance(1);
        Assert.Equal((!movesPage, movesPage),
            (row != carousel.Inside.Box.Position, list != page.Inside.Box.Position));
    }

    [Fact]
    public void Cards_that_are_exchanged_while_nobody_sees_them_lie_in_their_place()
    {
        using var host = new HeadlessHost();
        var page = CanvasRoot.Root.Group("Page");
        var carousel = page.Carousel("Carousel", 400).At(0, 200);
        carousel.IsEndless = true;
        // The first cards are laid out while visible, so that stale positions exist which the
        // exchanged ones could wrongly inherit.
        Fill();
        host.Advance(0.1);
        page.Active = false;
        carousel.Clear();
        var cards = Fill();
        carousel.GoTo(4, instant: true);
        host.Advance(0.1);
        page.Active = true;
        // One frame has to be enough: the position is compared without tolerance, so a row still
        // gliding to page 4 would fail.
        host.Step();
        Assert.Equal((4, CanvasRoot.Rect.X + Theme.Margin), (carousel.Page, cards[4].Box.GetWorldRect().X));

        SceneObject[] Fill() =>
            [.. Enumerable.Range(0, 6).Select(_ => carousel.Panel("Card", Theme.White).Sized(344, 400).Object)];
    }

    [Theory]
    [InlineData(-300, 1)]
    [InlineData(300, 5)]
    public void An_endless_one_goes_round(float drag, int step)
    {
        using var host = new HeadlessHost();
        var carousel = CanvasRoot.Root.Carousel("Carousel", 400).At(0, 200);
        carousel.IsEndless = true;
        var cards = Enumerable.Range(0, 6).Select(_ => carousel.Panel("Card", Theme.White).Sized(344, 400)).ToArray();
        host.Advance(0.1);
        // Eight turns over six cards cross the seam. Forwards the sixth gives 6 % 6 = 0; backwards
        // a step of 5 is one page back, since 5 % 6 = 5 and 10 % 6 = 4.
        for (var i = 1; i <= 8; i++)
        {
            host.Drag(2, new Vector2(540, 400), new Vector2(540 + drag, 400));
            host.Advance(1);
            Assert.Equal(i * step % 6, carousel.Dots.Page);
            Assert.Equal(CanvasRoot.Rect.X + Theme.Margin, cards[carousel.Page].Box.GetWorldRect().X, 1f);
        }
    }
}
