namespace Pictaro.Solo;

/// <summary>
/// Shows the drawing to the recogniser whenever the pen has rested, and leads from a won level to the next.
/// </summary>
public sealed partial class SoloDrawingController : BaseController<SoloDrawingModel, SoloDrawingScreen>
{
    const float SettleSeconds = 1;

    /// <summary>Waits for its riddle while the game begins anew.</summary>
    static (long Player, long Riddle, IReadOnlyList<IReadOnlyList<Vector2>> Strokes)? kept;

    Routine? predictionWait;

    /// <summary>Grows with every change of the drawing: what was said about an earlier one wins nothing.</summary>
    int penUpCounter;

    /// <summary>From a win until the next level, and for good once the player leaves.</summary>
    bool isCurrentScreenChanged;

    public SoloDrawingController(SoloDrawingModel model, SoloDrawingScreen view) : base(model, view)
    {
        view.Init();
        view.Paper.OnPenDown += StopAllPredictionWaits;
        view.Paper.OnStrokeComplete += OnStrokeCompleted;
        view.OnResetAction += StopAllPredictionWaits;
        view.BackClicked += OnBackButtonClicked;
        view.HintClicked += OnHintButtonClicked;
        BeginLevel();
    }

    /// <summary>One is kept, and its player still has that riddle.</summary>
    public static bool IsDrawingWaiting => kept is var (player, riddle, _)
        && (player, riddle) == (LambdaService.PlayerId, SoloEventManager.SoloPlayerData.CurrentLevelID);

    public SoloDrawingScreen View => view;

    /// <summary>Of a riddle that is not won yet.</summary>
    public bool HasDrawing => !isCurrentScreenChanged && view.Paper.GetMinMaxDrawingPosition() != null;

    public void Keep() => kept = (LambdaService.PlayerId, model.LevelData.ID, [.. view.Paper.Strokes]);

    static SoloEventManager Solo => SoloEventManager.Instance;
    static PopupManager Popups => PopupManager.Instance;

    protected override void Dispose(bool disposing)
    {
        isCurrentScreenChanged = true;
        StopAllPredictionWaits();
    }

    void BeginLevel()
    {
        isCurrentScreenChanged = false;
        view.InitNextLevel(model.LevelData);
        if (IsDrawingWaiting) view.Paper.Draw(kept!.Value.Strokes);
        kept = null;
        Start(CheckRecogniser());
    }

    async Task CheckRecogniser()
    {
        if (!await model.IsReady && !disposed) SoloGameManager.TellUnavailable((_, _) => Leave());
    }

    void OnStrokeCompleted()
    {
        StopAllPredictionWaits();
        view.SetDelayBeforePassingToModel(true);
        predictionWait = DelayRoutineManager.Instance.DoAfterDelay(SettleSeconds, () => Start(Predict()));
    }

    void StopAllPredictionWaits()
    {
        predictionWait?.Stop();
        penUpCounter++;
    }

    async Task Predict()
    {
        var counter = penUpCounter;
        // The recogniser takes one drawing at a time: those that have waited for it in vain must not be in the way.
        var isReady = await model.IsReady;
        if (counter != penUpCounter) return;
        var prediction = isReady ? await AskRecogniser() : null;
        if (isCurrentScreenChanged || counter != penUpCounter) return;
        view.SetDelayBeforePassingToModel(false);
        if (prediction is not { Result: not "" } seen)
        {
            view.SetLevelStartPredictionText();
            return;
        }
        view.SetPredictedText(seen);
        if (seen.Won) await CompleteLevel();
    }

    async Task<Prediction?> AskRecogniser()
    {
        if (view.Paper.GetMinMaxDrawingPosition() is not { } strokes) return null;
        try
        {
            return await AIManager.Instance.ProcessCanvas(strokes, view.Paper.drawingSurface,
                model.LevelData.Answer, model.labelList, model.numberOfTopPredictions, view.Paper.BeforeLastStroke);
        }
        catch (Exception e)
        {
            Log<SoloDrawingController>.Error(e, "The recogniser has failed.");
            SoloGameManager.TellUnavailable();
            return null;
        }
    }

    async Task CompleteLevel()
    {
        isCurrentScreenChanged = true;
        // Whatever was opened while the pen rested is about this riddle.
        Popups.CloseAll();
        view.ShowCurrentLevelCompletedUI();
        if (!await Solo.GrantRewards(model.LevelData))
        {
            await Popups.ShowAndWait(InvalidTxBlobUpdatePopup.Id);
            CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", "close");
            Leave();
            return;
        }
        if (disposed) return;
        if (Solo.IsEventCompleted) Popups.Show("SoloEventEndedPopup", null, (_, _) => GameStateManager.Home());
        else if (Solo.IsWordLimitReached) Popups.Show("SoloWordLimitReachedPopup", null, (_, _) => Leave());
        else if (Solo.IsResting) Popups.Show("SoloRoundEndedPopup", null, (_, _) => Leave());
        else OnCurrentLevelCompleted();
    }

    void OnCurrentLevelCompleted()
    {
        view.OnTrashClicked(isAutoTriggered: true);
        model.InitLevelRelatedParams(SoloGameManager.Instance.GetCurrentLevelData()!);
        BeginLevel();
    }

    void OnBackButtonClicked()
    {
        if (isCurrentScreenChanged) return;
        SoloDrawingScreen.Count("exit_canvas");
        SoloDrawingGoBackPopup.Open(view.Paper.GetMinMaxDrawingPosition() != null, (stays, _) =>
        {
            if (stays) SoloDrawingScreen.Count("continue_drawing");
            else Leave();
        });
    }

    void Leave()
    {
        // The popup of a refusal leads home by itself.
        if (disposed) return;
        GameStateManager.Instance.PopUntilAndIncluding<SoloDrawingState>();
        SoloDrawingScreen.Count("exit_confirm");
    }

    static void Start(Task work) => work.LogIfAnyErrors(Log<SoloDrawingController>.Instance, "SoloDrawing");
}
