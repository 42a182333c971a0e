using Corvane.Tracking;

namespace Corvane.CvTrack;

/// <summary>
/// What a module is given. Some of these have namesakes in the catalogue; the service reads both, though their members
/// differ in type and presence, so neither can stand in for the other.
/// </summary>
public abstract class CvTrackEvent(string name, string version = "1.0.0")
{
    /// <summary>Seconds since 1970. Without it, the time of sending counts.</summary>
    public long? ClientDeviceTs { get; set; }

    public TrackEventBase? ToTrackEvent() =>
        Write(new TrackEventBuilder(name, version).ClientDeviceTs(ClientDeviceTs)).Build();

    protected abstract TrackEventBuilder Write(TrackEventBuilder data);
}
