namespace Corvane.RemoteLog;

/// <summary>
/// Keeps entries on the disk until each of them has been delivered; of too many, the newest. Whatever is left at the
/// end of the program comes back with its next start.
/// </summary>
sealed class LogBackup(IBatchedJobStorage<LogEntry>? storage, int limit)
{
    Queue<LogEntry> kept = [];
    int staleLines;

    public void Keep(LogEntry entry)
    {
        if (storage is null) return;
        kept.Enqueue(entry);
        storage.Store(entry);
        if (kept.Count <= limit) return;
        kept.Dequeue();
        if (++staleLines >= limit) Rewrite();
    }

    public void ForgetDelivered(IEnumerable<LogEntry> sent, LogBatchResult result)
    {
        // By reference: an error that repeats gives equal entries, and each has to arrive.
        var delivered = sent.Zip(result.EntryResults).Where(one => one.Second.IsSuccessful).Select(one => one.First)
            .ToHashSet(ReferenceEqualityComparer.Instance);
        if (delivered.Count == 0 || storage is null or { IsDisposed: true }) return;
        kept = new(kept.Where(entry => !delivered.Contains(entry)));
        Rewrite();
    }

    /// <summary>The old file goes only when the new one is written.</summary>
    void Rewrite()
    {
        var old = storage!.BeginBatch();
        storage.Store([.. kept]);
        storage.EndBatch(old);
        staleLines = 0;
    }
}
