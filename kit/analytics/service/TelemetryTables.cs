/*
 * Sums up durations and code flow outcomes per TelemetryKey and sends them in batches, as figures
 * to the log service or else as counters through SharedState. AddSample and CountOutcome update
 * their table first and then ask their own ReportSchedule for a turn; when they get it, the whole
 * table is reported, not just the key at hand. After a report the histograms are emptied but keep
 * their keys, while the outcome table is cleared altogether.
 */
using Corvane.Tracking;
using Outcomes =
    System.Collections.Generic.OrderedDictionary<(Corvane.Analytics.CodeFlowState State, string Info), int>;

namespace Corvane.Analytics;

/// <summary>What was measured, and where the player was when it began.</summary>
readonly record struct TelemetryKey(GamePhase Phase, string UserData, string Name,
    string Detail) : IComparable<TelemetryKey>
{
    /// <summary>
    /// The sorted tables tell keys apart by this order alone, so a field left out here would merge
    /// keys that differ only in it.
    /// </summary>
    public int CompareTo(TelemetryKey other) =>
        (Phase, UserData, Name, Detail).CompareTo((other.Phase, other.UserData, other.Name, other.Detail));
}

/// <summary>The telemetry's sums. A report only ever follows a new measurement.</summary>
sealed class TelemetryTables(SharedState shared)
{
    readonly AnalyticsSettings settings = shared.Settings;
    readonly SortedDictionary<TelemetryKey, Histogram> durations = [];
    readonly SortedDictionary<TelemetryKey, Outcomes> outcomes = [];
    readonly ReportSchedule durationReports = new(shared, shared.Settings.SentRecordedEventLimiterMultiplier);
    readonly ReportSchedule outcomeReports = new(shared, shared.Settings.SentCodeFlowLimiterMultiplier);

    public void Restart()
    {
        durationReports.Restart();
        outcomeReports.Restart();
    }

    public bool HasRoomForEvent(int count) =>
        HasRoom(count, settings.TelemetryRecordEventLimit, "TelemetryRecordEventLimit");
    public bool HasRoomForFlow(int count) => HasRoom(count, settings.TelemetryCodeFlowLimit, "TelemetryCodeFlowLimit");

    public void AddSample(TelemetryKey key, double milliseconds)
    {
        // Only a new key needs room; known keys go on counting when the table is full. The size is
        // the highest bucket index plus one: with base 2 and a maximum of 1000 ms the logarithm is
        // 9.97, cut to 9, which makes 10 buckets.
        if (!durations.TryGetValue(key, out var samples) && HasRoomForEvent(durations.Count))
            durations[key] = samples = new(BucketOf(double.MaxValue) + 1);
        // Without room samples is still null and the measurement is dropped, yet the schedule
        // below is asked all the same.
        samples?.Add(BucketOf(milliseconds), milliseconds);
        if (!durationReports.TakeTurn(settings.SendRecordedEventEveryTimeSpan)) return;
        foreach (var (each, its) in durations) Report(each, its);
    }

    public void CountOutcome(TelemetryKey key, CodeFlowState state, string? info, bool maySend)
    {
        if (!outcomes.TryGetValue(key, out var counts) && HasRoomForFlow(outcomes.Count)) outcomes[key] = counts = [];
        // A first outcome counts as 0 + 1, and a missing info as the empty text. If the key found
        // no room, the whole assignment is skipped.
        counts?[(state, info ?? "")] = counts.GetValueOrDefault((state, info ?? "")) + 1;
        // With maySend off the schedule is not even asked, and the count waits for a later report.
        if (!maySend || !outcomeReports.TakeTurn(settings.SendCodeFlowEveryTimeSpan)) return;
        foreach (var (each, its) in outcomes) Report(each, its);
        // Clearing also frees the room for keys, so this limit holds per report, whereas the keys
        // of durations stay and use up theirs for good.
        outcomes.Clear();
    }

    static bool HasRoom(int count, int limit, string name) =>
        Preconditions.True(count < limit, "The {0} of {1} has been reached", name, limit);

    /// <summary>
    /// Each bucket is wider than the one before by the same factor. With one that is no factor, there is one bucket.
    /// </summary>
    int BucketOf(double milliseconds)
    {
        // The lower bound of 1 keeps the logarithm from going below 0. With base 2, 0.3 ms falls
        // into bucket 0 and 100 ms into bucket 6, as the logarithm is 6.64.
        var kept = Math.Max(1, Math.Min(milliseconds, settings.MaxRecordedEventTime.TotalMilliseconds));
        return settings.RecordedEventTimePowerBase > 1 ? (int)Math.Log(kept, settings.RecordedEventTimePowerBase) : 0;
    }

    void Report(TelemetryKey key, Histogram samples)
    {
        // Keys without samples since the last report are still in the table and are passed over
        // here. The total is taken before Clear resets the histogram.
        if (samples.Samples is not (> 0 and var total)) return;
        var figures = samples.FiguresByMean();
        samples.Clear();
        // The log gets the figures with their fractions; the counters get them cut to whole
        // numbers.
        if (shared.LogServiceFacade is { } log)
            log.LogFigures(Builder(key, total),
                figures.Select(figure => ($"event_{key.Name}_{figure.Name}", figure.Value)));
        else
            foreach (var (name, value) in figures) shared.Count("event", (long)value, Where(key, name, total));
    }

    void Report(TelemetryKey key, Outcomes counts)
    {
        // The total covers all outcomes of the key and goes with each one: counts of 3 and 1 are
        // both sent with 4.
        var total = counts.Values.Sum();
        if (shared.LogServiceFacade is { } log)
        {
            log.LogFigures(Builder(key, total),
                counts.Select(one => ($"codeFlow_{key.Name}_{one.Key.State}_{one.Key.Info}", (double)one.Value)));
            return;
        }
        foreach (var ((state, info), count) in counts)
            shared.Count("code_flow", count, Where(key, SharedState.Join(state.ToString(), '_', info), total));
    }

    Adapters.LogPerformanceBuilder Builder(TelemetryKey key, int total)
    {
        var builder = shared.FillBuilder(new Adapters.LogPerformanceBuilder { NumberOfSamples = total });
        // Has to follow FillBuilder, which sets GamePhase afresh and would wipe out the detail.
        builder.GamePhase = SharedState.Join(builder.GamePhase!, '-', key.Detail);
        return builder;
    }

    static Taxonomy Where(TelemetryKey key, string figure, int total) =>
        new(key.Name, SharedState.GetCurrentGamePhase(key.Phase, key.UserData), figure, $"{total}", key.Detail);
}
