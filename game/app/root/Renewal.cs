namespace Pictaro.App;

/// <summary>
/// Lets a window that has been open for days show what one does that is opened now. Prices follow the server at once.
/// What else the game has read at its start it reads anew by starting again, as soon as nobody is there.
/// </summary>
sealed class Renewal
{
    /// <summary>Seconds without a touch, after which the player counts as gone.</summary>
    const double Absence = 300;

    static TabPageIndex? left;

    readonly DateTime day = PXTimeUtil.CurrentTime().Date;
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
        if (hasOtherExperiments || PXTimeUtil.CurrentTime().Date != day) StartAgainIfAlone();
    }

    static void StartAgainIfAlone()
    {
        if (Engine.Untouched < Absence || Engine.IsPaused || PopupManager.Instance.IsAnyPopUpActive()
            || FTUEManager.Instance.IsFTUEActive()
            || GameStateManager.Instance.CurrentState() is not GameStateHome { ViewController: { } home }) return;
        left = home.View.Selected;
        Bootstrap.Reload();
    }

    static void RefreshPrices() => StoreManager.Instance.RefreshPrices().Callback(load =>
    {
        if (load is not { IsCompletedSuccessfully: true, Result.IsSuccessful: true })
            NetworkManager.Instance.TryLater(RefreshPrices);
    });
}
