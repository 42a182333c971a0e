namespace Corvane.Runtime;

// The numbers of all these travel to servers.

public enum TriState { False, True, Unknown }
public enum FormFactor { Unknown, Tablet, Phone, Desktop, NoValue }
public enum Platform { iOS, Android, Amazon, Windows, macOS, Web, Editor, Unknown, NoValue }
public enum PowerMode { NoValue = -1, Unknown, PowerSaver, Balanced, HighPerformance }
public enum BatteryChargingStatus { NoValue = -1, Unknown, Charging, Discharging }
public enum GPUArchitecture { NoValue = -1, Unknown, CGA, EGA, VGA, SVGA, MDA, HGC, MCGA, A8514, XGA,
    LinearFrameBuffer, PC98 }
public enum GPUMemoryType { NoValue = -1, Unknown, VRAM, DRAM, SRAM, WRAM, EDORAM, BurstSynchronousDRAM,
    PipelinedBurstSRAM, CDRAM, RAM3D, SDRAM, SGRAM }
public enum DeviceControllerType { Unknown, Touch, Mouse, Keyboard, GameController }

public enum MemoryType
{
    Unknown, Other, DRAM, SynchronousDRAM, CacheDRAM, EDO, EDRAM, VRAM, SRAM, RAM, ROM, Flash, EEPROM, FEPROM, EPROM,
    CDRAM, RAM3D, SDRAM, SGRAM, RDRAM, DDR, DDR2, DDR2FBDIMM, DDR3 = 24, FBD2, DDR4,
}

/// <summary>The higher the number, the hotter.</summary>
public enum ThermalState
{
    Unknown = -200,
    Other = -100,
    NoValue = -1,
    AndroidNone = 101,
    iOSNominal,
    MacOSNominal,
    WindowsSafe,
    AndroidLight = 201,
    iOSFair,
    MacOSFair,
    AndroidModerate = 301,
    WindowsWarning = 404,
    AndroidSevere = 601,
    iOSSerious,
    MacOSSerious,
    AndroidCritical = 800,
    iOSCritical = 802,
    MacOSCritical,
    WindowsCritical,
    AndroidEmergency = 901,
    AndroidShutdown = 1001,
    WindowsNonRecoverable = 1004,
}

/// <summary>The kind of program that talks to a server.</summary>
public enum ClientId
{
    Unknown = -1,
    Web = 1,
    iPhone = 2,
    AndroidPhone = 3,
    AndroidTablet = 13,
    Kindle = 24,
    iPad = 25,
    WP8 = 26,
    Metro = 27,
    PC = 273,
    MAC = 274,
    ArmMAC = 275,
    WebGLFacebook = 438,
    NoValue = 464,
}

/// <summary>How a controller was found.</summary>
public static class DeviceInfoApiMethod
{
    public const string VaeloInputSystem = "vaelo-inputsystem";
    public const string VaeloLegacyInputManager = "vaelo-legacy";
    public const string NativeWMI = "native-wmi";
    public const string Other = "other";
}

public static class DeviceInfoConstants
{
    public const string UnknownValue = "Unknown";
    public const string ZeroedIDFA = "00000000-0000-0000-0000-000000000000";
}

public readonly record struct Size(float Width, float Height);

public sealed record PhysicalMemoryInfo(string RamManufacturerName, string RamName, MemoryType RamType,
    long RamSize, long RamSpeed);
public sealed record DeviceStorageInfo(string RemainingSizeInBytes, string TotalSizeInBytes, bool IsExternalStorage);
public sealed record DeviceControllerInfo(DeviceControllerType DeviceControllerType, string DeviceControllerName,
    string ApiMethod);

/// <summary>Memory by area, in megabytes.</summary>
public sealed record MemoryUtilizationInfo
{
    /// <summary>Where the numbers come from.</summary>
    public string PerformanceProfile { get; init; } = DeviceInfoConstants.UnknownValue;
    public long VideoUsedMemory { get; init; }
    public long VideoReservedMemory { get; init; }
    public long TotalUsedMemory { get; init; }
    public long TotalReservedMemory { get; init; }
    public long SystemUsedMemory { get; init; }
    public long ProfilerUsedMemory { get; init; }
    public long ProfilerReservedMemory { get; init; }
    public long GfxUsedMemory { get; init; }
    public long GfxReservedMemory { get; init; }
    public long GCUsedMemory { get; init; }
    public long GCReservedMemory { get; init; }
    public long AudioUsedMemory { get; init; }
    public long AudioReservedMemory { get; init; }
}
