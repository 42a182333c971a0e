namespace Pictaro.Economy;

/// <summary>On the player's own picture in his profile: a new frame is put on when it has flown there.</summary>
public sealed class FrameIconAttachment : Component
{
    const float EffectDelay = 1, FrameDelay = 1.6f;

    readonly FinderManager finder = FinderManager.Instance;
    string? oldFrameIcon = Worn;

    static string? Worn => FrameManager.Instance.GetSelectedFrameIcon(LambdaService.PlayerId)?.Icon;

    PlayerPicture Picture => Object.Get<PlayerPicture>()!;

    public static void On(Portrait portrait)
    {
        portrait.ShowPlayer(LambdaService.PlayerId);
        portrait.Object.Get<PlayerPicture>()!.HoldsFrame = true;
        if (portrait.Object.Get<FrameIconAttachment>() == null) portrait.Object.Add<FrameIconAttachment>();
    }

    protected override void OnEnabled()
    {
        finder.OnDocumentLoaded += RefreshFrameIcons;
        Picture.AttachFrameIcon();
    }

    protected override void OnDisabled() => finder.OnDocumentLoaded -= RefreshFrameIcons;

    void RefreshFrameIcons(PlayerProfileDocument document)
    {
        if (Worn == oldFrameIcon) return;
        oldFrameIcon = Worn;
        if (oldFrameIcon == null) Picture.AttachFrameIcon();
        else Run(PutOn());
    }

    IEnumerator<object?> PutOn()
    {
        yield return new WaitSeconds(EffectDelay);
        VFXManager.Instance.PlaySound("earn");
        new Motion(FrameDelay - EffectDelay).Play(this, size => Box.Scale = new(size), 1, 0.85f);
        yield return new WaitSeconds(FrameDelay - EffectDelay);
        Picture.AttachFrameIcon();
        Motion.Mascot.Play(this, size => Box.Scale = new(size), 0.85f, 1);
    }
}
