using static Pictaro.Notifications.LocalNotificationID;

namespace Pictaro.Notifications;

// Asks somebody who has left to come back. Whoever is there again does not need that any more.
public sealed partial class LocalNotificationManager
{
    const long Hour = 3600;

    static readonly LocalNotificationID[] comeBackReminders =
        [REVISIT_LN, REVISIT_LN_DAY3, REVISIT_LN_12_HR, ACTIVE_LN_REMINDER];

    public static bool IsComeBackReminder(LocalNotificationID id) => comeBackReminders.Contains(id);

    /// <summary>The person whom a reminder names.</summary>
    public static long? WhoWaits(NotificationData notice) =>
        KindOf(notice) == ACTIVE_LN_REMINDER && long.TryParse(ExtraOf(notice), out var player) ? player : null;

    /// <summary>The game that a notice offers. The player may have found it before, at another computer.</summary>
    public static string? NewGame(NotificationData notice) =>
        KindOf(notice) == DX_AUTOSTART_LN ? ExtraOf(notice) : null;

    /// <summary>A window that has started the game anew by itself has brought nobody back.</summary>
    public void OnApplicationStarted()
    {
        if (Engine.IsFocused) UnscheduleReminders();
    }

    public void OnApplicationPaused(bool paused)
    {
        if (paused) ScheduleRemindersOnLeaving();
        else UnscheduleReminders();
    }

    /// <summary>
    /// The player turns to another window, or ends the game. A person who waits for him is named, unless many do.
    /// Whoever is away already does not leave once more, whatever his window does meanwhile.
    /// </summary>
    public void ScheduleRemindersOnLeaving()
    {
        if (Array.Exists(comeBackReminders, kind => Ids(kind.ToString()).Count > 0)) return;
        var waiting = GameManager.Instance.GetYourTurnGames().Where(game => game.Data.GameType == GameType.REGULAR)
            .ToList();
        if (waiting.Count is 1 or 2
            && FriendManager.Instance.GetFacebookFriendCachedName(waiting[0].OpponentId) is { } name)
            Schedule(ACTIVE_LN_REMINDER, "", replace: true, [8 * Hour],
                _ => (name, "", ConvertInvariant.ToString(waiting[0].OpponentId)));
        ScheduleLocalNotification(REVISIT_LN_12_HR, triggerGaps: [12 * Hour]);
        ScheduleLocalNotification(REVISIT_LN);
        ScheduleLocalNotification(REVISIT_LN_DAY3);
    }

    void OnFocusChanged(bool isFocused)
    {
        if (isFocused) UnscheduleReminders();
        else ScheduleRemindersOnLeaving();
    }

    void UnscheduleReminders()
    {
        foreach (var kind in comeBackReminders) UnscheduleLocalNotification(kind);
    }
}
