/*
 * Defines the calls that loggers offer and leaves the level test and the writing to a subclass. A
 * typed call asks IsEnabled for its own level, gathers its values into an array and passes them to
 * the abstract Log; Logger composes the text there and hands it to the appenders. The same ten
 * shapes exist for each of the five levels, so a change to one shape has to be repeated for the
 * others.
 */
namespace Corvane.Core;

/// <summary>
/// Writes messages under one name. The typed forms build no argument array for a level that is switched off.
/// </summary>
public abstract class LoggerBase : IDisposable
{
    /// <summary>
    /// Runs on each typed call, also for levels that are off, so it has to be cheap. Logger looks
    /// up one mask and answers false for a value outside 0 to 4.
    /// </summary>
    public abstract bool IsEnabled(LogLevel logLevel);
    /// <summary>
    /// Can be called without IsEnabled before it, as Log&lt;T&gt;.LogLevel does, so an
    /// implementation has to test the level itself. e may be null, and an empty array means that
    /// the message is plain text.
    /// </summary>
    public abstract void Log(LogLevel level, Exception? e, string message, object?[] substitutions);
    /// <summary>
    /// Passes no exception, but Logger may still take one from the substitutions.
    /// </summary>
    public void Log(LogLevel level, string message, object?[] substitutions) =>
        Log(level, null, message, substitutions);

    /// <summary>
    /// The empty array makes Logger write the message as it is: "50 {0}" keeps its braces.
    /// </summary>
    public void Trace(string message) { if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, null, message, []); }
    /// <summary>
    /// A is inferred from the argument, so a value type is boxed only in [a], once the level is
    /// known to be on.
    /// </summary>
    public void Trace<A>(string message, A a)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, null, message, [a]);
    }
    public void Trace<A, B>(string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, null, message, [a, b]);
    }
    /// <summary>
    /// a fills {0}, b {1} and c {2}. With "{0} of {1}" c is ignored, unless it is an exception,
    /// which Logger then attaches to the message.
    /// </summary>
    public void Trace<A, B, C>(string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, null, message, [a, b, c]);
    }
    /// <summary>
    /// The array is built at the call, before this test runs, so its cost is paid with the level
    /// off too. The typed forms avoid that for up to three values.
    /// </summary>
    public void TraceParams(string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, null, message, substitutions);
    }
    public void Trace(Exception? e, string message)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, e, message, []);
    }
    public void Trace<A>(Exception? e, string message, A a)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, e, message, [a]);
    }
    public void Trace<A, B>(Exception? e, string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, e, message, [a, b]);
    }
    public void Trace<A, B, C>(Exception? e, string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, e, message, [a, b, c]);
    }
    public void TraceParams(Exception? e, string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Trace)) Log(LogLevel.Trace, e, message, substitutions);
    }

    public void Debug(string message) { if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, null, message, []); }
    public void Debug<A>(string message, A a)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, null, message, [a]);
    }
    /// <summary>
    /// A text that is no valid format for the values, such as "{2}" with two of them, is written
    /// unformatted by Logger instead of throwing.
    /// </summary>
    public void Debug<A, B>(string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, null, message, [a, b]);
    }
    public void Debug<A, B, C>(string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, null, message, [a, b, c]);
    }
    public void DebugParams(string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, null, message, substitutions);
    }
    public void Debug(Exception? e, string message)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, e, message, []);
    }
    /// <summary>
    /// With e set, a second exception in a that has no placeholder is added to the text and does
    /// not replace e.
    /// </summary>
    public void Debug<A>(Exception? e, string message, A a)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, e, message, [a]);
    }
    public void Debug<A, B>(Exception? e, string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, e, message, [a, b]);
    }
    public void Debug<A, B, C>(Exception? e, string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, e, message, [a, b, c]);
    }
    public void DebugParams(Exception? e, string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Debug)) Log(LogLevel.Debug, e, message, substitutions);
    }

    public void Info(string message) { if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, null, message, []); }
    /// <summary>
    /// A collection in a counts as one value, printed by PrintUtil: an array of 1 and 2 becomes "[
    /// { 1 } { 2 } ]".
    /// </summary>
    public void Info<A>(string message, A a) { if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, null, message, [a]); }
    public void Info<A, B>(string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, null, message, [a, b]);
    }
    public void Info<A, B, C>(string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, null, message, [a, b, c]);
    }
    public void InfoParams(string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, null, message, substitutions);
    }
    public void Info(Exception? e, string message) { if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, e, message, []); }
    public void Info<A>(Exception? e, string message, A a)
    {
        if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, e, message, [a]);
    }
    public void Info<A, B>(Exception? e, string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, e, message, [a, b]);
    }
    public void Info<A, B, C>(Exception? e, string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, e, message, [a, b, c]);
    }
    public void InfoParams(Exception? e, string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Info)) Log(LogLevel.Info, e, message, substitutions);
    }

    /// <summary>
    /// In a build without LOG_ALL, Logger.Log drops Warn and the levels below it even if the rules
    /// enable them.
    /// </summary>
    public void Warn(string message) { if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, null, message, []); }
    public void Warn<A>(string message, A a) { if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, null, message, [a]); }
    public void Warn<A, B>(string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, null, message, [a, b]);
    }
    public void Warn<A, B, C>(string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, null, message, [a, b, c]);
    }
    public void WarnParams(string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, null, message, substitutions);
    }
    public void Warn(Exception? e, string message) { if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, e, message, []); }
    public void Warn<A>(Exception? e, string message, A a)
    {
        if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, e, message, [a]);
    }
    public void Warn<A, B>(Exception? e, string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, e, message, [a, b]);
    }
    public void Warn<A, B, C>(Exception? e, string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, e, message, [a, b, c]);
    }
    public void WarnParams(Exception? e, string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Warn)) Log(LogLevel.Warn, e, message, substitutions);
    }

    /// <summary>
    /// Error is the one level at which Logger adds a stack trace, and only if an appender that
    /// takes errors asks for it.
    /// </summary>
    public void Error(string message) { if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, null, message, []); }
    public void Error<A>(string message, A a)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, null, message, [a]);
    }
    public void Error<A, B>(string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, null, message, [a, b]);
    }
    public void Error<A, B, C>(string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, null, message, [a, b, c]);
    }
    public void ErrorParams(string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, null, message, substitutions);
    }
    public void Error(Exception? e, string message)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, e, message, []);
    }
    public void Error<A>(Exception? e, string message, A a)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, e, message, [a]);
    }
    public void Error<A, B>(Exception? e, string message, A a, B b)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, e, message, [a, b]);
    }
    public void Error<A, B, C>(Exception? e, string message, A a, B b, C c)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, e, message, [a, b, c]);
    }
    /// <summary>
    /// Logger drops a call made while the same thread is still writing another message, even at
    /// this level, so errors logged by an appender do not recurse.
    /// </summary>
    public void ErrorParams(Exception? e, string message, params object?[] substitutions)
    {
        if (IsEnabled(LogLevel.Error)) Log(LogLevel.Error, e, message, substitutions);
    }

    /// <summary>
    /// Logger overrides the method below to leave Config.OnConfigChanged, a static event that
    /// otherwise keeps it alive. It can still log afterwards, with the masks it had last.
    /// </summary>
    public void Dispose()
    {
        Dispose(true);
        // Matters only to a subclass with a finalizer.
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) { }
}
