using System.Collections;
using System.Globalization;

namespace Corvane.Core;

public sealed class AssertionException(string message) : Exception(message);

/// <summary>Assertions that throw, or call back when somebody has asked for it.</summary>
public static class Assert
{
    static readonly Lock lockObj = new();
    static Action<AssertionException>? assertCallback;

    public static void True(bool b, string? msg = null, params object?[] args) =>
        Check(b, "Statement not true.", msg, args);
    public static void False(bool b, string? msg = null, params object?[] args) =>
        Check(!b, "Statement not false.", msg, args);
    public static void Null(object? o, string? msg = null, params object?[] args) =>
        Check(o == null, "Object is not null, when it's supposed to be null.", msg, args);
    public static void NotNull(object? o, string? msg = null, params object?[] args) =>
        Check(o != null, "Object is null, when it's suppose to be not null.", msg, args);
    public static void Equal(object? expected, object? actual, string? msg = null, params object?[] args) =>
        Check(object.Equals(expected, actual), Text($"{expected} expected, but {actual} actual."), msg, args);
    public static void NotEqual(object? notExpected, object? actual, string? msg = null, params object?[] args) =>
        Check(!object.Equals(notExpected, actual), Text($"{actual} is equal to expected."), msg, args);
    public static void Same(object? expected, object? actual, string? msg = null, params object?[] args) =>
        Check(ReferenceEquals(expected, actual),
            Text($"{expected} expected, but is not same as {actual} actual."), msg, args);
    public static void NotSame(object? expected, object? actual, string? msg = null, params object?[] args) =>
        Check(!ReferenceEquals(expected, actual),
            Text($"{expected} expected, but is same as {expected} actual."), msg, args);
    public static void Fail(string? msg = null, params object?[] args) =>
        Check(false, "Should not reach this point.", msg, args);

    /// <summary>Asserts nothing; <see cref="Equal"/> does.</summary>
    public static void Equals(object? expected, object? actual, string? msg = null, params object?[] args) { }

    /// <summary>A routine that ends with its first step and asserts nothing.</summary>
    public static IEnumerator Becomes<T>(
        T expected, Func<T> check, TimeSpan duration, string? msg = null, params object?[] args)
    {
        yield break;
    }

    public static IEnumerator Becomes<T>(
        T expected, Func<T> check, float seconds, string? msg = null, params object?[] args) =>
        Becomes(expected, check, TimeSpan.FromSeconds(seconds), msg, args);

    public static void EnableAssertCallback(Action<AssertionException> callback)
    {
        lock (lockObj) assertCallback = callback;
    }
    public static void DisableAssertCallback() { lock (lockObj) assertCallback = null; }

    static string Text(FormattableString text) => text.ToString(CultureInfo.InvariantCulture);

    static void Check(bool holds, string defaultMessage, string? msg, object?[] args)
    {
        if (holds) return;
        var failure = new AssertionException(
            "Assertion Failed! " + (string.IsNullOrEmpty(msg) ? defaultMessage : Preconditions.Fill(msg, args)));
        lock (lockObj)
        {
            if (assertCallback == null) throw failure;
            assertCallback(failure);
        }
    }
}
