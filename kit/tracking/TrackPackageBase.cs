/*
 * Bundles the services, settings and helpers of tracking behind one object, in two variants that
 * differ in who owns the parts. TrackContainerPackage only receives finished parts, and disposing
 * it ends none of them. TrackPackage builds the parts in order of dependence and shuts down the
 * heartbeat, the batched service and the hooks itself. Callers normally use Service, which is the
 * batched service seen through its base type; RawService is the one it was built upon.
 */
namespace Corvane.Tracking;

/// <summary>The parts of the tracking package. <see cref="Service"/> is the one for everybody.</summary>
public abstract class TrackPackageBase : IDisposable
{
    public TrackServiceBase Service => BatchedService;
    public BatchedTrackServiceBase BatchedService { get; protected init; } = null!;
    public TrackServiceBase RawService { get; protected init; } = null!;
    public BatchedTrackSettings BatchedTrackSettings { get; protected init; } = null!;
    public TrackHooks TrackHooks { get; protected init; } = null!;
    public TrackAppLoadIdProvider AppLoadIdProvider { get; protected init; } = null!;
    public TrackAppTransparencyProvider AppTransparencyProvider { get; protected init; } = null!;
    public TrackHeartbeat TrackHeartbeat { get; protected init; } = null!;

    public void Dispose()
    {
        Dispose(disposing: true);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Does nothing here, and TrackContainerPackage leaves it so; a package that owns its parts
    /// overrides it.
    /// </summary>
    protected virtual void Dispose(bool disposing) { }
}

/// <summary>Its parts belong to the container. When one is missing, it has none.</summary>
public sealed class TrackContainerPackage : TrackPackageBase
{
    public TrackContainerPackage(
        TrackHooks hooks, TrackAppLoadIdProvider appLoadIdProvider,
        TrackAppTransparencyProvider appTransparencyProvider, TrackServiceBase rawTrackService,
        BatchedTrackSettings batchedTrackSettings, BatchedTrackServiceBase batchedTrackService,
        TrackHeartbeat trackHeartbeat)
    {
        // Checked before the first assignment, so the package is either complete or has null in
        // all its properties, although their types do not say so.
        if (!Given.All((hooks, "hooks"), (appLoadIdProvider, "appLoadIdProvider"),
            (appTransparencyProvider, "appTransparencyProvider"), (rawTrackService, "rawTrackService"),
            (batchedTrackSettings, "batchedTrackSettings"), (batchedTrackService, "batchedTrackService"),
            (trackHeartbeat, "trackHeartbeat"))) return;
        TrackHooks = hooks;
        AppLoadIdProvider = appLoadIdProvider;
        AppTransparencyProvider = appTransparencyProvider;
        RawService = rawTrackService;
        BatchedTrackSettings = batchedTrackSettings;
        BatchedService = batchedTrackService;
        TrackHeartbeat = trackHeartbeat;
    }
}

/// <summary>Makes its parts itself, and ends them.</summary>
[Obsolete("Ask the container for TrackPackageBase.")]
public sealed class TrackPackage : TrackPackageBase
{
    /// <summary>
    /// The order matters. The hooks come first because the id provider, the raw service and the
    /// heartbeat take them. The raw service must exist before its call factory can be asked for,
    /// and the batched service before the heartbeat, which subscribes to it. The client,
    /// preferences and other arguments stay the caller's and are not disposed here.
    /// </summary>
    public TrackPackage(
        TrackSettings settings, ServiceClientBase client, NetStatusBase netStatus, PreferencesBase prefs,
        DeviceInfoBase device, IHeartBeat heartBeat, ThreadDispatcherBase mainThread)
    {
        var lanes = BatchedTrackSettings = settings.BatchedTrackSettings;
        TrackHooks = new();
        AppLoadIdProvider = new(prefs, client, TrackHooks, device, settings);
        AppTransparencyProvider = new(prefs, settings.InitializeForServer);
        var raw = new TrackServiceJson(client, AppLoadIdProvider, TrackHooks, device, settings.StandardPropsStrategy);
        RawService = raw;
        var (calls, path) = (raw.GetTrackCallFactory(), settings.StoragePath);
        // Without a storage path both storages are null and nothing is kept on disk. With one,
        // each lane gets its own storage, while path, call factory and settings are shared.
        BatchedService = new BatchedTrackService(raw, client, netStatus, heartBeat, lanes,
            string.IsNullOrEmpty(path) ? null : new NormalPriorityFileTrackStorage(mainThread, calls, path, lanes),
            string.IsNullOrEmpty(path) ? null : new HighPriorityFileTrackStorage(mainThread, calls, path, lanes),
            new TrackCallPriorityResolver().IsHighPriorityTrackCall, AppLoadIdProvider, TrackHooks,
            AppTransparencyProvider);
        TrackHeartbeat = new(BatchedService, heartBeat, TrackHooks, client, settings.BuildHeartbeatSettings());
    }

    /// <summary>
    /// Runs against the order of creation. The heartbeat goes first, while the service and the
    /// hooks it unsubscribes from are still alive. The hooks go last, because an event raised after
    /// their disposal fails the check in Raise and reaches nobody.
    /// </summary>
    protected override void Dispose(bool disposing)
    {
        TrackHeartbeat.Dispose();
        BatchedService.Dispose();
        TrackHooks.Dispose();
        base.Dispose(disposing);
    }
}
