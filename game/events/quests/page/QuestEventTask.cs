/*
 * Builds the row of one task, in full for the screen or as a bare title for a popup. The rows keep
 * no state of their own: QuestEventTaskCard throws them away and builds them again when the tasks
 * change. The skip button passes its press to the action it was given.
 */
namespace Pictaro.Events;

/// <summary>The row of a task: what is to be done, how much of it is, and the way to be rid of it.</summary>
static class QuestEventTask
{
    /// <summary>
    /// The action area starts at 968 - 168 - 16 = 784. Title and count both end at 764, which
    /// leaves 20 free before it.
    /// </summary>
    const float Width = 968, Height = 156, Left = 24, ActionWidth = 168, ActionHeight = 124;

    public static void Build(INode list, MilestoneTask entry, SkipType skipType, QuickAction skip)
    {
        var task = entry.Task;
        var (done, all) = entry.Steps;
        var row = list.Panel(task.TaskType.ToString(), Theme.Field).Sized(Width, Height);
        row.Text("Title", task.GetTaskTitle(), align: Alignment.MiddleLeft, bold: true).At(Left, 22, 740, 52);
        // A complete task gets a full bar outright, whatever its steps say; otherwise 3 of 4 steps
        // give 0.75.
        row.ProgressBar("Bar", entry.IsComplete ? 1 : (float)done / all,
            entry.IsComplete ? Tone.Jade : Tone.Tomato).At(Left, 90, 636);
        row.Label("Count", T("Tasks_Completion_Rate", done, all), align: Alignment.MiddleRight)
            .At(668, 88, 96, 40);

        var action = row.Group("Action").At(Width - ActionWidth - 16, 16, ActionWidth, ActionHeight);
        // A finished task shows a check, the one whose skip is under way a spinner, and the rest a
        // skip button. With the spinner there is no button left to press twice.
        if (entry.IsComplete) action.Icon("Complete", "icon-check", 64, Tone.Jade.Face);
        else if (QuestEventManager.Instance.Skipping == entry)
            action.Spinner().Pin(Alignment.MiddleCenter).Box.Scale = new(0.55f);
        else BuildSkip(action, entry, skipType, skip);
    }

    public static void BuildForPopup(INode list, MilestoneTask entry) =>
        list.Panel(entry.Task.TaskType.ToString(), Theme.White).Sized(800, 100)
            .Text("Title", entry.Task.GetTaskTitle(), align: Alignment.MiddleLeft, bold: true).Fill(Left, 0, Left, 0);

    /// <summary>It names what it does: an amount by itself reads as what the task brings.</summary>
    static void BuildSkip(INode action, MilestoneTask entry, SkipType skipType, QuickAction clicked)
    {
        var isFilm = skipType == SkipType.ADS;
        var button = action.CardButton(isFilm ? "SkipAd" : "SkipCoins", Tone.White, ActionWidth, ActionHeight,
            Theme.SmallEdge, Theme.InnerRadius, clicked);
        button.Object.Add<PaidAtOnce>();
        // Carries CanSkip over as 1 or 0, so the button can change between enabled and disabled
        // after the row is built.
        button.Object.Add<Follower>().Init(
            () => QuestEventManager.Instance.CanSkip ? 1 : 0, can => button.Interactable = can > 0);
        // An advert has its icon above the label, a coin skip the label above its price. The lines
        // take 14 to 58 and 62 to 106 of the button's height of 124.
        var (upper, lower) = (Line("Upper", 14), Line("Lower", 62));
        (isFilm ? lower : upper).Text("Label", T("Skip"), TextSize.Label);
        if (isFilm) upper.Icon("Icon", "icon-advert", 44);
        else lower.Amount("Cost", "coin", ConvertInvariant.ToString(QuestEventManager.Instance.SkipPriceOf(entry)));

        Row Line(string name, float y) => button.Row(name).At(8, y, ActionWidth - 16, 44);
    }
}
