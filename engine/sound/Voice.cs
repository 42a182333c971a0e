using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>One sound that plays. It lasts as long as its clip in game time, whether or not it can be heard.</summary>
sealed unsafe class Voice(AudioClip? clip, bool loop, float scale, Action? ended)
{
    readonly double ends = loop ? double.PositiveInfinity : Engine.GameTime + (clip?.Seconds ?? 0);
    SDL_AudioStream* stream;
    bool opened, stopped;
    int position;
    float volume = 1;

    /// <summary>Has ended for its owner. The device may still be playing the last of it.</summary>
    public bool IsOver { get; private set; }

    public bool IsReleased { get; private set; }

    public void SetVolume(float channel)
    {
        volume = channel * scale;
        if (stream != null) SDL_SetAudioStreamGain(stream, volume);
    }

    /// <summary>Silent at once; its owner is told in the next frame.</summary>
    public void Stop()
    {
        stopped = opened = true;
        if (stream != null) SDL_DestroyAudioStream(stream);
        stream = null;
    }

    public void Update()
    {
        if (IsOver)
        {
            if (stream == null || SDL_GetAudioStreamAvailable(stream) <= 0 || Engine.GameTime > ends + 1) Release();
        }
        else if (stopped || clip == null || Engine.GameTime >= ends)
        {
            IsOver = true;
            if (ended != null) Engine.Guard(ended);
        }
        else if (clip.Samples.IsCompletedSuccessfully)
        {
            Supply(clip, clip.Samples.Result);
        }
    }

    public void Release()
    {
        Stop();
        IsReleased = true;
    }

    /// <summary>Keeps a second of sound ahead of the device, so that a slow frame is not heard.</summary>
    void Supply(AudioClip clip, short[] samples)
    {
        if (!opened)
        {
            opened = true;
            stream = Audio.OpenStream(clip);
            if (stream != null) SDL_SetAudioStreamGain(stream, volume);
        }
        if (stream == null || samples.Length == 0) return;
        var second = clip.Rate * clip.Channels;
        while (SDL_GetAudioStreamQueued(stream) < second * sizeof(short))
        {
            if (position == samples.Length)
            {
                if (!loop) return;
                position = 0;
            }
            var count = Math.Min(second, samples.Length - position);
            fixed (short* next = &samples[position])
            {
                if (!SDL_PutAudioStreamData(stream, (nint)next, count * sizeof(short))) return;
            }
            position += count;
            if (position == samples.Length && !loop) SDL_FlushAudioStream(stream);
        }
    }
}
