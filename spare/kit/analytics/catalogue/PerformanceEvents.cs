/*
 * Reports how the game and the device perform. The frame rate event is a run count, while battery,
 * processor, memory and heat share a base that writes one schema word both into the event name and
 * into String1. Each of those then fills numbered slots, where only the position gives a figure
 * its meaning. Moving a property to another slot therefore changes the data even though callers
 * notice nothing.
 */
using Corvane.Analytics;

namespace Corvane.Tracking;

public sealed class CvTrackGamePerformance() : CvTrackRunCount("game_performance", counter: "count.game_performance")
{
    public enum EFpsCategory
    {
        [Wire("average")] Average,
        [Wire("p50")] P50,
        [Wire("p90")] P90,
        [Wire("p95")] P95,
        [Wire("p99")] P99,
        [Wire("p100")] P100,
    }

    /// <summary>
    /// Says which figure FpsValue is. Each event has room for one pair, so reporting both p50 and
    /// p99 takes two events.
    /// </summary>
    public EFpsCategory FpsCategory { set => Carrier.Realm = value.ToWire(); }
    public string? FpsValue { set => Carrier.Sector = value; }
    public string? UserData { set => Carrier.Family = value; }
    /// <summary>
    /// An undefined phase is replaced by the enum's zero value. The member name itself is sent, not
    /// a Wire text, so renaming a GamePhase member changes the data.
    /// </summary>
    public GamePhase GamePhase { set => Carrier.Class = (Enum.IsDefined(value) ? value : default).ToString(); }
}

/// <summary>A measurement of the device during one run of the program.</summary>
public abstract class CvTrackPerformanceDetail(string schema)
    : CvTrackEvent<CvTrackCountdetail>(new("countdetail." + schema, "1.0.0") { String1 = schema })
{
    // The one figure shared by all the device measurements, so those with the same id can be put
    // together.
    public long? AppLoadId { set => Carrier.AppLoadId = value; }
}

public sealed class CvTrackPerformanceBattery() : CvTrackPerformanceDetail("performance_battery")
{
    public enum EPowerSetting
    {
        [Wire("power_saver")] PowerSaver,
        [Wire("balanced")] Balanced,
        [Wire("high_performance")] HighPerformance,
        [Wire("unknown")] Unknown,
    }

    public long? BatteryRemainingPercent { set => Carrier.Number1 = value; }
    /// <summary>
    /// Texts start at String2, because the base constructor has already put the schema, here
    /// "performance_battery", into String1.
    /// </summary>
    public string? BatteryStatus { set => Carrier.String2 = value; }
    public EPowerSetting PowerSetting { set => Carrier.String3 = value.ToWire(); }
}

public sealed class CvTrackPerformanceCpuUtilization() : CvTrackPerformanceDetail("performance_cpu_utilization")
{
    /// <summary>
    /// The percentiles fill Number1 to Number7 in rising order, from 1p to 99p. A new one belongs
    /// in a free slot, since inserting it in order would shift the meaning of those after it.
    /// </summary>
    public long? PercentLoad1p { set => Carrier.Number1 = value; }
    public long? PercentLoad5p { set => Carrier.Number2 = value; }
    public long? PercentLoad25p { set => Carrier.Number3 = value; }
    public long? PercentLoad50p { set => Carrier.Number4 = value; }
    public long? PercentLoad75p { set => Carrier.Number5 = value; }
    public long? PercentLoad95p { set => Carrier.Number6 = value; }
    public long? PercentLoad99p { set => Carrier.Number7 = value; }
    /// <summary>
    /// The totals are text, so the caller formats them, unlike the numeric percentiles.
    /// </summary>
    public string? TotalNumberOfCores { set => Carrier.String2 = value; }
    public string? TotalSpeedMegaHertz { set => Carrier.String3 = value; }
    public string? TotalUtilizationPercent { set => Carrier.String4 = value; }
}

public sealed class CvTrackPerformanceMemoryUtilization() : CvTrackPerformanceDetail("performance_memory_utilization")
{
    /// <summary>
    /// Number1 to Number8 are pairs, reserved memory first and used memory second, for audio, GC,
    /// graphics and profiler.
    /// </summary>
    public long? AudioReservedMemory { set => Carrier.Number1 = value; }
    public long? AudioUsedMemory { set => Carrier.Number2 = value; }
    public long? GCReservedMemory { set => Carrier.Number3 = value; }
    public long? GCUsedMemory { set => Carrier.Number4 = value; }
    public long? GfxReservedMemory { set => Carrier.Number5 = value; }
    public long? GfxUsedMemory { set => Carrier.Number6 = value; }
    public long? ProfilerReservedMemory { set => Carrier.Number7 = value; }
    public long? ProfilerUsedMemory { set => Carrier.Number8 = value; }
    public string? TotalReservedMemory { set => Carrier.String2 = value; }
    public string? TotalUsedMemory { set => Carrier.String3 = value; }
    /// <summary>
    /// Has no reserved counterpart, so the pairing of the text slots moves by one from here: video
    /// takes String5 and String6.
    /// </summary>
    public string? SystemUsedMemory { set => Carrier.String4 = value; }
    public string? VideoReservedMemory { set => Carrier.String5 = value; }
    public string? VideoUsedMemory { set => Carrier.String6 = value; }
    public string? PerformanceProfile { set => Carrier.String7 = value; }
}

public sealed class CvTrackPerformanceThermal() : CvTrackPerformanceDetail("performance_thermal")
{
    /// <summary>
    /// The members aren't in order of severity, as AndroidNone stands before AndroidLight, so don't
    /// compare them as numbers. The texts keep their own capitals: IOSFair is sent as "iOSFair".
    /// </summary>
    public enum EThermalState
    {
        [Wire("Other")] Other,
        [Wire("Unknown")] Unknown,
        [Wire("AndroidShutdown")] AndroidShutdown,
        [Wire("AndroidEmergency")] AndroidEmergency,
        [Wire("AndroidCritical")] AndroidCritical,
        [Wire("AndroidSevere")] AndroidSevere,
        [Wire("AndroidModerate")] AndroidModerate,
        [Wire("AndroidNone")] AndroidNone,
        [Wire("AndroidLight")] AndroidLight,
        [Wire("iOSCritical")] IOSCritical,
        [Wire("iOSSerious")] IOSSerious,
        [Wire("iOSFair")] IOSFair,
        [Wire("iOSNominal")] IOSNominal,
        [Wire("MacOSCritical")] MacOSCritical,
        [Wire("MacOSSerious")] MacOSSerious,
        [Wire("MacOSFair")] MacOSFair,
        [Wire("MacOSNominal")] MacOSNominal,
        [Wire("WindowsNonRecoverable")] WindowsNonRecoverable,
        [Wire("WindowsCritical")] WindowsCritical,
        [Wire("WindowsWarning")] WindowsWarning,
        [Wire("WindowsSafe")] WindowsSafe,
    }

    /// <summary>
    /// Independent of ThermalState: neither is worked out from the other, so the caller supplies
    /// both.
    /// </summary>
    public long? ThermalStateNumber { set => Carrier.Number1 = value; }
    public string? TemperatureCelsius { set => Carrier.String2 = value; }
    public EThermalState ThermalState { set => Carrier.String3 = value.ToWire(); }
}
