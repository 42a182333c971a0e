namespace Pictaro.Screens;

/// <summary>
/// The player guesses the opponent's drawing while it appears, and every move is recorded for the opponent to watch.
/// </summary>
public sealed partial class GuessingController : BaseController<GuessingModel, GuessingScreen>
{
    readonly DrawingParser drawingParser = new();
    readonly GuessRecorder guessRecorder = new();
    readonly UpdateManager frames = UpdateManager.Instance;

    /// <summary>Ends when the drawing has been seen to its end for the first time.</summary>
    readonly TaskCompletionSource playbackDone = new();

    /// <summary>Of the track that is kept.</summary>
    int keptLength;

    /// <summary>Solved or given up: from here on the turn runs by itself.</summary>
    bool isGuessOver;

    public GuessingController(GuessingModel model, GuessingScreen view) : base(model, view)
    {
        view.startPlayback += startPlayback;
        view.OnFastPlay += OnFastPlay;
        view.OnGiveUpButtonClicked += OnGiveUpButtonClicked;
        view.OnClose += OnGiveUp;
        view.onBackButtonClick += OnBackButtonClicked;
        view.onOpponentPicClick += () => GameStateManager.GoToProfile(
            PlayerProfileManager.Instance.GetPlayerProfileData(game.OpponentId), model.OpponentDrawingBlob?.BlobId);
        view.Init(game, model.OpponentName, game.Data.CurrentStreak, isPlayback: false);
        Begin().LogIfAnyErrors(Log<GuessingController>.Instance, "Begin");
    }

    /// <summary>The turn has gone on to its next step.</summary>
    public bool IsDone { get; private set; }

    GameBlob game => model.GameBlob;
    TileRackHandler Rack => view.TileRackHandler;
    DrawingPlaybackHandler Replay => view.DrawingHandler.Playback;
    static PopupManager Popups => PopupManager.Instance;
    static PlayerManager Player => PlayerManager.Instance;

    protected override void Dispose(bool disposing)
    {
        frames.UpdateTimeDelta -= UpdateTime;
        StoreManager.Instance.PricesChanged -= ShowBombs;
        fuse?.Stop(FuseFade);
    }

    async Task Begin()
    {
        var isBot = game.Data.GameType == GameType.BOT;
        var track = isBot
            ? await Popups.BehindSpinner(BotManager.Instance.TakeDrawing(game))
            : model.OpponentDrawingBlob?.Data.DrawingData;
        if (disposed) return;
        drawingParser.SetData(track);
        drawingParser.ReadCommands();
        if (isBot && drawingParser.DrawingWord == "")
        {
            Leave();
            GenericInfoPopup.Open(T("Guess_No_Drawing"));
            return;
        }
        // The game knows the word too, should the track have lost it.
        var word = drawingParser.DrawingWord is { Length: > 0 } drawn ? drawn : game.Data.CurrentWord ?? "";
        if (isBot) StoreWord(word);
        guessRecorder.Init();
        frames.UpdateTimeDelta += UpdateTime;
        StoreManager.Instance.PricesChanged += ShowBombs;
        GoOnWith(word, BegunTurn.Find(game));
        view.Begin(game, word, WordLevelManager.Instance.XpToGrantOnGuessSuccess);
    }

    /// <summary>Moves the tiles as the player has before, and records it as if it was done now.</summary>
    void GoOnWith(string word, byte[] track)
    {
        var begun = new GuessParser();
        begun.SetData(track);
        begun.ReadCommands();
        // A robot may have had to take another drawing since.
        if (!TileRackModel.CanSpell(word, begun.StringTiles)) begun = new();
        var rack = new TileRackModel(word, begun.StringTiles);
        Rack.Setup(rack, TileRackMode.Guessing, guessRecorder.RecordCommand, OnFinishGuessing, OnBombClicked);
        foreach (var command in begun.GuessCommands)
        {
            guessRecorder.UpdateTime(command.DTime * DrawingProcessor.SAMPLE_RATE / 1000f);
            Rack.Playback.ProcessCommand(command);
        }
        Rack.PlaceForGood(game.Data.GetBombedPlaces());
        Rack.Settle();
    }

    /// <summary>The player has finished this guess at another computer, while this one slept.</summary>
    bool IsOvertaken => game.Step != model.Step;

    /// <summary>So that the player comes back to the same letters, and to those that a bomb has placed.</summary>
    void Keep()
    {
        var track = guessRecorder.GuessingBuffer;
        if (track.Length == keptLength || IsOvertaken) return;
        keptLength = track.Length;
        BegunTurn.Keep(game, track.Contents);
    }

    void StoreWord(string word) => GameManager.Instance.SetDrawingWordInGameBlobAsync(game, word, 0)
        .LogIfAnyErrors(Log<GuessingController>.Instance, "SetDrawingWord");

    /// <summary>
    /// The opponent shall not have to sit through the time under the cover, a question or a tutorial, or that in which
    /// the window was put away.
    /// </summary>
    void UpdateTime(float seconds)
    {
        if (IsShown && !Popups.IsScreenCovered && !Engine.IsPaused) guessRecorder.UpdateTime(seconds);
        Keep();
    }

    /// <summary>From the first stroke, on new paper.</summary>
    void startPlayback()
    {
        view.DrawingHandler.Init(DrawingMode.Remote);
        view.ShowFastPlayButton(true);
        Replay.StartPlayback(drawingParser, OnPlaybackComplete);
    }

    void OnPlaybackComplete()
    {
        view.ShowFastPlayButton(false);
        guessRecorder.RecordCommand(new() { Type = GuessCommandType.DrawingFinished });
        playbackDone.TrySetResult();
    }

    void OnFastPlay()
    {
        Replay.EnableFastPlay = true;
        view.ShowFastPlayButton(false);
    }

    void OnBackButtonClicked()
    {
        if (isGuessOver || Popups.IsPopUpActive("starting_game")) return;
        Replay.StopPlayback();
        Popups.Show("continue_later", null, (cancelled, _) =>
        {
            if (!cancelled) Leave();
            else if (IsShown) startPlayback();
        });
    }

    void OnGiveUpButtonClicked(bool cancelled)
    {
        if (cancelled) startPlayback();
        else Replay.StopPlayback();
    }

    void OnGiveUp()
    {
        Replay.StopPlayback();
        guessRecorder.RecordCommand(new() { Type = GuessCommandType.GiveUp });
    }

    static void Leave() => GameStateManager.Home(checkForPopups: true);
}
