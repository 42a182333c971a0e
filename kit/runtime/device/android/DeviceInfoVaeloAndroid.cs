using static Corvane.Runtime.DeviceInfoConstants;

namespace Corvane.Runtime;

/// <summary>A phone: each fact is a call into Java, made anew whenever it is read. Failures there are thrown.</summary>
public sealed partial class DeviceInfoVaeloAndroid(IJavaBridge java) : DeviceInfoVaeloCommon
{
    public DeviceInfoVaeloAndroid() : this(new DesktopJavaBridge()) { }

    public override string LocaleCode => ReadPlain("LocaleCode");
    public override string OperatingSystem => ReadPlain("OperatingSystem");
    public override string Manufacturer => ReadPlain("Manufacturer");
    public override string DeviceModel => ReadPlain("DeviceModel");
    public override string TimeZone => ReadPlain("TimeZone") is { Length: > 0 } zone ? zone : UnknownValue;

    public override string CarrierName => Read<string>("CarrierName");
    public override string ConnectionType => Read<string>("ConnectionType");
    public override string AndroidId => Read<string>("AndroidId");
    public override string DeviceName => Read<string>("DeviceName");
    public override string CPUManufacturerName => Read<string>("CPUManufacturerName");
    public override string CPUArchitectureName => Read<string>("CPUArchitectureName");
    public override string CPUProcessorName => Read<string>("CPUProcessorName");
    public override string AudioPrimaryInputDevice => Read<string>("GetPrimaryAudioInputDevice");
    public override string AudioPrimaryOutputDevice => Read<string>("GetPrimaryAudioOutputDevice");
    public override string AudioPrimaryOutputChannels => Read<string>("GetPrimaryAudioOutputChannels");
    public override IReadOnlyList<string> AudioDevices => Read<string>("AudioDeviceNames").Split(';');

    public override double DeviceMemoryMB => Read<double>("DeviceMemoryMB");
    public override double CurrentMemoryMB => Read<double>("CurrentMemoryMB");
    public override double RemainingMemoryMB => Read<double>("RemainingMemoryMB");
    public override double ScreenDpi => Read<double>("ScreenDpi");
    public override int ScreenWidth => (int)Read<double>("ScreenWidth");
    public override int ScreenHeight => (int)Read<double>("ScreenHeight");
    public override int CPUMaxClockSpeedInMhz => (int)Read<double>("CPUMaxClockSpeedInMhz");
    public override int CPUNumberOfLogicalCores => (int)Read<double>("CPUNumberOfLogicalCores");
    public override int DeviceBatteryLevelPercentage => (int)Read<double>("RemainingBatteryPercentage");
    public override float TemperatureInCelsius => (float)Read<double>("BatteryTemperatureInCelsius");
    public override int DisplayCount =>
        (int)Read<double>("DisplayCount") is > 0 and var count ? count : base.DisplayCount;

    public override Size MainDisplaySize =>
        ReadNumbers("MainDisplaySize") is [{ } width, { } height] ? new(width, height) : default;

    public override Rect MainDisplayNotchFrame =>
        ReadNumbers("MainDisplayNotchFrame") is [{ } x, { } y, { } width, { } height]
            ? new(x, y, width, height)
            : default;

    public override TriState AreRemoteNotificationsEnabled => ToTriState(Read<bool>("AreRemoteNotificationsEnabled"));

    public override TriState AreNotificationsDisplayed =>
        Read<string?>("AreNotificationsDisplayed")?.ToLowerInvariant() switch
        {
            "true" => TriState.True,
            "false" => TriState.False,
            _ => TriState.Unknown,
        };

    public override FormFactor FormFactor => Read<bool>("IsTablet") ? FormFactor.Tablet : FormFactor.Phone;
    public override ClientId ClientId => IsAmazon ? ClientId.Kindle : base.ClientId;
    public override Platform Platform => IsAmazon ? Platform.Amazon : Platform.Android;

    bool IsAmazon => Manufacturer.Contains("amazon", StringComparison.OrdinalIgnoreCase);

    public override Version? OperatingSystemVersion
    {
        get
        {
            const string prefix = "Android OS ";
            var system = OperatingSystem;
            var number = system.StartsWith(prefix, StringComparison.Ordinal) ? system[prefix.Length..] : "";
            if (StringUtil.TryParseInvariant(number, out int _))
                number += ".0";
            if (Version.TryParse(number.Replace(',', '.'), out var version))
                return version;
            Log<DeviceInfoVaeloAndroid>.Error("Failed to parse Android version: " + system);
            return null;
        }
    }

    public override PowerMode DevicePowerMode => (int)Read<double>("IsPowerSaveMode") switch
    {
        -1 => PowerMode.Unknown,
        1 => PowerMode.PowerSaver,
        _ => PowerMode.Balanced,
    };

    public override BatteryChargingStatus DeviceBatteryChargingStatus => Read<double>("ChargingMode") switch
    {
        > 0 => BatteryChargingStatus.Charging,
        0 => BatteryChargingStatus.Discharging,
        _ => BatteryChargingStatus.Unknown,
    };

    public override ThermalState ThermalState => (int)Read<double>("ThermalState") switch
    {
        -1 => ThermalState.Unknown,
        0 => ThermalState.AndroidNone,
        1 => ThermalState.AndroidLight,
        2 => ThermalState.AndroidModerate,
        3 => ThermalState.AndroidSevere,
        4 => ThermalState.AndroidCritical,
        5 => ThermalState.AndroidEmergency,
        6 => ThermalState.AndroidShutdown,
        _ => ThermalState.Other,
    };

    public override IReadOnlyList<DeviceStorageInfo> DeviceStorageInfos =>
        Json.Deserialize(Read<string?>("GetDeviceStorageInfos")) is List<object?> volumes
            ? volumes.ConvertAll(ToStorage)
            : [];

    static DeviceStorageInfo ToStorage(object? element)
    {
        var volume = element as JsonObject ?? throw new FormatException("A storage volume is not an object.");
        return new(
            volume.GetString("FreeSizeInBytes", UnknownValue),
            volume.GetString("TotalSizeInBytes", UnknownValue),
            StringUtil.TryParseInvariant(volume.GetString("IsExternal", null), out decimal external) && external > 0);
    }

    float?[] ReadNumbers(string key) =>
        [.. (Read<string?>(key) ?? "").Split(':').Select(ToNumber)];

    static float? ToNumber(string text) => StringUtil.TryParseInvariant(text, out float number) ? number : null;

    static TriState ToTriState(bool value) => value ? TriState.True : TriState.False;
}
