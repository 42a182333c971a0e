/*
 * Represents success or failure as an object, in three layers: the base holds the flag and an
 * untyped error, the next adds a typed error, the last a success value. Constructors are
 * protected, so results come from the static factories, and making an error raises AnyError.
 * Reading IsSuccessful or ErrorInfo also records that somebody has looked, whereas PeekSuccessful
 * and ToString leave that record alone. The typed layers hide members of the base but share its
 * flags.
 */
using System.Diagnostics;
using System.Globalization;

namespace Corvane.Core;

public sealed class ResultEventArgs(Result result) : EventArgs
{
    public Result Result { get; } = result;
}

public sealed class UncheckedErrorEventArgs(Result result, StackTrace stackTrace) : EventArgs
{
    public Result Result { get; } = result;

    /// <summary>Where the result was made.</summary>
    public StackTrace StackTrace { get; } = stackTrace;

    public override string ToString() =>
        $"[Result: {Result}, Stack trace on creation: {Environment.NewLine}{StackTrace}]";
}

/// <summary>How an operation ended that may fail in expected ways. Remembers whether anybody has looked.</summary>
public class Result
{
    /// <summary>
    /// Set only by the parameterless constructor; the one that takes an error leaves it false, even
    /// if that error is null.
    /// </summary>
    readonly bool isSuccessful;

    /// <summary>Raised for every error result, on the thread that makes it.</summary>
    public static event EventHandler<ResultEventArgs>? AnyError;

    // Following every result costs too much: none is tracked, and so none is found unchecked.
    public static event EventHandler<UncheckedErrorEventArgs>? UncheckedError { add { } remove { } }
    public static bool TrackAllResults { get; set; }
    public static List<Result> DrainTrackedResults() => [];

    protected Result() => isSuccessful = true;

    protected Result(ErrorInfo? errorInfo)
    {
        // Must come before the event, whose handlers may read it. They run before the constructors
        // of derived classes have finished, so only the untyped error can be relied on there.
        this.errorInfo = errorInfo;
        AnyError?.Invoke(this, new ResultEventArgs(this));
    }

    public static Result Success() => new();
    public static Result Error(object? error = null, string? message = null, ErrorInfo? innerError = null,
        Exception? e = null) =>
        new(new ErrorInfo(error, message, innerError, e));
    /// <summary>The flag only tells this form from the one that takes any value.</summary>
    public static Result Error(ErrorInfo errorInfo, bool useErrorInfo) => new(errorInfo);

    protected bool ErrorChecked { get; set; }
    // Read by derived classes without counting as a look.
    protected ErrorInfo? errorInfo { get; }

    public bool IsSuccessful
    {
        get
        {
            // The getter changes state; use PeekSuccessful to ask without marking the result as
            // checked.
            ErrorChecked = true;
            return isSuccessful;
        }
    }

    public ErrorInfo? ErrorInfo
    {
        get
        {
            ErrorChecked = true;
            return errorInfo;
        }
    }

    /// <summary>
    /// Asking a successful result for its error logs a failed guard and gives null.
    /// </summary>
    public object? ErrorValue => HasError() ? errorInfo?.Error : null;

    public bool IsErrorChecked => ErrorChecked;
    public bool PeekSuccessful => isSuccessful;
    public void DiscardErrors() => ErrorChecked = true;
    public void PreventUncheckedError() => ErrorChecked = true;

    public Result ResetErrorCheck()
    {
        ErrorChecked = false;
        return this;
    }

    protected bool HasError()
    {
        // On a success the guard fails and the checked mark stays as it was; only a real error is
        // marked.
        if (!Preconditions.False(isSuccessful)) return false;
        ErrorChecked = true;
        return true;
    }

    public override string ToString() => isSuccessful ? "Success" : $"Error: {errorInfo}";
}

public class Result<TError> : Result
{
    protected Result() { }
    /// <summary>
    /// Both properties refer to the same object; the typed one saves a cast.
    /// </summary>
    protected Result(ErrorInfo<TError>? errorInfo) : base(errorInfo) => error = errorInfo;

    public static new Result<TError> Success() => new();
    public static Result<TError> Error(TError error, string? errorMessage = null, ErrorInfo? innerError = null,
        Exception? exception = null) =>
        new(new ErrorInfo<TError>(error, errorMessage, innerError, exception));
    public static Result<TError> Error(ErrorInfo<TError> errorInfo) => new(errorInfo);

    protected ErrorInfo<TError>? error { get; }

    public new ErrorInfo<TError>? ErrorInfo
    {
        get
        {
            ErrorChecked = true;
            return error;
        }
    }

    /// <summary>
    /// On a success this is the default of TError, so for an int it is 0 and cannot be told from an
    /// error value of 0.
    /// </summary>
    public new TError? ErrorValue => HasError() && error != null ? error.Error : default;

    /// <summary>
    /// Hides the base method only to return the typed result, so that calls can be chained.
    /// </summary>
    public new Result<TError> ResetErrorCheck()
    {
        ErrorChecked = false;
        return this;
    }
}

public class Result<TSuccess, TError> : Result<TError>
{
    readonly TSuccess? value;

    protected Result(ErrorInfo<TError>? errorInfo) : base(errorInfo) { }
    /// <summary>
    /// Naming no base constructor runs the parameterless ones, and these set the success flag.
    /// </summary>
    protected Result(TSuccess value) => this.value = value;

    public static Result<TSuccess, TError> Success(TSuccess value) => new(value);
    public static new Result<TSuccess, TError> Error(TError error, string? errorMessage = null,
        ErrorInfo? innerError = null, Exception? exception = null) =>
        new(new ErrorInfo<TError>(error, errorMessage, innerError, exception));
    public static new Result<TSuccess, TError> Error(ErrorInfo<TError> errorInfo) => new(errorInfo);

    /// <summary>
    /// Does not count as a look, and on an error logs a failed guard and gives the default.
    /// GetValueOrDefaultOnError does the reverse: it marks the result and logs nothing.
    /// </summary>
    public TSuccess? SuccessValue => Preconditions.True(PeekSuccessful) ? value : default;
    public TSuccess? GetValueOrDefaultOnError() => IsSuccessful ? value : default;

    public new Result<TSuccess, TError> ResetErrorCheck()
    {
        ErrorChecked = false;
        return this;
    }

    public override string ToString() =>
        PeekSuccessful ? string.Create(CultureInfo.InvariantCulture, $"Success: {value}") : $"Error: {error}";
}
