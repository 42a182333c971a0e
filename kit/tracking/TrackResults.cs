namespace Corvane.Tracking;

/// <summary>One answer per call. A failed result says whether the same calls may be sent again.</summary>
public sealed class TrackMultiResult : Result
{
    public TrackMultiResult(List<bool> callResults) => CallResults = callResults;
    public TrackMultiResult(ErrorInfo error, bool isRetryable) : base(error) => IsRetryable = isRetryable;

    public List<bool> CallResults { get; } = [];
    public bool IsRetryable { get; }
}

/// <summary>The key under which a message can be followed from its sending to its opening.</summary>
public sealed class SendKeyResult : Result
{
    public SendKeyResult(string? sendKey) => SendKey = sendKey;
    public SendKeyResult(ErrorInfo error) : base(error) { }

    public string? SendKey { get; }
}

public sealed class AnalyticsFlowResult : Result
{
    public AnalyticsFlowResult(string? analyticsFlow, bool isSandbox) =>
        (AnalyticsFlow, IsSandbox) = (analyticsFlow, isSandbox);
    public AnalyticsFlowResult(ErrorInfo error) : base(error) { }

    public string? AnalyticsFlow { get; }
    public bool IsSandbox { get; }
}

public sealed record AnalyticsFlowResponse
{
    public string? AnalyticsFlow { get; set; }
    public bool IsSandbox { get; set; }

    public override int GetHashCode() =>
        int.RotateLeft(AnalyticsFlow?.GetHashCode() ?? 0, 2) ^ int.RotateLeft(IsSandbox ? 1 : 0, 2);

    public override string ToString() =>
        (AnalyticsFlow is null ? "" : $"AnalyticsFlow = {AnalyticsFlow}, ") + $"IsSandbox = {IsSandbox}";
}

/// <summary>The service's own codes come through as they are; these two are the client's.</summary>
public enum LogBatchCallError
{
    Unknown = -1,
    InternalError = -2,
}

public sealed record LogBatchResult(List<Result<LogBatchCallError>> CallResults)
{
    public static LogBatchResult Success(List<Result<LogBatchCallError>> callResults) => new(callResults);
}

public sealed record LogBatchError(bool IsRetryable);

public sealed record LogEventsResult(List<Result<TrackEventError>> EventResults)
{
    public static LogEventsResult Success(List<Result<TrackEventError>> eventResults) => new(eventResults);
}

/// <summary>
/// Events that nobody has read are not refused: the service could not be reached, or has to get to know the player
/// anew.
/// </summary>
public sealed record LogEventsError(bool IsRetryable, bool IsUnread = false);
