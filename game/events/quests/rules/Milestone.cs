using System.Globalization;

namespace Pictaro.Events;

/// <summary>What the player gives to be rid of a task.</summary>
public enum SkipType { COIN, ADS }

/// <summary>
/// One flag of the quest: the tasks that were drawn for this player, and how far he has come with them.
/// </summary>
public sealed class Milestone
{
    public string milestoneId { get; init; } = "";
    public string rewardId { get; set; } = "";

    /// <summary>Those of the server, as far as the game knows.</summary>
    public double rewardMultiplier { get; set; } = 1;
    public double skipMultiplier { get; set; } = 1;

    public List<MilestoneTask> milestoneTasks { get; init; } = [];
    public Dictionary<TaskType, SkipType> taskSkipStatus { get; init; } = [];

    /// <summary>What the player has got rid of. None of it comes back before all else has come.</summary>
    public List<TaskType> skippedTypes { get; init; } = [];

    public int Number => NumberOf(milestoneId);
    public double GetRewardMultiplier => Math.Round(rewardMultiplier, 2);
    public int GetMilestoneProgress => milestoneTasks.Count(task => task.IsComplete);
    public bool IsComplete => GetMilestoneProgress == milestoneTasks.Count;

    /// <summary>"quest_m_3" is the third. 0 for an id without a number.</summary>
    public static int NumberOf(string id) =>
        id.Split('_') is [_, _, var third, ..] && int.TryParse(third, out var number) ? number : 0;

    public static Milestone ParseBlobData(JsonObject stored) => new()
    {
        milestoneId = Utils.GetStringOrDefault(stored, "id"),
        rewardId = Utils.GetStringOrDefault(stored, "rewardId"),
        skipMultiplier = Multiplier(stored, "skipMultiplier"),
        rewardMultiplier = Multiplier(stored, "rewardMultiplier"),
        milestoneTasks = [.. stored.ObjectsAt("milestoneTasks").SelectMany(entry => entry).Select(ParseBucketTask)],
        taskSkipStatus = ParseTaskSkipStatus(Utils.GetStringOrDefault(stored, "taskSkipStatus")),
        skippedTypes = [.. stored.TextsAt("skippedTypes").Select(EnumNames.Find<TaskType>).OfType<TaskType>()],
    };

    public JsonObject GetBlobToSave() => new()
    {
        ["id"] = milestoneId,
        ["rewardId"] = rewardId,
        ["skipMultiplier"] = ConvertInvariant.ToString(skipMultiplier),
        ["rewardMultiplier"] = ConvertInvariant.ToString(rewardMultiplier),
        ["milestoneTasks"] = milestoneTasks.ConvertAll<object?>(GetMilestoneTaskDataToSave),
        ["taskSkipStatus"] = string.Join('|', taskSkipStatus.Select(entry => $"{entry.Key},{entry.Value}")),
        ["skippedTypes"] = skippedTypes.ConvertAll<object?>(type => type.ToString()),
    };

    public SkipType SkipTypeOf(MilestoneTask entry) => taskSkipStatus.GetValueOrDefault(entry.Task.TaskType);

    /// <summary>The new task takes the place of the old one, and its way to be skipped.</summary>
    public void UpdateMilestoneTask(MilestoneTask skipped, MilestoneTask next)
    {
        var place = milestoneTasks.IndexOf(skipped);
        if (place < 0) return;
        milestoneTasks[place] = next;
        taskSkipStatus.Remove(skipped.Task.TaskType, out var skipType);
        taskSkipStatus[next.Task.TaskType] = skipType;
        skippedTypes.Add(skipped.Task.TaskType);
    }

    public string GetTaskListForTracker() =>
        string.Join(',', milestoneTasks.Select(entry => entry.Task.GetTaskTitle()));

    static JsonObject GetMilestoneTaskDataToSave(MilestoneTask entry) =>
        new() { [entry.Group.ToString()] = entry.Task.GetBlobToSave() };

    static MilestoneTask ParseBucketTask(KeyValuePair<string, object?> stored) => new(
        EnumNames.Find<UpperTaskType>(stored.Key) ?? UpperTaskType.DRAW,
        BucketTask.ParseBucketTask(stored.Value as JsonObject));

    static Dictionary<TaskType, SkipType> ParseTaskSkipStatus(string text)
    {
        var status = new Dictionary<TaskType, SkipType>();
        foreach (var entry in text.Split('|'))
            if (entry.Split(',') is [var task, var skip]
                && EnumNames.Find<TaskType>(task) is { } type && EnumNames.Find<SkipType>(skip) is { } skipType)
                status[type] = skipType;
        return status;
    }

    static double Multiplier(JsonObject stored, string key) =>
        double.TryParse(stored.TextAt(key), CultureInfo.InvariantCulture, out var value) ? value : 1;
}
