namespace Pictaro.Turns;

/// <summary>The four widths of pencil and eraser, in pixels of the canvas.</summary>
public static class DrawingToolSettings
{
    /// <summary>What a recorder takes the pen for until it is told.</summary>
    public const int DEFAULT_SIZE = 160;

    public static readonly IReadOnlyList<int> sizes = [16, 30, 60, 120];

    /// <summary>Where each width ends in a strip that holds them all, as parts of its length.</summary>
    public static readonly float[] SizeVisibleProportionEndLimits = [0.1f, 0.3f, 0.6f, 1];

    /// <summary>The largest size for every place behind the table.</summary>
    public static int GetNormalizedSize(int sizeIndex) => sizes[Math.Clamp(sizeIndex, 0, sizes.Count - 1)];
}
