/*
 * Passes the notification center's click and receive events on to the game, with the "sendkey"
 * entry taken out of each notice's user data. The constructor subscribes to the center, OnClicked
 * and OnReceived build the stripped notices and raise the public events through
 * EventsUtil.SafeInvoke, and Dispose unsubscribes. On a click the key, if there is one, goes to
 * the reportClick callback before the game hears of it.
 */
namespace Corvane.Services;

public sealed class NotificationClickedEventArgs(NotificationData notification) : EventArgs
{
    public NotificationData ClickedNotification => notification;
}

public sealed class NotificationsReceivedEventArgs(IReadOnlyList<NotificationData> notifications) : EventArgs
{
    public IReadOnlyList<NotificationData> ReceivedNotifications => notifications;
}

/// <summary>Tells the game of its notices. The key by which a push is counted goes to analytics alone.</summary>
public sealed class NotificationHandler : IDisposable
{
    const string sendKeyKey = "sendkey";

    readonly NotificationCenter center = null!;
    readonly Action<string> reportClick = null!;

    public NotificationHandler(NotificationCenter center, Action<string> reportClick, NotificationsSettings settings)
    {
        // When this check fails, nothing is subscribed and the fields stay null, so Dispose has to
        // reach the center with a null-conditional.
        if (!Given.All((center, "manager"), (reportClick, "analyticsService"), (settings, "settings"))) return;
        this.center = center;
        this.reportClick = reportClick;
        center.NotificationClicked += OnClicked;
        if (settings.HandleReceivedNotifications) center.NotificationsReceived += OnReceived;
    }

    public event EventHandler<NotificationClickedEventArgs>? NotificationClicked;
    public event EventHandler<NotificationsReceivedEventArgs>? NotificationsReceived;

    public void Dispose()
    {
        center?.NotificationClicked -= OnClicked;
        // Removing a handler that was not added does nothing, so this needs no look at
        // HandleReceivedNotifications.
        center?.NotificationsReceived -= OnReceived;
    }

    void OnClicked(NotificationData notice)
    {
        if (notice.UserData.TryGetValue(sendKeyKey, out var sendKey)) reportClick(sendKey);
        var clicked = new NotificationClickedEventArgs(WithoutKey(notice));
        EventsUtil.SafeInvoke(NotificationClicked, Log<NotificationHandler>.Instance, this, clicked);
    }

    void OnReceived(IReadOnlyList<NotificationData> notices)
    {
        var received = new NotificationsReceivedEventArgs([.. notices.Select(WithoutKey)]);
        EventsUtil.SafeInvoke(NotificationsReceived, Log<NotificationHandler>.Instance, this, received);
    }

    /// <summary>
    /// The copy gets a new dictionary, and the center's notice keeps its own. User data with
    /// "sendkey" and "level" comes out with "level" alone.
    /// </summary>
    static NotificationData WithoutKey(NotificationData notice) =>
        notice with { UserData = notice.UserData.Where(data => data.Key != sendKeyKey).ToDictionary() };
}
