/*
 * Checks the headless host and what drives it: the pace of the display, scripts read line by line,
 * and the thread on which awaited work goes on. Spot is a graphic that logs the input it gets, so
 * the script test can compare what was sent with what arrived. The thread tests depend on the
 * calling thread being the one that steps the host.
 */
using System.Text.Json;

namespace Vaelo.Tests;

public sealed class HostTests : IDisposable
{
    /// <summary>
    /// At half scale the canvas of 1080 by 1920 gives pictures of 540 by 960.
    /// </summary>
    readonly HeadlessHost host = new(scale: 0.5f);

    public void Dispose() => host.Dispose();

    sealed class Spot : Graphic, IPointerClick, IImmediateDrag
    {
        public readonly List<string> Log = [];
        protected override void Paint(Painter p) => p.RoundRect(p.Rect, 0, Color);
        public void OnPointerClick(PointerEvent e) => Log.Add("click");
        public void OnPointerDrag(PointerEvent e) => Log.Add($"drag {e.Position.X:0} {e.Position.Y:0}");
        protected override void Update()
        {
            foreach (var typed in Keys.Typed) Log.Add(typed.Key == Key.None ? typed.Text : typed.Key.ToString());
            // Using the key clears it within the same frame, so the log says "back, then False".
            if (!Keys.BackPressed) return;
            Keys.UseBack();
            Log.Add($"back, then {Keys.BackPressed}");
        }
    }

    /// <summary>
    /// Each time in milliseconds gives one sign, plus where the display sets the pace. Three short
    /// waits at the start change nothing; the sixth in a row does, and a single long one of 20 does
    /// not change it back.
    /// </summary>
    [Theory]
    [InlineData("a display that waits, after the first pictures", "2 2 2 17 17 3 17 17", "++++++++")]
    [InlineData("a driver that does not wait", "2 2 2 2 2 2 2 20 2", "+++++----")]
    public void The_display_sets_the_pace_where_pictures_wait_for_it(string what, string milliseconds, string expected)
    {
        var pace = new DisplayPace();
        var paces = milliseconds.Split(' ').Select(time => pace.Sets(ulong.Parse(time) * 1_000_000) ? '+' : '-');
        // The description is compared too, so that a failure names its case.
        Assert.Equal((what, expected), (what, string.Concat(paces)));
        // After a rest the count starts afresh, so a short wait gives a plus again even in the
        // second case.
        pace.Rest();
        Assert.True(pace.Sets(2_000_000));
    }

    [Fact]
    public void A_script_plays_by_lines()
    {
        var spot = new SceneObject("Spot", new SceneObject("Page", CanvasRoot.Root)).Add<Spot>();
        spot.Object.Parent!.Box.Fill();
        spot.Box.Place(100, 200, 50, 40);
        spot.Color = Color.Parse("#FF0000");
        var picture = Path.Combine(Engine.DataFolder, "picture.png");
        var answers = new StringWriter();
        // Each line up to quit gets one answer, 14 in all; the wait after it gets none. Those that
        // fail are the clicks on the empty place and on the page, the unknown key, the wait for a
        // missing object and the unknown command.
        new LineScript(host).Run(new StringReader($"""
            wait Page/Spot
            click Page/Spot
            click 10 10
            click Page
            drag 0.03 110 210 140 230
            text Zoë ж
            key escape
            key f99
            wait 0.1
            wait Nothing 0.1
            picture {picture}
            state Spot
            dance
            quit
            wait 1
            """), answers);
        var lines = answers.ToString().Split('\n', StringSplitOptions.RemoveEmptyEntries);
        Assert.Equal("ok ok failed: failed: ok ok ok failed: ok failed: ok ok failed: ok",
            string.Join(' ', lines.Select(l => l.Split(' ')[0])));
        // Events are in screen pixels from the bottom left: (140, 230) arrives as (70, (1920 -
        // 230) / 2 = 845). The 0.03 seconds make two frames, so the first drag lies halfway. The
        // drag adds no click.
        Assert.Equal(["click", "drag 63 850", "drag 70 845", "Zoë ж", "Escape", "back, then False"], spot.Log);

        // Answer 11 belongs to the state command; the slice cuts off "ok ". The place reported is
        // the middle of the spot, from the top left.
        var state = JsonDocument.Parse(lines[11][3..]).RootElement;
        Assert.Equal((125, 220, 50),
            (state.GetProperty("x").GetInt32(), state.GetProperty("y").GetInt32(),
                state.GetProperty("width").GetInt32()));
        using var seen = SKBitmap.Decode(picture);
        Assert.Equal((540, 960), (seen.Width, seen.Height));
        // The pixels are canvas points (120, 220) and (120, 250). The spot ends at 240, so the
        // second shows the background.
        Assert.Equal((SKColors.Red, SKColors.Black), (seen.GetPixel(60, 110), seen.GetPixel(60, 125)));
    }

    [Fact]
    public async Task What_is_awaited_in_a_frame_goes_on_in_a_frame()
    {
        var threads = new List<Thread>();
        Engine.Post(async () =>
        {
            await Task.Run(() => Thread.Sleep(5));
            threads.Add(Thread.CurrentThread);
        });
        // The test itself may go on with another thread from here. The thread that counts is the
        // one that then steps the host in WaitUntil.
        await Task.Yield();
        Assert.True(host.WaitUntil(() => threads.Count > 0));
        Assert.Same(Thread.CurrentThread, threads[0]);
    }

    [Fact]
    public async Task A_thread_that_has_gone_back_to_the_pool_is_not_the_main_thread()
    {
        host.Step();
        // So many tasks make it likely that a pool thread which once ran the test is among those
        // asked.
        var others = Enumerable.Range(0, 1000).Select(_ => Task.Run(() =>
        {
            Thread.Yield();
            return Engine.IsMainThread;
        }));
        Assert.DoesNotContain(true, await Task.WhenAll(others));
        Assert.True(Engine.IsMainThread);
    }
}
