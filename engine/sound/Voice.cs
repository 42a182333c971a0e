namespace Vaelo;

/// <summary>
/// One sound that plays. It lasts as long as its clip in game time, whether or not it can be heard. The game moves it,
/// and the speaker takes its samples from a thread of its own.
/// </summary>
public sealed class Voice
{
    /// <summary>Seconds in which a loudness changes: too fast to be noticed, too slow to click.</summary>
    const float Smoothing = 0.06f, ShortestFade = 0.02f;

    readonly AudioClip? clip;
    readonly bool loop;
    readonly Lock mixing = new();
    Action? ended;
    double ends;
    bool isStopped, isPlayed;
    int position;
    float channelVolume, volume;
    Glide loudness;

    internal Voice(AudioClip? clip, bool loop, float channelVolume, float volume, Action? ended)
    {
        this.clip = clip;
        this.loop = loop;
        this.channelVolume = channelVolume;
        this.volume = Math.Clamp(volume, 0, 1);
        this.ended = ended;
        ends = loop ? double.PositiveInfinity : Engine.GameTime + (clip?.Seconds ?? 0);
        loudness = new(this.channelVolume * this.volume);
    }

    /// <summary>0 to 1, in proportion to the channel.</summary>
    public float Volume
    {
        get => volume;
        set
        {
            volume = Math.Clamp(value, 0, 1);
            Move(Smoothing);
        }
    }

    /// <summary>Has ended for its owner. The last of it may still be heard.</summary>
    internal bool IsOver { get; private set; }

    internal bool IsReleased { get; private set; }

    float Goal => isStopped ? 0 : channelVolume * volume;

    internal bool IsAudible => clip != null && !isPlayed && !loudness.IsSilent;

    /// <summary>Its owner is told in the next frame.</summary>
    public void Stop(float fadeOut = ShortestFade)
    {
        if (isStopped) return;
        isStopped = true;
        ends = Engine.GameTime + fadeOut;
        Move(fadeOut);
    }

    internal void SetChannelVolume(float loudness)
    {
        if (channelVolume == loudness) return;
        channelVolume = loudness;
        Move(Smoothing);
    }

    /// <summary>Stops, and nobody is left to be told.</summary>
    internal void Leave()
    {
        ended = null;
        Stop();
    }

    internal void Update()
    {
        if (IsOver)
        {
            // Without a speaker nobody plays it to its end.
            IsReleased = !IsAudible || Engine.GameTime > ends + 1;
        }
        else if (isStopped || clip == null || Engine.GameTime >= ends)
        {
            IsOver = true;
            if (ended != null) Engine.Guard(ended);
        }
    }

    /// <summary>Adds its next samples, left and right in turn.</summary>
    internal void Mix(Span<float> block)
    {
        if (clip is not { Samples.IsCompletedSuccessfully: true }) return;
        if (clip.Samples.Result is not { Length: > 0 } samples) return;
        lock (mixing)
        {
            for (var i = 0; i < block.Length && !isPlayed; i += 2)
            {
                var level = loudness.Next() / short.MaxValue;
                block[i] += samples[position] * level;
                block[i + 1] += samples[position + clip.Channels - 1] * level;
                position += clip.Channels;
                if (position < samples.Length) continue;
                position = 0;
                isPlayed = !loop;
            }
        }
    }

    /// <summary>After a pause it comes back as gently as it can.</summary>
    internal void Interrupt()
    {
        lock (mixing)
        {
            if (position == 0) return;
            loudness = new(0);
            loudness.To(Goal, Smoothing);
        }
    }

    void Move(float seconds)
    {
        lock (mixing) loudness.To(Goal, seconds);
    }
}
