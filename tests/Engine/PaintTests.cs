/*
 * Tests what the painter puts on the screen, by building small scenes and comparing pixels. Most
 * scenes are made with Block and looked at with Seen, which takes a picture from the host and
 * names the colours at given places. Tests of kept pictures compare what is shown after a change
 * with what is shown once the objects were told to paint anew. The rest covers render targets,
 * sprites from bytes and files, and a graphic that throws. Places count from the top left corner,
 * with y down.
 */
using System.Numerics;

namespace Vaelo.Tests;

public sealed class PaintTests : IDisposable
{
    readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Order_clips_and_groups_decide_what_is_seen()
    {
        // Blue is a child of red, so it covers 100 to 300 on both axes, and green covers 150 to
        // 250 across and 0 to 100 down. At (180, 50) red and green overlap, and the later green
        // wins.
        var red = Block("red", 0, 0, 200, 200, "#FF0000");
        var blue = Block("blue", 100, 100, 200, 200, "#0000FF", red);
        Block("green", 150, 0, 100, 100, "#00FF00");
        Assert.Equal("red blue green blue", Seen((50, 50), (150, 150), (180, 50), (250, 250)));

        // Red now covers green at (180, 50), but ends at 200, so (220, 50) is still green.
        red.MoveToFront();
        Assert.Equal("red green", Seen((180, 50), (220, 50)));

        // Clipped to the red block, the blue one ends with it.
        red.Add<Clip>();
        Assert.Equal("blue -", Seen((150, 150), (250, 250)));

        // Lifted, it is drawn last and leaves the clip; a fading group is one picture, so red does not shine through
        // blue.
        blue.Add<DrawOrder>().Order = 1;
        // Half of 255 on black gives 128. Blue shows it at (250, 250), outside red, so lifting
        // takes it out of its parent's clip but not out of its parent's fading.
        red.Add<CanvasGroup>().Alpha = 0.5f;
        using var picture = SKBitmap.Decode(host.Picture());
        Assert.Equal(new SKColor(0, 0, 128), picture.GetPixel(250, 250));
        Assert.Equal(new SKColor(128, 0, 0), picture.GetPixel(50, 50));

        // Blue goes with its parent, and green comes to light at (180, 50), where red had covered
        // it.
        red.Active = false;
        Assert.Equal("- green", Seen((50, 50), (180, 50)));
    }

    [Fact]
    public void What_rests_or_moves_by_whole_pixels_looks_as_freshly_painted()
    {
        var block = new SceneObject("block").Add<Card>();
        block.Box.Place(20.3f, 30.6f, 300, 200);
        byte[] Pixels()
        {
            using var picture = SKBitmap.Decode(host.Picture());
            return picture.Bytes;
        }
        // The repeated pictures let the block come to rest before it is moved. The place has
        // fractions, but the move is by whole pixels, so what was painted at rest can be used
        // again.
        for (var i = 0; i < 6; i++) _ = Pixels();
        block.Box.Position += new Vector2(40, -100);
        var kept = Pixels();
        block.Changed();
        var fresh = Pixels();
        // Two empty pictures would be equal too, so something must have been painted.
        Assert.Contains(fresh, b => b != 0);
        // The bytes of the two pictures may differ by up to 8 of 255, which leaves room for
        // rounding. After the change of size below they must be equal.
        Assert.InRange(kept.Zip(fresh).Max(p => Math.Abs(p.First - p.Second)), 0, 8);

        // Other sizes and places in between are painted anew.
        block.Box.Scale = new(1.5f);
        block.Box.Position += new Vector2(0.5f, 0);
        kept = Pixels();
        block.Changed();
        Assert.Equal(kept, Pixels());
    }

    /// <summary>Rows of a list are kept as pictures, and must not outlive what they show.</summary>
    [Fact]
    public void Every_change_below_a_resting_object_is_seen()
    {
        var row = Block("row", 20, 30, 400, 100, "#2050FF");
        row.Add<CanvasGroup>().Alpha = 0.8f;
        var window = Block("window", 10, 10, 80, 80, "#FFFFFF", row);
        window.Add<Clip>().Radius = 20;
        var photo = Block("photo", 10, 10, 100, 100, "#FF0000", window);
        var text = new SceneObject("text", row).Add<TextGraphic>();
        text.Box.Place(40, 0, 280, 100);
        text.Alignment = Alignment.MiddleLeft;
        text.Text = "Hello 海";
        using var screen = new SKBitmap(500, 200);
        using var canvas = new SKCanvas(screen);
        // Hides the Seen of the class: it paints on its own canvas, without the host, and returns
        // the bytes of the whole picture.
        byte[] Seen()
        {
            canvas.Clear();
            TreePainter.Paint(canvas, 1);
            return screen.Bytes;
        }
        (string Name, Action Change)[] changes =
        [
            ("nothing", () => { }),
            ("place", () => photo.Box.Position += new Vector2(15, 0)),
            ("size", () => photo.Box.SetWidth(30)),
            ("colour", () => photo.Get<Graphic>()!.Color = Color.Parse("#00FF00")),
            ("text", () => text.Text = "Bye 海"),
            ("language", () => Fonts.Language = "zh_CN"),
            ("clip", () => window.Get<Clip>()!.Radius = 0),
            ("switch", () => window.Get<Clip>()!.Enabled = false),
            ("order", () => text.Object.MoveToBack()),
            ("addition", () => Block("new", 300, 20, 50, 50, "#FFFF00", row)),
            ("fading within", () => window.Add<CanvasGroup>().Alpha = 0.3f),
            ("own fading", () => row.Get<CanvasGroup>()!.Alpha = 1),
            ("own size", () => row.Box.SetSize(300, 60)),
            ("turn", () => row.Box.Rotation = 10),
            ("hiding", () => photo.Active = false),
            ("lifting", () => text.Object.Add<DrawOrder>().Order = 1),
            ("end", () => window.Destroy()),
            ("move to another parent", () => text.Object.SetParent(null)),
        ];
        // Is null in the first round, so the check for a visible difference passes there. That is
        // why "nothing", which changes nothing, has to stand first.
        byte[]? before = null;
        foreach (var (name, change) in changes)
        {
            // Lets the scene rest again before the next change. The changes add up, so their order
            // matters: "switch", for example, can be seen because the photo is 100 high in a
            // window of 80.
            for (var i = 0; i < 10; i++) Seen();
            change();
            var seen = Seen();
            // Asks for fresh painting of what lies below the row. The text is added by hand
            // because its last change takes it out of the row, where the search would miss it.
            foreach (var o in row.GetAllBelow<Component>().Select(c => c.Object).Append(text.Object))
                SceneObject.Redraw(o);
            var fresh = Seen();
            Assert.True(seen.Zip(fresh).Max(p => Math.Abs(p.First - p.Second)) <= 8, $"{name} is not seen");
            // A change that left the picture as it was would prove nothing about kept pictures.
            Assert.False(before?.SequenceEqual(fresh) == true, $"{name} changes nothing");
            before = fresh;
        }
        // The language is shared by the whole process and was set by one of the changes, so it is
        // put back for other tests.
        Fonts.Language = "";
    }

    [Fact]
    public void Nothing_is_drawn_while_nothing_changes()
    {
        // A scrolled grid, a fitted text and a focused field stand together here because layout
        // and input could each ask for drawing again and again.
        var scroll = new SceneObject("list").Add<ScrollView>();
        var grid = new SceneObject("content", scroll.Object).Add<GridGroup>();
        scroll.Content = grid.Object;
        var text = new SceneObject("text", grid.Object).Add<TextGraphic>();
        text.Text = "Hello";
        text.Object.Add<ContentFitter>().Horizontal = Fit.Preferred;
        var field = new SceneObject("field").Add<TextField>();
        field.Focused = true;
        // The first half second lets the layout settle. Then the flag is cleared, and the second
        // half second must not set it.
        host.Advance(0.5);
        Engine.NeedsDrawing = false;
        host.Advance(0.5);
        Assert.False(Engine.NeedsDrawing);
        text.Text = "Bye";
        Assert.True(Engine.NeedsDrawing);
    }

    [Fact]
    public void A_broken_graphic_is_logged_once_and_the_rest_is_drawn()
    {
        var messages = 0;
        void Count(string text, string trace, LogKind kind) => messages++;
        Engine.MessageLogged += Count;
        var broken = new SceneObject("broken").Add<Broken>();
        Block("red", 0, 0, 200, 200, "#FF0000");
        for (var i = 0; i < 3; i++)
        {
            // Without this the graphic might not be painted again, and a single message would
            // prove nothing. It throws in three pictures and is logged in one.
            broken.Changed();
            Assert.Equal("red", Seen((50, 50)));
        }
        Engine.MessageLogged -= Count;
        Assert.Equal(1, messages);
    }

    [Fact]
    public void What_is_drawn_on_a_target_is_read_back_exactly_and_shown()
    {
        using var target = new RenderTarget(300, 500);
        var shown = new SceneObject("paper").Add<TargetGraphic>();
        shown.Box.Place(0, 0, 300, 500);
        shown.Target = target;
        target.Fill(Color.White);
        Assert.Equal("white", Seen((100, 100)));

        using var red = new SKPaint { Color = SKColors.Red };
        // The rectangle names the part that is drawn on: columns 246 to 265 and rows 0 to 19. So
        // 245 and 267 stay white.
        target.Draw(c => c.DrawRect(246, 0, 20, 20, red), new(246, 0, 20, 20));
        // Writes straight into the pixels, row by row at 300 to a row, in columns 10 to 29.
        // Touched then tells the target which part has changed, as it cannot see such a write
        // itself.
        for (var y = 480; y < 500; y++) target.Pixels.Slice(y * 300 + 10, 20).Fill(0xFFFF0000);
        target.Touched(new(10, 480, 20, 20));
        Assert.Equal("white red red white red", Seen((245, 10), (247, 10), (265, 10), (267, 10), (20, 490)));

        // The lowest row comes first.
        var rgb = target.ReadRgb();
        // Pixel 20 of the lowest row lies in the red square at the bottom, and pixel 256 beside it
        // on white. The last row read is the top one, so 44 pixels from the end is column 300 - 44
        // = 256, in the upper red square.
        Assert.Equal([255, 0, 0], rgb[(20 * 3)..(20 * 3 + 3)]);
        Assert.Equal([255, 255, 255], rgb[(256 * 3)..(256 * 3 + 3)]);
        Assert.Equal([255, 0, 0, 255], target.ReadRgba()[^(44 * 4)..^(43 * 4)]);

        using var undo = new RenderTarget(300, 500);
        target.CopyTo(undo);
        // Clear would fill the whole canvas, but blue ends at column and row 99, so drawing is
        // held within the given rectangle.
        target.Draw(c => c.Clear(SKColors.Blue), new(0, 0, 100, 100));
        Assert.Equal("blue white", Seen((99, 99), (100, 100)));
        undo.CopyTo(target);
        Assert.Equal("white red", Seen((99, 99), (256, 10)));
        // The copy already equals the target. It is emptied first, so that the equality below can
        // come from WriteRgba alone.
        undo.Fill(Color.Parse("#00000000"));
        undo.WriteRgba(target.ReadRgba());
        Assert.Equal(target.ReadRgba(), undo.ReadRgba());
        using var png = SKBitmap.Decode(target.ToPng());
        // In the PNG the top row comes first again. Upside down, row 10 would be row 489, which is
        // white in this column.
        Assert.Equal(SKColors.Red, png.GetPixel(256, 10));
    }

    [Theory]
    [InlineData("")]
    [InlineData("not a picture")]
    [InlineData("<svg")]
    public void A_broken_picture_gives_none(string content)
    {
        // Both ways of loading give null for such content, where an exception would fail the test.
        Assert.Null(Sprite.FromBytes(System.Text.Encoding.UTF8.GetBytes(content)));
        Assert.Null(Sprite.FromSvg(content));
    }

    [Fact]
    public void A_picture_from_elsewhere_takes_no_more_memory_than_is_needed_of_it()
    {
        // The picture of 8000 by 10 is refused outright, although it has few pixels. The one of
        // 2048 by 1024 comes back at an eighth of its size, with its proportions kept.
        Assert.Null(Sprite.FromBytes(Encoded(8000, 10)));
        var shrunk = Sprite.FromBytes(Encoded(2048, 1024))!;
        Assert.Equal((256, 128), (shrunk.Width, shrunk.Height));

        static byte[] Encoded(int width, int height)
        {
            using var picture = new SKBitmap(width, height);
            return picture.Encode(SKEncodedImageFormat.Png, 100).ToArray();
        }
    }

    [Fact]
    public void Every_sprite_of_the_game_can_be_drawn()
    {
        foreach (var file in Assets.List("sprites", "*.svg"))
        {
            // Cuts the folder and the ending from the path, so "sprites/a.svg" is asked for as
            // "a".
            var sprite = Assets.Sprite(file["sprites/".Length..^".svg".Length]);
            using var pixels = SKBitmap.FromImage(sprite!.Image(32, 32));
            Assert.True(pixels.Pixels.Any(p => p.Alpha > 100), file);
        }
    }

    /// <summary>
    /// Takes one new picture and reads the places from it, in the order given. Colours must match
    /// exactly, without regard to alpha: black gives "-", and a colour without a name comes out as
    /// its own text, which shows in a failed comparison.
    /// </summary>
    string Seen(params (int X, int Y)[] places)
    {
        using var picture = SKBitmap.Decode(host.Picture());
        return string.Join(' ', places.Select(p => picture.GetPixel(p.X, p.Y) switch
        {
            { Red: 255, Green: 255, Blue: 255 } => "white",
            { Red: 255, Green: 0, Blue: 0 } => "red",
            { Red: 0, Green: 255, Blue: 0 } => "green",
            { Red: 0, Green: 0, Blue: 255 } => "blue",
            { Red: 0, Green: 0, Blue: 0 } => "-",
            var other => other.ToString(),
        }));
    }

    static SceneObject Block(string name, float x, float y, float width, float height, string color,
        SceneObject? parent = null)
    {
        var block = new SceneObject(name, parent);
        block.Box.Place(x, y, width, height);
        block.Add<Plain>().Color = Color.Parse(color);
        return block;
    }

    /// <summary>
    /// Fills its rectangle with one flat colour and a radius of 0, so that pixels inside it have
    /// exactly the colour that Seen looks for.
    /// </summary>
    sealed class Plain : Graphic
    {
        protected override void Paint(Painter p) => p.RoundRect(p.Rect, 0, Color);
    }

    sealed class Card : Graphic
    {
        protected override void Paint(Painter p)
        {
            p.Shadow(p.Rect.Move(0, 8), 44, 6, Color.Parse("#FFFFFF80"));
            p.Block(p.Rect, 44, 12, Color.Parse("#2A4BD0"), Color.Parse("#182F92"), 0.2f);
        }
    }

    sealed class Broken : Graphic
    {
        protected override void Paint(Painter p) => throw new InvalidOperationException("broken");
    }
}
