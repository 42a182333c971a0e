namespace Corvane.Runtime;

public sealed record NetSettings
{
    public TimeSpan DefaultTimeoutTimeSpan { get; init; } = TimeSpan.FromSeconds(15);
    public TimeSpan DefaultProgressTimeoutTimeSpan { get; init; } = TimeSpan.Zero;

    /// <summary>How often a request is repeated by itself after the network dropped it.</summary>
    public int MaxInternalErrorRetries { get; init; } = 3;

    /// <summary>The host asked by <see cref="NetStatus"/>.</summary>
    public string ActiveCheckUrl { get; init; } = "localhost";
    public TimeSpan ActiveCheckTimeoutTimeSpan { get; init; } = TimeSpan.FromSeconds(5);
    public TimeSpan PeriodicCheckDelayTimeSpan { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>For checks that a game brings along; the kit's own ask over HTTPS, and at once.</summary>
    public int ActiveCheckPort { get; init; } = 80;
    public TimeSpan ActiveCheckArtificialLatency { get; init; }

    /// <summary>The part of its time-out after which a request counts as lagging.</summary>
    public float LagSignalThresholdFraction { get; init; } = 0.5f;

    public int MaxConcurrentRequests { get; init; } = 10;
    public TimeSpan WebQueueWaitForInternetTimeoutTimeSpan { get; init; } = TimeSpan.FromSeconds(5);
}
