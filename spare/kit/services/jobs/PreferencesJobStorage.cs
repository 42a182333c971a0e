/*
 * Stores jobs as lines of text in the preferences, so that they survive a restart. Init must come
 * first, with a handler on OnJobLoaded: it hands out the jobs left from before and clears their
 * batches. Store then appends to the current batch, BeginBatch moves on to the next id and returns
 * the one just filled, and EndBatch deletes a batch by that id. Ids go round, so their number
 * stays bounded. Failures in storing and loading are logged and not thrown.
 */
namespace Corvane.Services;

/// <summary>
/// Keeps each batch as one text in the preferences, at most so many jobs in each. Everything happens at once, on the
/// caller's thread.
/// </summary>
public class PreferencesJobStorage<TJob>(
    PreferencesBase prefs, BatcherSettings batcherSettings, string prefsPrefix, IJobSerializer<TJob> serializer)
    : IBatchedJobStorage<TJob>
{
    readonly string maxBatchIdKey = prefsPrefix + "MaxBatchId";
    int currentBatchId;
    bool initialized;

    public event EventHandler<JobEventArgs<TJob>>? OnJobLoaded;

    /// <summary>Never raised: preferences do not tell when they are full.</summary>
    public event EventHandler<InsufficientJobStorageEventArgs<TJob>>? OnInsufficientJobStorage { add { } remove { } }

    public int MaxCallsPerBatch { get; set; } = 100;

    /// <summary>Every change goes to the disk at once.</summary>
    public bool SavePreferences { get; set; } = true;

    /// <summary>From the start, when it lacks something.</summary>
    public bool IsDisposed { get; private set; } = !Given.All(
        (prefs, "prefs"), (batcherSettings, "batcherSettings"), (prefsPrefix, "prefsPrefix"),
        (serializer, "serializer"));

    string TextKey(int batchId) => $"{prefsPrefix}{batchId}";
    /// <summary>
    /// Counts the jobs stored in the batch, including those dropped since, so it can exceed the
    /// number of lines.
    /// </summary>
    string CountKey(int batchId) => $"{prefsPrefix}{batchId}-cnt";

    public void Init()
    {
        var checks = new MultiPreconditions();
        checks.True(!initialized && !IsDisposed, "!initialized && !disposed");
        checks.NotNull(OnJobLoaded, "OnJobLoaded");
        if (!checks.IsSuccessful) return;
        // Set before the jobs are handed out, so that a handler may store them again at once. For
        // the same reason each batch is deleted before its lines are loaded.
        initialized = true;
        // The highest id used is kept in the preferences, so batches are still found after the
        // setting was lowered: with 5 stored and 2 set, ids 0 to 5 are read.
        var last = prefs.GetInt(maxBatchIdKey, batcherSettings.MaxConcurrentBatches);
        for (var batchId = 0; batchId <= last; batchId++)
        {
            var lines = prefs.GetString(TextKey(batchId)).Split('\n', StringSplitOptions.RemoveEmptyEntries);
            // With its count, or the next batch of this id would drop jobs too early.
            prefs.DeleteKey(TextKey(batchId));
            prefs.DeleteKey(CountKey(batchId));
            foreach (var line in lines) Load(line);
        }
    }

    void Load(string line)
    {
        // A line that cannot be read, or whose handler throws, is logged, and the next one still
        // gets its turn.
        try { OnJobLoaded!(this, new(JobLine.Read(line, serializer))); }
        catch (Exception e)
        {
            Log<PreferencesJobStorageLog>.Error(e, "Error deserializing job from preferences.  String: {0}", line);
        }
    }

    public void Store(TJob job)
    {
        if (!Preconditions.True(job is not null, "!job.Equals(default(TJob))") || !IsUsable("Store")) return;
        try
        {
            // Lines are split at line breaks when loaded, so the serialized job must not contain
            // one.
            var line = serializer.Serialize(job);
            var count = prefs.GetInt(CountKey(currentBatchId));
            // A count of zero marks a new batch, and text left under a reused id is ignored and
            // overwritten.
            var text = count == 0 ? "" : prefs.GetString(TextKey(currentBatchId));
            // Drops the oldest job. With a limit of 3, "a\nb\nc" and a new d become "b\nc\nd", and
            // the count goes to 4.
            if (count >= MaxCallsPerBatch) text = text[(text.IndexOf('\n') + 1)..];
            prefs.SetString(TextKey(currentBatchId), text.Length == 0 ? line ?? "" : text + "\n" + line);
            prefs.SetInt(CountKey(currentBatchId), count + 1);
            if (prefs.GetInt(maxBatchIdKey) < currentBatchId) prefs.SetInt(maxBatchIdKey, currentBatchId);
            if (SavePreferences) prefs.Save();
        }
        catch (Exception e)
        {
            Log<PreferencesJobStorageLog>.Error(e, "Error saving job to preferences: {0}", job);
        }
    }

    public int BeginBatch()
    {
        if (!IsUsable("BeginBatch")) return 0;
        var previous = currentBatchId;
        // With a maximum of 2 the ids run 0, 1, 2, 0.
        currentBatchId = previous < batcherSettings.MaxConcurrentBatches ? previous + 1 : 0;
        prefs.DeleteKey(CountKey(currentBatchId));
        return previous;
    }

    public void EndBatch(int batchId)
    {
        if (!IsUsable("EndBatch")) return;
        try
        {
            prefs.DeleteKey(TextKey(batchId));
            prefs.DeleteKey(CountKey(batchId));
            if (SavePreferences) prefs.Save();
        }
        catch (Exception e)
        {
            Log<PreferencesJobStorageLog>.Error(e, "Error deleting batch ID {0}.", batchId);
        }
    }

    bool IsUsable(string operation) =>
        Preconditions.True(initialized && !IsDisposed, operation + ": initialized && !disposed");

    public void Dispose()
    {
        // Also covers a storage that lacked something from the start, whose preferences may be
        // null.
        if (IsDisposed) return;
        IsDisposed = true;
        GC.SuppressFinalize(this);
        if (SavePreferences) prefs.Save();
    }
}

/// <summary>
/// Names the log for the generic class, so that storages of different job types share one.
/// </summary>
public sealed class PreferencesJobStorageLog;
