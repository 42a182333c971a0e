using System.Globalization;
using System.Runtime.InteropServices;

namespace Vaelo;

/// <summary>Facts of the machine, as far as a game has a use for them.</summary>
public static class Machine
{
    public static string OperatingSystem { get; } = RuntimeInformation.OSDescription;
    public static string Model { get; } = $"PC {RuntimeInformation.OSArchitecture}";
    public static int ProcessorCount { get; } = Environment.ProcessorCount;
    public static string GraphicsDevice => Engine.Platform.GraphicsDevice;
    public static double MemoryMegabytes => GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 1048576.0;

    /// <summary>Such as "en-GB".</summary>
    public static string Locale => CultureInfo.InstalledUICulture.Name is { Length: > 0 } name ? name : "en-US";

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

    /// <summary>Dots per inch of a phone with this screen, so that nothing takes the window for a tablet.</summary>
    public static float ScreenDensity => 160 * ScreenSize.Y / 960;
}
