namespace Pictaro.Screens;

/// <summary>
/// The end of a guess: the guess is stored, the server pays, the game goes on to drawing. In that order a turn that is
/// cut off anywhere can be made again, and the opponent never watches another guess than the one that counted.
/// </summary>
public sealed partial class GuessingController
{
    /// <summary>How long the solved word is seen before the result covers it.</summary>
    const float ResultDelay = 1;
    const float ResetDelay = 0.5f;

    ArtBookResult credits = ArtBookResult.None;
    QuestProgress? questProgress;

    WordModel? wordModel => WordManager.Instance.FindTurnWord(game.Data);

    void OnFinishGuessing(bool success)
    {
        // A bomb may finish the word while the player is being asked. Closing the question lets the drawing go on.
        Popups.CloseAll();
        isGuessOver = true;
        Rack.DeactivateTileRack();
        if (success)
        {
            OnFastPlay();
            view.ShowCorrectFlag();
        }
        OnGuessDone(success).LogIfAnyErrors(Log<GuessingController>.Instance, "OnGuessDone");
    }

    async Task OnGuessDone(bool success)
    {
        var seen = success ? DelayRoutineManager.Instance.Delay(ResultDelay) : Task.CompletedTask;
        if (success) await playbackDone.Task;
        var result = await Popups.BehindSpinner(PostGuess(success));
        if (result == null)
        {
            await Fail();
            return;
        }
        var experience = PostOnGuessTxUpdate(success, result);
        var saved = ChangeGameModeAndBlobAction();
        var goesOn = GoesOn(saved);
        // The word is only told once it cannot be guessed again.
        var isFailed = !success && !await Popups.BehindSpinner(saved);
        await seen;
        if (!isFailed && await IsPlaying()) await ShowResult(success, experience);
        await ShowLevelRewards(result);
        if (await IsPlaying()) await EventManager.CheckForAllEventMilestoneProgress();
        if (await IsPlaying()) await ArtBookManager.ShowRewards(credits);
        if (await IsPlaying()) await TellOfNewEvent();
        if (await IsPlaying() && await Popups.BehindSpinner(goesOn)) ShowLoadingScreenAndAd();
        else if (IsShown) await TurnSteps.ShowFailure(game, then: Leave);
        // Whoever has followed the new event finds no card of a game that is over.
        else if (!await goesOn) await TurnSteps.IsDeleted(game);
    }

    /// <summary>One may have opened with the new level.</summary>
    static async Task TellOfNewEvent()
    {
        var told = new TaskCompletionSource();
        if (EventManager.CheckForEventInitialization(motdClosed: told.SetResult)) await told.Task;
    }

    /// <summary>
    /// Waits for a player who is looking at a profile or the shop. False when they have left for good.
    /// </summary>
    async Task<bool> IsBack()
    {
        while (!disposed && !IsShown) await DelayRoutineManager.Instance.Delay(0);
        return IsShown;
    }

    /// <summary>The player is here, and so is the game.</summary>
    async Task<bool> IsPlaying() => await IsBack() && GameListManager.Instance.IsGameExists(game.GameId);

    /// <summary>Nothing when the server has not taken the guess.</summary>
    async Task<ActionResult?> PostGuess(bool success)
    {
        if (model.PlayerGuessBlob is { } guess)
        {
            guess.Data.GuessingData = guessRecorder.GuessingBuffer.Contents.ToArray();
            if (!await TurnSteps.StoreTrack(guess, game, model.Step)) return null;
        }
        var result = await TurnSteps.Act(game, model.Step, () => success
            ? Player.SaveOnGuessParams(game, wordModel?.CategoryId ?? 0)
            : Player.SaveOnGiveUpParams(game));
        return result is { IsAccepted: true } or { Type: SecureBlobUpdateType.DUPLICATE } ? result : null;
    }

    /// <summary>Counts and reports what the turn has brought. Gives the experience that was won.</summary>
    int PostOnGuessTxUpdate(bool success, ActionResult result)
    {
        // Whether the game is a new one shows before the guess; all else goes by the streak that it has led to.
        var data = game.Data;
        var difficulty = (WordComplexity)data.CurrentWordDifficulty;
        CountForQuest(
            new(UpperTaskType.GUESS, difficulty, data.IsSpecialWord, data.CurrentStreak, IsSolved: success),
            success ? game.OpponentId : null);
        // The stored game has not gone on yet, or it could not have been guessed again: also a repeated guess counts
        // in it.
        UpdateFinderDocAndBlobParams(success);
        if (success) LogMatch();
        if (!result.IsAccepted) Log<GuessingController>.Warn("[Error]: Duplicate update requested");
        WordManager.Instance.FollowExperience(isRewarded: result.Rewards is { Count: > 0 });
        if (!success) return 0;

        credits = ArtBookManager.Instance.UpdateArtBookProgress(result.Before);
        ArtBookManager.Instance.LogCredits(credits, "guess", game.Data.CurrentWord ?? "");
        if (result.IsAccepted) Player.AddCredit(StreakCoins, CurrencyType.Coins, isPaid: false, "on_guess");
        return WordManager.ReportExperience(result, " guess");
    }

    /// <summary>The result will show all that this guess has brought, also with its bombs.</summary>
    void CountForQuest(GameAction action, long? opponentId = null)
    {
        var progress = QuestEventManager.Instance.CountGameAction(action, opponentId);
        questProgress = progress == null || questProgress == null
            ? progress
            : progress with { Before = questProgress.Before };
    }

    int StreakCoins => RewardManager.Instance.CoinsToGrantForStreak(game.Data.CurrentStreak);

    void UpdateFinderDocAndBlobParams(bool success)
    {
        var data = game.Data;
        var now = PXTimeUtil.SystemTimeInSeconds;
        PlayerRecommendationManager.CountTurn();
        PlayerRecommendationManager.Instance.CalculateAveragePvPResponseTime(now - data.LastMoveTime, saveDoc: false);
        data.LastMoveTime = now;
        data.UpdateStreak(reset: !success);
        Player.UpdateOverallLongestStreak(data.CurrentStreak);
        if (GameManager.TakePart(game)) Player.IncrementNumGames();
        if (!data.IsSpecialWord) Player.AddToLastGuessedWords(wordModel?.WordText ?? data.CurrentWord ?? "");
        if (success)
        {
            if (data is { GameSource: GameSource.TURNS_AUTOSTART, CurrentStreak: 2 })
                Player.UpdateNumTurnsAutoStartGames(increment: false);
            Player.IncrementPlayerAttributes(PlayerManager.PlayerAttributes.NumCorrectGuesses);
            Player.IncrementPlayerAttributes(PlayerManager.PlayerAttributes.CurrentNumCorrectGuesses);
            GameManager.IncrementGameBlobCorrectGuess(game);
        }
        else
        {
            Player.IncrementPlayerAttributes(PlayerManager.PlayerAttributes.NumFailGuesses);
            Player.IncrementPlayerAttributes(PlayerManager.PlayerAttributes.CurrentNumFailGuesses);
            GameManager.IncrementGameBlobWrongGuess(game);
        }
        UpdateRates();
    }

    /// <summary>By these others are recommended to the player, and the player to them.</summary>
    static void UpdateRates()
    {
        var (averages, rates) = (EngagementTracker.Instance, PlayerRecommendationManager.Instance);
        averages.GuessSuccessRate.UpdateTotalHistory(rates.CalculateGuessSuccessRate(saveDoc: false));
        averages.DrawnWordGuessSuccessRate.UpdateTotalHistory(rates.CalculateDrawnWordGuessSuccessRate(saveDoc: false));
        rates.CalculateRandomMatchAcceptanceRate(saveDoc: false);
    }

    void LogMatch()
    {
        var (track, opponent) = (CvTrackManager.Instance, game.OpponentId);
        var level = PlayerProfileManager.Instance.GetLevel(opponent);
        var name = FriendManager.Instance.GetFacebookFriendCachedName(opponent) ?? "";
        track.LogCounter("match_info", level, "match_end", "view", ConvertInvariant.ToString(opponent), name, "guess");
        track.LogCounter("match_info", game.Data.CurrentStreak, "collect_reward", "view",
            ConvertInvariant.ToString(game.Data.CurrentWordReward), ConvertInvariant.ToString(StreakCoins));
    }

    /// <summary>When the opponent has left for good, the server ends the game with this guess.</summary>
    async Task<bool> GoesOn(Task<bool> saved) => await saved && (game.Data.GameType != GameType.REGULAR
        || !(await BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false)).DoesNotExist);

    async Task<bool> ChangeGameModeAndBlobAction()
    {
        game.GameMode = GameMode.MODE_WORD_SELECTION;
        if (!await TurnSteps.StoreGame(game)) return false;
        PlayerManager.OnHandedOver(PlayerManager.WordGuessed);
        // His home says until then that the drawing is being guessed.
        if (game.Data.GameType == GameType.REGULAR) GameManager.TellOpponent(game);
        _ = GameManager.Instance.TakeUpWaitingDrawing(game)
            .LogIfAnyErrors(Log<GuessingController>.Instance, "TakeUpWaitingDrawing");
        FinderManager.Instance.UpdateSelfPlayerDocumentOnGuess();
        Player.SavePlayerBlob(force: true);
        return true;
    }

    Task ShowResult(bool success, int experience)
    {
        const GuessResultPopup.Mode mode = GuessResultPopup.Mode.GUESS;
        if (!success)
            return GuessResultPopup.Tell(new(mode, Word: Rack.TileRackModel.Word) { Quest = questProgress });
        view.IncreaseStreak();
        return GuessResultPopup.Tell(new(mode, game)
        {
            OpponentName = model.OpponentName,
            Experience = experience,
            Credits = credits,
            Quest = questProgress,
        });
    }

    async Task ShowLevelRewards(ActionResult result)
    {
        if (result.Rewards is not { Count: > 0 } rewards) return;
        // It stays won when the opponent has ended the game meanwhile.
        if (await IsBack()) await WordLevelManager.Instance.ShowLevelRewardPopup(rewards);
        AdManager.Instance.DoAdUnlockActionsIfApplicable();
    }

    void ShowLoadingScreenAndAd()
    {
        if (!IsShown) return;
        IsDone = true;
        GameStateManager.ShowGameLoadingScreen(game.GameId, model.OpponentName);
        AdManager.Instance.ShowInterstitialAdIfApplicable(AdSurfacingPoint.POST_GUESS, "guess");
    }

    /// <summary>
    /// Whoever stays after the message can guess again. Where bombs have solved the word, that would close the message.
    /// </summary>
    async Task Fail()
    {
        WordManager.Instance.FollowExperience();
        if (await IsBack()) await TurnSteps.ShowFailure(game, then: GuessAgain);
    }

    void GuessAgain()
    {
        if (IsShown) ResetGuessBuffer().LogIfAnyErrors(Log<GuessingController>.Instance, "ResetGuessBuffer");
    }

    async Task ResetGuessBuffer()
    {
        view.ResetTiles();
        await DelayRoutineManager.Instance.Delay(ResetDelay);
        if (disposed) return;
        guessRecorder.Init();
        var paidPlaces = BombedPlaces;
        Rack.Reset(TileRackMode.Guessing, guessRecorder.RecordCommand);
        Rack.PlaceForGood(paidPlaces);
        ShowBombs();
        isGuessOver = false;
        if (!playbackDone.Task.IsCompleted) startPlayback();
    }
}
