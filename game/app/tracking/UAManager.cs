/*
 * Passes progress on by two routes: drawing counts go through CvTrackManager as custom events,
 * level-ups straight to the analytics service.
 */
namespace Pictaro.App;

/// <summary>Tells attribution of the steps by which a newcomer becomes a player.</summary>
public sealed class UAManager
{
    public UAManager() => WordLevelManager.Instance.LevelUpEvent += LevelUpEvent;

    public static UAManager Instance => Game.Get<UAManager>();

    public void LogCustomEvent(string eventName) => CvTrackManager.Instance.LogAdjustCustomTracker("px_" + eventName);

    public void TrackDrawingEvent(int numDrawings)
    {
        // Only exact counts match: 3 sends "px_drawing3", 4 sends nothing, and a count that was
        // skipped is not made up later.
        if (numDrawings is 1 or 3 or 10 or 20) LogCustomEvent($"drawing{numDrawings}");
    }

    public void LevelUpEvent(int level) =>
        Game.Cvk.Analytics.AnalyticsService.OnLevelUp(ConvertInvariant.ToString(level));
}
