/*
 * Gives a class T static logging calls that forward to one LoggerBase, held in a static field that
 * exists once for each T. The calls named after a level go to the LoggerBase method of the same
 * name, which tests the level and then calls Log; the two LogLevel methods go to Log directly.
 * Whether a Trace, Debug, Info or Warn call exists is decided where the caller is compiled, by
 * LOG_ALL being defined there.
 */
using System.Diagnostics;

namespace Corvane.Core;

/// <summary>
/// The log of the class <typeparamref name="T"/>. Calls below Error are left out of builds that do not define LOG_ALL.
/// </summary>
public static class Log<T>
{
    /// <summary>
    /// The full name of T becomes the logger's name, and the patterns of the rules are matched
    /// against it. The field is readonly, yet changed rules take effect, as Logger recomputes its
    /// masks on Config.OnConfigChanged.
    /// </summary>
    static readonly LoggerBase log = LoggerFactory.Instance.ForType(typeof(T));

    /// <summary>
    /// Calls made through this property are not Conditional: they stay in every build, and the
    /// logger decides at run time.
    /// </summary>
    public static LoggerBase Instance => log;

    /// <summary>
    /// For a level known only at run time. Nothing is tested before the array is built; Logger.Log
    /// drops a level that is off or below the lowest one its build writes.
    /// </summary>
    public static void LogLevel(LogLevel level, string message, params object?[] substitutions) =>
        log.Log(level, message, substitutions);
    public static void LogLevel(LogLevel level, Exception? e, string message, params object?[] substitutions) =>
        log.Log(level, e, message, substitutions);

    /// <summary>
    /// Conditional removes the whole call at the call site, its arguments included, so an argument
    /// must not have a side effect that the program relies on.
    /// </summary>
    [Conditional("LOG_ALL")] public static void Trace(string message) => log.Trace(message);
    [Conditional("LOG_ALL")] public static void Trace<A>(string message, A a) => log.Trace(message, a);
    [Conditional("LOG_ALL")] public static void Trace<A, B>(string message, A a, B b) => log.Trace(message, a, b);
    [Conditional("LOG_ALL")] public static void Trace<A, B, C>(string message, A a, B b, C c) =>
        log.Trace(message, a, b, c);
    /// <summary>
    /// Takes more than three substitutions. An object array given as the only one is used as the
    /// list itself, so its elements fill {0}, {1} and so on, while Trace would print it as one
    /// value.
    /// </summary>
    [Conditional("LOG_ALL")] public static void TraceParams(string message, params object?[] substitutions) =>
        log.TraceParams(message, substitutions);
    [Conditional("LOG_ALL")] public static void Trace(Exception? e, string message) => log.Trace(e, message);
    [Conditional("LOG_ALL")] public static void Trace<A>(Exception? e, string message, A a) => log.Trace(e, message, a);
    [Conditional("LOG_ALL")] public static void Trace<A, B>(Exception? e, string message, A a, B b) =>
        log.Trace(e, message, a, b);
    [Conditional("LOG_ALL")] public static void Trace<A, B, C>(Exception? e, string message, A a, B b, C c) =>
        log.Trace(e, message, a, b, c);
    [Conditional("LOG_ALL")] public static void TraceParams(Exception? e, string message,
        params object?[] substitutions) =>
        log.TraceParams(e, message, substitutions);

    [Conditional("LOG_ALL")] public static void Debug(string message) => log.Debug(message);
    /// <summary>
    /// A Func&lt;string&gt; given as a value is called only when Logger composes the message, so
    /// costly text passed that way is not made for a disabled level.
    /// </summary>
    [Conditional("LOG_ALL")] public static void Debug<A>(string message, A a) => log.Debug(message, a);
    [Conditional("LOG_ALL")] public static void Debug<A, B>(string message, A a, B b) => log.Debug(message, a, b);
    [Conditional("LOG_ALL")] public static void Debug<A, B, C>(string message, A a, B b, C c) =>
        log.Debug(message, a, b, c);
    [Conditional("LOG_ALL")] public static void DebugParams(string message, params object?[] substitutions) =>
        log.DebugParams(message, substitutions);
    [Conditional("LOG_ALL")] public static void Debug(Exception? e, string message) => log.Debug(e, message);
    [Conditional("LOG_ALL")] public static void Debug<A>(Exception? e, string message, A a) => log.Debug(e, message, a);
    [Conditional("LOG_ALL")] public static void Debug<A, B>(Exception? e, string message, A a, B b) =>
        log.Debug(e, message, a, b);
    [Conditional("LOG_ALL")] public static void Debug<A, B, C>(Exception? e, string message, A a, B b, C c) =>
        log.Debug(e, message, a, b, c);
    [Conditional("LOG_ALL")] public static void DebugParams(Exception? e, string message,
        params object?[] substitutions) =>
        log.DebugParams(e, message, substitutions);

    [Conditional("LOG_ALL")] public static void Info(string message) => log.Info(message);
    [Conditional("LOG_ALL")] public static void Info<A>(string message, A a) => log.Info(message, a);
    [Conditional("LOG_ALL")] public static void Info<A, B>(string message, A a, B b) => log.Info(message, a, b);
    [Conditional("LOG_ALL")] public static void Info<A, B, C>(string message, A a, B b, C c) =>
        log.Info(message, a, b, c);
    [Conditional("LOG_ALL")] public static void InfoParams(string message, params object?[] substitutions) =>
        log.InfoParams(message, substitutions);
    /// <summary>
    /// The exception reaches the appenders apart from the text and needs no placeholder in it.
    /// </summary>
    [Conditional("LOG_ALL")] public static void Info(Exception? e, string message) => log.Info(e, message);
    [Conditional("LOG_ALL")] public static void Info<A>(Exception? e, string message, A a) => log.Info(e, message, a);
    [Conditional("LOG_ALL")] public static void Info<A, B>(Exception? e, string message, A a, B b) =>
        log.Info(e, message, a, b);
    [Conditional("LOG_ALL")] public static void Info<A, B, C>(Exception? e, string message, A a, B b, C c) =>
        log.Info(e, message, a, b, c);
    [Conditional("LOG_ALL")] public static void InfoParams(Exception? e, string message,
        params object?[] substitutions) =>
        log.InfoParams(e, message, substitutions);

    [Conditional("LOG_ALL")] public static void Warn(string message) => log.Warn(message);
    [Conditional("LOG_ALL")] public static void Warn<A>(string message, A a) => log.Warn(message, a);
    [Conditional("LOG_ALL")] public static void Warn<A, B>(string message, A a, B b) => log.Warn(message, a, b);
    [Conditional("LOG_ALL")] public static void Warn<A, B, C>(string message, A a, B b, C c) =>
        log.Warn(message, a, b, c);
    [Conditional("LOG_ALL")] public static void WarnParams(string message, params object?[] substitutions) =>
        log.WarnParams(message, substitutions);
    [Conditional("LOG_ALL")] public static void Warn(Exception? e, string message) => log.Warn(e, message);
    [Conditional("LOG_ALL")] public static void Warn<A>(Exception? e, string message, A a) => log.Warn(e, message, a);
    [Conditional("LOG_ALL")] public static void Warn<A, B>(Exception? e, string message, A a, B b) =>
        log.Warn(e, message, a, b);
    [Conditional("LOG_ALL")] public static void Warn<A, B, C>(Exception? e, string message, A a, B b, C c) =>
        log.Warn(e, message, a, b, c);
    [Conditional("LOG_ALL")] public static void WarnParams(Exception? e, string message,
        params object?[] substitutions) =>
        log.WarnParams(e, message, substitutions);

    /// <summary>
    /// Error and its overloads have no Conditional, so they remain in every build and their
    /// arguments are evaluated even when no appender takes the level.
    /// </summary>
    public static void Error(string message) => log.Error(message);
    /// <summary>
    /// Error("Failed", ex) also lands here: as the text has no {0}, Logger takes ex for the
    /// exception of the message.
    /// </summary>
    public static void Error<A>(string message, A a) => log.Error(message, a);
    public static void Error<A, B>(string message, A a, B b) => log.Error(message, a, b);
    public static void Error<A, B, C>(string message, A a, B b, C c) => log.Error(message, a, b, c);
    public static void ErrorParams(string message, params object?[] substitutions) =>
        log.ErrorParams(message, substitutions);
    public static void Error(Exception? e, string message) => log.Error(e, message);
    public static void Error<A>(Exception? e, string message, A a) => log.Error(e, message, a);
    public static void Error<A, B>(Exception? e, string message, A a, B b) => log.Error(e, message, a, b);
    public static void Error<A, B, C>(Exception? e, string message, A a, B b, C c) => log.Error(e, message, a, b, c);
    public static void ErrorParams(Exception? e, string message, params object?[] substitutions) =>
        log.ErrorParams(e, message, substitutions);
}
