using System.Diagnostics;

using Microsoft.AspNetCore.Connections;

namespace Pictaro.Backend;

/// <summary>
/// What one other computer may take of the server, however many players it has. Nobody who plays comes near it, not
/// even when a whole class begins at once behind one address; and whoever takes much there keeps nobody else waiting.
/// </summary>
sealed class Share
{
    const int LargestClass = 60;

    /// <summary>A game that starts has half a dozen.</summary>
    const int MostConnections = 10 * LargestClass;

    /// <summary>Everybody waits for a change.</summary>
    static readonly TimeSpan longestChange = TimeSpan.FromMilliseconds(100);

    const int MostTries = 5;

    /// <summary>After this time all that was taken has come back.</summary>
    static readonly TimeSpan remembered = TimeSpan.FromDays(1);

    /// <summary>Bytes beyond what may be left here, for whoever wants to get in and delete it.</summary>
    const int Reserve = 16 << 20;

    readonly List<Visit> visits = [];
    readonly ConcurrentDictionary<long, Guest> guests = [];
    readonly Guest strangers = new(0);

    /// <summary>Each lies in the memory as long as the server runs.</summary>
    readonly Stock newPlayers = new(most: LargestClass, aSecond: 0.02);

    /// <summary>For the one thread that writes for all, where those at home go first.</summary>
    readonly Places changes = new(4);

    /// <summary>Bytes by which the data may grow.</summary>
    readonly Stock disk = new(most: 256 << 20, aSecond: 4096);

    long lastSeen = Environment.TickCount64;

    /// <summary>Places for calls that the server works at, and for the one that may take much memory.</summary>
    public Places Work { get; } = new(2);
    public Places LongWork { get; } = new(1);

    public Luggage Luggage { get; } = new();

    /// <summary>
    /// Passwords that were wrong, for all names together: whoever tries the commonest ones on everybody gets in
    /// somewhere.
    /// </summary>
    public Stock Guesses { get; } = new(most: 2 * LargestClass, aSecond: 0.02);

    /// <summary>Tells it from others for as long as it is remembered. Its address is written down nowhere.</summary>
    public long Number { get; } = Random.Shared.NextInt64();

    public Guest Find(long player) => guests.GetOrAdd(player, id => new(id));

    /// <summary>Somebody who has not said who he is.</summary>
    public Guest Meet() => new(0, strangers.Work);

    /// <summary>True when nobody has been here for long.</summary>
    public bool Forget()
    {
        foreach (var (player, guest) in guests)
            if (guest.IsAsNew)
                guests.TryRemove(player, out _);
        lock (visits)
            return visits.Count == 0 && Environment.TickCount64 - lastSeen > remembered.TotalMilliseconds;
    }

    /// <summary>
    /// With one connection too many, whoever has most of them loses the one that has been silent for longest.
    /// </summary>
    public async Task Connect(ConnectionContext connection, Func<Task> serve)
    {
        var visit = new Visit(this, connection);
        connection.Features.Set(visit);
        Visit? ending = null;
        lock (visits)
        {
            visits.Add(visit);
            if (visits.Count > MostConnections)
            {
                ending = visits.GroupBy(one => one.Guest.Player).MaxBy(own => own.Count())!.MinBy(one => one.HeardAt)!;
                visits.Remove(ending);
            }
        }
        ending?.End();
        try
        {
            await serve();
        }
        finally
        {
            lock (visits)
            {
                visits.Remove(visit);
                lastSeen = Environment.TickCount64;
            }
        }
    }

    public void TakePlayer(Connection db)
    {
        if (newPlayers.Left < 1)
            throw Refusal.Busy("This computer has made many players just now.");
        db.AfterCommit(() => newPlayers.Take(1));
    }

    /// <param name="isNeeded">Whoever wants to delete what he has left here must get in.</param>
    public async Task<T> Change<T>(
        Guest guest, Database database, Func<Connection, T> work, bool isNeeded, CancellationToken gone)
    {
        if (Math.Max(disk.Left + (isNeeded ? Reserve : 0), guest.Disk.Left) < 0)
            throw Refusal.Busy("This computer has left as much here as a guest may.");
        for (var tries = 1; ; tries++)
            try
            {
                return await Store(guest, database, work, gone);
            }
            catch (CutOff) when (tries < MostTries)
            {
                // A call that nobody has made before is still being compiled, and gets on with each try.
            }
    }

    async Task<T> Store<T>(Guest guest, Database database, Func<Connection, T> work, CancellationToken gone)
    {
        await changes.Enter(guest, gone);
        var seconds = 0.0;
        try
        {
            return await database.Change(Measure, isFromGuest: true);
        }
        finally
        {
            changes.Leave(guest, seconds);
        }

        T Measure(Connection db)
        {
            var began = Stopwatch.GetTimestamp();
            var size = db.Size;
            try
            {
                var result = db.Within(longestChange, work);
                disk.Take(db.Size - size);
                guest.Disk.Take(db.Size - size);
                return result;
            }
            finally
            {
                seconds = Stopwatch.GetElapsedTime(began).TotalSeconds;
            }
        }
    }
}
