namespace Corvane.Core;

public static class EnumUtils
{
    /// <summary>The members that are set in the value; on request also zero and those made of several flags.</summary>
    public static IEnumerable<T> GetFlags<T>(T value, bool includeZero = false, bool includeUnions = false)
        where T : struct, Enum =>
        (includeUnions ? Enum.GetValues<T>() : GetFlagsIndividual(value))
            .Where(flag => (Bits(flag) != 0 || includeZero) && (Bits(flag) & ~Bits(value)) == 0);

    /// <summary>The members of the value's type that are zero or a single bit.</summary>
    public static IEnumerable<T> GetFlagsIndividual<T>(T value) where T : struct, Enum =>
        Enum.GetValues<T>().Where(flag => BitOperations.PopCount(Bits(flag)) <= 1);

    static ulong Bits<T>(T flag) where T : struct, Enum => ConvertInvariant.ToUInt64((object)flag);
}
