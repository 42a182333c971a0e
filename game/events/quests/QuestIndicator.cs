/*
 * Shows how far a drawing or a guess has moved the current milestone. Build makes the panel hidden
 * and empty, and SetQuestEventProgress later fills it, shows it if the count has changed and
 * starts the animation of the bar.
 */
namespace Pictaro.Events;

/// <summary>Tells in the popup after a drawing or a guess that it has completed a task.</summary>
public sealed class QuestIndicator : Component
{
    const float Width = 840, Height = 132, Left = 132, Right = 28;
    const float FillDelay = 0.4f, FillSeconds = 1;

    TextGraphic title = null!, completion = null!;
    CvImage flag = null!;
    ProgressBar bar = null!;

    public static QuestIndicator Build(INode parent)
    {
        var field = parent.Panel("QuestIndicator", Theme.Field).Sized(Width, Height);
        var view = field.Object.Add<QuestIndicator>();
        view.flag = field.Image("Flag", "token-quest", 84, 84).At(26, 24);
        view.title = field.Text("Title", "", align: Alignment.MiddleLeft, bold: true).At(Left, 18, 520, 48);
        view.completion = field.Text("Count", "", align: Alignment.MiddleRight, bold: true)
            .At(Width - Right - 140, 18, 140, 48);
        view.bar = field.ProgressBar("Bar", 0, Tone.Tomato).At(Left, 74, Width - Left - Right);
        // Hidden from the start, because the texts are empty until progress is set.
        view.Object.Active = false;
        return view;
    }

    /// <summary>Stays hidden when no task was completed.</summary>
    public void SetQuestEventProgress(QuestProgress? progress)
    {
        Object.Active = progress != null && progress.Before != progress.After;
        if (progress == null) return;
        var (milestone, before, after, total) = progress;
        title.Text = T("QuestIndicator_Title", milestone);
        completion.Text = T("Tasks_Completion_Rate", before, total);
        // The bar starts at the old share. With 2 of 5 tasks before and 3 after, it stands at 0.4,
        // waits FillDelay, then fills to 0.6, and the count changes from 2 to 3 once it has
        // arrived.
        bar.Value = (float)before / total;
        if (before == after) return;
        bar.FillTo((float)after / total, FillSeconds).After(FillDelay).Then(() =>
        {
            completion.Text = T("Tasks_Completion_Rate", after, total);
            VFXManager.Instance.Land(flag);
        });
    }
}
