using System.Runtime.InteropServices;

namespace Corvane.Runtime;

/// <summary>A computer with a window, as the engine knows it.</summary>
sealed class DeviceInfoDesktop : DeviceInfoBase
{
    const string DeviceIdKey = "Corvane_Core_VaeloUtil_DeviceInfo_DeviceUniqueIdentifierKey";
    const double Megabyte = 1 << 20;

    public override string PersistentDataPath => Engine.DataFolder;

    /// <summary>Made at the first start and kept in the preferences.</summary>
    public override string DeviceUniqueIdentifier
    {
        get
        {
            if (Engine.Prefs.Has(DeviceIdKey))
                return Engine.Prefs.GetString(DeviceIdKey);
            var identifier = Guid.NewGuid().ToString();
            try
            {
                Engine.Prefs.SetString(DeviceIdKey, identifier);
                Engine.Prefs.Save();
            }
            catch (PreferencesException e)
            {
                Log<DeviceInfoDesktop>.Error(e, "msg=\"Caught exception\" class=\"DeviceInfoDesktop\" key=\"{0}\" value=\"{1}\"", DeviceIdKey, identifier);
            }
            return identifier;
        }
    }

    public override string UserAgent =>
        $"{Engine.ProductName}/{Engine.AppVersion} @{SystemFamily}; U; {Machine.OperatingSystem}; {Machine.Model}_";

    static string SystemFamily =>
        System.OperatingSystem.IsWindows() ? "Windows" : System.OperatingSystem.IsMacOS() ? "MacOSX" : System.OperatingSystem.IsLinux() ? "Linux" : "Other";

    public override string LocaleCode => Machine.Locale;
    public override FormFactor FormFactor => FormFactor.Desktop;
    public override ClientId ClientId => System.OperatingSystem.IsMacOS() ? ClientId.MAC : ClientId.PC;
    public override Platform Platform =>
        System.OperatingSystem.IsWindows() ? Platform.Windows : System.OperatingSystem.IsMacOS() ? Platform.macOS : Platform.Unknown;
    public override string OperatingSystem => Machine.OperatingSystem;
    public override Version OperatingSystemVersion => Environment.OSVersion.Version;
    public override string DeviceModel => Machine.Model;
    public override string DeviceName => Environment.MachineName;

    public override double DeviceMemoryMB => Machine.MemoryMegabytes;
    public override double CurrentMemoryMB => Environment.WorkingSet / Megabyte;
    public override double RemainingMemoryMB => DeviceMemoryMB - GC.GetGCMemoryInfo().MemoryLoadBytes / Megabyte;
    public override MemoryUtilizationInfo MemoryUtilizationInfo => new()
    {
        PerformanceProfile = "Vaelo Memory Profiler",
        TotalUsedMemory = (long)CurrentMemoryMB,
        SystemUsedMemory = (long)CurrentMemoryMB,
        GCUsedMemory = (long)(GC.GetTotalMemory(false) / Megabyte),
        GCReservedMemory = (long)(GC.GetGCMemoryInfo().TotalCommittedBytes / Megabyte),
    };

    public override string CPUArchitectureName => RuntimeInformation.OSArchitecture.ToString();
    public override int CPUNumberOfLogicalCores => Machine.ProcessorCount;
    public override string GraphicsApiName => Machine.GraphicsDevice == "OpenGL" ? "open_gl" : DeviceInfoConstants.UnknownValue;

    public override int ScreenWidth => (int)Machine.ScreenSize.X;
    public override int ScreenHeight => (int)Machine.ScreenSize.Y;
    public override double ScreenDpi => Machine.ScreenDensity;
    public override int DisplayCount => 1;
    public override Vector2 MainDisplaySize => Machine.ScreenSize;
    public override float MainDisplayDpi => Machine.ScreenDensity;

    public override DeviceControllerInfo[] DeviceControllerInfos { get; } =
        [new(DeviceControllerType.Mouse, DeviceInfoConstants.UnknownValue, DeviceInfoApiMethod.VaeloLegacyInputManager)];
}
