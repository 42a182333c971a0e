using static Corvane.Runtime.DeviceInfoConstants;

namespace Corvane.Tracking;

/// <summary>What the first minute of every run reports about the program and the device.</summary>
static class AppLoadMetadata
{
    public static IEnumerable<CvTrackCount> Describe(DeviceInfoBase device, string appVersion)
    {
        yield return new("count.package_version", "1.0.1")
        {
            Counter = "count.package_version", Class = TrackHeartbeat.KitLanguage, Family = "cvk", Variety = "track", Sector = PackageInfo.PackageVersion,
        };
        yield return Tell("client_build_version", appVersion);
        if (device.OperatingSystemVersion is { } system)
            yield return new("count.client_os_version", "1.0.2") { Counter = "client_os_version", Realm = device.OperatingSystem, Sector = system.ToString() };
        yield return Tell("client_platform", device.Platform.ToString().ToLowerInvariant());
        yield return Tell("device_id", device.DeviceUniqueIdentifier);
        yield return Tell("client_make", device.Manufacturer.ToLowerInvariant());
        yield return Tell("client_model_version", device.DeviceModel);
        yield return Tell("client_network_carrier", device.CarrierName);
        yield return Tell("client_network_connection", device.ConnectionType);
    }

    public static IEnumerable<CvTrackCount> DescribeMore(DeviceInfoBase device)
    {
        if (IsKnown(device.TimeZone)) yield return Tell("time_zone", device.TimeZone);
        if (IsKnown(device.PreferredLanguage))
            yield return new("count.device_locale", "1.0.0") { Counter = "locale", Sector = "device_platform_lang", Realm = device.PreferredLanguage.Replace('-', '_') };
        foreach (var hardware in DescribeHardware(device)) yield return hardware;
        yield return Tell("google_aid", device.GoogleAdvertisingId);
    }

    static IEnumerable<CvTrackCount> DescribeHardware(DeviceInfoBase device)
    {
        yield return Tell("device_cpu_profile", device.CPUArchitectureName, device.CPUManufacturerName, variety: device.CPUProcessorName,
            clazz: ToText(device.CPUMaxClockSpeedInMhz), value: device.CPUNumberOfLogicalCores);
        foreach (var (i, memory) in device.PhysicalMemoryInfos.Index())
        {
            var module = Tell("device_ram_profile", ToWire(memory.RamType), memory.RamManufacturerName, variety: memory.RamName, clazz: ToText(memory.RamSize), value: i + 1);
            module.Family = ToText(memory.RamSpeed);
            yield return module;
        }
        yield return DescribeDisplay(device);
        yield return Tell("client_memory", ToText(device.RemainingMemoryMB));
        yield return Tell("client_model", device.DeviceModel is { Length: > 0 } model ? model : UnknownValue);
        yield return Tell("device_gpu_profile", ToWire(device.GPUArchitecture), device.GPUManufacturer, variety: device.GPUName,
            clazz: ToWire(device.GPUMemoryType), value: device.GPUMemorySize);
        yield return Tell("device_gpu_driver", device.GPUDriverVersion, device.GPUManufacturer, variety: device.GPUDriverList);
        yield return Tell("device_graphics_api", device.GraphicsApiVersion, device.GraphicsApiName, variety: device.GraphicsApiFeatureLevel);
        foreach (var kind in device.DeviceControllerInfos.GroupBy(controller => controller.DeviceControllerType).OrderBy(kind => kind.Key))
        {
            yield return new("count.device_controller", "1.0.0")
            {
                Counter = "device_controller",
                Attribute = kind.Key switch
                {
                    DeviceControllerType.Touch or DeviceControllerType.Mouse or DeviceControllerType.Keyboard => ToWire(kind.Key),
                    DeviceControllerType.GameController => "controller",
                    _ => "other",
                },
                Sector = string.Join('_', kind.Select(controller => controller.ApiMethod).Where(method => method.Length > 0).Distinct()) is { Length: > 0 } methods ? methods : null,
                Variety = string.Join('_', kind.Select(controller => controller.DeviceControllerName)),
            };
        }
        yield return new("count.device_audio", "1.0.0")
        {
            Counter = "device_audio", Realm = device.AudioPrimaryOutputDevice, Sector = device.AudioPrimaryInputDevice,
            Class = device.AudioPrimaryOutputChannels, Variety = string.Join(", ", device.AudioDevices),
        };
        foreach (var (i, storage) in device.DeviceStorageInfos.Index())
        {
            yield return new("count.device_storage_profile", "1.0.0")
            {
                Counter = "device_storage_profile", Realm = storage.IsExternalStorage ? "external" : "internal", Attribute = ToText(device.DeviceStorageInfos.Count),
                Sector = storage.RemainingSizeInBytes, Class = storage.TotalSizeInBytes, Value = i + 1,
            };
        }
    }

    static CvTrackCount DescribeDisplay(DeviceInfoBase device)
    {
        var notch = device.MainDisplayNotchFrame;
        return new("count.device_display", "1.0.0")
        {
            Counter = "device_display",
            Realm = ToSize(device.MainDisplaySize),
            Attribute = ToText(device.DisplayCount),
            Sector = ToSize(device.VirtualScreenSize),
            Class = notch is { Width: > 0, Height: > 0 } ? $"{(int)notch.X}_{(int)notch.Y}_{(int)notch.Width}_{(int)notch.Height}" : "no_notch",
            Family = StringUtil.ToStringInvariant(device.MainDisplayPhysicalSize.Length(), "F1"),
            Variety = ToText((int)device.MainDisplayDpi),
            Value = device.MainDisplayRefreshRate,
        };
    }

    public static CvTrackCount Tell(string counter, string? realm = null, string? attribute = null, string? clazz = null, string? variety = null, long? value = null) =>
        new("count." + counter, "1.0.0") { Counter = counter, Realm = realm, Attribute = attribute, Class = clazz, Variety = variety, Value = value };

    static bool IsKnown(string fact) => fact is not ("" or UnknownValue);
    static string ToText(object number) => StringUtil.ToStringInvariant(number);
    static string ToSize(Vector2 size) => $"{ToText(size.X)}x{ToText(size.Y)}";

    static string ToWire(Enum kind) => kind.ToString() switch
    {
        "NoValue" => "unknown",
        "A8514" => "a_8514",
        "LinearFrameBuffer" => "linear_frame_buffer",
        "PC98" => "pc_98",
        "EDORAM" => "edo_ram",
        "BurstSynchronousDRAM" => "burst_synchronous_dram",
        "PipelinedBurstSRAM" => "pipelined_burst_sram",
        "RAM3D" => "ram_3d",
        "SynchronousDRAM" => "synchronous",
        "CacheDRAM" => "cache",
        "DDR2FBDIMM" => "ddr2_fb_dimm",
        var name => name.ToLowerInvariant(),
    };
}
