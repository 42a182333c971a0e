namespace Corvane.Tracking;

// The program, the system that it runs on, and the ids of the device.

public sealed class CvTrackClientBuildVersion() : CvTrackRunCount("client_build_version")
{
    public string? ClientBuildVersion { set => Carrier.Realm = value; }
}

public sealed class CvTrackClientMake() : CvTrackRunCount("client_make")
{
    public string? ClientMake { set => Carrier.Realm = value; }
}

public sealed class CvTrackClientMemory() : CvTrackRunCount("client_memory")
{
    public string? ClientMemory { set => Carrier.Realm = value; }
}

public sealed class CvTrackClientModel() : CvTrackRunCount("client_model")
{
    public string? Model { set => Carrier.Realm = value; }
}

public sealed class CvTrackClientModelVersion() : CvTrackRunCount("client_model_version")
{
    public string? ClientModelVersion { set => Carrier.Realm = value; }
}

public sealed class CvTrackClientNetworkCarrier() : CvTrackRunCount("client_network_carrier")
{
    public string? ClientNetworkCarrier { set => Carrier.Realm = value; }
}

public sealed class CvTrackClientNetworkConnection() : CvTrackRunCount("client_network_connection")
{
    public string? ClientNetworkConnection { set => Carrier.Realm = value; }
}

public sealed class CvTrackClientOsVersion() : CvTrackRunCount("client_os_version", "1.0.2")
{
    public string? ClientOs { set => Carrier.Realm = value; }
    public string? ClientOsVersion { set => Carrier.Sector = value; }
}

public sealed class CvTrackClientPlatform() : CvTrackRunCount("client_platform")
{
    public string? ClientPlatform { set => Carrier.Realm = value; }
}

public sealed class CvTrackDeviceId() : CvTrackRunCount("device_id")
{
    public string? DeviceId { set => Carrier.Realm = value; }
}

public sealed class CvTrackDeviceLocale()
    : CvTrackEvent<CvTrackCount>(new("count.device_locale", "1.0.0")
    {
        Counter = "locale",
        Sector = "device_platform_lang",
    })
{
    public string? DeviceLang { set => Carrier.Realm = value; }
}

public sealed class CvTrackTimeZone() : CvTrackRunCount("time_zone")
{
    public string? TimeZone { set => Carrier.Realm = value; }
}

public sealed class CvTrackPackageVersion()
    : CvTrackRunCount("package_version", "1.0.1", counter: "count.package_version")
{
    public enum ESdkType { [Wire("cvk")] Cvk, [Wire("sdk_3p")] Sdk3p }

    public ESdkType SdkType { set => Carrier.Family = value.ToWire(); }
    public string? PackageName { set => Carrier.Variety = value; }
    public string? PackageVersion { set => Carrier.Sector = value; }
    public string? Language { set => Carrier.Class = value; }
}

public sealed class CvTrackGoogleAid() : CvTrackRunCount("google_aid")
{
    public string? GoogleAid { set => Carrier.Realm = value; }
}
