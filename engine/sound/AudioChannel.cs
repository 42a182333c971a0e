namespace Vaelo;

/// <summary>
/// Plays one long sound and any number of short ones over it. Whoever wants to know is told when a sound has ended:
/// also when it was stopped, could not be heard or does not exist.
/// </summary>
public sealed class AudioChannel
{
    readonly List<Voice> voices = [];
    Voice? main;
    float volume = 1;

    /// <summary>0 to 1 for all that plays here.</summary>
    public float Volume
    {
        get => volume;
        set
        {
            volume = Math.Clamp(value, 0, 1);
            foreach (var voice in Playing) voice.SetChannelVolume(volume);
        }
    }

    public bool IsPlaying => Playing.Count > 0;

    List<Voice> Playing
    {
        get
        {
            voices.RemoveAll(static voice => voice.IsOver);
            return voices;
        }
    }

    /// <summary>Takes the place of the long sound that played before, and sets the channel's volume.</summary>
    public void Play(AudioClip? clip, bool loop, float volume = 1, Action? ended = null)
    {
        main?.Stop();
        Volume = volume;
        main = Start(clip, loop, 1, ended);
    }

    /// <summary>Plays a short sound over the others, this loud in proportion to the channel.</summary>
    public void PlayOneShot(AudioClip? clip, float volume = 1, Action? ended = null) =>
        Start(clip, false, volume, ended);

    /// <summary>Plays a sound over the others, again and again until its voice is stopped.</summary>
    public Voice PlayOver(AudioClip? clip, float volume = 1) => Start(clip, true, volume, null);

    public void Stop()
    {
        foreach (var voice in voices) voice.Stop();
        voices.Clear();
        main = null;
    }

    Voice Start(AudioClip? clip, bool loop, float scale, Action? ended)
    {
        var voice = new Voice(clip, loop, volume, scale, ended);
        if (clip != null) Playing.Add(voice);
        Audio.Add(voice);
        return voice;
    }
}
