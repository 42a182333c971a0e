/*
 * Defines analytics events about a player, from attribution, demographics and economy to sign-in,
 * locale and activity. Each class hands a fixed event name to its base constructor, and the caller
 * fills in the properties. The Write override then copies them into the builder under string keys,
 * and returns the builder so that calls can be chained. Keys often differ from property names:
 * renaming a property leaves the data as they are, while changing a key alters what is sent.
 */
using Corvane.Tracking;

namespace Corvane.CvTrack;

/// <summary>
/// The counter says what is counted, and the id itself travels under realm.
/// </summary>
public sealed class CvTrackAdjustAttributionEvent() : CvTrackEvent("count.adjust_attribution")
{
    public string? AdjustId { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        data.Datum("counter", "adjust_id").Datum("realm", AdjustId);
}

public sealed class CvTrackPlayerDemographicsData() : CvTrackEvent("demographic.player_demographics")
{
    public const string GenderMale = "male", GenderFemale = "female", GenderOther = "other";
    public const string SourceLocationInternal = "internal", SourceLocationExternal = "external";

    public string? FirstName { get; set; }
    public string? LastName { get; set; }
    /// <summary>
    /// Not nullable and written with Datum, so an age that nobody assigns is passed on as 0.
    /// </summary>
    public long Age { get; set; }
    public DateTime BirthDate { get; set; }
    public string? Gender { get; set; }
    public string? City { get; set; }
    public string? State { get; set; }
    public string? Country { get; set; }
    public string? ZipCode { get; set; }
    public string? Email { get; set; }
    public string? Phone { get; set; }
    public string? SourceAppId { get; set; }
    public string? SurfaceLocation { get; set; }
    public string? SourceLocation { get; set; }
    public string? IP { get; set; }

    /// <summary>Where the data come from; nothing while a part of that is missing.</summary>
    public string? GetChannel()
    {
        // The parts app1, shop and internal give app1_shop_internal. One null or empty part makes
        // the whole null, so a channel such as app1__internal cannot arise.
        string?[] parts = [SourceAppId, SurfaceLocation, SourceLocation];
        return parts.Any(string.IsNullOrEmpty) ? null : string.Join('_', parts);
    }

    /// <summary>
    /// The three source properties are not written one by one; they go out only joined, as the
    /// channel.
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) => data
        .DatumSetEmptyIfNotSet("firstName", FirstName)
        .DatumSetEmptyIfNotSet("lastName", LastName)
        .Datum("age", Age)
        .DatumIfSet("birthDate", BirthDate)
        .DatumSetEmptyIfNotSet("gender", Gender)
        .DatumIfSet("city", City)
        .DatumIfSet("state", State)
        .DatumIfSet("country", Country)
        .DatumIfSet("zip", ZipCode)
        .DatumIfSet("email", Email)
        .DatumIfSet("phone", Phone)
        .DatumIfSet("channel", GetChannel())
        .DatumIfSet("ip", IP);
}

public sealed class CvTrackGameEconomyAction() : CvTrackEvent("economy.game_economy")
{
    public const string CurrencyFlowPaid = "paid", CurrencyFlowFree = "free", CurrencyFlowMixed = "mixed";

    public string? Currency { get; set; }
    public long? Amount { get; set; }
    public string? Action { get; set; }
    public string? SourceType { get; set; }
    public string? SourceId { get; set; }
    public string? CurrencyFlow { get; set; }
    public long? PaidStartingBalance { get; set; }
    public long? PaidEndingBalance { get; set; }
    public long? FreeStartingBalance { get; set; }
    public long? FreeEndingBalance { get; set; }
    public string? GameCurrencyCategory { get; set; }
    /// <summary>
    /// Not nullable, unlike the other amounts: unassigned, it is passed on as 0 under amount2.
    /// </summary>
    public long PaidAmountIfMixedSpend { get; set; }
    public long? TotalStartingBalance { get; set; }
    public long? TotalEndingBalance { get; set; }

    /// <summary>
    /// The balances are spread over several kinds of keys: the paid ones go under amount3 and
    /// amount4, the free ones with asString under family and variety, the totals with asString
    /// under currency3 and currency4. Whoever reads the data has to know this mapping.
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) => data
        .Datum("currency1", Currency)
        .DatumIfSet("amount1", Amount)
        .Datum("realm", Action)
        .DatumIfSet("sector", SourceType)
        .DatumIfSet("class", SourceId)
        .Datum("currencyFlow", CurrencyFlow)
        .DatumIfSet("amount3", PaidStartingBalance)
        .DatumIfSet("amount4", PaidEndingBalance)
        .DatumIfSet("family", FreeStartingBalance, asString: true)
        .DatumIfSet("variety", FreeEndingBalance, asString: true)
        .Datum("currency2", GameCurrencyCategory)
        .Datum("amount2", PaidAmountIfMixedSpend)
        .DatumIfSet("currency3", TotalStartingBalance, asString: true)
        .DatumIfSet("currency4", TotalEndingBalance, asString: true);
}

/// <summary>
/// Unlike its neighbours it builds on CvTrackChannelEvent, and it writes the client id and the
/// channel itself.
/// </summary>
public sealed class CvTrackPlayerAuthEvent() : CvTrackChannelEvent("install.player_auth")
{
    public const string ChannelCvisGameAccount = "CvisGameAccount";

    public long ClientId { get; set; }
    public string? Channel { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        data.Datum("clientId", ClientId).Datum("channel", Channel);
}

/// <summary>
/// Shares the counter locale with the game's locale event; here the sector is fixed to
/// device_platform_lang.
/// </summary>
public sealed class CvTrackDeviceLocaleEvent() : CvTrackEvent("count.device_locale")
{
    public string? Locale { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        data.Datum("counter", "locale").Datum("realm", Locale).Datum("sector", "device_platform_lang");
}

public sealed class CvTrackGameLocaleEvent() : CvTrackEvent("count.game_locale")
{
    public const string LocaleTypeGameUiLang = "game_ui_lang", LocaleTypeGameBoardLang = "gameboard_lang";

    public string? LocaleType { get; set; }
    public string? Locale { get; set; }

    /// <summary>
    /// With LocaleType game_ui_lang and Locale en_US, the data are counter locale, realm en_US and
    /// sector game_ui_lang.
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        data.Datum("counter", "locale").Datum("realm", Locale).Datum("sector", LocaleType);
}

public sealed class CvTrackTermsOfServiceAction() : CvTrackEvent("count.terms_of_service")
{
    public string? Action { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        data.Datum("counter", "TOS").Datum("realm", Action);
}

public sealed class CvTrackPlayerActiveEvent() : CvTrackEvent("visit.player_active")
{
    public bool Active { get; set; }
    public string? SNUId { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        data.Datum("SNUid", SNUId).Datum("isActive", Active);
}
