namespace Pictaro.App;

/// <summary>Runs routines and delayed actions for plain objects. All of them end with the scene.</summary>
public sealed class DelayRoutineManager : Component
{
    public static DelayRoutineManager Instance => Game.Get<DelayRoutineManager>();

    public Routine StartRoutine(IEnumerator<object?> routine) => Run(routine);

    public Routine DoAfterDelay(float delay, Action action) => Run(StartAfterDelay(delay, action));

    /// <summary>The same for whoever waits himself. When the scene ends first, that is for ever.</summary>
    public Task Delay(float seconds)
    {
        var end = new TaskCompletionSource();
        DoAfterDelay(seconds, end.SetResult);
        return end.Task;
    }

    /// <summary>The routine of <see cref="DoAfterDelay"/>, not yet started.</summary>
    public static IEnumerator<object?> StartAfterDelay(float delay, Action action)
    {
        yield return new WaitSeconds(delay);
        action();
    }

    public void StopRoutine(Routine? handle) => Stop(handle);
}
