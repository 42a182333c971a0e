/*
 * Draws one badge or frame in a profile and lets its owner wear it or take it off. The Build
 * methods of the two subclasses create the item, set its type and end in ShowOwned or ShowMissing,
 * depending on whether the player has earned it. A click runs OnClick, which calls the subclass's
 * SelectOrUnSelect and hands it Fly as the callback. What is worn is not kept here but asked of
 * the managers through IsWorn, so ShowState has to run again after each change.
 */
namespace Pictaro.Economy;

/// <summary>
/// A badge or frame on a profile: pale until it is earned. Its owner puts it on and takes it off with a click.
/// </summary>
public abstract class WearableItem : Component
{
    const float FlightSeconds = 3;

    SceneObject picture = null!;
    SceneObject? wear, worn, spinner;
    Portrait? playerPic;
    /// <summary>
    /// Set while this item's change is under way. OnClick looks at it on all neighbours, so a
    /// second click on any of them is ignored until the first is done.
    /// </summary>
    bool isProcessing;

    protected string Icon { get; private set; } = "";
    protected abstract bool IsWorn { get; }

    /// <summary>
    /// The items under the same parent, this one included; OnClick relies on that to refresh itself
    /// as well.
    /// </summary>
    WearableItem[] Neighbours => [.. Object.Parent!.GetAllBelow<WearableItem>(false)];

    protected abstract Task SelectOrUnSelect(Action onSelect);

    protected void ShowOwned(SceneObject shown, long playerId, Portrait? target)
    {
        picture = shown;
        playerPic = target;
        // On another player's profile the item stays a mere picture: no click is bound, and wear,
        // worn and spinner remain null.
        if (playerId != LambdaService.PlayerId) return;
        Object.Add<HitArea>();
        Object.Add<CvButton>().OnPointerUpEvent.AddListener(() => _ = OnClick());
        wear = Object.Tag("Wear", T("Wear")).Pin(Alignment.LowerCenter, 0, -16).Object;
        worn = Object.Tag("Worn", T("Worn"), Tone.Sun, "icon-check").Pin(Alignment.LowerCenter, 0, -16).Object;
        spinner = Object.Spinner().Pin(Alignment.LowerCenter, 0, 14).Object;
        spinner.Box.Scale = new(0.5f);
        // Reads IsWorn, which compares Icon, so Create must have set the icon before this method
        // is called.
        ShowState();
    }

    /// <param name="hint">Only its owner is told how to get it.</param>
    protected void ShowMissing(SceneObject shown, long playerId, string label, string hint)
    {
        foreach (var image in shown.GetAllBelow<CvImage>(true)) image.Object.Add<NotEarned>();
        var line = Object.Row("Locked", 8).Fill(4, Box.Height - 72, 4, 16);
        line.Icon("Lock", "icon-lock", 30, Theme.Soft);
        line.Label("Text", label);
        if (playerId == LambdaService.PlayerId) Object.Add<ToolTipBinder>().Init(hint);
    }

    /// <summary>
    /// The height given here also serves the menu, which multiplies it by the number of rows.
    /// </summary>
    protected static TItem Create<TItem>(INode parent, string icon, float height) where TItem : WearableItem, new()
    {
        var item = parent.Group(icon).Sized(240, height).Add<TItem>();
        item.Icon = icon;
        return item;
    }

    async Task OnClick()
    {
        if (Neighbours.Any(item => item.isProcessing)) return;
        isProcessing = true;
        ShowState();
        try
        {
            await SelectOrUnSelect(Fly);
        }
        finally
        {
            // Also after a failure: the choice stands in the document, and goes out with its next save.
            isProcessing = false;
            // The menu may have destroyed this item during the wait, hence the test. All
            // neighbours are refreshed because putting one on takes the mark from the one worn
            // before.
            if (IsAlive) Array.ForEach(Neighbours, item => item.ShowState());
        }
    }

    /// <summary>
    /// Called back from SelectOrUnSelect, possibly after a wait, so both the item and the portrait
    /// are tested again. Without a portrait nothing flies.
    /// </summary>
    void Fly()
    {
        if (IsAlive && playerPic.Alive() is { } target)
            VFXManager.Instance.FlyerSprite(Icon, 1, picture.Box.WorldPosition, target.Box.WorldPosition,
                FlightSeconds);
    }

    /// <summary>
    /// On the owner's items exactly one of the three is active: the spinner during a change,
    /// otherwise "Worn" or "Wear". Elsewhere they are null and nothing happens.
    /// </summary>
    void ShowState()
    {
        spinner?.Active = isProcessing;
        wear?.Active = !isProcessing && !IsWorn;
        worn?.Active = !isProcessing && IsWorn;
    }
}

public sealed class BadgeMenuItem : WearableItem
{
    BadgeType type;

    static BadgeManager Badges => BadgeManager.Instance;

    protected override bool IsWorn => Badges.GetSelectedBadgeIcon(LambdaService.PlayerId) == Icon;

    /// <summary>
    /// The index counts from 0 among the badges listed, and the label of a locked one from 1: index
    /// 2 reads as number 3.
    /// </summary>
    public static BadgeMenuItem Build(
        INode parent, BadgeType type, string category, string icon, long playerId, int index, Portrait? playerPic)
    {
        var item = Create<BadgeMenuItem>(parent, icon, 310);
        item.type = type;
        var picture = item.Group("Picture").Sized(216, 216).Pin(Alignment.UpperCenter, 0, 8);
        picture.Image("BadgeIcon", icon, 216, 216);
        if (Badges.IsBadgeIconAchieved(type, category, icon, playerId)) item.ShowOwned(picture, playerId, playerPic);
        else item.ShowMissing(picture, playerId, T("badges_locked_state", index + 1),
            T("profile_badges_locked", Badges.GetNumberOfTiersToUnlock(type, category, icon)));
        return item;
    }

    protected override Task SelectOrUnSelect(Action onSelect) => Badges.BadgeSelectOrUnSelect(type, Icon, onSelect);
}

public sealed class FrameMenuItem : WearableItem
{
    FrameType type;

    static FrameManager Frames => FrameManager.Instance;

    /// <summary>
    /// With no frame selected the left side is null, which equals no icon, so no item shows as
    /// worn.
    /// </summary>
    protected override bool IsWorn => Frames.GetSelectedFrameIcon(LambdaService.PlayerId)?.Icon == Icon;

    public static FrameMenuItem Build(INode parent, FrameType type, string icon, long playerId, Portrait? playerPic)
    {
        var item = Create<FrameMenuItem>(parent, icon, 276);
        item.type = type;
        var picture = item.Portrait("Picture", 168, frame: icon).Pin(Alignment.UpperCenter, 0, 18);
        // The portrait shows the owner of the profile, not whoever is looking at it, in a frame he
        // may not have earned yet.
        picture.Show(FriendManager.Instance.GetProfilePic(playerId));
        var needed = Frames.GetNumberOfCategoriesToUnlock(type, icon);
        var categories = Counted("art_book_category", needed);
        if (Frames.IsFrameAlreadyPresent(type, icon, playerId)) item.ShowOwned(picture.Object, playerId, playerPic);
        else item.ShowMissing(picture.Object, playerId, T("Counted_Thing", needed, categories),
            T("profile_frames_locked", needed, categories));
        return item;
    }

    protected override Task SelectOrUnSelect(Action onSelect) => Frames.FrameSelectOrUnSelect(type, Icon, onSelect);
}
