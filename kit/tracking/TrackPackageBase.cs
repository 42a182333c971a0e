namespace Corvane.Tracking;

/// <summary>The parts of the tracking package.</summary>
public abstract class TrackPackageBase
{
    public abstract TrackServiceBase Service { get; }
}
