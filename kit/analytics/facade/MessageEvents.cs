using Corvane.Tracking;

namespace Corvane.CvTrack;

/// <summary>An event that names the way by which a player was reached.</summary>
public abstract class CvTrackChannelEvent(string name) : CvTrackEvent(name)
{
    public const string ChannelPn = "pn", ChannelEmail = "email", ChannelA2U = "a2u", ChannelSms = "sms";
    public const string ChannelFacebook = "facebook", ChannelTwitter = "twitter", ChannelFeed = "feed";
}

public abstract class CvTrackDeviceNotificationAction(string kind)
    : CvTrackChannelEvent("message.messaging_notification_" + kind)
{
    public const string StatusSent = "sent", StatusFailed = "failed", StatusReceived = "received";
    public const string StatusOpened = "opened", StatusClicked = "clicked";
    public const string StatusCancelled = "canceled", StatusScheduled = "scheduled";

    public Pid Sender { get; set; }
    public string? SourceChannel { get; set; }
    public string? Status { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) => data
        .Datum("fromPlayerId", Sender.ToString())
        .Datum("channel", SourceChannel)
        .Datum("overrideRealm", kind)
        .Datum("status", Status);
}

public sealed class CvTrackLocalNotificationAction() : CvTrackDeviceNotificationAction("local");

public sealed class CvTrackScheduledNotificationAction() : CvTrackDeviceNotificationAction("scheduled")
{
    public string? TemplateId { get; set; }
    public string? TemplateName { get; set; }
    public string? CampaignId { get; set; }
    public string? CampaignName { get; set; }
    public string? InstanceId { get; set; }
    public string? SendKey { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) => base.Write(data)
        .Datum("overrideFamily", $"{TemplateId}:{TemplateName}")
        .Datum("overrideClass", $"{CampaignId}:{CampaignName}")
        .Datum("overrideVariety", InstanceId)
        .DatumIfSet("sendKey", SendKey);
}

public sealed class CvTrackPlayerGraphAction() : CvTrackEvent("message.friend_list", "1.0.1")
{
    public const string GroupInvite = "invite", GroupBond = "bond";
    public const string ActionCreated = "created", ActionAccepted = "accepted";
    public const string ActionViewed = "viewed", ActionDeleted = "deleted";

    public Pid Sender { get; set; }
    public List<Pid>? Recipients { get; set; }
    public string? Action { get; set; }
    public string? Group { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) => data
        .Datum("fromPlayerId", Sender.ToString())
        .Datum("targetPlayerIds", Recipients?.ConvertAll(recipient => recipient.ToString()))
        .Datum("overrideFamily", Action)
        .Datum("channel", "game_client")
        .DatumIfSet("overrideRealm", Group);
}

public abstract class CvTrackGiftEvent() : CvTrackEvent("social.gifts", "1.0.1")
{
    public const string RelationshipTypeFriend = "friend", RelationshipTypeGuild = "guild";
    public const string RelationshipTypeAlly = "ally", RelationshipTypeNone = "none";

    public string? RelationshipType { get; set; }
    public string? Gift { get; set; }
    public long Amount { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) =>
        data.Datum("action", "gift").Datum("realm", RelationshipType).Datum("sector", Gift).Datum("amount", Amount);
}

public sealed class CvTrackInAppGiftingEvent : CvTrackGiftEvent;
public sealed class CvTrackPlayerGiftAction : CvTrackGiftEvent;
