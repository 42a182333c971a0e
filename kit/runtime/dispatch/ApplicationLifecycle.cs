namespace Corvane.Runtime;

/// <summary>The side of the lifecycle that the application drives.</summary>
public interface IApplicationLifecycleProducer
{
    void Start();
    void Update(float deltaTimeSeconds);
    void Pause(bool paused);
    void Stop();
}

/// <summary>The side of the lifecycle that services listen to.</summary>
public interface IApplicationLifecycleConsumer
{
    event Action? Started;
    /// <summary>Seconds since the previous frame.</summary>
    event Action<float>? Updated;
    /// <summary>True when the application goes to the background, false when it comes back.</summary>
    event Action<bool>? Paused;
    event Action? Stopped;
    void AddUpdateHandler(Action<float> handler);
    void RemoveUpdateHandler(Action<float> handler);
}

/// <summary>
/// Tells the services that the application started, went on by a frame, paused and stopped. Remembers nothing of it.
/// </summary>
public sealed class ApplicationLifecycle : IApplicationLifecycleProducer, IApplicationLifecycleConsumer
{
    Action<float>? updateDelegates;

    public event Action? Started;
    public event Action<float>? Updated;
    public event Action<bool>? Paused;
    public event Action? Stopped;

    public void AddUpdateHandler(Action<float> handler) => updateDelegates += handler;
    public void RemoveUpdateHandler(Action<float> handler) => updateDelegates -= handler;

    public void Start() => EventsUtil.SafeInvoke(Started, Log<ApplicationLifecycle>.Instance);

    public void Update(float deltaTimeSeconds)
    {
        EventsUtil.SafeInvoke(Updated, Log<ApplicationLifecycle>.Instance, deltaTimeSeconds);
        EventsUtil.SafeInvoke(updateDelegates, Log<ApplicationLifecycle>.Instance, deltaTimeSeconds);
    }

    public void Pause(bool paused) => EventsUtil.SafeInvoke(Paused, Log<ApplicationLifecycle>.Instance, paused);
    public void Stop() => EventsUtil.SafeInvoke(Stopped, Log<ApplicationLifecycle>.Instance);
}
