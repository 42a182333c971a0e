namespace Corvane.Services;

/// <summary>What goes along with the push contact. Registered by the game.</summary>
public sealed record NotificationsSettings(string Locale, string ProductId);

/// <summary>Tells the back end at every start where this copy of the game gets its push notifications.</summary>
public sealed class PushNotificationTokenManager(
    MessagingService messagingService, ServiceClientBase serviceClient, DeviceInfoBase deviceInfo, NotificationsSettings settings)
{
    /// <summary>Nobody waits for it: a game whose contact is not saved only goes without notices.</summary>
    public Task<Result<MessagingError>> RequestPushNotificationToken() => serviceClient.WaitForReady()
        .CallbackOrLogErrors(Log<PushNotificationTokenManager>.Instance, "Waiting for service client to be ready", _ =>
            messagingService.SavePushNotificationContact(PushNotificationPlatform.Gcm, settings.ProductId, deviceInfo.DeviceUniqueIdentifier, settings.Locale))
        .LogIfAnyErrors(Log<PushNotificationTokenManager>.Instance, "Saving push notification contact");
}

public sealed class CvkDependencyMessagingNotificationsVaelo : Cvk.Dependency<CvkDependencyServicesMessaging>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init => new NotificationCenter(init.Get<PreferencesBase>(), init.Get<IHeartBeat>()));
        builder.SetFactory(init =>
        {
            var tokenManager = new PushNotificationTokenManager(
                init.Get<MessagingService>(), init.Get<ServiceClientBase>(), init.Get<DeviceInfoBase>(), init.Get<NotificationsSettings>());
            tokenManager.RequestPushNotificationToken();
            return tokenManager;
        });
    }
}
