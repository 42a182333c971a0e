/*
 * Lays out the drawing screen and changes what it shows when the controller says so; it asks no
 * recogniser and decides no win. Build creates the parts, Init readies the paper, and
 * InitNextLevel then runs for each level. A pen going down puts the thinking text into the bubble;
 * the controller marks the wait with SetDelayBeforePassingToModel and ends it with a prediction or
 * the start text. Clearing goes through ResetDrawingScreen, whose OnResetAction makes the
 * controller drop a prediction under way.
 */
namespace Pictaro.Solo;

/// <summary>A riddle: its picture, the robot with what it sees, and the paper.</summary>
public sealed class SoloDrawingScreen : Screen
{
    /// <summary>
    /// PaperTop is also the lower end of the robot's speech area. The picture's frame ends at 274 +
    /// 280 = 554, so 22 units remain above the paper.
    /// </summary>
    const float PaperTop = 576, HintStrength = 0.25f;

    readonly RoboTalk robo = new();
    /// <summary>
    /// Stands in until InitNextLevel brings the first level, so that the field is not null.
    /// </summary>
    LevelData currentLevelData = new(0);
    Tag eventText = null!;
    CvImage MainImage = null!, AnswerImage = null!;
    SceneObject loadingObj = null!;
    Speech speech = null!;
    ToolButton TrashButtonObj = null!;

    public event Action? BackClicked, HintClicked;

    /// <summary>The paper has been cleared.</summary>
    public event Action? OnResetAction;

    /// <summary>Never raised: a riddle has no clock, no other word and no tutorial.</summary>
    public Action? OnTimerExpired { get; set; }
    public Action? OnChangeWord { get; set; }
    public Action? OnFTUEComplete { get; set; }

    public SoloDrawingHandler Paper { get; private set; } = null!;

    /// <summary>The robot has still to say something about the last stroke.</summary>
    public bool isDelayBeforePassingToModel { get; private set; }

    /// <summary>The label behind what the robot has last said about a drawing.</summary>
    public string LastPrediction { get; private set; } = "";

    public string PredictionText
    {
        get => speech.Label.Text;
        // An empty text hides the whole bubble, not just its label.
        private set => (speech.Label.Text, speech.Object.Active) = (value, value != "");
    }

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("SoloDrawingScreen");
        var view = screen.Add<SoloDrawingScreen>();
        view.id = "solo_mode_drawingui";
        screen.Panel("Ground", Theme.Ground, 0);
        view.BuildRiddle();

        var paper = screen.Group("Paper").At(0, PaperTop, SoloPaper.Size.X, SoloPaper.Size.Y);
        view.Paper = SoloDrawingHandler.Build(paper);
        // Subscribed before any controller can be, and raised for replayed strokes too, so a kept
        // drawing also ends with the thinking text until its prediction comes.
        view.Paper.OnPenDown += view.SetPredictionTextToLoading;
        view.AnswerImage = paper.Image("HintImage", null, SoloPaper.HintSide, SoloPaper.HintSide);
        view.AnswerImage.Color = Theme.White.WithAlpha(HintStrength);

        view.TrashButtonObj =
            screen.ToolButton("Clear", "icon-clear", T("Tool_Clear"), null, 497, 248, () => view.OnTrashClicked());
        view.TrashButtonObj.At(Theme.ColumnX(0), 1604);
        // The event is looked up at the click, so handlers added after Build are reached.
        screen.ToolButton("Hint", "icon-guess", T("Solo_Hint"), null, 497, 248, () => view.HintClicked?.Invoke())
            .At(547, 1604);
        view.BuildHeader();
        // Comes after BuildHeader, because RefreshTimers writes to eventText, which is created
        // there.
        screen.EverySecond(view.RefreshTimers);
        return screen;
    }

    public static void Count(string realm, string sector = "", string clazz = "click") =>
        CvTrackManager.Instance.LogCounter("vqm_canvas_screen", 1, realm, sector, clazz);

    public void Init()
    {
        Paper.Init();
        RefreshTimers();
        // Reports "solo_mode_drawingui_loaded", made from the id that Build has set.
        DelayRoutineManager.Instance.DoAfterDelay(0.3f, () => ScreenManager.Instance.ViewDoneLoading(id + "_loaded"));
    }

    public override void Show(Action? opened, bool back, bool immediate)
    {
        VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 3);
        base.Show(opened, back, immediate);
    }

    public void InitNextLevel(LevelData level)
    {
        // Has to be set first: the start text reads the answer from it, and LoadImages compares
        // against it to notice that it is outdated.
        currentLevelData = level;
        ResetDrawingScreen();
        SetLevelStartPredictionText();
        // A hint already paid for is visible from the start of the level, so ShowHint then finds
        // it active and leaves the drawing alone.
        AnswerImage.Object.Active = SoloEventManager.SoloPlayerData.HintRevealed;
        LoadImages(level).LogIfAnyErrors(Log<SoloDrawingScreen>.Instance, "LoadImage");
        // Ends the lock that ShowCurrentLevelCompletedUI put on the paper after the last win.
        Paper.TakeTouches(true);
    }

    public void SetLevelStartPredictionText() => PredictionText =
        SoloEventManager.SoloPlayerData.WordRevealed
            ? RoboTalk.Revealed(currentLevelData.Answer)
            : robo.GetRandomPredictionTexts();

    public void SetPredictionTextToLoading() => PredictionText = RoboTalk.Thinking;

    public void SetDelayBeforePassingToModel(bool isPending)
    {
        isDelayBeforePassingToModel = isPending;
        // Clearing is possible only with something on the paper and no answer pending. This is
        // worked out just here, so the paper must be changed before the call.
        TrashButtonObj.Interactable = !isPending && Paper.GetMinMaxDrawingPosition() != null;
    }

    public void SetPredictedText(Prediction prediction)
    {
        // Expects a result that is not empty; the controller shows the start text instead when the
        // recogniser has named nothing.
        LastPrediction = prediction.Result;
        PredictionText = prediction.Won
            ? RoboTalk.InCapitals(prediction.Result)
            : robo.GetRandomErrorMessage(prediction);
        speech.Swell();
    }

    public void ShowCurrentLevelCompletedUI()
    {
        Paper.TakeTouches(false);
        TrashButtonObj.Interactable = false;
    }

    public void OnTrashClicked(bool isAutoTriggered = false)
    {
        // A tap during the wait is ignored, but a clearing by the program must go through whatever
        // is pending.
        if (isDelayBeforePassingToModel && !isAutoTriggered) return;
        ResetDrawingScreen();
        // A word that was paid for does not go with the drawing.
        if (SoloEventManager.SoloPlayerData.WordRevealed) SetLevelStartPredictionText();
        Count("clear_canvas");
    }

    public void ShowHint()
    {
        // Whoever asks for it once more may have drawn along it.
        if (AnswerImage.Object.Active) return;
        // The hint needs an empty paper. The reset also stops a wait for the old drawing, which
        // would otherwise be judged after it is gone.
        OnTrashClicked(isAutoTriggered: true);
        AnswerImage.Object.Active = true;
    }

    public void ShowWordRevealPopup()
    {
        // Puts the answer into the bubble as well, so the word must already be marked as revealed;
        // otherwise a random start text would appear.
        SetLevelStartPredictionText();
        SoloWordRevealPopup.Open(Utils.FirstCharToUpper(RoboTalk.NameOf(currentLevelData.Answer)));
    }

    public static void OnClickInfo() => SoloEventManager.Instance.ShowInfo();

    /// <summary>Both do nothing: the helps are offered in their popup.</summary>
    public void SetupHintButton() { }
    public void SetupRevealButton() { }

    /// <summary>For a screen that is low for its width. The paper is a new sheet afterwards.</summary>
    public void AdjustTabletUI()
    {
        // Picture height and place are scaled from their present values, 280 to about 227 the
        // first time, while the paper's and the hint's heights come from constants.
        MainImage.Sized(null, 0.81f * MainImage.Box.Height).Box.Position *= new Vector2(1, 0.81f);
        Object.Find("Paper")!.Sized(null, 0.83f * SoloPaper.Size.Y).Pin(Alignment.MiddleCenter);
        AnswerImage.Sized(null, 0.83f * SoloPaper.HintSide).Box.Position += new Vector2(0, 60);
        // The surface is set up again only after the paper has its new size.
        Paper.Init();
        ResetDrawingScreen();
        SetLevelStartPredictionText();
    }

    void ResetDrawingScreen()
    {
        // The paper is emptied first so that the next steps find no drawing and switch the clear
        // button off. The event comes last, when listeners already see the cleared state.
        Paper.ClearDrawing();
        PredictionText = LastPrediction = "";
        SetDelayBeforePassingToModel(false);
        OnResetAction?.Invoke();
    }

    /// <summary>Where the picture does not come, the spinner stays.</summary>
    async Task LoadImages(LevelData level)
    {
        // Takes the old level's pictures away at once, so that they are not seen beside the new
        // riddle while loading.
        MainImage.Sprite = AnswerImage.Sprite = null;
        loadingObj.Active = true;
        var picture = await AssetManager.LoadAssetAsync<Sprite>(level.ImageFileName);
        // The screen may have closed or moved on to another level during the wait; a late picture
        // must not replace the current one. The same holds for the hint below.
        if (!IsAlive || level != currentLevelData) return;
        (MainImage.Sprite, loadingObj.Active) = (picture, false);
        Motion.PopupIn.Play(MainImage, scale => MainImage.Box.Scale = new(scale), 1.3f);

        var hint = await AssetManager.LoadAssetAsync<Sprite>(level.HintImageFileName);
        if (IsAlive && level == currentLevelData) AnswerImage.Sprite = hint;
    }

    void RefreshTimers()
    {
        // Free mode goes before the cooldown, and the cooldown before the running round. A null
        // text hides the tag.
        var solo = SoloEventManager.Instance;
        // A round that ends in the middle of a riddle lets it be finished.
        var text = solo.IsFreeModeActive ? solo.EventEndText
            : solo.IsInCooldown ? T("VQM001_Round_Begins_Timer", EventManager.CountdownTo(solo.NextRoundStart))
            : T("VQM001_Drawing_Event", solo.CurrentRoundId,
                EventManager.CountdownTo(solo.CurrentRound?.RoundEnd ?? 0));
        eventText.Object.Active = text != null;
        eventText.Text = text ?? "";
    }

    void BuildHeader()
    {
        var header = Object.Bar("Header", Tone.Tomato).At(0, 0, CanvasRoot.Width, PhaseHeader.Height).Object;
        header.Add<BackKey>().Arrow = header.IconButton("Back", "icon-back", clicked: () => BackClicked?.Invoke())
            .At(Theme.Margin, 20);
        eventText = header.Row("Event", align: Alignment.MiddleLeft).At(168, 48, 440, 56)
            .Tag("Time", "", Tone.Tomato, "icon-clock");
        eventText.Ground.Color = Tone.Tomato.Edge;
        GameMetaTopBarSoloMode.Build(header, CanvasRoot.Width - Theme.Margin, 32, hasCoins: true).LeadToShop();
        header.Text("Title", T("Solo_Drawing_Title"), TextSize.Title, Theme.White).At(140, 146, 800, 80);
        header.IconButton("Info", "icon-info", small: true, clicked: OnClickInfo).At(956, 138);
    }

    void BuildRiddle()
    {
        var frame = Object.Panel("Riddle", Theme.Field).At(Theme.Margin, 274, 330, 280);
        frame.Object.Add<Clip>().Radius = Theme.BlockRadius;
        loadingObj = frame.Spinner().Object;
        MainImage = frame.Image("Picture", null, 330, 280);
        Object.Portrait("Robo", 220, "avatar-robot", "frame-plain-tomato").At(390, 304);
        // The bubble is centred in the strip between header and paper. Its width is fixed at 384
        // and its height left open.
        speech = Object.Group("Talk").At(660, PhaseHeader.Height, 384, PaperTop - PhaseHeader.Height)
            .Speech("Speech", "");
        speech.Object.Get<Column>()!.Padding = new(24, 24, 36, 36 + Theme.MediumEdge);
        speech.Sized(384, null).Pin(Alignment.MiddleCenter).PointLeft();
        (speech.Label.Weight, speech.Label.Alignment) = (FontWeight.Bold, Alignment.MiddleCenter);
        speech.Label.ShrinkTo = TextSize.Steps;
    }
}
