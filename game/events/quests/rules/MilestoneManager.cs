namespace Pictaro.Events;

/// <summary>
/// Draws the tasks of the milestones. What it draws from stays when one week's quest follows another.
/// </summary>
public sealed class MilestoneManager(Random random)
{
    /// <summary>A film can skip one of the first three tasks.</summary>
    const int PlacesForAnAd = 3;

    public static MilestoneManager Instance => Game.Get<MilestoneManager>();

    public QuestContent Content { get; } = new();
    public QuestEventParams Params { get; init; } = new(name => OvraManager.Instance.Variables(name));

    /// <summary>Does nothing: a milestone is whole when it has been created.</summary>
    public void InitialiseMilestone() { }

    /// <summary>The one that follows this one, or else the first. None after the last.</summary>
    public Milestone? CreateNewMilestone(Milestone? before)
    {
        if (GetMilestoneData(before) is not { } model) return null;
        if (!Content.IsPlayable)
        {
            Log<MilestoneManager>.Error("The files of the quest lack a bucket, a group or a task.");
            return null;
        }
        var milestone = new Milestone { milestoneId = model.id, rewardId = model.rewardId };
        while (milestone.milestoneTasks.Count < model.taskLimit) milestone.milestoneTasks.Add(GetRandomTask(milestone));
        UpdateTaskSkipStatus(milestone);
        FollowPrices(milestone);
        return milestone;
    }

    /// <summary>The files may have changed since the milestone was stored.</summary>
    public void PostMilestoneCreation(Milestone milestone)
    {
        if (Content.MilestoneModels.Find(model => model.id == milestone.milestoneId) is { } own)
            milestone.rewardId = own.rewardId;
        FollowPrices(milestone);
        BucketTaskManager.Instance.TaskTrackers.Clear();
    }

    /// <summary>The server pays and charges by what holds now, and not when the tasks were drawn.</summary>
    public void FollowPrices(Milestone milestone)
    {
        var level = Content.GetBucketLevelMapping(milestone.Number);
        milestone.rewardMultiplier = Params.GetRewardMultiplier(level);
        milestone.skipMultiplier = Params.GetSkipCostMultiplier(level);
        foreach (var (_, task) in milestone.milestoneTasks)
            if (Content.GetBucketTaskFromList(task.TaskType) is { } template)
                task.SkipCost = (int)(template.SkipCost * milestone.skipMultiplier);
    }

    /// <summary>Puts a task in the place of this one, of a kind that is new to this milestone.</summary>
    public void UpdateExistingMilestone(Milestone milestone, MilestoneTask skipped)
    {
        milestone.UpdateMilestoneTask(skipped, GetRandomTask(milestone));
        FollowPrices(milestone);
    }

    public List<(string Key, int Amount)> GetKeyValueRewards(Milestone milestone) =>
        Content.GetRewardsFromId(milestone.rewardId).GetKeyValueRewards(milestone.rewardMultiplier);

    /// <summary>Of a milestone that is still to come.</summary>
    public List<(string Key, int Amount)> GetKeyValueRewards(MilestoneModel model) =>
        Content.GetRewardsFromId(model.rewardId)
            .GetKeyValueRewards(Params.GetRewardMultiplier(Content.GetBucketLevelMapping(model.Number)));

    MilestoneModel? GetMilestoneData(Milestone? before) =>
        Content.MilestoneModels.Find(model => before == null || model.Number == before.Number + 1);

    MilestoneTask GetRandomTask(Milestone milestone)
    {
        var level = Content.GetBucketLevelMapping(milestone.Number);
        var kinds = Content.Buckets[level].BucketTasksMapping;
        var used = milestone.milestoneTasks;
        var shownKinds = used.ConvertAll(entry => entry.Task.TaskType);
        var otherKinds = GroupsToPlay.SelectMany(group => kinds[group]).Except(shownKinds);
        // What was skipped first is the first to come back.
        while (milestone.skippedTypes.Count > 0 && !otherKinds.Except(milestone.skippedTypes).Any())
            milestone.skippedTypes.RemoveAt(0);
        var usedKinds = shownKinds.Concat(milestone.skippedTypes).ToArray();
        var exhausted = GroupsToPlay.Where(group => !kinds[group].Except(usedKinds).Any());
        var group = Draw(Without(exhausted, GroupsToPlay), used.Select(entry => entry.Group));
        var type = Draw(kinds[group], usedKinds);
        var template = Content.GetBucketTaskFromList(type)!;
        var drawn = random.Next(template.MinGoal, Math.Max(template.MinGoal, template.MaxGoal));
        var goal = (int)(drawn * Params.GetTaskMultiplier(level));
        return new(group, new()
        {
            Id = template.Id,
            TaskType = type,
            Goal = group == UpperTaskType.NEW_GAME ? Math.Min(goal, MostNewGames) : goal,
            MinGoal = template.MinGoal,
            MaxGoal = template.MaxGoal,
            TaskStartTime = SessionManager.ServerTime,
            TaskDuration = template.TaskDuration,
        });
    }

    /// <summary>Whoever can begin no more games is not asked for a new one.</summary>
    static UpperTaskType[] GroupsToPlay =>
        [.. Enum.GetValues<UpperTaskType>().Where(group => group != UpperTaskType.NEW_GAME || MostNewGames > 0)];

    /// <summary>
    /// As many as there are bots without one. A bot without a streak is not enough: that game counts as new only until
    /// its next turn.
    /// </summary>
    static int MostNewGames => Math.Min(BotManager.Instance.GamesLeft, OutOfTurnsPopup.GamesLeft);

    /// <summary>Nothing comes twice before all have come once.</summary>
    TItem Draw<TItem>(IReadOnlyList<TItem> all, IEnumerable<TItem> used)
    {
        var choices = Without(used, all);
        return choices[random.Next(choices.Count)];
    }

    /// <summary>All of them when nothing else is left.</summary>
    static IReadOnlyList<TItem> Without<TItem>(IEnumerable<TItem> used, IReadOnlyList<TItem> all) =>
        all.Except(used).ToList() is { Count: > 0 } rest ? rest : all;

    void UpdateTaskSkipStatus(Milestone milestone)
    {
        var placeOfAd = random.Next(PlacesForAnAd);
        var hasAds = AdManager.Instance.IsAdSurfacingAllowed(AdSurfacingPoint.QUEST_EVENT_SKIP_TASK);
        foreach (var (place, (_, task)) in milestone.milestoneTasks.Index())
            milestone.taskSkipStatus[task.TaskType] = hasAds && place == placeOfAd ? SkipType.ADS : SkipType.COIN;
    }
}
