namespace Pictaro.App;

/// <summary>
/// Lets a window that has been open for days show what one does that is opened now. Prices follow the server at once,
/// and what nobody tells of is asked for now and then. All else that the game has read at its start it reads anew by
/// starting again, as soon as nobody is there, or before he sees anything when he comes back. Such a start is no visit:
/// whatever the server and the others hear of one waits until the player is back. It begins with a line to the server,
/// and until then what is there stays in sight.
/// </summary>
sealed class Renewal
{
    /// <summary>Seconds without a touch, after which the player counts as gone.</summary>
    const double Absence = 300;

    /// <summary>Seconds. Whoever only looks on moves the mouse now and then.</summary>
    const float LongRest = 60;

    /// <summary>Seconds from one look at the events and the others' names, pictures and levels to the next.</summary>
    const double Interval = 600;

    /// <summary>Seconds in which nobody has begun to read.</summary>
    const double Glance = 2;

    /// <summary>Within so many seconds after midnight all open windows start again, each at a time of its own.</summary>
    const int Spread = 600;

    /// <summary>When the game started again by itself.</summary>
    static double? began;

    readonly TimeSpan turn = TimeSpan.FromSeconds(Random.Shared.Next(Spread));
    readonly DateTime day = PXTimeUtil.CurrentTime().Date;
    readonly TimeZoneInfo zone = TimeZoneInfo.Local;
    double lastLook = Engine.RealTime;

    /// <summary>When somebody may have begun to look at what is shown now.</summary>
    double seen = Engine.RealTime;
    double changed = double.PositiveInfinity;
    Vector2 pointer = Pointer.Position;
    string? experiments;
    bool wasPlayerGone = IsPlayerGone;

    public Renewal()
    {
        // In tests another host has a clock of its own.
        if (Engine.RealTime < began) (began, Page) = (null, null);
    }

    /// <summary>
    /// Where the player was when the game started again by itself, until home is back. None at any other start: he
    /// chooses how to play then, and begins at home.
    /// </summary>
    public static TabPageIndex? Page { get; private set; }

    /// <summary>
    /// Also where he was a minute ago: he may have gone on at another computer, and the game here has come back by itself.
    /// </summary>
    public static bool IsPlayerGone =>
        Engine.Untouched >= Absence || Engine.RealTime - Engine.Untouched < began;

    public static bool IsRoomEmpty => IsPlayerGone && PointerInput.AtRest >= LongRest;

    /// <summary>Whoever reads his games is not to lose them then.</summary>
    bool IsRead => Engine.RealTime - seen is >= Glance and < Absence;

    bool IsOld => PXTimeUtil.CurrentTime() is var now && now.Date != day && now.TimeOfDay >= turn
        || Engine.RealTime - changed >= turn.TotalSeconds
        || !TimeZoneInfo.Local.Equals(zone);

    /// <summary>Where the game could start again.</summary>
    static HomeScreen? IdleHome => IsIdle ? GameStateManager.GetHomeScreenFromStack() : null;

    /// <summary>
    /// Whoever is in the middle of something is left alone, unless that is the question whether to start again or who is
    /// next, or the end of an event, which is told again. That one has begun is told only once, and until it is over.
    /// </summary>
    static bool IsIdle =>
        !Engine.IsPaused && !AdManager.Instance.IsFullScreenAdShowing && !FTUEManager.Instance.IsFTUEActive()
            && (GameStateManager.Instance.Current<GameStateHome>() || IsChoosingNext)
            && PopupManager.Instance.ActivePopups.All(
                popup => popup is MultiDevicePlayPopup or NextPlayersPopup or QuestEventEndPopup or SoloEventEndedPopup
                    or EventMotdPopup { IsOver: true });

    /// <summary>His drawing is sent, and what he finds there is at home too.</summary>
    static bool IsChoosingNext => PopupManager.Instance.IsPopUpActive("next_players");

    /// <summary>At once, unless he is gone.</summary>
    public static void WhenPlayerIsThere(Action action)
    {
        if (IsPlayerGone) DelayRoutineManager.Instance.StartRoutine(Wait());
        else action();

        IEnumerator<object?> Wait()
        {
            while (IsPlayerGone) yield return new WaitSeconds(0.5f);
            action();
        }
    }

    /// <summary>Home is there again.</summary>
    public static void GoBack(HomeScreen home)
    {
        if (Page is { } page) home.Select(page);
        Page = null;
        Whereabouts.Since = "";
    }

    /// <summary>
    /// False when home is not there, the player is in the middle of something, or this program has been deleted for a
    /// newer one: he would read no texts and see no games.
    /// </summary>
    public static bool StartAgainAtHome()
    {
        if (IdleHome is not { } home || !Directory.Exists(Engine.ContentFolder)) return false;
        CvTrackManager.Instance.OnSessionEnd();
        Page = IsChoosingNext ? TabPageIndex.HOME : home.Selected;
        Whereabouts.Since = Game.Cvk.Palvin.Since;
        began = Engine.RealTime;
        Bootstrap.Reload();
        return true;
    }

    /// <summary>The computer has woken up, or the window is open again.</summary>
    public void OnSeenAgain() => seen = Engine.RealTime;

    /// <summary>The server is there.</summary>
    /// <param name="version">That of its experiments.</param>
    public void OnGreeting(string? version)
    {
        experiments ??= version;
        if (!Game.Instance.isInitializationDone) return;
        if (version != experiments)
        {
            experiments = version;
            changed = Engine.RealTime;
            RefreshPrices();
        }
        if (IsPlayerGone != wasPlayerGone) OnComingOrGoing();
        FollowHand();
        // Nobody tells the program that its computer has travelled. On some it takes as long as a frame to find out.
        if (IsPlayerGone) TimeZoneInfo.ClearCachedData();
        if (IsOld && IsPlayerGone && !IsRead)
        {
            if (Game.Cvk.Palvin.IsAuthenticated) StartAgainAtHome();
        }
        else if (IdleHome != null && Engine.RealTime - lastLook >= Interval) LookAround();
    }

    /// <summary>Whoever reads or waits may touch nothing for minutes but move the mouse.</summary>
    void FollowHand()
    {
        if (Pointer.Position == pointer) return;
        pointer = Pointer.Position;
        seen = Math.Max(seen, Engine.RealTime - Glance);
    }

    /// <summary>An open window without its player is as good as one that was put away.</summary>
    void OnComingOrGoing()
    {
        wasPlayerGone = IsPlayerGone;
        var analytics = Game.Cvk.Analytics.AnalyticsService;
        if (wasPlayerGone)
        {
            analytics.OnAppPaused();
            return;
        }
        analytics.OnAppResumed();
        // He is told what has waited for him, and the others hear that he is back.
        lastLook = double.NegativeInfinity;
        // Otherwise he hears of it when he comes home.
        if (!PopupManager.Instance.IsAnyPopUpActive()) EventManager.CheckAndShowReminder();
        FinderManager.Instance.ResaveFinderDoc();
    }

    void LookAround()
    {
        lastLook = Engine.RealTime;
        GameManager.RefreshGames(false);
        if (PopupManager.Instance.IsAnyPopUpActive()) return;
        // The turn that he begins next is to count for the new week.
        if (QuestEventManager.Instance is { HasEndFlowPending: true } ended) ended.ClearEventData();
        else EventManager.BeginNextRun(EventType.QUEST_EVENT).LogIfAnyErrors(Log<Renewal>.Instance, "begin_next_run");
    }

    static void RefreshPrices() => StoreManager.Instance.RefreshPrices().Callback(load =>
    {
        if (load is not { IsCompletedSuccessfully: true, Result.IsSuccessful: true })
            NetworkManager.Instance.TryLater(RefreshPrices);
    });
}
