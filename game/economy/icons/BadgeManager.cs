/*
 * Reads and changes the badges in the profile documents that FinderManager holds. Owned badges are
 * grouped by type and category, while the worn one is stored by type and icon alone, so a read of
 * the worn badge checks it against the owned ones. Changes are made on a refreshed copy or a new
 * selection and go out through UpdateSelfPlayerDocument. Questions about categories and tiers are
 * passed on to ArtBookManager.
 */
namespace Pictaro.Economy;

/// <summary>
/// The badges that players have earned, and the one that each wears. Both stand in their profile documents.
/// </summary>
public sealed class BadgeManager
{
    /// <summary>
    /// The keys under which the owned badges and the worn one are written to the document.
    /// </summary>
    public const string Owned = "badgeIconTypes", Selected = "badgeSelected";

    public static BadgeManager Instance => Game.Get<BadgeManager>();

    static ArtBookManager ArtBook => ArtBookManager.Instance;
    static CvTrackManager Track => CvTrackManager.Instance;
    static FinderManager Finder => FinderManager.Instance;
    static PlayerProfileDocument? OwnDocument => Finder.GetPlayerDetails(LambdaService.PlayerId);

    /// <summary>A copy without those that have run out.</summary>
    public BadgeMapping GetRefreshedBadgeIcons(BadgeMapping? badges) => (badges ?? [])
        .Select(type => (type.Key, Categories: GetRefreshedCategoryBadgeIcons(type.Value)))
        .Where(type => type.Categories.Count > 0)
        .ToDictionary();

    /// <summary>
    /// Changes the mapping it is given and returns that same one, so callers that must not touch
    /// the document pass a refreshed copy. A badge whose icon is already held in the category is
    /// not added again, and the held one keeps its duration.
    /// </summary>
    public BadgeMapping AddBadgeToRefreshedBadgeIcons(
        BadgeMapping badges, BadgeType type, BadgeIcon badge, string category, int tierId)
    {
        if (badge.Icon != "")
        {
            badges.TryAdd(type, []);
            badges[type].TryAdd(category, []);
            var held = badges[type][category];
            if (!held.Exists(other => other.Icon == badge.Icon)) held.Add(badge);
        }
        Track.LogEconomyTracker(1, "badge", null, "tiercomplete", badge.Icon, category, $"{tierId}", "free_credit");
        if (type == BadgeType.ART_BOOK) Track.LogMilestone($"px_artmastery_{category}_badge_collected", badge.Icon);
        return badges;
    }

    /// <param name="saveDoc">Otherwise it goes out with the next save of the document.</param>
    public Task AddBadgeToSelfFinderDoc(
        BadgeType type, BadgeIcon badge, string category, int tierId = 0, bool saveDoc = true)
    {
        // Without the own document there is nothing to add to, and the call ends as done.
        if (OwnDocument is not { } document) return Task.CompletedTask;
        // The copy has new dictionaries and lists at every level, so the document itself is not
        // altered before the update. Badges that have run out are dropped from it by the same
        // save.
        var badges = GetRefreshedBadgeIcons(document.AllBadgeIconsAchieved);
        AddBadgeToRefreshedBadgeIcons(badges, type, badge, category, tierId);
        return Finder.UpdateSelfPlayerDocument(new() { [Owned] = IconLists.GetBlobSaveObject(badges) }, saveDoc);
    }

    /// <summary>Puts the badge on, or takes it off when it is worn. The actions run once the server knows.</summary>
    public Task BadgeSelectOrUnSelect(
        BadgeType type, string icon, Action? callbackOnSelect = null, Action? callbackOnUnSelect = null)
    {
        if (icon == "" || OwnDocument is not { } document) return Task.CompletedTask;
        // Records compare by value, so this asks whether type and icon both match; the same icon
        // under another type counts as a different badge and is put on.
        if (document.BadgeSelected == new ShownIcon<BadgeType>(type, icon))
            return UnSelectBadge(type, icon, callbackOnUnSelect);
        var saved = SelectBadge(type, icon, callbackOnSelect);
        // Reached only when a badge is put on, and not held back until the save is done.
        Track.LogMilestone("artmastery", "ftue_mastery_intro_complete");
        return saved;
    }

    /// <summary>
    /// An empty icon is ignored here, as it would store a selection without a picture.
    /// </summary>
    public Task SelectBadge(BadgeType type, string icon, Action? callback = null) =>
        icon == "" ? Task.CompletedTask : Wear(new(type, icon), isOn: true, callback);

    /// <summary>
    /// What is saved is an empty selection; type and icon serve only the counter in Wear.
    /// </summary>
    public Task UnSelectBadge(BadgeType type, string icon, Action? callbackOnUnSelect = null) =>
        Wear(new(type, icon), isOn: false, callbackOnUnSelect);

    /// <summary>None when it has run out, or is not the player's.</summary>
    public string? GetSelectedBadgeIcon(long playerId)
    {
        // Ends here both for a player without a document and for one who wears nothing.
        if (Finder.GetPlayerDetails(playerId) is not { BadgeSelected: { } worn } document) return null;
        var categories = document.AllBadgeIconsAchieved.GetValueOrDefault(worn.Type) ?? [];
        // The selection does not name a category, so those of its type are searched for a badge
        // with this icon that is still valid.
        var isHeld = categories.Values.Any(badges => badges.Exists(badge => badge.Icon == worn.Icon && badge.IsValid));
        // Bots show no badge, whatever their document says.
        return isHeld && !BotManager.Instance.CheckIfBot(playerId) ? worn.Icon : null;
    }

    public bool IsBadgeIconAchieved(BadgeType type, string category, string icon, long playerId)
    {
        var categories = Finder.GetPlayerDetails(playerId)?.AllBadgeIconsAchieved.GetValueOrDefault(type);
        // A missing type or category yields null, which is not equal to 1, so the answer is false.
        // The test for exactly one relies on AddBadgeToRefreshedBadgeIcons keeping an icon once
        // per category.
        return icon != "" && categories?.GetValueOrDefault(category)?.Count(b => b.Icon == icon && b.IsValid) == 1;
    }

    /// <summary>The highest one of a category of the art book.</summary>
    public string? GetLastEarnedBadgeForCategory(int categoryId) =>
        ArtBook.GetCategoryById(categoryId) is { } category
            ? category.Badges.LastOrDefault(badge =>
                IsBadgeIconAchieved(BadgeType.ART_BOOK, category.Name, badge, LambdaService.PlayerId))
            : null;

    /// <summary>
    /// Only the art book has an answer here and in the three methods below; the other types get an
    /// empty text, 0 or an empty collection.
    /// </summary>
    public string GetFirstCategoryForBadgeType(BadgeType type) =>
        type == BadgeType.ART_BOOK ? ArtBook.GetCategoryName(ArtBookManager.FirstCategory) : "";

    public int GetNumberOfTiersToUnlock(BadgeType type, string category, string icon) =>
        type == BadgeType.ART_BOOK ? ArtBook.GetNumberOfTiersToUnlock(category, icon) : 0;

    /// <summary>All that can be earned, by category.</summary>
    public Dictionary<string, List<string>> GetBadgeDisplayByBadgeType(BadgeType type) =>
        type == BadgeType.ART_BOOK ? ArtBook.GetBadgesForDisplay() : [];

    public List<GenericBadgeCategoryInfo> GetBadgeCategoriesInfo(BadgeType type) =>
        type == BadgeType.ART_BOOK ? ArtBook.GetBadgeCategoriesInfo() : [];

    /// <summary>
    /// The last arm catches values outside the enum, which C# allows through a cast.
    /// </summary>
    public string GetBadgeTypeName(BadgeType type) => type switch
    {
        BadgeType.ART_BOOK => T("art_book"),
        BadgeType.QUEST_EVENT => T("Quest_Event_Name"),
        BadgeType.SOLO_MODE => "Vivid Quill Match",
        _ => "",
    };

    public Sprite? GetBadgeTypeIcon(BadgeType type) => UIManager.Instance.GetSprite(type switch
    {
        BadgeType.ART_BOOK => "ArtbookICon",
        BadgeType.QUEST_EVENT => "QUEST_icon_2_200px",
        BadgeType.SOLO_MODE => "VQM_logo",
        _ => "coin",
    });

    /// <summary>Whether the document has as many in each category as the server has granted.</summary>
    public bool IsProperSyncForBadges(BadgeType type)
    {
        // Without a document there is nothing to compare, so no mismatch is reported.
        if (OwnDocument is not { } document) return true;
        var shown = document.AllBadgeIconsAchieved.GetValueOrDefault(type) ?? [];
        var granted = PlayerManager.Instance.Badges.GetValueOrDefault(type) ?? [];
        // Equal numbers of categories, plus a match for each shown one, mean that both sides have
        // the same categories. With {A: 2, B: 1} against {A: 2, C: 1} both have two, but B is not
        // granted and the result is false. Only counts are compared, not icons, and badges that
        // have run out count as well.
        return shown.Count == granted.Count
            && shown.All(category => granted.GetValueOrDefault(category.Key)?.Count == category.Value.Count);
    }

    /// <summary>
    /// Drops categories left without a valid badge; the caller then does the same with types left
    /// without categories.
    /// </summary>
    static Dictionary<string, List<BadgeIcon>> GetRefreshedCategoryBadgeIcons(
        Dictionary<string, List<BadgeIcon>> categories) => categories
        .Select(category => (category.Key, Badges: category.Value.FindAll(badge => badge.IsValid)))
        .Where(category => category.Badges.Count > 0)
        .ToDictionary();

    /// <summary>
    /// Saves the selection, or null to take the badge off, and waits for the answer. If the update
    /// fails, neither the action nor the counter runs, so callers may treat the action as proof of
    /// success.
    /// </summary>
    static async Task Wear(ShownIcon<BadgeType> badge, bool isOn, Action? saved)
    {
        var selection = IconLists.GetBadgeSelectedBlobSave(isOn ? badge : null);
        if (!await Finder.UpdateSelfPlayerDocument(new() { [Selected] = selection })) return;
        saved?.Invoke();
        if (badge.Type == BadgeType.ART_BOOK)
            Track.LogCounter("artmastery", 1, "badge_category_tab", badge.Icon, isOn ? "equip" : "unequip");
    }
}
