/*
 * Checks the places and sizes that layout gives to rows, columns, buttons, the top bar and popups.
 * Each layout test builds objects under the canvas root, steps the host once so that the layout
 * runs, and then reads the boxes; after a change of text another step is needed before reading
 * again. The last test needs no step, since it only asks for the shift between two boxes placed by
 * hand.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Ui;
using Vaelo;

namespace Kit.Tests.Ui;

public sealed class LayoutTests : IDisposable
{
    readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    // Three children that want a width of 100 and need none.
    [Theory]
    [InlineData(400, true, 0, "0+126.67 136.67+126.67 273.33+126.67")]
    [InlineData(400, false, 0, "40+100 150+100 260+100")]
    [InlineData(170, true, 0, "0+50 60+50 120+50")]
    [InlineData(100, true, 60, "0+60 70+60 140+60")]
    public void A_row_shares_its_width(float width, bool expand, float least, string expected)
    {
        // Two gaps take 20. Of 400, 380 are left, or 126.67 for each child; without expanding, the
        // 80 left over are halved and the row starts at 40. In 170 each child shrinks to 50. With
        // a minimum of 60 the row needs 200 and runs over the right end of its 100.
        var group = new SceneObject("row", CanvasRoot.Root).At(0, 0, width, 50).Add<CvHorizontalLayoutGroup>();
        (group.Spacing, group.ChildForceExpandWidth, group.ChildAlignment) = (10, expand, Alignment.MiddleCenter);
        for (var i = 0; i < 3; i++)
        {
            var wish = new SceneObject("child" + i, group.Object).Add<LayoutElement>();
            (wish.MinWidth, wish.PreferredWidth) = (least, 100);
        }
        host.Step();
        Assert.Equal(expected, string.Join(' ', group.Object.Children.Select(child =>
            string.Create(CultureInfo.InvariantCulture, $"{child.Box.OffsetMin.X:0.##}+{child.Box.Width:0.##}"))));
        // The children name no height, yet they fill that of the row.
        Assert.All(group.Object.Children, child => Assert.Equal(50, child.Box.Height));
        Assert.Equal((3 * least + 20, 320), (group.MinWidth, group.PreferredWidth));
    }

    [Fact]
    public void A_column_aligns_across_what_does_not_grow()
    {
        // Inside the padding the column ends at 390 both ways but is only 290 wide. The heights of
        // 40 and 60 sit at the bottom, so the small child spans 290 to 330 from the top, and its
        // lower edge is at -330, as y counts upwards. Its left edge is 290 - 100 = 190. The
        // flexible child takes the full 280.
        var group = new SceneObject("column", CanvasRoot.Root).At(0, 0, 300, 400).Add<CvVerticalLayoutGroup>();
        (group.Padding, group.ChildForceExpandWidth, group.ChildForceExpandHeight) = (new(10), false, false);
        group.ChildAlignment = Alignment.LowerRight;
        var small = new SceneObject("small", group.Object).Add<LayoutElement>();
        (small.PreferredWidth, small.PreferredHeight) = (100, 40);
        var wide = new SceneObject("wide", group.Object).Add<LayoutElement>();
        (wide.FlexibleWidth, wide.PreferredHeight) = (1, 60);
        host.Step();
        Assert.Equal((new Vector2(190, -330), new Vector2(280, 60)), (small.Box.OffsetMin, wide.Box.Size));
    }

    // A button in a list is 244 wide.
    [Theory]
    [InlineData("Watch", 44, true)]
    [InlineData("Regarder", 36, true)]
    [InlineData("Zuschauen", 30, true)]
    [InlineData("Nochmal sehen", 30, false)]
    public void A_long_text_steps_down_and_loses_its_icon_last(string text, float size, bool keepsIcon)
    {
        var button = CanvasRoot.Root.Button("Go", text, Tone.Jade, ButtonSize.Medium, "icon-watch").At(0, 0, 244);
        host.Step();
        Assert.Equal((size, keepsIcon), (button.Label.FittedSize, button.Picture.Enabled));
        // The label has to leave 24 of the button's 244 free.
        Assert.True(button.Label.Box.Width <= 220);
        // Shrinking must not stick: with a short text the full size and the icon come back.
        button.Text = "Go";
        host.Step();
        Assert.Equal((44, true), (button.Label.FittedSize, button.Picture.Enabled));
        Assert.Equal(new Vector2(46), button.Picture.Box.Size);
    }

    [Fact]
    public void Long_numbers_in_the_top_bar_cover_nothing()
    {
        var bar = CanvasRoot.Root.TopBar("TopBar");
        (bar.Coins.Text, bar.Bombs.Text) = ("9,999,999", "9,999");
        host.Step();
        var end = 0f;
        // The parts are listed from left to right; each must start at or after the right end of
        // the one before, and the first not left of the screen.
        foreach (var part in new[] { bar.LevelBar.Object, bar.Coins.Object, bar.Bombs.Object, bar.Settings.Object })
        {
            var (middle, width) = (HeadlessHost.Centre(part).X, part.Box.Width);
            Assert.True(middle - width / 2 >= end, part.Name);
            end = middle + width / 2;
        }
    }

    [Fact]
    public void A_popup_grows_with_its_text_and_shares_the_row_among_its_buttons()
    {
        var popup = CanvasRoot.Root.Popup("Question", Tone.Cobalt, "Sure?");
        var text = popup.Paragraph("Text", "Yes or no?");
        var no = popup.Button("No", "No", Tone.Pale);
        var yes = popup.Button("Yes", "Yes, of course");
        host.Step();
        // Read after a step, for the height is known only once the layout has run.
        var before = popup.Window.Box.Height;
        text.Text = string.Join(' ', Enumerable.Repeat("Yes or no?", 20));
        host.Step();
        Assert.Equal(no.Box.Width, yes.Box.Width);
        // The row is 840 wide with a gap of 24, so each button gets 408, however long its label
        // is.
        Assert.Equal((840 - 24) / 2, yes.Box.Width);
        Assert.InRange(popup.Window.Box.Height, before + 80, before + 300);
    }

    [Fact]
    public void Edges_are_brought_together()
    {
        // In x and y from the upper left this box spans 100 to 300, and the other one 0 to 50 and
        // 200 to 250. Bringing the tops together takes 100 upwards, the right edges 250, and right
        // to left edge 50. The calls return the shift only; the box stays where it is.
        var other = new SceneObject("other", CanvasRoot.Root).At(100, 100, 200, 200).Box;
        var box = new SceneObject("box", CanvasRoot.Root).At(0, 200, 50, 50).Box;
        Assert.Equal(new Vector2(0, 100), box.AlignEdges(other, Edge.Top));
        Assert.Equal(new Vector2(250, 0), box.AlignEdges(other, Edge.Right));
        Assert.Equal(new Vector2(50, 0), box.AlignEdges(other, Edge.Right, Edge.Left));
        // Values outside 0 to 1 are cut to that range.
        Assert.Equal(new MinMax(0, 0.5f, 1, 0.5f), new MinMax(-1, 0.5f, 2, 0.5f));
    }
}
