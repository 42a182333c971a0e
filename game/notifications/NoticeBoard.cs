using static Pictaro.Notifications.LocalNotificationID;

namespace Pictaro.Notifications;

/// <summary>
/// Shows the notices that are due, one after the other, whenever the player is not in the middle of something.
/// </summary>
public sealed class NoticeBoard : Component
{
    /// <summary>Seconds. A notice that had to make way before it could be read comes again.</summary>
    const float Beat = 0.5f, ReadingTime = 1.5f, ShowingTime = 6;

    /// <summary>Seconds until the games are asked for again when they have not come.</summary>
    const float LongPause = 3;

    /// <summary>
    /// Seconds. When the player has gone on with a turn for so long, all that he has missed is there, and what comes
    /// from then on is news.
    /// </summary>
    const float Settling = 30;

    NoticeToast toast = null!;
    NotificationData? shown;
    float shownFor, readFor, playedOn;

    /// <summary>For the next notice.</summary>
    Task search = Task.CompletedTask;

    /// <summary>The player has just come, or come back.</summary>
    bool isBack = true;

    bool wasRoomEmpty;

    /// <summary>Shown to an empty room. One of them greets the player when he is back.</summary>
    readonly HashSet<int> missed = [];

    static NotificationCenter Center => Game.Cvk.Notifications.Center;

    static bool IsPlayerFree =>
        GameStateManager.Instance.Contains<GameStateHome>() && !GameStateManager.Instance.IsInTurn
        && !AdManager.Instance.IsFullScreenAdShowing
        && !PopupManager.Instance.IsScreenCovered && !Engine.IsPaused;

    /// <summary>The hand may be on its way to what lies below.</summary>
    static bool CanCome => IsPlayerFree && !PointerInput.IsAiming;

    protected override void Created()
    {
        toast = Object.Get<NoticeToast>()!;
        toast.Clicked += OnClicked;
        Engine.Paused += OnPaused;
        Engine.Woken += OnWoken;
        Center.NotificationsReceived += OnReceived;
        Run(Watch());
    }

    protected override void Destroyed()
    {
        Engine.Paused -= OnPaused;
        Engine.Woken -= OnWoken;
        Center.NotificationsReceived -= OnReceived;
    }

    void OnPaused(bool isPaused) => isBack = true;
    void OnWoken() => isBack = true;

    /// <summary>What comes together has waited, perhaps until the network was back.</summary>
    void OnReceived(IReadOnlyList<NotificationData> notices) => isBack |= notices.Count > 1;

    IEnumerator<object?> Watch()
    {
        var beat = new WaitSeconds(Beat);
        while (true)
        {
            yield return beat;
            // He may have left in the middle of something, where no notice comes.
            isBack |= Renewal.IsPlayerGone && !IsPlayerFree;
            if (wasRoomEmpty && !Renewal.IsRoomEmpty)
            {
                isBack = true;
                missed.Clear();
                // What he finds on the screen has greeted him.
                if (shown != null && !IsReminder(shown)) DropOldNews();
            }
            wasRoomEmpty = Renewal.IsRoomEmpty;
            playedOn = isBack && !Renewal.IsPlayerGone && GameStateManager.Instance.IsInTurn ? playedOn + Beat : 0;
            if (playedOn >= Settling) DropOldNews();
            if (shown != null) Age(shown);
            else if (search.IsCompleted && CanCome && !GameManager.Instance.GoOnSending())
                search = ShowNext().LogIfAnyErrors(Log<NoticeBoard>.Instance, "ShowNext");
        }
    }

    /// <summary>
    /// A notice may be quicker than the turn it speaks of, above all when the computer wakes up. The player may also
    /// have answered since, or the game have ended: perhaps elsewhere, or while the computer slept.
    /// </summary>
    async Task ShowNext()
    {
        if (Center.Due.Any(notice => MayShow(notice) && WhoWaits(notice) != null)
            && !await GameManager.Instance.BringUpToDate(withOwnRecords: false))
        {
            await DelayRoutineManager.Instance.Delay(LongPause);
            return;
        }
        if (isBack) DropOldNews();
        if (Center.Due.Where(MayShow).OrderBy(IsReminder).FirstOrDefault() is not { } next) return;
        if (IsFromBlocked(next) || IsUntrue(next)) Center.Cancel(next.Id);
        else if (CanCome) Show(next);
    }

    static bool IsUntrue(NotificationData notice)
    {
        // It greets him with a new game, and he may want none.
        if (LocalNotificationManager.KindOf(notice) == LAPSER_LN) return !PlayerManager.Instance.IsAutoStartEnabledByUX;
        return WhoWaits(notice) is { } player
            ? !GameManager.Instance.IsAwaitedBy(player, withDrawing: PushNotifManager.IsOfDrawing(notice))
            : LocalNotificationManager.NewGame(notice) is { } gameId && !GameManager.Instance.IsUntouched(gameId);
    }

    /// <summary>For the player's turn, says the notice. None when it says something else.</summary>
    static long? WhoWaits(NotificationData notice) => PushNotifManager.IsOfTurn(notice)
        ? PushNotifManager.SenderOf(notice)
        : LocalNotificationManager.WhoWaits(notice);

    /// <summary>
    /// The list shows already what has happened while the player was away. One notice may greet him, first of all that
    /// a friend waits for him, but none that only says that a bot does. What is to greet him when he is back still waits
    /// for that.
    /// </summary>
    void DropOldNews()
    {
        isBack = false;
        var old = Center.Due
            .Where(notice => !IsReminder(notice) && LocalNotificationManager.KindOf(notice) != LAPSER_LN).ToList();
        var greetings = old.FindAll(notice => !IsFromBlocked(notice) && !IsOfBot(notice));
        var greeting = greetings.Find(notice => notice == shown)
            ?? greetings.OrderBy(notice => !IsUntrue(notice)).ThenBy(PushNotifManager.IsOfTurn).LastOrDefault() ?? shown;
        foreach (var notice in old)
            if (notice != greeting) Center.Cancel(notice.Id);
    }

    static bool IsOfBot(NotificationData notice) =>
        LocalNotificationManager.KindOf(notice) is BOT_SENT_TURN_LN or BOT_NUDGE_LN;

    /// <summary>It may have waited while the player has blocked its sender.</summary>
    static bool IsFromBlocked(NotificationData notice) =>
        PushNotifManager.SenderOf(notice) is { } sender && FriendManager.Instance.IsFriendBlocked(sender);

    static bool IsReminder(NotificationData notice) =>
        LocalNotificationManager.IsComeBackReminder(LocalNotificationManager.KindOf(notice));

    /// <summary>Whoever was away for long is greeted when he is back, with a new game.</summary>
    bool MayShow(NotificationData notice) =>
        LocalNotificationManager.KindOf(notice) == LAPSER_LN ? !Renewal.IsPlayerGone
            : IsReminder(notice) ? !Engine.IsFocused : !missed.Contains(notice.Id);

    void Show(NotificationData notice)
    {
        shown = notice;
        shownFor = readFor = 0;
        var kind = LocalNotificationManager.KindOf(notice);
        Engine.Log(LogKind.Info, $"Notice {notice.Id} ({kind}, {notice.NotificationProfile}) is shown.");
        toast.Show(notice.Title, notice.Text);
        LocalNotificationManager.Instance.KeepPromise(notice);
    }

    /// <summary>
    /// Whoever is about to click it must not hit what lies below. A reminder to come back stays until the player does,
    /// or until the next one.
    /// </summary>
    void Age(NotificationData notice)
    {
        shownFor += Beat;
        // It does not run out behind another window, unless something else is to be read there. No bot drives it out.
        if (Engine.IsFocused || Center.Due.Any(due => due != notice && !IsOfBot(due) && MayShow(due))) readFor += Beat;
        // News goes first, and the reminder comes again after it.
        var isNewsDue = Center.Due.Any(due => !IsReminder(due) && MayShow(due));
        if (IsReminder(notice) && isNewsDue && shownFor >= ReadingTime && !PointerInput.MayClick(toast.Object))
        {
            Close();
            return;
        }
        var stays = PointerInput.MayClick(toast.Object) || notice == Center.Due.LastOrDefault(IsReminder)
            || (readFor < ShowingTime && Center.Due.Contains(notice));
        if (IsPlayerFree && stays && !IsUntrue(notice)) return;
        if (Renewal.IsRoomEmpty && !IsReminder(notice)) missed.Add(notice.Id);
        else if (shownFor >= ReadingTime) Center.Cancel(notice.Id);
        Close();
    }

    /// <summary>
    /// As if the player had come back through it: the games are brought up to date, and it leads to its sender's. Under
    /// a popup that has just opened it would lead away from a question that stays; the notice comes again after that.
    /// </summary>
    void OnClicked()
    {
        if (shown is not { } notice) return;
        Close();
        if (!IsPlayerFree) return;
        Center.Click(notice.Id);
        if ((PushNotifManager.SenderOf(notice) ?? WhoWaits(notice)) is { } sender)
            GoToGameWith(sender).LogIfAnyErrors(Log<NoticeBoard>.Instance, "GoToGameWith");
        else GameManager.RefreshGames(false);
    }

    /// <summary>
    /// What has been told may still be on its way. Without a game none is begun, for it may only not have come: the
    /// sender's profile has a button for that.
    /// </summary>
    static async Task GoToGameWith(long sender)
    {
        var list = GameListManager.Instance;
        var wasListed = list.IsGameExists(sender);
        await PopupManager.Instance.BehindSpinner(GameManager.Instance.BringUpToDate(withOwnRecords: false));
        BotManager.Instance.UpdateBotGames();
        if (!IsPlayerFree) return;
        if (list.IsGameExists(sender)) GameManager.Instance.CreateNewGame(sender, "", "notice");
        else if (wasListed) PopupManager.Instance.Show("gameAlreadyDeleted");
        else GameStateManager.GoToProfileOf(sender);
    }

    void Close()
    {
        shown = null;
        toast.Hide();
    }
}
