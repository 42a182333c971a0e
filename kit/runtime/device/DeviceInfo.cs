namespace Corvane.Runtime;

/// <summary>The device, for whoever has no container at hand.</summary>
public static class DeviceInfo
{
    static DeviceInfoBase? instance;

    public static DeviceInfoBase Instance => instance ??= Build();

    /// <summary>To be called on the main thread.</summary>
    public static DeviceInfoBase Build() => new DeviceInfoCacheDecorator(new DeviceInfoDesktop());

    public static void InitializeWithCustomImplementation(DeviceInfoBase newValue)
    {
        if (Preconditions.NotNull(newValue, "newValue"))
            instance = newValue;
    }

    /// <summary>Makes the next reader ask the device anew.</summary>
    public static void Reset() => instance = null;
}

/// <summary>The device as a service of the container.</summary>
public sealed class DeviceInformation(DeviceInfoBase deviceInfo)
{
    public static DeviceInformation Get(Cvk? container) => container?.Get<DeviceInformation>() ?? new(DeviceInfo.Instance);

    public DeviceInfoBase BaseInstance => deviceInfo;

    public string PersistentDataPath => deviceInfo.PersistentDataPath;
    public TriState AreRemoteNotificationsEnabled => deviceInfo.AreRemoteNotificationsEnabled;
    public TriState AreNotificationsDisplayed => deviceInfo.AreNotificationsDisplayed;
    public string CarrierName => deviceInfo.CarrierName;
    public string ConnectionType => deviceInfo.ConnectionType;
    public TriState IsAdTrackingEnabled => deviceInfo.IsAdTrackingEnabled;
    public string AndroidId => deviceInfo.AndroidId;
    public string GoogleAdvertisingId => deviceInfo.GoogleAdvertisingId;
    public string GoogleAppSetId => deviceInfo.GoogleAppSetId;
    public string LocaleCode => deviceInfo.LocaleCode;
    public string PreferredLanguage => deviceInfo.PreferredLanguage;
    public string TimeZone => deviceInfo.TimeZone;
    public FormFactor FormFactor => deviceInfo.FormFactor;
    public ClientId ClientId => deviceInfo.ClientId;
    public ClientId GetClientId() => deviceInfo.GetClientId();
    public string OperatingSystem => deviceInfo.OperatingSystem;
    public Version? OperatingSystemVersion => deviceInfo.OperatingSystemVersion;
    public Platform Platform => deviceInfo.Platform;
    public string Manufacturer => deviceInfo.Manufacturer;
    public string DeviceModel => deviceInfo.DeviceModel;
    public string DeviceUniqueIdentifier => deviceInfo.DeviceUniqueIdentifier;
    public string DeviceName => deviceInfo.DeviceName;
    public double DeviceMemoryMB => deviceInfo.DeviceMemoryMB;
    public double CurrentMemoryMB => deviceInfo.CurrentMemoryMB;
    public double RemainingMemoryMB => deviceInfo.RemainingMemoryMB;
    public int ScreenHeight => deviceInfo.ScreenHeight;
    public int ScreenWidth => deviceInfo.ScreenWidth;
    public double ScreenDpi => deviceInfo.ScreenDpi;
}

public sealed class CvkDependencyCorePlatform : Cvk.Dependency
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => DeviceInfo.Build());
        builder.AddDecorator<DeviceInfoBase>((_, device) =>
        {
            DeviceInfo.InitializeWithCustomImplementation(device);
            return device;
        });
        builder.SetFactory(init => new DeviceInformation(init.Get<DeviceInfoBase>()));
    }
}
