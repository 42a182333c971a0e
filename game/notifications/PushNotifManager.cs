using System.Globalization;

namespace Pictaro.Notifications;

/// <summary>Has the server tell another player something, and takes in what others have told this one.</summary>
public sealed class PushNotifManager : IDisposable
{
    readonly PushReceiver receiver;
    readonly NotificationCenter center;

    public PushNotifManager(PackageProviderCvk cvk)
    {
        center = cvk.Notifications.Center;
        receiver = new(center, cvk.ServiceClient, cvk.Palvin);
        cvk.Notifications.NotificationHandler!.NotificationClicked += (_, click) =>
        {
            if (click.ClickedNotification.NotificationProfile == NotificationCenter.PushProfile)
                OnPushNotifClicked(click.ClickedNotification);
        };
    }

    public static PushNotifManager Instance => Game.Get<PushNotifManager>();

    /// <summary>The experiment decides what it says. The event is the name under which it is reported.</summary>
    public void SendPushNotification(long opponentId, string userName, string experimentName, string eventName,
        Action? onSuccessCallback = null, Action? onFailureCallback = null)
    {
        Send().LogIfAnyErrors(Log<PushNotifManager>.Instance, "SendPushNotification");

        async Task Send()
        {
            var isSent = await LambdaService.Instance.SendPushNotificationViaLambda(
                opponentId, userName, experimentName, eventName);
            (isSent ? onSuccessCallback : onFailureCallback)?.Invoke();
        }
    }

    public void SendPushNotification(long opponentId, string userName, int templateId) =>
        LambdaService.Instance.SendPushNotificationViaLambda(opponentId, userName, templateId)
            .LogIfAnyErrors(Log<PushNotifManager>.Instance, "SendPushNotificationViaLambda");

    /// <summary>Reports the click, but not before the game has been loaded.</summary>
    public void OnPushNotifClicked(NotificationData? notice)
    {
        if (notice == null) return;
        if (GameManager.Instance.GameLoaded) Report();
        else AuthenticationUtil.Instance.callBackOnTransition += Report;

        void Report()
        {
            AuthenticationUtil.Instance.callBackOnTransition -= Report;
            var taxonomy = new Taxonomy(
                Sector: notice.Title, Family: ConvertInvariant.ToString(notice.Id), Variety: notice.Text);
            CvTrackManager.Instance.LogMessage([], "push_notif", taxonomy: taxonomy, status: "click");
        }
    }

    /// <summary>
    /// The player has opened their game, answered or ended it, so nobody waits any more who has waited until now.
    /// </summary>
    public void DropFrom(long sender)
    {
        foreach (var notice in center.Due.Where(notice => SenderOf(notice) == sender).ToList()) center.Cancel(notice.Id);
    }

    /// <summary>Another player, or a bot. None for a notice that comes from nobody.</summary>
    public static long? SenderOf(NotificationData notice) =>
        long.TryParse(notice.UserData.GetValueOrDefault("sender"), CultureInfo.InvariantCulture, out var sender)
            ? sender
            : null;

    /// <summary>It tells the player that somebody waits for his turn.</summary>
    public static bool IsOfTurn(NotificationData notice) => notice.UserData.ContainsKey("isOfTurn");

    /// <summary>It tells the player that somebody has drawn for him.</summary>
    public static bool IsOfDrawing(NotificationData notice) => notice.UserData.ContainsKey("isOfDrawing");

    public void OnPushNotifReceived(object? sender, NotificationsReceivedEventArgs received) =>
        OnPushNotifClicked(received.ReceivedNotifications.FirstOrDefault());

    public void Dispose() => receiver.Dispose();
}
