namespace Corvane.Core;

/// <summary>Raises events so that a failing subscriber hurts neither the others nor whoever raises them.</summary>
public static class EventsUtil
{
    public static void SafeInvoke(EventHandler? handler, LoggerBase log, object? sender, EventArgs e) =>
        InvokeEach(handler, log, (sender, e), static (each, with) => each(with.sender, with.e));
    public static void SafeInvoke<T>(EventHandler<T>? handler, LoggerBase log, object? sender, T e) =>
        InvokeEach(handler, log, (sender, e), static (each, with) => each(with.sender, with.e));
    public static void SafeInvoke(Action? callback, LoggerBase log) =>
        InvokeEach(callback, log, 0, static (each, _) => each());
    public static void SafeInvoke<T>(Action<T>? callback, LoggerBase log, T argument) =>
        InvokeEach(callback, log, argument, static (each, with) => each(with));

    // The arguments are passed, not captured: some events are raised in every frame.
    static void InvokeEach<T, TWith>(T? handlers, LoggerBase log, TWith with, Action<T, TWith> call) where T : Delegate
    {
        if (!Preconditions.NotNull(log, "log") || handlers == null) return;
        foreach (var handler in Delegate.EnumerateInvocationList(handlers))
        {
            try { call(handler, with); }
            catch (Exception e) { log.Error(e, "Encountered exception in event handler: {0}.", handler.Method); }
        }
    }
}
