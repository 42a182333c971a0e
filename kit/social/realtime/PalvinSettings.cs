namespace Corvane.Social;

/// <summary>How the waits between reconnections grow.</summary>
public enum ReconnectionStrategy { Constant, Arithmetic, Exponential, CustomFunction }

/// <summary>How chance spreads the waits, so that not everybody comes back in the same moment.</summary>
public enum JitterStrategy { Full, Equal, Decorrelated }

public delegate TimeSpan ReconnectionDelayFunction(PalvinSettings settings, int reconnectionAttempts);

/// <summary>Where the realtime service is, and how much patience the client has with it.</summary>
public sealed partial class PalvinSettings
{
    public const int UnlimitedRetryAttempts = -1;

    readonly Builder values;

    PalvinSettings(Builder values) => this.values = values;

    public string Host => values.Host;
    public int Port => values.Port;
    public Uri WebSocketUri => values.WebSocketUri;

    /// <summary>A service that says nothing for so long is given up.</summary>
    public TimeSpan ServiceTimeout => values.ServiceTimeout;

    /// <summary>
    /// After so much silence the client asks whether the service is there, and again after every interval.
    /// </summary>
    public TimeSpan PingTimeout => values.PingTimeout;
    public TimeSpan PingInterval => values.PingInterval;

    public ReconnectionStrategy ReconnectionStrategy => values.ReconnectionStrategy;
    public ReconnectionDelayFunction? ReconnectionDelayFunction => values.ReconnectionDelayFunction;
    public TimeSpan ReconnectionInterval => values.ReconnectionInterval;
    public TimeSpan? ReconnectionIntervalMax => values.ReconnectionIntervalMax;
    public JitterStrategy? JitterStrategy => values.JitterStrategy;
    public Random JitterRandom => values.JitterRandom!;
    public int MaxReconnectionAttempts => values.MaxReconnectionAttempts;
    public int MaxReestablishSessionAttempts => values.MaxReestablishSessionAttempts;
    public int TransportBufferSize => values.TransportBufferSize;

    // Without any bound a wait would grow too long to be added to a date.
    TimeSpan Longest => ReconnectionIntervalMax ?? TimeSpan.FromDays(365);

    /// <summary>
    /// How long to wait before this attempt, the first being 1, when the last wait was the previous one.
    /// </summary>
    public TimeSpan GetReconnectionDelay(int attempt, TimeSpan previousDelay)
    {
        var delay = Cap(Grow(attempt));
        switch (JitterStrategy)
        {
            case null: return delay;
            case Social.JitterStrategy.Full: return Draw(TimeSpan.Zero, delay);
            case Social.JitterStrategy.Equal: return Draw(delay / 2, delay);
            case Social.JitterStrategy.Decorrelated: return Cap(Draw(ReconnectionInterval, 3 * previousDelay));
            default:
                Log<PalvinSettings>.Error(
                    "Unexpected JitterStrategy {0}, defaulting to JitterStrategy.Full", JitterStrategy);
                goto case Social.JitterStrategy.Full;
        }
    }

    TimeSpan Grow(int attempt)
    {
        switch (ReconnectionStrategy)
        {
            case ReconnectionStrategy.Constant: return ReconnectionInterval;
            case ReconnectionStrategy.Arithmetic: return Multiply(attempt);
            case ReconnectionStrategy.Exponential: return Multiply(Math.Pow(2, attempt - 1));
            case ReconnectionStrategy.CustomFunction: return ReconnectionDelayFunction!(this, attempt);
            default:
                Log<PalvinSettings>.Error(
                    "Unexpected ReconnectionStrategy {0}, defaulting to ReconnectionStrategy.Constant",
                    ReconnectionStrategy);
                return ReconnectionInterval;
        }
    }

    TimeSpan Multiply(double factor) => TimeSpan.FromMilliseconds(
        Math.Min(Math.Round(ReconnectionInterval.TotalMilliseconds * factor), Longest.TotalMilliseconds));

    TimeSpan Cap(TimeSpan delay) => delay < Longest ? delay : Longest;

    TimeSpan Draw(TimeSpan from, TimeSpan to) => from < to ? new(JitterRandom.NextLong(from.Ticks, to.Ticks)) : from;
}

public static class RandomExtensionMethods
{
    public static long NextLong(this Random random, long max) => random.NextLong(0, max);

    /// <summary>Every value from the first to below the second is as likely as any other.</summary>
    public static long NextLong(this Random random, long min, long max) =>
        max > min
            ? random.NextInt64(min, max)
            : throw new ArgumentOutOfRangeException(nameof(max), "max must be > min!");
}
