/*
 * Combines, converts and unpacks results without if statements at the caller. The methods ask
 * IsSuccessful first, which marks the result as checked and picks the side to read, so the guards
 * in SuccessValue and ErrorValue do not fail.
 */
namespace Corvane.Core;

public static class ResultExtensions
{
    /// <summary>
    /// The other result is already made when this runs, whichever is returned, and it is not marked
    /// as checked.
    /// </summary>
    public static Result<T, E> And<T, E>(this Result<T, E> result, Result<T, E> other) =>
        result.IsSuccessful ? other : result;
    public static Result<T, E> Or<T, E>(this Result<T, E> result, Result<T, E> other) =>
        result.IsSuccessful ? result : other;

    /// <summary>
    /// An error keeps its ErrorInfo object but gets a new result around it, which raises AnyError
    /// once more.
    /// </summary>
    public static Result<TOut, E> Map<T, TOut, E>(this Result<T, E> result, Func<T, TOut> mapper) =>
        result.IsSuccessful
            ? Result<TOut, E>.Success(mapper(result.SuccessValue!))
            : Result<TOut, E>.Error(result.ErrorInfo!);

    /// <summary>
    /// Only the mapped value goes on: the new ErrorInfo takes its message from that value.
    /// </summary>
    public static Result<T, EOut> MapError<T, E, EOut>(this Result<T, E> result, Func<E, EOut> mapper) =>
        result.IsSuccessful
            ? Result<T, EOut>.Success(result.SuccessValue!)
            : Result<T, EOut>.Error(mapper(result.ErrorInfo!.Error));

    public static TOut Match<T, E, TOut>(this Result<T, E> result, Func<T, TOut> funcSuccess,
        Func<E, TOut> funcError) =>
        result.IsSuccessful ? funcSuccess(result.SuccessValue!) : funcError(result.ErrorValue!);

    public static void Match<T, E>(this Result<T, E> result, Action<T> actionSuccess, Action<E> actionError)
    {
        if (result.IsSuccessful) actionSuccess(result.SuccessValue!);
        else actionError(result.ErrorValue!);
    }

    public static T? SuccessOrDefault<T, E>(this Result<T, E> result) => result.GetValueOrDefaultOnError();
    public static T SuccessOrElse<T, E>(this Result<T, E> result, T other) =>
        result.IsSuccessful ? result.SuccessValue! : other;
    public static T SuccessOrThrow<T, E>(this Result<T, E> result) =>
        result.IsSuccessful ? result.SuccessValue! : throw new Exception("Result was not successful.");
}

public static class ResultHelper
{
    /// <summary>Marks a result that nobody will look at.</summary>
    public static T? DropErrors<T>(this T? result) where T : Result
    {
        // Sets only the mark; the error stays readable, and null passes through.
        result?.PreventUncheckedError();
        return result;
    }
}
