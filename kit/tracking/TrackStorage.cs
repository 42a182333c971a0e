/*
 * Stores track records in files, with one folder for each priority lane. FileTrackStorage leaves
 * the storing to FileJobStorage and passes its load event on as OnTrackEventsLoaded; the two
 * subclasses only choose folder and batcher settings.
 */
namespace Corvane.Tracking;

/// <summary>Keeps the records of one lane over a restart.</summary>
public interface IBatchedTrackStorage : IBatchedJobStorage<TrackEventBase?>
{
    /// <summary>Raised for every stored line, without a record when it cannot be read.</summary>
    event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}

public class FileTrackStorage : FileJobStorage<TrackEventBase?>, IBatchedTrackStorage
{
    /// <summary>
    /// The lambda reads OnTrackEventsLoaded at each raise, so handlers added after construction are
    /// reached too, and having none is fine.
    /// </summary>
    public FileTrackStorage(
        ThreadDispatcherBase mainThread, TrackCallFactoryBase trackCallFactory, string path, BatcherSettings settings,
        SingleThreadDispatcher? ioDispatcher = null, IFileSystem? fileSystem = null)
        : base(mainThread, "trackCalls", path, "TrackCalls", settings, new TrackJobSerializer(trackCallFactory),
            ioDispatcher, fileSystem) =>
        OnJobLoaded += (sender, loaded) => OnTrackEventsLoaded?.Invoke(sender, new(loaded.Job));

    public event EventHandler<TrackEventEventArgs>? OnTrackEventsLoaded;
}

/// <summary>
/// Both lanes can be given the same path, since each adds its own folder name and so keeps its
/// records apart.
/// </summary>
public sealed class NormalPriorityFileTrackStorage(
    ThreadDispatcherBase mainThread, TrackCallFactoryBase calls, string path, BatchedTrackSettings settings)
    : FileTrackStorage(mainThread, calls, Path.Combine(path, "trackCallsNormal"), settings.NormalPrioritySettings);

public sealed class HighPriorityFileTrackStorage(
    ThreadDispatcherBase mainThread, TrackCallFactoryBase calls, string path, BatchedTrackSettings settings)
    : FileTrackStorage(mainThread, calls, Path.Combine(path, "trackCallsHigh"), settings.HighPrioritySettings);
