namespace Corvane.Tracking;

/// <summary>Ties the id that an attribution service gave the device to the device's own.</summary>
public abstract class CvTrackDeviceTracking(string schema, string version)
    : CvTrackEvent<CvTrackAssociate>(new("associate." + schema, version) { Attribute = schema })
{
    public enum EDeviceIdType
    {
        [Wire("idfv")] Idfv,
        [Wire("idfa")] Idfa,
        [Wire("gpsadid")] Gpsadid,
        [Wire("aid")] Aid,
        [Wire("duid")] Duid,
    }

    public string? DeviceModel { set => Carrier.Class = value; }
    public long? ClientDeviceTs { set => Carrier.ClientDeviceTs = value; }
    public long? ClientId { set => Carrier.ClientId = value; }
    public EDeviceIdType DeviceIdType { set => Carrier.Family = value.ToWire(); }
    public string? AppVersion { set => Carrier.Variety = value; }
    public string? OsVersion { set => Carrier.Realm = value; }
    public string? SnId { set => Carrier.OverrideSnid = value; }
    public string? Platform { set => Carrier.Sector = value; }
    public string? DeviceId { set => Carrier.Value1 = value; }
}

public sealed class CvTrackAppsflyerDeviceTracking() : CvTrackDeviceTracking("appsflyer_device_tracking", "1.0.2")
{
    public string? Afid { set => Carrier.Value4 = value; }
}
