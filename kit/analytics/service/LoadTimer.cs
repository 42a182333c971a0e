/*
 * Keeps one running measurement as a category, the seconds summed so far and the moment at which
 * counting last started. The Begin methods or Resume open it, Pause adds the open stretch to the
 * sum, and Finish sends the sum as a log load time or, without a log service, as a count rounded
 * to whole seconds. A null category means that nothing is measured, and Finish then does nothing.
 */
namespace Corvane.Analytics;

/// <summary>Measures how long the player waits until he can act. Time in the background does not count.</summary>
sealed class LoadTimer(SharedState shared)
{
    /// <summary>Of the measurement that runs, if one does.</summary>
    string? category;
    double seconds;
    DateTime? countingSince;

    public void BeginColdBoot(DateTime now) => Begin("cold_boot", shared.Settings.ColdStartLoadTime, now);

    public void BeginTransition()
    {
        // A measurement that already runs, such as a cold boot, goes on and absorbs the
        // transition.
        if (category is null) Begin("phase_transition", 0, shared.UtcNow);
    }

    public void Pause(DateTime now)
    {
        if (countingSince is { } since) seconds += Stamps.Seconds(since, now);
        countingSince = null;
    }

    /// <summary>
    /// Goes on from the paused sum, or starts from 0 if nothing is measured. Pause must come first,
    /// as Begin drops an open stretch without adding it.
    /// </summary>
    public void Resume(DateTime now) => Begin(category ?? "after_resume", category is null ? 0 : seconds, now);

    public void Finish(string? userData)
    {
        if (category is null) return;
        Pause(shared.UtcNow);
        if (shared.LogServiceFacade is { } log)
        {
            log.LogLoadTime(
                shared.FillBuilder(new Adapters.LogLoadTimeBuilder { Category = category, LoadTime = seconds }));
        }
        else
        {
            var where =
                new Tracking.Taxonomy("load_time", "load_screen", "total_time", category, shared.Settings.AppVersion);
            shared.TrackService.LogCount("performance", (long)Math.Round(seconds), where, userData)
                .Watch("LogCount", "performance");
        }
        category = null;
    }

    void Begin(string kind, double secondsSoFar, DateTime now)
    {
        category = kind;
        seconds = secondsSoFar;
        countingSince = now;
    }
}
