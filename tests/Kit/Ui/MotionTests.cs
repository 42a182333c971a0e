/*
 * Plays tweens on boxes under the canvas root and checks where they end, what they report and what
 * they log. Prepare adds a tween and notes its type name in done when it completes, so the list
 * shows both that a tween ended and how often. Time passes only through host.Advance, and errors
 * gathers what is logged meanwhile. The spinner test compares whole pictures instead.
 */
using System.Numerics;
using Corvane.Ui;
using Vaelo;

namespace Kit.Tests.Ui;

public sealed class MotionTests : IDisposable
{
    readonly HeadlessHost host = new();
    readonly LogCapture errors = new();
    readonly List<string> done = [];

    public void Dispose()
    {
        errors.Dispose();
        host.Dispose();
    }

    [Fact]
    public void A_tween_plays_once_at_a_time()
    {
        var o = Box(0, 0);
        var alpha = Prepare<CvTweenAlpha>(o);
        alpha.Alpha = 0;
        alpha.PlayTween();
        host.Advance(0.1);
        // A second call while the tween is running must not lead to a second completion.
        alpha.PlayTween();
        host.Advance(0.2);
        Assert.Equal(["CvTweenAlpha"], done);
        Assert.Equal(0, o.Get<CanvasGroup>()!.Alpha);

        alpha.Alpha = 1;
        alpha.PlayTween();
        host.Advance(0.1);
        alpha.KillTween();
        // Read right after the kill, partway through. The value must stay there, and a killed
        // tween reports no completion, so done keeps its single entry.
        var stopped = o.Get<CanvasGroup>()!.Alpha;
        host.Advance(0.3);
        Assert.InRange(stopped, 0.1f, 0.9f);
        Assert.Equal(stopped, o.Get<CanvasGroup>()!.Alpha);
        Assert.Single(done);
    }

    [Fact]
    public void Size_scale_colour_and_place_go_to_their_ends()
    {
        var o = Box(0, 0);
        var image = o.Add<CvImage>();
        var size = Prepare<CvTweenRectTransformSize>(o);
        (size.TweenWidth, size.Height) = (false, 300);
        var scale = Prepare<CvTweenTransformScale>(o);
        (scale.Scale, scale.TweenY) = (new(2, 2, 1), false);
        var color = Prepare<CvTweenColor>(o);
        color.Color = Tone.Sun.Face;
        foreach (var tween in o.GetAll<CvTween>()) tween.PlayTween();
        host.Advance(0.3);
        Assert.Equal((new Vector2(100, 300), new Vector2(2, 1), Tone.Sun.Face),
            (o.Box.Size, o.Box.Scale, image.RendererTint));
        // The tween works on the tint that multiplies the image and leaves its own colour alone.
        Assert.Equal(Color.White, image.Color);

        var other = Box(100, 0);
        var move = Prepare<CvTweenRectTransformMove>(other);
        (move.ContainerSelection, move.Axis, move.MyEdge, move.ContainerEdge) =
            (ContainerType.RootCanvas, Axis.Vertical, Edge.Bottom, Edge.Bottom);
        move.PlayTween();
        host.Advance(0.3);
        // World places count from the middle of the canvas with y downwards, so the bottom edge is
        // at half the height.
        Assert.Equal(CanvasRoot.Height / 2, other.Box.GetWorldRect().YMax, 0.5f);
        Assert.Equal(4, done.Count);
    }

    [Fact]
    public void What_is_missing_is_logged()
    {
        var o = Box(0, 0);
        var move = Prepare<CvTweenRectTransformMove>(o);
        move.Container = Box(0, 0).Box;
        // Destroyed before the tween starts, so the container is assigned but no longer usable.
        move.Container.Owner.Destroy();
        move.PlayTween();
        // The object has no image to colour, so this tween fails as well, after the first; the
        // messages keep that order.
        Prepare<CvTweenColor>(o).PlayTween();
        host.Advance(0.3);
        Assert.Empty(done);
        Assert.Equal(
        [
            "Unable to get container RectTransform. Did you forget to assign one in the Inspector?",
            "Could not find an attached CanvasRenderer component",
        ], errors.Take());
    }

    [Fact]
    public void In_a_long_wait_the_spinner_moves_seldom_but_does_not_stand_still()
    {
        CanvasRoot.Root.Spinner().At(400, 900);
        host.Advance(10.1);
        List<byte[]> seen = [];
        // Nine pictures a quarter of a second apart give eight pairs over two seconds. Two pairs
        // that differ mean one move per second after the first ten seconds.
        for (var i = 0; i <= 8; i++, host.Advance(0.25)) seen.Add(host.Picture());
        Assert.Equal(2, seen.Zip(seen.Skip(1)).Count(pair => !pair.First.SequenceEqual(pair.Second)));
    }

    static SceneObject Box(float x, float y) => new SceneObject("box", CanvasRoot.Root).At(x, y, 100, 100);

    T Prepare<T>(SceneObject on) where T : CvTween, new()
    {
        var tween = on.Add<T>();
        // The listener has to be in place before PlayTween, or the end could be missed.
        tween.OnComplete.AddListener(() => done.Add(typeof(T).Name));
        return tween;
    }
}
