namespace Vaelo;

/// <summary>
/// The usual output of a Linux desktop, by PulseAudio or whatever stands in for it. SDL would reach it too, but ends the
/// program when the last output is unplugged.
/// </summary>
sealed unsafe partial class PulseOutput : ISoundOutput
{
    const string Library = "libpulse-simple.so.0";
    const int Playback = 1, Float32 = 5, NoSuchEntity = 5;
    const uint Usual = uint.MaxValue;

    /// <summary>Bytes between the mix and the ear: 70 ms, so that a short halt of the runtime is not heard.</summary>
    const uint Ahead = AudioClip.Rate * 7 / 100 * 2 * sizeof(float);

    readonly nint connection;

    PulseOutput(nint connection) => this.connection = connection;

    /// <summary>False where there is no such server. It may also be there and have no output just now.</summary>
    public static bool Find(string? server, out PulseOutput? output)
    {
        output = null;
        var format = new Format(Float32, AudioClip.Rate, 2);
        var buffer = new BufferSizes(Usual, Ahead, Usual, Usual, Usual);
        try
        {
            var connection = Open(server, Engine.ProductName, Playback, null, Engine.ProductName, format, 0, buffer,
                out var error);
            if (connection != 0) output = new(connection);
            return connection != 0 || error == NoSuchEntity;
        }
        catch (DllNotFoundException)
        {
            return false;
        }
    }

    public bool Play(ReadOnlySpan<float> block)
    {
        fixed (float* samples = block) return Write(connection, samples, (nuint)(block.Length * sizeof(float)), 0) == 0;
    }

    public void Dispose()
    {
        Drain(connection, 0);
        Free(connection);
    }

    readonly record struct Format(int Kind, uint Rate, byte Channels);

    readonly record struct BufferSizes(uint Most, uint Goal, uint Before, uint Request, uint Fragment);

    [LibraryImport(Library, EntryPoint = "pa_simple_new", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint Open(string? server, string name, int direction, string? device, string stream,
        in Format format, nint channelMap, in BufferSizes buffer, out int error);

    [LibraryImport(Library, EntryPoint = "pa_simple_write")]
    private static partial int Write(nint connection, float* data, nuint bytes, nint error);

    [LibraryImport(Library, EntryPoint = "pa_simple_drain")]
    private static partial int Drain(nint connection, nint error);

    [LibraryImport(Library, EntryPoint = "pa_simple_free")]
    private static partial void Free(nint connection);
}
