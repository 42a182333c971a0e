/*
 * Describes the client itself to analytics: its mode, languages, browser, package release and
 * advertising identifiers. Each class passes its event name to the base constructor and offers
 * set-only properties. A setter writes straight into Carrier, so the event keeps no copy and a
 * second assignment replaces the first. The slots are generic: Realm holds a browser in one event
 * and a package language in another, so a slot can only be read together with the event name.
 */
namespace Corvane.Tracking;

public sealed class CvTrackClientOperationMode()
    : CvTrackRunCount("client_operation_mode", counter: "count.client_operation_mode")
{
    public string? Mode { set => Carrier.Realm = value; }
}

/// <summary>
/// Counter is preset to "locale" and no property here changes it. Realm takes the locale, and
/// Sector says which of the two languages it belongs to.
/// </summary>
public sealed class CvTrackGameLocale()
    : CvTrackEvent<CvTrackCount>(new("count.game_locale", "1.0.0") { Counter = "locale" })
{
    public enum ESector { [Wire("game_ui_lang")] GameUiLang, [Wire("gameboard_lang")] GameboardLang }

    public string? Realm { set => Carrier.Realm = value; }
    // The Wire text is sent, not the member name: GameUiLang goes out as "game_ui_lang".
    public ESector Sector { set => Carrier.Sector = value.ToWire(); }
}

public sealed class CvTrackUserAgent() : CvTrackRunCount("user_agent")
{
    public string? Browser { set => Carrier.Realm = value; }
    public string? BrowserVersion { set => Carrier.Sector = value; }
    public string? OperatingSystem { set => Carrier.Class = value; }
    public string? Locale { set => Carrier.Family = value; }
    public string? UserAgent { set => Carrier.Variety = value; }
    public long? ClientId { set => Carrier.ClientId = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }
}

public sealed class CvTrackCvkRelease() : CvTrackRunCount("cvk_release")
{
    public enum EPackageLanguage { [Wire("cvk_cs")] Managed, [Wire("cvk_native")] Native }

    public EPackageLanguage PackageLanguage { set => Carrier.Realm = value.ToWire(); }
    public string? PackageVersion { set => Carrier.Sector = value; }
    public string? IndividualPackageDetails { set => Carrier.Variety = value; }
}

public sealed class CvTrackIdfa() : CvTrackRunCount("idfa")
{
    public string? Idfa { set => Carrier.Realm = value; }
}

public sealed class CvTrackIdfv() : CvTrackRunCount("idfv")
{
    public string? Idfv { set => Carrier.Realm = value; }
}

/// <summary>
/// Passes "1.0.1" explicitly, where the other CvTrackRunCount events beside it leave that argument
/// to the base default.
/// </summary>
public sealed class CvTrackWindowsAid() : CvTrackRunCount("windows_aid", "1.0.1")
{
    public string? WindowsAid { set => Carrier.Realm = value; }
    public string? WindowsReferrer { set => Carrier.Sector = value; }
}
