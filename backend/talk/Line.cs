using System.Buffers;
using System.Diagnostics;
using System.IO.Pipelines;

using Microsoft.AspNetCore.Connections;

namespace Pictaro.Backend.Talk;

/// <summary>One client's text line, from connecting to hanging up.</summary>
sealed class Line(ConnectionContext connection)
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);

    /// <summary>A game asks every ten seconds whether its line still holds.</summary>
    static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(60);

    readonly Stopwatch opened = Stopwatch.StartNew();
    readonly SemaphoreSlim writing = new(1);

    /// <summary>The player at the other end; 0 until a session is opened.</summary>
    public long Player { get; set; }

    /// <summary>When the player has opened the game at the other end, however often its line was opened since.</summary>
    public long Since { get; set; }

    public bool IsFromHome { get; } = connection.Features.Get<Visit>() is null;

    /// <summary>Hangs up after everything said has been sent.</summary>
    public async Task Close()
    {
        await writing.WaitAsync();
        await connection.Transport.Output.CompleteAsync();
        // In TLS nobody hears of it before the reading ends as well.
        connection.Transport.Input.CancelPendingRead();
        writing.Release();
    }

    /// <summary>Lines to clients end with a bare line feed.</summary>
    public async Task Send(string line)
    {
        await writing.WaitAsync();
        try
        {
            using var limit = new CancellationTokenSource(Patience);
            await connection.Transport.Output.WriteAsync(Encoding.UTF8.GetBytes(line + "\n"), limit.Token);
        }
        catch (OperationCanceledException)
        {
            // A client that reads nothing must not hold up whoever writes to it.
            connection.Abort();
        }
        catch (Exception error) when (error is IOException or InvalidOperationException or ConnectionAbortedException)
        {
            // The client has hung up; its handler ends by itself.
        }
        finally
        {
            writing.Release();
        }
    }

    /// <summary>Gives each line that arrives, and null for one that was too long to take.</summary>
    public async IAsyncEnumerable<string?> Read(int longest)
    {
        var input = connection.Transport.Input;
        var skipping = false;
        while (true)
        {
            var read = await Next(input);
            var buffer = read.Buffer;
            while (buffer.PositionOf((byte)'\n') is { } end)
            {
                var line = buffer.Slice(0, end);
                yield return skipping || line.Length > longest ? null : Encoding.UTF8.GetString(line).TrimEnd('\r');
                skipping = false;
                buffer = buffer.Slice(buffer.GetPosition(1, end));
            }
            if (buffer.Length > longest)
            {
                skipping = true;
                buffer = buffer.Slice(buffer.End);
            }
            input.AdvanceTo(buffer.Start, buffer.End);
            if (read.IsCompleted || read.IsCanceled)
                yield break;
        }
    }

    /// <summary>Lines from other computers cost something, also those that nobody uses.</summary>
    TimeSpan Limit()
    {
        if (IsFromHome)
            return Timeout.InfiniteTimeSpan;
        if (Player > 0)
            return LongestSilence;
        var left = Door.Patience - opened.Elapsed;
        return left > TimeSpan.Zero ? left : TimeSpan.Zero;
    }

    async Task<ReadResult> Next(PipeReader input)
    {
        using var limit = new CancellationTokenSource(Limit());
        try
        {
            return await input.ReadAsync(limit.Token);
        }
        catch (Exception error) when (error is IOException or OperationCanceledException or ConnectionAbortedException)
        {
            return new ReadResult(default, isCanceled: false, isCompleted: true);
        }
    }
}
