using System.Collections.Concurrent;
using NVorbis;
using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>
/// A sound from the content. Its samples are unpacked beside the game, so it may start a moment late the first time.
/// </summary>
public sealed class AudioClip
{
    internal AudioClip(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file));
        (Channels, Rate, Seconds) = (reader.Channels, reader.SampleRate, (float)reader.TotalTime.TotalSeconds);
        Samples = Task.Run(() => Unpack(file));
    }

    public float Seconds { get; }

    internal int Channels { get; }
    internal int Rate { get; }
    internal Task<short[]> Samples { get; }

    static short[] Unpack(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file));
        var samples = new short[reader.TotalSamples * reader.Channels];
        var buffer = new float[reader.Channels * 4096];
        for (int done = 0, count; done < samples.Length && (count = reader.ReadSamples(buffer)) > 0;)
            for (var i = 0; i < count && done < samples.Length; i++)
                samples[done++] = (short)(Math.Clamp(buffer[i], -1, 1) * short.MaxValue);
        return samples;
    }
}

/// <summary>
/// Loads sounds and keeps those that play supplied. Without a sound device everything goes on in silence.
/// </summary>
public static unsafe class Audio
{
    static readonly ConcurrentDictionary<string, Lazy<AudioClip?>> loaded = [];
    static readonly List<Voice> playing = [];
    static SDL_AudioDeviceID device;
    static bool triedDevice;

    /// <summary>
    /// An Ogg Vorbis file below the content folder, by path with or without extension; null when it is missing or
    /// broken.
    /// </summary>
    public static AudioClip? Load(string path) => loaded.GetOrAdd(path, static p => new(() => Read(p))).Value;

    /// <summary>Loads sounds in the background, so that no frame has to wait for one.</summary>
    public static void ReadAhead(List<string> paths) => _ = Task.Run(() => paths.ForEach(path => Load(path)));

    internal static long UnpackedBytes => loaded.Values.Where(clip => clip.IsValueCreated)
        .Sum(clip => clip.Value?.Samples is { IsCompletedSuccessfully: true } done ? done.Result.Length * 2L : 0);

    internal static void Add(Voice voice) => playing.Add(voice);

    /// <summary>Ends what is over and tells its owner; runs in every frame.</summary>
    internal static void Update()
    {
        var count = playing.Count;
        for (var i = 0; i < count; i++) playing[i].Update();
        if (count > 0) playing.RemoveAll(static voice => voice.IsReleased);
    }

    /// <summary>The sounds of a scene end with it, and nobody is left to be told.</summary>
    internal static void Silence()
    {
        foreach (var voice in playing) voice.Release();
        playing.Clear();
    }

    /// <summary>A stream that plays on the device, or null when there is none.</summary>
    internal static SDL_AudioStream* OpenStream(AudioClip clip)
    {
        if (!triedDevice && Engine.Platform.HasSound)
        {
            triedDevice = true;
            if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
                device = SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null);
            if (device == 0) Engine.Log(LogKind.Warning, $"There is no sound: {SDL_GetError()}");
        }
        if (device == 0) return null;
        var format = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = clip.Channels, freq = clip.Rate };
        var stream = SDL_CreateAudioStream(&format, &format);
        if (stream != null) SDL_BindAudioStream(device, stream);
        return stream;
    }

    static AudioClip? Read(string path)
    {
        try
        {
            return Assets.Bytes(path) is { } file ? new AudioClip(file) : null;
        }
        catch (Exception e) when (e is ArgumentException or InvalidDataException or IOException)
        {
            Engine.LogException(e, $"Sound \"{path}\"");
            return null;
        }
    }
}
