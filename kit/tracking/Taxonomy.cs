/*
 * Describes a count by five optional levels, whose names and values CallBody pairs to write them
 * as members.
 */
namespace Corvane.Tracking;

/// <summary>Where a count belongs, in up to five levels.</summary>
public sealed record Taxonomy(string? Realm = null, string? Sector = null, string? Class = null, string? Family = null,
    string? Variety = null)
{
    /// <summary>
    /// Must keep the order and length of Levels, since Zip pairs them by position and would
    /// silently mislabel or drop a value.
    /// </summary>
    internal static readonly string[] LevelNames = ["Realm", "Sector", "Class", "Family", "Variety"];

    internal string?[] Levels => [Realm, Sector, Class, Family, Variety];

    /// <summary>
    /// Shows only levels that are not null, such as "Realm = a, Class = b".
    /// </summary>
    public override string ToString() =>
        string.Join(", ", LevelNames.Zip(Levels).Where(level => level.Second is not null)
            .Select(level => $"{level.First} = {level.Second}"));
}
