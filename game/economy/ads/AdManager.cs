/*
 * Decides for each place in the game whether an ad may be offered there now. Initialize hands four
 * experiments the parsers that fill the parameters, copies the switches and pauses into the check
 * list and then starts the engine; until it has run, each place counts as switched off.
 * IsAdSurfacingAllowed joins three tests: the player's word level, the switch in the list, and the
 * time left of the pause, reckoned from the player's stored timestamps and the server's clock.
 * Dispose takes handlers and ad slots off the engine again.
 */
using Corvane.Ads;
using static Pictaro.Economy.AdSurfacingPoint;

namespace Pictaro.Economy;

/// <summary>The game's only door to advertising: it decides where and when an ad may be shown, and shows it.</summary>
public sealed partial class AdManager : Component, IDisposable
{
    public const string BannerAdSlotName = "MOB_PX_BAN";
    public const string InterstitialAdSlotName = "MOB_PX_I12";
    public const string RewardedAdSlotName = "MOB_PX_RWD";

    /// <summary>
    /// Parsing replaces whole records inside this object, so the grants, the start level and the
    /// two special-category questions follow at once, while the check list keeps what it has
    /// copied.
    /// </summary>
    readonly AdSurfacingParams parameters = new();

    /// <summary>Made once, at the start: an offer must not come or go while its screen is open.</summary>
    readonly Dictionary<AdSurfacingPoint, (bool Enabled, int CooldownMinutes)> adSurfacingPointCheckList = [];

    /// <summary>Missing before the start and after the end.</summary>
    CVADEManager? engine;
    ServiceClientBase? serviceClient;
    bool isMediatorSdkInitializationFinished;

    public static AdManager Instance => Game.Get<AdManager>();

    public bool IsAdsUnlockedInCurrentSession { get; set; }
    public bool IsFullScreenAdShowing => isInterstitialAdShowing || isRewardedAdShowing;
    public int CoinGrantValue => parameters.Packs.CoinsGranted;
    public int BombGrantValue => parameters.Packs.BombsGranted;

    /// <summary>Days.</summary>
    public int ColorPackExtensionValue => parameters.Packs.ColorPackExtensionGranted;

    public bool IsSpecialCategoryChargedNextToCategory =>
        parameters.SpecialWords.AdSurfacingLocation == AdSurfacingLocation.NEXT_TO_CATEGORY;

    public bool IsSpecialCategoryChargedNextToSpecialWord =>
        parameters.SpecialWords.AdSurfacingLocation == AdSurfacingLocation.NEXT_TO_WORD;

    static int WordLevel => WordLevelManager.Instance.GetLevelForXP(PlayerManager.Instance.PlayerXP).ID;

    bool HasStartLevel => WordLevel >= parameters.OnOff.AdStartLevel;

    public void Initialize()
    {
        var experiments = OvraManager.Instance;
        experiments.UseVariables(
            OVRAExperimentName.NEW_PX_AD_SURFACING_ON_OFF, parameters.ParseAdSurfacingOnOffParamsFromOVRA);
        experiments.UseVariables(
            OVRAExperimentName.NEW_PX_PURCHASE_PACK_PARAMETERS, parameters.ParsePurchasePackParamsFromOVRA);
        experiments.UseVariables(
            OVRAExperimentName.NEW_PX_REFRESH_WORD_AD_COOLDOWN, parameters.ParseRefreshWordAdParamsFromOVRA);
        experiments.UseVariables(
            OVRAExperimentName.NEW_PX_SPECIAL_WORD_SELECTION, parameters.ParseSpecialWordSelectionParamsFromOVRA);
        BuildCheckList();
        StartEngine();
    }

    public bool IsAdSurfacingAllowed(AdSurfacingPoint point, bool bypassTimeCheck = false) =>
        HasStartLevel && IsEnabled(point) && (bypassTimeCheck || GetTimeRemainingForAdSurfacing(point) < 1);

    /// <summary>Seconds; 0 or less when no pause runs, or the last film has brought nothing yet.</summary>
    public int GetTimeRemainingForAdSurfacing(AdSurfacingPoint point, string productID = "")
    {
        if (PlayerManager.FindOpenFilm(point, productID) != null) return 0;
        // A 0 from here only says that there is nothing to wait for. Whether the point is switched
        // on is a separate question, which IsEnabled answers.
        if (!ShownTimes.TryGetValue(GetCreditValidationSubAction(point), out var shown)) return 0;
        if (!adSurfacingPointCheckList.TryGetValue(point, out var rule)) return 0;
        // One in the future counts as none: the clock has been set back since.
        var now = SessionManager.ServerTime;
        // Shown at second 1000 with a pause of 10 minutes, 300 seconds are left at 1300, and at
        // 1700 the result is -100, which passes the test for less than 1.
        return shown > now ? 0 : (int)(shown + rule.CooldownMinutes * 60 - now);
    }

    /// <summary>
    /// The name under which the server knows the point. Both kinds of special category are one to it.
    /// </summary>
    public static string GetCreditValidationSubAction(AdSurfacingPoint point) =>
        point is SPECIAL_CATEGORIES_INSIDE or SPECIAL_CATEGORIES_OUTSIDE ? "special_categories" : Surface(point);

    public void UpdateLocalAdShownTimestamp(AdSurfacingPoint point)
    {
        var key = GetCreditValidationSubAction(point);
        // Moves only an entry that the player's data already has; a point without one stays
        // without a pause. Both special categories share a key, so a film at either starts the
        // pause for both.
        if (ShownTimes.ContainsKey(key)) ShownTimes[key] = SessionManager.ServerTime;
    }

    public void DoAdUnlockActionsIfApplicable()
    {
        // Nothing here remembers an earlier call: each one at or above the start level counts
        // again, so the caller has to pick the moment.
        if (!HasStartLevel) return;
        Count("player_stats", "ad_unlock", variety: ConvertInvariant.ToString(WordLevel));
        IsAdsUnlockedInCurrentSession = true;
    }

    /// <summary>The engine lives on, and will serve the next game.</summary>
    public void Dispose()
    {
        // Also makes a second call harmless, as the field is null by then.
        if (engine == null) return;
        serviceClient?.Ready -= setUserContext;
        Unbind(engine);
        engine.DestroyBannerAd(BannerAdSlotName);
        engine.DestroyInterstitialAd(InterstitialAdSlotName);
        engine.DestroyRewardedAd(RewardedAdSlotName);
        engine = null;
        HouseNetwork.Signer = null;
    }

    /// <summary>
    /// The names of the enum members become data here: COIN_PACK gives "coin_pack". Renaming a
    /// member changes the key under which its timestamp is looked up.
    /// </summary>
    internal static string Surface(AdSurfacingPoint point) => point.ToString().ToLowerInvariant();

    static Dictionary<string, long> ShownTimes => PlayerManager.Instance.AdShownTimestampDict;

    static void Count(string realm, string sector, string clazz = "", string family = "", string variety = "") =>
        CvTrackManager.Instance.LogCounter("ads", 1, realm, sector, clazz, family, variety);

    /// <summary>
    /// A point that is not in the list, such as NONE, gets the default pair and so counts as
    /// switched off.
    /// </summary>
    bool IsEnabled(AdSurfacingPoint point) => adSurfacingPointCheckList.GetValueOrDefault(point).Enabled;

    void BuildCheckList()
    {
        // Taken as minutes, it puts the end of the pause 60 seconds before the ad was shown, so
        // such a point never has to wait.
        const int none = -1;
        var (list, on) = (adSurfacingPointCheckList, parameters.OnOff);
        var specialPause = parameters.SpecialWords.CooldownPeriod;
        list[DEBUG_MENU] = (true, none);
        list[POST_DRAWING] = (on.PostDrawing, none);
        list[POST_GUESS] = (on.PostGuess, none);
        list[COIN_PACK] = (on.CoinPack, parameters.Packs.CoinsGrantCooldownPeriod);
        list[BOMB_PACK] = (on.BombPack, parameters.Packs.BombsGrantCooldownPeriod);
        list[COLOR_PACK_EXTENSION] = (on.ColorPackExtension, none);
        list[REFRESH_WORDS] = (on.RefreshWord, parameters.RefreshWord.CooldownPeriod);
        // The location has a single value, so at most one of these two is on: variant 2 opens the
        // inside, variant 1 the outside, and NONE neither.
        list[SPECIAL_CATEGORIES_INSIDE] =
            (on.SpecialCategories && IsSpecialCategoryChargedNextToSpecialWord, specialPause);
        list[SPECIAL_CATEGORIES_OUTSIDE] =
            (on.SpecialCategories && IsSpecialCategoryChargedNextToCategory, specialPause);
        list[QUEST_EVENT_SKIP_TASK] = (true, 0);
    }
}
