/*
 * Holds the parsed content of the quest and answers lookups on it. Read replaces one property per
 * file id, so the files may come in any order, and IsPlayable tells whether buckets and templates
 * together suffice for drawing tasks. For a draw, MilestoneManager turns a milestone's number into
 * a level, takes the task types from that level's bucket, and finds the template of the type it
 * picks.
 */
namespace Pictaro.Events;

/// <summary>
/// The order matters: QuestEventParams adds one to the value, so EASY reads the variables that
/// begin with "bucket1".
/// </summary>
public enum BucketLevel { EASY, MEDIUM, HARD }

/// <summary>The tasks that the milestones of one difficulty draw from, and the last milestone that does.</summary>
public sealed record Bucket(
    string Name, string Description, Dictionary<UpperTaskType, List<TaskType>> BucketTasksMapping, int BucketCap)
{
    public static Bucket Parse(JsonObject json)
    {
        var groups = json.GetValueOrDefault("task_mapping") as JsonObject ?? [];
        var mapping = new Dictionary<UpperTaskType, List<TaskType>>();
        // Unknown groups and task types are dropped; a group left empty here makes IsPlayable
        // false.
        foreach (var name in groups.Keys)
            if (EnumNames.Find<UpperTaskType>(name) is { } group)
                mapping[group] = [.. groups.TextsAt(name).Select(EnumNames.Find<TaskType>).OfType<TaskType>()];
        return new(json.TextAt("name") ?? "", json.TextAt("description") ?? "", mapping, json.IntAt("bucketCap") ?? 0);
    }
}

/// <summary>A milestone as it is for everybody: how many tasks it has, and what it brings.</summary>
public sealed record MilestoneModel(string id, string rewardId, int taskLimit)
{
    /// <summary>
    /// MilestoneManager looks for the number after the current one, so a gap in the numbers ends
    /// the quest there.
    /// </summary>
    public int Number => Milestone.NumberOf(id);

    public static MilestoneModel Parse(JsonObject json) =>
        new(json.TextAt("id") ?? "", json.TextAt("rewardId") ?? "", json.IntAt("taskLimit") ?? 0);
}

/// <summary>What the four files of the quest say.</summary>
public sealed class QuestContent
{
    public Dictionary<BucketLevel, Bucket> Buckets { get; private set; } = [];
    public List<BucketTask> BucketTasks { get; private set; } = [];
    public List<TaskRewards> TaskRewards { get; private set; } = [];
    public List<MilestoneModel> MilestoneModels { get; private set; } = [];

    /// <summary>Whatever task a milestone may draw is there.</summary>
    public bool IsPlayable => Enum.GetValues<BucketLevel>().All(level =>
        Buckets.TryGetValue(level, out var bucket) && Enum.GetValues<UpperTaskType>().All(group =>
            bucket.BucketTasksMapping.GetValueOrDefault(group) is { Count: > 0 } types
            && types.All(type => GetBucketTaskFromList(type) != null)));

    /// <summary>A damaged file is logged, and changes nothing.</summary>
    public void Read(string fileId, string text) => DataFile.Read<QuestContent>(text, document =>
    {
        var json = document as JsonObject ?? throw new FormatException($"\"{fileId}\" is no object.");
        // Each case parses everything before it assigns, so an exception, such as that of
        // Reward.Parse, leaves the earlier content in place. An unknown id is ignored.
        switch (fileId)
        {
            case "buckets":
                Buckets = ParseBuckets(json);
                break;
            case "bucketTasks":
                BucketTasks = [.. json.ObjectsAt("tasks").Select(BucketTask.ParseTask)];
                break;
            case "rewards":
                // The bare name would mean the list property, not the type.
                TaskRewards = [.. json.ObjectsAt("task_rewards").Select(Events.TaskRewards.Parse)];
                break;
            case "milestone":
                MilestoneModels = [.. json.ObjectsAt("milestone").Select(MilestoneModel.Parse)];
                break;
        }
    });

    /// <summary>
    /// With caps of 5 and 10, milestone 5 is EASY, 6 is MEDIUM and 11 is HARD. A missing bucket
    /// gives a null cap, which makes the comparison false and leads on to the next level.
    /// </summary>
    public BucketLevel GetBucketLevelMapping(int milestoneNumber) =>
        milestoneNumber <= Buckets.GetValueOrDefault(BucketLevel.EASY)?.BucketCap ? BucketLevel.EASY
        : milestoneNumber <= Buckets.GetValueOrDefault(BucketLevel.MEDIUM)?.BucketCap ? BucketLevel.MEDIUM
        : BucketLevel.HARD;

    /// <summary>
    /// The first template of a type wins.
    /// </summary>
    public BucketTask? GetBucketTaskFromList(TaskType type) => BucketTasks.Find(template => template.TaskType == type);

    /// <summary>An empty pack for an id that is not known.</summary>
    public TaskRewards GetRewardsFromId(string rewardId) =>
        TaskRewards.Find(pack => pack.ID == rewardId) ?? new(rewardId, []);

    /// <summary>The colours for which the whole quest is played.</summary>
    public string? GetColorPackIdFromRewardsList() =>
        TaskRewards.FindLast(pack => pack.HasColorPacks)?.ColorPackId;

    static Dictionary<BucketLevel, Bucket> ParseBuckets(JsonObject json)
    {
        var buckets = new Dictionary<BucketLevel, Bucket>();
        // EASY is read from "easyBucket"; a level without an object is left out.
        foreach (var level in Enum.GetValues<BucketLevel>())
            if (json.GetValueOrDefault(level.ToString().ToLowerInvariant() + "Bucket") is JsonObject bucket)
                buckets[level] = Bucket.Parse(bucket);
        return buckets;
    }
}
