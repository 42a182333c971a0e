/*
 * Gathers realtime settings that may still be changed, and turns them into a PalvinSettings once
 * they pass the checks. A builder starts from the defaults or from existing settings, and its
 * properties accept any value, since nothing is judged before Build. Build hands over a copy, so
 * one builder can be changed and built again.
 */
namespace Corvane.Social;

public sealed partial class PalvinSettings
{
    public sealed class Builder
    {
        const string thisMachine = "127.0.0.1";

        public Builder() { }

        /// <summary>Begins with these settings, and shares their random numbers.</summary>
        public Builder(PalvinSettings settings)
        {
            if (!Preconditions.NotNull(settings, "settings")) return;
            // Walks the public properties by reflection, so a new one is copied with no change
            // here. Each needs a getter and a setter, or this loop throws.
            foreach (var property in typeof(Builder).GetProperties())
                property.SetValue(this, property.GetValue(settings.values));
        }

        public string Host { get; set; } = thisMachine;
        public int Port { get; set; } = 8890;
        public Uri WebSocketUri { get; set; } = new("wss://" + thisMachine);
        public TimeSpan ServiceTimeout { get; set; } = TimeSpan.FromSeconds(30);
        public TimeSpan PingTimeout { get; set; } = TimeSpan.FromSeconds(10);
        public TimeSpan PingInterval { get; set; } = TimeSpan.FromSeconds(10);
        public ReconnectionStrategy ReconnectionStrategy { get; set; } = ReconnectionStrategy.Arithmetic;
        public ReconnectionDelayFunction? ReconnectionDelayFunction { get; set; }
        public TimeSpan ReconnectionInterval { get; set; } = TimeSpan.FromSeconds(5);
        public TimeSpan? ReconnectionIntervalMax { get; set; } = TimeSpan.FromMinutes(1);
        /// <summary>
        /// The prefix is needed because the plain name would mean this nullable property, not the
        /// enum.
        /// </summary>
        public JitterStrategy? JitterStrategy { get; set; } = Social.JitterStrategy.Full;
        public Random? JitterRandom { get; set; }
        public int MaxReconnectionAttempts { get; set; } = UnlimitedRetryAttempts;
        public int MaxReestablishSessionAttempts { get; set; } = 10;
        public int TransportBufferSize { get; set; } = 64 * 1024;

        /// <summary>Nothing when a value makes no sense; the log says which.</summary>
        public PalvinSettings? Build()
        {
            // The checks all run before the verdict, so several bad values can be reported in one
            // go.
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
            // Comparing null with <= gives false, so null passes and means no maximum, while zero
            // or less is refused.
            checks.False(ReconnectionIntervalMax <= TimeSpan.Zero,
                "\"ReconnectionIntervalMax\" is not greater than 0.");
            // With the unlimited value at -1, both 0 and -2 are refused, and 1 is the smallest
            // real limit.
            checks.True(MaxReconnectionAttempts is >= 1 or UnlimitedRetryAttempts,
                "\"MaxReconnectionAttempts\"  must be >= 1 or == kUnlimitedRetryAttempts.");
            checks.True(MaxReestablishSessionAttempts >= 1, "\"MaxReestablishSessionAttempts\" is less than 1.");
            checks.True(TransportBufferSize >= 1024, "\"TransportBufferSize\" is less than 1024 bytes.");
            if (!checks.IsSuccessful) return null;

            // Setting a property on the builder afterwards does not reach settings already built.
            // The random source is filled in on the copy alone, so a builder without one gives
            // each result its own.
            var values = (Builder)MemberwiseClone();
            values.JitterRandom ??= new();
            return new(values);
        }
    }
}
