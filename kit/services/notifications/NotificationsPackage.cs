/*
 * Builds the token manager and the notification handler around one NotificationCenter, and starts
 * the push registration right in its constructor. The dependency class at the end tells the
 * builder how to make the center and the package from services and settings that are registered
 * elsewhere. Disposal sets a flag that the guarded properties look at, then disposes both parts,
 * which unsubscribe from the center.
 */
using Corvane.Analytics;

namespace Corvane.Services;

/// <summary>
/// Registered by the game. Product and locale go along with the push contact; the locale is the one that the game has
/// by then.
/// </summary>
public sealed record NotificationsSettings(Func<string> CurrentLocale, string ProductId)
{
    /// <summary>
    /// Runs the delegate at each read, so a language changed since the last read is picked up.
    /// </summary>
    public string Locale => CurrentLocale();
    public bool HandleReceivedNotifications { get; init; } = true;
    public bool UseApnsSandbox { get; init; }
}

/// <summary>All that has to do with notices. It registers for pushes as soon as it is there.</summary>
public sealed class NotificationsPackage : IDisposable
{
    const string DisposedPreconditionMessage = "Notifications Package is disposed";

    /// <summary>
    /// Null when the constructor has returned early, hence the null-conditional calls in Dispose.
    /// </summary>
    readonly PushNotificationTokenManager? tokenManager;
    readonly NotificationHandler? notificationHandler;
    bool disposed;

    public NotificationsPackage(NotificationCenter center, MessagingService messaging, ServiceClientBase serviceClient,
        Action<string> reportClick, NotificationsSettings settings)
    {
        Center = center;
        // Center is set before this check and so keeps whatever was passed in. The other
        // properties stay null when the check fails.
        if (!Given.All((center, "manager"), (messaging, "messagingService"), (serviceClient, "servicesCommon"),
            (reportClick, "analytics"), (settings, "settings"))) return;
        Messaging = messaging;
        Settings = settings;
        tokenManager = new(center, messaging, serviceClient, settings);
        // Subscribes before the request below initialises the center, so a click raised during
        // that start is already reported.
        notificationHandler = new(center, reportClick, settings);
        // Nobody waits for this request: the constructor returns at once, and errors go to the
        // log.
        if (tokenManager.HasAlreadyRequestedToken)
            tokenManager.RequestPushNotificationToken()
                .LogIfAnyErrors(Log<NotificationsPackage>.Instance, "auto startup pn token request");
    }

    public NotificationCenter Center { get; }

    /// <summary>None of these after disposal.</summary>
    public PushNotificationTokenManager? TokenManager => WhileThere(tokenManager);
    public NotificationHandler? NotificationHandler => WhileThere(notificationHandler);
    public MessagingService? Messaging => WhileThere(field);
    public NotificationsSettings? Settings => WhileThere(field);

    public void Dispose()
    {
        // Set first, so the guarded properties already give null while the parts are being
        // disposed.
        disposed = true;
        tokenManager?.Dispose();
        notificationHandler?.Dispose();
    }

    T? WhileThere<T>(T? part) where T : class =>
        Preconditions.False(disposed, DisposedPreconditionMessage) ? part : null;
}

public sealed class CvkDependencyMessagingNotificationsVaelo
    : Cvk.Dependency<CvkDependencyServicesMessaging, CvkDependencyMetricsAnalytics>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init => new NotificationCenter(init.Get<PreferencesBase>(), init.Get<IHeartBeat>()));
        // The analytics service is fetched inside the lambda, when a click comes in, and not when
        // the package is built.
        builder.SetFactory(init => new NotificationsPackage(
            init.Get<NotificationCenter>(),
            init.Get<MessagingService>(),
            init.Get<ServiceClientBase>(),
            sendKey => init.Get<AnalyticsService>().OnPushNotificationClicked(sendKey),
            init.Get<NotificationsSettings>()));
    }
}
