/*
 * Finds the processor's name and clock once, when the class is first used, and keeps them. The
 * name comes from the CPUID instruction first, the clock from Linux's files first, where 4200000
 * kHz becomes 4200. Each source that yields null passes on to the next.
 */
using System.Runtime.Intrinsics.X86;
using System.Text;

namespace Vaelo;

/// <summary>What the processor, or else the system, tells of it.</summary>
public static class Processor
{
    const int HighestExtendedLeaf = unchecked((int)0x80000000), FirstNameLeaf = HighestExtendedLeaf + 2;
    const int ClockLeaf = 0x16;

    public static string Name { get; } = AskForName() ?? SystemFile.Text("/proc/cpuinfo", "model name") ?? "Unknown";

    /// <summary>0 when nobody tells.</summary>
    public static int Megahertz { get; } = (int)(
        SystemFile.Number("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq") / 1000
        ?? SystemFile.Number("/proc/cpuinfo", "cpu MHz")
        ?? AskForClock());

    static string? AskForName()
    {
        // Extended leaves are negative as int, hence the comparison as uint.
        if (!X86Base.IsSupported
            || (uint)X86Base.CpuId(HighestExtendedLeaf, 0).Eax < unchecked((uint)FirstNameLeaf + 2))
            return null;
        var words = Enumerable.Range(FirstNameLeaf, 3)
            .Select(leaf => X86Base.CpuId(leaf, 0))
            .SelectMany(part => new[] { part.Eax, part.Ebx, part.Ecx, part.Edx });
        // Three leaves of four registers make 48 bytes, padded with zeros or spaces.
        return Encoding.ASCII.GetString([.. words.SelectMany(BitConverter.GetBytes)]).Trim('\0', ' ');
    }

    static int AskForClock() =>
        X86Base.IsSupported && X86Base.CpuId(0, 0).Eax >= ClockLeaf ? X86Base.CpuId(ClockLeaf, 0).Ebx & 0xFFFF : 0;
}
