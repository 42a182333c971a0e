namespace Pictaro.Economy;

/// <summary>Where ads are shown at all, from which level on, and after how many turns an interstitial comes.</summary>
public sealed record AdSurfacingOnOffParams(
    string Variant = "", bool BannerAdsEnabled = false, bool PostDrawing = false, bool PostGuess = false,
    bool CoinPack = false, bool BombPack = false, bool ColorPackExtension = false, bool RefreshWord = false,
    bool SpecialCategories = false, int AdStartLevel = 1, int AdFrequency = 1);

/// <summary>What an ad brings in the shop. Pauses are minutes, the extension is days.</summary>
public sealed record PurchasePackParams(
    string Variant = "", int CoinsGranted = 50, int CoinsGrantCooldownPeriod = 10,
    int BombsGranted = 50, int BombsGrantCooldownPeriod = 10, int ColorPackExtensionGranted = 2);

public sealed record RefreshWordAdParams(string Variant = "", int CooldownPeriod = 10);

/// <summary>What special words are paid for: each word, or the look into their list.</summary>
public enum AdSurfacingLocation { NONE, NEXT_TO_WORD, NEXT_TO_CATEGORY }

public sealed record SpecialWordSelectionParams(
    string Variant = "", int CooldownPeriod = 10, AdSurfacingLocation AdSurfacingLocation = AdSurfacingLocation.NONE);

/// <summary>
/// What the four experiments about ads say. A variable that cannot be read leaves its value as it was.
/// </summary>
public sealed class AdSurfacingParams
{
    public AdSurfacingOnOffParams OnOff { get; private set; } = new();
    public PurchasePackParams Packs { get; private set; } = new();
    public RefreshWordAdParams RefreshWord { get; private set; } = new();
    public SpecialWordSelectionParams SpecialWords { get; private set; } = new();

    public void ParseAdSurfacingOnOffParamsFromOVRA(ExperimentVariables read)
    {
        OnOff = new(read.Variant,
            read.Flag("bannerads", OnOff.BannerAdsEnabled),
            read.Flag("postdrawing", OnOff.PostDrawing),
            read.Flag("postguess", OnOff.PostGuess),
            read.Flag("coinpack", OnOff.CoinPack),
            read.Flag("bombpack", OnOff.BombPack),
            read.Flag("colorpackextension", OnOff.ColorPackExtension),
            read.Flag("refreshword", OnOff.RefreshWord),
            read.Flag("specialcategory", OnOff.SpecialCategories),
            read.Number("ad_start_level", OnOff.AdStartLevel),
            read.Number("ad_freq", OnOff.AdFrequency));
    }

    public void ParsePurchasePackParamsFromOVRA(ExperimentVariables read)
    {
        Packs = new(read.Variant,
            read.Number("coins_granted", Packs.CoinsGranted),
            read.Number("coinpack_cooldown_period", Packs.CoinsGrantCooldownPeriod),
            read.Number("bombs_granted", Packs.BombsGranted),
            read.Number("bombpack_cooldown_period", Packs.BombsGrantCooldownPeriod),
            read.Number("colorpack_extension_granted", Packs.ColorPackExtensionGranted));
    }

    public void ParseRefreshWordAdParamsFromOVRA(ExperimentVariables read) =>
        RefreshWord = new(read.Variant, read.Number("refresh_word_ad_cooldown_period", RefreshWord.CooldownPeriod));

    public void ParseSpecialWordSelectionParamsFromOVRA(ExperimentVariables read)
    {
        var location = OvraManager.GetExperimentVariantAsInt(read.Variant) switch
        {
            1 => AdSurfacingLocation.NEXT_TO_CATEGORY,
            2 => AdSurfacingLocation.NEXT_TO_WORD,
            _ => SpecialWords.AdSurfacingLocation,
        };
        SpecialWords = new(read.Variant, read.Number("cooldown", SpecialWords.CooldownPeriod), location);
    }
}
