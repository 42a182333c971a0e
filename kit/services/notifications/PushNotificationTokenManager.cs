/*
 * Registers for push notifications and hands the registration id to the back end.
 * RequestPushNotificationToken initialises the center and enables pushes; the center then answers
 * by event, with an id or with a failure, and the answer completes the task kept in
 * requestTokenCompletionSource. An id is also saved through the messaging service once the service
 * client is ready. The request can therefore succeed before the contact is saved, and an error in
 * saving goes to the log, not to the caller.
 */
namespace Corvane.Services;

public enum RequestPushNotificationTokenError { InternalError, AlreadyRequestedToken }

/// <summary>Tells the back end at every start where this copy of the game gets its push notifications.</summary>
public sealed class PushNotificationTokenManager : IDisposable
{
    readonly NotificationCenter center = null!;
    readonly MessagingService messagingService = null!;
    readonly ServiceClientBase serviceClient = null!;
    readonly NotificationsSettings settings = null!;
    /// <summary>
    /// Null until a request has enabled pushes. An id that comes without a request is saved all the
    /// same.
    /// </summary>
    TaskCompletionSource<Result<RequestPushNotificationTokenError>>? requestTokenCompletionSource;

    public PushNotificationTokenManager(
        NotificationCenter center, MessagingService messagingService, ServiceClientBase serviceClient,
        NotificationsSettings settings)
    {
        // When this check fails, no event is subscribed and center stays null, which Dispose
        // allows for.
        if (!Given.All((center, "manager"), (messagingService, "messagingService"), (serviceClient, "serviceClient"),
            (settings, "settings"))) return;
        this.center = center;
        this.messagingService = messagingService;
        this.serviceClient = serviceClient;
        this.settings = settings;
        center.RegistrationIdReceived += OnRegistrationIdReceived;
        center.RegistrationFailed += OnRegistrationFailed;
    }

    /// <summary>The player is never asked first.</summary>
    public bool HasAlreadyRequestedToken => true;

    /// <summary>Ends with the registration. The contact is saved later, when somebody has signed in.</summary>
    public Task<Result<RequestPushNotificationTokenError>> RequestPushNotificationToken()
    {
        // The center must be initialised before pushes are enabled. If either step fails, the
        // caller gets a finished task with InternalError, as no event is to be waited for.
        if (!center.Initialize(settings.HandleReceivedNotifications))
        {
            Log<PushNotificationTokenManager>.Error("The notifications have failed to initialise.");
            return Task.FromResult(Failure("The notifications could not be initialised."));
        }
        if (!center.EnablePushNotifications()) return Task.FromResult(Failure("Couldn't enable push notifications."));
        requestTokenCompletionSource = new();
        return requestTokenCompletionSource.Task;
    }

    public void OnRegistrationIdReceived(string? providerName, string registrationId)
    {
        // The match is exact: "APNS" gives ApnsSandbox or Apns by the setting, while "apns", null
        // or an unlisted name gives Unknown. The contact is saved with Unknown too.
        var platform = providerName switch
        {
            "FCM" or "GCM" => PushNotificationPlatform.Gcm,
            "ADM" => PushNotificationPlatform.Adm,
            "APNS" => settings.UseApnsSandbox ? PushNotificationPlatform.ApnsSandbox : PushNotificationPlatform.Apns,
            _ => PushNotificationPlatform.Unknown,
        };
        // TrySetResult does nothing on a task that has already ended, so a further id does not
        // throw here and still gets saved below.
        requestTokenCompletionSource?.TrySetResult(Result<RequestPushNotificationTokenError>.Success());
        var log = Log<PushNotificationTokenManager>.Instance;
        // Save runs only after the client is ready and reads the locale at that moment, so the
        // contact carries the language of then and not of the registration.
        serviceClient.WaitForReady().CallbackOrLogErrors(log, "Waiting for service client to be ready", _ => Save());

        Task Save() => messagingService
            .SavePushNotificationContact(platform, settings.ProductId, registrationId, settings.Locale)
            .LogIfAnyErrors(log, "Saving push notification contact");
    }

    /// <summary>
    /// Ends a waiting request with InternalError and the center's own text. Without a request the
    /// failure is only logged.
    /// </summary>
    public void OnRegistrationFailed(string error)
    {
        Log<PushNotificationTokenManager>.Error("Failed push notification registration: {0}", error);
        requestTokenCompletionSource?.TrySetResult(Failure(error));
    }

    public void Dispose()
    {
        center?.RegistrationIdReceived -= OnRegistrationIdReceived;
        center?.RegistrationFailed -= OnRegistrationFailed;
    }

    static Result<RequestPushNotificationTokenError> Failure(string message) =>
        Result<RequestPushNotificationTokenError>.Error(RequestPushNotificationTokenError.InternalError, message);
}
