/*
 * Holds the settings of a normal and a high priority lane together with the flood limits, and
 * announces changes to them. Values are checked in one place, Builder.TryFill, which both Build
 * and the constructor with parameters go through; the property setters only compare, store and
 * announce. They share Set, which stays silent until isInitialized is true, and only Build sets
 * that flag. To change existing settings as a whole, copy them into a Builder, alter that and call
 * Build again, which gives a new object without the old one's listeners.
 */
namespace Corvane.Tracking;

/// <summary>
/// How records are gathered, and how many there may be within a time. A limit or a time of 0 does not limit.
/// </summary>
public sealed class BatchedTrackSettings
{
    /// <summary>
    /// Becomes true in Build once the values are in, so that filling the object does not raise an
    /// event for each property.
    /// </summary>
    bool isInitialized;

    /// <summary>
    /// Leaves both lanes null, the limits at 0 and the object silent; Build starts from such a
    /// blank one.
    /// </summary>
    public BatchedTrackSettings() { }

    /// <summary>Stays empty when a value is refused.</summary>
    public BatchedTrackSettings(
        BatcherSettings normal, BatcherSettings high, int maxBatchesSent, int maxCallsSent, int maxCallsQueued,
        int floodTimeInMilliseconds, bool logInvalidTrackCalls) =>
        new Builder(normal, high, maxBatchesSent, maxCallsSent, maxCallsQueued,
            TimeSpan.FromMilliseconds(floodTimeInMilliseconds), logInvalidTrackCalls).TryFill(this);

    /// <summary>Raised only by settings that a builder has made.</summary>
    public event EventHandler? SettingsChanged;

    public static Builder DefaultBuilder => Builder.DefaultBuilder;

    /// <summary>
    /// Null until TryFill has succeeded or a caller has set it, in spite of the type.
    /// </summary>
    public BatcherSettings NormalPrioritySettings { get; set => Set(ref field, value); } = null!;
    public BatcherSettings HighPrioritySettings { get; set => Set(ref field, value); } = null!;
    public int MaxBatchesSentBeforeFlood { get; set => Set(ref field, value); }
    public int MaxCallsSentBeforeFlood { get; set => Set(ref field, value); }
    public int MaxCallsQueuedBeforeFlood { get; set => Set(ref field, value); }
    public TimeSpan FloodTime { get; set => Set(ref field, value); }

    /// <summary>Log the arguments of calls that are not accepted.</summary>
    public bool LogInvalidTrackCalls { get; set => Set(ref field, value); }

    public int FloodTimeInMilliseconds
    {
        // Drops fractions of a millisecond, so a FloodTime of 1.5 ms reads as 1.
        get => (int)FloodTime.TotalMilliseconds;
        // Goes through FloodTime, so a change is announced once: 60000 stores one minute, and
        // storing it again is silent.
        set => FloodTime = TimeSpan.FromMilliseconds(value);
    }

    /// <summary>
    /// Can also be called from outside, for a change that does not replace a property's value and
    /// so does not pass through Set.
    /// </summary>
    public void RaiseSettingsChangedEvent()
    {
        if (isInitialized) SettingsChanged?.Invoke(this, EventArgs.Empty);
    }

    void Set<T>(ref T setting, T value)
    {
        // An equal value is no change: setting 100 where 100 is stored raises nothing.
        if (EqualityComparer<T>.Default.Equals(setting, value)) return;
        // Stored before the event is raised, so a listener that reads the property sees the new
        // value.
        setting = value;
        RaiseSettingsChangedEvent();
    }

    public sealed class Builder(
        BatcherSettings? normal = null, BatcherSettings? high = null, int maxBatchesSent = 0, int maxCallsSent = 0,
        int maxCallsQueued = 0, TimeSpan floodTime = default, bool logInvalidTrackCalls = false)
    {
        /// <summary>
        /// Copies the numbers, but takes over the same two lane objects, which the old and the new
        /// settings then share.
        /// </summary>
        public Builder(BatchedTrackSettings from)
            : this(from.NormalPrioritySettings, from.HighPrioritySettings, from.MaxBatchesSentBeforeFlood,
                from.MaxCallsSentBeforeFlood, from.MaxCallsQueuedBeforeFlood, from.FloodTime, from.LogInvalidTrackCalls)
        { }

        /// <summary>
        /// Makes a new builder at each read, so altering one does not touch the defaults. They
        /// allow 100 batches and 50000 calls sent, and 50000 calls queued, within one minute.
        /// </summary>
        public static Builder DefaultBuilder =>
            new(DefaultLane, DefaultLane, 100, 50000, 50000, TimeSpan.FromMinutes(1));

        /// <summary>
        /// A new object at each read, so the two default lanes do not share one.
        /// </summary>
        static BatcherSettings DefaultLane =>
            new(maxQueuedJobs: 10000, maxConcurrentBatches: 1, maxBatchSize: 1000, interval: 5, maxRetries: 5);

        public BatcherSettings? NormalPrioritySettings { get; set; } = normal;
        public BatcherSettings? HighPrioritySettings { get; set; } = high;
        public int MaxBatchesSentBeforeFlood { get; set; } = maxBatchesSent;
        public int MaxCallsSentBeforeFlood { get; set; } = maxCallsSent;
        public int MaxCallsQueuedBeforeFlood { get; set; } = maxCallsQueued;
        public TimeSpan FloodTime { get; set; } = floodTime;
        public bool LogInvalidTrackCalls { get; set; } = logInvalidTrackCalls;

        /// <summary>None when a value is refused; each of those is logged.</summary>
        public BatchedTrackSettings? Build()
        {
            var settings = new BatchedTrackSettings();
            // The flag is assigned after TryFill has returned, which keeps the filling silent and
            // leaves it false when a value was refused.
            settings.isInitialized = TryFill(settings);
            return settings.isInitialized ? settings : null;
        }

        internal bool TryFill(BatchedTrackSettings settings)
        {
            // Gathers the outcome of all checks before deciding, so one attempt shows every
            // refused value and not just the first.
            var checks = new MultiPreconditions();
            checks.NotNull(NormalPrioritySettings, "NormalPrioritySettings");
            checks.NotNull(HighPrioritySettings, "HighPrioritySettings");
            checks.True(MaxBatchesSentBeforeFlood >= 0, "MaxBatchesSentBeforeFlood >= 0");
            checks.True(MaxCallsSentBeforeFlood >= 0, "MaxCallsSentBeforeFlood >= 0");
            checks.True(MaxCallsQueuedBeforeFlood >= 0, "MaxCallsQueuedBeforeFlood >= 0");
            checks.True(FloodTime >= TimeSpan.Zero, "FloodTime.TotalSeconds >= 0");
            // Nothing has been assigned up to here, so refused settings are left untouched and not
            // half filled.
            if (!checks.IsSuccessful) return false;
            settings.NormalPrioritySettings = NormalPrioritySettings!;
            settings.HighPrioritySettings = HighPrioritySettings!;
            settings.MaxBatchesSentBeforeFlood = MaxBatchesSentBeforeFlood;
            settings.MaxCallsSentBeforeFlood = MaxCallsSentBeforeFlood;
            settings.MaxCallsQueuedBeforeFlood = MaxCallsQueuedBeforeFlood;
            settings.FloodTime = FloodTime;
            settings.LogInvalidTrackCalls = LogInvalidTrackCalls;
            return true;
        }
    }
}
