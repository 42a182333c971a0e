namespace Pictaro.Turns;

/// <summary>The four widths of pencil and eraser, in pixels of the canvas.</summary>
public static class DrawingToolSettings
{
    /// <summary>What a recorder takes the pen for until it is told.</summary>
    public const int DEFAULT_SIZE = 160;

    const float MIN_PEN_FACTOR = 0.00625f, MAX_PEN_FACTOR = 0.15625f;
    const int IPAD_POINT_SIZE = 240, MAX_PEN_SCALE_FACTOR = 25, IPAD_PEN_SCALE_FACTOR = 19;

    /// <summary>Where each width lies between the smallest pen and the largest.</summary>
    static readonly float[] pensizesScales = [0.01f, 0.25f, 0.5f, 0.75f];

    public static IReadOnlyList<int> sizes { get; private set; } = [16, 30, 60, 120];

    /// <summary>0 until they are computed.</summary>
    public static float minPenSize { get; private set; }
    public static float maxPenSize { get; private set; }

    /// <summary>Where each width ends in a strip that holds them all, as parts of its length.</summary>
    public static readonly float[] SizeVisibleProportionEndLimits = [0.1f, 0.3f, 0.6f, 1];

    /// <summary>The largest size for every place behind the table.</summary>
    public static int GetNormalizedSize(int sizeIndex) => sizes[Math.Clamp(sizeIndex, 0, sizes.Count - 1)];

    /// <summary>1 for a place outside the table.</summary>
    public static int GetToolSizeAt(int sizeIndex) => sizeIndex >= 0 && sizeIndex < sizes.Count ? sizes[sizeIndex] : 1;

    public static int GetNumberOfToolSizes() => sizes.Count;

    public static float ScaleSizeToScreen(float size, float screenWidth) => size / 4096 * screenWidth;

    /// <summary>Replaces the widths by those for a screen of this width.</summary>
    public static void ComputeMinMaxPenSize(float screenWidth)
    {
        minPenSize = screenWidth * MIN_PEN_FACTOR;
        maxPenSize = screenWidth * MAX_PEN_FACTOR;
        var factor = screenWidth < IPAD_POINT_SIZE ? MAX_PEN_SCALE_FACTOR : IPAD_PEN_SCALE_FACTOR;
        sizes = [.. pensizesScales.Select(scale => (int)(float.Lerp(minPenSize, maxPenSize, scale) * factor))];
    }
}
