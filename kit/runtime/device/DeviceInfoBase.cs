using System.Globalization;
using static Corvane.Runtime.DeviceInfoConstants;

namespace Corvane.Runtime;

/// <summary>Everything that is known of the device. What a device does not override is not known.</summary>
public abstract class DeviceInfoBase
{
    readonly Lazy<string> identifier = new(() => Guid.NewGuid().ToString());

    /// <summary>Called once, before any fact is read.</summary>
    public virtual void Initialize() { }

    /// <summary>The folder whose files survive a restart; empty when there is none.</summary>
    public virtual string PersistentDataPath => "";

    /// <summary>Tells one installation from another.</summary>
    public virtual string DeviceUniqueIdentifier => identifier.Value;
    public virtual string UserAgent => UnknownValue;

    public virtual string LocaleCode => CultureInfo.CurrentCulture.Name is { Length: > 0 } name ? name : "en-US";
    public virtual string PreferredLanguage => LocaleCode;
    public virtual string TimeZone => TimeZoneInfo.Local.Id is { Length: > 0 } id and not "Local" ? id : UnknownValue;

    public virtual FormFactor FormFactor => FormFactor.Unknown;
    public virtual ClientId ClientId =>
        FormFactor == FormFactor.Tablet ? ClientId.AndroidTablet : ClientId.AndroidPhone;
    public ClientId GetClientId() => ClientId;
    public virtual Platform Platform => Platform.Unknown;
    public virtual string OperatingSystem => UnknownValue;
    public virtual Version? OperatingSystemVersion => null;
    public virtual string Manufacturer => UnknownValue;
    public virtual string DeviceModel => UnknownValue;
    public virtual string DeviceName => UnknownValue;

    public virtual TriState AreRemoteNotificationsEnabled => TriState.Unknown;
    public virtual TriState AreNotificationsDisplayed => TriState.Unknown;
    public virtual TriState IsAdTrackingEnabled => TriState.Unknown;
    public virtual string AndroidId => UnknownValue;
    public virtual string GoogleAdvertisingId => UnknownValue;
    public virtual string GoogleAppSetId => UnknownValue;
    public virtual string CarrierName => UnknownValue;
    public virtual string ConnectionType => UnknownValue;

    // In megabytes
    public virtual double DeviceMemoryMB => 0;
    public virtual double CurrentMemoryMB => 0;
    public virtual double RemainingMemoryMB => -1;
    public virtual PhysicalMemoryInfo[] PhysicalMemoryInfos => [];
    public virtual MemoryUtilizationInfo MemoryUtilizationInfo => new();

    public virtual string CPUManufacturerName => UnknownValue;
    public virtual string CPUArchitectureName => UnknownValue;
    public virtual string CPUProcessorName => UnknownValue;
    public virtual int CPUMaxClockSpeedInMhz => 0;
    public virtual int CPUNumberOfPhysicalCores => 0;
    public virtual int CPUNumberOfLogicalCores => 0;

    /// <summary>-1 when it is not measured.</summary>
    public virtual Task<int> CPULoadPercentage() => Task.FromResult(-1);

    public virtual string GPUManufacturer => UnknownValue;
    public virtual string GPUName => UnknownValue;
    public virtual GPUArchitecture GPUArchitecture => GPUArchitecture.Unknown;
    public virtual int GPUMemorySize => 0;
    public virtual GPUMemoryType GPUMemoryType => GPUMemoryType.Unknown;
    public virtual string GPUDriverVersion => UnknownValue;
    public virtual string GPUDriverList => UnknownValue;
    public virtual string GraphicsApiName => UnknownValue;
    public virtual string GraphicsApiVersion => UnknownValue;
    public virtual string GraphicsApiFeatureLevel => UnknownValue;

    public virtual IReadOnlyList<string> AudioDevices => [];
    public virtual string AudioPrimaryInputDevice => UnknownValue;
    public virtual string AudioPrimaryOutputDevice => UnknownValue;
    public virtual string AudioPrimaryOutputChannels => UnknownValue;

    // In pixels, but for the physical size, which is in inches
    public virtual int ScreenWidth => 0;
    public virtual int ScreenHeight => 0;
    public virtual double ScreenDpi => 0;
    public virtual int DisplayCount => 0;
    public virtual Size VirtualScreenSize => MainDisplaySize;
    public virtual Size MainDisplaySize => default;
    public virtual Size MainDisplayPhysicalSize => MainDisplayDpi is > 0 and var dpi
        ? new(MainDisplaySize.Width / dpi, MainDisplaySize.Height / dpi)
        : default;
    public virtual Rect MainDisplayNotchFrame => default;
    public virtual float MainDisplayDpi => 0;
    public virtual int MainDisplayRefreshRate => 0;

    public virtual int DeviceBatteryLevelPercentage => 0;
    public virtual PowerMode DevicePowerMode => PowerMode.Unknown;
    public virtual BatteryChargingStatus DeviceBatteryChargingStatus => BatteryChargingStatus.Unknown;
    public virtual float TemperatureInCelsius => 0;
    public virtual ThermalState ThermalState => ThermalState.Unknown;

    public virtual IReadOnlyList<DeviceStorageInfo> DeviceStorageInfos => [];
    public virtual DeviceControllerInfo[] DeviceControllerInfos => [];
}

/// <summary>A device of which nothing is known.</summary>
public sealed class DeviceInfoDefault : DeviceInfoBase;
