/*
 * Reports changes to a player's wallet, and gifts between players. The two economy events fill the
 * same slots of a CvTrackEconomy, the first with balances over the whole wallet and the second
 * with balances of one platform's share. The gift event uses a CvTrackSocial instead. Setters
 * write to Carrier directly, so the order in which a caller sets the properties doesn't matter.
 */
namespace Corvane.Tracking;

public sealed class CvTrackGameEconomy() : CvTrackEvent<CvTrackEconomy>(new("economy.game_economy", "1.0.2"))
{
    public enum ECurrencyFlow { [Wire("paid")] Paid, [Wire("free")] Free, [Wire("mixed")] Mixed }

    public long? Amount { set => Carrier.Amount1 = value; }
    /// <summary>
    /// Setting this doesn't set CurrencyFlow. A caller that reports a mixed spend gives both, for
    /// example Amount 100, this 40 and the flow Mixed.
    /// </summary>
    public long? PaidAmountIfMixedSpend { set => Carrier.Amount2 = value; }
    public long? AggregatePaidStartingBalance { set => Carrier.Amount3 = value; }
    public long? AggregatePaidEndingBalance { set => Carrier.Amount4 = value; }
    public string? SourceId { set => Carrier.Class = value; }
    public string? Currency { set => Carrier.Currency1 = value; }
    public string? GameCurrencyCategory { set => Carrier.Currency2 = value; }
    /// <summary>
    /// The total balances travel as text in Currency3 and Currency4, although those slots sit
    /// beside the currency names. The paid balances are numbers in Amount3 and Amount4.
    /// </summary>
    public long? AggregateTotalStartingBalance { set => Carrier.Currency3 = AsText(value); }
    public long? AggregateTotalEndingBalance { set => Carrier.Currency4 = AsText(value); }
    public ECurrencyFlow CurrencyFlow { set => Carrier.CurrencyFlow = value.ToWire(); }
    /// <summary>
    /// Family and Variety are numbers to the caller but text in the carrier, hence AsText.
    /// </summary>
    public long? Family { set => Carrier.Family = AsText(value); }
    public long? Variety { set => Carrier.Variety = AsText(value); }
    public string? Action { set => Carrier.Realm = value; }
    public string? SourceType { set => Carrier.Sector = value; }
    public string? Subdivision { set => Carrier.Subdivision = value; }
}

/// <summary>The same for a game whose wallet is divided among platforms.</summary>
public sealed class CvTrackGameEconomyXplay()
    : CvTrackEvent<CvTrackEconomy>(new("economy.game_economy_xplay", "1.0.0"))
{
    public enum ECurrencyFlow { [Wire("paid")] Paid, [Wire("free")] Free, [Wire("mixed")] Mixed }
    public enum ESubdivision
    {
        [Wire("unknown")] Unknown,
        [Wire("nintendo")] Nintendo,
        [Wire("mobile")] Mobile,
        [Wire("xbox")] Xbox,
        [Wire("playstation")] Playstation,
        [Wire("steam")] Steam,
        [Wire("windows_store")] WindowsStore,
    }

    public long? Amount { set => Carrier.Amount1 = value; }
    public long? PaidAmountIfMixedSpend { set => Carrier.Amount2 = value; }
    /// <summary>
    /// Uses the slots that hold the aggregate paid balances in the plain event, so the event name
    /// decides which kind of balance Amount3 and Amount4 are.
    /// </summary>
    public long? SubdivisionPaidStartingBalance { set => Carrier.Amount3 = value; }
    public long? SubdivisionPaidEndingBalance { set => Carrier.Amount4 = value; }
    public string? SourceId { set => Carrier.Class = value; }
    public string? Currency { set => Carrier.Currency1 = value; }
    public string? GameCurrencyCategory { set => Carrier.Currency2 = value; }
    public long? SubdivisionTotalStartingBalance { set => Carrier.Currency3 = AsText(value); }
    public long? SubdivisionTotalEndingBalance { set => Carrier.Currency4 = AsText(value); }
    public ECurrencyFlow CurrencyFlow { set => Carrier.CurrencyFlow = value.ToWire(); }
    public long? Family { set => Carrier.Family = AsText(value); }
    public long? Variety { set => Carrier.Variety = AsText(value); }
    public string? Action { set => Carrier.Realm = value; }
    public string? SourceType { set => Carrier.Sector = value; }
    /// <summary>
    /// An enum here, where the plain event takes free text, so callers are held to the listed
    /// platforms. WindowsStore is sent as "windows_store".
    /// </summary>
    public ESubdivision Subdivision { set => Carrier.Subdivision = value.ToWire(); }
}

public sealed class CvTrackGifts() : CvTrackEvent<CvTrackSocial>(new("social.gifts", "1.0.1") { Action = "gift" })
{
    public enum ERelationshipType
    {
        [Wire("friend")] Friend,
        [Wire("guild")] Guild,
        [Wire("ally")] Ally,
        [Wire("none")] None,
    }

    // A string, unlike the numeric Amount of the economy events, so the caller formats the number.
    // Action is already "gift" from the constructor.
    public string? Amount { set => Carrier.Amount = value; }
    public ERelationshipType RelationshipType { set => Carrier.Realm = value.ToWire(); }
    public string? Gift { set => Carrier.Sector = value; }
}
