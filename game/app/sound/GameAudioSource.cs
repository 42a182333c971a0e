namespace Pictaro.App;

public enum AudioSourceType
{
    /// <summary>Short effects that may overlap.</summary>
    Stingers,
    Menu,
    Loading,
}

/// <summary>
/// One channel of the game's sound. How loud it plays and whether the player wants to hear it are two things.
/// </summary>
public sealed class GameAudioSource(SceneObject owner)
{
    readonly AudioChannel source = new();
    float volume = 1;
    bool isOn = true, isHushed;
    Tween? fade;

    public bool IsPlaying => source.IsPlaying;

    /// <summary>Fades out and will stop then.</summary>
    public bool IsLeaving { get; private set; }

    public bool IsOn
    {
        get => isOn;
        set
        {
            isOn = value;
            Apply();
        }
    }

    /// <summary>Nobody is there to hear it.</summary>
    public bool IsHushed
    {
        get => isHushed;
        set
        {
            if (isHushed == value) return;
            isHushed = value;
            Apply();
        }
    }

    public float Volume
    {
        get => volume;
        set
        {
            volume = value;
            Apply();
        }
    }

    /// <summary>What the device is told.</summary>
    public float Loudness => isOn && !isHushed ? volume : 0;

    public void PlayOneShot(AudioClip? clip, float scale, Action? ended) => source.PlayOneShot(clip, scale, ended);

    public Voice PlayOver(AudioClip? clip) => source.PlayOver(clip);

    /// <summary>A long sound takes the place of the one before.</summary>
    public void Play(AudioClip? clip, bool loop, float fadeInTime, float to, Action? ended = null)
    {
        EndFade();
        Volume = fadeInTime > 0 ? 0 : to;
        source.Play(clip, loop, Loudness, ended);
        if (fadeInTime > 0) Fade(to, fadeInTime);
    }

    public void Stop(float fadeOut)
    {
        EndFade();
        if (fadeOut > 0 && IsPlaying)
        {
            IsLeaving = true;
            Fade(0, fadeOut).Then(() => Stop(0));
            return;
        }
        source.Stop();
    }

    Tween Fade(float to, float seconds) =>
        fade = Tween.Float(volume, to, seconds, now => Volume = now, owner).With(Ease.Linear);

    /// <summary>The one before must neither move the volume nor stop what plays next.</summary>
    void EndFade()
    {
        fade?.Kill();
        IsLeaving = false;
    }

    void Apply() => source.Volume = Loudness;
}
