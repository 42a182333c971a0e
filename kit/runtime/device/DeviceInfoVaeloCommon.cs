/*
 * Answers device facts from Engine, Machine and ScreenInfo. The abstract class holds what is
 * common to the platforms, and DeviceInfoVaeloEditor adds processor, memory and screen, and is in
 * turn the base of DeviceInfoDesktop. Facts are worked out at each reading; the one thing written
 * is the device identifier, stored in the preferences. Exceptions and odd values are let through,
 * for DeviceInfoCacheDecorator to replace when it is wrapped around.
 */
using static Corvane.Runtime.DeviceInfoConstants;

namespace Corvane.Runtime;

/// <summary>The facts that the engine knows on every device. To be read on the main thread.</summary>
public abstract class DeviceInfoVaeloCommon : DeviceInfoBase
{
    /// <summary>
    /// Installations find their identifier under this key, so changing it would give each of them a
    /// new one.
    /// </summary>
    const string DeviceIdKey = "Corvane_Core_VaeloUtil_DeviceInfo_DeviceUniqueIdentifierKey";

    static Hardware Hardware => Machine.Hardware;

    public override string PersistentDataPath => Engine.DataFolder;

    /// <summary>Made at the first start and kept in the preferences.</summary>
    public override string DeviceUniqueIdentifier
    {
        get
        {
            if (Engine.Prefs.Has(DeviceIdKey))
                return Engine.Prefs.GetString(DeviceIdKey);
            var identifier = Guid.NewGuid().ToString();
            Engine.Prefs.SetString(DeviceIdKey, identifier);
            // Saved before the identifier is handed out, so that the next start finds the same
            // one.
            Engine.Prefs.Save();
            return identifier;
        }
    }

    public override string UserAgent =>
        $"{Engine.ProductName}/{Engine.AppVersion} @{SystemFamily}; U; {Machine.OperatingSystem}; {Machine.Model}_";

    /// <summary>
    /// The namespace is written out because OperatingSystem alone would mean the inherited text
    /// property.
    /// </summary>
    static string SystemFamily =>
        System.OperatingSystem.IsWindows() ? "Windows"
        : System.OperatingSystem.IsMacOS() ? "MacOSX"
        : System.OperatingSystem.IsLinux() ? "Linux" : "Other";

    /// <summary>
    /// The fraction is cut off, not rounded: 0.505 gives 50. A level of -1 gives -100, which the
    /// cache decorator logs and turns into 0.
    /// </summary>
    public override int DeviceBatteryLevelPercentage => (int)(Hardware.Battery.Level * 100);

    /// <summary>
    /// A full battery counts as charging, and one that is not charging as discharging.
    /// </summary>
    public override BatteryChargingStatus DeviceBatteryChargingStatus => Hardware.Battery.Status switch
    {
        BatteryStatus.Charging or BatteryStatus.Full => BatteryChargingStatus.Charging,
        BatteryStatus.Discharging or BatteryStatus.NotCharging => BatteryChargingStatus.Discharging,
        _ => BatteryChargingStatus.Unknown,
    };

    public override string GPUManufacturer => Hardware.Graphics.Vendor;
    public override string GPUName => Hardware.Graphics.Name;
    public override int GPUMemorySize => Hardware.Graphics.MemoryMegabytes;

    public override string GraphicsApiName => Hardware.Graphics.Api switch
    {
        GraphicsApi.Direct3D11 or GraphicsApi.Direct3D12 or GraphicsApi.XboxOne or GraphicsApi.XboxOneDirect3D12
            or GraphicsApi.GameCoreXboxOne or GraphicsApi.GameCoreXboxSeries => "direct_3d",
        GraphicsApi.OpenGLES2 or GraphicsApi.OpenGLES3 or GraphicsApi.OpenGLCore => "open_gl",
        GraphicsApi.Metal => "metal",
        GraphicsApi.Vulkan => "vulkan",
        GraphicsApi.PlayStation4 or GraphicsApi.PlayStation5 => "playstation",
        GraphicsApi.Switch => "switch",
        _ => UnknownValue,
    };

    /// <summary>
    /// Takes the first word that is a number: "Direct3D 11.0 [level 11.1]" gives "11.0".
    /// </summary>
    public override string GraphicsApiVersion =>
        Hardware.Graphics.Version.Split(' ').FirstOrDefault(IsNumber, UnknownValue);

    /// <summary>
    /// Takes what stands between the first brackets: "Direct3D 11.0 [level 11.1]" gives "level
    /// 11.1". If either bracket is missing, the pattern fails and UnknownValue is returned.
    /// </summary>
    public override string GraphicsApiFeatureLevel =>
        Hardware.Graphics.Version.Split('[', 2) is [_, var rest] && rest.Split(']', 2) is [var level, _]
            ? level
            : UnknownValue;

    static bool IsNumber(string word) => StringUtil.TryParseInvariant(word, out double _);

    public override MemoryUtilizationInfo MemoryUtilizationInfo
    {
        get
        {
            var recorder = new MemoryUtilizationRecorder();
            // Has to come before the reading, since without recorders each counter reads as 0.
            recorder.PerformanceMemoryUtilizationInit();
            var reading = recorder.GetPerformanceMemoryUtilization();
            recorder.PerformanceMemoryUtilizationDispose();
            return reading;
        }
    }

    public override int DisplayCount => Hardware.DisplayCount;
    public override Size MainDisplaySize => new(Hardware.MainDisplay.Width, Hardware.MainDisplay.Height);
    public override float MainDisplayDpi => Hardware.MainDisplay.Dpi;
    public override int MainDisplayRefreshRate => Hardware.MainDisplay.RefreshRate;
    public override Rect MainDisplayNotchFrame => Machine.HiddenAreas.FirstOrDefault();

    public override DeviceControllerInfo[] DeviceControllerInfos => [.. FindControllers()];

    static IEnumerable<DeviceControllerInfo> FindControllers()
    {
        const string method = DeviceInfoApiMethod.VaeloLegacyInputManager;
        if (Hardware.HasMouse)
            yield return new(DeviceControllerType.Mouse, UnknownValue, method);
        if (Hardware.HasTouch)
            yield return new(DeviceControllerType.Touch, UnknownValue, method);
        foreach (var name in Hardware.JoystickNames)
            yield return new(DeviceControllerType.GameController, name, method);
    }
}

/// <summary>The engine on a developer's machine, where it plays a phone.</summary>
public class DeviceInfoVaeloEditor : DeviceInfoVaeloCommon
{
    /// <summary>
    /// A double, so that divisions keep their fraction: 1572864 bytes are 1.5.
    /// </summary>
    protected const double Megabyte = 1 << 20;

    public override Platform Platform => Platform.Android;

    public override string CPUProcessorName => Processor.Name;
    /// <summary>
    /// The first word of the processor's name, so "Acme Chip 5" gives "Acme"; a blank name gives
    /// UnknownValue.
    /// </summary>
    public override string CPUManufacturerName =>
        CPUProcessorName.Split(' ', StringSplitOptions.RemoveEmptyEntries).FirstOrDefault(UnknownValue);
    public override int CPUMaxClockSpeedInMhz => Processor.Megahertz;
    public override int CPUNumberOfLogicalCores => Machine.ProcessorCount;

    public override double DeviceMemoryMB => Machine.MemoryMegabytes;
    /// <summary>
    /// Counts the managed heap only, and false means that no collection is awaited first.
    /// DeviceInfoDesktop reports the working set of the process instead.
    /// </summary>
    public override double CurrentMemoryMB => GC.GetTotalMemory(false) / Megabyte;

    /// <summary>
    /// ScreenInfo catches its own exceptions, so a failure arrives here as 0.
    /// </summary>
    public override int ScreenWidth => ScreenInfo.Width;
    public override int ScreenHeight => ScreenInfo.Height;
    public override double ScreenDpi => ScreenInfo.Dpi;
}
