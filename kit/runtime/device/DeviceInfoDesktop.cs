using System.Runtime.InteropServices;

namespace Corvane.Runtime;

/// <summary>A computer with a window: the machine of the editor, but as what it is.</summary>
public sealed class DeviceInfoDesktop : DeviceInfoVaeloEditor
{
    public override string LocaleCode => Machine.Locale;
    public override FormFactor FormFactor => FormFactor.Desktop;
    public override ClientId ClientId => System.OperatingSystem.IsMacOS() ? ClientId.MAC : ClientId.PC;
    public override Platform Platform =>
        System.OperatingSystem.IsWindows() ? Platform.Windows
        : System.OperatingSystem.IsMacOS() ? Platform.macOS
        : Platform.Unknown;
    public override string OperatingSystem => Machine.OperatingSystem;
    public override Version OperatingSystemVersion => Environment.OSVersion.Version;
    public override string DeviceModel => Machine.Model;

    /// <summary>What its owner calls it is often his own name, and the server may be a stranger's.</summary>
    public override string DeviceName => DeviceModel;

    public override string CPUArchitectureName => RuntimeInformation.OSArchitecture.ToString();

    public override double CurrentMemoryMB => Environment.WorkingSet / Megabyte;
    public override double RemainingMemoryMB => Machine.FreeMemoryMegabytes ?? -1;
}
