using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>
/// The usual output of Windows and macOS. When another one becomes the usual, the sound moves there by itself.
/// </summary>
sealed unsafe class SdlOutput : ISoundOutput
{
    const int Ahead = AudioClip.Rate / 25 * 2 * sizeof(float);

    readonly SDL_AudioStream* stream;

    SdlOutput(SDL_AudioStream* stream) => this.stream = stream;

    /// <summary>
    /// For the main thread, once: whenever that reads events, SDL looks after its outputs, and crashes when another
    /// thread begins or ends them meanwhile. Any thread may open one, and close it again.
    /// </summary>
    public static void Prepare() => SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);

    public static SdlOutput? Open()
    {
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = AudioClip.Rate };
        var stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, null, 0);
        if (stream != null && SDL_ResumeAudioStreamDevice(stream)) return new(stream);
        SDL_DestroyAudioStream(stream);
        return null;
    }

    public bool Play(ReadOnlySpan<float> block)
    {
        while (SDL_GetAudioStreamQueued(stream) > Ahead) SDL_Delay(2);
        fixed (float* samples = block) return SDL_PutAudioStreamData(stream, (nint)samples, block.Length * sizeof(float));
    }

    public void Dispose() => SDL_DestroyAudioStream(stream);
}
