namespace Pictaro.Backend;

/// <summary>Something that is used up and comes back at a steady pace.</summary>
sealed class Stock(double most, double aSecond)
{
    readonly Lock counting = new();
    double taken;
    long countedAt = Environment.TickCount64;

    /// <summary>Below 0 when more was taken than there was.</summary>
    public double Left
    {
        get
        {
            lock (counting)
            {
                var now = Environment.TickCount64;
                taken = Math.Max(0, taken - (now - countedAt) * aSecond / 1000);
                countedAt = now;
                return most - taken;
            }
        }
    }

    public bool IsFull => Left >= most;

    /// <summary>Less than 0 gives back.</summary>
    public void Take(double amount)
    {
        lock (counting)
            taken = Math.Max(0, taken + amount);
    }

    /// <summary>Takes nothing when there is less.</summary>
    public bool TryTake(double amount)
    {
        lock (counting)
        {
            if (Left < amount)
                return false;
            Take(amount);
            return true;
        }
    }

    public async Task Wait(CancellationToken gone)
    {
        while (Left is < 0 and var missing)
            await Task.Delay(TimeSpan.FromSeconds(Math.Max(0.01, -missing / aSecond)), gone);
    }
}
