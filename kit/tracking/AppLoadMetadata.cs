/*
 * Turns what is known of the device and the program into tracking events. Describe yields the
 * shorter list of versions, platform and identity; DescribeMore yields the longer one of hardware,
 * screen, controllers and storage, with helpers for the larger events. Both are iterators, so
 * device is read while the caller enumerates, and read again if the caller does so twice. The
 * helpers keep no state: they write numbers through ToText and carry values from one enumeration
 * to another through Namesake.
 */
using static Corvane.Runtime.DeviceInfoConstants;
using static Corvane.Tracking.CvTrackDeviceController;
using static Corvane.Tracking.CvTrackDeviceStorageProfile;
using RamArchitecture = Corvane.Tracking.CvTrackDeviceRamProfile.EArchitecture;

namespace Corvane.Tracking;

/// <summary>What the first minute of every run reports about the program and the device.</summary>
static class AppLoadMetadata
{
    /// <summary>
    /// Nothing runs before the caller enumerates, so an exception from a later property comes only
    /// after the earlier events have been handed out.
    /// </summary>
    public static IEnumerable<CvTrackEvent> Describe(DeviceInfoBase device, string appVersion)
    {
        yield return new CvTrackPackageVersion
        {
            PackageName = "track",
            PackageVersion = PackageInfo.PackageVersion,
            Language = TrackHeartbeat.KitLanguage,
            SdkType = CvTrackPackageVersion.ESdkType.Cvk,
        };
        yield return new CvTrackClientBuildVersion { ClientBuildVersion = appVersion };
        // Without a version there is no event at all, whereas the other events here are yielded in
        // any case.
        if (device.OperatingSystemVersion?.ToString() is { } system)
            yield return new CvTrackClientOsVersion { ClientOs = device.OperatingSystem, ClientOsVersion = system };
        yield return new CvTrackClientPlatform { ClientPlatform = device.Platform.ToString().ToLowerInvariant() };
        yield return new CvTrackDeviceId { DeviceId = device.DeviceUniqueIdentifier };
        yield return new CvTrackClientMake { ClientMake = device.Manufacturer.ToLowerInvariant() };
        yield return new CvTrackClientModelVersion { ClientModelVersion = device.DeviceModel };
        yield return new CvTrackClientNetworkCarrier { ClientNetworkCarrier = device.CarrierName };
        yield return new CvTrackClientNetworkConnection { ClientNetworkConnection = device.ConnectionType };
    }

    public static IEnumerable<CvTrackEvent> DescribeMore(DeviceInfoBase device)
    {
        if (IsKnown(device.TimeZone)) yield return new CvTrackTimeZone { TimeZone = device.TimeZone };
        // A tag such as en-US goes out as en_US. An empty or unknown language gives no event.
        if (IsKnown(device.PreferredLanguage))
            yield return new CvTrackDeviceLocale { DeviceLang = device.PreferredLanguage.Replace('-', '_') };
        yield return DescribeProcessor(device);
        // Index counts from 0 but positions are reported from 1, for the storages below as well.
        foreach (var (i, memory) in device.PhysicalMemoryInfos.Index()) yield return DescribeMemory(memory, i + 1);
        yield return DescribeDisplay(device);
        yield return new CvTrackClientMemory { ClientMemory = ToText(device.RemainingMemoryMB) };
        // An empty model becomes UnknownValue here, while Describe passes DeviceModel on
        // unchanged.
        var model = string.IsNullOrEmpty(device.DeviceModel) ? UnknownValue : device.DeviceModel;
        yield return new CvTrackClientModel { Model = model };
        foreach (var graphics in DescribeGraphics(device)) yield return graphics;
        // One event for each type of controller, not for each controller. Sorting by type keeps
        // the order of the events independent of the order in which the device lists its
        // controllers.
        var kinds = device.DeviceControllerInfos.GroupBy(controller => controller.DeviceControllerType);
        foreach (var kind in kinds.OrderBy(kind => kind.Key)) yield return DescribeControllers(kind);
        yield return DescribeAudio(device);
        foreach (var (i, storage) in device.DeviceStorageInfos.Index())
            yield return DescribeStorage(storage, i + 1, device.DeviceStorageInfos.Count);
        yield return new CvTrackGoogleAid { GoogleAid = device.GoogleAdvertisingId };
    }

    static CvTrackDeviceCpuProfile DescribeProcessor(DeviceInfoBase device) => new()
    {
        Brand = device.CPUManufacturerName,
        Architecture = device.CPUArchitectureName,
        Name = device.CPUProcessorName,
        MaxClockSpeedMegaHertz = ToText(device.CPUMaxClockSpeedInMhz),
        NumberLogicalProcessors = device.CPUNumberOfLogicalCores,
    };

    /// <summary>
    /// The two types named in the switch are spelt differently in the two enumerations,
    /// SynchronousDRAM against Synchronous, so a match by name would miss them. The others go
    /// through Namesake.
    /// </summary>
    static CvTrackDeviceRamProfile DescribeMemory(PhysicalMemoryInfo memory, int position) => new()
    {
        RelativePosition = position,
        Brand = memory.RamManufacturerName,
        Name = memory.RamName,
        Architecture = memory.RamType switch
        {
            MemoryType.SynchronousDRAM => RamArchitecture.Synchronous,
            MemoryType.CacheDRAM => RamArchitecture.Cache,
            var type => Namesake<RamArchitecture>(type),
        },
        CapacityBytes = ToText(memory.RamSize),
        Speed = ToText(memory.RamSpeed),
    };

    /// <summary>
    /// The casts to int cut off the fraction, so a density of 95.9 becomes 95. ScreenSizePixels is
    /// given the diagonal of the physical size with one decimal: 3 by 4 gives 5.0. A notch counts
    /// only when its width and height are both above zero, and is written as x, y, width and
    /// height, for example 100_0_200_30.
    /// </summary>
    static CvTrackDeviceDisplay DescribeDisplay(DeviceInfoBase device) => new()
    {
        DisplayCount = ToText(device.DisplayCount),
        VirtualScreenDimensionsPixels = ToSize(device.VirtualScreenSize),
        PixelsPrimaryDisplay = ToSize(device.MainDisplaySize),
        ScreenSizePixels = StringUtil.ToStringInvariant(Diagonal(device.MainDisplayPhysicalSize), "F1"),
        ScreenDensityPPI = ToText((int)device.MainDisplayDpi),
        RefreshRateHertz = device.MainDisplayRefreshRate,
        NotchSizePixels = device.MainDisplayNotchFrame is { Width: > 0, Height: > 0 } notch
            ? $"{(int)notch.X}_{(int)notch.Y}_{(int)notch.Width}_{(int)notch.Height}"
            : "no_notch",
    };

    static CvTrackEvent[] DescribeGraphics(DeviceInfoBase device) =>
    [
        new CvTrackDeviceGpuProfile
        {
            // Namesake compares names without regard to case and ignores the numbers behind them,
            // so the two enumerations may be numbered differently. A value with no name or no
            // match falls back to the member spelt exactly as UnknownValue; each target
            // enumeration must have one, or Enum.Parse throws.
            Architecture = Namesake<CvTrackDeviceGpuProfile.EArchitecture>(device.GPUArchitecture),
            VideoMemoryType = Namesake<CvTrackDeviceGpuProfile.EVideoMemoryType>(device.GPUMemoryType),
            Brand = device.GPUManufacturer,
            Name = device.GPUName,
            VideoRamBytes = device.GPUMemorySize,
        },
        new CvTrackDeviceGpuDriver
        {
            Brand = device.GPUManufacturer,
            DriverVersion = device.GPUDriverVersion,
            DisplayDrivers = device.GPUDriverList,
        },
        new CvTrackDeviceGraphicsApi
        {
            GraphicsApiName = device.GraphicsApiName,
            DriverVersionNumber = device.GraphicsApiVersion,
            FeatureLevel = device.GraphicsApiFeatureLevel,
        },
    ];

    static CvTrackDeviceController DescribeControllers(IGrouping<DeviceControllerType, DeviceControllerInfo> kind)
    {
        // Two controllers named a and b that share the method m give "m" once, but the name "a_b",
        // as names are not made distinct. Empty methods are left out, since they would add stray
        // underscores; if none remains, ApiMethod becomes null.
        var methods = string.Join('_', kind.Select(one => one.ApiMethod).Where(method => method != "").Distinct());
        return new()
        {
            ControllerCategory = kind.Key switch
            {
                DeviceControllerType.Touch => EControllerCategory.Touch,
                DeviceControllerType.Mouse => EControllerCategory.Mouse,
                DeviceControllerType.Keyboard => EControllerCategory.Keyboard,
                DeviceControllerType.GameController => EControllerCategory.Controller,
                _ => EControllerCategory.Other,
            },
            ControllerName = string.Join('_', kind.Select(one => one.DeviceControllerName)),
            ApiMethod = methods == "" ? null : methods,
        };
    }

    static CvTrackDeviceAudio DescribeAudio(DeviceInfoBase device) => new()
    {
        DeviceList = string.Join(", ", device.AudioDevices),
        PrimaryInputDevice = device.AudioPrimaryInputDevice,
        PrimaryOutputDevice = device.AudioPrimaryOutputDevice,
        AudioChannel = device.AudioPrimaryOutputChannels,
    };

    /// <summary>
    /// Value tells which storage this is and Attribute how many there are: the second of three
    /// gives 2 and "3".
    /// </summary>
    static CvTrackDeviceStorageProfile DescribeStorage(DeviceStorageInfo storage, int position, int count) => new()
    {
        Value = position,
        Attribute = ToText(count),
        InternalOrExternal = storage.IsExternalStorage ? EInternalOrExternal.External : EInternalOrExternal.Internal,
        TotalSizeBytes = storage.TotalSizeInBytes,
        RemainingSizeBytes = storage.RemainingSizeInBytes,
    };

    static bool IsKnown(string fact) => fact is not ("" or UnknownValue);
    /// <summary>
    /// Invariant, so that the culture of the device does not change how numbers are written.
    /// </summary>
    static string ToText(object number) => StringUtil.ToStringInvariant(number);
    static string ToSize(Size size) => $"{ToText(size.Width)}x{ToText(size.Height)}";
    static float Diagonal(Size size) => float.Hypot(size.Width, size.Height);

    /// <summary>The member that is spelt alike, or else the one for what is not known.</summary>
    static T Namesake<T>(Enum fact) where T : struct, Enum =>
        Enum.TryParse<T>(Enum.GetName(fact.GetType(), fact), ignoreCase: true, out var member)
            ? member
            : Enum.Parse<T>(UnknownValue);
}
