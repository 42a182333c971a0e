/*
 * Picks the plural form that a count takes in a language. ForDecimal is the way in: it sorts a
 * count as fractional, integral within 64 bits or larger, and passes it to a method that the
 * language class may override. Pluralizers holds one shared instance per language, and these keep
 * no state. A remainder in C# keeps the sign of the count, so the rules test absolute values or
 * both signs.
 */
namespace Corvane.Localisation;

/// <summary>Tells which plural form a count takes in a language.</summary>
public abstract class Pluralizer
{
    static readonly decimal MAX_LONG_AS_DECIMAL = long.MaxValue;

    public Plural ForDecimal(decimal count)
    {
        if (count % 1 != 0) return ForFractional(count);
        // Comparing the absolute value keeps the cast within range; long.MinValue, whose absolute
        // value is one too large, takes the overflow path.
        return Math.Abs(count) > MAX_LONG_AS_DECIMAL ? ForOverflowIntegral(count) : ForIntegral((long)count);
    }

    protected abstract Plural ForIntegral(long count);

    /// <summary>The last digits decide, so a count beyond 64 bits is judged by them.</summary>
    protected virtual Plural ForOverflowIntegral(decimal count) => ForIntegral((long)(count % 10000));

    protected virtual Plural ForFractional(decimal count) => Plural.Plural;
}

public static class Pluralizers
{
    public static readonly Pluralizer En = new EN();
    public static readonly Pluralizer Fr = new FR();
    public static readonly Pluralizer Ar = new AR();
    public static readonly Pluralizer Pl = new PL();
    public static readonly Pluralizer Ru = new RU();

    sealed class EN : Pluralizer
    {
        protected override Plural ForIntegral(long count) => count is 1 or -1 ? Plural.Singular : Plural.Plural;
    }

    sealed class FR : Pluralizer
    {
        protected override Plural ForIntegral(long count) => count is > -2 and < 2 ? Plural.Singular : Plural.Plural;
        /// <summary>
        /// With the rule for whole counts, 1.5 is singular and 2.5 plural.
        /// </summary>
        protected override Plural ForFractional(decimal count) => Math.Abs(count) > 2 ? Plural.Plural : Plural.Singular;
    }

    sealed class AR : Pluralizer
    {
        /// <summary>
        /// Whole counts other than 2 share the remainder rule below: 103 leaves 3 and is Plural, 11
        /// stays 11 and is Singular.
        /// </summary>
        protected override Plural ForIntegral(long count) => count is 2 or -2 ? Plural.Two : ForFractional(count);

        protected override Plural ForFractional(decimal count) =>
            Math.Abs(count) % 100 is >= 3 and <= 10 ? Plural.Plural : Plural.Singular;
    }

    sealed class PL : Pluralizer
    {
        protected override Plural ForIntegral(long count) =>
            count is 1 or -1 ? Plural.Singular : EndsInFew(count) ? Plural.Few : Plural.Plural;
    }

    sealed class RU : Pluralizer
    {
        /// <summary>
        /// So 21 is Singular, 22 is Few, and 11 and 12 are Plural.
        /// </summary>
        protected override Plural ForIntegral(long count) =>
            Math.Abs(count % 10) == 1 && Math.Abs(count % 100) != 11 ? Plural.Singular
            : EndsInFew(count) ? Plural.Few
            : Plural.Plural;
    }

    /// <summary>2 to 4, 22 to 24 and so on, but not 12 to 14.</summary>
    static bool EndsInFew(long count) =>
        Math.Abs(count % 10) is >= 2 and <= 4 && Math.Abs(count % 100) is not (>= 12 and <= 14);
}
