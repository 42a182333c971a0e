/*
 * Plays audioId when a drag ends, but keeps silent while a stinger still sounds or an inelastic
 * view lies at either end.
 */
namespace Pictaro.App;

/// <summary>Lets the scroll view on the same object sound when it is thrown on.</summary>
public sealed class ScrollListener : Component, IPointerEndDrag
{
    const float NearEnd = 0.01f;

    public string audioId { get; set; } = "whoosh1";

    public void OnPointerEndDrag(PointerEvent e)
    {
        if (Object.Get<ScrollView>() is not { } scroll || VFXManager.Instance.IsStingerSoundPlaying) return;
        var place = scroll.Horizontal ? scroll.NormalizedPosition.X : scroll.NormalizedPosition.Y;
        if (!scroll.IsElastic && (scroll.Horizontal || scroll.Vertical) && place is >= 1 or <= NearEnd) return;
        var way = Vector2.Abs(e.Position - e.PressPosition);
        // With one axis the drag must go farther along it than across: in a horizontal view 31 by
        // 30 sounds, 30 by 30 does not.
        if (scroll.Horizontal != scroll.Vertical && (scroll.Horizontal ? way.X <= way.Y : way.Y <= way.X)) return;
        VFXManager.Instance.PlaySound(audioId);
    }
}
