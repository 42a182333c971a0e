/*
 * Paints the object into a layer of its own, then keeps of it only as much as the alpha of the
 * mask sprite's image allows. Without such an image the object is painted as usual. A new sprite,
 * enabling and disabling each report a change to the image beside it.
 */
namespace Corvane.Ui;

/// <summary>Cuts the image beside it with the form of a second sprite, stretched over the same rectangle.</summary>
public sealed class CvMask : Component, IPaintEffect
{
    Sprite? alphaMask;
    CvImage? image;

    public CvImage? Image => image.Alive() ?? (image = Object.Get<CvImage>());

    public Sprite? AlphaMask
    {
        get => alphaMask;
        set
        {
            if (SetPropertyUtility.SetClass(ref alphaMask, value)) SetDirty();
        }
    }

    public void SetDirty() => Image?.Changed();

    public void Apply(Painter p, Action paint)
    {
        if (AlphaMask?.Image(p.Rect.Width * p.Scale, p.Rect.Height * p.Scale) is not { } form)
        {
            paint();
            return;
        }
        using var layer = new SKAutoCanvasRestore(p.Canvas, false);
        // Without a layer of its own the cut would also erase what was on the canvas before.
        p.Canvas.SaveLayer();
        paint();
        using var cut = new SKPaint { BlendMode = SKBlendMode.DstIn };
        p.Canvas.DrawImage(form, p.Rect, new SKSamplingOptions(SKFilterMode.Linear), cut);
    }

    protected override void OnEnabled() => SetDirty();

    protected override void OnDisabled() => SetDirty();
}
