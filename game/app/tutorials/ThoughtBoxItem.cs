namespace Pictaro.App;

/// <summary>The mascot and what it says.</summary>
public sealed class ThoughtBoxItem : Component, ICover
{
    const float Gap = 24, TailHeight = 52;

    /// <summary>Standing for itself, and beside its words.</summary>
    const float LargeMascot = 500, SmallMascot = 300;

    Speech speech = null!;
    CvImage mascot = null!;

    /// <summary>The mascot without its arms: what can be seen beside it can be pressed.</summary>
    HitArea body = null!;

    public SceneObject Words => speech.Object;

    public static ThoughtBoxItem Build(SceneObject parent)
    {
        var box = parent.Group("ThoughtBox");
        var view = box.Add<ThoughtBoxItem>();
        view.speech = box.Speech("Speech", "", T("Tap_To_Go_On"));
        view.mascot = box.Image("Mascot", "mascot-point", LargeMascot, LargeMascot);
        view.body = new SceneObject("Body", view.mascot.Object).Add<HitArea>();
        return view;
    }

    /// <summary>Shows itself with the text of this key.</summary>
    public void Setup(string toastTextKey)
    {
        Object.Active = true;
        speech.Label.Text = T(toastTextKey);
    }

    /// <summary>
    /// In a layer that lets presses through: whoever presses the mascot does not mean the button behind it.
    /// </summary>
    public void TakePresses() => mascot.Object.Add<CanvasGroup>().IgnoreParents = true;

    public void ShowTapToContinue() => speech.Hint!.Object.Active = true;

    public void Hide() => Object.Active = speech.Hint!.Object.Active = false;

    /// <summary>
    /// Near a thing of the screen, and clear of it and of what else is taken there. "top" is the mascot's usual place;
    /// what does not fit on one side goes to the other.
    /// </summary>
    public void SetYPosition(Rect thing, Rect taken, string? position)
    {
        var isLeft = thing.Center.X <= CanvasRoot.Width / 2;
        var beside = isLeft ? CanvasRoot.Width - thing.XMax : thing.X;
        if (position == "top" && beside > LargeMascot + Theme.Margin && thing.YMax > CanvasRoot.Height * 0.8f)
            StandBeside(thing, taken.Y - Gap, isLeft);
        else SpeakInARow(taken.Y - Gap, taken.YMax + Gap, position == "top");
    }

    /// <summary>On the same ground as the thing, with the words overhead.</summary>
    void StandBeside(Rect thing, float top, bool isLeft)
    {
        var (half, feet) = (LargeMascot / 2, MathF.Min(thing.YMax - 80, 1800));
        var x = isLeft
            ? MathF.Max(CanvasRoot.Width / 2, thing.XMax + Gap + half)
            : MathF.Min(CanvasRoot.Width / 2, thing.X - Gap - half);
        PlaceMascot(LargeMascot, x - half, feet - LargeMascot);
        // It points to the right by itself.
        mascot.Box.Scale = new(isLeft ? -1 : 1, 1);
        var size = Measure(794);
        var left = isLeft ? CanvasRoot.Width - Theme.Margin - size.X : Theme.Margin;
        speech.At(left, MathF.Min(top, feet - LargeMascot - 10) - TailHeight - size.Y);
        speech.PointDown(x - left + (isLeft ? -180 : 120));
    }

    /// <summary>The mascot on the left, its words on the right, above or below the thing.</summary>
    void SpeakInARow(float top, float bottom, bool above)
    {
        var size = Measure(CanvasRoot.Width - 2 * Theme.Margin - SmallMascot + 20);
        var height = MathF.Max(size.Y, SmallMascot);
        var fitsAbove = top - height >= Theme.Margin;
        var fitsBelow = bottom + height <= CanvasRoot.Height - Theme.Margin;
        var y = (above && fitsAbove) || !fitsBelow ? MathF.Max(Theme.Margin, top - height) : bottom;
        PlaceMascot(SmallMascot, Theme.Margin - 20, y + (height - SmallMascot) / 2);
        mascot.Box.Scale = Vector2.One;
        speech.At(CanvasRoot.Width - Theme.Margin - size.X, y + (height - size.Y) / 2);
        speech.PointLeft();
    }

    void PlaceMascot(float size, float x, float y)
    {
        mascot.Sized(size, size).At(x, y);
        body.At(0.34f * size, 0.04f * size, 0.38f * size, 0.96f * size);
    }

    /// <summary>The bubble is as high as its text needs at this width.</summary>
    Vector2 Measure(float width)
    {
        speech.Sized(width, null);
        Layout.RebuildNow(speech.Box);
        return speech.Box.Size;
    }
}
