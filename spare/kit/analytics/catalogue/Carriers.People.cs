/*
 * Names the fields that events about messages, installs and social actions may carry. Each setter
 * hands its value to the base class CvTrackCarrier under a fixed key, and there are no getters.
 * Numbers and arrays go through Put, while text goes through PutUnlessEmpty except in a few
 * fields. The key is a literal apart from the property's name, so renaming a property leaves the
 * key as it was, and changing the literal changes the data.
 */
namespace Corvane.Tracking;

// The families of events about players and what passes between them.

public sealed class CvTrackMessage(string eventName, string eventVersion) : CvTrackCarrier(eventName, eventVersion)
{
    public string? Channel { set => PutUnlessEmpty("channel", value); }
    public long? ClientDeviceTs { set => Put("clientDeviceTs", value); }
    public long? FromPlayerId { set => Put("fromPlayerId", value); }
    /// <summary>
    /// The override fields keep the prefix in their keys, so "overrideClass" here and "class" in
    /// the carriers below are different fields.
    /// </summary>
    public string? OverrideClass { set => PutUnlessEmpty("overrideClass", value); }
    public long? OverrideExternalSendId { set => Put("overrideExternalSendId", value); }
    public string? OverrideFamily { set => PutUnlessEmpty("overrideFamily", value); }
    public long? OverrideFromTime { set => Put("overrideFromTime", value); }
    /// <summary>
    /// The five keys are independent fields and not a list: setting only OverrideKey3 fills
    /// "overrideKey3" and moves nothing into the first two.
    /// </summary>
    public string? OverrideKey1 { set => PutUnlessEmpty("overrideKey1", value); }
    public string? OverrideKey2 { set => PutUnlessEmpty("overrideKey2", value); }
    public string? OverrideKey3 { set => PutUnlessEmpty("overrideKey3", value); }
    public string? OverrideKey4 { set => PutUnlessEmpty("overrideKey4", value); }
    public string? OverrideKey5 { set => PutUnlessEmpty("overrideKey5", value); }
    public string? OverrideRealm { set => PutUnlessEmpty("overrideRealm", value); }
    public string? OverrideSector { set => PutUnlessEmpty("overrideSector", value); }
    public long? OverrideToClientId { set => Put("overrideToClientId", value); }
    public long? OverrideToGameId { set => Put("overrideToGameId", value); }
    public long? OverrideToSnid { set => Put("overrideToSnid", value); }
    /// <summary>
    /// This text goes through Put, unlike the other text overrides, so it does not share their
    /// treatment of empty text.
    /// </summary>
    public string? OverrideVariety { set => Put("overrideVariety", value); }
    public string? SendKey { set => PutUnlessEmpty("sendKey", value); }
    public string? Status { set => PutUnlessEmpty("status", value); }
    /// <summary>
    /// The whole array is one value under one key, not an entry for each player.
    /// </summary>
    public long[]? TargetPlayerIds { set => Put("targetPlayerIds", value); }
}

public sealed class CvTrackInstall(string eventName, string eventVersion) : CvTrackCarrier(eventName, eventVersion)
{
    /// <summary>
    /// Put is used here, while CvTrackMessage sends the same key through PutUnlessEmpty; a line
    /// copied from one class to the other changes how empty text is handled.
    /// </summary>
    public string? Channel { set => Put("channel", value); }
    public string? Class { set => PutUnlessEmpty("class", value); }
    public long? ClientDeviceTs { set => Put("clientDeviceTs", value); }
    public long? ExternalSendId { set => Put("externalSendId", value); }
    public string? Family { set => PutUnlessEmpty("family", value); }
    public long? FromPlayerId { set => Put("fromPlayerId", value); }
    /// <summary>
    /// The sender's uid and player ID have separate keys, and setting one does not fill the other.
    /// </summary>
    public long? FromUid { set => Put("fromUid", value); }
    public long? PlayerId { set => Put("playerId", value); }
    public string? Realm { set => PutUnlessEmpty("realm", value); }
    public string? Sector { set => PutUnlessEmpty("sector", value); }
    public string? SendKey { set => PutUnlessEmpty("sendKey", value); }
    public long? SendSnid { set => Put("sendSnid", value); }
    public string? Variety { set => PutUnlessEmpty("variety", value); }
}

/// <summary>
/// The base is told that there is no device time, and accordingly this carrier has no
/// ClientDeviceTs setter, unlike the two above. An event that needs that time cannot simply be
/// moved to this family.
/// </summary>
public sealed class CvTrackSocial(string eventName, string eventVersion)
    : CvTrackCarrier(eventName, eventVersion, hasDeviceTime: false)
{
    public string? Action { set => PutUnlessEmpty("action", value); }
    public string? ActionObject { set => PutUnlessEmpty("actionObject", value); }
    /// <summary>
    /// The amount is text here, so the caller formats it: five is passed as "5". CvTrackEconomy
    /// takes its amounts as numbers.
    /// </summary>
    public string? Amount { set => PutUnlessEmpty("amount", value); }
    public string? Attribute1 { set => PutUnlessEmpty("attribute1", value); }
    public string? Class { set => PutUnlessEmpty("class", value); }
    public string? Family { set => PutUnlessEmpty("family", value); }
    public long? PlayerId { set => Put("playerId", value); }
    public string? Realm { set => PutUnlessEmpty("realm", value); }
    public string? Sector { set => PutUnlessEmpty("sector", value); }
    public long? TargetClientId { set => Put("targetClientId", value); }
    public long? TargetGameId { set => Put("targetGameId", value); }
    public long[]? TargetPlayerIds { set => Put("targetPlayerIds", value); }
    public long? TargetSnid { set => Put("targetSnid", value); }
    public string? Variety { set => PutUnlessEmpty("variety", value); }
}
