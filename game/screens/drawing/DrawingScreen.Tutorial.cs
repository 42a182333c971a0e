namespace Pictaro.Screens;

// The step of the tutorial in which the player draws the first line.
public sealed partial class DrawingScreen
{
    public const string Tutorial = "drawing_ftue", PaperStep = "DrawingArea/DrawingSurface";

    const string SendStep = "DrawingToolbar/SendButton/SendButton";

    /// <summary>Seconds without a stroke, before the player is told how to go on.</summary>
    const float PenRest = 2;

    FTUELayerScreen? tutorialLayer;

    public void OnShowDrawingCanvasFTUEStep(int stepIndex, FTUEFlowStep step)
    {
        if (step.actionButton != PaperStep) return;
        // Whoever sends his drawing or goes elsewhere has found his way.
        drawingHandler.OnFinishCallback += EndTutorial;
        OnLeft += EndTutorial;
        drawingHandler.onFirstPenUpCallback = onFirstPenUp;
        Run(LightPaper(stepIndex, step));
    }

    public void SetupButtonPositionalClickTrackingForPencilThicknessSelection() =>
        Tools.SetupButtonPositionalClickTracking();

    IEnumerator<object?> LightPaper(int stepIndex, FTUEFlowStep step)
    {
        // The step before shows the colors, and whoever has opened them may choose one.
        while (Tools.IsChoosingColor) yield return null;
        if (drawingHandler.HasDrawing) yield break;
        Tools.ResetMenus();
        tutorialLayer = FTUELayerScreen.Build(Object);
        tutorialLayer.ShowFree(drawingHandler.Object, step, step.showMascot ? $"{Tutorial}_step{stepIndex}" : null);
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_12", "canvas_highlight", "view");
    }

    void onFirstPenUp()
    {
        tutorialLayer.Alive()?.Leave();
        tutorialLayer = null;
        if (!Tutorials.IsFTUEActive(Tutorial)) return;
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_13", "drawing_started", "finger_lifted");
        Run(PraiseAfterRest());
    }

    /// <summary>Between two strokes the words would only be in the way.</summary>
    IEnumerator<object?> PraiseAfterRest()
    {
        for (var rest = 0f; rest < PenRest; rest += Engine.DeltaTime)
        {
            if (drawingHandler.IsPenDown || Tools.IsChoosingColor || Popups.IsAnyPopUpActive()) rest = 0;
            yield return null;
        }
        if (!Tutorials.IsFTUEActive(Tutorial)) yield break;
        Tutorials.ResumeGenericFTUEFlow();
        if (Tutorials.activeFTUEStep == SendStep)
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_14", "great_job", "view");
    }

    void EndTutorial()
    {
        drawingHandler.OnFinishCallback -= EndTutorial;
        OnLeft -= EndTutorial;
        Tutorials.Complete(Tutorial);
    }
}
