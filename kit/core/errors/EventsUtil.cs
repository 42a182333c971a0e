namespace Corvane.Core;

/// <summary>Raises events so that a failing subscriber hurts neither the others nor whoever raises them.</summary>
public static class EventsUtil
{
    public static void SafeInvoke(EventHandler? handler, LoggerBase log, object? sender, EventArgs e) =>
        InvokeEach(handler, log, each => each(sender, e));
    public static void SafeInvoke<T>(EventHandler<T>? handler, LoggerBase log, object? sender, T e) =>
        InvokeEach(handler, log, each => each(sender, e));
    public static void SafeInvoke(Action? callback, LoggerBase log) => InvokeEach(callback, log, each => each());
    public static void SafeInvoke<T>(Action<T>? callback, LoggerBase log, T argument) => InvokeEach(callback, log, each => each(argument));

    static void InvokeEach<T>(T? handlers, LoggerBase log, Action<T> call) where T : Delegate
    {
        if (!Preconditions.NotNull(log, "log") || handlers == null) return;
        foreach (var handler in Delegate.EnumerateInvocationList(handlers))
        {
            try { call(handler); }
            catch (Exception e) { log.Error(e, "Encountered exception in event handler: {0}.", handler.Method); }
        }
    }
}
