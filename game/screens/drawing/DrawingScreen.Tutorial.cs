namespace Pictaro.Screens;

// The steps of the tutorial in which the player draws the first lines.
public sealed partial class DrawingScreen
{
    public const string Tutorial = "drawing_ftue", PaperStep = "DrawingArea/DrawingSurface";
    public const string SendStep = "DrawingToolbar/SendButton/SendButton";

    /// <summary>Seconds without a stroke, before the player is told how to go on.</summary>
    const float PenRest = 2;

    /// <summary>The least in which anybody reads them.</summary>
    const float ReadingSeconds = 1;

    FTUELayerScreen? tutorialLayer;

    public void OnShowDrawingCanvasFTUEStep(int stepIndex, FTUEFlowStep step)
    {
        if (step.actionButton != PaperStep) return;
        // Whoever sends his drawing or goes elsewhere has found his way.
        drawingHandler.OnFinishCallback += EndTutorial;
        OnLeft += EndTutorial;
        Run(LightPaper(stepIndex, step));
    }

    /// <summary>The words lie over the paper, and go with the next press, which may be a line already.</summary>
    public void OnShowSendFTUEStep(int stepIndex, FTUEFlowStep step)
    {
        tutorialLayer = FTUELayerScreen.Build(Object);
        drawingHandler.drawingArea.Above = tutorialLayer.ShowOver(
            Scene.Current.Find(SendStep)!, step, $"{Tutorial}_step{stepIndex}");
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_14", "great_job", "view");
        Run(EndAtPress());
    }

    public void SetupButtonPositionalClickTrackingForPencilThicknessSelection() =>
        Tools.SetupButtonPositionalClickTracking();

    IEnumerator<object?> LightPaper(int stepIndex, FTUEFlowStep step)
    {
        // The step before shows the colors, and whoever has opened them may choose one.
        while (Tools.IsChoosingColor) yield return null;
        if (drawingHandler.HasDrawing)
        {
            onFirstPenUp();
            yield break;
        }
        drawingHandler.onFirstPenUpCallback = onFirstPenUp;
        drawingHandler.TakeInk();
        tutorialLayer = FTUELayerScreen.Build(Object);
        tutorialLayer.ShowFree(drawingHandler.Object, step, step.showMascot ? $"{Tutorial}_step{stepIndex}" : null);
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_12", "canvas_highlight", "view");
    }

    void onFirstPenUp()
    {
        TakeLayer();
        if (!Tutorials.IsFTUEActive(Tutorial)) return;
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_13", "drawing_started", "finger_lifted");
        Run(PraiseAfterRest());
    }

    /// <summary>
    /// Between two strokes the words would only be in the way, and on an empty sheet there is nothing to praise.
    /// </summary>
    IEnumerator<object?> PraiseAfterRest()
    {
        for (var rest = 0f; rest < PenRest; rest += Engine.DeltaTime)
        {
            var isBusy = drawingHandler.IsPenDown || Tools.IsPanelOpen || Popups.IsAnyPopUpActive();
            if (isBusy || !drawingHandler.HasDrawing) rest = 0;
            yield return null;
        }
        if (Tutorials.IsFTUEActive(Tutorial)) Tutorials.ResumeGenericFTUEFlow();
    }

    IEnumerator<object?> EndAtPress()
    {
        // Whoever draws on just as they come has not read them yet.
        var isPressed = false;
        for (var seconds = 0f; !isPressed || seconds < ReadingSeconds; seconds += Engine.DeltaTime)
        {
            isPressed |= PointerInput.WentDown;
            yield return null;
        }
        EndTutorial();
    }

    void TakeLayer()
    {
        tutorialLayer.Alive()?.Leave();
        tutorialLayer = null;
    }

    void EndTutorial()
    {
        drawingHandler.OnFinishCallback -= EndTutorial;
        OnLeft -= EndTutorial;
        TakeLayer();
        Tutorials.Complete(Tutorial);
    }
}
