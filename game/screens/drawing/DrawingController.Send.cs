namespace Pictaro.Screens;

// The sending. The turn passes last, so that the opponent never gets it without its drawing; whatever fails before
// leaves it with the player, who sends again and is paid once.
public sealed partial class DrawingController
{
    /// <summary>The pencil of the spinner draws at least this long.</summary>
    const float sendAnimationDuration = 4;

    QuestProgress? questProgress;

    /// <summary>None when it was counted in a game that has given way to this one.</summary>
    UncountedDrawing? uncounted;

    /// <summary>As the opponent gets it. He may answer before all is done here.</summary>
    GameBlob? sentGame;

    /// <summary>What was paid at a try of which nobody knows whether the turn has passed with it.</summary>
    ActionResult? unanswered;

    /// <summary>Until it is known whether the turn has passed.</summary>
    bool isPassing;

    /// <summary>Not when an earlier try has landed after all, or another copy of the game has sent a drawing.</summary>
    bool IsToDraw => game is { IsPlayerTurn: true, GameMode: GameMode.MODE_WORD_SELECTION };

    /// <summary>The player could only be told that he may send again, and the opponent has had the drawing since.</summary>
    bool HasLandedUnheard => unanswered != null && !IsToDraw;

    /// <summary>The paper lies there a moment before the words come; what is drawn in it stands for nothing.</summary>
    void SendDrawing()
    {
        if (selectedWord == "") view.ReEnableDrawingControls();
        else Start(Send());
    }

    /// <summary>Before the spinner comes, the player sees which drawing it is.</summary>
    async Task GoOnSending()
    {
        const float glance = 1.2f;
        Keep(isSent: true);
        view.BeReady();
        Popups.Show("dummy_pop_up");
        await DelayRoutineManager.Instance.Delay(glance);
        Close("dummy_pop_up");
        if (!disposed) view.drawingHandler.OnFinish();
    }

    /// <summary>If the program ends before the drawing is there, the next start opens this turn and sends it.</summary>
    async Task Send()
    {
        isPassing = true;
        Keep(isSent: true);
        // It may still be shared when this screen has gone.
        using var drawTexture = view.drawingHandler.drawingSurface.GetCurrentRenderTextureCopy();
        LoadingIndicatorPopup.Open(T("LoadingIndicatorPopup_SendingDrawing"));
        var animation = DelayRoutineManager.Instance.Delay(sendAnimationDuration);

        var isFirst = game.IsUnsent;
        if (await GameManager.Instance.FindQuickerGame(game) is { } other)
        {
            isPassing = false;
            await GiveWay(other);
            return;
        }

        // The opponent may answer before all is done here, and the record would tell of his word then.
        var drawn = (HasLandedUnheard ? sentGame! : game).Data;
        var word = new DrawnWord(drawn.CurrentWord ?? "", drawn.CurrentWordReward);
        var sent = await TrySend();
        isPassing = false;
        if (sent is not { } result)
        {
            // The next start sends what did not arrive before the end.
            Keep(isSent: Engine.IsQuitting);
            // The server may have paid already, and a new level has other words.
            Words.FollowExperience();
            // Whoever is not here any more has been told that the game is over.
            if (!IsShown)
            {
                Close("loading_spinner");
                return;
            }
            await TurnSteps.ShowFailure(game, reasonToStay: IsToDraw ? T("Drawing_Not_Sent") : null);
            if (!disposed) view.ReEnableDrawingControls();
            return;
        }
        // At once: the player may close the window without waiting for the fanfare.
        questProgress = uncounted?.Count(isRewarded: result.Rewards is { Count: > 0 });
        if (uncounted != null && model.CreateGameClones)
            QuickMatchManager.Instance.CreateGameClones(sentGame!, model.PlayerDrawingBlob!);
        if (isFirst && await GameManager.Instance.FindSuccessor(game) is { } successor)
        {
            await GuessFirst(successor, result.Rewards);
            return;
        }
        if (game.Data.GameType == GameType.REGULAR) PushNotice();
        if (result.Type == SecureBlobUpdateType.DUPLICATE)
            Log<DrawingController>.Warn("[Error]: Duplicate update requested");
        await animation;

        isDrawingSent = showNextPlayersPopup = true;
        StatsAndVfxOnDrawingSent(word);
        var paid = word with { Reward = WordManager.ReportExperience(result, "draw") };
        var credits = ArtBook.UpdateArtBookProgress(result.Before);
        ArtBook.LogCredits(credits, "draw", word.Text);
        if (game.Data.GameType == GameType.BOT) TellBot();
        await ShowWhatWasWon(paid, drawTexture, result, credits);
    }

    /// <summary>The opponent has begun at the same moment, and was quicker. Both go on with his game.</summary>
    async Task GiveWay(GameBlob other)
    {
        if (await GameManager.Instance.GiveWay(game, other, drawingRecorder.DrawingBuffer.Contents.ToArray()))
        {
            await GuessFirst(other);
            return;
        }
        Close("loading_spinner");
        Keep(isSent: false);
        InvalidTxBlobUpdatePopup.Open(reasonToStay: T("Drawing_Not_Sent"));
        view.ReEnableDrawingControls();
    }

    /// <summary>The drawing waits in the opponent's game.</summary>
    async Task GuessFirst(GameBlob other, IReadOnlyDictionary<string, int>? rewards = null)
    {
        Close("loading_spinner");
        isDrawingSent = true;
        await GenericInfoPopup.Tell(T("Drawing_Guess_First", Blocks.ShortName(model.OpponentName)));
        await WordLevelManager.Instance.ShowLevelRewardPopup(rewards);
        GameManager.Instance.StartYourTurnGame(other.GameId, other.OpponentId, model.OpponentName, "");
    }

    /// <summary>What the server has paid; none when the turn has not passed.</summary>
    async Task<ActionResult?> TrySend()
    {
        try
        {
            if (!GameListManager.Instance.IsGameExists(game.GameId)) return null;
            if (HasLandedUnheard) return unanswered;
            if (!IsToDraw) return null;
            // What was drawn for an earlier turn, before he played on elsewhere, is good for this one.
            var step = game.Step;
            var result = await TurnSteps.Act(
                game, step, () => Player.SaveOnDrawParams(game, selectedWordCategoryId));
            if (result is not ({ IsAccepted: true } or { Type: SecureBlobUpdateType.DUPLICATE })) return null;
            uncounted = IsSentAnew(result) ? null : await UncountedDrawing.Keep(game);
            if (!await StoreDrawing(step)) return null;
            unanswered = result;
            return await PassTurn() ? result : null;
        }
        catch (Exception e)
        {
            Log<DrawingController>.Error(e, "Not able to send Drawing");
            return null;
        }
    }

    Task<bool> StoreDrawing(GameStep step)
    {
        var drawing = model.PlayerDrawingBlob!;
        drawing.Data.DrawingData = drawingRecorder.DrawingBuffer.Contents.ToArray();
        return TurnSteps.StoreTrack(drawing, game, step);
    }

    async Task<bool> PassTurn()
    {
        var before = game.ToStringData();
        if (game.IsWordOvertaken) Words.MakeUpForWords(game, selectedWord);
        GameManager.TakePart(game);
        game.SwitchTurn();
        game.UpdateGameMode();
        game.Data.LastMoveTime = PXTimeUtil.SystemTimeInSeconds;
        game.Data.LastNudgeTime = 0;
        if (game.Data.GameType == GameType.REGULAR_UNSENT) game.Data.GameType = GameType.REGULAR;
        sentGame = game.Copy();
        if (await GameManager.Instance.PassTurn(game))
        {
            BegunTurn.Forget(game.GameId);
            PlayerManager.OnHandedOver(PlayerManager.WordDrawn);
            return true;
        }
        // Home must not show the game as the opponent's.
        game.TakeBack(before);
        return false;
    }

    void StatsAndVfxOnDrawingSent(DrawnWord word)
    {
        if (IsOnTop) VFXManager.Instance.PlaySound("fanfare");
        Track.LogCounter("drawing", 1, "send_drawing", "send", word.Text, Text(word.Reward));
        Track.LogCounter("match_info", PlayerProfileManager.Instance.GetLevel(game.OpponentId), "match_end", "view",
            Text(game.OpponentId), model.OpponentName, "draw");
        Close("loading_spinner");
    }

    /// <summary>It was paid in a game that has given way to this one.</summary>
    static bool IsSentAnew(ActionResult result) =>
        result is { IsAccepted: true, IsInRecord: true } && result.Before.PlayerXP == Player.PlayerXP;

    void PushNotice()
    {
        var name = FriendManager.Instance.GetFacebookFriendCachedName(Player.PlayerId) ?? Player.PlayerName;
        var wording = OvraManager.GetExperimentName(OVRAExperimentName.NEW_PX_PN_DRAWING_SENT);
        PushNotifManager.Instance.SendPushNotification(game.OpponentId, name, wording, "drawing_Sent");
    }

    void TellBot()
    {
        BotManager.Instance.ScheduleBotLN(game.GameId, game.OpponentId, game.Data.CurrentStreak);
        GameManager.RefreshGames(false);
    }

    sealed record DrawnWord(string Text, int Reward);
}
