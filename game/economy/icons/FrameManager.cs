namespace Pictaro.Economy;

/// <summary>
/// The frames that players have earned, and the one that each wears. Both stand in their profile documents.
/// </summary>
public sealed class FrameManager
{
    public const string Owned = "frameIconTypes", Selected = "frameSelected";

    /// <summary>Until then the frame of a quest was worn without being chosen.</summary>
    const long ForcedFrameUntil = 1663632000;

    /// <summary>
    /// Seconds for which frames last that can be won again: the quest comes every week. All others stay.
    /// </summary>
    public static readonly IReadOnlyDictionary<FrameType, long> frameIconsActiveLengthMapping =
        new Dictionary<FrameType, long> { [FrameType.QUEST_EVENT] = 7 * 86400 };

    public static FrameManager Instance => Game.Get<FrameManager>();

    static FinderManager Finder => FinderManager.Instance;
    static PlayerProfileDocument? OwnDocument => Finder.GetPlayerDetails(LambdaService.PlayerId);

    /// <summary>A copy without those that have run out.</summary>
    public FrameMapping GetRefreshedFrameIcons(FrameMapping? frames)
    {
        if (frames?.GetValueOrDefault(FrameType.QUEST_EVENT)?.Exists(frame => !frame.IsValid) == true)
            QuestEventManager.Instance.OnFrameExpired();
        return (frames ?? [])
            .Select(type => (type.Key, Frames: type.Value.FindAll(frame => frame.IsValid)))
            .Where(type => type.Frames.Count > 0)
            .ToDictionary();
    }

    /// <param name="saveDoc">Otherwise it goes out with the next save of the document.</param>
    public Task AddFramesToSelfFinderDoc(FrameType type, FrameIcon frame, bool autoEquip, bool saveDoc = true)
    {
        if (OwnDocument is not { } document) return Task.CompletedTask;
        var frames = GetRefreshedFrameIcons(document.AllFrameIconsAchieved);
        frames.TryAdd(type, []);
        frames[type].RemoveAll(held => held.Icon == frame.Icon);
        frames[type].Add(frame);
        var changes = new JsonObject { [Owned] = IconLists.GetBlobSaveObject(frames) };
        if (autoEquip)
        {
            changes[Selected] = IconLists.GetFrameSelectedBlobSave(new(type, frame.Icon));
            QuestEventManager.Instance.OnFrameEquipped();
        }
        return Finder.UpdateSelfPlayerDocument(changes, saveDoc);
    }

    /// <summary>Those that have not run out.</summary>
    public List<FrameIcon> GetFrameIconsOfFrameType(FrameType type, long playerId) =>
        GetRefreshedFrameIcons(Finder.GetPlayerDetails(playerId)?.AllFrameIconsAchieved).GetValueOrDefault(type) ?? [];

    public bool IsFrameAlreadyPresent(FrameType type, string icon, long playerId) => Find(type, icon, playerId) != null;

    /// <summary>
    /// What the profile lists under a type of badges: of the art book also the frames still to be earned.
    /// </summary>
    public (FrameType Type, List<FrameIcon> Frames) GetFrameIconsByBadgeType(BadgeType badgeType, long playerId)
    {
        if (badgeType == BadgeType.ART_BOOK)
            return (FrameType.ART_BOOK, ArtBookManager.Instance.GetFrameIconsOfArtBook(playerId));
        var type = badgeType == BadgeType.SOLO_MODE ? FrameType.SOLO_MODE : FrameType.QUEST_EVENT;
        return (type, GetFrameIconsOfFrameType(type, playerId));
    }

    /// <summary>When it runs out; 0 when it is not held.</summary>
    public long GetTimerForFrame(FrameType type, string icon, long playerId) =>
        type == FrameType.SOLO_MODE ? 0 : Find(type, icon, playerId)?.Duration ?? 0;

    public int GetNumberOfCategoriesToUnlock(FrameType type, string icon) =>
        type == FrameType.ART_BOOK ? ArtBookManager.Instance.GetNumberOfCategoriesToUnlockFrame(icon) : 0;

    /// <summary>Puts the frame on, or takes it off when it is worn. The actions run once the server knows.</summary>
    public Task FrameSelectOrUnSelect(
        FrameType type, string icon, Action? callbackOnSelect = null, Action? callbackOnUnSelect = null)
    {
        if (icon == "" || OwnDocument is not { } document) return Task.CompletedTask;
        return document.FrameSelected == new ShownIcon<FrameType>(type, icon)
            ? UnSelectFrame(type, icon, callbackOnUnSelect)
            : SelectFrame(type, icon, callbackOnSelect);
    }

    public Task SelectFrame(FrameType type, string icon, Action? callback = null) =>
        icon == "" ? Task.CompletedTask : Wear(new(type, icon), isOn: true, callback);

    public Task UnSelectFrame(FrameType type, string icon, Action? callbackOnUnSelect = null) =>
        Wear(new(type, icon), isOn: false, callbackOnUnSelect);

    /// <summary>None when it has run out, or is not the player's.</summary>
    public FrameIcon? GetSelectedFrameIcon(long playerId) =>
        Finder.GetPlayerDetails(playerId)?.FrameSelected is { } worn ? Find(worn.Type, worn.Icon, playerId) : null;

    public FrameIcon? GetForcedQuestEventFrameIcon(long playerId) =>
        GetFrameIconsOfFrameType(FrameType.QUEST_EVENT, playerId).FirstOrDefault();

    /// <summary>Draws the player's frame; the plain one when he wears none that this game has a picture of.</summary>
    public void ProfileFrameIconManagement(Portrait target, long playerId, string outline)
    {
        var frame = GetSelectedFrameIcon(playerId);
        if (SessionManager.ServerTime is > 0 and <= ForcedFrameUntil) frame ??= GetForcedQuestEventFrameIcon(playerId);
        var name = frame != null && UIManager.Instance.GetSprite(frame.Icon) != null ? frame.Icon : outline;
        if (target.FrameName != name) target.FrameName = name;
    }

    /// <summary>Whether the document has as many as the server has granted, of those that have not run out.</summary>
    public bool IsProperSyncForFrames(FrameType type)
    {
        return OwnDocument is not { } document
            || Count(document.AllFrameIconsAchieved) == Count(PlayerManager.Instance.Frames);

        int Count(IReadOnlyDictionary<FrameType, List<FrameIcon>> frames) =>
            frames.GetValueOrDefault(type)?.Count(frame => frame.IsValid) ?? 0;
    }

    FrameIcon? Find(FrameType type, string icon, long playerId) =>
        GetFrameIconsOfFrameType(type, playerId).FindLast(frame => frame.Icon == icon);

    static async Task Wear(ShownIcon<FrameType> frame, bool isOn, Action? saved)
    {
        var selection = IconLists.GetFrameSelectedBlobSave(isOn ? frame : null);
        if (!await Finder.UpdateSelfPlayerDocument(new() { [Selected] = selection })) return;
        saved?.Invoke();
        if (frame.Type == FrameType.ART_BOOK)
            CvTrackManager.Instance.LogCounter(
                "artmastery", 1, "frame_category_tab", frame.Icon, isOn ? "equip" : "unequip");
    }
}
