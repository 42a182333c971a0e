using static Pictaro.App.OVRAExperimentName;

namespace Pictaro.Economy;

/// <summary>Knows the categories of the art book, what they cost, and how far the player has come in them.</summary>
public sealed partial class ArtBookManager
{
    /// <summary>Its first day is a present to whoever has never bought one.</summary>
    public const int FirstCategory = 1;

    /// <summary>Seconds. With less left, the time of a category is shown as a warning.</summary>
    public const int ExpiryTimeRemainingThreshold = 6 * 3600;

    /// <summary>In reports, for a word of no category.</summary>
    public const string DefaultCategory = "category_default";

    List<ArtBookCategoryMetaData> categoryMetaDataList = [];
    List<ArtBookCategoryStyling> categoryStylingList = [];

    public static ArtBookManager Instance => Game.Get<ArtBookManager>();

    public ArtBookParams artBookParams { get; } = new();
    public IReadOnlyList<ArtBookCategoryMetaData> ArtBookCategoryList => categoryMetaDataList;
    public IReadOnlyList<ArtBookCategoryStyling> ArtBookCategoryStyleList => categoryStylingList;

    public int UnlockLevel => artBookParams.StartLevel;
    public int UnlockTimestamp => artBookParams.StartTimestamp;
    public bool IsInHoldoutOrControl => OvraManager.GetExperimentVariantAsInt(artBookParams.Variant) < 1;

    public bool IsFeatureEnabled =>
        !IsInHoldoutOrControl && SessionManager.ServerTime >= UnlockTimestamp && Level >= UnlockLevel;

    public bool IsJustUnlocked => IsFeatureEnabled && Level == UnlockLevel;

    /// <summary>The one whose words the player is offered, if any.</summary>
    public ArtBookCategoryMetaData? CategoryInUse =>
        IsFeatureEnabled ? GetCategoryById(Player.SelectedArtBookCategoryID) : null;

    /// <summary>The category that is paid for the longest, or 0. One that is complete brings no more drops.</summary>
    public int LongestRunning => categoryMetaDataList
        .Where(category => !category.IsCompleted && GetTimeRemaining(category.ID) > 0)
        .MaxBy(category => GetTimeRemaining(category.ID))?.ID ?? 0;

    /// <summary>For easy, medium and hard words.</summary>
    public float[] CreditMultipliers =>
        [artBookParams.EasyMultiplier, artBookParams.MediumMultiplier, artBookParams.HardMultiplier];

    static PlayerManager Player => PlayerManager.Instance;
    static int Level => WordLevelManager.Instance.GetLevelForXP(Player.PlayerXP).ID;

    public void Initialize()
    {
        DataFile.Read<ArtBookCategoryMetaData>(AssetManifest.artBookCategories, list =>
            categoryMetaDataList = [.. DataFile.Objects(list).Select(ArtBookCategoryMetaData.Parse)]);
        DataFile.Read<ArtBookCategoryStyling>(AssetManifest.artBookCategoryStyles, list =>
            categoryStylingList = [.. DataFile.Objects(list).Select(ArtBookCategoryStyling.Parse)]);
        LoadOVRAData();
        UpdateCurrentTierProgressLimits();
    }

    public ArtBookCategoryMetaData? GetCategoryById(int id) => categoryMetaDataList.Find(category => category.ID == id);

    public ArtBookCategoryStyling? GetCategoryStyleById(int id) => categoryStylingList.Find(style => style.ID == id);

    public string GetCategoryName(int id) => id > 0 ? GetCategoryById(id)?.Name ?? "" : "";

    public bool IsCategoryCompleted(int id) => GetCategoryById(id) is { IsCompleted: true };

    public bool IsCategoryExpired(int id) =>
        IsFeatureEnabled && Player.ArtBookProgressDict.ContainsKey(id) && GetTimeRemaining(id) < 0;

    /// <summary>Seconds, negative once it has run out; -1 for one that was never begun.</summary>
    public long GetTimeRemaining(int id) => Player.ArtBookProgressDict.GetValueOrDefault(id) is { } progress
        ? progress.ExpiryTimestamp - SessionManager.ServerTime
        : -1;

    /// <summary>What is shown, checked and taken by the server.</summary>
    public int? GetCategoryPrice(int id, int numDays)
    {
        if (GetCategoryById(id) is not { } category) return null;
        if (numDays == 5) return category.IsCompleted ? category.DiscountedPrice5Day : category.ActualPrice5Day;
        if (id == FirstCategory && GetNumberOfCategoriesEverPurchased() == 0) return 0;
        return category.IsCompleted ? category.DiscountedPrice1Day : category.ActualPrice1Day;
    }

    public int GetNumberOfCategoriesCompleted() => categoryMetaDataList.Count(category => category.IsCompleted);

    public int GetNumberOfCategoriesEverPurchased() =>
        categoryMetaDataList.Count(category => category.Progress?.PurchaseTimestamp > 0);

    /// <summary>0 when all are earned.</summary>
    public int GetNumCategoriesToNextFrame()
    {
        var completed = GetNumberOfCategoriesCompleted();
        return artBookParams.FramesDict.Keys.Order()
            .FirstOrDefault(needed => needed > completed, completed) - completed;
    }

    public int GetNumberOfCategoriesToUnlockFrame(string frameIcon) =>
        artBookParams.FramesDict.FirstOrDefault(frame => frame.Value == frameIcon).Key;

    /// <summary>All of them, in the order in which they are earned.</summary>
    public List<FrameIcon> GetFrameIconsOfArtBook(long playerId) =>
    [
        .. from frame in artBookParams.FramesDict
           where UIManager.Instance.GetSprite(frame.Value) != null
           orderby frame.Key
           let end = FrameManager.Instance.GetTimerForFrame(FrameType.ART_BOOK, frame.Value, playerId)
           select new FrameIcon(frame.Value, end == 0 ? FrameIcon.NotHeld : end),
    ];

    public Dictionary<string, List<string>> GetBadgesForDisplay() => categoryMetaDataList
        .DistinctBy(category => category.Name)
        .ToDictionary(category => category.Name, category => category.Badges.ToList());

    public List<GenericBadgeCategoryInfo> GetBadgeCategoriesInfo() =>
        [.. GetBadgesForDisplay().Keys.Select(name => new GenericBadgeCategoryInfo(name))];

    /// <summary>How many the player has still before him, with the one that brings the badge.</summary>
    public int GetNumberOfTiersToUnlock(string badgeCategory, string badgeIcon)
    {
        if (categoryMetaDataList.FirstOrDefault(category => category.Name == badgeCategory) is not { } category) return 0;
        var tier = category.Tiers.FirstOrDefault(tier => badgeIcon != "" && tier.Badge == badgeIcon);
        return tier == null ? 0 : Math.Max(0, tier.ID - (category.Progress?.CurrentTier ?? 0));
    }

    void LoadOVRAData()
    {
        var (settings, categories) = (artBookParams, categoryMetaDataList);
        Use(NEW_PX_ARTBOOK_ON_OFF, settings.ParseArtBookOnOffParamsFromOVRA);
        Use(NEW_PX_ARTBOOK_TIERS, variables =>
        {
            settings.ParseArtBookTiersFromOVRA(variables, categories);
            UpdateCurrentTierProgressLimits();
        });
        Use(NEW_PX_ARTBOOK_CREDIT_MULTIPLIER, settings.ParseArtBookCreditMultiplierParamsFromOVRA);
        Use(NEW_PX_ARTBOOK_FRAMES, settings.ParseArtBookFramesParamsFromOVRA);
        Use(NEW_PX_ARTBOOK_CATEGORY_SELECTION_PRICE, variables =>
            settings.ParseArtBookCategorySelectionPriceParamsFromOVRA(variables, categories));
        Use(NEW_PX_ARTBOOK_HOME_TOASTER, settings.ParseArtBookHomeToasterParamsFromOVRA);

        static void Use(OVRAExperimentName experiment, Action<ExperimentVariables> parse) =>
            OvraManager.Instance.UseVariables(experiment, parse);
    }

    /// <summary>
    /// A tier that the player has begun keeps the limits that it had then, whatever the experiments say now.
    /// </summary>
    void UpdateCurrentTierProgressLimits()
    {
        foreach (var category in categoryMetaDataList)
        {
            if (category.Progress is not { } progress) continue;
            var tier = category.NextTier ?? category.Tiers[^1];
            if (progress.CurrentTierCreditsLimit > 0) tier.Credits = progress.CurrentTierCreditsLimit;
            if (!category.IsCompleted && progress.CurrentTier > 0)
                category.Tiers[progress.CurrentTier - 1].Credits = progress.LastTierCreditsLimit;
        }
    }
}
