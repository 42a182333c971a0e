using Microsoft.AspNetCore.Connections;

namespace Pictaro.Backend;

/// <summary>A connection from another computer. Nobody at home has one.</summary>
sealed class Visit(Share share, ConnectionContext connection)
{
    public Share Share => share;

    /// <summary>Whoever has called last.</summary>
    public Guest Guest { get; private set; } = share.Meet();

    /// <summary>In the ticks of the computer.</summary>
    public long HeardAt { get; private set; } = Environment.TickCount64;

    /// <summary>Goes on as soon as he has not asked too much.</summary>
    /// <param name="player">0 for somebody who has not signed in.</param>
    public async Task Hear(long player, CancellationToken gone)
    {
        HeardAt = Environment.TickCount64;
        if (player != Guest.Player)
            Guest = player > 0 ? share.Find(player) : share.Meet();
        await Guest.Calls.Wait(gone);
        Guest.Calls.Take(1);
    }

    public void End() => connection.Abort();
}
