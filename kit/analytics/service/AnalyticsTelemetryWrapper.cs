namespace Corvane.Analytics;

/// <summary>
/// Measures a call twice under its name: how it ends, and how long it takes. Does nothing while analytics does not run.
/// </summary>
public sealed class AnalyticsTelemetryWrapper(AnalyticsTelemetry analyticsTelemetry, string? userData = null)
{
    /// <summary>Runs the beginning and the end of each measurement.</summary>
    internal Action<Action> Around { get; init; } = step => step();

    /// <summary>Ends as the given task does, once that is measured.</summary>
    public Task<T> WrapWithTelemetry<T>(string methodId, Task<T> task) where T : Result
    {
        if (!analyticsTelemetry.IsActive) return task;
        CodeFlowId flow = default;
        RecordedEventId duration = default;
        Around(() =>
        {
            analyticsTelemetry.BeginCodeFlow(methodId, userData, out flow);
            analyticsTelemetry.BeginRecordedEvent(methodId, userData, out duration);
        });
        return task.Callback(ended =>
        {
            if (analyticsTelemetry.IsActive) Around(() => FinishTelemetry(ended, flow, duration));
            return ended;
        });
    }

    public Task WrapWithTelemetry(string methodId, Task task) =>
        WrapWithTelemetry(methodId, task.CallbackOrForwardErrors(_ => Result.Success()));

    void FinishTelemetry<T>(Task<T> ended, CodeFlowId flow, RecordedEventId duration) where T : Result
    {
        var failure = ended switch
        {
            { IsFaulted: true } => "TaskFaulted",
            { IsCanceled: true } => "TaskCanceled",
            { Result.IsSuccessful: true } => null,
            _ => ended.Result.ErrorInfo?.Error?.ToString() ?? "unknown",
        };
        if (failure is null) analyticsTelemetry.EndCodeFlowWithSuccess(flow, "success");
        else analyticsTelemetry.EndCodeFlowWithFailure(flow, failure);
        // The computer may have slept during the call.
        if (analyticsTelemetry.IsOpen(duration)) analyticsTelemetry.EndRecordedEvent(duration);
    }
}
