namespace Corvane.Tracking;

// What players send each other, and what they earn and spend.
public abstract partial class TrackServiceBase
{
    public Task<Result> LogMessage(Cvid[]? toCvidList, string? channel, string? sendKey = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null,
        DateTime? overrideFromTime = null, int? overrideExternalSendId = null,
        Taxonomy? overrideTaxonomy = null, ClientId? overrideToClientId = null,
        int? overrideToGameId = null, Snid? overrideToSnid = null, string? status = null,
        Pid? fromPlayerId = null, Pid[]? targetPlayerIds = null) =>
        Log(fromPlayerId, (calls, player) => calls.CreateMessageTrack(toCvidList, channel, sendKey, overrideKey1,
            overrideKey2, overrideKey3, overrideKey4, overrideKey5,
            overrideFromTime, overrideExternalSendId, overrideTaxonomy, overrideToClientId, overrideToGameId,
            overrideToSnid, status, fromPlayerId ?? player, targetPlayerIds));

    public Task<Result> LogMessageSendKey(string? sendKey, string? status, Cvid[]? toCvidList,
        DateTime? clientDeviceTs = null, Pid[]? toPidList = null) =>
        Log(calls => calls.CreateMessageSendKeyTrack(sendKey, status, toCvidList, clientDeviceTs, toPidList));

    public Task<Result> LogMessageClick(string? sendKey, string? overrideChannel = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null,
        string? clickType1 = null, string? clickType2 = null, string? clickType3 = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        Snid? overrideFromSnid = null, Cvid? overrideFromCvid = null,
        Snid? sendPrimarySnid = null, Cvid? sendPrimaryCvid = null, DateTime? clientDeviceTs = null,
        Pid? targetPlayerId = null, Pid? sendPlayerId = null) =>
        Log(targetPlayerId, (calls, player) => calls.CreateMessageClickTrack(sendKey, overrideChannel, overrideKey1,
            overrideKey2, overrideKey3, overrideKey4, overrideKey5,
            clickType1, clickType2, clickType3, overrideTaxonomy, overrideExternalSendId, overrideFromSnid,
            overrideFromCvid, sendPrimarySnid, sendPrimaryCvid, clientDeviceTs,
            targetPlayerId ?? player, sendPlayerId));

    public Task<Result> LogMessageClickSendKey(string? sendKey, string? clickType1 = null, string? clickType2 = null,
        string? clickType3 = null,
        Snid? sendPrimarySnid = null, Cvid? sendPrimaryCvid = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateMessageClickSendKeyTrack(sendKey, clickType1, clickType2, clickType3, sendPrimarySnid,
            sendPrimaryCvid, clientDeviceTs));

    public Task<Result> LogSocial(string? action, Cvid[]? targetCvidList, Taxonomy? taxonomy = null,
        string? actionObject = null, int? amount = null, string? attribute1 = null,
        bool? sampleByUser = null, double? sampleRate = null, ClientId? targetClientId = null,
        int? targetGameId = null, Snid? targetSnid = null, DateTime? clientDeviceTs = null,
        Pid[]? targetPlayerIds = null) =>
        Log(calls => calls.CreateSocialTrack(action, targetCvidList, taxonomy, actionObject, amount, attribute1,
            sampleByUser, sampleRate, targetClientId, targetGameId, targetSnid,
            clientDeviceTs, targetPlayerIds));

    public Task<Result> LogGoodsPurchase(Goods goods, string? itemCode = null, string? imageUrl = null,
        DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateGoodsPurchaseTrack(goods, itemCode, imageUrl, clientDeviceTs));

    public Task<Result> LogGoodsUse(Goods goods, string? useType = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateGoodsUseTrack(goods, useType, clientDeviceTs));

    public Task<Result> LogEconomy(double amount1, string? currency1, Taxonomy? taxonomy = null,
        string? currency2 = null, string? currency3 = null, string? currency4 = null,
        string? currencyFlow = null, double? amount2 = null, double? amount3 = null,
        double? amount4 = null, double? totalAmount = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreateEconomyTrack(amount1, currency1, taxonomy, currency2, currency3, currency4,
            currencyFlow, amount2, amount3, amount4, totalAmount, clientDeviceTs));

    public Task<Result> LogPayment(int amount1, string? currency1, Provider provider, string? transId = null,
        string? status = null, string? realm = null, string? sector = null,
        int? amount2 = null, DateTime? clientDeviceTs = null) =>
        Log(calls => calls.CreatePaymentTrack(amount1, currency1, provider, transId, status, realm, sector, amount2,
            clientDeviceTs));
}
