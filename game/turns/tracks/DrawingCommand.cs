using System.Runtime.InteropServices;

namespace Pictaro.Turns;

/// <summary>
/// What a drawing is made of. The first sixteen stand in the header bytes of a track; the others exist in memory only,
/// where every move of the pen is a <see cref="MovePen"/>, however it was written.
/// </summary>
public enum DrawingCommandType : ushort
{
    SetDrawingWord, SetDrawingSize, SetPenSize, SetPenColor, PenDown, PenUp, MovePen4, MovePen8, MovePen16,
    ActivateEraser, ActivatePen,
    SetVersion, Trash, SetDrawingWordDifficulty, SetDrawingTool, Clear,
    SetVisualId, JsonObject, JsonArray, JsonMeta, DrawingKnownCommands,
    MAX = 2048, DrawingComplete, MovePen, Error,
}

/// <summary>How many bytes tell the time since the last command.</summary>
public enum DrawingTimeType { TIME_uint8, TIME_uint16, TIME_uint24, TIME_zero, TIME_MAX }

/// <summary>Only pencil and eraser exist; the other numbers are taken.</summary>
public enum DrawingToolID
{
    None = -1, Pencil = 1, Highlighter, Spray, Pattern, Shape, MultiColor, FadingInk, Animated, Mirror, Pixel,
    Reserved, Stamp, Eraser,
}

/// <summary>
/// One step of a drawing, on its way from the pen to the recorder or from a track to the replay. A long drawing has
/// hundreds of thousands of them, so what no type needs together shares its place, and positions are whole numbers, as
/// tracks store them.
/// </summary>
[StructLayout(LayoutKind.Explicit)]
public readonly record struct DrawingCommand
{
    [field: FieldOffset(0)] public DrawingCommandType Type { get; init; }

    /// <summary>Ticks since the command before.</summary>
    [field: FieldOffset(4)] public uint DTime { get; init; }

    [field: FieldOffset(8)] public int X { get; init; }
    [field: FieldOffset(12)] public int Y { get; init; }

    [field: FieldOffset(8)] public int PenSize { get; init; }

    /// <summary>0xRRGGBBAA.</summary>
    [field: FieldOffset(8)] public uint ColorValue { get; init; }

    [field: FieldOffset(8)] public DrawingToolID DrawingTool { get; init; }

    /// <summary>From the top left corner of a canvas that is as large as the track says.</summary>
    public Vector2 PenPosition
    {
        get => new(X, Y);
        init => (X, Y) = ((int)value.X, (int)value.Y);
    }

    /// <summary>Width and height of the canvas.</summary>
    public Vector2 DrawingSize { get => PenPosition; init => PenPosition = value; }
}
