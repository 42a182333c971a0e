/*
 * Plays pointer, wheel and key input to buttons, toggles, tabs, lists, text fields and gestures,
 * and compares what they report with an expected sequence. Listeners write into one shared log, so
 * the order among different events is checked too. Most tests build a square with Area, step the
 * host once and let Play turn a written track into input, one frame per step. xUnit creates a new
 * instance for each case, so host and log start fresh.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Ui;
using Vaelo;

namespace Kit.Tests.Ui;

/// <summary>
/// Pointer tracks over controls and gestures. Each stands on a rectangle of 100 x 100 at the origin of the design.
/// </summary>
public sealed class ControlTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly List<string> log = [];

    public void Dispose() => host.Dispose();

    // Every step lasts a frame, "wait" a number of seconds. The drag threshold is 50 units.
    [Theory]
    [InlineData("down 50 50, up 50 50", "Pressed down click Highlighted")]
    [InlineData("down 50 50, up2 50 50, up 50 50", "Pressed down click Highlighted")]
    [InlineData("down2 50 50, up2 50 50", "")]
    [InlineData("down 10 50, move 61 50, up 61 50", "Pressed down Normal Highlighted")]
    [InlineData("down 10 50, move 60 50, up 60 50", "Pressed down click Highlighted")]
    [InlineData("down 10 50, move 61 50, move 10 50, up 10 50", "Pressed down Normal Highlighted")]
    [InlineData("down 90 50, move 110 50, up 110 50", "Pressed down Highlighted Normal")]
    [InlineData("down 90 50, move 110 50, move 90 50, up 90 50", "Pressed down Highlighted Pressed click Highlighted")]
    [InlineData("down 50 50, up 50 50, wait 0.1, down 50 50, up 50 50, wait 0.4, down 50 50, up 50 50",
        "Pressed down click Highlighted Pressed down Highlighted Pressed down click Highlighted")]
    public void A_button_follows_the_pointer(string track, string expected)
    {
        var button = Area().Add<CvButton>();
        // The pointer is put over the button before the listeners are added, so Highlighted is the
        // starting point and is not logged as a change.
        var shown = SelectionState.Highlighted;
        host.Step();
        PointerInput.Feed(PointerAction.Move, At(50, 50));
        button.OnPointerDownEvent.AddListener(() => log.Add("down"));
        button.OnPointerUpEvent.AddListener(() => log.Add("click"));
        button.OnSelectionStateChanged += state =>
        {
            // A state may be shown again without having changed.
            if (state != shown) log.Add(state.ToString());
            shown = state;
        };
        Play(track);
        Assert.Equal(expected, string.Join(' ', log));
    }

    [Fact]
    public void A_button_that_comes_back_under_a_resting_pointer_is_clicked_again()
    {
        var button = Area().Add<CvButton>();
        button.OnPointerUpEvent.AddListener(() => log.Add("click"));
        host.Step();
        Play("down 50 50, up 50 50");
        button.Object.Active = false;
        host.Step();
        button.Object.Active = true;
        // The pause keeps the second press from being swallowed as a double click, so a missing
        // click can only come from the button having been away.
        Play("wait 0.5, down 50 50, up 50 50");
        Assert.Equal(["click", "click"], log);
    }

    // As screens are while a banner takes a part of the window.
    [Fact]
    public void A_spotlight_on_a_smaller_screen_lights_its_thing()
    {
        var screen = new SceneObject("screen", CanvasRoot.Root).Fill();
        screen.Box.Scale = new(0.5f);
        screen.Box.Position = new(0, -100);
        var thing = new SceneObject("thing", screen).At(200, 300, 100, 50);
        var light = screen.Spotlight("light", thing);
        host.Step();
        // The hole is in the units of the screen, free of its scale and shift: the thing at
        // 200,300 of 100 x 50, with 10 more on each side.
        Assert.Equal(new(190, 290, 120, 70), light.Hole);
    }

    [Fact]
    public void A_field_is_chosen_by_a_click_on_its_rim()
    {
        var name = CanvasRoot.Root.TextInput("Name", "Name").At(100, 100);
        var password = CanvasRoot.Root.TextInput("Password", "Password", secret: true).At(100, 230);
        host.Step();
        host.Click(name.Object);
        host.Type("Tom");
        // 10 units in from the corner of the field, on its rim and not on its text.
        host.Click(110, 240);
        host.Type("secret");
        Assert.Equal(("Tom", "secret"), (name.Text, password.Text));
        host.Click(name.Object);
        // The field begins at 230, so this click lies 2 units above it and must still choose it.
        // Typing after that replaces the old text, while the name, which was chosen without
        // typing, keeps its own.
        host.Click(110, 228);
        host.Type("new");
        Assert.Equal(("Tom", "new"), (name.Text, password.Text));
    }

    [Theory]
    [InlineData("thrown")]
    [InlineData("thrown to its end")]
    [InlineData("turned by the wheel")]
    public void A_press_on_a_list_that_still_moved_a_moment_ago_clicks_nothing(string way)
    {
        var list = CanvasRoot.Root.List("List").Fill();
        var clicks = 0;
        // Enough buttons to make the list longer than the window, so that it can scroll.
        for (var i = 0; i < 60; i++) list.Button("Button" + i, "Play", Tone.Cobalt, clicked: () => clicks++);
        host.Step();
        if (way == "turned by the wheel") PointerInput.Feed(PointerAction.Wheel, At(540, 900), wheel: new(0, -1));
        else host.Drag(0.1, new(540, 1500), new(540, 900));
        host.Step();
        if (way == "thrown to its end")
        {
            // Throws the list back against its beginning and waits until its velocity is zero. The
            // click follows at once, so a check of the velocity alone would let it through.
            host.Drag(0.1, new(540, 900), new(540, 1500));
            Assert.True(host.WaitUntil(() => list.Scroll.Velocity == default));
        }
        host.Click(540, 900);
        Assert.Equal(0, clicks);
        // After half a second of rest the same click counts, which proves that a button lies under
        // that point.
        host.Advance(0.5);
        host.Click(540, 900);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Coming_back_quickly_leaves_no_tint_behind()
    {
        var image = Area().Add<CvImage>();
        image.Color = Color.Parse("#D9381E");
        image.Object.Add<CvButton>().Transitions = [new() { TargetGraphic = image }];
        host.Step();
        // Each round leaves the button 0.1 s after the press, so colour fades are broken off and
        // started again. An error that adds up would show after five rounds.
        for (var i = 0; i < 5; i++) Play("down 50 50, wait 0.1, move 500 500, up 500 500");
        Play("move 50 50, wait 0.2");
        Assert.Equal(CvColorBlock.DefaultColorBlock.HighlightedColor, image.RendererTint);
        // The tint is kept apart from the image's own colour: a new colour set under a highlight
        // must stay, and the tint must go back to white.
        image.Color = Tone.Jade.Face;
        Play("move 500 500, wait 0.2");
        Assert.Equal((Tone.Jade.Face, Color.White), (image.Color, image.RendererTint));
    }

    [Fact]
    public void A_toggle_shows_its_value_from_the_first_frame_and_leaves_the_colour_of_its_mark()
    {
        var toggle = Area().Add<CvToggle>();
        var mark = toggle.Graphic = toggle.Object.Add<CvImage>();
        mark.Color = Color.White.WithAlpha(0.5f);
        (toggle.StateOn, toggle.StateOff) = (toggle.Object.Group("on"), toggle.Object.Group("off"));
        host.Step();
        // Nothing has been clicked yet. One frame after creation the off state shows and the mark
        // is hidden through the alpha of its tint.
        Assert.Equal((false, true, 0), (toggle.StateOn.Active, toggle.StateOff.Active, mark.RendererTint.A));
        Play("down 50 50, up 50 50, wait 0.2");
        // Switching on brings the tint to 1 but leaves the 0.5 that was set as the mark's own
        // alpha.
        Assert.Equal((true, 1, 0.5f), (toggle.StateOn.Active, mark.RendererTint.A, mark.Color.A));
    }

    /// <summary>
    /// A click 0.2 s after the first is swallowed, one after 0.6 s switches back. With three clicks
    /// 0.3 s apart the second is swallowed and the third counts, so the time runs from the last
    /// accepted click and not from the swallowed one.
    /// </summary>
    [Theory]
    [InlineData("down 50 50, up 50 50, wait 0.2, down 50 50, up 50 50", true)]
    [InlineData("down 50 50, up 50 50, wait 0.6, down 50 50, up 50 50", false)]
    [InlineData("down 50 50, up 50 50, wait 0.3, down 50 50, up 50 50, wait 0.3, down 50 50, up 50 50", false)]
    public void A_double_click_switches_a_toggle_once(string track, bool isOn)
    {
        var toggle = Area().Add<CvToggle>();
        host.Step();
        Play(track);
        Assert.Equal(isOn, toggle.IsOn);
    }

    /// <summary>
    /// A hold of 0.4 s is still a tap, 0.5 s no longer, and a long press must be held: 0.9 s is too
    /// short even if time passes after the release. Once a drag begins, tap and long press are out,
    /// also when the pointer returns to its start. A swipe needs way and speed: ending at 121
    /// counts, at 101 not, nor after a pause of 0.8 s. A last move of 51 across and 51 up still
    /// counts as right.
    /// </summary>
    [Theory]
    [InlineData("down 50 50, wait 0.4, up 50 50", "tap")]
    [InlineData("down 50 50, wait 0.5, up 50 50", "")]
    [InlineData("down 10 50, move 70 50, move 10 50, up 10 50", "begin drag None drag Left end")]
    [InlineData("down 50 50, wait 0.9, up 50 50, wait 1", "")]
    [InlineData("down 50 50, wait 2, up 50 50", "long")]
    [InlineData("down 10 50, move 70 50, move 10 50, wait 1.2, up 10 50", "begin drag None drag Left end")]
    [InlineData("down 90 50, move 110 50, move 90 50, wait 1.2, up 90 50", "long")]
    [InlineData("down 10 50, move 61 50, wait 0.3, move 121 50, up 121 50", "begin drag None drag Right end right")]
    [InlineData("down 10 50, move 61 50, wait 0.3, move 101 50, up 101 50", "begin drag None drag Right end")]
    [InlineData("down 10 50, move 61 50, wait 0.8, move 121 50, up 121 50", "begin drag None drag Right end")]
    [InlineData("down 10 50, move 61 50, move 112 -1, up 112 -1", "begin drag None drag Right end right")]
    [InlineData("down 50 10, move 50 70, move 50 130, up 50 130", "begin drag None drag Down end down")]
    public void A_gesture_is_told_from_others(string track, string expected)
    {
        // The four gestures share one object, so a track also shows which of them have to keep
        // silent.
        var o = Area();
        o.Add<CvGestureTap>().OnTap.AddListener(() => log.Add("tap"));
        o.Add<CvGestureLongPress>().OnLongPress.AddListener(() => log.Add("long"));
        var drag = o.Add<CvGestureDrag>();
        drag.OnBeginDragEvent.AddListener(() => log.Add("begin"));
        // The first notice of a drag has no direction yet; it comes with the next move.
        drag.OnDragEvent.AddListener(data => log.Add("drag " + data.DragDirection));
        drag.OnEndDragEvent.AddListener(() => log.Add("end"));
        var swipe = o.Add<CvGestureSwipe>();
        swipe.OnSwipeRight.AddListener(_ => log.Add("right"));
        swipe.OnSwipeDown.AddListener(_ => log.Add("down"));
        host.Step();
        Play(track);
        Assert.Equal(expected, string.Join(' ', log));
    }

    [Fact]
    public void A_list_still_scrolls_below_a_gesture_that_passes_its_notices_on()
    {
        var list = Area();
        list.Add<CvGestureDrag>().OnBeginDragEvent.AddListener(() => log.Add("list"));
        var child = new SceneObject("child", list).Fill();
        // The child covers the whole list and takes the pointer, so the list hears of a drag only
        // through the child.
        child.Add<HitArea>();
        var gesture = child.Add<CvGestureSwipe>();
        Play("down 10 50, move 90 50, up 90 50");
        // The first drag must leave the log empty. Only the second, with forwarding on, reaches
        // the list, hence a single entry.
        gesture.ForwardEventsToParents = true;
        Play("down 10 50, move 90 50, up 90 50");
        Assert.Equal(["list"], log);
    }

    [Fact]
    public void Groups_of_objects_switch_their_controls()
    {
        var outer = Area();
        var inner = new SceneObject("inner", outer);
        var button = new SceneObject("button", inner).Add<CvButton>();
        button.OnSelectionStateChanged += state => log.Add(state.ToString());
        var group = outer.Add<CanvasGroup>();
        // The states follow without a frame in between, since the host is never stepped here:
        // blocked by the outer group, freed by the inner one that ignores its parents, blocked
        // again when moved out of it, and freed when the outer group is destroyed.
        group.Interactable = false;
        Assert.False(button.IsInteractable());
        inner.Add<CanvasGroup>().IgnoreParents = true;
        Assert.True(button.IsInteractable());
        button.Object.SetParent(outer);
        Assert.False(button.IsInteractable());
        group.Destroy();
        Assert.True(button.IsInteractable());
        Assert.Equal(["Disabled", "Normal", "Disabled", "Normal"], log);
    }

    [Fact]
    public void The_next_control_is_found_by_what_is_seen()
    {
        var small = new SceneObject("small", CanvasRoot.Root).At(0, 0, 400, 100);
        // At half size the 400 units of the first button are seen as 200. The next one starts at
        // 320, to the right of what is seen but inside the unscaled width; going by that width
        // would skip it for the far one.
        small.Box.Scale = new(0.5f);
        var from = new SceneObject("from", small).At(0, 0, 400, 100).Add<CvButton>();
        var next = new SceneObject("next", CanvasRoot.Root).At(320, 0, 40, 100).Add<CvButton>();
        new SceneObject("far", CanvasRoot.Root).At(900, 0, 100, 100).Add<CvButton>();
        Assert.Equal(next, from.FindSelectable(new(1, 0)));
        // Turned upside down, right must still mean right on the screen and not on the control.
        small.Box.Rotation = 180;
        Assert.Equal(next, from.FindSelectable(new(1, 0)));
    }

    [Fact]
    public void A_toggle_group_keeps_one_on()
    {
        var group = Area().Add<CvToggleGroup>();
        var toggles = Enumerable.Range(0, 3).Select(i =>
        {
            var toggle = new SceneObject("toggle" + i, group.Object).Add<CvToggle>();
            // The group is set before the listener is added, so joining it leaves nothing in the
            // log.
            toggle.Group = group;
            toggle.OnValueChanged.AddListener(on => log.Add($"{i}{(on ? '+' : '-')}"));
            return toggle;
        }).ToArray();
        toggles[0].IsOn = true;
        toggles[2].IsOn = true;
        // Switching off the only active toggle is refused while AllowSwitchOff is false, and the
        // toggle reports itself on once more: the second "2+".
        toggles[2].IsOn = false;
        Assert.Equal(["0+", "0-", "2+", "2+"], log);
        Assert.Same(toggles[2], Assert.Single(group.ActiveToggles()));
        // This call may leave the group with none on, and it does so without changing
        // AllowSwitchOff.
        group.SetAllTogglesOff();
        Assert.False(group.AnyTogglesOn());
        Assert.False(group.AllowSwitchOff);
        Assert.Throws<ArgumentException>(() => group.NotifyToggleOn(new SceneObject("stranger").Add<CvToggle>()));
    }

    [Fact]
    public void A_tab_is_selected_by_a_click_and_stays_so()
    {
        var home = Area();
        var group = home.Add<CvTabGroup>();
        var tabs = new[] { "a", "b" }.Select((name, i) =>
        {
            // The tabs lie side by side, so a click at 25 hits the first and one at 75 the second.
            var o = new SceneObject(name, home).At(i * 50, 0, 50, 100);
            o.Add<HitArea>();
            var tab = o.Add<CvTab>();
            tab.Group = group;
            tab.SelectedState = new SceneObject("on", o);
            tab.OnValueChanged.AddListener(on => log.Add(name + (on ? '+' : '-')));
            return tab;
        }).ToArray();
        host.Step();
        foreach (var x in new[] { 25, 75, 75 }) host.Click(x, 50);
        // The third click meets a tab that is already selected and reports nothing. The old tab
        // reports before the new one.
        Assert.Equal(["a+", "a-", "b+"], log);
        Assert.Equal(1, group.GetActiveTabIndex());
        Assert.True(tabs[1].SelectedState!.Active && !tabs[0].SelectedState!.Active);
        // Destroying the selected tab leaves none selected; the other does not move up in its
        // place.
        tabs[1].Object.Destroy();
        host.Step();
        Assert.False(group.AnyTabsSelected());
    }

    [Fact]
    public void A_button_sinks_under_the_pointer_and_is_grey_when_it_cannot_be_used()
    {
        var button = CanvasRoot.Root.Button("Go", "Go", Tone.Jade).At(0, 0, 300);
        host.Step();
        var face = button.Block.Face!.Box;
        var top = face.GetWorldRect().Y;
        PointerInput.Feed(PointerAction.Move, At(50, 50));
        PointerInput.Feed(PointerAction.Down, At(50, 50));
        host.Advance(0.2);
        // The face sinks by the difference of the two edges. 0.2 s is time enough for it to
        // arrive, and 0.3 s for it to come back.
        Assert.Equal(top + Theme.LargeEdge - Theme.PressedEdge, face.GetWorldRect().Y, 0.01f);
        PointerInput.Feed(PointerAction.Up, At(50, 50));
        host.Advance(0.3);
        Assert.Equal(top, face.GetWorldRect().Y, 0.01f);
        // The label changes its colour at once, with no frame in between.
        button.Interactable = false;
        Assert.Equal(Tone.Disabled.Text, button.Label.Color);
        button.Interactable = true;
        Assert.Equal(Tone.Jade.Text, button.Label.Color);
    }

    /// <summary>
    /// With a limit of 3, "a" and "bcd" become "abc" in one change. A limit of 0 cuts even the
    /// opening text, so no change is reported, and -1 sets no limit. Enter ends a single line but
    /// adds a break to several, where Control and Enter end the input.
    /// </summary>
    [Theory]
    [InlineData(3, false, "abc|end abc")]
    [InlineData(0, false, "end ")]
    [InlineData(-1, true, "abcd|abcd\n|end abcd\n")]
    public void Text_is_taken_without_a_field(int limit, bool multiLine, string expected)
    {
        var input = Area().Add<CvMobileInput>();
        (input.CharacterLimit, input.MultiLine) = (limit, multiLine);
        input.OnValueChanged.AddListener(log.Add);
        input.OnEndEdit.AddListener(text => log.Add("end " + text));
        Assert.True(input.OpenKeyboard("a"));
        // A second call is refused while the keyboard is open, and the text "a" stays.
        Assert.False(input.OpenKeyboard());
        host.Type("bcd");
        host.Press(Key.Enter);
        // For a single line the input has already ended, so this must not report a second end.
        host.Press(Key.Enter, control: true);
        Assert.Equal(expected, string.Join('|', log));
        Assert.False(input.IsKeyboardActive());
    }

    /// <summary>
    /// The square draws nothing itself, so HitArea gives the pointer something to meet. Tests add
    /// the control they need to it.
    /// </summary>
    SceneObject Area()
    {
        var area = new SceneObject("area", CanvasRoot.Root).At(0, 0, 100, 100);
        area.Add<HitArea>();
        return area;
    }

    /// <summary>
    /// Tracks count y from the top, PointerInput from the bottom.
    /// </summary>
    static Vector2 At(float x, float y) => new(x, CanvasRoot.Height - y);

    /// <summary>
    /// Runs a track such as "down 50 50, wait 0.1, up2 50 50". Steps are parted by a comma and a
    /// space, their words by one space; an unknown word makes Enum.Parse throw.
    /// </summary>
    void Play(string track)
    {
        foreach (var step in track.Split(", "))
        {
            var words = step.Split(' ');
            if (words[0] == "wait")
            {
                // Seconds have a decimal point, so they are read independently of the machine's
                // culture. Coordinates below are not, so they should stay whole numbers.
                host.Advance(float.Parse(words[1], CultureInfo.InvariantCulture));
                continue;
            }
            // A 2 at the end of the word means the second finger: "up2" becomes Up for pointer 1,
            // "up" is Up for pointer 0.
            var second = words[0].EndsWith('2');
            PointerInput.Feed(Enum.Parse<PointerAction>(words[0].TrimEnd('2'), true),
                At(float.Parse(words[1]), float.Parse(words[2])), second ? 1 : 0);
            // A frame after each input lets the controls handle it before the next one arrives.
            host.Step();
        }
    }
}
