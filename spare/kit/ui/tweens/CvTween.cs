/*
 * Runs the shared course of a tween: a subclass reads its start and target in PlayTween and hands
 * Play a step that applies a given part of the way. The running tween is remembered until it
 * completes or is killed.
 */
namespace Corvane.Ui;

public sealed class CvTweenParameters
{
    public float Duration { get; set; } = 0.25f;
    public Ease EaseType { get; set; } = Ease.Out;

    /// <summary>Moves and sizes go in whole units.</summary>
    public bool UseSnapping { get; set; } = true;

    public float Delay { get; set; }
    public bool PlayOnEnable { get; set; }
}

/// <summary>Animates one property of its object when asked. It plays once at a time.</summary>
public abstract class CvTween : Component
{
    Tween? running;

    public CvTweenParameters TweenParams { get; set; } = new();
    public QuickEvent OnComplete { get; } = new();

    public abstract void PlayTween();

    protected bool IsPlaying => running is { IsRunning: true };

    protected override void OnEnabled()
    {
        if (TweenParams.PlayOnEnable) PlayTween();
    }

    /// <summary>
    /// Overwrites the remembered tween without stopping it, so subclasses check IsPlaying first.
    /// </summary>
    protected void Play(Action<float> step) =>
        running = new Motion(TweenParams.Duration, TweenParams.EaseType)
            .Play(this, step).After(TweenParams.Delay).Then(Complete);

    protected void Kill()
    {
        running?.Kill();
        running = null;
    }

    /// <summary>
    /// Halves go to the even neighbour: 22.5 becomes 22, and 23.5 becomes 24.
    /// </summary>
    protected float Snap(float value) => TweenParams.UseSnapping ? MathF.Round(value) : value;

    void Complete()
    {
        // Cleared before the event, so that a handler may start the tween again and the new one
        // stays remembered.
        running = null;
        OnComplete.Invoke();
    }
}
