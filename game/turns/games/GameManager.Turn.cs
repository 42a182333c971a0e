namespace Pictaro.Turns;

public sealed partial class GameManager
{
    /// <summary>Seconds between two tries when the server does not answer; each pause is twice the one before.</summary>
    const float FirstPause = 1, LongestPause = 30;

    /// <summary>
    /// Opens the screen of the turn as soon as everything for it is there. What the server has not answered is done again, when the
    /// connection is back or after growing pauses; whoever has gone elsewhere meanwhile is left there.
    /// </summary>
    public async Task OnGameAvailable(ActiveGameInfo info, string opponentName)
    {
        var place = CurrentPlace;
        var isShown = false;
        for (var pause = FirstPause; ; pause = Math.Min(pause * 2, LongestPause))
        {
            if (!isShown && place == CurrentPlace && (info.IsValid || !info.IsUnfinished))
            {
                ContinueTurn(info, opponentName, createGameClones: false);
                isShown = true;
            }
            if (!info.IsUnfinished || !info.IsGameCreated && place != CurrentPlace) return;
            if (NetworkManager.Instance is { IsInternetAvailable: false } network) await network.WaitForInternet();
            else await Delay(pause);
            if (Instance != this) return;
            await (info.IsGameCreated ? StoreCreation(info) : LoadTurn(info));
        }
    }

    static Type? CurrentPlace => GameStateManager.Instance?.CurrentState()?.GetType();

    /// <summary>Opens the screen for what the player has to do in the game; with clones, the drawing is offered to others as well.</summary>
    public void ContinueTurn(ActiveGameInfo info, string opponentName, bool createGameClones)
    {
        if (info is { IsValid: true, IsPlayerTurn: true })
        {
            // The screens for watching, guessing and drawing are still to come.
            CloseWaiting();
            PopupManager.Instance?.Show("generic_info", [T("Events_Coming_Soon"), T("Okay")]);
            return;
        }
        CloseWaiting();
        if (info.GameBlob is { StorageError: null } game && !info.IsPlayerTurn) NudgeOpponent(game.GameId);
        else ShowInvalid(info);
    }

    static void CloseWaiting()
    {
        PopupManager.Instance?.CloseActivePopup("loading_spinner");
        PopupManager.Instance?.CloseActivePopup("starting_game");
    }

    static void ShowInvalid(ActiveGameInfo info)
    {
        Log<GameManager>.Error("ActiveGameInfo invalid while starting player turn");
        if (!info.IsGameCreated && !List.IsGameExists(info.GameBlob?.GameId ?? "")) PopupManager.Instance?.Show("gameAlreadyDeleted");
        else PopupManager.Instance?.Show("invalid_tx_blob_update", null, (_, _) => CvTrackManager.Instance?.LogCounter("dialog_box", 1, "server_error", "invalid_game"));
    }
}
