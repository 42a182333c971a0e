using System.Globalization;

namespace Vaelo;

/// <summary>Facts of the machine, as far as a game has a use for them.</summary>
public static class Machine
{
    const double Megabyte = 1 << 20;

    public static string OperatingSystem { get; } = RuntimeInformation.OSDescription;
    public static string Model { get; } = $"PC {RuntimeInformation.OSArchitecture}";
    public static int ProcessorCount { get; } = Environment.ProcessorCount;
    public static Hardware Hardware { get; set; } = new();
    public static double MemoryMegabytes => GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / Megabyte;

    /// <summary>Null while nobody knows: the collector learns it only when it has run.</summary>
    public static double? FreeMemoryMegabytes
    {
        get
        {
            if (SystemFile.Number("/proc/meminfo", "MemAvailable") is { } kilobytes)
                return Math.Min(kilobytes / 1024, MemoryMegabytes - Environment.WorkingSet / Megabyte);
            return GC.GetGCMemoryInfo().MemoryLoadBytes is > 0 and var load ? MemoryMegabytes - load / Megabyte : null;
        }
    }

    /// <summary>Such as "en-GB".</summary>
    public static string Locale => CultureInfo.InstalledUICulture.Name is { Length: > 0 } name ? name : "en-US";

    /// <summary>
    /// The languages that the player has listed in his system, the first choice first. Only a window learns them.
    /// </summary>
    public static IReadOnlyList<string> PreferredLocales { get; internal set; } = [];

    /// <summary>The drawn canvas in pixels: for the game that is the whole screen.</summary>
    public static Vector2 ScreenSize => new Vector2(CanvasRoot.Width, CanvasRoot.Height) * CanvasRoot.ScaleFactor;

    /// <summary>The whole window in pixels, with what lies beside the canvas.</summary>
    public static Vector2 WindowSize { get; set; } = new(CanvasRoot.Width, CanvasRoot.Height);

    /// <summary>
    /// Pixels of the screen that something hides at its sides. None in a window: the canvas is fitted into what is
    /// free.
    /// </summary>
    public static Padding Cutouts { get; set; }

    /// <summary>The part of the screen that nothing hides, in pixels from the bottom left.</summary>
    public static Rect SafeArea => new(
        Cutouts.Left, Cutouts.Bottom,
        ScreenSize.X - Cutouts.Left - Cutouts.Right, ScreenSize.Y - Cutouts.Top - Cutouts.Bottom);

    /// <summary>The strips outside the safe area, the upper one first.</summary>
    public static IEnumerable<Rect> HiddenAreas => new Rect[]
    {
        new(0, SafeArea.YMax, ScreenSize.X, Cutouts.Top),
        new(0, 0, ScreenSize.X, Cutouts.Bottom),
        new(0, 0, Cutouts.Left, ScreenSize.Y),
        new(SafeArea.XMax, 0, Cutouts.Right, ScreenSize.Y),
    }.Where(strip => strip is { Width: > 0, Height: > 0 });

    /// <summary>Dots per inch of a phone with this screen, so that nothing takes the window for a tablet.</summary>
    public static float ScreenDensity => 160 * ScreenSize.Y / 960;
}
