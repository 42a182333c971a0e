namespace Pictaro.Social;

/// <summary>
/// The badge that a player wears, at the upper corner of this object: the lower ones of a portrait tell who has drawn.
/// </summary>
public sealed class PinnedBadge : Component
{
    FinderManager? finder;
    CvImage? badge;
    long playerId;

    /// <summary>Somebody else says when a new one is pinned on.</summary>
    public bool IsHeld { get; set; }

    public static void Show(INode place, long playerId)
    {
        var view = place.Object.Get<PinnedBadge>() ?? place.Object.Add<PinnedBadge>();
        view.playerId = playerId;
        if (view.finder == null)
        {
            view.finder = FinderManager.Instance;
            view.finder.OnDocumentLoaded += view.OnDocumentLoaded;
        }
        view.BadgeHandling();
    }

    public void PinOn()
    {
        var before = badge?.Sprite;
        BadgeHandling();
        if (badge is { Sprite: { } now } && now != before)
            Motion.Mascot.Play(badge, size => badge.Box.Scale = new(size), 2, 1);
    }

    /// <summary>It may have run out behind another screen.</summary>
    protected override void OnEnabled()
    {
        if (finder != null) BadgeHandling();
    }

    protected override void Destroyed() => finder?.OnDocumentLoaded -= OnDocumentLoaded;

    void BadgeHandling()
    {
        var sprite = UIManager.Instance.GetSprite(BadgeManager.Instance.GetSelectedBadgeIcon(playerId));
        if (sprite == null && badge == null) return;
        var size = 0.45f * Box.Width;
        badge ??= Object.Image("Badge", null, size, size).Pin(Alignment.UpperRight, 0.25f * size, -0.2f * size);
        badge.Sprite = sprite;
        badge.Object.Active = sprite != null;
    }

    void OnDocumentLoaded(PlayerProfileDocument document)
    {
        if (document.PlayerID == playerId && !IsHeld) PinOn();
    }
}
