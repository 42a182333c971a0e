using Microsoft.Data.Sqlite;

namespace Pictaro.Backend.Store;

/// <summary>
/// The one file that holds everything. Changes run one after another on a thread of their own, those from home first;
/// those that wait together share a commit, and none is answered before it is on the disk.
/// </summary>
sealed class Database : IDisposable
{
    /// <summary>Milliseconds for which changes are put into one commit.</summary>
    const int LongestBatch = 10;

    /// <summary>8 MB. Beyond ten times as many the writer itself would have to move them.</summary>
    const int PagesBetweenCheckpoints = 2000;

    readonly string file;
    readonly Reserve reserve;
    readonly Connection writing;
    readonly ConcurrentQueue<Job> fromHome = [], fromGuests = [];

    /// <summary>Something waits, or the end has come.</summary>
    readonly SemaphoreSlim called = new(0);
    readonly ConcurrentBag<Connection> reading = [];
    readonly Thread writer;
    Task checkpoint = Task.CompletedTask;
    int pages;
    volatile bool isEnding;

    public Database(string file, Reserve reserve)
    {
        this.file = file;
        this.reserve = reserve;
        writing = new Connection(file);
        Integrity.Check(writing);
        Schema.Prepare(writing);
        writer = new Thread(WriteAll) { IsBackground = true, Name = "database" };
        writer.Start();
    }

    /// <summary>Runs a change in a transaction. An exception takes back this change alone.</summary>
    public Task<T> Change<T>(Func<Connection, T> work, bool isFromGuest = false)
    {
        ObjectDisposedException.ThrowIf(isEnding, this);
        var job = new Job<T>(work);
        (isFromGuest ? fromGuests : fromHome).Enqueue(job);
        called.Release();
        return job.Task;
    }

    public Task Change(Action<Connection> work) => Change(db =>
    {
        work(db);
        return true;
    });

    public T Read<T>(Func<Connection, T> work)
    {
        if (!reading.TryTake(out var connection))
            connection = new Connection(file);
        try
        {
            return work(connection);
        }
        finally
        {
            reading.Add(connection);
        }
    }

    /// <summary>
    /// For rows that together may fill the memory. Those that have gone since the first query are left out.
    /// </summary>
    /// <param name="keys">Finds the rows.</param>
    /// <param name="row">Reads the one with the key $1.</param>
    public IEnumerable<T> ReadEach<T>(string keys, string row, Func<SqliteDataReader, T> read, params object?[] values)
    {
        foreach (var key in Read(db => db.All(keys, found => found.GetValue(0), values)))
            foreach (var one in Read(db => db.All(row, read, key)))
                yield return one;
    }

    void WriteAll()
    {
        while (true)
        {
            called.Wait();
            // The last commit may have taken in who has called.
            if (Next() is { } first)
                Commit(first);
            else if (isEnding)
                return;
        }
    }

    Job? Next() => fromHome.TryDequeue(out var job) || fromGuests.TryDequeue(out job) ? job : null;

    void Commit(Job first)
    {
        var began = Environment.TickCount64;
        var batch = new List<Job> { first };
        try
        {
            writing.Run("BEGIN IMMEDIATE");
            Run(first);
            while (Environment.TickCount64 - began < LongestBatch && Next() is { } job)
            {
                batch.Add(job);
                Run(job);
            }
            writing.Run("COMMIT");
            writing.Deferred.ForEach(action => action());
        }
        catch (SqliteException error)
        {
            TakeBack();
            MakeRoom();
            foreach (var job in batch)
                job.Fail(error);
            return;
        }
        finally
        {
            writing.Deferred.Clear();
        }
        foreach (var job in batch)
            job.Finish();
        pages += writing.CountWrittenPages();
        if (pages < PagesBetweenCheckpoints || !checkpoint.IsCompleted)
            return;
        pages = 0;
        checkpoint = Task.Run(() => EmptyLog("PASSIVE"));
    }

    /// <summary>The log alone may have filled the disk. Whoever asks again then has room.</summary>
    void MakeRoom()
    {
        Rest();
        // The file has to grow a little for it. While the log is small, others would fill what is lent.
        if (new FileInfo(file + "-wal") is { Exists: true, Length: > Reserve.Size })
            reserve.Lend(Rest);
    }

    void Run(Job job)
    {
        writing.Run("SAVEPOINT change");
        var deferred = writing.Deferred.Count;
        if (!job.TryRun(writing))
        {
            writing.Deferred.RemoveRange(deferred, writing.Deferred.Count - deferred);
            writing.Run("ROLLBACK TO change");
        }
        writing.Run("RELEASE change");
    }

    /// <summary>
    /// While nobody plays, everything lies in the one file: who copies it has all, and who writes a copy over it finds
    /// nothing newer mixed into that.
    /// </summary>
    public void Rest()
    {
        if (new FileInfo(file + "-wal") is { Exists: true, Length: > 0 })
            EmptyLog("TRUNCATE");
    }

    /// <summary>
    /// Puts a number into the head of the file that no copy from before has: what is written from now on does not belong
    /// to those. None where the disk is full.
    /// </summary>
    public int? TakeMark()
    {
        var mark = Random.Shared.Next();
        try
        {
            Change(db => db.Run($"PRAGMA application_id = {mark}")).GetAwaiter().GetResult();
        }
        catch (SqliteException)
        {
            return null;
        }
        return EmptyLog("TRUNCATE") ? mark : null;
    }

    /// <summary>
    /// Who copies the files now may do so over a copy from before, whose log is not theirs: they get a mark that it does
    /// not know. Only once the log is empty, or its own next reader would take it for another's.
    /// </summary>
    public void TakeLastMark()
    {
        if (EmptyLog("TRUNCATE"))
            TakeMark();
    }

    /// <summary>
    /// What is written now would be gone with this process. The writer is not asked: on a slow disk he answers late.
    /// </summary>
    public bool HasLostFile => reading.Any(connection => connection.HasLostFile);

    /// <summary>Somebody has put a copy of the data back, and the end of this database changes nothing in that.</summary>
    /// <param name="areOthers">The copy lies in new files. The old log may still be beside them.</param>
    public void LeaveFiles(bool areOthers)
    {
        if (areOthers)
            EmptyLog("TRUNCATE");
        writing.LeaveFiles();
        foreach (var connection in reading)
            connection.LeaveFiles();
    }

    /// <summary>Moves what has been written to its place in the file, and tells whether it all is there.</summary>
    /// <param name="how">"PASSIVE" does it beside the writer, as far as that goes; "TRUNCATE" holds him up.</param>
    bool EmptyLog(string how)
    {
        try
        {
            return Read(db => db.First($"PRAGMA wal_checkpoint({how})", row => row.GetInt32(0) == 0));
        }
        catch (SqliteException)
        {
            // The disk is full. In the log it is as safe, and the next time may go better.
            return false;
        }
    }

    void TakeBack()
    {
        try
        {
            writing.Run("ROLLBACK");
        }
        catch (SqliteException)
        {
            // The failed statement had ended the transaction already.
        }
    }

    public void Dispose()
    {
        isEnding = true;
        called.Release();
        writer.Join();
        checkpoint.Wait();
        writing.Dispose();
        while (reading.TryTake(out var connection))
            connection.Dispose();
    }

    abstract class Job
    {
        public abstract bool TryRun(Connection db);
        public abstract void Finish();
        public abstract void Fail(Exception error);
    }

    sealed class Job<T>(Func<Connection, T> work) : Job
    {
        readonly TaskCompletionSource<T> source = new(TaskCreationOptions.RunContinuationsAsynchronously);
        T? result;
        Exception? failure;

        public Task<T> Task => source.Task;

        public override bool TryRun(Connection db)
        {
            try
            {
                result = work(db);
                return true;
            }
            catch (Exception error)
            {
                failure = error;
                return false;
            }
        }

        public override void Finish()
        {
            if (failure is null)
                source.SetResult(result!);
            else
                source.SetException(failure);
        }

        public override void Fail(Exception error) => source.TrySetException(failure ?? error);
    }
}
