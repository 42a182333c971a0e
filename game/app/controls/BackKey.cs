namespace Pictaro.App;

/// <summary>
/// What the back key does on a page: it presses the arrow, or the tool whose panel is open there. Where there is
/// neither it leads out of the game.
/// </summary>
public sealed class BackKey : Component
{
    /// <summary>Those of the pages and panels that are open, the topmost last.</summary>
    static readonly List<BackKey> open = [];

    public CvButton? Arrow { get; set; }

    /// <summary>
    /// Gives the key to whatever is on top: popups, then a tutorial, which ignores it, then pages. True when it did
    /// something.
    /// </summary>
    internal static bool Press()
    {
        var popups = PopupManager.Instance;
        if (popups.CloseActivePopup(checkIfAndroidBackClose: true)) return true;
        if (popups.Top is NoInternetConnection)
        {
            NoInternetConnection.onBackButtonClicked();
            return true;
        }
        if (open.Count == 0 || FTUELayerScreen.IsInTheWay) return false;
        // The page that is seen has been left already.
        if (GameStateManager.Instance.IsSomethingComing) return true;
        var arrow = open[^1].Arrow;
        if (arrow != null)
        {
            if (arrow.IsInteractable()) arrow.OnPointerUpEvent.Invoke();
        }
        // Who wants to be out of a search does not want to be out of the game, also when a click has taken the keys.
        else if (open[^1].Object.GetBelow<TextField>(includeHidden: false) is { } search
            && (search.Focused || search.Text != "")) search.GiveUp();
        else popups.Show("exitGame");
        return true;
    }

    protected override void OnEnabled() => open.Add(this);

    protected override void OnDisabled() => open.Remove(this);
}
