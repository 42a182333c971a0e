namespace Pictaro.Turns;

// From the home screen into a game, and what others are to know of it.
public sealed partial class GameManager
{
    /// <summary>Begins a game with somebody who was recommended. He is not recommended again.</summary>
    public void StartRecommendedPlayerGame(string gameId, long opponentId, string opponentName, string gameSource)
    {
        if (FriendManager.Instance.IsFriendBlocked(opponentId))
        {
            GameStateManager.Home(checkForPopups: true);
            return;
        }
        if (OutOfTurnsPopup.ShowIfFull()) return;
        CreateNewGame(opponentId, opponentName, gameSource);
        if (!PlayerManager.Instance.ExcludedPlayerIds.Contains(opponentId))
            PlayerManager.Instance.UpdateExcludedPlayerIds(opponentId);
    }

    /// <summary>The screen for a game in which the opponent is to go on.</summary>
    public static void ShowOpponentTurn(string gameId, long playerId, string opponentName) =>
        GameStateManager.Instance.Add<GameStateNudge, NudgeContext>(new()
        {
            GameId = gameId,
            OpponentPlayerId = playerId,
            OpponentPlayerName = opponentName,
            ScreenType = GameStateManager.GetCurrentScreenType(),
        });

    /// <summary>The variant is the player's answer to whether his data may be sold.</summary>
    public static void OnCCPAExperimentLoaded(OVRAAssignmentResult result)
    {
        PlayerManager.Instance.UpdateCCPAStatus(result.Variant ?? "");
        ComplianceManager.Instance.SetCCPAOptOutFlag(result.Variant);
        if (ComplianceManager.Instance.IsCCPAOptedOut) AdManager.Instance.HideBannerAd();
    }

    /// <summary>Tells matchmaking that the player is playing, if he has a document there.</summary>
    public static void UpdateSelfPlayerDocumentIfApplicable() =>
        FinderManager.Instance.LoadPlayerDocument(LambdaService.PlayerId, getUpdatedDoc: false).Callback(loaded =>
        {
            if (loaded.Result.SuccessOrDefault() != null) UpdateLastGameAccessedTimestamp();
        }).LogIfAnyErrors(Log<GameManager>.Instance, "UpdateSelfPlayerDocumentIfApplicable");

    static void UpdateLastGameAccessedTimestamp() =>
        FinderManager.Instance
            .UpdateSelfPlayerDocument(new() { ["lastGameAccessedTimestamp"] = PXTimeUtil.SystemTimeInSeconds })
            .LogIfAnyErrors(Log<GameManager>.Instance, "UpdateLastGameAccessedTimestamp");

    /// <summary>
    /// Lets those who look for an opponent know how busy the player is, and that he is there. While he is gone, only
    /// another number is worth a save.
    /// </summary>
    public void UpdateNumberOfActiveTurns()
    {
        var number = GetNumberOfTotalGames();
        var known = FinderManager.Instance.GetPlayerDetails(LambdaService.PlayerId)?.NumOfActiveTurns;
        FinderManager.Instance.UpdateSelfPlayerDocument(
            new() { ["numOfActiveTurns"] = number }, saveDoc: !Renewal.IsPlayerGone || number != known)
            .LogIfAnyErrors(Log<GameManager>.Instance, "UpdateNumberOfActiveTurns");
    }

    /// <summary>Opens the screen for the step that the player has to take.</summary>
    static void OpenTurn(ActiveGameInfo info, string opponentName, bool createGameClones)
    {
        var game = info.GameBlob!;
        var states = GameStateManager.Instance;
        PushNotifManager.Instance.DropFrom(game.OpponentId);
        switch (info.GameMode)
        {
            case GameMode.MODE_WORD_SELECTION:
                var (words, begun) = (WordManager.Instance, FindBegunDrawing(game, info.PlayerDrawingBlob!));
                game.IsWordOvertaken = begun != null
                    && (game.IsWordOvertaken || begun.DrawingWord != game.Data.CurrentWord);
                SetWord(game, begun == null ? words.GetRandomWordToDraw(game) : words.GetDrawnWord(game, begun));
                states.Add<GameStateDrawing, DrawingContext>(new()
                {
                    GameBlob = game,
                    PlayerDrawingBlob = info.PlayerDrawingBlob!,
                    OpponentName = opponentName,
                    CreateGameClones = createGameClones,
                    BegunDrawing = begun,
                });
                break;
            case GameMode.MODE_GUESSING:
                states.Add<GameStateGuessing, GuessingContext>(new()
                {
                    GameBlob = game,
                    OpponentDrawingBlob = info.OpponentDrawingBlob,
                    PlayerGuessBlob = info.PlayerGuessBlob,
                    OpponentName = opponentName,
                });
                break;
            case GameMode.MODE_PLAYBACK:
                states.Add<GameStatePlayback, PlaybackContext>(new()
                {
                    GameBlob = game,
                    PlayerDrawingBlob = info.PlayerDrawingBlob!,
                    OpponentGuessBlob = info.OpponentGuessBlob,
                    OpponentName = opponentName,
                });
                break;
        }
    }
}
