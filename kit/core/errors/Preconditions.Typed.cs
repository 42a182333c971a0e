/*
 * Gives each guard an overload for one and for two message arguments, so that a passing check
 * builds no argument array. In Preconditions they turn the question into a condition that is true
 * on success and hand it to a typed CheckForFailure, which gathers the arguments for Fail only
 * when the condition is false. The MultiPreconditions half calls these same overloads and passes
 * the results to its own CheckForFailure, which does the counting.
 */
namespace Corvane.Core;

// The guards with one and with two arguments for their message. These box a number only when they fail.
public static partial class Preconditions
{
    /// <summary>
    /// A null or empty message leaves the argument out of the text altogether, as Fail then adds
    /// nothing to the default message.
    /// </summary>
    public static PreconditionsResult True<A>(bool b, string? msg, A first) =>
        CheckForFailure(b, TrueDefaultMessage, msg, first);
    /// <summary>
    /// Negated because CheckForFailure takes true as a pass. False(true, "Count {0}", 3) fails with
    /// "Precondition Failed! Statement is not false. Count 3".
    /// </summary>
    public static PreconditionsResult False<A>(bool b, string? msg, A first) =>
        CheckForFailure(!b, FalseDefaultMessage, msg, first);
    public static PreconditionsResult Null<T, A>(T? o, string? msg, A first) where T : class =>
        CheckForFailure(o == null, NullObjectDefaultMessage, msg, first);
    /// <summary>
    /// Compares references: an equality operator that T defines is not consulted.
    /// </summary>
    public static PreconditionsResult NotNull<T, A>(T? o, string? msg, A first) where T : class =>
        CheckForFailure(o != null, NotNullObjectDefaultMessage, msg, first);
    /// <summary>
    /// Asks whether a value is present, not what it is: a nullable int holding 0 fails this guard
    /// and passes NotNullStruct.
    /// </summary>
    public static PreconditionsResult NullStruct<T, A>(T? o, string? msg, A first) where T : struct =>
        CheckForFailure(!o.HasValue, NullStructDefaultMessage, msg, first);
    public static PreconditionsResult NotNullStruct<T, A>(T? o, string? msg, A first) where T : struct =>
        CheckForFailure(o.HasValue, NotNullStructDefaultMessage, msg, first);
    public static PreconditionsResult NullOrEmpty<A>(string? str, string? msg, A first) =>
        CheckForFailure(string.IsNullOrEmpty(str), NullOrEmptyDefaultMessage, msg, first);
    /// <summary>
    /// White space counts as content, so a string of one blank passes.
    /// </summary>
    public static PreconditionsResult NotNullOrEmpty<A>(string? str, string? msg, A first) =>
        CheckForFailure(!string.IsNullOrEmpty(str), NotNullOrEmptyDefaultMessage, msg, first);

    /// <summary>
    /// The arguments fill {0} and {1}. A message may leave one unused, but one that asks for {2} is
    /// shown unfilled, because Fill catches the format error.
    /// </summary>
    public static PreconditionsResult True<A, B>(bool b, string? msg, A first, B second) =>
        CheckForFailure(b, TrueDefaultMessage, msg, first, second);
    public static PreconditionsResult False<A, B>(bool b, string? msg, A first, B second) =>
        CheckForFailure(!b, FalseDefaultMessage, msg, first, second);
    public static PreconditionsResult Null<T, A, B>(T? o, string? msg, A first, B second) where T : class =>
        CheckForFailure(o == null, NullObjectDefaultMessage, msg, first, second);
    public static PreconditionsResult NotNull<T, A, B>(T? o, string? msg, A first, B second) where T : class =>
        CheckForFailure(o != null, NotNullObjectDefaultMessage, msg, first, second);
    public static PreconditionsResult NullStruct<T, A, B>(T? o, string? msg, A first, B second) where T : struct =>
        CheckForFailure(!o.HasValue, NullStructDefaultMessage, msg, first, second);
    public static PreconditionsResult NotNullStruct<T, A, B>(T? o, string? msg, A first, B second) where T : struct =>
        CheckForFailure(o.HasValue, NotNullStructDefaultMessage, msg, first, second);
    public static PreconditionsResult NullOrEmpty<A, B>(string? str, string? msg, A first, B second) =>
        CheckForFailure(string.IsNullOrEmpty(str), NullOrEmptyDefaultMessage, msg, first, second);
    public static PreconditionsResult NotNullOrEmpty<A, B>(string? str, string? msg, A first, B second) =>
        CheckForFailure(!string.IsNullOrEmpty(str), NotNullOrEmptyDefaultMessage, msg, first, second);

    /// <summary>
    /// A caller that passes an object array lands here with A as the array type, so the array is
    /// spread over the placeholders instead of filling {0} alone. A string array is spread too, by
    /// array covariance; an int array is not an object array and stays one argument. A null
    /// argument becomes an array holding one null.
    /// </summary>
    public static PreconditionsResult CheckForFailure<A>(bool b, string defaultMessage, string? msg, A first) =>
        b ? default : Fail(defaultMessage, msg, first as object?[] ?? [first]);

    /// <summary>
    /// Nothing is spread here: an array given as either argument fills just its own placeholder.
    /// </summary>
    public static PreconditionsResult CheckForFailure<A, B>(
        bool b, string defaultMessage, string? msg, A first, B second) =>
        b ? default : Fail(defaultMessage, msg, [first, second]);
}

public partial struct MultiPreconditions
{
    /// <summary>
    /// Preconditions has logged the failure and run the callback before the result is counted here,
    /// so failures beyond the limit of kept messages are still logged in full.
    /// </summary>
    public PreconditionsResult True<A>(bool b, string? msg, A first) =>
        CheckForFailure(Preconditions.True(b, msg, first));
    public PreconditionsResult False<A>(bool b, string? msg, A first) =>
        CheckForFailure(Preconditions.False(b, msg, first));
    public PreconditionsResult Null<T, A>(T? o, string? msg, A first) where T : class =>
        CheckForFailure(Preconditions.Null(o, msg, first));
    public PreconditionsResult NotNull<T, A>(T? o, string? msg, A first) where T : class =>
        CheckForFailure(Preconditions.NotNull(o, msg, first));
    public PreconditionsResult NullStruct<T, A>(T? o, string? msg, A first) where T : struct =>
        CheckForFailure(Preconditions.NullStruct(o, msg, first));
    public PreconditionsResult NotNullStruct<T, A>(T? o, string? msg, A first) where T : struct =>
        CheckForFailure(Preconditions.NotNullStruct(o, msg, first));
    public PreconditionsResult NullOrEmpty<A>(string? str, string? msg, A first) =>
        CheckForFailure(Preconditions.NullOrEmpty(str, msg, first));
    public PreconditionsResult NotNullOrEmpty<A>(string? str, string? msg, A first) =>
        CheckForFailure(Preconditions.NotNullOrEmpty(str, msg, first));

    /// <summary>
    /// The returned result is that of this one guard, so a caller can branch on it and still ask
    /// IsSuccessful about the whole at the end.
    /// </summary>
    public PreconditionsResult True<A, B>(bool b, string? msg, A first, B second) =>
        CheckForFailure(Preconditions.True(b, msg, first, second));
    public PreconditionsResult False<A, B>(bool b, string? msg, A first, B second) =>
        CheckForFailure(Preconditions.False(b, msg, first, second));
    public PreconditionsResult Null<T, A, B>(T? o, string? msg, A first, B second) where T : class =>
        CheckForFailure(Preconditions.Null(o, msg, first, second));
    public PreconditionsResult NotNull<T, A, B>(T? o, string? msg, A first, B second) where T : class =>
        CheckForFailure(Preconditions.NotNull(o, msg, first, second));
    public PreconditionsResult NullStruct<T, A, B>(T? o, string? msg, A first, B second) where T : struct =>
        CheckForFailure(Preconditions.NullStruct(o, msg, first, second));
    public PreconditionsResult NotNullStruct<T, A, B>(T? o, string? msg, A first, B second) where T : struct =>
        CheckForFailure(Preconditions.NotNullStruct(o, msg, first, second));
    public PreconditionsResult NullOrEmpty<A, B>(string? str, string? msg, A first, B second) =>
        CheckForFailure(Preconditions.NullOrEmpty(str, msg, first, second));
    public PreconditionsResult NotNullOrEmpty<A, B>(string? str, string? msg, A first, B second) =>
        CheckForFailure(Preconditions.NotNullOrEmpty(str, msg, first, second));
}
