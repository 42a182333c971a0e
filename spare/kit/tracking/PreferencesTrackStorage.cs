/*
 * Stores tracking events as jobs under a prefix of their own. The constructor attaches the handler
 * that Init demands, which passes loaded jobs on as track events.
 */
namespace Corvane.Tracking;

public sealed class PreferencesTrackStorage : PreferencesJobStorage<TrackEventBase?>, IBatchedTrackStorage
{
    public PreferencesTrackStorage(
        PreferencesBase prefs, TrackCallFactoryBase trackCallFactory, string storagePrefix, BatcherSettings settings)
        : base(prefs, settings, storagePrefix + "PreferencesTrackStorage-", new TrackJobSerializer(trackCallFactory)) =>
        OnJobLoaded += (sender, loaded) => OnTrackEventsLoaded?.Invoke(sender, new(loaded.Job));

    public event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}
