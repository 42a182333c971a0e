/*
 * Gives attribution its own narrow view of the tracking service. TrackService implements that view
 * by forwarding to the service of the same base name in the Tracking namespace, adapting arguments
 * and missing values on the way. Taxonomies are first flattened to a count record, then built into
 * an event and sent through LogTrackEvent.
 */
using Corvane.Tracking;

namespace Corvane.Attribution.ExternalFacades;

/// <summary>What attribution needs of the tracking. Nobody hears what becomes of a report.</summary>
public abstract class TrackServiceBase
{
    /// <summary>The smallest number of all when there is none.</summary>
    public abstract long CurrentAppLoadId { get; }
    public abstract string? CurrentCvid { get; }
    public abstract string? CurrentPlayerId { get; }

    /// <summary>
    /// By default this falls back to the shorter overload and drops value4. An implementation has
    /// to override at least one of the two, since the shorter one throws.
    /// </summary>
    public virtual void LogAssociate(
        string key, string value1, string realm, string sector, string clazz, string family, string variety,
            string value4) =>
        LogAssociate(key, value1, realm, sector, clazz, family, variety);

    public virtual void LogAssociate(string key, string value1, string realm, string sector, string clazz,
        string family, string variety)
    {
        // Logged as well as thrown, so that the message remains even where a caller swallows the
        // exception.
        Log<TrackServiceBase>.Error(
            "Please implement LogAssociate(string key, string value1, string realm, string sector, "
            + "string clazz, string family, string variety, string value4)");
        throw new NotImplementedException(
            "LogAssociate not implemented, no data sent to cvTrack for the install/dau (adjust_device_tracking) stat");
    }

    public abstract void LogConversionValue(int value);
    public abstract void LogIosAdNetworkAttributionRegistration();
    public abstract void LogIosAppTrackingTransparencyConsent(string attAuthStatus, string attSurface);
    public abstract void LogIosAppTrackingTransparencyConsent(string attSurface);
    public abstract void LogEvent(CvTrackTaxonomy taxonomy);
    public abstract void LogTrackEvent(TrackEventBase? trackEvent);
}

/// <summary>
/// Lets callers define their own kinds of count events: each kind only has to say how it maps to
/// the common columns.
/// </summary>
public abstract class CvTrackTaxonomy
{
    public abstract CvTrackCountTaxonomy ToCvTrackCountTaxonomy();
}

/// <summary>
/// Only the name and version are required. The other columns default to null, which stands for not
/// given.
/// </summary>
public sealed record CvTrackCountTaxonomy(
    string EventName, string EventVersion, string? Counter = null,
    string? Realm = null, string? Sector = null, string? Class = null, string? Family = null, string? Variety = null,
    long? Value = null, long? ClientDeviceTs = null);

/// <summary>
/// The parameter's type is qualified because the plain name would mean the abstract class above, in
/// this namespace.
/// </summary>
public sealed class TrackService(Tracking.TrackServiceBase trackService) : TrackServiceBase
{
    /// <summary>
    /// The facade's type has no null, so a missing id becomes long.MinValue.
    /// AppsFlyerTrackerStrategy then sends it as the text "-9223372036854775808".
    /// </summary>
    public override long CurrentAppLoadId => trackService.CurrentAppLoadId ?? long.MinValue;
    public override string? CurrentCvid => trackService.CurrentCvid;
    public override string? CurrentPlayerId => trackService.CurrentPlayerId;

    /// <summary>
    /// The five taxonomy texts are packed into one value in the order realm, sector, class, family,
    /// variety. All are strings, so the compiler would not notice a swap.
    /// </summary>
    public override void LogAssociate(
        string key, string value1, string realm, string sector, string clazz, string family, string variety,
            string value4) =>
        trackService.LogAssociate(key, value1, new(realm, sector, clazz, family, variety), value4: value4);

    public override void LogConversionValue(int value) => trackService.LogConversionValue(value);
    public override void LogIosAdNetworkAttributionRegistration() =>
        trackService.LogIosAdNetworkAttributionRegistration();

    public override void LogIosAppTrackingTransparencyConsent(string attAuthStatus, string attSurface) =>
        trackService.LogIosAppTrackingTransparencyConsent(attAuthStatus, attSurface);

    public override void LogIosAppTrackingTransparencyConsent(string attSurface) =>
        trackService.LogIosAppTrackingTransparencyConsent(attSurface);

    /// <summary>
    /// Optional columns go through DatumIfSet, so a record with just a name, a version and a
    /// counter yields an event with the counter as its only datum here.
    /// </summary>
    public override void LogEvent(CvTrackTaxonomy taxonomy)
    {
        var count = taxonomy.ToCvTrackCountTaxonomy();
        LogTrackEvent(new TrackEventBuilder(count.EventName, count.EventVersion)
            .DatumIfSet("counter", count.Counter)
            .DatumIfSet("realm", count.Realm)
            .DatumIfSet("sector", count.Sector)
            .DatumIfSet("family", count.Family)
            .DatumIfSet("class", count.Class)
            .DatumIfSet("value", count.Value)
            .DatumIfSet("variety", count.Variety)
            .Build());
    }

    public override void LogTrackEvent(TrackEventBase? trackEvent)
    {
        // A null event is dropped silently, so callers can pass on the result of a builder without
        // checking it.
        if (trackEvent is not null) trackService.LogEvent(trackEvent);
    }
}
