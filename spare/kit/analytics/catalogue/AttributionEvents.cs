/*
 * Defines the events about attribution and consent to tracking. Each class fixes its event name
 * and gives plain names to the general fields of its carrier: setting a property writes straight
 * into a field such as Realm, Sector, Class or Value. Enum values are turned into their Wire text
 * by ToWire on the way in, and CvTrackIosAppTrackingTransparencyEvent turns such text back into
 * enum values. Properties have setters only, so an event is filled and not read back.
 */
using static Corvane.Tracking.CvTrackIosAttConsent;

namespace Corvane.Tracking;

public sealed class CvTrackAdjustDeviceTracking() : CvTrackDeviceTracking("adjust_device_tracking", "1.0.3")
{
    /// <summary>
    /// The identifier travels in the general field Value4, so another property that wrote there
    /// would overwrite it.
    /// </summary>
    public string? Adid { set => Carrier.Value4 = value; }
}

/// <summary>
/// The counter is given apart from the event name and here lacks the "count." prefix, while other
/// events below use the same text for both. Neither is derived from the other, so a rename must
/// consider each.
/// </summary>
public sealed class CvTrackAppsflyerInitialization()
    : CvTrackEvent<CvTrackCount>(new("count.appsflyer_initialization", "1.0.0")
    {
        Counter = "appsflyer_initialization",
    })
{
    public enum EAction { [Wire("initialize")] Initialize, [Wire("bypass")] Bypass }

    // Realm receives the Wire text and not the member's name: Bypass is written as "bypass".
    public EAction Action { set => Carrier.Realm = value.ToWire(); }
    public long? ClientId { set => Carrier.ClientId = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }
}

/// <summary>Whether the player allows advertisers to follow him, and where he said so.</summary>
public abstract class CvTrackIosAttConsent(string name)
    : CvTrackEvent<CvTrackCount>(new(name, "1.0.0") { Counter = name })
{
    // These Wire texts are repeated as constants in CvTrackIosAppTrackingTransparencyEvent.
    // Nothing ties the two together, so a change to one needs the same change to the other.
    public enum EAttAuthStatus
    {
        [Wire("notDetermined")] NotDetermined,
        [Wire("authorized")] Authorized,
        [Wire("denied")] Denied,
        [Wire("restricted")] Restricted,
    }

    public enum EAttSurface { [Wire("in_app")] InApp, [Wire("out_app")] OutApp }

    public EAttAuthStatus AuthorizationStatus { set => Carrier.Realm = value.ToWire(); }
    public EAttSurface Surface { set => Carrier.Sector = value.ToWire(); }
    // The install time is text and goes into Class, whereas the device time is a number with a
    // field of its own.
    public string? AppInstallTs { set => Carrier.Class = value; }
    public long? ClientDeviceTs { set => Carrier.ClientDeviceTs = value; }
    public long? IosClientId { set => Carrier.ClientId = value; }
}

/// <summary>
/// The name passed here serves the base as both event name and counter; the fields are the same for
/// capture and update.
/// </summary>
public sealed class CvTrackIosAttConsentCapture() : CvTrackIosAttConsent("count.ios_att_consent_capture");

public sealed class CvTrackIosAttConsentUpdate() : CvTrackIosAttConsent("count.ios_att_consent_update");

/// <summary>Reads the system's words for a consent.</summary>
public static class CvTrackIosAppTrackingTransparencyEvent
{
    public const string AuthorizationStatusAuthorized = "authorized";
    public const string AuthorizationStatusDenied = "denied";
    public const string AuthorizationStatusNotDetermined = "notDetermined";
    public const string AuthorizationStatusRestricted = "restricted";
    public const string SurfaceInApp = "in_app";
    public const string SurfaceOutApp = "out_app";

    /// <summary>
    /// Capture and update share their enums, so both pairs of methods parse alike. Null or unknown
    /// text is left to WireTexts.Parse.
    /// </summary>
    public static EAttAuthStatus ConsentCaptureAuthStatus(string? text) => WireTexts.Parse<EAttAuthStatus>(text);
    public static EAttSurface ConsentCaptureSurface(string? text) => WireTexts.Parse<EAttSurface>(text);
    public static EAttAuthStatus ConsentUpdateAuthStatus(string? text) => WireTexts.Parse<EAttAuthStatus>(text);
    public static EAttSurface ConsentUpdateSurface(string? text) => WireTexts.Parse<EAttSurface>(text);
}

public sealed class CvTrackIosAdnetworkAttributionRegistration()
    : CvTrackEvent<CvTrackCount>(new("count.ios_adnetwork_attribution_registration", "1.0.0")
    {
        Counter = "count.ios_adnetwork_attribution_registration",
    })
{
    public string? AppInstallTs { set => Carrier.Class = value; }
    public long? ClientDeviceTs { set => Carrier.ClientDeviceTs = value; }
    // The count of calls goes into Value, the same field that CvTrackIosAppAdCv uses for its
    // conversion value, so Value can be read only together with the event name.
    public long? IosAdAttributionInstallCallCount { set => Carrier.Value = value; }
    public long? IosClientId { set => Carrier.ClientId = value; }
}

/// <summary>
/// The base takes the bare name, and the counter is passed separately with the "count." prefix.
/// </summary>
public sealed class CvTrackIosAppAdCv() : CvTrackRunCount("ios_app_ad_cv", counter: "count.ios_app_ad_cv")
{
    public long? ConversionValue { set => Carrier.Value = value; }
    public string? InstallTime { set => Carrier.Class = value; }
    public long? ClientDeviceTs { set => Carrier.ClientDeviceTs = value; }
    public long? ClientId { set => Carrier.ClientId = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }
}

public sealed class CvTrackWindowsLat()
    : CvTrackEvent<CvTrackCount>(new("count.windows_lat", "1.0.0") { Counter = "count.windows_lat" })
{
    // The texts equal those of EAttSurface, but the type is separate, so a value parsed for the
    // iOS events cannot be assigned here.
    public enum EConsentSurface { [Wire("in_app")] InApp, [Wire("out_app")] OutApp }

    // Takes free text as it comes, unlike the iOS events, whose Realm is limited to the members of
    // an enum.
    public string? ConsentAuthStatus { set => Carrier.Realm = value; }
    public EConsentSurface ConsentSurface { set => Carrier.Sector = value.ToWire(); }
    public string? AppInstallTs { set => Carrier.Class = value; }
    public long? ClientDeviceTs { set => Carrier.ClientDeviceTs = value; }
    public long? ClientId { set => Carrier.ClientId = value; }
}
