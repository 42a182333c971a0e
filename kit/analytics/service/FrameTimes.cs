namespace Corvane.Analytics;

/// <summary>How smoothly the game runs in each of its phases. Reported sooner while it runs badly.</summary>
sealed class FrameTimes(SharedState shared)
{
    const float FrameTime60 = 1000f / 60, FrameTime30 = 1000f / 30, FrameTime15 = 1000f / 15;

    readonly AnalyticsSettings settings = shared.Settings;
    readonly SortedDictionary<(GamePhase Phase, string UserData), Histogram> byPhase = [];
    readonly ReportSchedule schedule = new(shared, shared.Settings.FrameRateLimiterMultiplier);
    (GamePhase Phase, string UserData, Histogram? Times) latest;
    int frames;
    double milliseconds;

    public void Restart() => schedule.Restart();

    public void Add(GamePhase phase, string userData, double frameTime)
    {
        TimesOf(phase, userData).Add(Math.Min(BucketOf(frameTime), settings.MaxFrameTimeStored - 1), frameTime);
        frames++;
        milliseconds += frameTime;

        var interval = milliseconds / frames < settings.LowFrameRateInMs
            ? settings.SendFpsToBackendForHighFrameRatesTimeSpan
            : settings.SendFpsToBackendForLowFrameRatesTimeSpan;
        if (!schedule.TakeTurn(interval)) return;
        foreach (var (key, each) in byPhase) Report(key.Phase, key.UserData, each);
        frames = 0;
        milliseconds = 0;
    }

    /// <summary>Nearly every frame is of the same phase as the one before, and needs no search.</summary>
    Histogram TimesOf(GamePhase phase, string userData)
    {
        if (latest.Times is { } same && latest.Phase == phase && latest.UserData == userData) return same;
        if (!byPhase.TryGetValue((phase, userData), out var times))
            byPhase[(phase, userData)] = times = new(settings.MaxFrameTimeStored);
        latest = (phase, userData, times);
        return times;
    }

    /// <summary>
    /// A frame that keeps up with 60, 30 or 15 a second does not share a bucket with those that fail to.
    /// </summary>
    static int BucketOf(double frameTime) => (int)Math.Ceiling(frameTime) switch
    {
        17 when frameTime < FrameTime60 => 16,
        34 when frameTime < FrameTime30 => 33,
        67 when frameTime < FrameTime15 => 66,
        var bucket => bucket,
    };

    // In spite of their names, all figures are milliseconds.
    void Report(GamePhase phase, string userData, Histogram times)
    {
        if (times.Samples is not (> 0 and var samples)) return;
        var figures = times.FiguresByBucket();
        times.Clear();
        if (shared.LogServiceFacade is { } log)
        {
            var builder =
                shared.FillBuilder(new Adapters.LogPerformanceBuilder { NumberOfSamples = samples }, phase, userData);
            log.LogFigures(builder, figures.Select(figure => ("fps_" + figure.Name, figure.Value)));
            return;
        }
        var where = SharedState.GetCurrentGamePhase(phase, userData);
        foreach (var (name, value) in figures)
            shared.Count("performance", (long)value,
                new(name == "average" ? "fps" : "fps_" + name, where, name, $"{samples}"));
    }
}
