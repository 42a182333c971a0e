/*
 * Builds the calls for goods, currency flows and payments. The two goods calls share WriteGoods,
 * which checks the name and writes the common members, and then add their own; the economy and
 * payment calls check their first currency and write their bodies directly. A failed check gives
 * null, and a finished body goes to Make together with the type name of the call.
 */
namespace Corvane.Tracking;

// What players own, earn and pay.
public abstract partial class TrackCallFactoryBase
{
    /// <summary>
    /// A null from WriteGoods means the goods were refused, and it is passed on as a null call. The
    /// member names differ in style, itemCode beside image_url, and are part of what is sent, so
    /// they can't be changed to match.
    /// </summary>
    public virtual TrackCallBase? CreateGoodsPurchaseTrack(Goods goods, string? itemCode = null,
        string? imageUrl = null, DateTime? clientDeviceTs = null) =>
        WriteGoods(goods, clientDeviceTs) is { } body
            ? Make("goodsPurchase", body.PutIfSet("itemCode", itemCode).PutIfSet("image_url", imageUrl)) : null;

    public virtual TrackCallBase? CreateGoodsUseTrack(Goods goods, string? useType = null,
        DateTime? clientDeviceTs = null) =>
        WriteGoods(goods, clientDeviceTs) is { } body ? Make("goodsUse", body.PutIfSet("useType", useType)) : null;

    /// <summary>
    /// Two things are required, amount1 by its type and currency1 by the check; an empty currency1
    /// gives null before a body is made. The other currencies and amounts are optional and
    /// independent of each other: no check asks for currency2 when amount2 is given.
    /// </summary>
    public virtual TrackCallBase? CreateEconomyTrack(double amount1, string? currency1, Taxonomy? taxonomy = null,
        string? currency2 = null, string? currency3 = null, string? currency4 = null,
        string? currencyFlow = null, double? amount2 = null, double? amount3 = null,
        double? amount4 = null, double? totalAmount = null, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(currency1, "!string.IsNullOrEmpty(currency1)") ? null
        : Make("economy", new CallBody().Put("amount1", amount1).Put("currency1", currency1)
            .PutDeviceTime(clientDeviceTs).PutIfSet("totalAmount", totalAmount)
            .PutIfSet("currency2", currency2).PutIfSet("currency3", currency3).PutIfSet("currency4", currency4)
            .PutIfSet("currencyFlow", currencyFlow)
            .PutIfSet("amount2", amount2).PutIfSet("amount3", amount3).PutIfSet("amount4", amount4).Put(taxonomy));

    /// <summary>
    /// Amounts are whole numbers here, unlike the doubles of the economy call, so a fraction must
    /// be converted by the caller. The provider is sent as its text from TrackEnums, not as the
    /// number of the enum.
    /// </summary>
    public virtual TrackCallBase? CreatePaymentTrack(int amount1, string? currency1, Provider provider,
        string? transId = null, string? status = null, string? realm = null, string? sector = null,
        int? amount2 = null, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(currency1, "!string.IsNullOrEmpty(currency1)") ? null
        : Make("payment", new CallBody().Put("amount1", amount1).Put("currency1", currency1)
            .Put("provider", TrackEnums.StringValue(provider)).PutDeviceTime(clientDeviceTs)
            .PutIfSet("transId", transId).PutIfSet("status", status).PutIfSet("realm", realm).PutIfSet("sector", sector)
            .PutIfSet("amount2", amount2));

    /// <summary>
    /// Goods with an empty name give null, and so both goods calls give null for them. PutNumbered
    /// takes its values by position, so the currencies and values must stay in the order 1 to 4.
    /// </summary>
    static CallBody? WriteGoods(Goods goods, DateTime? clientDeviceTs) =>
        !Preconditions.NotNullOrEmpty(goods.GoodsName, "!string.IsNullOrEmpty(goodsName)") ? null
        : new CallBody().Put("goodsName", goods.GoodsName).Put("goodsType", TrackEnums.StringValue(goods.GoodsType))
            .Put("goodsSubType", TrackEnums.StringValue(goods.GoodsSubtype))
            .PutDeviceTime(clientDeviceTs).PutIfSet("amount1", goods.Amount1).PutIfSet("totalAmount", goods.TotalAmount)
            .PutNumbered("currency", goods.Currency1, goods.Currency2, goods.Currency3, goods.Currency4)
            .PutIfSet("currencyFlow", goods.CurrencyFlow)
            .PutIfSet("sampleRate", goods.SampleRate)
            .PutNumbered("value", goods.Value1, goods.Value2, goods.Value3, goods.Value4)
            .PutIfSet("paidAmount", goods.PaidAmount).PutIfSet("paidBalance", goods.PaidBalance)
            .PutIfSet("freeAmount", goods.FreeAmount).PutIfSet("freeBalance", goods.FreeBalance).Put(goods.Taxonomy);
}

/// <summary>What was bought or used, for how much, and what the player has left.</summary>
public sealed record Goods(string? GoodsName, GoodsType GoodsType, GoodsSubtype GoodsSubtype)
{
    /// <summary>
    /// The members from here on are nullable so that zero can be told from not given: a FreeBalance
    /// of 0 is a balance, null is none reported.
    /// </summary>
    public Taxonomy? Taxonomy { get; init; }
    public double? Amount1 { get; init; }
    public double? TotalAmount { get; init; }
    public string? Currency1 { get; init; }
    public string? Currency2 { get; init; }
    public string? Currency3 { get; init; }
    public string? Currency4 { get; init; }
    public string? CurrencyFlow { get; init; }
    public double? Value1 { get; init; }
    public double? Value2 { get; init; }
    public double? Value3 { get; init; }
    public double? Value4 { get; init; }
    public double? PaidAmount { get; init; }
    public double? PaidBalance { get; init; }
    public double? FreeAmount { get; init; }
    public double? FreeBalance { get; init; }
    public double? SampleRate { get; init; }
}
