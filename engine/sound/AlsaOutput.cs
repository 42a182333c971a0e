namespace Vaelo;

/// <summary>
/// The sound card itself, for a Linux without a sound server. SDL would reach it too, but once it has lost it, there is
/// no sound until the next start.
/// </summary>
sealed unsafe partial class AlsaOutput : ISoundOutput
{
    const string Library = "libasound.so.2";
    const int Playback = 0, AtOnce = 1, InTurn = 3, Float32 = 14;

    /// <summary>Microseconds between the mix and the ear, as with a sound server.</summary>
    const uint Ahead = 70_000;

    readonly nint card;

    AlsaOutput(nint card) => this.card = card;

    public static AlsaOutput? Open()
    {
        try
        {
            // Asked to play without a card, the library would tell the terminal at length that there is none.
            var first = -1;
            if (FindNext(ref first) < 0 || first < 0) return null;
            // A card that another program has to itself is not waited for.
            if (Open(out var card, "default", Playback, AtOnce) < 0) return null;
            if (Wait(card, 0) >= 0 && Prepare(card, Float32, InTurn, 2, AudioClip.Rate, 1, Ahead) >= 0)
                return new(card);
            Close(card);
        }
        catch (DllNotFoundException)
        {
        }
        return null;
    }

    public bool Play(ReadOnlySpan<float> block)
    {
        fixed (float* samples = block)
        {
            var taken = Write(card, samples, (nuint)block.Length / 2);
            // After it had to wait for the mix, or the computer has slept, it has to be set going again.
            return taken >= 0 || Recover(card, (int)taken, 1) >= 0;
        }
    }

    public void Dispose()
    {
        Drain(card);
        Close(card);
    }

    [LibraryImport(Library, EntryPoint = "snd_card_next")]
    private static partial int FindNext(ref int card);

    [LibraryImport(Library, EntryPoint = "snd_pcm_open", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int Open(out nint card, string name, int direction, int mode);

    [LibraryImport(Library, EntryPoint = "snd_pcm_nonblock")]
    private static partial int Wait(nint card, int mode);

    [LibraryImport(Library, EntryPoint = "snd_pcm_set_params")]
    private static partial int Prepare(nint card, int format, int order, uint channels, uint rate, int mayConvert,
        uint microseconds);

    [LibraryImport(Library, EntryPoint = "snd_pcm_writei")]
    private static partial nint Write(nint card, float* data, nuint frames);

    [LibraryImport(Library, EntryPoint = "snd_pcm_recover")]
    private static partial int Recover(nint card, int error, int silent);

    [LibraryImport(Library, EntryPoint = "snd_pcm_drain")]
    private static partial int Drain(nint card);

    [LibraryImport(Library, EntryPoint = "snd_pcm_close")]
    private static partial int Close(nint card);
}
