/*
 * Reads the engine's memory counters by name. A recorder keeps only the name it was made with, and
 * each read of its value asks the graphics card, the system, the collector, the drawing library or
 * the audio code anew. A name that the switch does not know raises no error but reads as 0, as the
 * two profiler counters do.
 */
using System.Diagnostics;

namespace Vaelo;

/// <summary>The names of the engine's memory counters.</summary>
public static class MemoryMetric
{
    public const string VideoUsed = "Video Used Memory";
    public const string VideoReserved = "Video Reserved Memory";
    public const string TotalUsed = "Total Used Memory";
    public const string TotalReserved = "Total Reserved Memory";
    public const string ProfilerUsed = "Profiler Used Memory";
    public const string ProfilerReserved = "Profiler Reserved Memory";
    public const string GfxUsed = "Gfx Used Memory";
    public const string GfxReserved = "Gfx Reserved Memory";
    public const string GCUsed = "GC Used Memory";
    public const string GCReserved = "GC Reserved Memory";
    public const string AudioUsed = "Audio Used Memory";
    public const string AudioReserved = "Audio Reserved Memory";
    public const string SystemUsed = "System Used Memory";

    /// <summary>
    /// Kept by hand: a new name has to be entered here as well, and in the switch of
    /// MemoryRecorder, which otherwise answers 0 for it.
    /// </summary>
    public static IReadOnlyList<string> All { get; } =
    [
        VideoUsed, VideoReserved, TotalReserved, TotalUsed, ProfilerUsed, ProfilerReserved, GfxUsed, GfxReserved,
        GCUsed, GCReserved, AudioUsed, AudioReserved, SystemUsed,
    ];
}

/// <summary>One memory counter, for the main thread.</summary>
public sealed class MemoryRecorder(string counter)
{
    /// <summary>Bytes. What is reserved is the most that may be taken, or that was. No profiler takes any.</summary>
    public long CurrentValue => counter switch
    {
        MemoryMetric.VideoUsed => Machine.Hardware.VideoMemory.Used,
        MemoryMetric.VideoReserved => Machine.Hardware.VideoMemory.Reserved,
        MemoryMetric.TotalUsed or MemoryMetric.SystemUsed => Environment.WorkingSet,
        MemoryMetric.TotalReserved => PeakWorkingSet(),
        MemoryMetric.GfxUsed => SKGraphics.GetResourceCacheTotalBytesUsed() + SKGraphics.GetFontCacheUsed(),
        MemoryMetric.GfxReserved => SKGraphics.GetResourceCacheTotalByteLimit() + SKGraphics.GetFontCacheLimit(),
        MemoryMetric.GCUsed => GC.GetTotalMemory(false),
        MemoryMetric.GCReserved => Math.Max(GC.GetGCMemoryInfo().TotalCommittedBytes, GC.GetTotalMemory(false)),
        MemoryMetric.AudioUsed or MemoryMetric.AudioReserved => Audio.UnpackedBytes,
        _ => 0,
    };

    static long PeakWorkingSet()
    {
        using var process = Process.GetCurrentProcess();
        // The larger of the two, so that a peak reported too low, or as 0, never falls below the
        // current use: a peak of 0 with 300 MB in use gives 300 MB.
        return Math.Max(process.PeakWorkingSet64, process.WorkingSet64);
    }
}
