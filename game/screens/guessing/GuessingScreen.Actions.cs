/*
 * Turns presses on the rack's buttons into events for the controller, or into calls on the rack
 * itself. Shuffling and recalling tiles go straight to the rack, while fast play and giving up are
 * raised as events, since the controller owns the replay and the recording. WireActions has to run
 * once the rack is built.
 */
namespace Pictaro.Screens;

/// <summary>The buttons below the tiles.</summary>
public sealed partial class GuessingScreen
{
    public event Action? OnFastPlay;

    /// <summary>False when the player is asked whether to give up, true when they go on after all.</summary>
    public event Action<bool>? OnGiveUpButtonClicked;

    /// <summary>The player gives up.</summary>
    public event Action? OnClose;

    /// <summary>In a row of buttons a gap would look like a fault, so there it only turns grey.</summary>
    public void ShowFastPlayButton(bool show)
    {
        TileRackHandler.Actions.Fast.Interactable = show;
        TileRackHandler.Actions.WatchFast.Object.Active = show && isPlayback;
    }

    /// <summary>
    /// The price depends on how many bombs were bought before, so it is read afresh with the count.
    /// The controller passes true just after an explosion, when the bomb has already been consumed.
    /// </summary>
    public void UpdateBombCount(bool fireBombStats)
    {
        var player = PlayerManager.Instance;
        TileRackHandler.Actions.ShowBombs(player.BombsAtHand, StoreManager.Instance.GetBombPrice(player.BombsBought));
        if (fireBombStats) CvTrackManager.Instance.LogCounter("guess", player.Bombs, "bomb_usage", "click");
    }

    void WireActions(RackActions actions)
    {
        actions.Fast.OnPointerUpEvent.AddListener(() => OnFastPlay?.Invoke());
        actions.WatchFast.OnPointerUpEvent.AddListener(() => OnFastPlay?.Invoke());
        actions.Shuffle.OnPointerUpEvent.AddListener(OnShuffle);
        actions.Recall.OnPointerUpEvent.AddListener(OnRecall);
        actions.GiveUp.OnPointerUpEvent.AddListener(AskToGiveUp);
        actions.Share.OnPointerUpEvent.AddListener(() => Run(AskForHelp()));
    }

    void OnShuffle()
    {
        TileRackHandler.OnShuffle(0);
        CvTrackManager.Instance.LogCounter("guess", 1, "shuffle_words", "click");
    }

    void OnRecall()
    {
        TileRackHandler.OnRecall(resetState: false);
        CvTrackManager.Instance.LogCounter("guess", 1, "undo_selection", "click");
    }

    void AskToGiveUp()
    {
        LogGiveUp("click");
        PopupManager.Instance.Show("giveup_popup", [correctWord], (cancelled, _) =>
        {
            // The answer may come when the screen is gone, and then neither the controller nor the
            // rack may be touched.
            if (!IsAlive) return;
            if (cancelled) OnGiveUpButtonClicked?.Invoke(true);
            else GiveUp();
        });
        // Stops the replay while the question is open. Going on after all raises true, which
        // starts the drawing again from its first stroke.
        OnGiveUpButtonClicked?.Invoke(false);
    }

    void GiveUp()
    {
        // The controller records the giving up here, so the track holds it before the rack is
        // told.
        OnClose?.Invoke();
        TileRackHandler.OnGiveUp();
        LogGiveUp("confirm");
    }

    void LogGiveUp(string step) => CvTrackManager.Instance.LogCounter("guess", PlayerManager.Instance.PlayerXP,
        "giveup", step, correctWord, "", ConvertInvariant.ToString(WordManager.Instance.CurrentLevel));

    static IEnumerator<object?> AskForHelp()
    {
        // The frame has to be finished first, and the popup opens after the picture is taken, so
        // it is not in it.
        yield return WaitEndOfFrame.Instance;
        var scale = CanvasRoot.ScaleFactor;
        // Canvas units become pixels: 1000 units at a scale of 1.5 give 1500, and the cast drops
        // any fraction.
        var screenshot = new RenderTarget((int)(CanvasRoot.Width * scale), (int)(CanvasRoot.Height * scale));
        screenshot.Draw(canvas => TreePainter.Paint(canvas, scale));
        AskHelpPopup.Open(screenshot);
    }
}
