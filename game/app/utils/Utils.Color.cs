/*
 * Converts colours to and from packed numbers and hex text, beside small helpers for graphics,
 * render targets and vectors. Each of the two classes has its own Channel, and they turn a
 * fraction into a byte differently, so one colour can give different digits by the two ways.
 */
namespace Pictaro.App;

public static partial class Utils
{
    /// <summary>The colour as a number, 0xRRGGBBAA.</summary>
    public static uint ColorValue(Color color) =>
        Channel(color.R) << 24 | Channel(color.G) << 16 | Channel(color.B) << 8 | Channel(color.A);

    /// <summary>
    /// Each cast keeps the lowest eight bits, so 0x336699FF gives 0x33, 0x66, 0x99 and 0xFF.
    /// </summary>
    public static Color GetColorFromValue(uint rgba) =>
        Color.FromBytes((byte)(rgba >> 24), (byte)(rgba >> 16), (byte)(rgba >> 8), (byte)rgba);

    /// <summary>With or without "#"; transparent black when it is no colour.</summary>
    public static Color GetColorFromHexString(string hexString) =>
        Color.Parse(hexString.StartsWith('#') ? hexString : "#" + hexString);

    public static void SetAlpha(Graphic graphic, float alpha) => graphic.Color = graphic.Color.WithAlpha(alpha);

    public static RenderTarget CreateTexture(int width, int height, Color color)
    {
        var texture = new RenderTarget(width, height);
        texture.Fill(color);
        return texture;
    }

    /// <summary>
    /// Clamping keeps a part from spilling into its neighbour's bits; 0.5 gives 127.5, rounded to
    /// 128.
    /// </summary>
    static uint Channel(float part) => (uint)MathF.Round(Math.Clamp(part, 0, 1) * 255);
}

public static class ColorTypeConverter
{
    /// <summary>"#RRGGBB"; unlike the number above it drops fractions.</summary>
    public static string ToRGBHex(Color color) => $"#{Channel(color.R):X2}{Channel(color.G):X2}{Channel(color.B):X2}";

    /// <summary>
    /// Here 0.5 gives 127, written "7F".
    /// </summary>
    static byte Channel(float part) => (byte)(Math.Clamp(part, 0, 1) * 255);
}

public static class VectorUtils
{
    public static Vector2 MidPoint(Vector2 start, Vector2 end) => (start + end) * 0.5f;
}
