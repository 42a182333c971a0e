namespace Pictaro.Events;

/// <summary>The group from which a task is drawn. It decides what advances the task.</summary>
public enum UpperTaskType { DRAW, GUESS, NEW_GAME, STREAK }

/// <summary>A task of a milestone, or the template from which such tasks are drawn.</summary>
public sealed class BucketTask
{
    public string Id { get; init; } = "";
    public TaskType TaskType { get; init; }

    /// <summary>How many drawings, guesses, bombs or games; in a streak, how many turns with each opponent.</summary>
    public int Goal { get; init; }

    /// <summary>Of a template. The upper one is never drawn.</summary>
    public int MinGoal { get; init; }
    public int MaxGoal { get; init; }

    public int SkipCost { get; set; }
    public long TaskStartTime { get; init; }
    public long TaskDuration { get; init; }
    public int TaskProgress { get; set; }

    /// <summary>The turns played with each opponent since the task was drawn.</summary>
    public Dictionary<long, int> OpponentStreakStatus { get; init; } = [];

    public static BucketTask ParseTask(JsonObject template) => new()
    {
        Id = template.TextAt("id") ?? "",
        Goal = template.IntAt("goal") ?? 0,
        TaskType = EnumNames.Find<TaskType>(template.TextAt("type")) ?? TaskType.SEND_DRAWING,
        SkipCost = template.IntAt("skip_cost") ?? 0,
        TaskDuration = template.LongAt("duration") ?? 0,
        MinGoal = template.IntAt("min_goals") ?? 0,
        MaxGoal = template.IntAt("max_goals") ?? 0,
    };

    public static BucketTask ParseBucketTask(JsonObject? stored) => new()
    {
        Id = Utils.GetStringOrDefault(stored, "id"),
        Goal = Utils.GetIntOrDefault(stored, "goal"),
        TaskStartTime = Utils.GetLongOrDefault(stored, "taskStartTime"),
        TaskDuration = Utils.GetLongOrDefault(stored, "taskDuration"),
        SkipCost = Utils.GetIntOrDefault(stored, "skipCost"),
        TaskType = EnumNames.Find<TaskType>(Utils.GetStringOrDefault(stored, "taskType")) ?? TaskType.SEND_DRAWING,
        TaskProgress = Utils.GetIntOrDefault(stored, "taskProgress"),
        OpponentStreakStatus = ParseOpponentStatusStreak(Utils.GetStringOrDefault(stored, "opponentStreakStatus")),
    };

    public JsonObject GetBlobToSave() => new()
    {
        ["id"] = Id,
        ["goal"] = ConvertInvariant.ToString(Goal),
        ["taskStartTime"] = ConvertInvariant.ToString(TaskStartTime),
        ["taskDuration"] = ConvertInvariant.ToString(TaskDuration),
        ["skipCost"] = ConvertInvariant.ToString(SkipCost),
        ["taskType"] = TaskType.ToString(),
        ["taskProgress"] = ConvertInvariant.ToString(TaskProgress),
        ["opponentStreakStatus"] = SaveOpponentStatusStreak(),
    };

    /// <summary>"Send 4 drawings".</summary>
    public string GetTaskTitle() => T(TaskType.ToString(), Goal, Counted(TaskKind.Of(TaskType).Noun, Goal));

    string SaveOpponentStatusStreak() =>
        string.Concat(OpponentStreakStatus.Select(entry => FormattableString.Invariant($"{entry.Key},{entry.Value};")));

    static Dictionary<long, int> ParseOpponentStatusStreak(string text)
    {
        var turns = new Dictionary<long, int>();
        foreach (var entry in text.Split(';'))
            if (entry.Split(',') is [var who, var howOften]
                && long.TryParse(who, out var opponent) && int.TryParse(howOften, out var count))
                turns[opponent] = count;
        return turns;
    }
}

/// <summary>A task together with the group from which it was drawn.</summary>
public sealed record MilestoneTask(UpperTaskType Group, BucketTask Task)
{
    /// <summary>A streak counts the opponents with whom its goal has been reached.</summary>
    public int Target => Group == UpperTaskType.STREAK ? TaskKind.Of(Task.TaskType).Opponents : Task.Goal;

    public bool IsComplete => Task.TaskProgress >= Target;

    /// <summary>What the player sees of it. With a single opponent every turn counts, not only the last.</summary>
    public (int Done, int All) Steps
    {
        get
        {
            if (Group != UpperTaskType.STREAK || Target > 1) return (Task.TaskProgress, Target);
            var turns = Task.OpponentStreakStatus.Values.DefaultIfEmpty().Max();
            return (IsComplete ? Task.Goal : Math.Min(turns, Task.Goal), Task.Goal);
        }
    }
}

static class EnumNames
{
    /// <summary>By its name in any case. A number is no name.</summary>
    public static TEnum? Find<TEnum>(string? name) where TEnum : struct, Enum =>
        Enum.GetValues<TEnum>().Cast<TEnum?>()
            .FirstOrDefault(value => string.Equals(value.ToString(), name, StringComparison.OrdinalIgnoreCase));
}
