namespace Pictaro.Events;

/// <summary>A drawing that was sent, or a guess that has ended, as the tasks see it.</summary>
public readonly record struct GameAction(
    UpperTaskType Kind, WordComplexity Complexity, bool IsSpecialWord, int Streak, int Bombs = 0, bool IsSolved = false)
{
    /// <summary>Counts as soon as it goes off: the guess may be left, and begun again.</summary>
    public static readonly GameAction Bomb = new(UpperTaskType.GUESS, default, false, Streak: 0, Bombs: 1);
}

/// <summary>What advances a task, and by how much.</summary>
public sealed class BucketTaskManager
{
    public enum TaskTrackerStatus { COMPLETED, SENT }

    public static BucketTaskManager Instance => Game.Get<BucketTaskManager>();

    /// <summary>The tasks that have reached their targets, and whether that has been reported.</summary>
    public Dictionary<TaskType, TaskTrackerStatus> TaskTrackers { get; } = [];

    public static int GetStreakTaskProgress(int taskGoal, IReadOnlyDictionary<long, int> turnsByOpponent) =>
        turnsByOpponent.Values.Count(turns => turns >= taskGoal);

    /// <summary>Counts one more turn with this opponent.</summary>
    public static void UpdatePlayersStreak(Milestone milestone, long playerId)
    {
        foreach (var (_, task) in milestone.milestoneTasks.Where(entry => entry.Group == UpperTaskType.STREAK))
            task.OpponentStreakStatus[playerId] = task.OpponentStreakStatus.GetValueOrDefault(playerId) + 1;
    }

    /// <summary>For trying things out: one step, of which nothing is stored or reported.</summary>
    public static bool UpdateBucketTaskProgressForDebug(Milestone milestone, TaskType type)
    {
        if (milestone.milestoneTasks.Find(entry => entry.Task.TaskType == type) is not { } found) return false;
        var task = found.Task;
        var before = task.TaskProgress;
        if (task.TaskProgress < task.Goal) task.TaskProgress++;
        if (found is { Group: UpperTaskType.STREAK, IsComplete: false }) task.TaskProgress++;
        return task.TaskProgress > before;
    }

    public void TriggerEventPostGameAction(Milestone milestone, GameAction action)
    {
        if (action.Kind is not (UpperTaskType.DRAW or UpperTaskType.GUESS)) return;
        var untouched = action.Kind == UpperTaskType.DRAW ? UpperTaskType.GUESS : UpperTaskType.DRAW;
        var hasChanged = false;
        foreach (var task in milestone.milestoneTasks.Where(task => task.Group != untouched))
            hasChanged |= UpdateTaskProgress(task, action);
        if (hasChanged) EventManager.SaveEventBlob();
    }

    /// <summary>
    /// True when there is something to store. In a streak there always is: the turns with each opponent.
    /// </summary>
    public bool UpdateTaskProgress(MilestoneTask entry, GameAction action)
    {
        if (entry.IsComplete) return false;
        var (group, task) = entry;
        var before = task.TaskProgress;
        var reached = group == UpperTaskType.STREAK
            ? GetStreakTaskProgress(task.Goal, task.OpponentStreakStatus)
            : before + Math.Max(0, TaskKind.Of(task.TaskType).Steps?.Invoke(action) ?? 1);
        task.TaskProgress = Math.Min(entry.Target, reached);
        if (entry.IsComplete) TaskTrackers[task.TaskType] = TaskTrackerStatus.COMPLETED;
        return task.TaskProgress != before || group == UpperTaskType.STREAK;
    }

    /// <summary>Reports each task that has been completed since the last time.</summary>
    public void UpdateTaskTracker(Milestone milestone)
    {
        foreach (var (type, _) in TaskTrackers.Where(entry => entry.Value == TaskTrackerStatus.COMPLETED).ToArray())
        {
            CvTrackManager.Instance.LogCounter("quests", 1, milestone.milestoneId, type.ToString(), "task_complete");
            TaskTrackers[type] = TaskTrackerStatus.SENT;
        }
    }
}
