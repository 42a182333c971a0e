/*
 * Forwards each guard to Preconditions, which logs a failure at once, and passes the answer
 * through CheckForFailure, which counts it and adds its text to a shared builder. A guard returns
 * its own result, while IsSuccessful and ErrorMessage speak for all guards run so far. A copy of
 * this struct would share the builder but not the counters, so the two would fall out of step.
 */
using System.Text;

namespace Corvane.Core;

/// <summary>
/// Runs several guards and gathers what they found in one bounded text. One per operation; not to be copied.
/// </summary>
public partial struct MultiPreconditions
{
    const uint maxNumberMessages = 16;
    const int maxErrorMessageLength = 8192;

    uint failCount;
    StringBuilder? errorMessage;
    int errorMessageLength;

    public readonly bool IsSuccessful => failCount == 0;
    public readonly string ErrorMessage => errorMessage?.ToString() ?? "";
    /// <summary>
    /// The builder is made on the first failure, so without one the text is null and the result
    /// counts as passed.
    /// </summary>
    public readonly PreconditionsResult AsPreconditionsResult => new(errorMessage?.ToString());

    public PreconditionsResult True(bool b, string? msg = null, params ReadOnlySpan<object?> args) =>
        CheckForFailure(Preconditions.True(b, msg, args));
    public PreconditionsResult False(bool b, string? msg = null, params ReadOnlySpan<object?> args) =>
        CheckForFailure(Preconditions.False(b, msg, args));
    public PreconditionsResult Null<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args) where T : class =>
        CheckForFailure(Preconditions.Null(o, msg, args));
    public PreconditionsResult NotNull<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args)
        where T : class =>
        CheckForFailure(Preconditions.NotNull(o, msg, args));
    public PreconditionsResult NullStruct<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args)
        where T : struct =>
        CheckForFailure(Preconditions.NullStruct(o, msg, args));
    public PreconditionsResult NotNullStruct<T>(T? o, string? msg = null, params ReadOnlySpan<object?> args)
        where T : struct =>
        CheckForFailure(Preconditions.NotNullStruct(o, msg, args));
    public PreconditionsResult NullOrEmpty(string? str, string? msg = null, params ReadOnlySpan<object?> args) =>
        CheckForFailure(Preconditions.NullOrEmpty(str, msg, args));
    public PreconditionsResult NotNullOrEmpty(string? str, string? msg = null, params ReadOnlySpan<object?> args) =>
        CheckForFailure(Preconditions.NotNullOrEmpty(str, msg, args));

    public PreconditionsResult CheckForFailure(PreconditionsResult result)
    {
        if (result.ErrorMessage is not { } text) return result;
        failCount++;
        if (failCount <= maxNumberMessages)
        {
            if (errorMessage == null) errorMessage = new();
            else errorMessage.Append(';').AppendLine();
            // The limit holds for one message, not the whole: a longer one keeps 8189 characters
            // and gets three dots, 8192 in all.
            if (text.Length > maxErrorMessageLength)
                errorMessage.Append(text, 0, maxErrorMessageLength - 3).Append("...");
            else errorMessage.Append(text);
            // Marks where the kept messages end, so that a later note can be cut off again.
            errorMessageLength = errorMessage.Length;
        }
        else
        {
            // Removes the previous note before writing the new count: failure 17 notes 1 more,
            // failure 18 cuts that and notes 2. The builder exists by now, since the first 16
            // failures went through the other branch.
            errorMessage!.Length = errorMessageLength;
            errorMessage.AppendLine().Append(failCount - maxNumberMessages)
                .Append(" additional error messages not included");
        }
        return result;
    }
}
