/*
 * Keeps what is already painted only where a second sprite is opaque, and notifies the image
 * beside it when that sprite changes or the mask is switched on or off.
 */
namespace Corvane.Ui;

/// <summary>Cuts the image beside it with the form of a second sprite, stretched over the same rectangle.</summary>
public sealed class CvMask : Component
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

    internal static void Cut(Painter p, Sprite mask)
    {
        if (mask.Image(p.Rect.Width * p.Scale, p.Rect.Height * p.Scale) is not { } form) return;
        // DstIn multiplies what is on the canvas by the alpha of the form and ignores its colours,
        // so the image has to be painted first.
        using var paint = new SKPaint { BlendMode = SKBlendMode.DstIn };
        p.Canvas.DrawImage(form, p.Rect, new SKSamplingOptions(SKFilterMode.Linear), paint);
    }

    protected override void OnEnabled() => SetDirty();

    protected override void OnDisabled() => SetDirty();
}
