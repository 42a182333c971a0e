/*
 * Names the fields of two event families: one with numbered slots for general use, the other for
 * amounts and currencies. Each setter passes its value to the base class under a literal key,
 * through Put or PutUnlessEmpty, and nothing is read back or checked across fields.
 */
namespace Corvane.Tracking;

public sealed class CvTrackCountdetail(string eventName, string eventVersion) : CvTrackCarrier(eventName, eventVersion)
{
    public long? ClientDeviceTs { set => Put("clientDeviceTs", value); }
    /// <summary>
    /// Each slot has its own key, so gaps are allowed: with only Number3 set to 7, "number3" gets 7
    /// and the slots before it get nothing. What a slot means is up to the event that fills it.
    /// </summary>
    public long? Number1 { set => Put("number1", value); }
    public long? Number2 { set => Put("number2", value); }
    public long? Number3 { set => Put("number3", value); }
    public long? Number4 { set => Put("number4", value); }
    public long? Number5 { set => Put("number5", value); }
    public long? Number6 { set => Put("number6", value); }
    public long? Number7 { set => Put("number7", value); }
    public long? Number8 { set => Put("number8", value); }
    public long? PlayerId { set => Put("playerId", value); }
    /// <summary>
    /// Text slots go through PutUnlessEmpty, number slots through Put.
    /// </summary>
    public string? String1 { set => PutUnlessEmpty("string1", value); }
    public string? String2 { set => PutUnlessEmpty("string2", value); }
    public string? String3 { set => PutUnlessEmpty("string3", value); }
    public string? String4 { set => PutUnlessEmpty("string4", value); }
    public string? String5 { set => PutUnlessEmpty("string5", value); }
    public string? String6 { set => PutUnlessEmpty("string6", value); }
    public string? String7 { set => PutUnlessEmpty("string7", value); }
    public string? String8 { set => PutUnlessEmpty("string8", value); }
}

public sealed class CvTrackEconomy(string eventName, string eventVersion) : CvTrackCarrier(eventName, eventVersion)
{
    public long? Amount1 { set => Put("amount1", value); }
    public long? Amount2 { set => Put("amount2", value); }
    public long? Amount3 { set => Put("amount3", value); }
    public long? Amount4 { set => Put("amount4", value); }
    /// <summary>
    /// Class, Realm, Sector and the currencies go through Put, while Family, Variety, Subdivision
    /// and CurrencyFlow go through PutUnlessEmpty. Keep the method of each field when editing,
    /// since it decides how empty text is treated.
    /// </summary>
    public string? Class { set => Put("class", value); }
    public long? ClientDeviceTs { set => Put("clientDeviceTs", value); }
    public string? Currency1 { set => Put("currency1", value); }
    public string? Currency2 { set => Put("currency2", value); }
    public string? Currency3 { set => Put("currency3", value); }
    public string? Currency4 { set => Put("currency4", value); }
    public string? CurrencyFlow { set => PutUnlessEmpty("currencyFlow", value); }
    public string? Family { set => PutUnlessEmpty("family", value); }
    public long? PlayerId { set => Put("playerId", value); }
    public string? Realm { set => Put("realm", value); }
    public string? Sector { set => Put("sector", value); }
    public string? Subdivision { set => PutUnlessEmpty("subdivision", value); }
    /// <summary>
    /// The total is not worked out from the four amounts: after setting 10 and 5 the caller must
    /// still set 15 here if the event is to carry it.
    /// </summary>
    public long? TotalAmount { set => Put("totalAmount", value); }
    public string? Variety { set => PutUnlessEmpty("variety", value); }
}
