namespace Pictaro.Screens;

/// <summary>Asks before a game ends for both of its players.</summary>
public sealed class DeleteGamePopup : Popup
{
    public const string Id = "delete_game";

    TextGraphic text = null!;
    GameBlob? gameBlob;

    /// <summary>As it was when the player was asked. The opponent may move meanwhile.</summary>
    GameBlob? asked;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("DeleteGamePopup", Tone.Ink, T("delete_game_title"), "oops");
        var view = popup.Object.Add<DeleteGamePopup>();
        view.text = popup.Paragraph("Text", "");
        popup.Object.EverySecondAtRest(view.CloseIfMoved);
        popup.Button("End", T("delete_game_button"), Tone.Pale, "icon-clear", view.OnClickYes);
        popup.Button("Keep", T("delete_game_keep"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    public static void Open(GameBlob game, long opponentId) => PopupManager.Instance.Show(Id, [game, opponentId]);

    public override bool Takes(object?[] values) => values is [GameBlob, long];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        gameBlob = inData is [GameBlob game, ..] ? game : null;
        asked = gameBlob?.Copy();
        // The cards move when an answer comes, and the one that was pressed may be another's.
        if (inData is [GameBlob, long opponentId])
            text.Text = T("delete_game_text", Blocks.ShortName(FriendManager.Instance.NameOf(opponentId, "")));
        return base.Show(inData, callback);
    }

    /// <summary>What the player has waited for is here.</summary>
    void CloseIfMoved()
    {
        var game = GameManager.Instance.GameCache.GetValueOrDefault(gameBlob?.GameId ?? "");
        if (game?.IsPlayerTurn != asked?.IsPlayerTurn) Hide(true);
    }

    void OnClickYes()
    {
        Hide(false);
        if (gameBlob != null && asked != null)
            Delete(gameBlob, asked).LogIfAnyErrors(Log<DeleteGamePopup>.Instance, "DeleteGame");
    }

    static async Task Delete(GameBlob game, GameBlob asked)
    {
        var isDone = false;
        try
        {
            isDone = await PopupManager.Instance.BehindSpinner(Finish(), "LoadingIndicatorPopup_DeletingGame");
        }
        finally
        {
            if (!isDone) InvalidTxBlobUpdatePopup.Open();
        }

        async Task<bool> Finish() => await HasGoneOn(game, asked) || await End(game);
    }

    /// <summary>
    /// Then it does not end: its card shows what has come. When the connection is lost the answer can be days later, and
    /// the player may have moved at another computer.
    /// </summary>
    static async Task<bool> HasGoneOn(GameBlob game, GameBlob asked)
    {
        var stored = await NetworkManager.Instance.AskUntilAnswered(
            () => BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false),
            answer => !answer.LastLoad.MayYetLand);
        if (stored.HasError || game.IsNewerThan(stored)) return false;
        // An opponent who has only guessed lets the player wait on.
        var doesWaitOn = !asked.IsPlayerTurn && !stored.IsPlayerTurn
            && GameManager.OwnSeat(stored).NumGuesses == GameManager.OwnSeat(asked).NumGuesses;
        if (doesWaitOn || stored.Step == asked.Step) return false;
        GameManager.RefreshGames(false);
        return true;
    }

    static async Task<bool> End(GameBlob game)
    {
        var result = await PlayerManager.Instance.SaveOnGameDeleteParams(game);
        var isEnded = result.IsAccepted || result.Type == SecureBlobUpdateType.DUPLICATE;
        if (isEnded) await TakeOffBothLists(game.GameId);
        return isEnded;
    }

    internal static async Task TakeOffBothLists(string gameId)
    {
        await GameListManager.Instance.DeleteGame(gameId, isGameAlreadyDeleted: false);
        GameManager.Instance.UpdateNumberOfActiveTurns();
        GameListManager.Instance.OnGameDeleted?.Invoke(gameId);
    }
}
