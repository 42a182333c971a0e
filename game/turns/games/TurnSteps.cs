namespace Pictaro.Turns;

/// <summary>
/// The requests with which a player ends a step of his turn. Each waits for a lost connection to come back, and is
/// repeated a few times while the server gives no usable answer.
/// </summary>
public static class TurnSteps
{
    /// <summary>
    /// The server pays by the game that it has, so that is brought up to date first. None when it could not be asked, or
    /// when the game is not at this step any more.
    /// </summary>
    /// <param name="step">Where the player has begun: the next turn has such a step, too.</param>
    public static async Task<ActionResult?> Act(GameBlob game, GameStep step, Func<Task<ActionResult>> action)
    {
        // A bot's move, or the whole game that a bot has begun, may not have reached it either.
        if (!game.IsStored && !await StoreGame(game)) return null;
        // An earlier try may have landed after all, or another copy of the game has taken the step.
        if (game.Step != step) return null;
        try
        {
            // An action repeats itself. A turn is worth a second round of that, under the same id.
            var result = await action() is { IsUnsettled: false } settled ? settled : await action();
            // While that waited for the connection, he may have played on elsewhere.
            return game.Step == step ? result : null;
        }
        catch (Exception e)
        {
            Log<GameManager>.Error(e, "The step {0} could not be taken.", step.Mode);
            return null;
        }
    }

    /// <summary>
    /// The player's own drawing or guess. It replaces whatever is stored, but not what he has sent from another
    /// computer while this one slept: then the game goes on from there.
    /// </summary>
    /// <param name="step">In which it was made.</param>
    public static async Task<bool> StoreTrack(BaseBlob track, GameBlob game, GameStep step)
    {
        var outcome = new Outcome();
        await NetworkManager.Instance.AskUntilAnswered(Save, saved => game.Step != step || !saved.MayYetLand);
        return game.Step == step && !outcome.HasError;

        async Task<Outcome> Save()
        {
            if (outcome.IsConflict)
            {
                // The game comes second: whatever is stored after this version brings another conflict.
                if (await LoadAgain(track) is { HasError: false } stored) track.Cas = stored.Cas;
                var current = await BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false);
                if (current.LastLoad.IsUnanswered) return current.LastLoad;
                if (!current.HasError && !game.HasBeenAt(current.Step)) GameManager.Instance.Adopt(game, current);
            }
            return game.Step == step ? outcome = await BlobManager.Instance.SaveBlob(track) : outcome;
        }
    }

    /// <summary>
    /// False when the server has not taken it in time. A step that is not taken back then goes out later.
    /// </summary>
    public static async Task<bool> StoreGame(GameBlob game)
    {
        var outcome = await NetworkManager.Instance.AskUntilAnswered(
            () => GameManager.Instance.SaveTurn(game), outcome => !outcome.MayYetLand);
        // All answers may have been lost, and nothing of what was sent.
        if (outcome.IsUnanswered && !(await GameManager.Instance.SaveOver(game, game.Cas)).HasError) return true;
        if (outcome.MayYetLand) NetworkManager.Instance.TryLater(GameManager.Instance.StoreOpenSteps);
        return !outcome.HasError;
    }

    /// <summary>The other player has ended the game, though the word of it may not have come yet.</summary>
    public static async Task<bool> IsDeleted(GameBlob game)
    {
        var list = GameListManager.Instance;
        if (!list.IsGameExists(game.GameId)) return true;
        // A new game that has not reached the server yet is not over.
        if (game is { Cas: null, DoesNotExist: false }) return false;
        // The server may have said so when the turn was stored, and give no answer now.
        var isKnown = game is { Cas: not null, DoesNotExist: true };
        if (!isKnown && !(await BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false)).DoesNotExist)
            return false;
        await list.DeleteGame(game.GameId, isGameAlreadyDeleted: true);
        return true;
    }

    /// <summary>
    /// Tells the player why the turn cannot go on. The button of the message leads home. The back key only closes it,
    /// unless the game is over.
    /// </summary>
    /// <param name="then">When it has been closed either way.</param>
    public static async Task ShowFailure(GameBlob game, Action? then = null, string? reasonToStay = null)
    {
        var isDeleted = await IsDeleted(game);
        PopupManager.Instance.CloseActivePopup("loading_spinner");
        if (isDeleted) PopupManager.Instance.Show("gameAlreadyDeleted");
        else InvalidTxBlobUpdatePopup.Open(then, reasonToStay);
    }

    static async Task<BaseBlob> LoadAgain(BaseBlob track) => track is DrawingBlob
        ? await BlobManager.LoadDrawingBlob(track.Owner, track.BlobId.BlobName, create: false)
        : await BlobManager.LoadGuessingBlob(track.Owner, track.BlobId.BlobName, create: false);
}
