/*
 * Guild events that hold their values in ordinary properties until Write copies them into a
 * TrackEventBuilder. Each override calls base.Write first and then adds its own datum, so the data
 * is collected from the base down to the concrete class. Events that stand for a single thing pass
 * a fixed word as second argument to CvTrackGuildEvent. Those that cover several pass null and
 * write "realm" from Action, for which the concrete classes offer constants.
 */
namespace Corvane.CvTrack;

/// <summary>One of several things, of which the caller says which.</summary>
public abstract class CvTrackGuildActionEvent(string name) : CvTrackGuildEvent(name, null)
{
    /// <summary>
    /// The constants of the derived classes are the intended values, but any string is accepted and
    /// written unchanged. Read only when Write runs, so it can be set at any time before that.
    /// </summary>
    public string? Action { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) => base.Write(data).Datum("realm", Action);
}

/// <summary>One of several things that are done to another player.</summary>
public abstract class CvTrackGuildTargetEvent(string name) : CvTrackGuildActionEvent(name)
{
    public Pid TargetPlayer { get; set; }

    /// <summary>
    /// Calls the action base first, so a target event carries both "realm" and "family".
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("family", TargetPlayer.ToString());
}

/// <summary>The answer to a player who wants to join.</summary>
public abstract class CvTrackGuildRequestEvent(string answer)
    : CvTrackGuildEvent("guild_request_" + answer, answer + "_request")
{
    /// <summary>
    /// Declared here as well because this class doesn't derive from the target base, whose "realm"
    /// comes from Action. The answer fixes it instead: "accept" gives the name
    /// "guild_request_accept" and the word "accept_request".
    /// </summary>
    public Pid TargetPlayer { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("family", TargetPlayer.ToString());
}

public sealed class CvTrackGuildDeleteEvent() : CvTrackGuildEvent("guild_delete", "delete_guild");
public sealed class CvTrackGuildPlayerInviteAcceptEvent() : CvTrackGuildEvent("player_invite_accept", "accept_invite");
public sealed class CvTrackGuildPlayerInviteDeclineEvent()
    : CvTrackGuildEvent("player_invite_decline", "decline_invite");
public sealed class CvTrackGuildPlayerInviteJoinEvent() : CvTrackGuildEvent("player_invite_join", "join");
public sealed class CvTrackGuildRequestDeclineEvent() : CvTrackGuildRequestEvent("decline");

public sealed class CvTrackGuildRequestAcceptEvent() : CvTrackGuildRequestEvent("accept")
{
    /// <summary>
    /// Not nullable, so a count that was never set is handed over as 0.
    /// </summary>
    public long MemberCount { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("variety", MemberCount);
}

public sealed class CvTrackGuildCreateEvent() : CvTrackGuildEvent("guild_create", "create_guild")
{
    public const string InviteStatusOpen = "open", InviteStatusClose = "close", InviteStatusSecret = "secret";

    public string? InviteStatus { get; set; }

    /// <summary>
    /// Uses "variety" for the invite status, where the events about members put a count or a role,
    /// so the event name is needed to read it.
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("variety", InviteStatus);
}

public sealed class CvTrackGuildInvitePlayerEvent() : CvTrackGuildTargetEvent("guild_invite_player")
{
    /// <summary>
    /// Inviting and cancelling share one event name and differ only in the "realm" that Action
    /// supplies.
    /// </summary>
    public const string ActionInvite = "invite_player", ActionCancelInvite = "cancel_invite_player";
}

public sealed class CvTrackGuildMemberAddKickEvent() : CvTrackGuildTargetEvent("member_add_kick")
{
    public const string ActionAddMember = "add_member", ActionKickOut = "kick_out";

    public long MemberCount { get; set; }

    /// <summary>
    /// Three overrides contribute here: the action base writes "realm", the target base "family"
    /// and this one "variety".
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("variety", MemberCount);
}

public sealed class CvTrackGuildMemberBanEvent() : CvTrackGuildTargetEvent("member_ban")
{
    public const string ActionBanPlayer = "ban_player", ActionUnbanPlayer = "unban_player";
}

public sealed class CvTrackGuildMemberLeaveEvent() : CvTrackGuildEvent("member_leave", "leave_guild")
{
    public long MemberCount { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("variety", MemberCount);
}

public sealed class CvTrackGuildMemberRoleEvent() : CvTrackGuildTargetEvent("member_role")
{
    public const string ActionAddRole = "add_role", ActionRemoveRole = "remove_role";

    public string? TargetPlayerRole { get; set; }
    public long? TargetPlayerRank { get; set; }

    /// <summary>
    /// Role and rank of the target go through Standing into one value. They're separate from the
    /// role and rank of the player who acts.
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("variety", Standing(TargetPlayerRole, TargetPlayerRank));
}

public sealed class CvTrackGuildPlayerInviteRequestEvent() : CvTrackGuildActionEvent("player_invite_request")
{
    public const string ActionJoinRequest = "request_to_join", ActionCancelJoinRequest = "cancel_request_to_join";
}

public sealed class CvTrackGuildPlayerSystemBanEvent() : CvTrackGuildActionEvent("player_system_ban")
{
    /// <summary>
    /// The capitals are part of the text that is sent, so these don't equal the lower-case
    /// "system_ban" of the Corvane.Tracking event.
    /// </summary>
    public const string ActionSystemBan = "System_Ban", ActionSystemUnban = "System_Unban";

    /// <summary>
    /// Uses RoleSystem whatever role the caller has given, but still takes Rank from the event.
    /// </summary>
    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        base.Write(data).Datum("sector", Standing(RoleSystem, Rank));
}

public sealed class CvTrackGuildPlayerUpdateEvent() : CvTrackGuildActionEvent("player_update")
{
    public const string ActionUpdatePlayerMeta = "update_player_meta";
    public const string ActionUpdatePlayerAttributes = "update_player_attributes";
    /// <summary>
    /// "playerGuild" keeps its capital in the data, so compare these texts exactly.
    /// </summary>
    public const string ActionUpdatePlayerGuildAttribute = "update_playerGuild_attribute";
    public const string ActionUpdatePlayerGuildMeta = "update_playerGuild_meta";
}

public sealed class CvTrackGuildPlayerUpdateCurrencyEvent() : CvTrackGuildActionEvent("player_update_currency")
{
    public const string ActionUpdatePlayerCurrency = "update_player_currency";
    public const string ActionUpdatePlayerGuildCurrency = "update_playerGuild_currency";
    /// <summary>
    /// Not the Wire texts of the ERollUpStatus enums in Corvane.Tracking, which use underscores.
    /// Don't feed one into the other.
    /// </summary>
    public const string RollUpStatusRollUp = "roll-up", RollUpStatusNonRollUp = "nonRoll-up";

    public string? RollUpStatus { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) => base.Write(data).Datum("class", RollUpStatus);
}

/// <summary>
/// Always about the guild's currency, so its word is fixed and there's no Action, unlike the player
/// currency event.
/// </summary>
public sealed class CvTrackGuildUpdateCurrencyEvent()
    : CvTrackGuildEvent("guild_update_currency", "update_guild_currency")
{
    public const string RollUpStatusRollUp = "roll-up", RollUpStatusNonRollUp = "nonRoll-up";

    public string? RollUpStatus { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) => base.Write(data).Datum("class", RollUpStatus);
}

public sealed class CvTrackGuildUpdateEvent() : CvTrackGuildActionEvent("guild_update")
{
    /// <summary>
    /// Attributes and meta share this event, and Action alone tells them apart.
    /// </summary>
    public const string ActionUpdateAttribute = "update_guild_attribute", ActionUpdateMeta = "update_guild_meta";
}
