/*
 * Fixed strings without state or logic; being constants, they are copied into the code that uses
 * them, so another assembly keeps the old text until it is rebuilt.
 */
namespace Pictaro.App;

/// <summary>The names of the game's counters, and of what they are sorted by.</summary>
public static class Stats
{
    public const string DialogBox = "dialog_box", Navigate = "navigate", GameSelection = "game_selection";
    public const string View = "view", Close = "close";
    public const string Session = "session", SessionStart = "session_start", SessionEnd = "session_end",
        PlayerStats = "player_stats";
    public const string Economy = "economy", Payments = "payments", Sku = "sku";
    public const string SocialActions = "social_actions", Settings = "settings", Tutorial = "tutorial";
    public const string Ads = "ads", BannerAds = "banner_ads", InterstitialAds = "interstitial_ads", W2EAds = "w2e_ads";
    /// <summary>
    /// Name and text can differ: Draw is reported as "drawing", as QuestEvent below is as "quests",
    /// so trace a counter by its text.
    /// </summary>
    public const string Guess = "guess", Draw = "drawing", WordSelect = "word_select", ChooseWord = "choose_word";
    public const string SpecialCategory = "special_category", QuestEvent = "quests", ArtMastery = "artmastery";
}
