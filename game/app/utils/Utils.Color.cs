namespace Pictaro.App;

public static partial class Utils
{
    /// <summary>The colour as a number, 0xRRGGBBAA.</summary>
    public static uint ColorValue(Color color) =>
        Channel(color.R) << 24 | Channel(color.G) << 16 | Channel(color.B) << 8 | Channel(color.A);

    public static Color GetColorFromValue(uint rgba) =>
        Color.FromBytes((byte)(rgba >> 24), (byte)(rgba >> 16), (byte)(rgba >> 8), (byte)rgba);

    /// <summary>With or without "#"; transparent black when it is no colour.</summary>
    public static Color GetColorFromHexString(string hexString) => Color.Parse(hexString.StartsWith('#') ? hexString : "#" + hexString);

    /// <summary>Taller than twice its width.</summary>
    public static bool IsLongScreenDevice => Machine.WindowSize.Y >= 2 * Machine.WindowSize.X;

    /// <summary>Only a large Android device is one; a window is laid out as a phone is.</summary>
    public static bool IsTablet => OperatingSystem.IsAndroid()
        && MathF.Max(Machine.ScreenSize.X, Machine.ScreenSize.Y) >= 800
        && Machine.ScreenSize.Length() / Machine.ScreenDensity >= 6.5f;

    static uint Channel(float part) => (uint)MathF.Round(Math.Clamp(part, 0, 1) * 255);
}

public static class ColorTypeConverter
{
    /// <summary>"#RRGGBB"; unlike the number above it drops fractions.</summary>
    public static string ToRGBHex(Color color) => $"#{Channel(color.R):X2}{Channel(color.G):X2}{Channel(color.B):X2}";

    static byte Channel(float part) => (byte)(Math.Clamp(part, 0, 1) * 255);
}

public static class VectorUtils
{
    public static Vector2 MidPoint(Vector2 start, Vector2 end) => (start + end) * 0.5f;
}
