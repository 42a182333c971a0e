using System.Collections.Concurrent;
using System.Collections.Immutable;
using NVorbis;

namespace Vaelo;

/// <summary>
/// A sound from the content. Its samples are unpacked beside the game, so it may start a moment late the first time.
/// </summary>
public sealed class AudioClip
{
    /// <summary>Samples a second, of every sound and of what the speaker is given.</summary>
    internal const int Rate = 44100;

    internal AudioClip(byte[] file)
    {
        using var reader = new VorbisReader(new MemoryStream(file));
        if (reader.SampleRate != Rate) throw new InvalidDataException($"It has {reader.SampleRate} Hz, not {Rate}.");
        Channels = reader.Channels;
        Seconds = (float)reader.TotalTime.TotalSeconds;
        Samples = Task.Run(() => Unpack(file));
    }

    public float Seconds { get; }

    internal int Channels { get; }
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

/// <summary>Loads sounds and holds those that play, for the speaker to take them. Without one all goes on in silence.</summary>
public static class Audio
{
    static readonly ConcurrentDictionary<string, Lazy<AudioClip?>> loaded = [];

    /// <summary>Replaced whenever it changes, so that the speaker may read it at any time.</summary>
    static ImmutableArray<Voice> playing = [];

    /// <summary>
    /// An Ogg Vorbis file below the content folder, by path with or without extension; null when it is missing or
    /// broken.
    /// </summary>
    public static AudioClip? Load(string path) => loaded.GetOrAdd(path, static p => new(() => Read(p))).Value;

    /// <summary>Loads sounds in the background, so that no frame has to wait for one.</summary>
    public static void ReadAhead(List<string> paths) => _ = Task.Run(() => paths.ForEach(path => Load(path)));

    internal static long UnpackedBytes => loaded.Values.Where(clip => clip.IsValueCreated)
        .Sum(clip => clip.Value?.Samples is { IsCompletedSuccessfully: true } done ? done.Result.Length * 2L : 0);

    internal static ImmutableArray<Voice> Playing => playing;

    internal static void Add(Voice voice) => playing = playing.Add(voice);

    /// <summary>Ends what is over and tells its owner; runs in every frame.</summary>
    internal static void Update()
    {
        foreach (var voice in playing) voice.Update();
        if (playing.Any(static voice => voice.IsReleased)) playing = playing.RemoveAll(static voice => voice.IsReleased);
    }

    /// <summary>The sounds of a scene end with it.</summary>
    internal static void Silence()
    {
        foreach (var voice in playing) voice.Leave();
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
