namespace Pictaro.Screens;

/// <summary>Leads through a turn of drawing: from the choice of the word to the popups after the sending.</summary>
public sealed partial class DrawingController : BaseController<DrawingModel, DrawingScreen>
{
    readonly DrawingRecorder drawingRecorder = new();
    readonly GameBlob game;

    /// <summary>Of the special words, if there are any. It stays when a day ends in the middle of the turn.</summary>
    readonly WordCategoryModel? categoryModel;

    /// <summary>When the turn began.</summary>
    readonly int currentStreak;

    /// <summary>Of the track that is kept.</summary>
    int keptLength;

    /// <summary>Empty until the player has chosen.</summary>
    string selectedWord = "";

    /// <summary>Of the art book; 0 for none.</summary>
    int selectedWordCategoryId;
    bool SpecialWordSelected;
    bool showAdInSpecialWordMenu;

    /// <summary>Players below this level are given their word.</summary>
    int autoSelectWordTillLevel;

    public DrawingController(DrawingModel model, DrawingScreen view) : base(model, view)
    {
        game = model.GameBlob!;
        categoryModel = Words.GetCategoryModel(game);
        currentStreak = game.Data.CurrentStreak;
        ReadExperiments();
        Subscribe();
        RecordWord();
        view.Init(game, drawingRecorder);
        if (!Tutorials.CheckFTUECompleted(DrawingScreen.Tutorial))
            view.SetupButtonPositionalClickTrackingForPencilThicknessSelection();
        BeginWithWord();
        Popups.CloseActivePopup("starting_game");
    }

    public DrawingScreen DrawingScreenView => view;

    public bool isDrawingSent { get; private set; }

    /// <summary>From the sending until the player has been offered the next games.</summary>
    public bool showNextPlayersPopup { get; private set; }

    static PopupManager Popups => PopupManager.Instance;
    static FTUEManager Tutorials => FTUEManager.Instance;
    static PlayerManager Player => PlayerManager.Instance;
    static WordManager Words => WordManager.Instance;
    static CvTrackManager Track => CvTrackManager.Instance;

    bool IsOnTop => GameStateDrawing.OnTop == this;

    /// <summary>Another word: the paper and the recording begin anew, with the pen as it is.</summary>
    public void ReInitDrawingCanvas(
        string word, int categoryId, bool isSpecial, bool bypassSetDrawingWordInGameBlob, bool fireDeleteStats)
    {
        SpecialWordSelected = isSpecial;
        selectedWord = word;
        game.IsWordOvertaken = false;
        selectedWordCategoryId = categoryId;
        var specialCategory = isSpecial ? categoryModel?.ID ?? 0 : 0;
        if (!bypassSetDrawingWordInGameBlob)
            Start(GameManager.Instance.SetDrawingWordInGameBlobAsync(game, word, specialCategory));
        view.DisplayDrawingWord(word, (WordComplexity)game.Data.CurrentWordDifficulty);
        view.ClearDrawing(fireDeleteStats);

        var size = drawingRecorder.LastSelectedToolSize;
        var color = drawingRecorder.LastSelectedToolColor;
        drawingRecorder.Reset();
        RecordWord();
        view.ReInitDrawingRecorder(size, color);
    }

    public void ForceClearDrawing() => view.ForceClearDrawing();

    /// <summary>
    /// Whoever chooses it again among the others wants to go on with what he has drawn, also when the game speaks
    /// another language by now.
    /// </summary>
    public bool IsDrawing(string word, int categoryId, bool isSpecial) =>
        view.drawingHandler.HasDrawing && (word == selectedWord || Words.FindTurnWord(game.Data)?.WordText == word)
        && (categoryId, isSpecial) == (selectedWordCategoryId, SpecialWordSelected);

    protected override void Dispose(bool disposing)
    {
        Engine.Quitting -= OnQuitting;
        UpdateManager.Instance.UpdateTimeDelta -= Record;
        StoreManager.Instance.PricesChanged -= FollowPrices;
        GameManager.Instance.OnDrawingBlobSaveDrawingScreenConflict -= onDrawingBlobSaveDrawingScreenConflict;
    }

    void ReadExperiments()
    {
        var experiments = OvraManager.Instance;
        experiments.UseVariables(OVRAExperimentName.NEW_PX_WORD_SELECT_AD_VARIANT, variables =>
            showAdInSpecialWordMenu = variables.Flag("showAdInSpecialWordMenu", showAdInSpecialWordMenu));
        experiments.UseVariables(OVRAExperimentName.PX_NEW_SHOW_WORDLIST, variables =>
            autoSelectWordTillLevel = variables.Number("level_show_wordlist", autoSelectWordTillLevel));
    }

    void Subscribe()
    {
        Engine.Quitting += OnQuitting;
        UpdateManager.Instance.UpdateTimeDelta += Record;
        StoreManager.Instance.PricesChanged += FollowPrices;
        GameManager.Instance.OnDrawingBlobSaveDrawingScreenConflict += onDrawingBlobSaveDrawingScreenConflict;
        Tutorials.SetOnShowCustomFTUEStep(DrawingScreen.Tutorial, DrawingScreen.PaperStep,
            view.OnShowDrawingCanvasFTUEStep);
        Tutorials.SetOnShowCustomFTUEStep(DrawingScreen.Tutorial, DrawingScreen.SendStep, view.OnShowSendFTUEStep);
        view.onBackButtonClick += OnBackButtonClicked;
        view.onChangeDrawingWordClick += OnChangeDrawingWordClicked;
        view.onSpecialCategoryClick += OnSpecialCategoryClicked;
        view.onOpponentPicClick += onOpponentPicClicked;
        view.OnLeft += OnLeft;
        view.OnReturned += OnReturned;
        view.Tools.OnShopClicked += OnShopClicked;
        view.drawingHandler.OnFinishCallback += SendDrawing;
    }

    void BeginWithWord()
    {
        // A special word is one that the player had paid for when he left this turn.
        SpecialWordSelected = game.Data.IsSpecialWord;
        if (SpecialWordSelected || model.BegunDrawing != null
            || WordLevelManager.Instance.GetLevelForXP(Player.PlayerXP).ID < autoSelectWordTillLevel)
        {
            selectedWord = game.Data.CurrentWord ?? "";
            view.DisplayDrawingWord(selectedWord, (WordComplexity)game.Data.CurrentWordDifficulty);
            selectedWordCategoryId = Words.CurrentWord?.CategoryId ?? 0;
            if (model.BegunDrawing is { } begun) view.drawingHandler.GoOnWith(begun);
            if (BegunTurn.IsSent(game)) Start(GoOnSending());
            else view.ShowCoverPopup(game);
            return;
        }
        // The screen is only just being opened.
        DelayRoutineManager.Instance.DoAfterDelay(0, () =>
        {
            if (IsOnTop) OnChangeDrawingWordClicked();
        });
        if (!Tutorials.CheckFTUECompleted("word_select_ftue"))
            Track.LogCounter("tutorial", 1, "step_8", "choose_a_word", "line_highlighted", "view");
    }

    /// <summary>Whenever the pen rests, what is on the paper can be gone on with after any end.</summary>
    void Record(float seconds)
    {
        drawingRecorder.UpdateTime(seconds);
        var hasChanged = drawingRecorder.DrawingBuffer.Length != keptLength;
        if (hasChanged && selectedWord != "" && !view.drawingHandler.IsPenDown) Keep(isSent: false);
    }

    /// <summary>The hand may still be on the paper.</summary>
    void OnQuitting()
    {
        view.drawingHandler.LetGo();
        Record(0);
        // Or the opponent would wait until the next start.
        Engine.FinishBeforeEnd(() => !isPassing || !NetworkManager.Instance.IsInternetAvailable);
    }

    void Keep(bool isSent)
    {
        keptLength = drawingRecorder.DrawingBuffer.Length;
        if (IsToDraw) BegunTurn.Keep(game, drawingRecorder.DrawingBuffer.Contents, isSent);
    }

    void RecordWord() => drawingRecorder.RecordCurrentDrawingData(
        "GEN", game.Data.CurrentWord ?? "", game.Data.CurrentWordDifficulty, game.Data.CurrentWordReward);

    void onDrawingBlobSaveDrawingScreenConflict(string? drawingKey, DrawingBlob? drawingBlob)
    {
        if (drawingBlob != null && model.PlayerDrawingBlob?.BlobId == drawingBlob.BlobId)
            model.PlayerDrawingBlob = drawingBlob;
    }

    static void OnShopClicked() => GameStateManager.GoToShop(StoreProductType.COLORS);

    void onOpponentPicClicked()
    {
        if (!isDrawingSent) GameStateManager.GoToProfileOf(game.OpponentId);
    }

    void OnBackButtonClicked()
    {
        if (isDrawingSent)
        {
            GoHome();
            return;
        }
        if (Popups.IsPopUpActive("loading_spinner") || Popups.IsPopUpActive("starting_game")) return;
        ContinueLaterPopup.Open(view.drawingHandler.HasDrawing, onContinueLaterClicked);
        Track.LogCounter("dialog_box", 1, "continue_drawing", "exit", variety: Text(currentStreak));
    }

    void onContinueLaterClicked(bool cancelled, object?[]? outData)
    {
        if (cancelled)
        {
            // Another word lies where "Stay" was, and would clear the paper.
            if (view.drawingHandler.HasDrawing) Close(SpecialList, WordList);
            return;
        }
        PlayerRecommendationManager.Instance.UpdatePlayerAttributes(isDrawingSent: false, 0, saveDoc: true);
        GoHome();
        Track.LogCounter("drawing", 1, "exit_canvas", "click");
        Track.LogCounter("dialog_box", 1, "continue_drawing", "exit", "confirm", variety: Text(currentStreak));
    }

    void GoHome()
    {
        showNextPlayersPopup = false;
        Close("starting_game");
        GameStateManager.Home(checkForPopups: true);
    }

    /// <summary>On whatever road the player goes, the popups of this screen do not come along.</summary>
    static void OnLeft() => Close(WordList, SpecialList, SpecialSale, "continue_later", "next_players",
        ArtBookCategoryPurchasePopup.Id, ArtBookCategorySelectPopup.Id);

    void OnReturned()
    {
        if (selectedWord == "") OnChangeDrawingWordClicked();
        ShowNextPlayers();
    }

    static void Start(Task work) => work.LogIfAnyErrors(Log<DrawingController>.Instance, "DrawingTurn");

    static TPopup? FindOpen<TPopup>(string id) where TPopup : Popup =>
        Popups.IsPopUpActive(id) ? Popups.GetPopupById(id) as TPopup : null;

    static void Close(params ReadOnlySpan<string> popups)
    {
        foreach (var id in popups) Popups.CloseActivePopup(id);
    }

    static string Text(long number) => ConvertInvariant.ToString(number);
}
