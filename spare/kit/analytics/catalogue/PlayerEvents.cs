/*
 * Reports dealings with friends, local notifications and sign-in. The first two fill a
 * CvTrackMessage and the last a CvTrackInstall, each through setters that write straight to
 * Carrier. Fixed choices are enums sent by their Wire texts, so a member can be renamed but its
 * text is part of the data.
 */
namespace Corvane.Tracking;

public sealed class CvTrackFriendList() : CvTrackEvent<CvTrackMessage>(new("message.friend_list", "1.0.1"))
{
    public enum EChannel
    {
        [Wire("graph")] Graph,
        [Wire("game_client")] GameClient,
        [Wire("game_backend")] GameBackend,
    }

    public enum EAction
    {
        [Wire("created")] Created,
        [Wire("accepted")] Accepted,
        [Wire("viewed")] Viewed,
        [Wire("deleted")] Deleted,
    }

    public enum EGroup { [Wire("invite")] Invite, [Wire("bond")] Bond }

    public EChannel Channel { set => Carrier.Channel = value.ToWire(); }
    public long? Sender { set => Carrier.FromPlayerId = value; }
    /// <summary>
    /// What was done goes to OverrideFamily here, whereas the notification event puts its action in
    /// Status, though both use the same carrier type.
    /// </summary>
    public EAction Action { set => Carrier.OverrideFamily = value.ToWire(); }
    public EGroup Group { set => Carrier.OverrideRealm = value.ToWire(); }
    /// <summary>
    /// One event can name several recipients, so there's no need for one event per player.
    /// </summary>
    public long[]? Recipient { set => Carrier.TargetPlayerIds = value; }
}

public sealed class CvTrackMessagingNotificationLocal()
    : CvTrackEvent<CvTrackMessage>(new("message.messaging_notification_local", "1.0.0"))
{
    public enum ESourceChannel
    {
        [Wire("pn")] Pn,
        [Wire("email")] Email,
        [Wire("a2u")] A2u,
        [Wire("sms")] Sms,
        [Wire("facebook")] Facebook,
        [Wire("twitter")] Twitter,
        [Wire("feed")] Feed,
    }

    public enum EAction
    {
        [Wire("sent")] Sent,
        [Wire("failed")] Failed,
        [Wire("received")] Received,
        [Wire("opened")] Opened,
        [Wire("clicked")] Clicked,
        [Wire("canceled")] Canceled,
        [Wire("scheduled")] Scheduled,
    }

    public ESourceChannel SourceChannel { set => Carrier.Channel = value.ToWire(); }
    public long? FromPlayerId { set => Carrier.FromPlayerId = value; }
    public EAction Action { set => Carrier.Status = value.ToWire(); }
}

public sealed class CvTrackPlayerAuth() : CvTrackEvent<CvTrackInstall>(new("install.player_auth", "1.0.0"))
{
    /// <summary>
    /// Free text here, while the two message events limit their channel to an enum.
    /// </summary>
    public string? Channel { set => Carrier.Channel = value; }
    public long? ClientDeviceTs { set => Carrier.ClientDeviceTs = value; }
    public long? ClientId { set => Carrier.ClientId = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }
}
