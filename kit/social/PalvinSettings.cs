namespace Corvane.Social;

/// <summary>How the waits between reconnections grow.</summary>
public enum ReconnectionStrategy { Constant, Arithmetic, Exponential, CustomFunction }

/// <summary>How chance spreads the waits, so that not everybody comes back in the same moment.</summary>
public enum JitterStrategy { Full, Equal, Decorrelated }

/// <summary>Where the realtime service is, and how much patience the client has with it.</summary>
public sealed class PalvinSettings
{
    public const int UnlimitedRetryAttempts = -1;

    public string Host { get; init; } = "127.0.0.1";
    public int Port { get; init; } = 8890;
    public Uri? WebSocketUri { get; init; }

    /// <summary>A service that says nothing for so long is given up.</summary>
    public TimeSpan ServiceTimeout { get; init; } = TimeSpan.FromSeconds(30);

    /// <summary>After so much silence the client asks whether the service is still there, and again after every interval.</summary>
    public TimeSpan PingTimeout { get; init; } = TimeSpan.FromSeconds(10);
    public TimeSpan PingInterval { get; init; } = TimeSpan.FromSeconds(10);

    public ReconnectionStrategy ReconnectionStrategy { get; init; } = ReconnectionStrategy.Arithmetic;
    public Func<PalvinSettings, int, TimeSpan>? ReconnectionDelayFunction { get; init; }
    public TimeSpan ReconnectionInterval { get; init; } = TimeSpan.FromSeconds(5);
    public TimeSpan? ReconnectionIntervalMax { get; init; } = TimeSpan.FromMinutes(1);
    public JitterStrategy? JitterStrategy { get; init; } = Social.JitterStrategy.Full;
    public Random JitterRandom { get; init; } = new();
    public int MaxReconnectionAttempts { get; init; } = UnlimitedRetryAttempts;
    public int MaxReestablishSessionAttempts { get; init; } = 10;
    public int TransportBufferSize { get; init; } = 64 * 1024;

    /// <summary>How long to wait before this attempt, the first being 1, when the last wait was the previous one.</summary>
    public TimeSpan GetReconnectionDelay(int attempt, TimeSpan previousDelay)
    {
        var longest = ReconnectionIntervalMax ?? TimeSpan.FromDays(1);
        var delay = Min(longest, ReconnectionStrategy switch
        {
            ReconnectionStrategy.Arithmetic => Multiply(attempt),
            ReconnectionStrategy.Exponential => Multiply(Math.Pow(2, attempt - 1)),
            ReconnectionStrategy.CustomFunction when ReconnectionDelayFunction is { } function => function(this, attempt),
            _ => ReconnectionInterval,
        });
        return JitterStrategy switch
        {
            Social.JitterStrategy.Full => Draw(TimeSpan.Zero, delay),
            Social.JitterStrategy.Equal => Draw(delay / 2, delay),
            Social.JitterStrategy.Decorrelated => Min(longest, Draw(ReconnectionInterval, 3 * previousDelay)),
            _ => delay,
        };

        // A wait beyond every bound would be too long for its type.
        TimeSpan Multiply(double factor) => ReconnectionInterval.TotalDays * factor < longest.TotalDays ? ReconnectionInterval * factor : longest;
        TimeSpan Draw(TimeSpan from, TimeSpan to) => from < to ? new(JitterRandom.NextInt64(from.Ticks, to.Ticks)) : from;
        static TimeSpan Min(TimeSpan one, TimeSpan other) => one < other ? one : other;
    }
}
