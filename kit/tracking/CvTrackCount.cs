namespace Corvane.Tracking;

/// <summary>An event of the catalogue, which knows how to write itself.</summary>
public abstract class CvTrackEvent
{
    public abstract TrackEventBase? ToTrackEvent();
}

/// <summary>What most events are made of: a counter, a value, and a few texts whose meaning is the event's own affair.</summary>
public sealed class CvTrackCount(string eventName, string eventVersion) : CvTrackEvent
{
    public string? Counter { get; set; }
    public long? Value { get; set; }
    public string? Attribute { get; set; }
    public string? Realm { get; set; }
    public string? Sector { get; set; }
    public string? Class { get; set; }
    public string? Family { get; set; }
    public string? Variety { get; set; }
    public long? AppLoadId { get; set; }
    public long? ClientId { get; set; }
    public long? PlayerId { get; set; }
    public string? OverrideAppId { get; set; }
    public string? OverrideSnid { get; set; }
    public long? ClientDeviceTs { get; set; } = TimeUtil.CurrentTimestamp();

    public override TrackEventBase? ToTrackEvent() => new TrackEventBuilder(eventName, eventVersion)
        .DatumIfSet("counter", Counter).DatumIfSet("value", Value).Datum("attribute", Attribute)
        .Datum("realm", Realm).Datum("sector", Sector).Datum("class", Class).Datum("family", Family).Datum("variety", Variety)
        .DatumIfSet("appLoadId", AppLoadId).DatumIfSet("clientId", ClientId).DatumIfSet("playerId", PlayerId)
        .DatumIfSet("overrideAppId", OverrideAppId).DatumIfSet("overrideSnid", OverrideSnid).DatumIfSet("clientDeviceTs", ClientDeviceTs).Build();
}
