using System.Diagnostics;

namespace Pictaro.Backend;

/// <summary>
/// What one other computer may take of the server, however many players it has. Nobody who plays comes near it, not
/// even when a whole class begins at once behind one address.
/// </summary>
sealed class Share
{
    const int MostConnections = 300;

    const int LargestClass = 60;

    /// <summary>Everybody waits for a change.</summary>
    static readonly TimeSpan longestChange = TimeSpan.FromMilliseconds(100);

    const int MostTries = 5;

    /// <summary>After this time all that was taken has come back.</summary>
    static readonly TimeSpan remembered = TimeSpan.FromDays(1);

    /// <summary>Bytes beyond what may be left here, for whoever wants to get in and delete it.</summary>
    const int Reserve = 16 << 20;

    readonly SemaphoreSlim connections = new(MostConnections);

    readonly SemaphoreSlim changes = new(1);

    /// <summary>A game that starts asks a hundred things at once.</summary>
    readonly Stock calls = new(most: 100 * LargestClass, aSecond: 100);

    /// <summary>What is said on the lines.</summary>
    readonly Stock talk = new(most: 300, aSecond: 30);

    /// <summary>Each lies in the memory as long as the server runs.</summary>
    readonly Stock newPlayers = new(most: LargestClass, aSecond: 0.02);

    /// <summary>Seconds of the one thread that writes for all.</summary>
    readonly Stock writing = new(most: 3, aSecond: 0.25);

    /// <summary>Bytes by which the data may grow.</summary>
    readonly Stock disk = new(most: 256 << 20, aSecond: 4096);

    long lastSeen = Environment.TickCount64;

    /// <summary>Places for bodies that are long enough to fill the memory while they arrive.</summary>
    public SemaphoreSlim LongBodies { get; } = new(8);

    /// <summary>Places for calls that have arrived. Answers that they are slow to take lie in the memory.</summary>
    public SemaphoreSlim Calls { get; } = new(8);

    /// <summary>Places for calls that the server works at, and for the one that may take much memory.</summary>
    public SemaphoreSlim Work { get; } = new(2);
    public SemaphoreSlim LongWork { get; } = new(1);

    /// <summary>Tells it from others for as long as it is remembered. Its address is written down nowhere.</summary>
    public long Number { get; } = Random.Shared.NextInt64();

    public bool IsForgotten => connections.CurrentCount == MostConnections
        && Environment.TickCount64 - Volatile.Read(ref lastSeen) > remembered.TotalMilliseconds;

    /// <summary>One connection too many ends at once.</summary>
    public async Task Connect(Func<Task> connection)
    {
        if (!connections.Wait(0))
            return;
        try
        {
            await connection();
        }
        finally
        {
            Volatile.Write(ref lastSeen, Environment.TickCount64);
            connections.Release();
        }
    }

    public Task TakeCall(CancellationToken gone) => TakeOne(calls, gone);
    public Task TakeLine(CancellationToken gone) => TakeOne(talk, gone);

    /// <summary>Waits until there is one left.</summary>
    static async Task TakeOne(Stock stock, CancellationToken gone)
    {
        await stock.Wait(gone);
        stock.Take(1);
    }

    public void TakePlayer(Connection db)
    {
        if (newPlayers.Left < 1)
            throw Refusal.Busy("This computer has made many players just now.");
        db.AfterCommit(() => newPlayers.Take(1));
    }

    /// <param name="isNeeded">Whoever wants to delete what he has left here must get in.</param>
    public async Task<T> Change<T>(
        Database database, Func<Connection, T> work, bool isNeeded, CancellationToken gone)
    {
        if (disk.Left < (isNeeded ? -Reserve : 0))
            throw Refusal.Busy("This computer has left as much here as a guest may.");
        await changes.WaitAsync(gone);
        try
        {
            for (var tries = 1; ; tries++)
                try
                {
                    return await Store(database, work, gone);
                }
                catch (CutOff) when (tries < MostTries)
                {
                    // A call that nobody has made before is still being compiled, and gets on with each try.
                }
        }
        finally
        {
            changes.Release();
        }
    }

    async Task<T> Store<T>(Database database, Func<Connection, T> work, CancellationToken gone)
    {
        await writing.Wait(gone);
        return await database.Change(db => Measure(db, work));
    }

    T Measure<T>(Connection db, Func<Connection, T> work)
    {
        var began = Stopwatch.GetTimestamp();
        var size = db.Size;
        try
        {
            var result = db.Within(longestChange, work);
            disk.Take(db.Size - size);
            return result;
        }
        finally
        {
            writing.Take(Stopwatch.GetElapsedTime(began).TotalSeconds);
        }
    }
}
