/*
 * Works out where a banner goes and how large it is from the screen's size, density and safe area.
 * These facts come from Machine, or from the screen function if one was given. SetBannerPosition
 * only stores the position; CalculateDimensions fills in the rectangle, which is all zeros until
 * then and can afterwards be given to BannerAd.SetPosition.
 */
namespace Corvane.Ads;

public enum BannerPosition { Bottom, Top, Middle }

/// <summary>
/// The screen in pixels and dots per inch, 0 when unknown. The safe area is measured from the bottom left.
/// </summary>
public readonly record struct ScreenFacts(int Width, int Height, float Density, Rect SafeArea)
{
    const float MAX_PHONE_SIZE = 7, UsualDensity = 96;

    public static ScreenFacts Current => new(
        (int)MathF.Round(Machine.ScreenSize.X), (int)MathF.Round(Machine.ScreenSize.Y),
        Machine.ScreenDensity, Machine.SafeArea);

    /// <summary>
    /// Compares the diagonal in inches: 1080 by 1920 at 480 dpi is about 2203 / 480 = 4.6, a phone,
    /// and 1600 by 2560 at 320 dpi is about 9.4, a tablet. The fallback for an unknown density
    /// avoids a division by zero.
    /// </summary>
    public bool IsTablet =>
        new Vector2(Width, Height).Length() / (Density == 0 ? UsualDensity : Density) > MAX_PHONE_SIZE;
}

/// <summary>Where a banner goes, in pixels from the top left of the screen.</summary>
public sealed class BannerRectangle(
    BannerPosition bannerPosition = BannerPosition.Bottom, Func<ScreenFacts>? screen = null)
{
    const int BANNER_WIDTH_PHONE = 320, BANNER_HEIGHT_PHONE = 50, BANNER_WIDTH_TABLET = 728, BANNER_HEIGHT_TABLET = 90;

    /// <summary>
    /// Decided once, when the object is made, while size, density and safe area are read anew for
    /// each calculation.
    /// </summary>
    readonly bool isTablet = (screen?.Invoke() ?? ScreenFacts.Current).IsTablet;

    /// <summary>Whether banners keep clear of notches and round corners.</summary>
    public static bool UseSafeAreaForBanners { get; set; } = true;

    public int X { get; private set; }
    public int Y { get; private set; }
    public int Width { get; private set; }
    public int Height { get; private set; }
    public int ScreenWidthInPoints { get; private set; }
    public int ScreenHeightInPoints { get; private set; }

    ScreenFacts Screen => screen?.Invoke() ?? ScreenFacts.Current;

    /// <summary>
    /// The first bound that fits wins, so 420 dpi gives 3. An unknown density, 0, gives 0.75.
    /// </summary>
    float AndroidScreenScaleFactor => Screen.Density switch
    {
        <= 120 => 0.75f,
        <= 160 => 1,
        <= 240 => 1.5f,
        <= 320 => 2,
        <= 480 => 3,
        _ => 4,
    };

    public void SetBannerPosition(BannerPosition position) => bannerPosition = position;

    public void CalculateDimensions(BannerPosition position, bool useSafeAreaOnly)
    {
        SetBannerPosition(position);
        CalculateDimensions(useSafeAreaOnly);
    }

    public void CalculateDimensions(bool useSafeAreaOnly)
    {
        var now = Screen;
        ScreenWidthInPoints = now.Width;
        ScreenHeightInPoints = now.Height;
        // SafeArea counts up from the bottom and Y down from the top, hence the height less YMax.
        var safeAreaTopOffset = useSafeAreaOnly ? (int)(now.Height - now.SafeArea.YMax) : 0;
        var safeAreaBottomOffset = useSafeAreaOnly ? (int)now.SafeArea.Y : 0;
        Width = (int)(AndroidScreenScaleFactor * (isTablet ? BANNER_WIDTH_TABLET : BANNER_WIDTH_PHONE));
        Height = (int)(AndroidScreenScaleFactor * (isTablet ? BANNER_HEIGHT_TABLET : BANNER_HEIGHT_PHONE));
        X = now.Width / 2 - Width / 2;
        // Take 1080 by 2400 at 420 dpi, with a safe area from 60 to 2300 that is to be kept. The
        // phone banner is 960 by 150, and X is 540 - 480 = 60. Y is then 100 for Top, 1200 - 75 =
        // 1125 for Middle and 2400 - 150 - 60 = 2190 for Bottom.
        Y = bannerPosition switch
        {
            BannerPosition.Top => safeAreaTopOffset,
            BannerPosition.Middle => now.Height / 2 - Height / 2,
            _ => now.Height - Height - safeAreaBottomOffset,
        };
        Logger.Info($"CalculateDimensions Banner X {X} Y {Y}");
    }

    public override string ToString() =>
        $"BannerRectangle: \nScreen DPI: {Screen.Density} screen size : (w = {Screen.Width}, h = {Screen.Height}) "
        + $"screen size in points: (w = {ScreenWidthInPoints}, h = {ScreenHeightInPoints})\n"
        + $"Rectangle: (X = {X}, Y = {Y}, Width = {Width}, Height = {Height})";
}
