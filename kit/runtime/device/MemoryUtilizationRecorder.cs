/*
 * Holds one recorder for each counter named in MemoryMetric.All and reads them into a
 * MemoryUtilizationInfo. Init comes first, then any number of readings, then Dispose;
 * DeviceInfoVaeloCommon goes through all three for a single reading.
 */
namespace Corvane.Runtime;

/// <summary>Reads all memory counters of the engine, from its start until it is released.</summary>
public sealed class MemoryUtilizationRecorder
{
    const int BitShiftNeededForMbConversion = 20;

    Dictionary<string, MemoryRecorder>? recorders;

    public static MemoryRecorder StartMemoryRecorder(string counter) => new(counter);

    /// <summary>
    /// A second call keeps the recorders that are already running.
    /// </summary>
    public void PerformanceMemoryUtilizationInit() =>
        recorders ??= MemoryMetric.All.ToDictionary(counter => counter, StartMemoryRecorder);

    /// <summary>
    /// Only drops the references; Init can be called again afterwards.
    /// </summary>
    public void PerformanceMemoryUtilizationDispose() => recorders = null;

    public MemoryUtilizationInfo GetPerformanceMemoryUtilization() => new()
    {
        PerformanceProfile = "Vaelo Memory Profiler",
        VideoUsedMemory = Read(MemoryMetric.VideoUsed),
        VideoReservedMemory = Read(MemoryMetric.VideoReserved),
        TotalUsedMemory = Read(MemoryMetric.TotalUsed),
        TotalReservedMemory = Read(MemoryMetric.TotalReserved),
        ProfilerUsedMemory = Read(MemoryMetric.ProfilerUsed),
        ProfilerReservedMemory = Read(MemoryMetric.ProfilerReserved),
        GfxUsedMemory = Read(MemoryMetric.GfxUsed),
        GfxReservedMemory = Read(MemoryMetric.GfxReserved),
        GCUsedMemory = Read(MemoryMetric.GCUsed),
        GCReservedMemory = Read(MemoryMetric.GCReserved),
        AudioUsedMemory = Read(MemoryMetric.AudioUsed),
        AudioReservedMemory = Read(MemoryMetric.AudioReserved),
        SystemUsedMemory = Read(MemoryMetric.SystemUsed),
    };

    /// <summary>
    /// Bytes to whole megabytes, rounded down: 1572864 gives 1. Without recorders it is 0, but a
    /// counter absent from MemoryMetric.All throws.
    /// </summary>
    long Read(string counter) => (recorders?[counter].CurrentValue ?? 0) >> BitShiftNeededForMbConversion;
}
