/*
 * Builds small sprites in memory, shows them on the canvas root and reads single pixels of the
 * rendered picture. Most tests set up an image and hand Compare a line of places with the letter
 * expected at each; Compare steps the host, takes a picture and writes the same line from what it
 * finds. Others ask the objects directly, for pointer hits, gradient colours or sheet frames. The
 * sprites use pure, strong colours because Compare tells them apart by a threshold on each
 * channel.
 */
using Corvane.Ui;
using SkiaSharp;
using Vaelo;

namespace Kit.Tests.Ui;

/// <summary>
/// Looks at the pixels that images leave on the screen. Letters stand for colours: r, g, b, w white, . nothing.
/// </summary>
public sealed class ImageTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly SceneObject home = CanvasRoot.Root;

    public void Dispose() => host.Dispose();

    /// <summary>
    /// 9 x 9 pixels: green corners of 3 x 3, blue edges, a red middle with one white pixel at its lower left.
    /// </summary>
    static Sprite Nine()
    {
        using var surface = SKSurface.Create(new SKImageInfo(9, 9));
        // Lime is full green, 255. SKColors.Green is only 128 and would fall below the threshold
        // in Compare. The later shapes paint over the earlier ones, so the order makes the
        // corners, edges and middle.
        surface.Canvas.Clear(SKColors.Lime);
        using var paint = new SKPaint { Color = SKColors.Blue };
        surface.Canvas.DrawRect(3, 0, 3, 9, paint);
        surface.Canvas.DrawRect(0, 3, 9, 3, paint);
        paint.Color = SKColors.Red;
        surface.Canvas.DrawRect(3, 3, 3, 3, paint);
        paint.Color = SKColors.White;
        // y runs downwards here, so in the middle, which covers 3 to 5 both ways, this is the
        // lower left pixel. It makes single tiles visible.
        surface.Canvas.DrawPoint(3, 5, paint);
        var sprite = Sprite.FromImage(surface.Snapshot());
        sprite.Border = new(3, 3, 3, 3);
        return sprite;
    }

    // Each place is x, y from the upper left of an image of 90 x 60.
    [Theory]
    [InlineData(ImageType.Simple, true, "5,5 g  45,5 b  45,30 r  85,55 g")]
    [InlineData(ImageType.Sliced, true, "1,1 g  45,1 b  1,30 b  45,20 r  88,58 g  45,58 b")]
    [InlineData(ImageType.Sliced, false, "1,1 g  45,1 b  45,20 .  88,58 g")]
    [InlineData(ImageType.Tiled, true, "1,1 g  45,1 b  3,56 w  6,56 w  9,56 w  4,56 r  3,53 w  5,30 r")]
    [InlineData(ImageType.Tiled, false, "1,1 g  45,1 b  45,30 .")]
    public void Borders_keep_their_width(ImageType type, bool fillCenter, string expected)
    {
        // Simple stretches the whole sprite, so a corner becomes 30 x 20. Sliced and Tiled keep
        // corners of 3 x 3. Tiled repeats the middle every 3 pixels, which puts white at x 3, 6
        // and 9 and at y 53 and 56.
        var image = home.Image("image", null, 90, 60).At(0, 0);
        (image.Sprite, image.Type, image.FillCenter, image.PreserveAspect) = (Nine(), type, fillCenter, false);
        Compare(expected);
    }

    [Fact]
    public void Borders_shrink_together_and_the_form_is_kept_where_asked()
    {
        // Two borders of 3 need 6 but only 4 are there, so each shrinks to 2 and the corners cover
        // the whole image.
        var small = home.Image("small", null, 4, 4).At(0, 0);
        (small.Sprite, small.Type) = (Nine(), ImageType.Sliced);
        var wide = home.Image("wide", null, 90, 30).At(10, 0);
        wide.Sprite = Nine();
        // The square sprite becomes 30 x 30 in the middle of 90 x 30. With the image starting at x
        // 10 it covers 40 to 70, so 38 is empty and 41 is a green corner.
        Compare("0,0 g  3,3 g  12,15 .  38,15 .  55,15 r  41,1 g  98,15 .");
    }

    [Fact]
    public void A_coarser_sprite_has_wider_borders_and_a_tint_multiplies_its_colours()
    {
        var image = home.Image("image", null, 90, 60).At(0, 0);
        (image.Sprite, image.Type) = (Nine(), ImageType.Sliced);
        // The borders grow from 3 to 12, and the preferred width is the two of them together, 24.
        // The pixel at 8,8, beyond a border of 3, now lies in the corner.
        image.Sprite.PixelsPerUnit = 25;
        Assert.Equal(24, image.PreferredWidth);
        Compare("8,8 g  45,8 b  45,20 r");
        // Without green the corners turn black, while blue and red stay as they were.
        image.RendererTint = new(1, 0, 1);
        Compare("8,8 .  45,8 b  45,20 r");
    }

    // A quarter of an image of 100 x 100, looked at in the middle of its quarters and of their halves.
    [Theory]
    [InlineData(FillMethod.Horizontal, 0, true, 0.25f, "12,50 r  37,50 .  87,50 .")]
    [InlineData(FillMethod.Horizontal, 1, true, 0.25f, "12,50 .  62,50 .  87,50 r")]
    [InlineData(FillMethod.Vertical, 0, true, 0.25f, "50,87 r  50,62 .  50,12 .")]
    [InlineData(FillMethod.Vertical, 1, true, 0.25f, "50,87 .  50,12 r")]
    [InlineData(FillMethod.Radial360, (int)Origin360.Bottom, true, 0.25f, "25,75 r  25,25 .  75,75 .  75,25 .")]
    [InlineData(FillMethod.Radial360, (int)Origin360.Bottom, false, 0.25f, "25,75 .  25,25 .  75,75 r  75,25 .")]
    [InlineData(FillMethod.Radial360, (int)Origin360.Top, true, 0.5f, "25,75 .  25,25 .  75,75 r  75,25 r")]
    [InlineData(FillMethod.Radial180, (int)Origin180.Bottom, true, 0.5f, "25,50 r  75,50 .")]
    [InlineData(FillMethod.Radial180, (int)Origin180.Left, false, 0.5f, "50,25 .  50,75 r")]
    [InlineData(FillMethod.Radial90, (int)Origin90.BottomLeft, true, 0.5f, "25,40 r  60,75 .  10,10 r")]
    [InlineData(FillMethod.Radial90, (int)Origin90.TopRight, true, 0.5f, "75,60 r  40,25 .")]
    [InlineData(FillMethod.Radial360, 0, true, 0.0005f, "25,75 .  49,99 .")]
    [InlineData(FillMethod.Radial360, 0, true, 1.5f, "25,75 r  25,25 r  75,75 r  75,25 r")]
    public void A_part_is_filled(FillMethod method, int origin, bool clockwise, float amount, string expected)
    {
        // Clockwise from the bottom, the first quarter of a full turn is the lower left one.
        // Radial90 turns about a corner: half of it from the lower left covers what lies above the
        // diagonal, so 25,40 is red and 60,75 is not. An amount of 0.0005 paints nothing and 1.5
        // counts as full.
        var image = home.Image("image", null, 100, 100).At(0, 0);
        using var surface = SKSurface.Create(new SKImageInfo(4, 4));
        surface.Canvas.Clear(SKColors.Red);
        (image.Sprite, image.Type) = (Sprite.FromImage(surface.Snapshot()), ImageType.Filled);
        // An origin holds only if the current method knows it, so the method has to be set first.
        image.FillMethod = method;
        (image.FillOrigin, image.FillClockwise, image.FillAmount) = (origin, clockwise, amount);
        Compare(expected);
    }

    [Fact]
    public void An_origin_that_the_fill_method_does_not_know_is_the_first()
    {
        var image = home.Image("image", null, 1, 1);
        // Set before the method on purpose: the change to Horizontal, which has the origins 0 and
        // 1, must bring the 3 back to 0.
        image.FillOrigin = 3;
        image.FillMethod = FillMethod.Horizontal;
        Assert.Equal(0, image.FillOrigin);
        foreach (var unknown in new[] { 2, 4, -1 })
        {
            image.FillOrigin = unknown;
            Assert.Equal(0, image.FillOrigin);
        }
    }

    [Fact]
    public void The_pointer_goes_through_what_is_transparent()
    {
        using var surface = SKSurface.Create(new SKImageInfo(10, 10));
        using var paint = new SKPaint { Color = SKColors.Red };
        surface.Canvas.DrawRect(0, 0, 5, 10, paint);
        var image = home.Image("image", null, 100, 100).At(0, 0);
        image.Sprite = Sprite.FromImage(surface.Snapshot());
        // Points count from the middle of the image: the red half, the transparent half, and one
        // outside the 100 x 100 box.
        bool[] Hits() => [image.Hit(new(-25, 0)), image.Hit(new(25, 0)), image.Hit(new(75, 0))];
        Assert.Equal([true, true, false], Hits());
        image.AlphaHitTestMinimumThreshold = 0.5f;
        Assert.Equal([true, false, false], Hits());
        // No alpha is above 1, so this threshold lets nothing be hit, not even the opaque half.
        image.AlphaHitTestMinimumThreshold = 1.1f;
        Assert.Equal([false, false, false], Hits());
    }

    [Fact]
    public void A_mask_and_a_gradient_change_what_an_image_paints()
    {
        using var surface = SKSurface.Create(new SKImageInfo(10, 10));
        using var paint = new SKPaint { Color = SKColors.Black };
        // Only the upper half is opaque. The mask goes by alpha, for its black does not darken the
        // image.
        surface.Canvas.DrawRect(0, 0, 10, 5, paint);
        var image = home.Image("image", null, 100, 100).At(0, 0);
        image.Object.Add<CvMask>().AlphaMask = Sprite.FromImage(surface.Snapshot());
        var gradient = image.Object.Add<CvGradient>();
        gradient.EffectGradient = new((0, Color.Parse("#FF0000")), (0.5f, Color.Parse("#00FF00")),
            (1, Color.Parse("#0000FF")));
        Compare("1,10 r  50,10 g  98,10 b  1,60 .");
        // Now the middle colour is lost: red and blue blend across the width, and at half strength
        // neither passes the threshold.
        gradient.ModifyVertices = false;
        Compare("1,10 r  50,10 .  98,10 b");
        gradient.ModifyVertices = true;
        gradient.GradientType = GradientDirection.Vertical;
        Compare("1,1 r  98,1 r  50,44 g  50,60 .");
        // The upper right corner lies halfway along the diagonal, so it shows the middle colour,
        // green.
        gradient.GradientType = GradientDirection.Diagonal;
        Compare("1,1 r  98,1 g  2,60 .");
    }

    [Theory]
    [InlineData(0, 1, "0 0.5 1")]
    [InlineData(0, 2, "0.25 0.5 0.75")]
    [InlineData(0.5f, 1, "0 0 0.5")]
    public void A_gradient_can_be_moved_and_enlarged(float offset, float zoom, string expected)
    {
        // The untouched gradient runs from 0 to 1. Zoom 2 shows its middle half, 0.25 to 0.75.
        // Offset 0.5 moves it along, so the place 1 shows what was at 0.5, and what lies before
        // the start keeps the first colour.
        var gradient = home.Image("image", null, 1, 1).Object.Add<CvGradient>();
        (gradient.Offset, gradient.Zoom) = (offset, zoom);
        Assert.Equal(expected,
            FormattableString.Invariant(
                $"{gradient.ColorAt(0).R:0.##} {gradient.ColorAt(0.5f).R:0.##} {gradient.ColorAt(1).R:0.##}"));
    }

    [Fact]
    public void Particles_turn_show_their_frames_and_go()
    {
        var sheet = new SheetAnimation(2, 2);
        // Half of the lifetime is over, so half of the four frames gives 2. With Row 1 only the
        // two frames of that row count: it starts at 2, and half of its length adds 1.
        Assert.Equal(2, sheet.FrameAt(new Particle { StartLifetime = 2, RemainingLifetime = 1 }));
        Assert.Equal(3, (sheet with { Row = 1 }).FrameAt(new Particle { StartLifetime = 2, RemainingLifetime = 1 }));
        Assert.Equal(1,
            (sheet with { FrameConstant = 0.75f }).FrameAt(new Particle { StartLifetime = 2, RemainingLifetime = 1 }));
        var o = new SceneObject("sparks", home).At(0, 0, 100, 100);
        var system = o.Add<ParticleSystem>();
        system.Emit(new Particle
        {
            Size = 20,
            Color = Color.Parse("#FF0000"),
            Velocity = new(40, 0),
            StartLifetime = 1,
            RemainingLifetime = 1,
        });
        o.Add<CvParticleSystem>();
        // A size of 20 around the middle covers 40 to 60, so 65 is still empty.
        Compare("50,50 r  65,50 .");
        // Half a second at a speed of 40 moves the particle by 20, from 50 to 70.
        host.Advance(0.5);
        Compare("50,50 .  70,50 r");
        // The position no longer counts from the object's box, so the same particle shows up
        // elsewhere on the screen.
        system.IsInWorldSpace = true;
        Compare("70,50 .  560,960 r");
        // In total 1.1 seconds have passed, more than the lifetime of 1.
        host.Advance(0.6);
        Assert.True(system.Particles.IsEmpty);
        // Without a particle system on the same object the component switches itself off.
        Assert.False(new SceneObject("none").Add<CvParticleSystem>().Enabled);
    }

    /// <summary>
    /// Two spaces part the places, one space parts a place from its letter. The whole line is
    /// rebuilt from the picture, so a failure shows each place at once.
    /// </summary>
    void Compare(string expected)
    {
        // A step of no length brings the layout up to date without moving what is animated.
        host.Step(0);
        using var picture = SKBitmap.Decode(host.Picture());
        var places = expected.Split("  ");
        Assert.Equal(expected, string.Join("  ", places.Select(place =>
        {
            var at = place.Split(' ')[0];
            var color = picture.GetPixel(int.Parse(at.Split(',')[0]), int.Parse(at.Split(',')[1]));
            // The first case that fits wins, so white has to come before red. A channel counts
            // above 200 only; dark, transparent and half-blended pixels all give a dot.
            return at + ' ' + (color.Red > 200, color.Green > 200, color.Blue > 200) switch
            {
                (true, true, true) => 'w',
                (true, _, _) => 'r',
                (_, true, _) => 'g',
                (_, _, true) => 'b',
                _ => '.',
            };
        })));
    }
}
