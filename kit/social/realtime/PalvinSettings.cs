namespace Corvane.Social;

/// <summary>How the waits between reconnections grow.</summary>
public enum ReconnectionStrategy { Constant, Arithmetic, Exponential, CustomFunction }

/// <summary>How chance spreads the waits, so that not everybody comes back in the same moment.</summary>
public enum JitterStrategy { Full, Equal, Decorrelated }

public delegate TimeSpan ReconnectionDelayFunction(PalvinSettings settings, int reconnectionAttempts);

/// <summary>Where the realtime service is, and how much patience the client has with it.</summary>
public sealed record PalvinSettings
{
    public const int UnlimitedRetryAttempts = -1;

    const string thisMachine = "127.0.0.1";

    public string Host { get; init; } = thisMachine;
    public int Port { get; init; } = 8890;
    public Uri WebSocketUri { get; init; } = new("wss://" + thisMachine);

    /// <summary>Since when the player is here, as an earlier client has learned. None when he comes now.</summary>
    public string Since { get; init; } = "";

    /// <summary>A service that says nothing for so long is given up.</summary>
    public TimeSpan ServiceTimeout { get; init; } = TimeSpan.FromSeconds(30);

    /// <summary>
    /// After so much silence the client asks whether the service is there, and again after every interval.
    /// </summary>
    public TimeSpan PingTimeout { get; init; } = TimeSpan.FromSeconds(10);
    public TimeSpan PingInterval { get; init; } = TimeSpan.FromSeconds(10);

    public ReconnectionStrategy ReconnectionStrategy { get; init; } = ReconnectionStrategy.Arithmetic;
    public ReconnectionDelayFunction? ReconnectionDelayFunction { get; init; }
    public TimeSpan ReconnectionInterval { get; init; } = TimeSpan.FromSeconds(5);
    public TimeSpan? ReconnectionIntervalMax { get; init; } = TimeSpan.FromMinutes(1);
    public JitterStrategy? JitterStrategy { get; init; } = Social.JitterStrategy.Full;
    public Random JitterRandom { get; init; } = new();
    public int MaxReconnectionAttempts { get; init; } = UnlimitedRetryAttempts;
    public int MaxReestablishSessionAttempts { get; init; } = 10;
    public int TransportBufferSize { get; init; } = 64 * 1024;

    // Without any bound a wait would grow too long to be added to a date.
    TimeSpan Longest => ReconnectionIntervalMax ?? TimeSpan.FromDays(365);

    /// <summary>These settings, or nothing after logging all that is wrong with them.</summary>
    public PalvinSettings? Build()
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(Host, "\"Host\" is empty or null.");
        checks.True(Port > 0, "\"Port\" is 0 or negative number.");
        checks.NotNull(WebSocketUri, "\"WebSocketUri\" is null.");
        checks.True(ServiceTimeout >= TimeSpan.Zero, "\"ServiceTimeout\" is negative.");
        checks.True(PingTimeout > TimeSpan.Zero, "\"PingTimeout\" is not greater than 0.");
        checks.True(PingInterval > TimeSpan.Zero, "\"PingInterval\" is not greater than 0.");
        checks.True(ReconnectionStrategy != ReconnectionStrategy.CustomFunction
            || ReconnectionDelayFunction is not null,
            "ReconnectionDelayFunction must not be null when ReconnectionStrategy is CustomFunction.");
        checks.True(ReconnectionInterval > TimeSpan.Zero, "\"ReconnectionInterval\" is not greater than 0.");
        checks.False(ReconnectionIntervalMax <= TimeSpan.Zero,
            "\"ReconnectionIntervalMax\" is not greater than 0.");
        checks.True(MaxReconnectionAttempts is >= 1 or UnlimitedRetryAttempts,
            "\"MaxReconnectionAttempts\"  must be >= 1 or == kUnlimitedRetryAttempts.");
        checks.True(MaxReestablishSessionAttempts >= 1, "\"MaxReestablishSessionAttempts\" is less than 1.");
        checks.True(TransportBufferSize >= 1024, "\"TransportBufferSize\" is less than 1024 bytes.");
        return checks.IsSuccessful ? this : null;
    }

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
