namespace Pictaro.Screens;

// The step of the tutorial in which the player draws the first line.
public sealed partial class DrawingScreen
{
    public const string Tutorial = "drawing_ftue", PaperStep = "DrawingArea/DrawingSurface";

    const string SendStep = "DrawingToolbar/SendButton/SendButton";

    FTUELayerScreen? tutorialLayer;

    public void OnShowDrawingCanvasFTUEStep(int stepIndex, FTUEFlowStep step)
    {
        if (step.actionButton != PaperStep) return;
        Tools.ResetMenus();
        tutorialLayer = FTUELayerScreen.Build(Object);
        tutorialLayer.ShowFree(drawingHandler.Object, step, step.showMascot ? $"{Tutorial}_step{stepIndex}" : null);
        drawingHandler.onFirstPenUpCallback = onFirstPenUp;
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_12", "canvas_highlight", "view");
    }

    public void SetupButtonPositionalClickTrackingForPencilThicknessSelection() =>
        Tools.SetupButtonPositionalClickTracking();

    void onFirstPenUp()
    {
        if (tutorialLayer == null) return;
        tutorialLayer.Leave();
        tutorialLayer = null;
        if (!Tutorials.IsFTUEActive(Tutorial)) return;
        CvTrackManager.Instance.LogCounter("tutorial", 1, "step_13", "drawing_started", "finger_lifted");
        Tutorials.ResumeGenericFTUEFlow();
        if (Tutorials.activeFTUEStep == SendStep)
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_14", "great_job", "view");
    }
}
