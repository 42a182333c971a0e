/*
 * Checks conditions and reports failures as values, so callers can test a guard in an if and carry
 * on. Each guard reduces its question to a bool and passes it with a default text to
 * CheckForFailure, which returns the default result on success and otherwise goes to Fail. Fail
 * builds the text, logs it, tells the one registered callback and returns the text in the result.
 * That callback is the only shared state, and it is static, so it hears failures from the whole
 * process.
 */
using System.Globalization;

namespace Corvane.Core;

/// <summary>What a guard found. Counts as true when it passed.</summary>
public readonly record struct PreconditionsResult(string? ErrorMessage)
{
    /// <summary>
    /// Null is the only sign of a pass, so the default value passes and even an empty text would
    /// count as a failure.
    /// </summary>
    public static implicit operator bool(PreconditionsResult result) => result.ErrorMessage == null;
}

/// <summary>Failed guards are logged under this name.</summary>
public sealed class PreconditionsFail;

/// <summary>
/// Guards that log and answer false instead of throwing. The message may hold placeholders for the arguments after it.
/// </summary>
public static partial class Preconditions
{
    public const string TrueDefaultMessage = "Statement is not true.";
    public const string FalseDefaultMessage = "Statement is not false.";
    public const string NullObjectDefaultMessage = "Object is not null when it's supposed to be null.";
    public const string NotNullObjectDefaultMessage = "Object is null when it's supposed to be not null.";
    public const string NullStructDefaultMessage = "Nullable struct is not null when it's supposed to be null.";
    public const string NotNullStructDefaultMessage = "Nullable struct is null when it's supposed to be not null.";
    public const string NullOrEmptyDefaultMessage =
        "String is not null or empty when it's supposed to be null or empty.";
    public const string NotNullOrEmptyDefaultMessage =
        "String is null or empty when it's supposed to be not null or empty.";

    /// <summary>
    /// Volatile, so that a callback set on one thread is seen by guards that fail on another.
    /// </summary>
    static volatile Action<string>? preconditionFailCallback;

    public static PreconditionsResult True(bool b, string? msg = null, params ReadOnlySpan<object?> args) =>
        CheckForFailure(b, TrueDefaultMessage, msg, args);
    public static PreconditionsResult False(bool b, string? msg = null, params ReadOnlySpan<object?> args) =>
        CheckForFailure(!b, FalseDefaultMessage, msg, args);
    /// <summary>
    /// Passes when the reference is null; a failure does not print the object found, so name it in
    /// the message if it matters.
    /// </summary>
    public static PreconditionsResult Null<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args)
        where T : class =>
        CheckForFailure(o == null, NullObjectDefaultMessage, msg, args);
    public static PreconditionsResult NotNull<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args)
        where T : class =>
        CheckForFailure(o != null, NotNullObjectDefaultMessage, msg, args);
    public static PreconditionsResult NullStruct<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args)
        where T : struct =>
        CheckForFailure(!o.HasValue, NullStructDefaultMessage, msg, args);
    public static PreconditionsResult NotNullStruct<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args)
        where T : struct =>
        CheckForFailure(o.HasValue, NotNullStructDefaultMessage, msg, args);
    public static PreconditionsResult NullOrEmpty(string? str, string? msg = null, params ReadOnlySpan<object?> args) =>
        CheckForFailure(string.IsNullOrEmpty(str), NullOrEmptyDefaultMessage, msg, args);
    public static PreconditionsResult NotNullOrEmpty(string? str, string? msg = null,
        params ReadOnlySpan<object?> args) =>
        CheckForFailure(!string.IsNullOrEmpty(str), NotNullOrEmptyDefaultMessage, msg, args);

    /// <summary>
    /// Lets callers bring their own condition and default text. Formatting waits for a failure, but
    /// the arguments themselves are evaluated before the call either way.
    /// </summary>
    public static PreconditionsResult CheckForFailure(
        bool b, string defaultMessage, string? customMessage = null, params ReadOnlySpan<object?> args) =>
        b ? default : Fail(defaultMessage, customMessage, args);

    static PreconditionsResult Fail(string defaultMessage, string? customMessage, ReadOnlySpan<object?> args)
    {
        var text = "Precondition Failed! " + defaultMessage;
        if (!string.IsNullOrEmpty(customMessage)) text += " " + Fill(customMessage, args);
        // Logged before the callback runs, so the text is recorded even if the callback throws.
        Log<PreconditionsFail>.Error(text);
        // The field is read once, so disabling the callback on another thread cannot put a null
        // between test and call. An exception from the callback reaches the caller of the guard.
        preconditionFailCallback?.Invoke(text);
        return new(text);
    }

    /// <summary>Calls back with the text of every failure, in place of an earlier callback.</summary>
    public static void EnablePreconditionFailCallback(Action<string> callback) => preconditionFailCallback = callback;
    public static void DisablePreconditionFailCallback() => preconditionFailCallback = null;

    /// <summary>Has no effect: a failed guard never opens a dialog.</summary>
    public static void SetEnableModalDialog(bool enabled) { }

    /// <summary>A message with a lone brace is shown as it stands: it must not hide what it was to tell.</summary>
    internal static string Fill(string message, ReadOnlySpan<object?> args)
    {
        // The invariant culture keeps texts the same on every machine: "{0}" with 1.5 gives "1.5",
        // never "1,5". A placeholder without an argument also raises FormatException and leaves
        // the message unfilled.
        try { return string.Format(CultureInfo.InvariantCulture, message, args); }
        catch (FormatException) { return message; }
    }
}
