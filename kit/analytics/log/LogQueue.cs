namespace Corvane.RemoteLog;

/// <summary>A few calls that wait for the sign-in, and then go out as one batch.</summary>
sealed class LogQueue<T>(int limit, Func<List<T>, Task<LogBatchResult>> send)
{
    List<T> waiting = [];

    /// <summary>All of them or none.</summary>
    public bool TryAdd(List<T> calls)
    {
        if (waiting.Count + calls.Count > limit) return false;
        waiting.AddRange(calls);
        return true;
    }

    /// <summary>What did not get through is in the queue again when the function is told the result.</summary>
    public void Send(Action<List<T>, LogBatchResult> finish)
    {
        if (waiting.Count == 0) return;
        var sent = waiting;
        waiting = [];
        send(sent).Callback(ended =>
        {
            var result = ended.IsCompletedSuccessfully ? ended.Result : new("Internal error.") { IsRefused = true };
            if (result is { IsSuccessful: false, IsRefused: false }) waiting.InsertRange(0, sent);
            finish(sent, result);
        });
    }
}
