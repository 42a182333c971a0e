/*
 * Holds the fields of a track call, in the order in which AdsRunner.MakeTrackCall passes them, and
 * the details of an ad impression, as values that are fixed once built.
 */
namespace Corvane.Ads;

/// <summary>A count that the network asks the game to report.</summary>
public sealed class TrackContext(
    string? counter, string? realm, string? sector, string? clazz,
    string? family, string? variety, string? value, string? milestone)
{
    /// <summary>
    /// EmptyStringToNull lets a reader test for null alone to see that a field was not given. The
    /// same goes for the fields below.
    /// </summary>
    public string? Counter { get; } = Utils.EmptyStringToNull(counter);
    public string? Realm { get; } = Utils.EmptyStringToNull(realm);
    public string? Sector { get; } = Utils.EmptyStringToNull(sector);
    public string? Clazz { get; } = Utils.EmptyStringToNull(clazz);
    public string? Family { get; } = Utils.EmptyStringToNull(family);
    public string? Variety { get; } = Utils.EmptyStringToNull(variety);
    public string? Value { get; } = Utils.EmptyStringToNull(value);
    public string? Milestone { get; } = Utils.EmptyStringToNull(milestone);

    /// <summary>
    /// A null field prints as nothing after its label, so a context with only the counter "wins"
    /// starts "counter:wins realm: sector:".
    /// </summary>
    public override string ToString() =>
        $"counter:{Counter} realm:{Realm} sector:{Sector} class:{Clazz} family:{Family} variety:{Variety} "
        + $"value:{Value} milestone:{Milestone}";
}

/// <summary>One showing of an ad.</summary>
public sealed record AdImpressionDetails(
    string? impressionId, string? slotName, string? slotType, string? creativeType, string? lineItemId,
    string? creativeId, string? providerId, string? network, string? attemptDate, string? adGroupId)
{
    /// <summary>
    /// The result may be null, so callers have to check it.
    /// </summary>
    public static AdImpressionDetails? CreateFromJSON(string? json) => Utils.FromJson<AdImpressionDetails>(json);
}
