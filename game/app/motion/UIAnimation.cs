/*
 * Drives position, scale, rotation, size, colour or alpha of a scene object over time. The static
 * factories find or make the component for an object and a property, fill in its fields and hand
 * it back unplayed, so that the caller can still set style, loop or delay before calling Play.
 * Play looks up what it has to change, settles the first value and starts a tween from 0 to 1.
 * Each step of that tween goes through Apply, which eases it and writes the property, and its end
 * goes to Finish, which either closes the animation or plays it again.
 */
namespace Pictaro.App;

/// <summary>
/// Moves one property of its object from one value to another. An object has at most one for each property.
/// </summary>
public sealed class UIAnimation : Component
{
    public enum Type { PositionX, PositionY, ScaleX, ScaleY, RotationZ, Width, Height, Color, Alpha }

    /// <summary>
    /// Repeat runs the same way again, Reverse goes back and forth. Both go on until the animation
    /// is stopped or destroyed, since Finish calls Play anew.
    /// </summary>
    public enum LoopType { None, Repeat, Reverse }

    public enum Style { Linear, EaseIn, EaseOut, Custom }

    Tween? running;
    CanvasGroup? canvasGroup;
    /// <summary>
    /// True once FindTarget had to add the group itself. DestroyAnimation then removes it too,
    /// while a group that was there before is left alone.
    /// </summary>
    bool canvasGroupAdded;

    /// <summary>Lets several animations of an object be played and stopped together.</summary>
    public string? id { get; set; }
    public Type type { get; set; }
    public LoopType loopType { get; set; }
    public Style style { get; set; }
    public float duration { get; set; }
    /// <summary>
    /// Counts for each round of a loop, not just the first, because every round goes through Play.
    /// </summary>
    public float startDelay { get; set; }

    /// <summary>Takes the first value at once, not with the next frame.</summary>
    public bool startOnFirstFrame { get; set; }

    /// <summary>Starts from where the property is when it is played.</summary>
    public bool useCurrentFrom { get; set; }
    public bool playOnStart { get; set; }
    /// <summary>
    /// Looked at just when loopType is None.
    /// </summary>
    public bool destroyOnFinish { get; set; }

    /// <summary>For the style Custom.</summary>
    public Curve? animationCurve { get; set; }
    public float fromValue { get; set; }
    public float toValue { get; set; }
    /// <summary>
    /// The namespace is needed: in an expression, Color alone would mean the methods of that name
    /// in this class.
    /// </summary>
    public Color fromColor { get; set; } = Vaelo.Color.White;
    public Color toColor { get; set; } = Vaelo.Color.White;

    /// <summary>Called at the end of an animation that does not loop.</summary>
    public Action<SceneObject>? OnAnimationFinished { get; set; }

    public bool IsPlaying => running is { IsRunning: true };

    /// <summary>
    /// Without a from, the start is read in Play and not here: an animation made now and played
    /// later begins where the object is by then.
    /// </summary>
    public static UIAnimation PositionX(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.PositionX, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation PositionX(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.PositionX, o, useCurrentFrom: false, from, to, duration);
    public static UIAnimation PositionY(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.PositionY, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation PositionY(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.PositionY, o, useCurrentFrom: false, from, to, duration);
    public static UIAnimation ScaleX(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.ScaleX, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation ScaleX(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.ScaleX, o, useCurrentFrom: false, from, to, duration);
    public static UIAnimation ScaleY(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.ScaleY, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation ScaleY(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.ScaleY, o, useCurrentFrom: false, from, to, duration);
    public static UIAnimation RotationZ(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.RotationZ, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation RotationZ(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.RotationZ, o, useCurrentFrom: false, from, to, duration);
    public static UIAnimation Width(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.Width, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation Width(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.Width, o, useCurrentFrom: false, from, to, duration);
    public static UIAnimation Height(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.Height, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation Height(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.Height, o, useCurrentFrom: false, from, to, duration);
    public static UIAnimation Alpha(SceneObject o, float to, float duration) =>
        CreateAnimation(Type.Alpha, o, useCurrentFrom: true, 0, to, duration);
    public static UIAnimation Alpha(SceneObject o, float from, float to, float duration) =>
        CreateAnimation(Type.Alpha, o, useCurrentFrom: false, from, to, duration);

    /// <summary>
    /// The graphic only leads to its object. It is not kept, but looked up there again whenever the
    /// colour is read or written.
    /// </summary>
    public static UIAnimation Color(Graphic graphic, Color to, float duration) =>
        CreateColorAnimation(graphic.Object, useCurrentFrom: true, Vaelo.Color.White, to, duration);
    public static UIAnimation Color(Graphic graphic, Color from, Color to, float duration) =>
        CreateColorAnimation(graphic.Object, useCurrentFrom: false, from, to, duration);

    /// <summary>Like all of these it is not played yet, and goes when it has ended.</summary>
    public static UIAnimation CreateUIAnimation(SceneObject o, Type type, float duration, bool useCurrentFrom)
    {
        // May be one that is already there, even running. What is not set here, such as style,
        // loopType, startDelay, id and OnAnimationFinished, then keeps its earlier value.
        var animation = GetUIAnimation(o, type);
        animation.duration = duration;
        animation.useCurrentFrom = useCurrentFrom;
        animation.destroyOnFinish = true;
        return animation;
    }

    public static UIAnimation CreateAnimation(
        Type type, SceneObject o, bool useCurrentFrom, float from, float to, float duration)
    {
        var animation = CreateUIAnimation(o, type, duration, useCurrentFrom);
        // With useCurrentFrom the from passed in is a mere filler, which SetFromValue replaces in
        // Play.
        if (!useCurrentFrom) animation.fromValue = from;
        animation.toValue = to;
        return animation;
    }

    public static UIAnimation CreateColorAnimation(
        SceneObject o, bool useCurrentFrom, Color from, Color to, float duration)
    {
        var animation = CreateUIAnimation(o, Type.Color, duration, useCurrentFrom);
        animation.fromColor = from;
        animation.toColor = to;
        return animation;
    }

    /// <summary>The animation of this property, made when there is none.</summary>
    public static UIAnimation GetUIAnimation(SceneObject o, Type type)
    {
        if (GetAnimation(o, type) is { } existing) return existing;
        var made = o.Add<UIAnimation>();
        // Has to be set at once, since GetAnimation tells the animations of an object apart by it.
        // Until then it is PositionX, the first of the enum.
        made.type = type;
        return made;
    }

    public static UIAnimation? GetAnimation(SceneObject o, Type type) =>
        o.GetAll<UIAnimation>().FirstOrDefault(a => a.type == type);

    /// <summary>
    /// A copy, so that callers can play or stop them without walking a list that may change
    /// meanwhile.
    /// </summary>
    public static IEnumerable<UIAnimation> GetAnimationsById(SceneObject o, string id) =>
        o.GetAll<UIAnimation>().Where(a => a.id == id).ToArray();

    public static void PlayAllById(SceneObject o, string id)
    {
        foreach (var animation in GetAnimationsById(o, id)) animation.Play();
    }

    public static void StopAllById(SceneObject o, string id)
    {
        foreach (var animation in GetAnimationsById(o, id)) animation.Stop();
    }

    public static void DestroyAllAnimations(SceneObject o)
    {
        foreach (var animation in o.GetAll<UIAnimation>().ToArray()) animation.DestroyAnimation();
    }

    public void Play()
    {
        // Ends the earlier run first, so that no two tweens write the same property.
        Stop();
        // Comes before SetFromValue and Apply, which both rely on the group or graphic being
        // there.
        if (!FindTarget()) return;
        if (useCurrentFrom) SetFromValue();
        // Matters most with a startDelay: the object then waits at its first value.
        if (startOnFirstFrame) Apply(0);
        // Linear, because Apply does the easing by style; another ease here would be laid on top
        // of it. Duration and delay are taken now, whereas Apply reads the values, colours and
        // style afresh in each step.
        running = Tween.Float(0, 1, duration, Apply, Object).With(Ease.Linear).After(startDelay).Then(Finish);
    }

    /// <summary>The property keeps its present value.</summary>
    public void Stop() => running?.Kill();

    protected override void Started()
    {
        if (playOnStart) Play();
    }

    /// <summary>
    /// Otherwise the tween could go on writing the property after the component has gone.
    /// </summary>
    protected override void Destroyed() => Stop();

    void Finish()
    {
        switch (loopType)
        {
            case LoopType.None:
                // The animation goes before the callback is told.
                if (destroyOnFinish) DestroyAnimation();
                OnAnimationFinished?.Invoke(Object);
                break;
            case LoopType.Reverse:
                // The ends are swapped below, and SetFromValue must not overwrite the new first
                // value. From 0 to 10 is followed by 10 to 0, then 0 to 10 again.
                useCurrentFrom = false;
                (fromValue, toValue) = (toValue, fromValue);
                (fromColor, toColor) = (toColor, fromColor);
                Play();
                break;
            default:
                Play();
                break;
        }
    }

    void DestroyAnimation()
    {
        Destroy();
        if (canvasGroupAdded) canvasGroup?.Destroy();
    }

    bool FindTarget()
    {
        if (type == Type.Alpha)
        {
            // The group found earlier may have been destroyed since, so it is looked up again when
            // it is no longer alive.
            canvasGroup = canvasGroup.Alive() ?? Object.Get<CanvasGroup>();
            if (canvasGroup != null) return true;
            canvasGroup = Object.Add<CanvasGroup>();
            canvasGroup.BlocksPointer = false;
            canvasGroupAdded = true;
        }
        // An alpha animation that has just added its group passes here too, as its type is not
        // Color.
        if (type != Type.Color || Object.Get<Graphic>() != null) return true;
        Engine.Log(LogKind.Error, $"The {type} animation of {Object} needs a graphic.");
        return false;
    }

    void SetFromValue()
    {
        if (type == Type.Color) fromColor = Object.Get<Graphic>()!.Color;
        else
            fromValue = type switch
            {
                Type.PositionX => Box.Position.X,
                Type.PositionY => Box.Position.Y,
                Type.ScaleX => Box.Scale.X,
                Type.ScaleY => Box.Scale.Y,
                Type.RotationZ => Box.Rotation,
                Type.Width => Box.SizeDelta.X,
                Type.Height => Box.SizeDelta.Y,
                _ => canvasGroup!.Alpha,
            };
    }

    void Apply(float part)
    {
        // Half way, EaseIn gives 0.125 and EaseOut 0.875: from 100 to 200 that is 112.5 and 187.5.
        // Custom without a curve runs evenly.
        var eased = style switch
        {
            Style.EaseIn => part * part * part,
            Style.EaseOut => 1 - MathF.Pow(1 - part, 3),
            Style.Custom => animationCurve?.At(part) ?? part,
            _ => part,
        };
        var value = fromValue + (toValue - fromValue) * eased;
        switch (type)
        {
            // Replaces one axis and keeps the other, so that an X and a Y animation can run on the
            // same object at once.
            case Type.PositionX: Box.Position = Box.Position with { X = value }; break;
            case Type.PositionY: Box.Position = Box.Position with { Y = value }; break;
            case Type.ScaleX: Box.Scale = Box.Scale with { X = value }; break;
            case Type.ScaleY: Box.Scale = Box.Scale with { Y = value }; break;
            case Type.RotationZ: Box.Rotation = value; break;
            case Type.Width: Box.SizeDelta = Box.SizeDelta with { X = value }; break;
            case Type.Height: Box.SizeDelta = Box.SizeDelta with { Y = value }; break;
            case Type.Color: Object.Get<Graphic>()!.Color = Vaelo.Color.Lerp(fromColor, toColor, eased); break;
            // The group can be destroyed while the tween runs. Such a step changes nothing and
            // leaves a warning in the log.
            case Type.Alpha when canvasGroup.Alive() is { } group: group.Alpha = value; break;
            case Type.Alpha: Engine.Log(LogKind.Warning, "Canvas Group Null: " + Object.Name); break;
        }
    }
}
