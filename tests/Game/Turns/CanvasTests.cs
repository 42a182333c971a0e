/*
 * Drives a canvas and its tool menu with pointer input and compares what lands on the paper and in
 * the recorded track. The Drawing opens the screen, puts the 1080 x 960 paper 252 pixels below its
 * top and starts a recorder; xUnit makes a new one for every test and disposes it afterwards.
 * Three ways of counting meet here: strokes and At count from the paper's corner, Host.Click from
 * the top of the screen, and PointerInput.Feed from its bottom. So paper row 400 is screen row 652
 * and is fed as 1920 - 652. Other tests go straight to the line smoother or the ink.
 */
using Pictaro.Turns;
using SkiaSharp;

namespace Game.Tests.Turns;

public sealed class CanvasTests : IDisposable
{
    const int White = 0xFFFFFF, Black = 0, Sun = 0xFFC12E;

    readonly Drawing drawing = new();

    public void Dispose() => drawing.Dispose();

    [Fact]
    public void A_replay_shows_the_same_pixels()
    {
        drawing.Stroke(1, new(100, 100), new(500, 130), new(300, 400));
        drawing.Click("Pencil");
        drawing.Click("Size_Jumbo");
        drawing.Click("Color");
        drawing.Host.Click(
            CanvasRoot.Root.GetAllBelow<ColorSwatch>(false).First(s => s.SwatchColor == Theme.Pencil[6]).Object);
        // This stroke leaves the paper on both sides, and the next is a single dot, so the track
        // has to carry places outside the paper and strokes without length.
        drawing.Stroke(0.2, new(900, 100), new(-200, 600), new(1500, 900));
        drawing.Stroke(0, [new(60, 900)]);
        Assert.Equal((Sun, Black), (drawing.At(1000, 820), drawing.At(100, 100)));
        drawing.Click("Eraser");
        // The eraser runs ten pixels below the start of the first stroke and takes its ink away
        // there.
        drawing.Stroke(2, new(0, 110), new(600, 110));
        Assert.Equal(White, drawing.At(100, 110));
        drawing.Click("Pencil");
        drawing.Stroke(0.5, new(540, 300), new(540, 700));
        drawing.Click("Undo");
        drawing.Stroke(0.5, new(200, 500), new(200, 800));
        // The pencil has kept its colour while the eraser was in use, and the stroke at column 540
        // is gone after "Undo".
        Assert.Equal((Sun, White), (drawing.At(200, 650), drawing.At(540, 650)));

        // The undone stroke and the changes of tool went through the track as well, so equal bytes
        // show that the replay ends in the same state and not just with similar lines.
        Assert.Equal(drawing.Picture, drawing.Replay(drawing.Recorder.DrawingBuffer).drawingSurface.Target!.ReadRgba());
    }

    [Fact]
    public void New_paper_comes_with_the_tools_that_the_menu_shows()
    {
        drawing.Click("Pencil");
        drawing.Click("Size_Jumbo");
        drawing.Click("Color");
        drawing.Host.Click(
            CanvasRoot.Root.GetAllBelow<ColorSwatch>(false).First(s => s.SwatchColor == Theme.Pencil[6]).Object);
        // A second Init on the same canvas must take size and colour from the menu's selection, or
        // the pen would draw otherwise than the menu shows.
        drawing.Canvas.Init(DrawingMode.Local, drawing.Recorder);
        var pencil = drawing.Canvas.pencilTool;
        Assert.Equal(pencil.Size, DrawingToolSettings.GetNormalizedSize(drawing.Tools.selectedPencilIndex));
        Assert.Equal(pencil.Color, drawing.Tools.colorMenu.selectedColor);
    }

    [Fact]
    public void The_cubic_line_has_no_gaps_and_evens_out_a_trembling_hand()
    {
        var smoother = new CubicSmoother(default);
        // The places go 40 to the right each time and jump between 60 and -60, which the smoothed
        // line has to hold within 25 of the middle.
        var pieces = Enumerable.Range(1, 30)
            .Select(i => smoother.GetSmoothedPointsCubic(new(i * 40, i % 2 * 120 - 60))).ToList();
        // Every piece must begin exactly where the one before ended, as they are drawn one by one.
        Assert.All(pieces.Zip(pieces.Skip(1)), pair => Assert.Equal(pair.First[^1], pair.Second[0]));
        Assert.All(pieces.SelectMany(piece => piece), point => Assert.InRange(point.Y, -25, 25));
        Assert.Contains(pieces, piece => piece.Count > 2);
        // The smoothed line trails the hand: the last place fed is at 1200, and the line may end
        // 40 to 150 short of it.
        Assert.InRange(pieces[^1][^1].X, 1050, 1160);
    }

    [Fact]
    public void A_panel_follows_the_part_of_the_screen_that_nothing_hides()
    {
        var panel = CanvasRoot.Root.Group("Panel").Add<Pictaro.App.SafeAreaHelper>();
        Machine.Cutouts = new(0, 0, 100, 60);
        drawing.Host.Step();
        // The cutouts outlive the test, so they are put back before anything can fail. The panel
        // still has its old box then, as it follows only with the next step: 1920 - 100 - 60 =
        // 1760.
        Machine.Cutouts = default;
        Assert.Equal(1760, panel.Box.Height, 0.1);
        Assert.Equal(60, Pictaro.App.SafeAreaHelper.CurrentSafeAreaYOffset);
        drawing.Host.Step();
        Assert.Equal(1920, panel.Box.Height);
    }

    [Fact]
    public void Ink_is_under_the_pen_in_the_next_frame_and_ends_where_it_lets_go()
    {
        PointerInput.Feed(PointerAction.Down, new(100, 1920 - 652));
        // The first move is only 3 pixels long and the last one too, so neither a least distance
        // nor a trailing line may hold the ink back.
        foreach (var x in new[] { 103, 120, 500, 503 })
        {
            PointerInput.Feed(PointerAction.Move, new(x, 1920 - 652));
            drawing.Host.Step();
            using var screen = SKBitmap.Decode(drawing.Host.Picture());
            // The tip reaches 6 pixels beyond the pen but not 9, and that after a single step.
            Assert.Equal((SKColors.Black, SKColors.White), (screen.GetPixel(x + 6, 652), screen.GetPixel(x + 9, 652)));
        }
        PointerInput.Feed(PointerAction.Up, new(503, 1920 - 652));
        Assert.Equal((Black, White), (drawing.At(509, 400), drawing.At(512, 400)));
        // Across the line there is ink 7 pixels above and 6 below its middle, and none 10 below.
        Assert.Equal((Black, Black, White), (drawing.At(300, 393), drawing.At(300, 406), drawing.At(300, 410)));
    }

    /// <summary>From the header, below the paper, from beside the canvas in a wide window, and from a button.</summary>
    [Theory]
    [InlineData(500, -20, Black)]
    [InlineData(500, 980, Black)]
    [InlineData(-30, 480, Black)]
    [InlineData(114, 1476, White)]
    public void A_stroke_may_begin_beside_the_paper_and_then_comes_from_its_rim(int x, int y, int ink)
    {
        drawing.Stroke(0.1, new(x, y), new(500, 480));
        var rim = (X: Math.Clamp(x, 0, 1079), Y: Math.Clamp(y, 0, 959));
        // The start is moved to the nearest pixel of the paper, so (500, -20) must leave ink at
        // (500, 0). The last case starts at screen row 1476 + 252 = 1728, on the menu, and there
        // the whole stroke has to stay away.
        Assert.Equal((ink, ink), (drawing.At(rim.X, rim.Y), drawing.At(500, 480)));
    }

    [Fact]
    public void A_click_on_what_leaves_by_itself_is_no_dot_on_the_paper_below()
    {
        var cover = CanvasRoot.Root.Group("Cover").Add<HitArea>();
        PointerInput.Feed(PointerAction.Down, new(500, 1000));
        // The cover goes while the pointer is down, so only the release reaches the paper, and a
        // release without its press must not draw.
        cover.Object.DestroyNow();
        PointerInput.Feed(PointerAction.Up, new(500, 1000));
        Assert.False(drawing.Canvas.HasDrawing);
    }

    [Fact]
    public void Whoever_clicks_on_what_has_just_left_draws_with_his_first_stroke()
    {
        // The two marker components make the paper part of a page and the cover a view that lies
        // over it.
        drawing.Canvas.Object.Parent!.Add<Page>();
        var cover = CanvasRoot.Root.Group("Cover").Fill();
        cover.Add<HitArea>();
        cover.Add<Cover>();
        drawing.Host.Step();
        drawing.Host.Click(400, 600);
        cover.Destroy();
        drawing.Host.Advance(0.3);
        // This click hits the same place 0.3 seconds after the cover was removed, so it was
        // probably meant for the cover and is dropped.
        drawing.Host.Click(400, 600);
        Assert.False(drawing.Canvas.HasDrawing);
        // A stroke is no repeated click, so it counts at once and from its very beginning: there
        // is ink 5 pixels after its start.
        drawing.Stroke(0.1, new(400, 348), new(500, 348));
        Assert.Equal(0, drawing.At(405, 348));
        drawing.Host.Advance(1);
        // After a second of waiting a click draws again; screen row 600 is paper row 600 - 252 =
        // 348.
        drawing.Host.Click(700, 600);
        Assert.Equal(0, drawing.At(700, 348));

        // Words say something over the paper, and let strokes through.
        drawing.Canvas.drawingArea.Above = CanvasRoot.Root.Group("Words").At(0, 800, 1080, 200);
        drawing.Host.Advance(1);
        drawing.Host.Click(200, 900);
        drawing.Canvas.drawingArea.Above = null;
        drawing.Host.Advance(0.2);
        drawing.Host.Click(200, 900);
        // Neither the click under the words nor the one 0.2 seconds after they went has left a
        // dot.
        Assert.NotEqual(0, drawing.At(200, 648));
        // Whoever goes on dotting means it.
        drawing.Host.Advance(0.2);
        drawing.Host.Click(200, 930);
        Assert.Equal(0, drawing.At(200, 678));
        drawing.Stroke(0.1, new(200, 648), new(300, 648));
        Assert.Equal(0, drawing.At(205, 648));
    }

    [Fact]
    public void A_click_that_may_only_light_a_dark_screen_leaves_no_dot()
    {
        // The move is the last sign of a hand before 600 idle seconds. The click after them is
        // dropped, while the one 2 seconds later draws.
        PointerInput.Feed(PointerAction.Move, new(400, 1920 - 600));
        drawing.Host.Advance(600);
        drawing.Host.Click(400, 600);
        Assert.False(drawing.Canvas.HasDrawing);
        drawing.Host.Advance(2);
        drawing.Host.Click(400, 600);
        Assert.True(drawing.Canvas.HasDrawing);
    }

    sealed class Page : Component, IPage;

    sealed class Cover : Component, IView;

    [Fact]
    public void Six_strokes_can_be_taken_back_exactly()
    {
        var pictures = new List<(byte[] Picture, int Track)>();
        for (var i = 0; i < 8; i++)
        {
            // Entry i holds the state before stroke i, so undoing stroke i must lead back to entry
            // i, in the picture as well as in the length of the track.
            pictures.Add((drawing.Picture, drawing.Recorder.DrawingBuffer.Length));
            drawing.Stroke(0.1, new(100 + i * 50, 100), new(800, 100 + i * 100));
        }
        // The loop takes back strokes 7 to 2, which are the six that can be undone; entry 2 is the
        // paper with strokes 0 and 1.
        for (var i = 7; i > 1; i--)
        {
            drawing.Click("Undo");
            Assert.Equal(pictures[i].Picture, drawing.Picture);
            Assert.Equal(pictures[i].Track, drawing.Recorder.DrawingBuffer.Length);
        }
        Assert.False(IsLit("Undo"));
        // The call goes past the dark button, so the canvas itself has to refuse a seventh undo.
        drawing.Canvas.UndoDrawing();
        Assert.Equal(pictures[2].Picture, drawing.Picture);
        // Two strokes are left, to be sent or cleared.
        Assert.Equal((true, true), (IsLit("SendButton/SendButton"), IsLit("Clear")));

        // Whoever has missed "Undo" or "Send" loses nothing by it, not even when he clicks on.
        drawing.Stroke(0.1, new(100, 100), new(800, 100));
        var kept = drawing.Picture;
        // "Clear" alone must not wipe the paper, however often it is clicked; that takes
        // "ClearAll" further down.
        for (var click = 0; click < 3; click++)
        {
            drawing.Click("Clear");
            drawing.Host.Advance(0.65);
        }
        drawing.Stroke(0.1, new(100, 200), new(800, 200));
        drawing.Click("Undo");
        drawing.Click("Clear");
        Assert.Equal(kept, drawing.Picture);

        // Clearing cannot be taken back, and what was cleared is no drawing.
        drawing.Click("ClearAll");
        drawing.Canvas.UndoDrawing();
        Assert.Equal(pictures[0].Picture, drawing.Picture);
        Assert.True(TrackTests.Read(drawing.Recorder.DrawingBuffer).IsDrawingEmpty);
        Assert.Equal((false, false), (IsLit("SendButton/SendButton"), IsLit("Clear")));

        static bool IsLit(string tool) => CanvasRoot.Root.Find(tool)!.Get<ToolButton>()!.Interactable;
    }

    /// <summary>
    /// A line in many pieces covers each pixel as a single piece would, so its edge is as soft and its width the same.
    /// </summary>
    [Fact]
    public void Short_pieces_add_nothing_to_a_line()
    {
        // Draws the same line from (20, 20) to (180, 40) within one Begin, cut into the given
        // number of pieces.
        byte[] Line(int pieces)
        {
            using var target = new RenderTarget(200, 60);
            target.Fill(Color.White);
            var ink = new Ink(target);
            ink.Begin(20, Color.Parse("#2A4BD0"));
            for (var i = 0; i < pieces; i++)
                ink.Draw([Vector2.Lerp(new(20, 20), new(180, 40), (float)i / pieces),
                    Vector2.Lerp(new(20, 20), new(180, 40), (i + 1f) / pieces)]);
            return target.ReadRgba();
        }
        // Soft edges that added up where pieces meet would come out darker with 100 pieces than
        // with one. A difference of 3 per byte is left for rounding.
        Assert.InRange(Line(1).Zip(Line(100)).Max(p => Math.Abs(p.First - p.Second)), 0, 3);
    }

    [Fact]
    public void A_full_track_stops_the_pen()
    {
        // The strokes go straight into the recorder, so the track fills up while the paper stays
        // as it was.
        for (var i = 0; !drawing.Recorder.IsFull; i++)
            TrackTests.Stroke(drawing.Recorder, (i % 2 * 900, 100), (100, 900));
        var before = drawing.Picture;
        drawing.Stroke(0.3, new(100, 100), new(800, 800));
        Assert.Equal(before, drawing.Picture);
    }

    /// <summary>Or a long one would lose its last strokes.</summary>
    [Fact]
    public void A_drawing_that_is_gone_on_with_keeps_its_track_to_the_byte()
    {
        // Sizes, colours, durations and pauses change at different strokes, the first stroke
        // taking no time at all, so that the track holds many mixtures of them. The colour ends in
        // 10 to 26, which keeps it at six digits.
        for (var stroke = 0; stroke < 20; stroke++)
        {
            if (stroke % 3 == 0) drawing.Canvas.SetPencilSize(10 + stroke);
            if (stroke % 4 == 0) drawing.Canvas.SetPencilColor(Color.Parse($"#2A4B{stroke + 10}"));
            drawing.Stroke(0.05 * stroke, new(100 + stroke * 40, 100), new(800, 100 + stroke * 30), new(200, 700));
            drawing.Recorder.UpdateTime(stroke * 0.1f);
        }
        var (picture, track) = (drawing.Picture, drawing.Recorder.DrawingBuffer.Contents.ToArray());
        // The track has to be read and copied before Reset, since the same recorder is used again
        // below.
        var begun = TrackTests.Read(drawing.Recorder.DrawingBuffer);

        drawing.Recorder.Reset();
        drawing.Recorder.RecordCurrentDrawingData("GEN", "CAT", 1, 1);
        drawing.Canvas.Init(DrawingMode.Local, drawing.Recorder);
        // Going on draws the old strokes and also records them anew, and the new track must equal
        // the old one byte for byte.
        drawing.Canvas.GoOnWith(begun);
        Assert.Equal(picture, drawing.Picture);
        Assert.Equal(track, drawing.Recorder.DrawingBuffer.Contents.ToArray());
    }

    [Fact]
    public void Nothing_is_drawn_after_sending()
    {
        var sent = 0;
        drawing.Canvas.OnFinishCallback += () => sent++;
        drawing.Stroke(0.1, new(100, 100), new(800, 100));
        drawing.Click("SendButton/SendButton");
        var (picture, track) = (drawing.Picture, drawing.Recorder.DrawingBuffer.Length);
        // After sending, neither a stroke nor "Undo" may touch picture or track, until
        // EnableDrawingControls gives the paper back.
        drawing.Stroke(0.1, new(100, 500), new(800, 500));
        drawing.Click("Undo");
        Assert.Equal((1, track), (sent, drawing.Recorder.DrawingBuffer.Length));
        Assert.Equal(picture, drawing.Picture);
        drawing.Canvas.EnableDrawingControls();
        drawing.Stroke(0.1, new(100, 500), new(800, 500));
        Assert.NotEqual(picture, drawing.Picture);
    }
}
