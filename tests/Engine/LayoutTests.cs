/*
 * Checks grids, boxes that fit their content, scrolling by hand and timed movements. Each test
 * builds a small tree of objects, lets the host run some frames of simulated time and then reads
 * the boxes, since layout is only up to date after a step. Column, at the end, is a minimal group
 * that the fitting test needs to stack a text and a plain element.
 */
using System.Numerics;

namespace Vaelo.Tests;

public sealed class LayoutTests : IDisposable
{
    readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// Padding and spacing are 10 and cells are 100 high. A width of 340 leaves 320, just enough
    /// for three cells and two gaps. With two columns and a cell width of 0 the cells share the
    /// room: (320 - 10) / 2 = 155, so the second begins at 175. A width of 50 still gets one
    /// column, and the fifth cell begins at 10 + 4 * 110 = 450.
    /// </summary>
    [Theory]
    // Group width, columns, cell width, alignment; then the left edges of the first three cells and the top of the last
    // one.
    [InlineData(340, 0, 100, Alignment.UpperLeft, 10, 120, 230, 120)]
    [InlineData(340, 2, 100, Alignment.UpperLeft, 10, 120, 10, 230)]
    [InlineData(340, 2, 100, Alignment.UpperRight, 120, 230, 120, 230)]
    [InlineData(340, 2, 0, Alignment.UpperLeft, 10, 175, 10, 230)]
    [InlineData(50, 0, 100, Alignment.UpperLeft, 10, 10, 10, 450)]
    public void A_grid_places_its_cells(float width, int columns, float cell, Alignment alignment, float first,
        float second, float third, float lastTop)
    {
        var grid = new SceneObject("grid").Add<GridGroup>();
        grid.Box.Place(0, 0, width, 500);
        (grid.Padding, grid.Spacing, grid.CellSize) = (new(10), new(10), new(cell, 100));
        (grid.Columns, grid.ChildAlignment) = (columns, alignment);
        var cells = Enumerable.Range(0, 6).Select(i => new SceneObject($"{i}", grid.Object)).ToArray();
        // A hidden cell leaves no gap, so five cells are laid out, not six.
        cells[1].Active = false;
        host.Step();
        var shown = cells.Where(c => c.Active).ToArray();
        // Local positions are the middles of the cells; half the width leads to the left edge, and
        // the 50 below is half the height.
        Assert.Equal([first, second, third],
            shown.Take(3).Select(c => c.Box.LocalPosition.X - c.Box.Width / 2 - grid.Box.Rect.X));
        Assert.Equal(lastTop, grid.Box.Rect.YMax - shown[^1].Box.LocalPosition.Y - 50);
    }

    [Fact]
    public void A_box_grows_with_its_text_and_the_group_around_it_follows()
    {
        var outer = new SceneObject("outer").Add<Column>();
        outer.Object.Add<ContentFitter>().Vertical = Fit.Preferred;
        outer.Box.Place(0, 0, 300, 10);
        var text = new SceneObject("text", outer.Object).Add<TextGraphic>();
        (text.Wrap, text.Size, text.LineHeight) = (true, 50, 1);
        text.Text = "short";
        var below = new SceneObject("below", outer.Object).Add<LayoutElement>();
        below.PreferredHeight = 70;
        host.Step();
        // One line of 50 and the element of 70 replace the height of 10 set at first.
        Assert.Equal((120, 50), (outer.Box.Height, text.Box.Height));

        text.Text = "this text needs more than a single line";
        host.Step();
        // At 50 a line, more than 140 means at least three lines.
        Assert.True(text.Box.Height > 140);
        Assert.Equal(text.Box.Height + 70, outer.Box.Height);

        below.Object.Active = false;
        host.Step();
        Assert.Equal(text.Box.Height, outer.Box.Height);
    }

    [Fact]
    public void A_list_scrolls_by_hand_with_momentum_springs_back_and_stops_at_a_touch()
    {
        var scroll = new SceneObject("list").Add<ScrollView>();
        scroll.Box.Place(0, 0, 400, 500);
        var content = new SceneObject("content", scroll.Object);
        content.Box.Place(0, 0, 400, 2000);
        scroll.Content = content;
        host.Step();
        Assert.Equal(new Vector2(0, 1), scroll.NormalizedPosition);
        // How far the content's top is above the list's: 0 at the beginning, 2000 - 500 = 1500 at
        // the end, negative when pulled down too far.
        float Top() => content.Box.Rect.YMax + content.Box.LocalPosition.Y - scroll.Box.Rect.YMax;

        host.Drag(0.1, new(200, 400), new(200, 200));
        var released = Top();
        Assert.InRange(released, 130, 260);
        host.Advance(0.3);
        Assert.True(Top() > released + 50, "it runs on");
        // A touch that does not move stops the momentum, and none is left after it.
        host.Drag(0, new(200, 400), new(200, 400));
        var stopped = Top();
        host.Advance(0.3);
        Assert.Equal(stopped, Top());

        scroll.NormalizedPosition = new(0, 1);
        Assert.Equal(0, Top());
        // The hand pulls 350 beyond the beginning, but the content gives way by 200 at most and is
        // back within a second.
        host.Drag(0.3, new(200, 100), new(200, 450));
        Assert.InRange(Top(), -200, -50);
        host.Advance(1);
        Assert.Equal(0, Top());

        scroll.NormalizedPosition = new(0, 0);
        Assert.Equal(1500, Top());
        // Coming from 1500, the list moves only until the object is in view, at 950. Centring it
        // would give 750.
        scroll.Show(new SceneObject("middle", content), 0);
        Assert.Equal(950, Top());

        // A row inside the page scrolls sideways and leaves the rest to the page.
        var row = new SceneObject("row", content).Add<ScrollView>();
        row.Box.Place(0, 950, 400, 100);
        (row.Horizontal, row.Vertical) = (true, false);
        row.Content = new SceneObject("cells", row.Object);
        row.Content.Box.Place(0, 0, 1000, 100);
        // How far the row's cells have moved to the left.
        float Left() => row.Box.Rect.X - row.Content!.Box.LocalPosition.X + row.Content.Box.Width / 2;
        // The hand goes mostly sideways, so the page stays. The row follows by about the last 40
        // units, not by the whole 140.
        host.Drag(0, new(300, 50), new(200, 60), new(160, 60));
        Assert.Equal(950, Top());
        Assert.InRange(Left(), 40, 60);
        // The row must come to rest first, or its momentum would blur the comparison below.
        host.Advance(3);
        var rested = Left();
        // The first move is mostly downwards and gives the drag to the page, which keeps it
        // although the last move goes 90 sideways. The page follows by about 40, from 950 to 910.
        host.Drag(0, new(300, 50), new(290, 150), new(200, 190));
        Assert.InRange(Top(), 890, 910);
        Assert.Equal(rested, Left());
    }

    [Fact]
    public void Movements_wait_run_end_and_are_killed()
    {
        var o = new SceneObject("moving");
        var log = new List<string>();
        Tween.Move(o, new(100, 0), 0.5f).With(Ease.Linear).After(0.25f).Then(() => log.Add("there"));
        var killed = Tween.Scale(o, new(2), 0.5f).Then(() => log.Add("never"));
        // An exception in the setter ends this movement, yet its callback still comes and the
        // others go on.
        Tween.Float(0, 1, 0.1f, _ => throw new InvalidOperationException("broken")).Then(() => log.Add("still told"));
        // Set during the wait: the move takes its start only when it begins, so it runs from 50
        // and is at about 75 halfway.
        o.Box.Position = new(50, 0);
        host.Advance(0.25);
        killed.Kill();
        Assert.InRange(o.Box.Position.X, 50, 52);
        host.Advance(0.25);
        Assert.InRange(o.Box.Position.X, 74, 78);
        host.Advance(0.3);
        Assert.Equal(100, o.Box.Position.X);
        Assert.Equal(["still told", "there"], log);

        // A smooth way leaves the straight line and still ends where it should.
        o.Box.WorldPosition = default;
        Tween.MoveAlong(o, 0.2f, new(100, 100), new(200, 0)).With(Ease.Linear);
        host.Advance(0.1);
        Assert.True(Vector2.Distance(o.Box.WorldPosition, new(100, 100)) < 1);
        host.Advance(0.05);
        // After three quarters of the time a straight line from (100, 100) to (200, 0) would be at
        // a height of 50.
        Assert.True(o.Box.WorldPosition.Y > 55);
        host.Advance(0.1);
        Assert.Equal(new Vector2(200, 0), o.Box.WorldPosition);

        Tween.Rotate(o, 90, 0.1f).Then(() => log.Add("never"));
        // Destroying the object ends its movements without a callback, so the log stays at two
        // entries.
        o.Destroy();
        host.Advance(0.2);
        Assert.Equal(2, log.Count);
    }

    /// <summary>One below the other, each as high as it likes.</summary>
    sealed class Column : LayoutGroup
    {
        public override void MeasureVertical()
        {
            var height = Items.Sum(i => Layout.Preferred(i, 1));
            SetTotals(1, height, height, 0);
        }

        public override void SetHorizontal()
        {
            // Each item gets the whole width, on which the height of a wrapping text depends.
            foreach (var item in Items) Place(item, 0, 0, OwnSize(0));
        }

        public override void SetVertical()
        {
            var y = 0f;
            foreach (var item in Items)
            {
                // The same measure as in the sum above, so the last item ends where the total
                // height does.
                var height = Layout.Preferred(item, 1);
                Place(item, 1, y, height);
                y += height;
            }
        }
    }
}
