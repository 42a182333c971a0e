namespace Corvane.Runtime;

/// <summary>Makes the device by the name of its class: unless another is given, that of this platform.</summary>
public sealed class DeviceInfoBuilder(string? className = null)
{
    static string PlatformClassName =>
        (OperatingSystem.IsAndroid() ? typeof(DeviceInfoVaeloAndroid) : typeof(DeviceInfoDesktop)).FullName!;

    /// <summary>A device of which nothing is known when there is no such class.</summary>
    public DeviceInfoBase Build()
    {
        if (!ReflectionHelper.TryResolve<DeviceInfoBase>(className ?? PlatformClassName, out var device))
            device = new DeviceInfoDefault();
        try
        {
            device.Initialize();
        }
        catch (Exception e)
        {
            Log<DeviceInfoBuilder>.Error(e, "DeviceInfoBuilder.Initialize error");
        }
        return device;
    }

    public DeviceInfoBase BuildCaching(DeviceInfoBase? baseInstance = null) =>
        new DeviceInfoCacheDecorator(baseInstance ?? Build(), prePopulateCache: true);
}
