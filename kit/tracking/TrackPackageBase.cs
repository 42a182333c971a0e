namespace Corvane.Tracking;

/// <summary>The parts of the tracking package. <see cref="Service"/> is the one for everybody.</summary>
public abstract class TrackPackageBase
{
    public abstract TrackServiceBase Service { get; }
    public abstract BatchedTrackService BatchedService { get; }
    public abstract TrackServiceJson RawService { get; }
    public abstract TrackHooks TrackHooks { get; }
}

sealed class TrackContainerPackage(BatchedTrackService batchedService, TrackServiceJson rawService, TrackHooks hooks) : TrackPackageBase
{
    public override TrackServiceBase Service => batchedService;
    public override BatchedTrackService BatchedService => batchedService;
    public override TrackServiceJson RawService => rawService;
    public override TrackHooks TrackHooks => hooks;
}
