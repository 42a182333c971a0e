namespace Pictaro.Screens;

/// <summary>Asks before a game ends for both of its players. Takes the game and the opponent's id.</summary>
public sealed class DeleteGamePopup : Popup
{
    GameBlob? gameBlob;
    long playerId;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("DeleteGamePopup", Tone.Ink, T("delete_game_title"), "oops");
        popup.Paragraph("Text", T("delete_game_text"));
        var view = popup.Object.Add<DeleteGamePopup>();
        popup.Button("End", T("delete_game_button"), Tone.Pale, "icon-close", view.OnClickYes);
        popup.Button("Keep", T("delete_game_keep"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        (gameBlob, playerId) = inData is [GameBlob game, long opponent, ..] ? (game, opponent) : (null, 0);
        return base.Show(inData, callback);
    }

    void OnClickYes()
    {
        Hide(false);
        if (gameBlob != null) Delete(gameBlob, playerId).LogIfAnyErrors(Log<DeleteGamePopup>.Instance, "DeleteGame");
    }

    static async Task Delete(GameBlob game, long opponentId)
    {
        var popups = PopupManager.Instance;
        popups.Show("loading_spinner", [T("LoadingIndicatorPopup_DeletingGame")]);
        var isEnded = false;
        try
        {
            var result = await PlayerManager.Instance.SaveOnGameDeleteParams(game);
            isEnded = result.IsAccepted || result.Type == SecureBlobUpdateType.DUPLICATE;
            if (isEnded) await TakeOffBothLists(game, opponentId);
        }
        finally
        {
            popups.CloseActivePopup("loading_spinner");
            if (!isEnded) popups.Show("invalid_tx_blob_update", null, LogError);
        }

        static void LogError(bool cancelled, object?[]? outData) =>
            CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", "close");
    }

    /// <summary>The opponent is signalled last, or he would look into his inbox too early.</summary>
    internal static async Task TakeOffBothLists(GameBlob game, long opponentId)
    {
        var isPerson = game.Data.GameType != GameType.BOT;
        if (isPerson) await SendInboxMessage(game.GameId, opponentId);
        await GameListManager.Instance.DeleteGame(game.GameId, isGameAlreadyDeleted: false);
        GameManager.Instance.UpdateNumberOfActiveTurns();
        GameListManager.Instance.OnGameDeleted?.Invoke(game.GameId);
        if (isPerson) GameManager.TellOpponent(game);
    }

    static async Task SendInboxMessage(string gameId, long opponentId)
    {
        var uniqueId = gameId[GameListEntry.GamePrefix.Length..];
        if (!(await InboxManager.Send(opponentId, InboxCommandType.DeleteGame, uniqueId)).HasError)
            Engine.Log(LogKind.Info, "Log Info: Delete Game Inbox Message Sent " + gameId);
    }
}
