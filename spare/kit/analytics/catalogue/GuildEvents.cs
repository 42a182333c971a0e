/*
 * Catalogues the guild events, one class for each thing that can happen. The word given to the
 * base constructor becomes Realm and also the end of the event name, so "join" is sent as
 * "count.guilds_join". The chosen base decides what a caller can fill in: CvTrackGuildsEvent has
 * the common data, CvTrackGuildsGuildEvent adds the guild, and CvTrackGuildsTargetEvent adds the
 * player acted upon. Classes with a body use the remaining slots for one or two details of their
 * own.
 */
namespace Corvane.Tracking;

/// <summary>
/// Needs no body, since the target base already takes the guild and the target player. Changing the
/// base of such a class changes which data its callers can send.
/// </summary>
public sealed class CvTrackGuildsCancelInvitePlayer() : CvTrackGuildsTargetEvent("cancel_invite_player");
public sealed class CvTrackGuildsCancelRequestToJoin() : CvTrackGuildsGuildEvent("cancel_request_to_join");
/// <summary>
/// Takes a TargetPlayer through its base, which the plain cancel_request_to_join event does not.
/// </summary>
public sealed class CvTrackGuildsComplianceCancelRequestToJoin()
    : CvTrackGuildsTargetEvent("compliance_cancel_request_to_join");
public sealed class CvTrackGuildsComplianceRemoveMember() : CvTrackGuildsTargetEvent("compliance_remove_member");
public sealed class CvTrackGuildsDeclineInvite() : CvTrackGuildsGuildEvent("decline_invite");
public sealed class CvTrackGuildsDeclineRequest() : CvTrackGuildsTargetEvent("decline_request");
public sealed class CvTrackGuildsDeleteGuild() : CvTrackGuildsGuildEvent("delete_guild");
public sealed class CvTrackGuildsGuildPlayerBan() : CvTrackGuildsTargetEvent("guild_player_ban");
public sealed class CvTrackGuildsGuildPlayerUnban() : CvTrackGuildsTargetEvent("guild_player_unban");
public sealed class CvTrackGuildsInvitePlayer() : CvTrackGuildsTargetEvent("invite_player");
public sealed class CvTrackGuildsRequestToJoin() : CvTrackGuildsGuildEvent("request_to_join");
public sealed class CvTrackGuildsUpdateGuildMeta() : CvTrackGuildsGuildEvent("update_guild_meta");
/// <summary>
/// The class name is shortened but the text is not: "update_player_attribute" is what reaches Realm
/// and the event name, so the class can be renamed without changing the data.
/// </summary>
public sealed class CvTrackGuildsUpdatePlayerAttrib() : CvTrackGuildsGuildEvent("update_player_attribute");
public sealed class CvTrackGuildsUpdatePlayerMeta() : CvTrackGuildsGuildEvent("update_player_meta");
public sealed class CvTrackGuildsUpdatePlayerguildAttrib() : CvTrackGuildsGuildEvent("update_playerguild_attribute");
public sealed class CvTrackGuildsUpdatePlayerguildMeta() : CvTrackGuildsGuildEvent("update_playerguild_meta");

public sealed class CvTrackGuildsAcceptInvite() : CvTrackGuildsGuildEvent("accept_invite")
{
    /// <summary>
    /// Variety is a text slot, so the count passes through AsText. Other guild events put a role,
    /// an invite status or an attribute name there, and only the event tells them apart.
    /// </summary>
    public long? MemberCount { set => Carrier.Variety = AsText(value); }
}

public sealed class CvTrackGuildsAcceptRequest() : CvTrackGuildsTargetEvent("accept_request")
{
    public long? MemberCount { set => Carrier.Variety = AsText(value); }
}

public sealed class CvTrackGuildsAddMember() : CvTrackGuildsTargetEvent("add_member")
{
    public long? MemberCount { set => Carrier.Variety = AsText(value); }
}

public sealed class CvTrackGuildsAddRole() : CvTrackGuildsTargetEvent("add_role")
{
    /// <summary>
    /// The role is free text and goes out as given, in the slot that add_member uses for a count.
    /// </summary>
    public string? RoleAdded { set => Carrier.Variety = value; }
}

public sealed class CvTrackGuildsComplianceDeleteGuild() : CvTrackGuildsGuildEvent("compliance_delete_guild")
{
    /// <summary>
    /// Declared again in the create event with the same texts. The two are different types, so a
    /// new status has to be added to both.
    /// </summary>
    public enum EGuildInviteStatus { [Wire("open")] Open, [Wire("closed")] Closed, [Wire("secret")] Secret }

    public EGuildInviteStatus GuildInviteStatus { set => Carrier.Variety = value.ToWire(); }
}

public sealed class CvTrackGuildsCreateGuild() : CvTrackGuildsGuildEvent("create_guild")
{
    public enum EGuildInviteStatus { [Wire("open")] Open, [Wire("closed")] Closed, [Wire("secret")] Secret }

    public EGuildInviteStatus GuildInviteStatus { set => Carrier.Variety = value.ToWire(); }
}

public sealed class CvTrackGuildsJoin() : CvTrackGuildsGuildEvent("join")
{
    public long? MemberCount { set => Carrier.Variety = AsText(value); }
}

public sealed class CvTrackGuildsKickOut() : CvTrackGuildsTargetEvent("kick_out")
{
    public long? MemberCount { set => Carrier.Variety = AsText(value); }
}

public sealed class CvTrackGuildsLeaveGuild() : CvTrackGuildsGuildEvent("leave_guild")
{
    public long? MemberCount { set => Carrier.Variety = AsText(value); }
}

public sealed class CvTrackGuildsPlayerPruneDemote() : CvTrackGuildsTargetEvent("player_prune_demote")
{
    public string? RoleRemoved { set => Carrier.Variety = value; }
}

public sealed class CvTrackGuildsPlayerPruneRemove() : CvTrackGuildsTargetEvent("player_prune_remove")
{
    public long? MemberCount { set => Carrier.Variety = AsText(value); }
}

public sealed class CvTrackGuildsRemoveRole() : CvTrackGuildsTargetEvent("remove_role")
{
    public string? RoleRemoved { set => Carrier.Variety = value; }
}

/// <summary>
/// Derives from the common base rather than the target base, so it has no GuildId. That is why it
/// declares TargetPlayer itself, writing to the same Family slot as the target events.
/// </summary>
public sealed class CvTrackGuildsSystemBan() : CvTrackGuildsEvent("system_ban")
{
    public long? TargetPlayer { set => Carrier.Family = AsText(value); }
}

public sealed class CvTrackGuildsSystemUnban() : CvTrackGuildsEvent("system_unban")
{
    public long? TargetPlayer { set => Carrier.Family = AsText(value); }
}

public sealed class CvTrackGuildsUpdateGuildAttrib() : CvTrackGuildsGuildEvent("update_guild_attribute")
{
    public string? AttributeName { set => Carrier.Variety = value; }
    /// <summary>
    /// Family holds the target player in target events. This class derives from the guild base,
    /// which has no TargetPlayer, so the two uses can't collide in one event.
    /// </summary>
    public string? AttributeValue { set => Carrier.Family = value; }
}

public sealed class CvTrackGuildsUpdateGuildCurrency() : CvTrackGuildsGuildEvent("update_guild_currency")
{
    /// <summary>
    /// The text here is "rollup", while the two player currency events send "roll_up". The enums
    /// are therefore not interchangeable, and a shared one would change the data.
    /// </summary>
    public enum ERollUpStatus { [Wire("nonroll_up")] NonrollUp, [Wire("rollup")] Rollup }

    public ERollUpStatus RollUpStatus { set => Carrier.Class = value.ToWire(); }
}

public sealed class CvTrackGuildsUpdatePlayerCurrency() : CvTrackGuildsGuildEvent("update_player_currency")
{
    public enum ERollUpStatus { [Wire("nonroll_up")] NonrollUp, [Wire("roll_up")] RollUp }

    public ERollUpStatus RollUpStatus { set => Carrier.Class = value.ToWire(); }
}

public sealed class CvTrackGuildsUpdatePlayerguildCurrency() : CvTrackGuildsGuildEvent("update_playerguild_currency")
{
    public enum ERollUpStatus { [Wire("nonroll_up")] NonrollUp, [Wire("roll_up")] RollUp }

    public ERollUpStatus RollUpStatus { set => Carrier.Class = value.ToWire(); }
}
