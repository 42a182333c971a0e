/*
 * Turns what the game tells into tracking calls and hook notifications. Each argument check is
 * evaluated before Run is entered, so a bad argument is reported even when the service has not
 * started. Inside Run the body asks the sampler where it has a say, sends, and then raises the
 * hook whether or not anything was sent. The body awaits nothing, so an accepted call does not
 * mean a delivered one. LogEvent stands apart: it goes past Run and gives the caller the task.
 */
using System.Runtime.CompilerServices;
using Corvane.CvTrack;
using Corvane.Tracking;

namespace Corvane.Analytics;

// What the player and the game do. The sampler decides what is sent; the hooks hear of everything.
public sealed partial class AnalyticsService
{
    /// <summary>
    /// GameActions is one counter shared by game actions, finished tutorials and registrations; the
    /// taxonomy or the attribute tells them apart.
    /// </summary>
    const string GameActions = "game_actions", LocalChannel = "local_notif";

    public bool OnSetGameLanguage(string inGameLanguage, string? localeType = "")
    {
        return Run(IsGiven(inGameLanguage, "inGameLocale"), () =>
        {
            // A sampled language goes out three times: as a language change, as a count and as a
            // typed event. The hook is given the language without its type.
            if (sampler.ShouldTrackGameLanguage())
            {
                var type = string.IsNullOrEmpty(localeType) ? CvTrackGameLocaleEvent.LocaleTypeGameUiLang : localeType;
                shared.TrackService.LogLanguage(inGameLanguage, taxonomy: new("game_locale"), isChanged: true)
                    .Watch("LogLanguage", inGameLanguage);
                CountOnce("locale", new(inGameLanguage, type), null);
                LogEvent(new CvTrackGameLocaleEvent { LocaleType = type, Locale = inGameLanguage }.ToTrackEvent());
            }
            hooks.RaiseSetGameLanguage(inGameLanguage);
        });
    }

    public bool Count(string counter, params string?[]? parameters) => Count(counter, 1, parameters);

    public bool Count(string counter, int value, params string?[]? parameters) => Run(IsGiven(counter, "counter"), () =>
    {
        parameters ??= [];
        if (sampler.ShouldTrackCount(counter, parameters)) shared.Count(counter, value, ToTaxonomy(parameters));
        hooks.RaiseCountPerformed(counter, value, parameters);
    }, failure: "OnCount");

    public bool OnGameAction(string gameAction, params string?[]? parameters) =>
        OnGameAction(gameAction, 1, parameters);

    public bool OnGameAction(string gameAction, int value, params string?[]? parameters)
    {
        return Run(IsGiven(gameAction, "gameAction"), () =>
        {
            parameters ??= [];
            // The null in front moves the parameters one level down, and the action itself goes
            // into Realm. With a and b the levels are null, a, b, null, null. A fifth parameter no
            // longer fits and is left out, while the hook still gets it.
            if (sampler.ShouldTrackGameAction(gameAction, parameters))
                shared.Count(GameActions, value, ToTaxonomy([null, .. parameters]) with { Realm = gameAction });
            hooks.RaiseGameAction(gameAction, value, parameters);
        });
    }

    public bool OnLevelUp(string level) => Run(IsGiven(level, "level"), () =>
    {
        if (sampler.ShouldTrackLevelUp())
            shared.TrackService.LogLevel(StringUtil.ParseInt(level, -1)).Watch("LogLevel", level);
        hooks.RaiseLevelUp(level);
    });

    public bool OnFtueCompleted() => Run(true, () =>
    {
        if (sampler.ShouldTrackFtueCompleted()) CountOnce(GameActions, null, "FTUEComplete");
        hooks.RaiseFtueCompleted();
    });

    public bool OnTutorialCompleted(string? tutorialName) => Run(true, () =>
    {
        if (sampler.ShouldTrackTutorialCompleted(tutorialName))
            CountOnce(GameActions, new(tutorialName), "TutorialComplete");
        hooks.RaiseTutorialCompleted(tutorialName);
    });

    public bool OnUserRegistered(Snid snid) => Run(true, () =>
    {
        // The sampler is not asked here, so each accepted registration is counted.
        CountOnce(GameActions, new(snid.ToName()), "Registration");
        hooks.RaiseUserRegistered(snid);
    });

    public bool OnLocalNotificationScheduled(string templateName, string notificationId, DateTime utcDeliveryTime)
    {
        // The single & runs both checks, so a call with a missing name and a bad time gets both
        // reported. The time must be strictly later than now: a delivery at this very moment is
        // refused.
        var isSound = IsNamed(templateName, notificationId) & Preconditions.True(
            utcDeliveryTime.Kind == DateTimeKind.Utc && utcDeliveryTime > shared.UtcNow,
            "OnLocalNotificationScheduled() has been called with a deliveryTime not in the future or not UTC.");
        return Run(isSound, () =>
        {
            // The message is logged under its delivery time, not the time of this call; a
            // cancellation passes null there instead.
            LogLocal(templateName, notificationId, "scheduled", where =>
                LogMessage(where, "c:scheduled", utcDeliveryTime));
            hooks.RaiseLocalNotificationScheduled(templateName, notificationId, utcDeliveryTime);
        });
    }

    public bool OnLocalNotificationCanceled(string templateName, string notificationId)
    {
        return Run(IsNamed(templateName, notificationId), () =>
        {
            LogLocal(templateName, notificationId, "canceled", where => LogMessage(where, "d:canceled", null));
            hooks.RaiseLocalNotificationCanceled(templateName, notificationId);
        });
    }

    public bool OnLocalNotificationClicked(string templateName, string notificationId)
    {
        return Run(IsNamed(templateName, notificationId), () =>
        {
            LogLocal(templateName, notificationId, "clicked", where => shared.TrackService
                .LogMessageClick(null, LocalChannel, clickType1: "click", overrideTaxonomy: where)
                .Watch("LogMessageClick", LocalChannel));
            hooks.RaiseLocalNotificationClicked(templateName, notificationId);
        });
    }

    public bool OnPushNotificationClicked(string sendKey) => Run(IsGiven(sendKey, "sendKey"), () =>
    {
        if (sampler.ShouldTrackPushNotification())
            shared.TrackService.LogMessageClickSendKey(sendKey, "click").Watch("LogMessageClickSendKey");
        hooks.RaisePushNotificationClicked(sendKey);
    });

    /// <summary>Passes a typed event on, also before the start.</summary>
    public Task<Result<TrackEventError>> LogEvent(TrackEventBase? trackEvent)
    {
        var isSound = Preconditions.False(disposed, "AnalyticsService was already disposed when calling LogEvent")
            & Preconditions.NotNull(trackEvent, "trackEvent");
        if (!isSound) return Failed("Precondition Failed.", TrackEventDroppedCause.PreconditionFailed);
        try
        {
            // The task is returned without being awaited, so the catch covers what the call itself
            // throws; a failure inside the task reaches the caller through it.
            return shared.TrackService.LogEvent(trackEvent!);
        }
        catch (Exception e)
        {
            Log<AnalyticsService>.Error(e, "LogEvent failed");
            return Failed(e.Message, TrackEventDroppedCause.Canceled);
        }

        static Task<Result<TrackEventError>> Failed(string message, TrackEventDroppedCause cause) =>
            Task.FromResult(Result<TrackEventError>.Error(TrackEventError.UnknownTrackEventError, message, new(cause)));
    }

    /// <summary>
    /// Once means a value of 1. Nothing here remembers earlier calls, so a second one is sent
    /// again.
    /// </summary>
    void CountOnce(string counter, Taxonomy? taxonomy, string? attribute) =>
        shared.TrackService.LogCount(counter, 1, taxonomy, attribute).Watch("LogCount", counter);

    /// <summary>Each step of a local notification is told twice: by the older call, and by a typed event.</summary>
    void LogLocal(string templateName, string notificationId, string status, Action<Taxonomy> logCall)
    {
        // Asked by template alone, and for both reports together; the caller raises its hook in
        // either case.
        if (!sampler.ShouldTrackLocalNotification(templateName)) return;
        logCall(new("game_client", Family: $"{templateName}|{notificationId}"));
        LogEvent(new CvTrackScheduledNotificationAction
        {
            Sender = serviceClient.Session?.PlayerId ?? default,
            Status = status,
            SourceChannel = serviceClient.Session?.Snid.ToName(),
            TemplateId = notificationId,
            TemplateName = templateName,
        }.ToTrackEvent());
    }

    void LogMessage(Taxonomy where, string status, DateTime? time)
    {
        // Without a session the list of receivers is empty, and the message is logged all the
        // same.
        Cvid[] receivers = serviceClient.Session is { } own ? [own.Cvid] : [];
        shared.TrackService.LogMessage(receivers, LocalChannel, overrideFromTime: time, overrideTaxonomy: where,
            status: status)
            .Watch("LogMessage", LocalChannel);
    }

    /// <summary>
    /// The check stops at the first missing name, so one call gives one report. The operation is
    /// passed on by hand, or the report would name this method in place of the public one.
    /// </summary>
    static bool IsNamed(string? templateName, string? notificationId, [CallerMemberName] string operation = "") =>
        IsGiven(templateName, "templateName or notificationId", operation)
        && IsGiven(notificationId, "templateName or notificationId", operation);

    static Taxonomy ToTaxonomy(string?[] levels)
    {
        // Five levels are read and further ones dropped. Blank levels and places past the end
        // become null: the two levels " a " and "" give a, null, null, null, null.
        return new(Level(0), Level(1), Level(2), Level(3), Level(4));

        string? Level(int i) => levels.ElementAtOrDefault(i)?.Trim() is { Length: > 0 } level ? level : null;
    }
}
