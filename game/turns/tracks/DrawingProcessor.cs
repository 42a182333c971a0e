namespace Pictaro.Turns;

/// <summary>
/// What recorders and readers of tracks have in common. A track is a row of commands until its bytes end: a header byte
/// with the type in its high half and the form of the time in its low one, the time, and what belongs to the command.
/// </summary>
public abstract class DrawingProcessor
{
    /// <summary>Milliseconds of a tick.</summary>
    public const int SAMPLE_RATE = 16;

    /// <summary>The longest pause that a drawing remembers, in ticks.</summary>
    public const uint MAX_DELTA_TIME = 62;

    public const int MaxBufferSize = 0x10000;

    protected const uint LongestDelta = (1 << 24) - 1;

    /// <summary>
    /// Ticks since the recording began, milliseconds on the way to the next one, and the tick of the last timed
    /// command.
    /// </summary>
    protected uint now, elapsedTime, eventTime;

    /// <summary>Where the pen was last; moves are stored as distances from there.</summary>
    protected int eventX, eventY;

    protected void Advance(float seconds)
    {
        elapsedTime += (uint)(seconds * 1000);
        now += elapsedTime / SAMPLE_RATE;
        elapsedTime %= SAMPLE_RATE;
    }

    protected static void WriteHeader(ByteArray track, int type, uint delta)
    {
        var time = delta switch
        {
            0 => DrawingTimeType.TIME_zero,
            <= byte.MaxValue => DrawingTimeType.TIME_uint8,
            <= ushort.MaxValue => DrawingTimeType.TIME_uint16,
            _ => DrawingTimeType.TIME_uint24,
        };
        track.WriteByte((byte)(type << 4 | (int)time));
        switch (time)
        {
            case DrawingTimeType.TIME_uint8:
                track.WriteByte((byte)delta);
                break;
            case DrawingTimeType.TIME_uint16:
                track.WriteShort((int)delta);
                break;
            case DrawingTimeType.TIME_uint24:
                track.WriteShort((int)(delta >> 8));
                track.WriteByte((byte)delta);
                break;
        }
    }

    /// <summary>The type and the ticks of the next command; false when the track ends within its header.</summary>
    protected static bool ReadHeader(ByteArray track, uint zeroTime, out int type, out uint delta)
    {
        var header = track.ReadByte();
        (type, delta) = (header >> 4, 0);
        var time = (DrawingTimeType)(header & 15);
        if (time < DrawingTimeType.TIME_zero && !Has(track, (int)time + 1)) return false;
        delta = time switch
        {
            DrawingTimeType.TIME_uint8 => track.ReadByte(),
            DrawingTimeType.TIME_uint16 => track.ReadUnsignedShort(),
            DrawingTimeType.TIME_uint24 => (uint)track.ReadUnsignedShort() << 8 | track.ReadByte(),
            DrawingTimeType.TIME_zero => zeroTime,
            _ => 0,
        };
        return true;
    }

    protected static bool Has(ByteArray track, int bytes) => track.Length - track.Position >= bytes;

    /// <summary>Reads a text up to its zero; false when the track ends before.</summary>
    protected static bool ReadText(ByteArray track, out string text)
    {
        text = "";
        if (!Has(track, ByteArray.LongestString) && !track.Contents[track.Position..].Contains((byte)0)) return false;
        text = track.ReadString();
        return true;
    }
}
