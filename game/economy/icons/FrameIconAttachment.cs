/*
 * Delays the change of the badge and frame on a portrait so that it coincides with the end of a
 * flight. On sets the portrait up and holds both back; from then on each parsed own document leads
 * to Refresh, which compares what is worn with what was last seen. Taking something off is applied
 * at once, putting it on after Flight seconds.
 */
namespace Pictaro.Economy;

/// <summary>
/// On the player's own picture in his profile: a new badge or frame is seen there once it has flown there. What he takes
/// off goes at once.
/// </summary>
public sealed class FrameIconAttachment : Component
{
    const float EffectDelay = 1, Flight = 1.6f;

    readonly PlayerProfileManager profiles = PlayerProfileManager.Instance;
    /// <summary>
    /// Read at creation, so what is already worn then does not count as new.
    /// </summary>
    string? oldBadgeIcon = WornBadge, oldFrameIcon = WornFrame;

    static string? WornBadge => BadgeManager.Instance.GetSelectedBadgeIcon(LambdaService.PlayerId);
    static string? WornFrame => FrameManager.Instance.GetSelectedFrameIcon(LambdaService.PlayerId)?.Icon;

    PlayerPicture Picture => Object.Get<PlayerPicture>()!;
    PinnedBadge Badge => Object.Get<PinnedBadge>()!;

    public static void On(Portrait portrait)
    {
        portrait.ShowPlayer(LambdaService.PlayerId);
        portrait.Object.Get<PlayerPicture>()!.HoldsFrame = portrait.Object.Get<PinnedBadge>()!.IsHeld = true;
        portrait.Object.Add<FrameIconAttachment>();
    }

    protected override void OnEnabled()
    {
        profiles.OnSelfDocParsed += Refresh;
        Picture.AttachFrameIcon();
    }

    protected override void OnDisabled() => profiles.OnSelfDocParsed -= Refresh;

    void Refresh()
    {
        RefreshBadge();
        RefreshFrameIcons();
    }

    void RefreshBadge()
    {
        // The document is also parsed for other changes, which must not start the effect.
        if (WornBadge == oldBadgeIcon) return;
        oldBadgeIcon = WornBadge;
        if (oldBadgeIcon == null) Badge.PinOn();
        else Run(DelayRoutineManager.StartAfterDelay(Flight, Badge.PinOn));
    }

    void RefreshFrameIcons()
    {
        if (WornFrame == oldFrameIcon) return;
        oldFrameIcon = WornFrame;
        if (oldFrameIcon == null) Picture.AttachFrameIcon();
        else Run(PutOn());
    }

    /// <summary>
    /// Waits 1 second, shrinks the portrait to 0.85 over the remaining 0.6, then attaches the frame
    /// and springs back. The sum is Flight, so a badge lands at the same moment.
    /// </summary>
    IEnumerator<object?> PutOn()
    {
        yield return new WaitSeconds(EffectDelay);
        VFXManager.Instance.PlaySound("earn");
        new Motion(Flight - EffectDelay).Play(this, size => Box.Scale = new(size), 1, 0.85f);
        yield return new WaitSeconds(Flight - EffectDelay);
        Picture.AttachFrameIcon();
        Motion.Mascot.Play(this, size => Box.Scale = new(size), 0.85f, 1);
    }
}
