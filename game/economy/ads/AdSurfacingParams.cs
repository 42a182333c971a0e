using System.Globalization;
using Variables = System.Collections.Generic.IReadOnlyDictionary<string, string>;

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

/// <summary>What the four experiments about ads say. A variable that cannot be read leaves its value as it was.</summary>
public sealed class AdSurfacingParams
{
    public AdSurfacingOnOffParams OnOff { get; private set; } = new();
    public PurchasePackParams Packs { get; private set; } = new();
    public RefreshWordAdParams RefreshWord { get; private set; } = new();
    public SpecialWordSelectionParams SpecialWords { get; private set; } = new();

    public void ParseAdSurfacingOnOffParamsFromOVRA(string variant, Variables variables)
    {
        if (variables.Count == 0) return;
        OnOff = new(variant,
            Read(variables, "bannerads", OnOff.BannerAdsEnabled),
            Read(variables, "postdrawing", OnOff.PostDrawing),
            Read(variables, "postguess", OnOff.PostGuess),
            Read(variables, "coinpack", OnOff.CoinPack),
            Read(variables, "bombpack", OnOff.BombPack),
            Read(variables, "colorpackextension", OnOff.ColorPackExtension),
            Read(variables, "refreshword", OnOff.RefreshWord),
            Read(variables, "specialcategory", OnOff.SpecialCategories),
            Read(variables, "ad_start_level", OnOff.AdStartLevel),
            Read(variables, "ad_freq", OnOff.AdFrequency));
    }

    public void ParsePurchasePackParamsFromOVRA(string variant, Variables variables)
    {
        if (variables.Count == 0) return;
        Packs = new(variant,
            Read(variables, "coins_granted", Packs.CoinsGranted),
            Read(variables, "coinpack_cooldown_period", Packs.CoinsGrantCooldownPeriod),
            Read(variables, "bombs_granted", Packs.BombsGranted),
            Read(variables, "bombpack_cooldown_period", Packs.BombsGrantCooldownPeriod),
            Read(variables, "colorpack_extension_granted", Packs.ColorPackExtensionGranted));
    }

    public void ParseRefreshWordAdParamsFromOVRA(string variant, Variables variables)
    {
        if (variables.Count == 0) return;
        RefreshWord = new(variant, Read(variables, "refresh_word_ad_cooldown_period", RefreshWord.CooldownPeriod));
    }

    public void ParseSpecialWordSelectionParamsFromOVRA(string variant, Variables variables)
    {
        if (variables.Count == 0) return;
        SpecialWords = new(variant, Read(variables, "cooldown", SpecialWords.CooldownPeriod), variant switch
        {
            "Variant1" => AdSurfacingLocation.NEXT_TO_CATEGORY,
            "Variant2" => AdSurfacingLocation.NEXT_TO_WORD,
            _ => SpecialWords.AdSurfacingLocation,
        });
    }

    static TValue Read<TValue>(Variables variables, string name, TValue otherwise) where TValue : IParsable<TValue> =>
        TValue.TryParse(variables.GetValueOrDefault(name), CultureInfo.InvariantCulture, out var value) ? value : otherwise;
}
