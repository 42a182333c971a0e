/*
 * Passes each fact on to another device, so that a subclass need override only those it wants to
 * change. Nothing is stored, tested or replaced on the way: the wrapped device is asked at each
 * reading, and its exceptions, nulls and negative numbers reach the caller. Wrappers can be
 * stacked, and can stand inside or around a DeviceInfoCacheDecorator. A fact added to the base
 * class needs a forwarding line here as well, or the wrapped device's answer to it will not come
 * through.
 */
namespace Corvane.Runtime;

/// <summary>Answers as another device does, for whoever wants to change only some of its facts.</summary>
public abstract class DeviceInfoWrapper(DeviceInfoBase wrappedInstance) : DeviceInfoBase
{
    /// <summary>
    /// A subclass may exchange the device at any time, and the next reading goes to the new one. A
    /// DeviceInfoCacheDecorator around this object does not notice the exchange for facts it has
    /// already kept.
    /// </summary>
    protected DeviceInfoBase Wrapped { get; set; } = wrappedInstance;

    public override string PersistentDataPath => Wrapped.PersistentDataPath;

    public override string DeviceUniqueIdentifier => Wrapped.DeviceUniqueIdentifier;
    /// <summary>
    /// Composed by the wrapped device from its own sources, so overriding DeviceModel or
    /// OperatingSystem in a subclass does not alter this text.
    /// </summary>
    public override string UserAgent => Wrapped.UserAgent;

    public override string LocaleCode => Wrapped.LocaleCode;
    public override string PreferredLanguage => Wrapped.PreferredLanguage;
    public override string TimeZone => Wrapped.TimeZone;

    public override FormFactor FormFactor => Wrapped.FormFactor;
    public override ClientId ClientId => Wrapped.ClientId;
    public override Platform Platform => Wrapped.Platform;
    public override string OperatingSystem => Wrapped.OperatingSystem;
    public override Version? OperatingSystemVersion => Wrapped.OperatingSystemVersion;
    public override string Manufacturer => Wrapped.Manufacturer;
    public override string DeviceModel => Wrapped.DeviceModel;
    /// <summary>
    /// Overriding one fact leaves those derived from it unchanged. DeviceInfoDesktop answers
    /// DeviceName with its own DeviceModel, so a subclass that changes only DeviceModel still
    /// reports the old model here.
    /// </summary>
    public override string DeviceName => Wrapped.DeviceName;

    public override TriState AreRemoteNotificationsEnabled => Wrapped.AreRemoteNotificationsEnabled;
    public override TriState AreNotificationsDisplayed => Wrapped.AreNotificationsDisplayed;
    public override TriState IsAdTrackingEnabled => Wrapped.IsAdTrackingEnabled;
    public override string AndroidId => Wrapped.AndroidId;
    public override string GoogleAdvertisingId => Wrapped.GoogleAdvertisingId;
    public override string GoogleAppSetId => Wrapped.GoogleAppSetId;
    public override string CarrierName => Wrapped.CarrierName;
    public override string ConnectionType => Wrapped.ConnectionType;

    public override double DeviceMemoryMB => Wrapped.DeviceMemoryMB;
    public override double CurrentMemoryMB => Wrapped.CurrentMemoryMB;
    /// <summary>
    /// May be negative: DeviceInfoDesktop gives -1 when it does not know the free memory.
    /// </summary>
    public override double RemainingMemoryMB => Wrapped.RemainingMemoryMB;
    /// <summary>
    /// The very array that the wrapped device returns, not a copy, so a caller who changes an
    /// element may change it for others.
    /// </summary>
    public override PhysicalMemoryInfo[] PhysicalMemoryInfos => Wrapped.PhysicalMemoryInfos;
    public override MemoryUtilizationInfo MemoryUtilizationInfo => Wrapped.MemoryUtilizationInfo;

    /// <summary>
    /// DeviceInfoVaeloEditor takes this from its own CPUProcessorName, so a subclass that changes
    /// the processor has to override both.
    /// </summary>
    public override string CPUManufacturerName => Wrapped.CPUManufacturerName;
    public override string CPUArchitectureName => Wrapped.CPUArchitectureName;
    public override string CPUProcessorName => Wrapped.CPUProcessorName;
    public override int CPUMaxClockSpeedInMhz => Wrapped.CPUMaxClockSpeedInMhz;
    public override int CPUNumberOfPhysicalCores => Wrapped.CPUNumberOfPhysicalCores;
    public override int CPUNumberOfLogicalCores => Wrapped.CPUNumberOfLogicalCores;

    /// <summary>
    /// The task is handed on without being awaited. A failure inside it shows when the caller
    /// awaits it, whereas an exception thrown before there is a task comes straight out of this
    /// call.
    /// </summary>
    public override Task<int> CPULoadPercentage() => Wrapped.CPULoadPercentage();

    public override string GPUManufacturer => Wrapped.GPUManufacturer;
    public override string GPUName => Wrapped.GPUName;
    public override GPUArchitecture GPUArchitecture => Wrapped.GPUArchitecture;
    public override int GPUMemorySize => Wrapped.GPUMemorySize;
    public override GPUMemoryType GPUMemoryType => Wrapped.GPUMemoryType;
    public override string GPUDriverVersion => Wrapped.GPUDriverVersion;
    public override string GPUDriverList => Wrapped.GPUDriverList;
    public override string GraphicsApiName => Wrapped.GraphicsApiName;
    public override string GraphicsApiVersion => Wrapped.GraphicsApiVersion;
    public override string GraphicsApiFeatureLevel => Wrapped.GraphicsApiFeatureLevel;

    /// <summary>
    /// Handed on without the copy that DeviceInfoCacheDecorator makes.
    /// </summary>
    public override IReadOnlyList<string> AudioDevices => Wrapped.AudioDevices;
    public override string AudioPrimaryInputDevice => Wrapped.AudioPrimaryInputDevice;
    public override string AudioPrimaryOutputDevice => Wrapped.AudioPrimaryOutputDevice;
    public override string AudioPrimaryOutputChannels => Wrapped.AudioPrimaryOutputChannels;

    public override int ScreenWidth => Wrapped.ScreenWidth;
    public override int ScreenHeight => Wrapped.ScreenHeight;
    public override double ScreenDpi => Wrapped.ScreenDpi;
    public override int DisplayCount => Wrapped.DisplayCount;
    public override Size VirtualScreenSize => Wrapped.VirtualScreenSize;
    public override Size MainDisplaySize => Wrapped.MainDisplaySize;
    public override Size MainDisplayPhysicalSize => Wrapped.MainDisplayPhysicalSize;
    public override Rect MainDisplayNotchFrame => Wrapped.MainDisplayNotchFrame;
    public override float MainDisplayDpi => Wrapped.MainDisplayDpi;
    public override int MainDisplayRefreshRate => Wrapped.MainDisplayRefreshRate;

    public override int DeviceBatteryLevelPercentage => Wrapped.DeviceBatteryLevelPercentage;
    public override PowerMode DevicePowerMode => Wrapped.DevicePowerMode;
    public override BatteryChargingStatus DeviceBatteryChargingStatus => Wrapped.DeviceBatteryChargingStatus;
    public override float TemperatureInCelsius => Wrapped.TemperatureInCelsius;
    public override ThermalState ThermalState => Wrapped.ThermalState;

    public override IReadOnlyList<DeviceStorageInfo> DeviceStorageInfos => Wrapped.DeviceStorageInfos;
    public override DeviceControllerInfo[] DeviceControllerInfos => Wrapped.DeviceControllerInfos;
}
