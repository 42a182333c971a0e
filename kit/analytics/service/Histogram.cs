namespace Corvane.Analytics;

/// <summary>
/// Counts durations in a fixed room. When a bucket is full, all are halved, which keeps their proportions.
/// </summary>
sealed class Histogram(int size)
{
    static readonly int[] percentiles = [50, 90, 95, 99];

    readonly ushort[] counts = new ushort[size];
    readonly float[] totals = new float[size];
    float longest;

    public int Samples { get; private set; }

    public void Add(int bucket, double duration)
    {
        if (counts[bucket] == ushort.MaxValue) Halve();
        Samples++;
        counts[bucket]++;
        totals[bucket] += (float)duration;
        longest = Math.Max(longest, (float)duration);
    }

    public void Clear()
    {
        Array.Clear(counts);
        Array.Clear(totals);
        Samples = 0;
        longest = 0;
    }

    /// <summary>
    /// For buckets of one millisecond: each sample counts as the number of its bucket. Ranks begin at 1.
    /// </summary>
    public List<(string Name, double Value)> FiguresByBucket()
    {
        long sum = 0;
        for (var bucket = 0; bucket < counts.Length; bucket++) sum += (long)bucket * counts[bucket];
        return Figures((int)(sum / Samples), rank => BucketAt(Math.Max(rank - 1, 0)));
    }

    /// <summary>For wide buckets: each sample counts as the mean of its bucket. Ranks begin at 0.</summary>
    public List<(string Name, double Value)> FiguresByMean() =>
        Figures((int)(totals.Sum() / Samples), rank => totals[BucketAt(rank)] / counts[BucketAt(rank)]);

    List<(string, double)> Figures(int average, Func<int, double> atRank) =>
    [
        ("average", average),
        .. percentiles.Select(share => ($"p{share}", atRank((int)((long)Samples * share / 100)))),
        ("p100", (int)(longest + 0.5)),
    ];

    void Halve()
    {
        Samples = 0;
        for (var bucket = 0; bucket < counts.Length; bucket++)
        {
            counts[bucket] >>= 1;
            totals[bucket] /= 2;
            Samples += counts[bucket];
        }
    }

    int BucketAt(int position)
    {
        var bucket = 0;
        for (; position >= counts[bucket]; bucket++) position -= counts[bucket];
        return bucket;
    }
}

/// <summary>Reports come more and more seldom: each one multiplies the time until the next.</summary>
sealed class ReportSchedule(SharedState shared, float multiplier)
{
    DateTime lastReport;
    float limiter;

    public void Restart()
    {
        lastReport = shared.UtcNow;
        limiter = 1;
    }

    /// <summary>When a report is due, it counts as made.</summary>
    public bool TakeTurn(TimeSpan interval)
    {
        var now = shared.UtcNow;
        if (!Stamps.IsOver(lastReport, interval * limiter, now)) return false;
        lastReport = now;
        limiter *= multiplier;
        return true;
    }
}
