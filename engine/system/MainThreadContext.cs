namespace Vaelo;

/// <summary>Brings what is awaited in a frame back to a later frame, whatever thread it ended on.</summary>
sealed class MainThreadContext : SynchronizationContext
{
    internal static readonly MainThreadContext Instance = new();

    public override void Post(SendOrPostCallback d, object? state) => Engine.Post(() => d(state));

    public override void Send(SendOrPostCallback d, object? state)
    {
        if (Engine.IsMainThread)
        {
            d(state);
            return;
        }
        using var done = new ManualResetEventSlim();
        Engine.Post(() =>
        {
            try
            {
                d(state);
            }
            finally
            {
                done.Set();
            }
        });
        done.Wait();
    }
}
