/*
 * Builds the calls for social actions, sent messages and clicks on messages. Each method checks
 * its arguments, writes them into a CallBody under the names the service is sent, and passes that
 * to Make; a failed check gives null. Recipients can be named by two parallel lists, and the
 * methods differ in how strictly they compare them: the social call uses SameLength and needs at
 * least one filled list, the message calls use SameLengthIfSet and accept none.
 */
namespace Corvane.Tracking;

// What players send each other, and what becomes of it.
public abstract partial class TrackCallFactoryBase
{
    public virtual TrackCallBase? CreateSocialTrack(string? action, Cvid[]? targetCvidList, Taxonomy? taxonomy,
        string? actionObject, int? amount, string? attribute1,
        bool? sampleByUser, double? sampleRate, ClientId? targetClientId, int? targetGameId, Snid? targetSnid,
        DateTime? clientDeviceTs, Pid[]? targetPlayerIds = null)
    {
        // The checks are collected and judged together at the end, so the later ones still run
        // when an earlier one fails.
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(action, "NotNullOrEmpty(action)");
        checks.True(IsAnySet(targetCvidList, targetPlayerIds),
            "targetCvidList and targetPlayerIds cannot both be null");
        // An empty list counts as a length here: two Cvids with an empty targetPlayerIds are 2
        // against 0 and are refused, while two Cvids with null pass. Two empty lists are equal in
        // length but fail the check before.
        checks.True(SameLength(targetCvidList, targetPlayerIds),
            "Length of targetCvidList and targetPlayerIds arrays should be the same");
        return !checks.IsSuccessful ? null
            : Make("social", new CallBody().Put("action", action).PutDeviceTime(clientDeviceTs)
                .PutIfSet("amount", amount).PutIfSet("actionObject", actionObject)
                .PutIfSet("attribute1", attribute1).PutIfSet("sampleByUser", sampleByUser)
                .PutIfSet("sampleRate", sampleRate).PutIfSet("targetClientId", (int?)targetClientId)
                .PutIfSet("targetGameId", targetGameId).PutIfSet("targetSnid", (int?)targetSnid)
                .PutIfSet("targetPlayerIds", targetPlayerIds).PutIfSet("targetCvidList", targetCvidList).Put(taxonomy));
    }

    /// <summary>
    /// A message without recipients passes, since the check compares the lists only when both are
    /// filled. The channel is written with Put although it may be null. The time of the call comes
    /// from overrideFromTime, and the taxonomy goes through PutOverride rather than Put.
    /// </summary>
    public virtual TrackCallBase? CreateMessageTrack(Cvid[]? toCvidList, string? channel, string? sendKey,
        string? overrideKey1, string? overrideKey2, string? overrideKey3, string? overrideKey4, string? overrideKey5,
        DateTime? overrideFromTime, int? overrideExternalSendId, Taxonomy? overrideTaxonomy,
        ClientId? overrideToClientId, int? overrideToGameId, Snid? overrideToSnid,
        string? status, Pid? fromPlayerId = null, Pid[]? targetPlayerIds = null) =>
        !Preconditions.True(SameLengthIfSet(toCvidList, targetPlayerIds),
            "Length of toCvidList and targetPlayerIds arrays should be the same") ? null
        : Make("message", new CallBody().Put("channel", channel).PutDeviceTime(overrideFromTime)
            .PutIfSet("sendKey", sendKey)
            .PutNumbered("overrideKey", overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5)
            .PutIfSet("overrideExternalSendId", overrideExternalSendId)
            .PutIfSet("overrideToClientId", (int?)overrideToClientId)
            .PutIfSet("overrideToGameId", overrideToGameId).PutIfSet("overrideToSnid", (int?)overrideToSnid)
            .PutIfSet("status", status)
            .PutIfSet("fromPlayerId", fromPlayerId).PutIfSet("targetPlayerIds", targetPlayerIds)
            .PutIfSet("toCvidList", toCvidList).PutOverride(overrideTaxonomy));

    /// <summary>
    /// Needs a send key, unlike CreateMessageTrack, where it is optional. The status is written
    /// without a check, and so may be null.
    /// </summary>
    public virtual TrackCallBase? CreateMessageSendKeyTrack(string? sendKey, string? status, Cvid[]? toCvidList,
        DateTime? clientDeviceTs = null, Pid[]? targetPlayerIds = null)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(sendKey, "NotNullOrEmpty(sendKey)");
        checks.True(SameLengthIfSet(toCvidList, targetPlayerIds), "Length of Pid and Cvid arrays should be the same");
        return !checks.IsSuccessful ? null
            : Make("messageSendKey", new CallBody().Put("sendKey", sendKey).Put("status", status)
                .PutDeviceTime(clientDeviceTs)
                .PutIfSet("toCvidList", toCvidList).PutIfSet("targetPlayerIds", targetPlayerIds));
    }

    /// <summary>
    /// The send key is the one required argument. The nullable casts and the ?. keep a missing
    /// network or Cvid null instead of turning it into a number. The member is named sendPrimarySn,
    /// without the ending of its parameter, here and in CreateMessageClickTrack.
    /// </summary>
    public virtual TrackCallBase? CreateMessageClickSendKeyTrack(string? sendKey, string? clickType1,
        string? clickType2, string? clickType3,
        Snid? sendPrimarySnid, Cvid? sendPrimaryCvid, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(sendKey, "!string.IsNullOrEmpty(sendKey)") ? null
        : Make("messageClickSendKey", new CallBody().Put("sendKey", sendKey).PutDeviceTime(clientDeviceTs)
            .PutNumbered("clickType", clickType1, clickType2, clickType3)
            .PutIfSet("sendPrimarySn", (int?)sendPrimarySnid).PutIfSet("sendPrimaryCvid", sendPrimaryCvid?.Value));

    /// <summary>
    /// Has no check and so returns a call for whatever it is given, even with nothing set. Use
    /// CreateMessageClickSendKeyTrack where a missing send key should be refused. The override keys
    /// and click types are numbered by position, so their order matters.
    /// </summary>
    public virtual TrackCallBase CreateMessageClickTrack(string? sendKey, string? overrideChannel,
        string? overrideKey1, string? overrideKey2, string? overrideKey3, string? overrideKey4, string? overrideKey5,
        string? clickType1, string? clickType2, string? clickType3,
        Taxonomy? overrideTaxonomy, int? overrideExternalSendId, Snid? overrideFromSnid, Cvid? overrideFromCvid,
        Snid? sendPrimarySnid, Cvid? sendPrimaryCvid,
        DateTime? clientDeviceTs, Pid? targetPlayerId = null, Pid? sendPlayerId = null) =>
        Make("messageClick", new CallBody().PutDeviceTime(clientDeviceTs).PutIfSet("sendKey", sendKey)
            .PutIfSet("overrideChannel", overrideChannel)
            .PutNumbered("overrideKey", overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5)
            .PutNumbered("clickType", clickType1, clickType2, clickType3)
            .PutIfSet("overrideExternalSendId", overrideExternalSendId)
            .PutIfSet("overrideFromSnid", (int?)overrideFromSnid).PutIfSet("overrideFromCvid", overrideFromCvid?.Value)
            .PutIfSet("sendPrimarySn", (int?)sendPrimarySnid).PutIfSet("sendPrimaryCvid", sendPrimaryCvid?.Value)
            .PutIfSet("targetPlayerId", targetPlayerId).PutIfSet("sendPlayerId", sendPlayerId)
            .PutOverride(overrideTaxonomy));

    /// <summary>
    /// Treats an empty list like a missing one, which SameLength does not: 2 and 0 entries pass
    /// here, 2 and 2 pass, 2 and 3 are refused.
    /// </summary>
    static bool SameLengthIfSet<T1, T2>(T1[]? one, T2[]? other) =>
        one is not { Length: > 0 } || other is not { Length: > 0 } || one.Length == other.Length;
}
