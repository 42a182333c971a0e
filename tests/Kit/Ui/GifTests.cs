/*
 * Checks the GIF decoder against Skia, against hand-written bytes and against random damage, and
 * then the player that puts decoded frames on a texture. Decoder tests go through Open or Read and
 * call ReadNextFrame once per frame. Player tests build a player with Player, which starts
 * loading, and then step the headless host through StepUntil or Watch until the awaited state
 * comes. Frame tells which of three known pictures is showing by looking at two pixels. Simulated
 * time passes only in host steps, while loading and the decoding thread run in real time, so the
 * tests wait for conditions and not for a fixed number of steps.
 */
using Corvane.Ui;
using SkiaSharp;
using Vaelo;
using Status = Corvane.Ui.CvGifDecoder.Status;

namespace Kit.Tests.Ui;

/// <summary>
/// The files were written by ImageMagick, but for one that never clears its table of codes. Four differ only in how
/// their three frames are disposed of.
/// </summary>
public sealed class GifTests : IDisposable
{
    // A screen of 2 x 1 with black and white, and an image that fills it with white and black.
    const string Screen = "474946383961 0200 0100 80 00 00 000000 FFFFFF ";
    /// <summary>
    /// An image descriptor with little-endian numbers: left 0, top 0, width 2, height 1, and no
    /// flags, so the image uses the colour table of the screen.
    /// </summary>
    const string Place = "2C 0000 0000 0200 0100 00 ";
    /// <summary>
    /// Colours take 2 bits, so codes start at 3 bits, with 4 to clear and 5 to end. Read from the
    /// lowest bit, 0C 0A gives 4, 1, 0, 5: white, then black.
    /// </summary>
    const string Image = Place + "02 02 0C0A 00 ";

    readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData("noise", "noise")]
    [InlineData("interlaced", "interlaced")]
    [InlineData("full-table", "full-table")]
    [InlineData("undefined", "undefined")]
    [InlineData("none", "none")]
    [InlineData("background", "background")]
    [InlineData("previous", "none")] // going back to the frame before is not supported: the canvas stays
    public void Frames_are_those_that_Skia_sees(string file, string lookalike)
    {
        // Skia decodes the lookalike, which is the same file except for "previous", whose frames
        // must come out like those of "none".
        using var codec = SKCodec.Create(PathOf(lookalike));
        var decoder = Open(File.ReadAllBytes(PathOf(file)));
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        // At least one frame is compared, whatever count the codec reports for a still picture.
        var count = Math.Max(1, codec.FrameCount);
        for (var i = 0; i < count; i++)
        {
            using var bitmap = new SKBitmap(info);
            Assert.Equal(SKCodecResult.Success, codec.GetPixels(info, bitmap.GetPixels(), new SKCodecOptions(i)));
            decoder.ReadNextFrame(loop: false);
            // The decoder gives the bottom row first and Skia the top row, so the rows are turned
            // over before they are compared.
            var rows = bitmap.Bytes.Chunk(info.RowBytes).Reverse();
            Assert.Equal(rows.SelectMany(row => row), decoder.GetCurrentFrame()!.Image);
            // Skia tells milliseconds and the decoder seconds. A still picture has no delay to
            // compare.
            if (count > 1) Assert.Equal(codec.FrameInfo[i].Duration / 1000f, decoder.GetDelayCurrentFrame(), 0.001f);
        }
        // The count stays 0 while frames are still being read. Only the read past the last frame,
        // with loop off, sets it along with AllFramesRead, and that read is not an error.
        Assert.Equal(0, decoder.NumberOfFrames);
        decoder.ReadNextFrame(loop: false);
        Assert.Equal((true, false, count), (decoder.AllFramesRead, decoder.Error(), decoder.NumberOfFrames));
    }

    [Theory]
    [InlineData(Screen + Image + "3B", "FFFFFFFF000000FF 1")]
    [InlineData(Screen + "21FF 0B 4E45545343415045322E30 03 010000 00 00" + Image, "FFFFFFFF000000FF 0")]
    [InlineData(Screen + "2C 0100 0000 0200 0100 00 02 02 0C0A 00", "00000000FFFFFFFF 1")] // over the edge
    [InlineData(Screen + Place + "02 01 0C 00", "FFFFFFFF000000FF 1")] // ends early
    [InlineData(Screen + Place + "02 02 B401 00", "000000FF000000FF 1")] // an entry that would lead to itself
    [InlineData(Screen + Place + "09 02 0C0A 00", "error")]
    [InlineData(Screen + Place + "02 05 0C", "error")]
    [InlineData(Screen + "2C 0000 0000 FFFF FFFF 00 02 00", "error")]
    [InlineData(Screen + "3B", "error")]
    [InlineData(Screen + "77", "error")]
    [InlineData("474946383961 0200 0100 00 00 00" + Image, "error")]
    [InlineData("474946383961 FFFF FFFF 00 00 00", "no header")]
    [InlineData("474947383961 0200 0100 00 00 00", "no header")]
    public void Odd_files_are_read_as_far_as_they_go(string hex, string expected)
    {
        var decoder = new CvGifDecoder();
        var status = decoder.Read(new MemoryStream(Bytes(hex)));
        // Called even where Read has refused the header, so it must not throw then either.
        decoder.ReadNextFrame(loop: true);
        // The order matters: the frame is looked at only when neither the header nor the image has
        // failed. The text is the RGBA bytes of both pixels and the loop count, which is 1 for a
        // file that names none and 0 where the extension block says 0.
        Assert.Equal(expected, status != Status.StatusOk ? "no header" : decoder.Error() ? "error"
            : $"{Convert.ToHexString(decoder.GetCurrentFrame()!.Image)} {decoder.GetLoopCount()}");
    }

    [Fact]
    public void A_damaged_file_gives_whole_frames_or_an_error()
    {
        // A fixed seed gives the same damage in each run, so a failure can be repeated.
        var random = new Random(1);
        byte[][] files =
            [.. new[] { "interlaced", "background", "noise" }.Select(name => File.ReadAllBytes(PathOf(name)))];
        var errors = 0;
        for (var i = 0; i < 3000; i++)
        {
            // Each twentieth round takes "noise"; the others take "background" when i is odd and
            // "interlaced" when it is even.
            var whole = files[i % 20 == 0 ? 2 : i % 2];
            // Each seventh round also cuts the file short, to at least one byte. The range makes a
            // new array even at full length, so the hits below never reach the bytes kept in
            // files.
            var bytes = whole[..(i % 7 == 0 ? random.Next(1, whole.Length) : whole.Length)];
            for (var hits = random.Next(1, 5); hits > 0; hits--)
                bytes[random.Next(bytes.Length)] = (byte)random.Next(256);
            var decoder = Open(bytes);
            // Five looping reads go beyond the three frames of "background", so starting over is
            // tried on damaged data too.
            for (var frame = 0; frame < 5; frame++)
            {
                decoder.ReadNextFrame(loop: true);
                if (decoder.Error()) break;
                Assert.Equal(decoder.GetFrameWidth() * decoder.GetFrameHeight() * 4,
                    decoder.GetCurrentFrame()!.Image.Length);
            }
            if (decoder.Error()) errors++;
        }
        // Both outcomes must be common: with almost no errors the damage would test little, and
        // with almost only errors the check of the frame size would hardly run.
        Assert.InRange(errors, 300, 2700);
    }

    [Theory]
    [InlineData(true, false, true)]
    [InlineData(true, true, true)]
    [InlineData(true, false, false)]
    [InlineData(true, true, false)]
    [InlineData(false, true, true)]
    [InlineData(false, false, false)]
    public void Every_way_of_decoding_plays_alike(bool cache, bool bufferAll, bool threaded)
    {
        var player = Player(PathOf("none"), cache, bufferAll, threaded);
        player.Loop = false;
        Assert.Equal("1 2 3", Watch(player, () => player.State == GifPlayerState.Stopped));
        // With a cache the thread has to come to its end before the second pass begins.
        if (cache && threaded) Assert.True(player.DecodeThread!.Join(10_000));
        player.Play();
        // Decoded again, the first frame lies over what the last pass has left.
        Assert.EndsWith("3", Watch(player, () => player.State == GifPlayerState.Stopped));
        player.Loop = true;
        player.Play();
        host.Advance(1);
        Assert.Equal(GifPlayerState.Playing, player.State);
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 4)]
    public void A_frame_stays_for_its_delay_and_for_any_pause(bool ownTime, float speed)
    {
        // A control block with a delay of 0032 hex, which is 50 hundredths of a second. It stands
        // before the first image only.
        const string halfSecond = "21F9 04 00 3200 00 00 ";
        // The codes are 4, 1, 1, 5, so both pixels are white and only the right one differs from
        // the first frame.
        const string whiteOnly = Place + "02 02 4C0A 00 ";
        var player = Player(Write(Bytes(Screen + halfSecond + Image + whiteOnly + "3B")), threaded: false);
        player.AutoPlay = false;
        player.OverrideTimeScale = ownTime;
        player.TimeScale = speed;
        var texture = player.GifTexture = new(2, 1);
        // Loading must be over before the two seconds below can show that nothing plays unasked.
        StepUntil(() => player.TargetComponent!.Texture == texture);
        host.Advance(2);
        Assert.Equal((GifPlayerState.Stopped, 0), (player.State, Brightness()));

        player.Play();
        // This wait starts at Play and ends when white appears; it only brings the clock to a
        // change of frames. The next one measures how long white stays: 0.5 s at speed 1, 0.125 s
        // at speed 4.
        SecondsUntilChange();
        Assert.Equal(0.5f / speed, SecondsUntilChange(), 0.02f);

        float Brightness() => texture.GetPixel(1, 0).R;

        float SecondsUntilChange()
        {
            // Gives up after two seconds, so a picture that stands still fails the comparison and
            // does not hang the test.
            var (start, before) = (Engine.RealTime, Brightness());
            while (Brightness() == before && Engine.RealTime < start + 2) host.Step();
            return (float)(Engine.RealTime - start);
        }
    }

    [Fact]
    public void The_thread_ends_with_its_player()
    {
        var player = Player(PathOf("none"), cache: false);
        Watch(player, () => Frame(player) == 1);
        // Taken before the player is destroyed, so that the thread can still be waited for
        // afterwards.
        var thread = player.DecodeThread!;
        player.Object.Destroy();
        host.Step();
        Assert.True(thread.Join(10_000));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_file_that_breaks_off_ends_the_thread_and_leaves_its_last_good_frame(bool bufferAll)
    {
        // Without its last six bytes the third frame cannot be completed, while the first two are
        // whole.
        var player = Player(Write(File.ReadAllBytes(PathOf("none"))[..^6]), bufferAll: bufferAll);
        Watch(player, () => Frame(player) == 2 && player.DecodeThread is { IsAlive: false });
        // One more second shows that the player neither goes on to a third frame nor falls back to
        // the first.
        host.Advance(1);
        Assert.Equal(2, Frame(player));
    }

    [Theory]
    [InlineData(null, 0)]
    [InlineData("0102", 1)]
    [InlineData(Screen + "3B", 1)]
    public void What_is_no_picture_is_an_error(string? hex, int told)
    {
        var player = Player(hex == null ? PathOf("missing") : Write(Bytes(hex)));
        // Counts down from the expected number of calls, so 0 is left when it was right. A missing
        // file also ends in the error state, but no call reaches this handler.
        player.OnLoadError += () => told--;
        Watch(player, () => player.State == GifPlayerState.Error);
        Assert.Equal(0, told);
    }

    static string PathOf(string name) => Path.GetFullPath($"../tests/Kit/Ui/gifs/{name}.gif", Engine.ContentFolder);

    static byte[] Bytes(string hex) => Convert.FromHexString(hex.Replace(" ", ""));

    static string Write(byte[] bytes)
    {
        // The name is the same each time, so a second call overwrites the file of the first.
        var path = Path.Combine(Directory.CreateDirectory(Engine.DataFolder).FullName, "made.gif");
        File.WriteAllBytes(path, bytes);
        return path;
    }

    static CvGifDecoder Open(byte[] bytes)
    {
        var decoder = new CvGifDecoder();
        decoder.Read(new MemoryStream(bytes));
        return decoder;
    }

    /// <summary>
    /// The options are set before Init, which starts the loading; until then the player is
    /// Disabled. The image to draw on sits on the same object.
    /// </summary>
    static CvGifPlayer Player(string path, bool cache = true, bool bufferAll = false, bool threaded = true)
    {
        var player = CanvasRoot.Root.Group("picture").Add<RawImage>().Object.Add<CvGifPlayer>();
        Assert.Equal(GifPlayerState.Disabled, player.State);
        player.GifPath = new Uri(path).AbsoluteUri;
        (player.CacheFrames, player.BufferAllFrames, player.UseThreadedDecoder) = (cache, bufferAll, threaded);
        player.Init();
        return player;
    }

    /// <summary>The second frame adds a green disc, the third a blue corner.</summary>
    static int Frame(CvGifPlayer player) => player.TargetComponent!.Texture is not { } shown ? 0
        : shown.GetPixel(15, 6).B == 1 ? 3 : shown.GetPixel(7, 9).G == 1 ? 2 : 1;

    /// <summary>
    /// Lists the frames in the order they appeared, such as "1 2 3". A frame that stays for many
    /// steps is listed once, and the leading 0 for "nothing yet" is dropped. The look comes before
    /// isOver, so the frame of the last step is included.
    /// </summary>
    string Watch(CvGifPlayer player, Func<bool> isOver)
    {
        List<int> frames = [0];
        StepUntil(() =>
        {
            if (Frame(player) != frames[^1]) frames.Add(Frame(player));
            return isOver();
        });
        return string.Join(' ', frames.Skip(1));
    }

    /// <summary>Fetching and decoding take real time.</summary>
    void StepUntil(Func<bool> isOver) => Assert.True(SpinWait.SpinUntil(() =>
    {
        // At least one step is made before the condition is asked, and after 30 real seconds the
        // assertion fails.
        host.Step();
        return isOver();
    }, 30_000));
}
