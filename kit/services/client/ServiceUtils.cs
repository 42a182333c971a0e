using System.IO.Compression;

namespace Corvane.Services;

/// <summary>
/// Turns what the service client brought into the typed outcome of an operation. An error table names errors by parts
/// of the answer's error headers; the first part that is found counts. What the table does not know is an unknown
/// error, and what never reached the service an internal one.
/// </summary>
public static class ServiceUtils
{
    /// <summary>The service says in its error headers what went wrong.</summary>
    public static Task<Result<TSuccess, TError>> ExtractResponse<TContent, TSuccess, TError>(
        this Task<ServiceClientResult<TContent>> task, IReadOnlyDictionary<string, TError>? errors, TError unknownError,
        TError internalError, Func<TContent, TSuccess> readSuccess) => task.Callback(ended =>
        {
            if (FindBrokenTask(ended, "ExtractResponse", internalError) is { } broken)
                return Result<TSuccess, TError>.Error(broken);
            return ended.Result.IsSuccessful
                ? Read(ended.Result.ResponseValue, readSuccess, unknownError)
                : Result<TSuccess, TError>.Error(ReadHeaders(ended.Result, errors, unknownError, internalError));
        });

    /// <summary>Whatever went wrong is an internal error.</summary>
    public static Task<Result<TSuccess, TError>> ExtractResponse<TContent, TSuccess, TError>(
        this Task<ServiceClientResult<TContent>> task, TError unknownError, TError internalError,
        Func<TContent, TSuccess> readSuccess) => task.Callback(ended =>
        {
            if (FindBrokenTask(ended, "ExtractResponse", internalError) is { } broken)
                return Result<TSuccess, TError>.Error(broken);
            return ended.Result.IsSuccessful
                ? Read(ended.Result.ResponseValue, readSuccess, unknownError)
                : Result<TSuccess, TError>.Error(internalError, "ExtractResponse antecedent was not successful.",
                    ended.Result.ErrorInfo);
        });

    /// <summary>Only the headers count: an answer that carries error headers is an error whatever its status.</summary>
    public static Task<Result<TError>> CheckIfResponseSuccessful<TContent, TError>(
        this Task<ServiceClientResult<TContent>> task, IReadOnlyDictionary<string, TError>? errors,
        TError unknownError, TError internalError) => task.Callback(ended =>
        {
            if (FindBrokenTask(ended, "CheckIfResponseSuccessful", internalError) is { } broken)
                return Result<TError>.Error(broken);
            return ended.Result is { IsSuccessful: true, Response: { } response } && !HasErrorHeaders(response)
                ? Result<TError>.Success()
                : Result<TError>.Error(ReadHeaders(ended.Result, errors, unknownError, internalError));
        });

    /// <summary>The body says in "status" or "status_code" whether the call has worked.</summary>
    public static Task<Result<TError>> CheckIfResponseSuccessful<TError>(
        this Task<ServiceClientResult<JsonObject>> task, TError unknownError, TError internalError)
        where TError : struct, Enum => task.Callback(ended =>
        {
            if (FindBrokenTask(ended, "CheckIfResponseSuccessful", internalError) is { } broken)
                return Result<TError>.Error(broken);
            if (!ended.Result.IsSuccessful)
                return Result<TError>.Error(internalError, innerError: ended.Result.ErrorInfo);
            var body = ended.Result.ResponseValue;
            switch (body.GetNullableInt("status", null) ?? body.GetNullableInt("status_code", null))
            {
                case 0:
                    return Result<TError>.Success();
                case null:
                    return Result<TError>.Error(internalError,
                        "Unable to parse status/status_code from response data.");
                default:
                    try { return Result<TError>.Error(GetErrorInfo(body, unknownError)); }
                    catch (Exception e)
                    {
                        return Result<TError>.Error(internalError, "Unable to parse error info", exception: e);
                    }
            }
        });

    /// <summary>
    /// As the first form, for outcomes of the caller's own making; failures are logged, those of the network apart.
    /// </summary>
    public static TResult ExtractResponse<TContent, TError, TResult>(
        this ServiceClientResult<TContent> result, IReadOnlyDictionary<string, TError>? errors, TError unknownError,
        TError internalError, Func<TContent, TResult> readSuccess, Func<ErrorInfo<TError>, TResult> makeError)
    {
        if (result.IsSuccessful)
        {
            try { return readSuccess(result.ResponseValue); }
            catch (Exception e)
            {
                Log<ServiceUtilsLog>.Error(e, "Could not create successResult object.  Result: {0}", result);
                return makeError(new(unknownError, "Unexpected response.", exception: e));
            }
        }

        var error = result.ErrorInfo!;
        if (result.Response is not { } response)
        {
            if (error.Error.ErrorType != TransportError.Timeout)
                Log<ServiceUtilsLog>.Error("Null response.  Result: {0}", result);
            return makeError(new(internalError, "No response.", error));
        }
        var message = response.GetHeader("ERROR-MESSAGE");
        if (TryFind(errors, response, out var known))
        {
            Log<ServiceUtilsLog>.Error("error {0} contains error.  Result: {1}", ErrorKey(response), result);
            return makeError(new(known, message));
        }
        if (!IsNetworkConnectionProblemOrInternetIsUnreachable(error))
        {
            if (HasErrorHeaders(response))
            {
                Log<ServiceUtilsLog>.Error("Service reported some kind of error, but we don't know what it is.  "
                    + "Reporting as unknown error.  Result: {0}", result);
                return makeError(new(unknownError, message));
            }
            Log<ServiceUtilsLog>.Error(
                "Some other transport error occurred.  Forwarding along original error.  Result: {0}", result);
        }
        return makeError(new(internalError, error.Message, error));
    }

    /// <summary>The caller's error is told whether the call may be repeated.</summary>
    public static TResult ExtractResponse<TContent, TResult>(
        this ServiceClientResult<TContent> result, Func<TContent, TResult> readSuccess,
        Func<ErrorInfo, bool, TResult> makeError)
    {
        if (!result.IsSuccessful) return makeError(result.ErrorInfo!, result.IsRetryable);
        try { return readSuccess(result.ResponseValue); }
        catch (Exception e) { return makeError(new(message: "Unexpected response.", exception: e), false); }
    }

    public static TResult ExtractResponse<TContent, TResult>(
        this ServiceClientResult<TContent> result, Func<TContent, TResult> readSuccess,
        Func<ErrorInfo, TResult> makeError) =>
        result.ExtractResponse(readSuccess, (error, _) => makeError(error));

    /// <summary>Nothing for a null.</summary>
    public static IReadOnlyList<T>? ParseReadOnlyCollection<T>(JsonReader reader, Func<JsonReader, T> parse)
    {
        if (!reader.ReadArrayStart()) return null;
        var elements = new List<T>();
        for (var more = reader.ReadArrayInitial(); more; more = reader.ReadArrayNext()) elements.Add(parse(reader));
        return elements.AsReadOnly();
    }

    public static IReadOnlyDictionary<string, T>? ParseReadOnlyDictionary<T>(
        JsonReader reader, Func<JsonReader, T> parse)
    {
        if (!reader.ReadObjectStart()) return null;
        var members = new Dictionary<string, T>();
        while (reader.ReadKey() is { } key) members[key.ToString()] = parse(reader);
        return members.AsReadOnly();
    }

    /// <summary>The envelope of an answer, also of a failed call; none when there is no answer.</summary>
    public static CorvaneServiceResponse<TSuccess, TError>? ParseCvsr<TSuccess, TError>(
        this ServiceClientResult<string> result, Func<JsonReader?, TSuccess> readData,
        Func<JsonReader?, TError> readError) =>
        result.Response?.Text is { } text
            ? CorvaneServiceResponse<TSuccess, TError>.Parse(new(text), readData, readError)
            : null;

    public static async Task<CorvaneServiceResponse<TSuccess, TError>?> ParseCvsr<TSuccess, TError>(
        this Task<ServiceClientResult<string>> task, Func<JsonReader?, TSuccess> readData,
        Func<JsonReader?, TError> readError) =>
        (await task).ParseCvsr(readData, readError);

    /// <summary>The error that the body of an answer describes. Codes count as negative whatever their sign.</summary>
    public static ErrorInfo<TError> GetErrorInfo<TError>(JsonObject body, TError unknownError)
        where TError : struct, Enum
    {
        var error = body.GetDictionary("error", null) ?? body.GetDictionary("error_data", null)
            ?? throw new InvalidOperationException(
                "The given dictionary does not have valid values for neither key \"error\" nor \"error_data\"");
        var code = -Math.Abs(error.GetIntOrThrow("code"));
        var message = error.GetStringOrThrow("message");
        var value = (TError)Enum.ToObject(typeof(TError), code);
        return Enum.IsDefined(value)
            ? new(value, message)
            : new(unknownError, $"[Unknown Error Code: {code}] {message}");
    }

    /// <summary>Lets go of the web request of a call that has worked; its answer stays readable.</summary>
    public static async Task<ServiceClientResult<T>> CallbackDisposeRequestOnSuccess<T>(
        this Task<ServiceClientResult<T>> task)
    {
        var result = await task;
        if (result.PeekSuccessful) result.Request?.Dispose();
        return result;
    }

    /// <summary>Marks the coming result as one that nobody will look at.</summary>
    public static void IgnoreErrors<TResult>(this Task<TResult>? task) where TResult : Result =>
        task?.CallbackOrForwardErrors(ended => ended.Result.PreventUncheckedError());

    /// <summary>The same, and a fault of the task counts as seen too.</summary>
    public static void DiscardErrors<TResult>(this Task<TResult>? task)
        where TResult : Result => task?.Callback(ended =>
    {
        if (ended.IsCompletedSuccessfully) ended.Result.PreventUncheckedError();
        else _ = ended.Exception;
    });

    /// <summary>Nothing was refused: the service could not be reached, or has to get to know the player anew.</summary>
    public static bool IsUnread(ErrorInfo? error) =>
        error is ErrorInfo<WebErrorInfo<TransportError>> { Error.Response: null or { Status: 0 or 401 or 403 } };

    /// <summary>The service had no time or no room for it, and may do the same later.</summary>
    public static bool IsPutOff(ErrorInfo? error) =>
        error is ErrorInfo<WebErrorInfo<TransportError>> { Error.Response.Status: >= 500 };

    /// <summary>Closing it leaves the stream below open.</summary>
    public static GZipStream CreateGzipCompressionStream(MemoryStream stream) =>
        new(stream, CompressionLevel.Fastest, leaveOpen: true);

    static ErrorInfo<TError>? FindBrokenTask<TError>(Task task, string operation, TError internalError) =>
        task.IsCanceled ? new(internalError, $"{operation} antecedent was canceled.")
        : task.IsFaulted ? new(internalError, $"{operation} antecedent was faulted.", exception: task.Exception)
        : null;

    static Result<TSuccess, TError> Read<TContent, TSuccess, TError>(TContent content, Func<TContent, TSuccess> read,
        TError unknownError)
    {
        try { return Result<TSuccess, TError>.Success(read(content)); }
        catch (Exception e)
        {
            return Result<TSuccess, TError>.Error(unknownError,
                "An exception occurred while parsing the response.", exception: e);
        }
    }

    static ErrorInfo<TError> ReadHeaders<TContent, TError>(
        ServiceClientResult<TContent> result, IReadOnlyDictionary<string, TError>? errors, TError unknownError,
        TError internalError)
    {
        if (result.Response is not { } response) return new(internalError, "No response.", result.ErrorInfo);
        if (TryFind(errors, response, out var known)) return new(known, response.GetHeader("ERROR-MESSAGE"));
        return HasErrorHeaders(response)
            ? new(unknownError, "Error unrecognized: " + ErrorKey(response), result.ErrorInfo)
            : new(internalError, "Error occurred, but no error headers were provided.", result.ErrorInfo);
    }

    static bool TryFind<TError>(IReadOnlyDictionary<string, TError>? errors, IWebResponse response, out TError error)
    {
        var key = ErrorKey(response);
        foreach (var (part, value) in errors ?? new Dictionary<string, TError>())
        {
            if (!key.Contains(part, StringComparison.Ordinal)) continue;
            error = value;
            return true;
        }
        error = default!;
        return false;
    }

    static string ErrorKey(IWebResponse response) =>
        response.GetHeader("ERROR-CATEGORY") + "|" + response.GetHeader("ERROR-MESSAGE");

    static bool HasErrorHeaders(IWebResponse response) => ErrorKey(response) != "|";

    static bool IsNetworkConnectionProblemOrInternetIsUnreachable(ErrorInfo error) =>
        error.InnerError?.Error is WebErrorInfo<WebError> { ErrorType: WebError.NetworkingError or WebError.Timeout
            or WebError.NoDns or WebError.NoInternet };
}

/// <summary>The helpers above log under this name.</summary>
public sealed class ServiceUtilsLog;
