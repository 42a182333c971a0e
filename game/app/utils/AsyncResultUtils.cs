namespace Pictaro.App;

/// <summary>A failed result, as the failure of a plain task.</summary>
public class ResultException(ErrorInfo? errorInfo) : Exception(errorInfo?.Message)
{
    public ErrorInfo? ErrorInfo { get; } = errorInfo;
    public object? Error => ErrorInfo?.Error;
}

public sealed class ResultException<TError>(ErrorInfo<TError>? errorInfo) : ResultException(errorInfo)
{
    public new ErrorInfo<TError>? ErrorInfo { get; } = errorInfo;
    public new TError? Error => ErrorInfo is { } info ? info.Error : default;
}

/// <summary>
/// Turns operations that end with a result into plain tasks that fail, so that several can be awaited together.
/// </summary>
public static class AsyncResultUtils
{
    public static Task<bool> Unresult(this Task<Result> task) =>
        task.CallbackOrForwardErrors(
            ended => ended.Result.IsSuccessful ? true : throw new ResultException(ended.Result.ErrorInfo));

    public static Task<bool> Unresult<TError>(this Task<Result<TError>> task) =>
        task.CallbackOrForwardErrors(
            ended => ended.Result.IsSuccessful ? true : throw new ResultException<TError>(ended.Result.ErrorInfo));

    public static Task<TSuccess> Unresult<TSuccess, TError>(this Task<Result<TSuccess, TError>> task) =>
        task.CallbackOrForwardErrors(ended =>
            ended.Result.IsSuccessful
                ? ended.Result.SuccessValue!
                : throw new ResultException<TError>(ended.Result.ErrorInfo));

    /// <summary>Never fails.</summary>
    public static Task<TValue?> SuccessOrDefault<TValue>(this Task<TValue> task) =>
        task.Callback(ended => ended.IsCompletedSuccessfully ? ended.Result : default);
}
