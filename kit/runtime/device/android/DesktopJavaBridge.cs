using static Corvane.Runtime.DeviceInfoConstants;

namespace Corvane.Runtime;

/// <summary>
/// Answers in Java's place with the facts of this computer. It has no Play services and no advertising identifier.
/// One object plays all classes, since no two of their methods share a name.
/// </summary>
public sealed class DesktopJavaBridge : IJavaBridge, IJavaObject
{
    const int ServiceMissing = 1;

    static readonly DeviceInfoDesktop desktop = new();

    /// <summary>By the name of the method; the kit's own go without their common beginning.</summary>
    public Dictionary<string, Func<object?>> Answers { get; } = new()
    {
        ["LocaleCode"] = () => desktop.LocaleCode,
        ["TimeZone"] = () => desktop.TimeZone,
        ["OperatingSystem"] = () => desktop.OperatingSystem,
        ["Manufacturer"] = () => desktop.Manufacturer,
        ["DeviceModel"] = () => desktop.DeviceModel,
        ["DeviceName"] = () => desktop.DeviceName,
        ["CarrierName"] = () => desktop.CarrierName,
        ["ConnectionType"] = () => desktop.ConnectionType,
        ["AndroidId"] = () => desktop.AndroidId,
        ["CPUManufacturerName"] = () => desktop.CPUManufacturerName,
        ["CPUArchitectureName"] = () => desktop.CPUArchitectureName,
        ["CPUProcessorName"] = () => desktop.CPUProcessorName,
        ["CPUMaxClockSpeedInMhz"] = () => desktop.CPUMaxClockSpeedInMhz,
        ["CPUNumberOfLogicalCores"] = () => desktop.CPUNumberOfLogicalCores,
        ["DeviceMemoryMB"] = () => desktop.DeviceMemoryMB,
        ["CurrentMemoryMB"] = () => desktop.CurrentMemoryMB,
        ["RemainingMemoryMB"] = () => desktop.RemainingMemoryMB,
        ["DisplayCount"] = () => desktop.DisplayCount,
        ["ScreenWidth"] = () => desktop.ScreenWidth,
        ["ScreenHeight"] = () => desktop.ScreenHeight,
        ["ScreenDpi"] = () => desktop.ScreenDpi,
        ["MainDisplaySize"] = () => Join(desktop.MainDisplaySize.Width, desktop.MainDisplaySize.Height),
        ["MainDisplayNotchFrame"] = () => Join(desktop.MainDisplayNotchFrame),
        ["IsTablet"] = () => false,
        ["AreRemoteNotificationsEnabled"] = () => false,
        ["AreNotificationsDisplayed"] = () => UnknownValue,
        ["RemainingBatteryPercentage"] = () => desktop.DeviceBatteryLevelPercentage,
        ["ChargingMode"] = () => desktop.DeviceBatteryChargingStatus switch
        {
            BatteryChargingStatus.Charging => 1,
            BatteryChargingStatus.Discharging => 0,
            _ => -1,
        },
        ["IsPowerSaveMode"] = () => -1,
        ["BatteryTemperatureInCelsius"] = () => -1000,
        ["ThermalState"] = () => -1,
        ["AudioDeviceNames"] = () => UnknownValue,
        ["GetPrimaryAudioInputDevice"] = () => UnknownValue,
        ["GetPrimaryAudioOutputDevice"] = () => UnknownValue,
        ["GetPrimaryAudioOutputChannels"] = () => UnknownValue,
        ["GetDeviceStorageInfos"] = DescribeStorage,
        ["getAbsolutePath"] = () => Engine.DataFolder,
        ["isGooglePlayServicesAvailable"] = () => ServiceMissing,
    };

    public string? AdvertisingId { get; init; }

    public IJavaObject GetActivity() => this;
    public IJavaObject GetClass(string name) => this;
    public IJavaObject New(string className) => this;
    public T Get<T>(string field) => throw new MissingFieldException(field);
    public void Dispose() { }

    public T Call<T>(string method, params object[] args)
    {
        if (args is [AdvertisingIdPluginCallback callback])
        {
            callback.onResult(AdvertisingId, isLimitAdTrackingEnabled: AdvertisingId is null);
            return default!;
        }
        var name = method.Replace(DeviceInfoVaeloAndroid.KeyPrefix, "");
        if (typeof(T) != typeof(IJavaObject))
            return (T)Answers[name]()!;
        return (T)(name == method ? this : Ask(Answers[name]));
    }

    static IJavaObject Ask(Func<object?> answer)
    {
        try
        {
            return new JavaResult(answer(), null);
        }
        catch (Exception e)
        {
            return new JavaResult(null, e.Message);
        }
    }

    static string Join(Rect area) => Join(area.X, area.Y, area.Width, area.Height);
    static string Join(params float[] numbers) => string.Join(':', numbers.Select(ConvertInvariant.ToString));

    static string DescribeStorage()
    {
        var drive = new DriveInfo(Engine.DataFolder);
        var volume = new JsonObject
        {
            ["TotalSizeInBytes"] = drive.TotalSize,
            ["FreeSizeInBytes"] = drive.AvailableFreeSpace,
            ["IsExternal"] = drive.DriveType == DriveType.Removable ? 1 : 0,
        };
        return Json.Serialize(new[] { volume });
    }

    sealed class JavaResult(object? value, string? exceptionString) : IJavaObject
    {
        public T Get<T>(string field) => (T)(field switch
        {
            "exceptionString" => exceptionString,
            "stringResult" => value,
            "boolResult" => value is true,
            "doubleResult" => ConvertInvariant.ToDouble(value),
            _ => throw new MissingFieldException(field),
        })!;

        public T Call<T>(string method, params object[] args) => throw new MissingMethodException(method);
        public void Dispose() { }
    }
}
