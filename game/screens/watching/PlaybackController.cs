namespace Pictaro.Screens;

/// <summary>
/// The player watches the own drawing again, and how the opponent guessed it: a person's very moves after the drawing,
/// a bot's from half-way. Whoever leaves before the result sees it all again the next time.
/// </summary>
public sealed class PlaybackController : BaseController<PlaybackModel, GuessingScreen>
{
    /// <summary>How long the tiles are seen as the opponent left them, before the result covers them.</summary>
    const float SolvedDelay = 1, MissedDelay = 1.5f;

    readonly DrawingParser drawingParser = new();
    readonly GuessParser guessParser = new();
    bool disableBackButtonClick;

    /// <summary>The coins of the streak, in this visit.</summary>
    bool isPaid;

    public PlaybackController(PlaybackModel model, GuessingScreen view) : base(model, view)
    {
        drawingParser.SetBuffer(model.PlayerDrawingBlob.DrawingTrack);
        drawingParser.ReadCommands();
        if (model.OpponentGuessBlob is { } guess) guessParser.SetBuffer(guess.GuessingTrack);
        guessParser.ReadCommands();
        view.startPlayback += startPlayback;
        view.OnFastPlay += OnFastPlay;
        view.onBackButtonClick += OnBackButtonClicked;
        view.Init(game, model.OpponentName, game.KnownStreak, isPlayback: true);
        Rack.Setup(new(drawingParser.DrawingWord, guessParser.StringTiles), TileRackMode.Playback);
        view.Begin(game, drawingParser.DrawingWord, reward: 0);
    }

    /// <summary>The turn has gone on to its next step.</summary>
    public bool IsDone { get; private set; }

    GameBlob game => model.GameBlob;
    bool IsBot => game.Data.GameType == GameType.BOT;
    TileRackHandler Rack => view.TileRackHandler;
    DrawingPlaybackHandler Replay => view.DrawingHandler.Playback;
    static PopupManager Popups => PopupManager.Instance;

    void startPlayback() => Replay.StartPlayback(drawingParser, OnPlaybackComplete, OnPlaybackHalfComplete);

    void OnPlaybackHalfComplete()
    {
        if (!IsBot) return;
        var manner = drawingParser.IsDrawingEmpty
            ? null
            : BotManager.Instance.GetGuessSimulationParams(game.OpponentId);
        Rack.Playback.StartPlaybackSimulation(OnFinishGuessPlayback, manner);
    }

    void OnPlaybackComplete()
    {
        view.ShowFastPlayButton(false);
        if (!IsBot) Rack.Playback.StartPlayback(guessParser, OnFinishGuessPlayback);
    }

    void OnFastPlay()
    {
        Replay.EnableFastPlay = Rack.Playback.EnableFastPlay = true;
        view.ShowFastPlayButton(false);
    }

    void OnBackButtonClicked()
    {
        if (disableBackButtonClick) return;
        Popups.Show("continue_later", null, (cancelled, _) =>
        {
            if (!cancelled) Leave();
        });
    }

    void OnFinishGuessPlayback(bool success)
    {
        disableBackButtonClick = true;
        OnFastPlay();
        if (success) view.ShowCorrectFlag();
        ShowGuessResultOverlay(success).LogIfAnyErrors(Log<PlaybackController>.Instance, "ShowGuessResultOverlay");
    }

    async Task ShowGuessResultOverlay(bool success)
    {
        await DelayRoutineManager.Instance.Delay(success ? SolvedDelay : MissedDelay);
        if (!IsShown) return;
        if (success && !await CollectStreakCoins()) return;
        if (IsShown && GameListManager.Instance.IsGameExists(game.GameId)) await ShowResult(success);
        if (IsShown) await onGuessPlaybackComplete();
    }

    /// <summary>
    /// False when the turn ends here. A refusal only costs the coins; without an answer the next visit asks again.
    /// </summary>
    async Task<bool> CollectStreakCoins()
    {
        var player = PlayerManager.Instance;
        var result = await Popups.BehindSpinner(
            TurnSteps.Act(game, model.Step, () => player.SaveOnPlaybackParams(game)));
        if (result is { IsAccepted: true })
        {
            var coins = RewardManager.Instance.CoinsToGrantForStreak(game.Data.CurrentStreak);
            player.AddCredit(coins, CurrencyType.Coins, isPaid: false, "playback");
            return isPaid = true;
        }
        // What he has watched elsewhere, or before he closed the window, was paid then.
        if (result?.Type == SecureBlobUpdateType.DUPLICATE || game.Step != model.Step || !IsShown) return true;
        var isRefused = result?.Type == SecureBlobUpdateType.INVALID && !await TurnSteps.IsDeleted(game);
        if (isRefused) InvalidTxBlobUpdatePopup.Open();
        else await TurnSteps.ShowFailure(game, then: Leave);
        return isRefused;
    }

    Task ShowResult(bool success)
    {
        const GuessResultPopup.Mode mode = GuessResultPopup.Mode.PLAYBACK;
        if (!success) return GuessResultPopup.Tell(new(mode, Word: drawingParser.DrawingWord));
        view.IncreaseStreak();
        PlayerManager.OnHandedOver(PlayerManager.GuessWatched);
        return GuessResultPopup.Tell(new(mode, game) { OpponentName = model.OpponentName, IsPaid = isPaid });
    }

    async Task onGuessPlaybackComplete()
    {
        Popups.CloseActivePopup("invalid_tx_blob_update");
        // Whoever has played on elsewhere since the film began goes on with what is there now.
        if (game.Step == model.Step)
        {
            game.GameMode = GameMode.MODE_GUESSING;
            if (IsBot && drawingParser.IsDrawingEmpty) game.Data.UpdateStreak(reset: true);
        }
        if (PlayerManager.Instance.UpdateOverallLongestStreak(game.Data.CurrentStreak))
            FinderManager.Instance.UpdateSelfProgress();
        // The server pays the next guess by the streak that it has.
        var isStored = await Popups.BehindSpinner(TurnSteps.StoreGame(game));
        if (!IsShown) return;
        IsDone = isStored;
        if (isStored) GameStateManager.ShowGameLoadingScreen(game.GameId, model.OpponentName);
        else await TurnSteps.ShowFailure(game, then: Leave);
    }

    static void Leave() => GameStateManager.Home(checkForPopups: true);
}
