namespace Corvane.Tracking;

// The families of events about the program and the game.

public sealed class CvTrackCount(string eventName, string eventVersion) : CvTrackCarrier(eventName, eventVersion)
{
    public string? Attribute { set => Put("attribute", value); }
    public string? Class { set => Put("class", value); }
    public long? ClientDeviceTs { set => Put("clientDeviceTs", value); }
    public string? Counter { set => PutUnlessEmpty("counter", value); }
    public string? Family { set => Put("family", value); }
    public long? PlayerId { set => Put("playerId", value); }
    public string? Realm { set => Put("realm", value); }
    public string? Sector { set => Put("sector", value); }
    public long? Value { set => Put("value", value); }
    public string? Variety { set => Put("variety", value); }
}

public sealed class CvTrackAssociate(string eventName, string eventVersion) : CvTrackCarrier(eventName, eventVersion)
{
    public string? Attribute { set => PutUnlessEmpty("attribute", value); }
    public string? Class { set => Put("class", value); }
    public long? ClientDeviceTs { set => Put("clientDeviceTs", value); }
    public string? Family { set => PutUnlessEmpty("family", value); }
    public long? PlayerId { set => Put("playerId", value); }
    public string? Realm { set => Put("realm", value); }
    public string? Sector { set => Put("sector", value); }
    public string? Value1 { set => Put("value1", value); }
    public long? Value2 { set => Put("value2", value); }
    public long? Value3 { set => Put("value3", value); }
    public string? Value4 { set => PutUnlessEmpty("value4", value); }
    public string? Variety { set => Put("variety", value); }
}
