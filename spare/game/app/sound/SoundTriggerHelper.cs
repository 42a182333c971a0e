/*
 * Enabling the object plays the sound at once or leaves Play to the delay manager, whose routine
 * is kept so that disabling can stop it.
 */
namespace Pictaro.App;

/// <summary>Plays a sound each time its object appears.</summary>
public sealed class SoundTriggerHelper : Component
{
    Routine? pending;

    public string audioId { get; set; } = "";

    /// <summary>Seconds. An object that goes before stays silent.</summary>
    public float delay { get; set; }
    public float volume { get; set; } = 1;
    public AudioSourceType audioSourceType { get; set; }
    public bool stopMenuMusic { get; set; }

    protected override void OnEnabled()
    {
        if (delay > 0) pending = DelayRoutineManager.Instance.DoAfterDelay(delay, Play);
        else Play();
    }

    protected override void OnDisabled() => pending?.Stop();

    void Play()
    {
        var sounds = VFXManager.Instance;
        // Comes before the new sound, which may itself use the Menu source and would otherwise be
        // stopped too.
        if (stopMenuMusic) sounds.StopSound(AudioSourceType.Menu);
        sounds.PlaySound(audioId, audioSourceType, 0, volume);
    }
}
