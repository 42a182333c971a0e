/*
 * Adds small display pieces to a parent, and makes an existing one swell briefly. The bar, spinner
 * and dots get a starting size and do not block the pointer, since they only show something.
 */
namespace Corvane.Ui;

public static partial class Blocks
{
    /// <summary>36 high, or the large one of 52.</summary>
    public static ProgressBar ProgressBar(this INode parent, string name, float value, Tone? tone = null,
        bool large = false)
    {
        var bar = new SceneObject(name, parent.Inside).Add<ProgressBar>().Sized(360, large ? 52 : 36);
        bar.Tone = tone ?? Tone.Jade;
        // The setter clamps this to 0 to 1 and turns NaN into 0.
        bar.Value = value;
        bar.BlocksPointer = false;
        return bar;
    }

    /// <summary>Something has flown there, and the place grows for a moment.</summary>
    public static void Swell(this INode place)
    {
        const float swelling = 0.06f;
        var box = place.Object.Box;
        // Half a sine wave: scale 1 at the start, 1.06 halfway, 1 again at the end.
        Motion.Arrival.Play(place, part => box.Scale = new(1 + swelling * MathF.Sin(part * MathF.PI)));
    }

    public static Spinner Spinner(this INode parent, string name = "Spinner")
    {
        // The prefix is needed because plain Spinner means this method here.
        var spinner = new SceneObject(name, parent.Inside).Add<Spinner>().Sized(Ui.Spinner.Width, Ui.Spinner.Height);
        spinner.BlocksPointer = false;
        return spinner;
    }

    public static PageDots PageDots(this INode parent, string name, int count, int page = 0)
    {
        var dots = new SceneObject(name, parent.Inside).Add<PageDots>().Sized(360, 18);
        (dots.Count, dots.Page) = (count, page);
        dots.BlocksPointer = false;
        return dots;
    }
}
