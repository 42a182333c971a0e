namespace Pictaro.Turns;

public sealed partial class GameManager
{
    /// <summary>
    /// Seconds between two tries when the server does not answer; each pause is twice the one before.
    /// </summary>
    const float FirstPause = 1;

    /// <summary>When the pauses get longer than this, nobody waits for a turn any more.</summary>
    const float LastPause = 8;

    /// <summary>How long the two players are shown before their turn begins.</summary>
    const float StartingTime = 2;

    /// <summary>
    /// Goes on with the player's game with somebody, or begins one if there is room for it. The source is what reports
    /// call the place where it was asked for.
    /// </summary>
    public void CreateNewGame(long opponentId, string opponentName, string gameSource)
    {
        if (!List.IsGameExists(opponentId) && OutOfTurnsPopup.ShowIfFull()) return;
        Open(opponentId, opponentName, () =>
            StartGame(opponentId, createNewGame: true, TypeOfGameWith(opponentId), GameSource.SEARCH, Show));

        void Show() => ShowStarting(opponentId, opponentName, gameSource);
    }

    /// <summary>Goes on with a game in which it is the player's turn.</summary>
    public void StartYourTurnGame(string gameId, long opponentId, string opponentName, string gameSource)
    {
        ShowStarting(opponentId, opponentName, gameSource);
        Open(opponentId, opponentName, async () => await StartGame(gameId));
    }

    /// <summary>Nobody but its opener closes this popup, so a start that fails must do it too.</summary>
    internal static void ShowStarting(long opponentId, string opponentName, string gameSource) =>
        GameStartingPopup.Open(opponentId, opponentName, TypeOfGameWith(opponentId), gameSource);

    static GameType TypeOfGameWith(long opponentId) =>
        BotManager.Instance.CheckIfBot(opponentId) ? GameType.BOT : GameType.REGULAR;

    /// <summary>Starts a game, lets the two players be seen for a moment, and leads into the turn.</summary>
    internal void Open(
        long opponentId, string opponentName, Func<Task<ActiveGameInfo?>> start, bool createGameClones = false)
    {
        UpdateSelfPlayerDocumentIfApplicable();
        Begin().Callback(ended =>
        {
            if (ended.IsCompletedSuccessfully) return;
            Log<GameManager>.Error(ended.Exception, "The game could not be started.");
            CloseWaiting();
            ShowInvalid();
        });

        async Task Begin()
        {
            if (await start() is not { } info) return;
            await DelayRoutineManager.Instance.Delay(StartingTime / 2);
            await NameQuestion.AskBeforeGameWith(opponentId);
            // Behind the two players, where nobody sees it go. Whoever gets no game is still asked who is next.
            if (info.IsValid) PopupManager.Instance.CloseActivePopup("next_players");
            await DelayRoutineManager.Instance.Delay(StartingTime / 2);
            // The opponent may have begun one too, and been quicker.
            if (info.GameListEntry is { } entry && GameInPlaceOf(entry, opponentId) is { } other)
                info = await StartGame(other);
            // Or he has moved, and more is needed than for waiting.
            else if (info.IsUnfinished) await LoadTurn(info);
            await OnGameAvailable(info, FriendManager.Instance.NameOf(opponentId, opponentName), createGameClones);
        }
    }

    /// <summary>
    /// Opens the screen of the turn as soon as everything for it is there. What the server has not answered is loaded
    /// again, when the connection is back or after growing pauses. Whoever has gone elsewhere meanwhile is left there.
    /// </summary>
    public async Task OnGameAvailable(ActiveGameInfo info, string opponentName, bool createGameClones = false)
    {
        var network = NetworkManager.Instance;
        var place = CurrentPlace;
        var pause = FirstPause;
        while (info.IsUnfinished || !network.IsInternetAvailable)
        {
            if (!network.IsInternetAvailable)
            {
                await network.WaitForInternet();
            }
            else if (pause > LastPause)
            {
                CloseWaiting();
                ShowInvalid();
                return;
            }
            else
            {
                await DelayRoutineManager.Instance.Delay(pause);
                pause *= 2;
            }
            if (place != CurrentPlace) break;
            if (info.IsUnfinished) await LoadTurn(info);
        }
        if (place == CurrentPlace) await continueDandGLoop(info, opponentName, createGameClones);
        // Nobody else would take the two players away.
        else PopupManager.Instance.CloseActivePopup("starting_game");
    }

    static Type? CurrentPlace => GameStateManager.Instance.CurrentState()?.GetType();

    /// <summary>
    /// The one door into a turn. Opens the screen for what the player has to do in the game, or for waiting; with
    /// clones, the drawing is offered to others as well. Where there is nothing to open, the server says why.
    /// </summary>
    public async Task continueDandGLoop(ActiveGameInfo info, string opponentName, bool createGameClones)
    {
        var game = info.GameBlob;
        var isListed = game != null && List.IsGameExists(game.GameId);
        if (isListed && info is { IsPlayerTurn: true, IsValid: true })
        {
            CloseWaiting();
            OpenTurn(info, opponentName, createGameClones);
            return;
        }
        if (isListed && game is { StorageError: null, IsKnown: true, IsPlayerTurn: false })
        {
            CloseWaiting();
            ShowOpponentTurn(game.GameId, game.OpponentId, opponentName);
            return;
        }
        Log<GameManager>.Error("ActiveGameInfo invalid while starting player turn");
        // Whoever has begun it may have found nobody there any more. Any other that is gone leaves the list, or it
        // would stand in the way of the next with this opponent.
        var isOver = game == null || (info.IsGameCreated ? game.DoesNotExist : await TurnSteps.IsDeleted(game));
        CloseWaiting();
        if (!isOver) ShowInvalid();
        else if (info.IsGameCreated)
            GenericInfoPopup.Open(T("No_Game_With", Blocks.ShortName(opponentName)), (_, _) => LeaveWhatIsOver());
        else PopupManager.Instance.Show("gameAlreadyDeleted");
    }

    /// <summary>The player has chosen what to draw. With 0 for the category it is an ordinary word.</summary>
    public async Task SetDrawingWordInGameBlobAsync(GameBlob gameBlob, string word, int categoryID)
    {
        if (WordManager.Instance.GetWordModelForWord(word, setAsCurrentWord: true, categoryID) is not { } model) return;
        SetWord(gameBlob, model);
        await SaveTurn(gameBlob);
    }

    static void SetWord(GameBlob game, WordModel word)
    {
        game.Data.CurrentWord = word.WordText;
        game.Data.WordLanguage =
            word.Language != "" ? word.Language : LocalizationManager.Instance.GetCurrentLocaleParent();
        game.Data.CurrentWordDifficulty = (int)word.Difficulty;
        game.Data.CurrentWordReward = word.XPPayout;
        game.Data.IsSpecialWord = word.IsSpecialWord;
    }

    static void CloseWaiting()
    {
        PopupManager.Instance.CloseActivePopup("loading_spinner");
        PopupManager.Instance.CloseActivePopup("starting_game");
    }

    static void ShowInvalid() => InvalidTxBlobUpdatePopup.Open(LeaveWhatIsOver, counted: "invalid_game");

    /// <summary>On a drawing that has been sent there is nothing left to do but to choose who is next.</summary>
    static void LeaveWhatIsOver()
    {
        if (GameStateManager.Instance.CurrentState() is { RemoveOnDeactivated: true }
            && !PopupManager.Instance.IsPopUpActive("next_players")) GameStateManager.Home();
    }
}
