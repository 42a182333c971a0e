namespace Corvane.Ui;

/// <summary>
/// Named clips of one object, of which one plays at a time. A clip that does not exist counts as finished.
/// </summary>
public sealed class Animator : Component
{
    readonly Dictionary<string, (Motion Motion, Action<float> Step)> clips = [];
    Tween? playing;

    public bool HasClips => clips.Count > 0;

    /// <summary>The clip that was started last.</summary>
    public string Current { get; private set; } = "";

    public bool IsPlaying => playing is { IsRunning: true };

    /// <summary>The function gets values from 0 to 1 while the clip plays.</summary>
    public Animator Add(string name, Motion motion, Action<float> step)
    {
        clips[name] = (motion, step);
        return this;
    }

    /// <summary>In seconds.</summary>
    public float LengthOf(string name) => clips.GetValueOrDefault(name).Motion.Seconds;

    /// <summary>Starts a clip from its beginning, or jumps to its end.</summary>
    public void Play(string name, bool instant = false)
    {
        if (!clips.TryGetValue(name, out var clip)) return;
        playing?.Kill();
        Current = name;
        playing = clip.Motion.Play(this, clip.Step);
        if (instant) playing.Finish();
    }
}
