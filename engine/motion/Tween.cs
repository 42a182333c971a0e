namespace Vaelo;

/// <summary>
/// One movement from where something is to where it should be. It ends early, without calling anybody, when it is
/// killed or its object is destroyed. Movements run while the object is hidden too, so that whoever waits for the end
/// is never left waiting.
/// </summary>
public sealed class Tween
{
    static readonly List<Tween> running = [];

    readonly SceneObject? owner;
    readonly Action<float> step;
    readonly float seconds;
    Action? begin;
    Action? completed;
    Ease ease = Ease.Out;
    float overshoot = 1.7f;
    float delay;
    float passed;
    bool isNew = true;

    Tween(SceneObject? owner, float seconds, Action<float> step, Action? begin)
    {
        this.owner = owner;
        this.step = step;
        this.begin = begin;
        this.seconds = Math.Max(0, seconds);
        running.Add(this);
    }

    public bool IsRunning { get; private set; } = true;

    /// <summary>Calls the step with values from one number to the other.</summary>
    public static Tween Float(float from, float to, float seconds, Action<float> step, SceneObject? owner = null) =>
        new(owner, seconds, t => step(from + (to - from) * t), null);

    public static Tween Move(SceneObject o, Vector2 position, float seconds) =>
        From(o, seconds, () => o.Box.Position, position, Vector2.Lerp, p => o.Box.Position = p);

    /// <summary>On a smooth way through these places of the canvas, from where the object is.</summary>
    public static Tween MoveAlong(SceneObject o, float seconds, params Vector2[] places)
    {
        Vector2[] way = [];
        return new(o, seconds, t => o.Box.WorldPosition = OnWay(way, t), () => way = [o.Box.WorldPosition, .. places]);
    }

    public static Tween Scale(SceneObject o, Vector2 scale, float seconds) =>
        From(o, seconds, () => o.Box.Scale, scale, Vector2.Lerp, s => o.Box.Scale = s);

    public static Tween Rotate(SceneObject o, float degrees, float seconds) =>
        From(o, seconds, () => o.Box.Rotation, degrees, Mix, r => o.Box.Rotation = r);

    public static Tween Fade(CanvasGroup group, float alpha, float seconds) =>
        From(group.Object, seconds, () => group.Alpha, alpha, Mix, a => group.Alpha = a);

    public Tween With(Ease ease, float overshoot = 1.7f)
    {
        (this.ease, this.overshoot) = (ease, overshoot);
        return this;
    }

    public Tween After(float delay)
    {
        this.delay = delay;
        return this;
    }

    public Tween Then(Action completed)
    {
        this.completed += completed;
        return this;
    }

    /// <summary>Stops where it is; <see cref="Then"/> is not called.</summary>
    public void Kill() => IsRunning = false;

    /// <summary>Jumps to the end and calls <see cref="Then"/>.</summary>
    public void Finish()
    {
        if (!IsRunning) return;
        (delay, passed) = (0, seconds);
        Advance(0);
    }

    /// <summary>Moves everything by one frame.</summary>
    internal static void Update()
    {
        var count = running.Count;
        for (var i = 0; i < count; i++) running[i].Advance(Engine.DeltaTime);
        if (count > 0) running.RemoveAll(static t => !t.IsRunning);
    }

    static Tween From<T>(SceneObject o, float seconds, Func<T> read, T to, Func<T, T, float, T> mix, Action<T> write)
    {
        // Where it starts is read when it starts, not when it is ordered.
        var from = read();
        return new(o, seconds, t => write(t == 1 ? to : mix(from, to, t)), () => from = read());
    }

    static float Mix(float a, float b, float t) => a + (b - a) * t;

    static Vector2 OnWay(Vector2[] way, float t)
    {
        if (t >= 1 || way.Length == 1) return way[^1];
        var leg = (int)MathF.Floor(Math.Max(0, t) * (way.Length - 1));
        t = t * (way.Length - 1) - leg;
        var (from, to) = (way[leg], way[leg + 1]);
        // Every place is passed in the direction from the one before to the one after.
        var leaving = (to - way[Math.Max(0, leg - 1)]) / 2;
        var arriving = (way[Math.Min(way.Length - 1, leg + 2)] - from) / 2;
        var (t2, t3) = (t * t, t * t * t);
        return from * (2 * t3 - 3 * t2 + 1) + leaving * (t3 - 2 * t2 + t) + to * (3 * t2 - 2 * t3)
            + arriving * (t3 - t2);
    }

    void Advance(float time)
    {
        if (!IsRunning) return;
        if (owner is { IsAlive: false })
        {
            IsRunning = false;
            return;
        }
        // The frame that ordered the movement may have taken long, building what is moved; that time is no part of it.
        if (isNew) time = Math.Min(time, 1 / 60f);
        isNew = false;
        if (delay > 0)
        {
            delay -= time;
            if (delay > 0) return;
            time = -delay;
        }
        passed += time;
        var isOver = passed >= seconds;
        try
        {
            begin?.Invoke();
            begin = null;
            step(isOver ? 1 : ease.At(passed / seconds, overshoot));
        }
        catch (Exception e)
        {
            // Whoever waits for the end still hears of it.
            Engine.LogException(e, "Movement");
            isOver = true;
        }
        if (!isOver || !IsRunning) return;
        IsRunning = false;
        if (completed != null) Engine.Guard(completed);
    }
}
