/*
 * Runs the banner slots of the network. Each handle stands for a Banner, which keeps its frame and
 * the view last shown in it. Showing takes the next house ad, puts its strip into the frame and
 * reports the impression; hiding destroys only the view, so the same slot can be shown again with
 * another ad.
 */
using Corvane.Ui;

namespace Corvane.Ads;

public sealed partial class HouseNetwork
{
    public NativeHandle CreateBannerAd(string? slotName, int maxAdWidth, int maxAdHeight) =>
        Create(slotName, name => new Banner(name, maxAdWidth, maxAdHeight));

    public void SetBannerAdPosition(NativeHandle banner, int x, int y, int width, int height) =>
        Living<Banner>(banner)?.MoveTo(x, y, width, height);

    public void ShowBannerAd(NativeHandle banner)
    {
        // A hidden banner still refers to its destroyed view, hence the test for a living one.
        if (Living<Banner>(banner) is not { } slot || slot.View.Alive() != null) return;
        if (IsShortOfMemory()) Send(to => to.OnBannerAdFailedMemoryThreshold, slot.Hash, "show");
        else if (!HasFill(slot.Name)) Send(to => to.OnBannerAdFailedToDisplay, slot.Hash);
        else
        {
            var ad = HouseAd.Next();
            slot.Show(ad.Banner(clicked: () => Send(to => to.OnBannerAdClicked, slot.Hash)));
            Send(to => to.OnBannerAdDisplayed, slot.Hash);
            lastBanner = Impress(NewImpressionId(), slot, "banner", ad);
        }
    }

    public void HideBannerAd(NativeHandle banner) => Living<Banner>(banner)?.View?.Destroy();

    public void DestroyBannerAd(NativeHandle banner)
    {
        // Hiding must come first, because Living no longer finds a slot that is marked as
        // destroyed.
        HideBannerAd(banner);
        Living<Banner>(banner)?.IsDestroyed = true;
    }

    sealed class Banner(string name, int maxWidth, int maxHeight) : Slot(name)
    {
        /// <summary>In units of the canvas, so that it grows with the window.</summary>
        Rect frame = new(220, CanvasRoot.Height - 100, 640, 100);

        public SceneObject? View { get; private set; }

        public void Show(SceneObject view) => View = view.At(frame.X, frame.Y, frame.Width, frame.Height);

        public void MoveTo(int x, int y, int width, int height)
        {
            // A maximum of 0 sets no limit. A narrowed banner is centred in the width asked for: x
            // 0, width 1280 and maximum 728 at scale 2 give x 138 and width 364.
            var shownWidth = maxWidth > 0 ? Math.Min(width, maxWidth) : width;
            var shownHeight = maxHeight > 0 ? Math.Min(height, maxHeight) : height;
            var scale = CanvasRoot.ScaleFactor;
            frame = new((x + (width - shownWidth) / 2f) / scale, y / scale, shownWidth / scale, shownHeight / scale);
            if (View.Alive() is { } view) Show(view);
        }
    }
}
