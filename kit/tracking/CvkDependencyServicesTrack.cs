namespace Corvane.Tracking;

/// <summary>Reports what happens in the game.</summary>
public sealed class CvkDependencyServicesTrack : Cvk.Dependency<CvkDependencyCoreNet, CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init => new TrackSettings { AppVersion = init.Get<CvkSettings>().AppVersion, StoragePath = init.Get<DeviceInfoBase>().PersistentDataPath });
        builder.SetFactory(_ => new TrackHooks());
        builder.SetFactory(init => new TrackAppLoadIdProvider(
            init.Get<PreferencesBase>(), init.Get<ServiceClientBase>(), init.Get<TrackHooks>(), init.Get<DeviceInfoBase>(), init.Get<TrackSettings>()));
        builder.SetFactory(init => new TrackServiceJson(
            init.Get<ServiceClientBase>(), init.Get<TrackAppLoadIdProvider>(), init.Get<TrackHooks>(), init.Get<DeviceInfoBase>(), init.Get<TrackSettings>().StandardPropsStrategy));
        builder.SetFactory(init =>
        {
            var settings = init.Get<TrackSettings>().BatchedTrackSettings;
            return new BatchedTrackService(init.Get<TrackServiceJson>(), init.Get<ServiceClientBase>(), init.Get<NetStatusBase>(), init.Get<IHeartBeat>(), settings,
                OpenStorage(init, "trackCallsNormal", settings.NormalPrioritySettings), OpenStorage(init, "trackCallsHigh", settings.HighPrioritySettings),
                init.Get<TrackAppLoadIdProvider>(), init.Get<TrackHooks>());
        });
        builder.SetFactory<TrackServiceBase>(init => init.Get<BatchedTrackService>());
        builder.SetFactory<TrackPackageBase>(init => new TrackContainerPackage(init.Get<BatchedTrackService>(), init.Get<TrackServiceJson>(), init.Get<TrackHooks>()));
        builder.SetFactory(init => new TrackHeartbeat(
            init.Get<BatchedTrackService>(), init.Get<IHeartBeat>(), init.Get<TrackHooks>(), init.Get<ServiceClientBase>(), init.Get<TrackSettings>()));
    }

    static FileJobStorage<TrackEventBase?>? OpenStorage(Cvk.Initializer init, string folder, BatcherSettings settings) => init.Get<TrackSettings>().StoragePath is { Length: > 0 } path
        ? new(init.Get<ThreadDispatcherBase>(), "trackCalls", Path.Combine(path, folder), "TrackCalls", settings, new TrackJobSerializer(new()))
        : null;
}
