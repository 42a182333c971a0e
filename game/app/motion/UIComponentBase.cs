namespace Pictaro.App;

/// <summary>Base of screens and popups: their rectangle, their group, and three ways to draw attention.</summary>
public abstract class UIComponentBase : Component
{
    CanvasGroup? canvasGroup;
    Routine? shakeRoutine, pulseRoutine, twistRoutine;
    Action? leaving;
    SceneObject? shield;

    public CanvasGroup CG =>
        canvasGroup.Alive() ?? (canvasGroup = Object.Get<CanvasGroup>() ?? Object.Add<CanvasGroup>());

    /// <summary>Also with something over it, but not when it has been left and is only still seen.</summary>
    public bool IsOpen => IsRunning && leaving == null;

    /// <summary>False for what only says that something is under way: it goes with that.</summary>
    protected virtual bool StaysInSight => true;

    /// <summary>
    /// What is left stays in sight until what follows can be seen, and takes no more clicks: not even one that came in
    /// the same frame, since a computer that stutters gathers several. Then it goes.
    /// </summary>
    protected void Leave(Action go)
    {
        leaving = go;
        shield ??= Object.Group("Leaving").Add<HitArea>().Object;
    }

    /// <summary>It is wanted again.</summary>
    protected void Stay()
    {
        leaving = null;
        shield?.Destroy();
        shield = null;
    }

    /// <summary>After everything that this frame has brought up, and before it is drawn.</summary>
    protected override void LateUpdate()
    {
        if (leaving is not { } go) return;
        if (StaysInSight && GameStateManager.Instance.IsSomethingComing) return;
        Stay();
        go();
    }

    /// <summary>So many times to the left and right, and back.</summary>
    public void Shake(float origX, int shakeAmount, float shakeForce, float shakeAnimDuration)
    {
        Stop(shakeRoutine);
        shakeRoutine = Run(Steps());

        IEnumerator<object?> Steps()
        {
            for (var i = 0; i < shakeAmount; i++)
            {
                if (i % 2 == 0) ShakeLeft(origX, shakeAnimDuration, shakeForce);
                else ShakeRight(origX, shakeAnimDuration, shakeForce);
                yield return new WaitSeconds(shakeAnimDuration);
            }
            UIAnimation.PositionX(Object, origX, shakeAnimDuration).Play();
        }
    }

    public void ShakeLeft(float origX, float animDuration, float shakeForce) =>
        UIAnimation.PositionX(Object, origX - shakeForce, animDuration).Play();

    public void ShakeRight(float origX, float animDuration, float shakeForce) =>
        UIAnimation.PositionX(Object, origX + shakeForce, animDuration).Play();

    /// <summary>Grows and shrinks back so many times.</summary>
    public void Pulse(float origScale, int pulseAmount, float pulseForce, float pulseAnimDuration)
    {
        Stop(pulseRoutine);
        pulseRoutine = Pulse(Object, origScale, pulseAmount, pulseForce, pulseAnimDuration);
    }

    /// <summary>Pulses something else.</summary>
    public Routine Pulse(SceneObject target, float origScale, int pulseAmount, float pulseForce,
        float pulseAnimDuration)
    {
        return Run(Steps());

        IEnumerator<object?> Steps()
        {
            var half = pulseAnimDuration * 0.5f;
            for (var i = 0; i < 2 * pulseAmount; i++)
            {
                var scale = i % 2 == 0 ? origScale * pulseForce : origScale;
                UIAnimation.ScaleX(target, scale, half).Play();
                UIAnimation.ScaleY(target, scale, half).Play();
                yield return new WaitSeconds(half);
            }
        }
    }

    /// <summary>Turns to one side, so many times over to the other, and back.</summary>
    public void Twist(int twistAmount, float twistForce, float twistAnimDuration)
    {
        Stop(twistRoutine);
        twistRoutine = Run(Steps());

        IEnumerator<object?> Steps()
        {
            var angle = 0f;
            for (var i = 0; i <= twistAmount; i++)
            {
                var next = i % 2 == 0 ? -twistForce : twistForce;
                UIAnimation.RotationZ(Object, angle, next, twistAnimDuration).Play();
                angle = next;
                yield return new WaitSeconds(twistAnimDuration);
            }
            UIAnimation.RotationZ(Object, angle, 0, twistAnimDuration).Play();
        }
    }
}
