/*
 * Turns nine named alignments into the fractions of free space by which a layout group shifts its
 * block.
 */
namespace Vaelo;

/// <summary>
/// The order is arithmetic, three to a row: LowerCenter is 7, so column 1 gives 0.5 and row 2 gives
/// 1.
/// </summary>
public enum Alignment
{
    UpperLeft, UpperCenter, UpperRight,
    MiddleLeft, MiddleCenter, MiddleRight,
    LowerLeft, LowerCenter, LowerRight,
}

public static class Alignments
{
    /// <summary>0 left, 0.5 centre, 1 right.</summary>
    public static float AcrossX(this Alignment alignment) => (int)alignment % 3 / 2f;

    /// <summary>0 top, 0.5 middle, 1 bottom.</summary>
    public static float DownY(this Alignment alignment) => (int)alignment / 3 / 2f;
}
