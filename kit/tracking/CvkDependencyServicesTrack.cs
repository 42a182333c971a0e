/*
 * Registers how the objects of the tracking service are made, each factory fetching what it needs
 * through init.Get. TrackSettings is the root of most of them: it is built from the app version,
 * the storage path and the batch settings builder, and the other factories read it through
 * Settings. From there the JSON service, the two file storages and the batched service are put
 * together, and TrackContainerPackage receives the finished parts. The factories must not form a
 * circle, so whatever TrackSettings asks for may not ask for TrackSettings in turn.
 */
namespace Corvane.Tracking;

/// <summary>Reports what happens in the game.</summary>
public sealed class CvkDependencyServicesTrack : Cvk.Dependency<
    CvkDependencyCoreNet, CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init => new TrackSettings.Builder
        {
            AppVersion = init.Get<CvkSettings>().AppVersion,
            BatchedTrackSettings = init.Get<BatchedTrackSettings.Builder>(),
            StoragePath = init.Get<DeviceInfoBase>().PersistentDataPath,
        }.Build());
        builder.SetFactory<TrackPackageBase>(init => new TrackContainerPackage(
            init.Get<TrackHooks>(), init.Get<TrackAppLoadIdProvider>(), init.Get<TrackAppTransparencyProvider>(),
            init.Get<TrackServiceJson>(), init.Get<BatchedTrackSettings>(), init.Get<BatchedTrackServiceBase>(),
            init.Get<TrackHeartbeat>()));
        builder.SetFactory(_ => new TrackHooks());
        builder.SetFactory(init => new TrackAppLoadIdProvider(
            init.Get<PreferencesBase>(), init.Get<ServiceClientBase>(), init.Get<TrackHooks>(),
            init.Get<DeviceInfoBase>(), Settings(init)));
        // Reads InitializeForServer from the settings, so these have to be obtainable before the
        // provider is made.
        builder.SetFactory(init =>
            new TrackAppTransparencyProvider(init.Get<PreferencesBase>(), Settings(init).InitializeForServer));
        builder.SetFactory(init => new TrackServiceJson(
            init.Get<ServiceClientBase>(), init.Get<TrackAppLoadIdProvider>(), init.Get<TrackHooks>(),
            init.Get<DeviceInfoBase>(), Settings(init).StandardPropsStrategy));
        // The batch settings are taken from the finished TrackSettings and not built a second
        // time, so both speak of the same object.
        builder.SetFactory(init => Settings(init).BatchedTrackSettings);
        // The start of the chain: this builder goes into TrackSettings, which yields the
        // BatchedTrackSettings above. It must not depend on either.
        builder.SetFactory(_ => BatchedTrackSettings.DefaultBuilder);
        // Without a storage path, null or empty, the pattern does not match and the factory gives
        // null, so the service is made without a storage for this lane.
        builder.SetFactory(init =>
            Settings(init) is { StoragePath: { Length: > 0 } path, BatchedTrackSettings: var lanes }
            ? new NormalPriorityFileTrackStorage(init.Get<ThreadDispatcherBase>(), Calls(init), path, lanes)
            : null);
        // The same condition as for the normal lane, so a path gives both storages and a missing
        // path gives neither.
        builder.SetFactory(init =>
            Settings(init) is { StoragePath: { Length: > 0 } path, BatchedTrackSettings: var lanes }
            ? new HighPriorityFileTrackStorage(init.Get<ThreadDispatcherBase>(), Calls(init), path, lanes)
            : null);
        builder.SetFactory<ITrackCallPriorityResolver>(_ => new TrackCallPriorityResolver());
        // The resolver is handed over as a method, which tells the service whether a call is of
        // high priority.
        builder.SetFactory<BatchedTrackServiceBase>(init => new BatchedTrackService(
            init.Get<TrackServiceJson>(), init.Get<ServiceClientBase>(), init.Get<NetStatusBase>(),
            init.Get<IHeartBeat>(), init.Get<BatchedTrackSettings>(), init.Get<NormalPriorityFileTrackStorage>(),
            init.Get<HighPriorityFileTrackStorage>(), init.Get<ITrackCallPriorityResolver>().IsHighPriorityTrackCall,
            init.Get<TrackAppLoadIdProvider>(), init.Get<TrackHooks>(), init.Get<TrackAppTransparencyProvider>()));
        // Whoever asks for the base type is sent on to the batched service, so reports go through
        // its queues either way.
        builder.SetFactory<TrackServiceBase>(init => init.Get<BatchedTrackServiceBase>());
        builder.SetFactory(init => Settings(init).BuildHeartbeatSettings());
        builder.SetFactory(init => new TrackHeartbeat(init.Get<BatchedTrackServiceBase>(), init.Get<IHeartBeat>(),
            init.Get<TrackHooks>(), init.Get<ServiceClientBase>(), init.Get<TrackHeartbeatSettings>()));
    }

    static TrackSettings Settings(Cvk.Initializer init) => init.Get<TrackSettings>();

    /// <summary>
    /// Both storages make their calls with the factory of TrackServiceJson, so calls read from a
    /// file are made by the same factory as the service's own.
    /// </summary>
    static TrackCallFactoryBase Calls(Cvk.Initializer init) => init.Get<TrackServiceJson>().GetTrackCallFactory();
}
