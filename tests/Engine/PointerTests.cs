/*
 * Tests which objects hear of a press, a drag, a drop or a selection, and when a click is held
 * back because what lies under it has only just come. The constructor lays out a small scene, and
 * Area adds more to it. The nested components write what they are told to the shared log, and the
 * tests compare or count its entries. Input goes in by PointerInput.Feed, by the InputQueue that a
 * frame empties, or by the host's clicks. Feed counts y up from the bottom of 1920, while boxes
 * count it down from the top.
 */
using System.Numerics;

namespace Vaelo.Tests;

public sealed class PointerTests : IDisposable
{
    /// <summary>
    /// Is static because components are made by Add without an argument and so have no way to reach
    /// the test. Tests of one class run one after another, and the constructor empties it for the
    /// next.
    /// </summary>
    static readonly List<string> log = [];
    readonly HeadlessHost host = new();

    /// <summary>
    /// A list of 400 x 400 with a button of 100 x 100 in its corner; beside it a drawing area and a place to drop
    /// things on.
    /// </summary>
    public PointerTests()
    {
        log.Clear();
        // The pointer is shared by the whole process, so it is taken off the screen before the new
        // scene is built.
        PointerInput.Feed(PointerAction.Leave, default);
        var list = Area<DragNoted>("list", 0, 0, 400, 400);
        var button = Area<ButtonNoted>("button", 0, 0, 100, 100);
        button.SetParent(list);
        // A place is relative to the parent, so it is given again once the button has one. The
        // button takes clicks but no drags, and the list takes drags but no clicks.
        button.Box.Place(0, 0, 100, 100);
        Area<InkNoted>("paper", 500, 0, 100, 100);
        Area<DropNoted>("bin", 700, 0, 100, 100);
    }

    public void Dispose() => host.Dispose();

    // Positions are design coordinates: x to the right, y down from the top.
    [Theory]
    [InlineData("down 50 50, up 50 50", "+button, down button, up button, click button")]
    [InlineData("down 50 50, move 50 90, up 50 90", "+button, down button, up button, click button")]
    [InlineData("down 50 50, move 50 110, up 50 50",
        "+button, down button, -button, up button, begin list, drag list, +button, end list")]
    [InlineData("down 90 50, move 110 50, up 110 50", "+button, down button, -button, up button")]
    [InlineData("down 90 50, move 110 50, move 90 50, up 90 50",
        "+button, down button, -button, +button, up button, click button")]
    [InlineData("down 550 50, move 551 50, up 551 50", "begin paper, drag paper, end paper")]
    [InlineData("down 200 200, move 750 50, up 750 50, move 200 200", "begin list, drag list, drop bin, end list")]
    [InlineData("move 50 50, leave 0 0, move 50 50", "+button, -button, +button")]
    [InlineData("down 50 50, away, up 50 50", "+button, down button, -button, up button, +button")]
    [InlineData("down 50 50, down 60 50", "+button, down button, -button, up button, +button, down button")]
    [InlineData("down 200 200, move 750 50, away, move 200 200", "begin list, drag list, end list")]
    public void A_track_gives_these_notices(string track, string expected)
    {
        // Down at y 50 and on to 90 still ends in a click. On to 110, which is 60 away, the list
        // takes over: the button hears exit and up but no click, and the list begins to drag. The
        // paper drags after a single pixel. A drop is told before the end of the drag, and losing
        // the window ends a drag without a drop.
        foreach (var step in track.Split(", "))
        {
            if (step == "away")
            {
                // Another window comes to the front.
                host.SetFocused(false);
                // The loss of focus is worked off in a frame, so one has to pass before the next
                // step of the track.
                host.Step();
                continue;
            }
            var words = step.Split(' ');
            // Turns y round, so 50 from the top is fed as 1870. Both numbers are read for each
            // action, which is why "leave" carries 0 0.
            PointerInput.Feed(Enum.Parse<PointerAction>(words[0], true),
                new(float.Parse(words[1]), 1920 - float.Parse(words[2])));
        }
        Assert.Equal(expected, string.Join(", ", log));
    }

    [Fact]
    public void The_second_half_of_a_double_click_presses_nothing_new_and_leaves_it_the_keys()
    {
        host.Click(50, 50);
        // The page comes between two clicks at the same place, with no time passed in between. The
        // second must neither press it nor take the selection from the field.
        Area<ButtonNoted>("page", 0, 0, 300, 300);
        var field = Area<SelectNoted>("field", 900, 0, 100, 100);
        PointerInput.Select(field);
        log.Clear();
        host.Click(50, 50);
        Assert.DoesNotContain("click page", log);
        Assert.Equal(field, PointerInput.Selected);
        // These two count because they are 200 away from the earlier clicks, and the last one
        // because half a second has passed. That makes three.
        host.Click(250, 50);
        host.Click(250, 50);
        host.Advance(0.5);
        host.Click(50, 50);
        Assert.Equal(3, log.Count(notice => notice == "click page"));
    }

    [Fact]
    public void A_list_that_has_come_under_a_click_can_be_pulled_but_not_pressed()
    {
        host.Click(50, 50);
        var page = Area<ScrollView>("page", 0, 0, 300, 300);
        var content = Area<ButtonNoted>("content", 0, 0, 300, 900);
        content.SetParent(page);
        page.Get<ScrollView>()!.Content = content;
        log.Clear();
        host.Click(50, 50);
        Assert.DoesNotContain("click content", log);
        // The press after this is a drag at the same place: it may move the content, though the
        // click before it was not passed on.
        var top = content.Box.Position.Y;
        host.Drag(0.1, new(50, 50), new(50, -150));
        Assert.NotEqual(top, content.Box.Position.Y);
    }

    [Theory]
    [InlineData("button", 7)]
    [InlineData("card", 3)]
    public void A_page_that_comes_under_quick_clicks_waits_for_the_hand_to_stop(string name, int expected)
    {
        Scene.Current.Find("list")!.Add<Page>();
        // Four clicks in a steady rhythm land on the button of the list, which is made a page for
        // this. The new page then comes under a hand that is already clicking.
        for (var click = 0; click < 4; click++) Quickly();
        Area<Page>("page", 0, 0, 300, 300);
        log.Clear();
        var card = Area<ButtonNoted>(name, 0, 0, 100, 100);
        card.SetParent(Scene.Current.Find("page")!);
        card.Box.Place(0, 0, 100, 100);
        // Of nine more clicks, seven count on an object that is also named "button", but three on
        // one named "card". The name is the one thing in which the two cases differ.
        for (var click = 0; click < 9; click++) Quickly();
        Assert.Equal(expected, log.Count(notice => notice == "click " + name));

        void Quickly()
        {
            host.Click(50, 50);
            host.Advance(0.15);
        }
    }

    [Theory]
    [InlineData(false, 0.3, 2)]
    [InlineData(true, 0.3, 0)]
    [InlineData(true, 0.8, 1)]
    [InlineData(true, 1.1, 3)]
    [InlineData(true, 1.1, 2, true)]
    public void A_page_is_in_sight_under_a_tutorials_shade_but_not_under_its_words(
        bool isOnWords, double pause, int expected, bool isPaid = false)
    {
        var page = Area<Page>("page", 0, 0, 300, 300);
        page.Add<ButtonNoted>();
        if (isPaid) page.Add<PaidAtOnce>();
        var tutorial = Area<ButtonNoted>("tutorial", 0, 0, 300, 300);
        if (isOnWords) tutorial.Add<Words>();
        // This click lands on the tutorial, which then goes and uncovers the page. Under the mere
        // shade two of three clicks count at pauses of 0.3 seconds. Under words none do, at 0.8
        // seconds one does, and at 1.1 all three do, or two if the page is paid at once.
        host.Click(50, 50);
        tutorial.Destroy();
        log.Clear();
        for (var click = 0; click < 3; click++)
        {
            host.Advance(pause);
            host.Click(50, 50);
        }
        Assert.Equal(expected, log.Count(notice => notice == "click page"));
    }

    /// <summary>Where the button of a popup was, that whoever clicks on has not seen go.</summary>
    [Theory]
    [InlineData(0, 0.8, 4)]
    [InlineData(0, 0.8, 1, true)]
    [InlineData(0, 2.1, 5, true)]
    [InlineData(2.2, 0.5, 4)]
    [InlineData(2.2, 1.1, 5)]
    [InlineData(0, 0.8, 4, false, 70)]
    [InlineData(0, 0.8, 5, true, 70)]
    [InlineData(0, 0.8, 5, false, 200)]
    [InlineData(2.2, 0.5, 5, false, 70)]
    public void Prices_that_have_come_are_not_paid_by_a_hand_that_goes_on_as_before(
        double coming, double pause, int expected, bool isUncovered = false, int apart = 0)
    {
        var offer = Area<Offer>("offer", 0, 0, 300, 300);
        var price = Area<ButtonNoted>("price", 0, 0, 300, 300);
        price.SetParent(offer);
        price.Add<PaidAtOnce>();
        var popup = Area<ButtonNoted>("popup", 0, 0, 300, 300);
        host.Click(50, 50);
        popup.Destroy();
        // The offer has been there from the start, but ShownAt says when it came into sight. With
        // a coming of 2.2 seconds there is thus a gap between the click on the popup and the
        // prices.
        host.Advance(coming);
        (offer.Get<Offer>()!.ShownAt, offer.Get<Offer>()!.IsUncovered) = (Engine.RealTime, isUncovered);
        for (var click = 0; click < 5; click++)
        {
            host.Advance(pause);
            // With pauses of 0.8 seconds at the same place, one of five clicks is held back, or
            // four if the offer was uncovered. If the hand has moved by 70, an uncovered offer
            // takes all five. By 200, so does one that was not uncovered.
            host.Click(50 + apart, 50);
        }
        // The click on the popup is logged under the popup's own name, so the log needs no
        // clearing before the count.
        Assert.Equal(expected, log.Count(notice => notice == "click price"));
    }

    /// <summary>Escape may have closed what the click was for.</summary>
    [Theory]
    [InlineData(0.2, 0)]
    [InlineData(0.4, 1)]
    public void Nobody_pays_what_he_cannot_have_seen(double pause, int expected)
    {
        var offer = Area<Offer>("offer", 0, 0, 300, 300);
        offer.Add<ButtonNoted>();
        offer.Add<PaidAtOnce>();
        // No click came before, so the time since the offer was shown decides alone: 0.2 seconds
        // are too few, 0.4 are enough.
        offer.Get<Offer>()!.ShownAt = Engine.RealTime;
        host.Advance(pause);
        host.Click(50, 50);
        Assert.Equal(expected, log.Count(notice => notice == "click offer"));
    }

    [Fact]
    public void A_page_is_in_sight_beside_a_part_of_it()
    {
        var page = Area<Page>("page", 0, 0, 300, 300);
        Within(Area<Page>("part", 0, 0, 300, 50), 0);
        Within(Area<ButtonNoted>("tab", 0, 50, 300, 50), 50);
        // The two clicks are 4 apart, on either side of the border at 50. The first falls on a
        // part that is a page itself, yet the tab of the page around it answers 0.7 seconds later.
        host.Click(50, 48);
        host.Advance(0.7);
        host.Click(50, 52);
        Assert.Contains("click tab", log);

        // Places the area anew, as its place now counts from the page.
        void Within(SceneObject area, float y)
        {
            area.SetParent(page);
            area.Box.Place(0, y, 300, 50);
        }
    }

    /// <summary>The screen is lit for whoever comes from another window.</summary>
    [Theory]
    [InlineData("here", 51, 0)]
    [InlineData("here", 250, 1)]
    [InlineData("in another window", 51, 1)]
    [InlineData("at the keys of another window", 51, 1)]
    public void A_click_that_may_only_light_a_dark_screen_pays_nothing(string hand, float place, int expected)
    {
        Area<ButtonNoted>("price", 0, 0, 300, 300).Add<PaidAtOnce>();
        host.Click(50, 50);
        if (hand == "in another window") InputQueue.Feed(PointerAction.Leave);
        if (hand == "at the keys of another window") host.SetFocused(false);
        // Twenty minutes without input, after which the screen may be dark. A click at nearly the
        // old place is then held back, but not one 200 away, nor one from a hand that had left the
        // window or its keys.
        host.Advance(1200);
        log.Clear();
        // Changes something in one case alone, where the focus had been taken away. In the others
        // the window still has it.
        host.SetFocused(true);
        host.Click(place, 50);
        Assert.Equal(expected, log.Count(notice => notice == "click price"));
        // The held click has woken the screen, so the next one pays in each case, and the count
        // rises by one.
        host.Advance(1.5);
        host.Click(place, 50);
        Assert.Equal(expected + 1, log.Count(notice => notice == "click price"));
    }

    [Fact]
    public void A_circle_within_one_frame_stays_round()
    {
        InputQueue.Feed(PointerAction.Down, new(590, 1870));
        for (var i = 0; i <= 500; i++)
        {
            var (sin, cos) = MathF.SinCos(i / 500f * MathF.Tau);
            // The circle stays within the paper. Its first point is (590, 1870), where the pointer
            // already is, so 501 moves make 500 drags. Fewer would mean that moves of one frame
            // had been merged and corners cut.
            InputQueue.Feed(PointerAction.Move, new(550 + 40 * cos, 1870 + 40 * sin));
        }
        host.Step();
        Assert.Equal(500, log.Count(notice => notice == "drag paper"));
    }

    [Fact]
    public void The_topmost_graphic_that_is_in_sight_is_hit()
    {
        var at = new Vector2(50, 1870);
        string? Hit()
        {
            PointerInput.Feed(PointerAction.Move, at);
            return PointerInput.Primary.Hit?.Name;
        }
        // The cover lies over the button as long as it comes later in the order. Sent to the back
        // it is hit again once a DrawOrder lifts it, and lets the pointer through as soon as its
        // group no longer blocks.
        var cover = Area<DragNoted>("cover", 0, 0, 300, 300);
        Assert.Equal("cover", Hit());
        cover.MoveToBack();
        Assert.Equal("button", Hit());

        var group = cover.Add<CanvasGroup>();
        var lifted = cover.Add<DrawOrder>();
        lifted.Order = 1;
        Assert.Equal("cover", Hit());
        group.BlocksPointer = false;
        Assert.Equal("button", Hit());

        var list = Scene.Current.Find("list")!;
        list.Add<Clip>();
        // The button now covers 400 to 500 across, but its list is clipped at 400. The point at
        // 420 is on the button and yet out of sight, so nothing is hit.
        list.Find("button")!.Box.Position += new Vector2(400, 0);
        at = new(420, 1870);
        Assert.Null(Hit());
    }

    [Fact]
    public void Selection_is_told_and_ends_with_a_press_on_something_else()
    {
        var field = Area<SelectNoted>("field", 900, 0, 100, 100);
        Area<InkNoted>("ground", 900, 800, 100, 200);
        Area<ButtonNoted>("page", 900, 1200, 100, 100);
        // The three presses are at 50, 920 and 1250 from the top: on the field, the ground and the
        // page. The ground has no handler for a press and leaves the selection, so the first
        // Submit still reaches the field. The page ends it before hearing its own press.
        PointerInput.Feed(PointerAction.Down, new(950, 1870));
        PointerInput.Feed(PointerAction.Down, new(950, 1000));
        PointerInput.Submit();
        PointerInput.Feed(PointerAction.Down, new(950, 670));
        PointerInput.Submit();
        Assert.Equal("select field, submit field, +page, deselect field, down page", string.Join(", ", log));
        Assert.NotEqual(field, PointerInput.Selected);
    }

    /// <summary>
    /// Makes an object at the top of the scene that can be hit, since the pointer looks for
    /// graphics, and gives it the component T for what it should answer to. Later areas lie over
    /// earlier ones.
    /// </summary>
    static SceneObject Area<T>(string name, float x, float y, float width, float height) where T : Component, new()
    {
        var area = new SceneObject(name);
        area.Box.Place(x, y, width, height);
        area.Add<Plain>();
        area.Add<T>();
        return area;
    }

    sealed class Plain : Graphic
    {
        protected override void Paint(Painter p) => p.RoundRect(p.Rect, 0, Color);
    }

    class Noted : Component
    {
        /// <summary>
        /// The word brings its own space, so "click " gives "click button" while "+" stays joined
        /// to the name.
        /// </summary>
        protected void Note(string what) => log.Add($"{what}{Object.Name}");
    }

    sealed class ButtonNoted : Noted, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IPointerClick
    {
        public void OnPointerEnter(PointerEvent e) => Note("+");
        public void OnPointerExit(PointerEvent e) => Note("-");
        public void OnPointerDown(PointerEvent e) => Note("down ");
        public void OnPointerUp(PointerEvent e) => Note("up ");
        public void OnPointerClick(PointerEvent e) => Note("click ");
    }

    class DragNoted : Noted, IPointerBeginDrag, IPointerDrag, IPointerEndDrag
    {
        public void OnPointerBeginDrag(PointerEvent e) => Note("begin ");
        public void OnPointerDrag(PointerEvent e) => Note("drag ");
        public void OnPointerEndDrag(PointerEvent e) => Note("end ");
    }

    /// <summary>
    /// Hears the same as DragNoted, but the added interface makes a drag begin at the first move,
    /// without the distance that a list asks for.
    /// </summary>
    sealed class InkNoted : DragNoted, IImmediateDrag;

    sealed class Page : Component, IPage;

    sealed class Words : Component, ICover;

    /// <summary>
    /// Both values are set by the tests, which so decide when the prices came and whether they were
    /// merely uncovered.
    /// </summary>
    sealed class Offer : Component, IOffer
    {
        public double ShownAt { get; set; }
        public bool IsUncovered { get; set; }
    }

    sealed class DropNoted : Noted, IPointerDrop
    {
        public void OnPointerDrop(PointerEvent e) => Note("drop ");
    }

    /// <summary>
    /// Selects itself when pressed and logs no "down", so the log shows what the selection brings
    /// about.
    /// </summary>
    sealed class SelectNoted : Noted, IPointerDown, IPointerSelect, IPointerDeselect, IPointerSubmit
    {
        public void OnPointerDown(PointerEvent e) => PointerInput.Select(Object);
        public void OnPointerSelect(PointerEvent e) => Note("select ");
        public void OnPointerDeselect(PointerEvent e) => Note("deselect ");
        public void OnPointerSubmit(PointerEvent e) => Note("submit ");
    }
}
