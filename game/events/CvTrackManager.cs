namespace Pictaro.Events;

/// <summary>The game's one way of counting what happens. Nobody waits for it, and nobody hears how it went.</summary>
public sealed class CvTrackManager
{
    public static CvTrackManager? Instance => Game.Get<CvTrackManager>();

    // Until the tracking service is part of the kit, the counters only show in the log of a development build.
    public void LogCounter(string counter, long value, string realm = "", string sector = "", string clazz = "", string family = "", string variety = "", string milestone = "") =>
        Log<CvTrackManager>.DebugParams("{0} {1}: {2}/{3}/{4}/{5}/{6} {7}", counter, value, realm, sector, clazz, family, variety, milestone);
}
