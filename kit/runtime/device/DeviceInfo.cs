namespace Corvane.Runtime;

/// <summary>The device, for whoever has no container at hand.</summary>
public static class DeviceInfo
{
    public const string UnknownValue = DeviceInfoConstants.UnknownValue;
    public const string ZeroedIDFA = DeviceInfoConstants.ZeroedIDFA;

    static DeviceInfoBase? instance;

    public static DeviceInfoBase Instance => instance ??= CreateDefault();

    public static string PersistentDataPath => Instance.PersistentDataPath;
    public static string DeviceUniqueIdentifier => Instance.DeviceUniqueIdentifier;
    public static string LocaleCode => Instance.LocaleCode;
    public static string PreferredLanguage => Instance.PreferredLanguage;
    public static string TimeZone => Instance.TimeZone;
    public static FormFactor FormFactor => Instance.FormFactor;
    public static ClientId ClientId => Instance.ClientId;
    public static ClientId GetClientId() => Instance.GetClientId();
    public static Platform Platform => Instance.Platform;
    public static string OperatingSystem => Instance.OperatingSystem;
    public static Version? OperatingSystemVersion => Instance.OperatingSystemVersion;
    public static string Manufacturer => Instance.Manufacturer;
    public static string DeviceModel => Instance.DeviceModel;
    public static string DeviceName => Instance.DeviceName;
    public static TriState AreRemoteNotificationsEnabled => Instance.AreRemoteNotificationsEnabled;
    public static TriState AreNotificationsDisplayed => Instance.AreNotificationsDisplayed;
    public static TriState IsAdTrackingEnabled => Instance.IsAdTrackingEnabled;
    public static string AndroidId => Instance.AndroidId;
    public static string GoogleAdvertisingId => Instance.GoogleAdvertisingId;
    public static string CarrierName => Instance.CarrierName;
    public static string ConnectionType => Instance.ConnectionType;
    public static double DeviceMemoryMB => Instance.DeviceMemoryMB;
    public static double CurrentMemoryMB => Instance.CurrentMemoryMB;
    public static double RemainingMemoryMB => Instance.RemainingMemoryMB;
    public static int ScreenWidth => Instance.ScreenWidth;
    public static int ScreenHeight => Instance.ScreenHeight;
    public static double ScreenDpi => Instance.ScreenDpi;

    public static int CacheScreenWidth() => ScreenWidth;
    public static int CacheScreenHeight() => ScreenHeight;
    public static double CacheScreenDPI() => ScreenDpi;

    /// <summary>To be called on the main thread.</summary>
    public static DeviceInfoBase CreateDefault() => new DeviceInfoBuilder().BuildCaching();

    public static void InitializeWithCustomImplementation(DeviceInfoBase newValue)
    {
        if (Preconditions.NotNull(newValue, "newValue"))
            instance = newValue;
    }

    /// <summary>Makes the next reader ask the device anew.</summary>
    public static void Reset() => instance = null;

    // These have no effect: the instance has the only cache, and any thread may read it.
    public static void ClearCache() { }
    public static void InitCachedValues() { }
    public static void MarkAuthoritativeThread() { }
    public static bool? OverrideIsTablet { get => null; set { } }
    public static DeviceInfoCache CacheInstance => new();
}

/// <summary>The facts that cannot change, as they are before anybody has asked.</summary>
public sealed record DeviceInfoCache(
    string? PersistentDataPath = null, string? CarrierName = null, string? AndroidId = null,
    FormFactor FormFactor = FormFactor.NoValue, ClientId ClientId = ClientId.NoValue,
    string? OperatingSystem = null, Version? OperatingSystemVersion = null, Platform Platform = Platform.NoValue,
    string? Manufacturer = null, string? DeviceModel = null, string? DeviceUniqueIdentifier = null,
    float DeviceMemoryMB = -1, double ScreenDPI = 0, int ScreenWidth = 0, int ScreenHeight = 0);

/// <summary>The device as a service of the container.</summary>
public sealed class DeviceInformation(DeviceInfoBase deviceInfo) : DeviceInfoWrapper(deviceInfo)
{
    public static DeviceInformation Get(Cvk? container) =>
        container?.Get<DeviceInformation>() ?? new(DeviceInfo.Instance);

    public DeviceInfoBase BaseInstance => Wrapped;

    public int CacheScreenWidth() => ScreenWidth;
    public int CacheScreenHeight() => ScreenHeight;
    public double CacheScreenDPI() => ScreenDpi;

    /// <summary>Also for whoever has no container.</summary>
    public void InitializeWithCustomImplementation(DeviceInfoBase newValue)
    {
        DeviceInfo.InitializeWithCustomImplementation(newValue);
        Wrapped = newValue ?? Wrapped;
    }

    public void Reset() => DeviceInfo.Reset();
    public void ClearCache() => DeviceInfo.ClearCache();
    public void InitCachedValues() => DeviceInfo.InitCachedValues();
    public bool? OverrideIsTablet { get => DeviceInfo.OverrideIsTablet; set => DeviceInfo.OverrideIsTablet = value; }
}

public sealed class CvkDependencyCorePlatform : Cvk.Dependency
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => DeviceInfo.CreateDefault());
        builder.AddDecorator<DeviceInfoBase>((_, device) =>
        {
            DeviceInfo.InitializeWithCustomImplementation(device);
            return device;
        });
        builder.SetFactory(init => new DeviceInformation(init.Get<DeviceInfoBase>()));
    }
}
