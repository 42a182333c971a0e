namespace Pictaro.Screens;

/// <summary>Asks before a game ends for both of its players. Takes the game.</summary>
public sealed class DeleteGamePopup : Popup
{
    GameBlob? gameBlob;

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
        gameBlob = inData is [GameBlob game, ..] ? game : null;
        return base.Show(inData, callback);
    }

    void OnClickYes()
    {
        Hide(false);
        if (gameBlob != null) Delete(gameBlob).LogIfAnyErrors(Log<DeleteGamePopup>.Instance, "DeleteGame");
    }

    static async Task Delete(GameBlob game)
    {
        var popups = PopupManager.Instance;
        popups.Show("loading_spinner", [T("LoadingIndicatorPopup_DeletingGame")]);
        var isEnded = false;
        try
        {
            var result = await PlayerManager.Instance.SaveOnGameDeleteParams(game);
            isEnded = result.IsAccepted || result.Type == SecureBlobUpdateType.DUPLICATE;
            if (isEnded) await TakeOffBothLists(game.GameId);
        }
        finally
        {
            popups.CloseActivePopup("loading_spinner");
            if (!isEnded) popups.Show("invalid_tx_blob_update", null, LogError);
        }

        static void LogError(bool cancelled, object?[]? outData) =>
            CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", "close");
    }

    internal static async Task TakeOffBothLists(string gameId)
    {
        await GameListManager.Instance.DeleteGame(gameId, isGameAlreadyDeleted: false);
        GameManager.Instance.UpdateNumberOfActiveTurns();
        GameListManager.Instance.OnGameDeleted?.Invoke(gameId);
    }
}
