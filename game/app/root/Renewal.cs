namespace Pictaro.App;

/// <summary>
/// Lets a window that has been open for days show what one does that is opened now. Prices follow the server at once,
/// and what nobody tells of is asked for now and then. All else that the game has read at its start it reads anew by
/// starting again, as soon as nobody is there.
/// </summary>
sealed class Renewal
{
    /// <summary>Seconds without a touch, after which the player counts as gone.</summary>
    const double Absence = 300;

    /// <summary>Seconds from one look at the events and the others' names, pictures and levels to the next.</summary>
    const double Interval = 600;

    static TabPageIndex? left;

    readonly DateTime day = PXTimeUtil.CurrentTime().Date;
    double lastLook = Engine.RealTimeExact;
    string? experiments;
    bool hasOtherExperiments;

    public Renewal() => (Page, left) = (left, null);

    /// <summary>
    /// Where the player was when the game before started this one. None after any other start: he chooses how to play
    /// then, and begins at home.
    /// </summary>
    public static TabPageIndex? Page { get; private set; }

    /// <summary>The server is there.</summary>
    /// <param name="version">That of its experiments.</param>
    public void OnGreeting(string? version)
    {
        experiments ??= version;
        if (!Game.Instance.isInitializationDone) return;
        if (version != experiments)
        {
            experiments = version;
            hasOtherExperiments = true;
            RefreshPrices();
        }
        // Whoever is in the middle of something is left alone.
        if (Engine.IsPaused || PopupManager.Instance.IsAnyPopUpActive() || FTUEManager.Instance.IsFTUEActive()
            || GameStateManager.Instance.CurrentState() is not GameStateHome { ViewController.View: { } home }) return;
        var isOld = hasOtherExperiments || PXTimeUtil.CurrentTime().Date != day;
        if (isOld && Engine.Untouched >= Absence) StartAgain(home);
        else if (Engine.RealTimeExact - lastLook >= Interval) LookAround();
    }

    static void StartAgain(HomeScreen home)
    {
        left = home.Selected;
        Bootstrap.Reload();
    }

    void LookAround()
    {
        lastLook = Engine.RealTimeExact;
        GameManager.RefreshGames(false);
        EventManager.BeginNextRun(EventType.QUEST_EVENT).LogIfAnyErrors(Log<Renewal>.Instance, "begin_next_run");
    }

    static void RefreshPrices() => StoreManager.Instance.RefreshPrices().Callback(load =>
    {
        if (load is not { IsCompletedSuccessfully: true, Result.IsSuccessful: true })
            NetworkManager.Instance.TryLater(RefreshPrices);
    });
}
