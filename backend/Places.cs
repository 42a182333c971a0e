namespace Pictaro.Backend;

/// <summary>
/// A few places for all who share a computer. A free one goes to whoever has had least of the server lately: nobody
/// waits for long because somebody else asks for much.
/// </summary>
sealed class Places(int count)
{
    readonly Lock changing = new();
    readonly List<(Guest Guest, TaskCompletionSource Turn)> waiting = [];
    int free = count;

    public async Task Enter(Guest guest, CancellationToken gone)
    {
        var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        lock (changing)
            waiting.Add((guest, turn));
        GiveFree();
        await using var leaving = gone.Register(() =>
        {
            lock (changing)
                if (waiting.Remove((guest, turn)))
                    turn.SetCanceled(gone);
        });
        await turn.Task;
    }

    /// <param name="seconds">For which the server has worked.</param>
    public void Leave(Guest guest, double seconds)
    {
        guest.Work.Take(seconds);
        lock (changing)
            free++;
        GiveFree();
    }

    void GiveFree()
    {
        lock (changing)
            while (free > 0 && waiting.Count > 0)
            {
                var next = waiting.MaxBy(one => one.Guest.Work.Left);
                waiting.Remove(next);
                free--;
                next.Turn.SetResult();
            }
    }
}
