/*
 * Picks a replay speed from what the device reports and stores it in
 * GameConstants.PlaybackFFSpeed. InitIOS goes by the number in the model, InitAndroid by the name
 * of the graphics chip. Both lookups return null for a device they do not rank, and Use then keeps
 * the speed already set.
 */
using System.Globalization;

namespace Pictaro.Account;

/// <summary>How fast a phone or tablet can replay a drawing. None for those that keep the usual speed.</summary>
public static class DeviceTiers
{
    const double IphoneLowTier = 8.4, IphoneHighTier = 13, IpadLowTier = 4.9, IpadHighTier = 8;

    public static void InitIOS() => Use(ForModel(Game.Cvk.DeviceInfoBase.DeviceModel ?? ""));

    public static void InitAndroid() => Use(ForGraphics(Game.Cvk.DeviceInfoBase.GPUName));

    public static PlaybackSpeeds? ForModel(string model)
    {
        // The comma becomes a decimal point: "iPhone14,2" gives 14.2 and HIGH, "iPad7,5" gives 7.5
        // and MEDIUM, "iPhone8,1" gives 8.1 and null.
        var digits = string.Concat(model.Where(letter => char.IsAsciiDigit(letter) || letter == ',')).Replace(',', '.');
        if (!double.TryParse(digits, CultureInfo.InvariantCulture, out var number)) return null;
        if (model.Contains("iPhone")) return Tier(IphoneLowTier, IphoneHighTier);
        return model.Contains("iPad") ? Tier(IpadLowTier, IpadHighTier) : null;

        PlaybackSpeeds? Tier(double low, double high) =>
            number >= high ? PlaybackSpeeds.HIGH : number >= low ? PlaybackSpeeds.MEDIUM : null;
    }

    public static PlaybackSpeeds? ForGraphics(string device)
    {
        var name = device.ToLowerInvariant();
        // Joins all digits of the name, so "Adreno (TM) 640" gives 640, which is fast, while 618
        // is not; without digits it is 0.
        var number = long.TryParse(string.Concat(name.Where(char.IsAsciiDigit)), out var digits) ? digits : 0;
        var isFast =
            ((name.Contains("mali-t") || name.Contains("mali-g")) && (name.Contains("t880") || name.Contains("g7")))
            || (name.Contains("adreno") && number is (>= 540 and <= 599) or > 619)
            || (name.Contains("nvidia") && name.Contains("x1"));
        return isFast ? PlaybackSpeeds.HIGH : null;
    }

    static void Use(PlaybackSpeeds? speed) => GameConstants.PlaybackFFSpeed = speed ?? GameConstants.PlaybackFFSpeed;
}
