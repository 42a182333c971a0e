namespace Pictaro.Notifications;

/// <summary>Has the server tell another player something, and reports the clicks on what others have told this one.</summary>
public sealed class PushNotifManager
{
    public static PushNotifManager Instance => Game.Get<PushNotifManager>();

    /// <summary>The experiment decides what it says. The event is the name under which it is reported.</summary>
    public void SendPushNotification(long opponentId, string userName, string experimentName, string eventName,
        Action? onSuccessCallback = null, Action? onFailureCallback = null)
    {
        Send().LogIfAnyErrors(Log<PushNotifManager>.Instance, "SendPushNotification");

        async Task Send()
        {
            var isSent = await LambdaService.Instance.SendPushNotificationViaLambda(opponentId, userName, experimentName, eventName);
            (isSent ? onSuccessCallback : onFailureCallback)?.Invoke();
        }
    }

    public void SendPushNotification(long opponentId, string userName, int templateId) =>
        LambdaService.Instance.SendPushNotificationViaLambda(opponentId, userName, templateId)
            .LogIfAnyErrors(Log<PushNotifManager>.Instance, "SendPushNotificationViaLambda");
}
