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
public sealed class DeviceInformation(DeviceInfoBase deviceInfo) : DeviceInfoWrapper(deviceInfo)
{
    public static DeviceInformation Get(Cvk? container) => container?.Get<DeviceInformation>() ?? new(DeviceInfo.Instance);

    public DeviceInfoBase BaseInstance { get; } = deviceInfo;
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
