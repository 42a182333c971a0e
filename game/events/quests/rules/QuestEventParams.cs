using static Pictaro.App.OVRAExperimentName;

namespace Pictaro.Events;

/// <summary>By what the experiments multiply goals, skip costs and rewards, for each difficulty.</summary>
public sealed class QuestEventParams(Func<OVRAExperimentName, ExperimentVariables> find)
{
    public float GetTaskMultiplier(BucketLevel level) => Find(NEW_PX_QUEST_TASK_MULTIPLIER, level, "task_multiplier");

    public float GetSkipCostMultiplier(BucketLevel level) =>
        Find(NEW_PX_QUEST_TASK_MULTIPLIER, level, "skip_cost_multiplier");

    public float GetRewardMultiplier(BucketLevel level) =>
        Find(NEW_PX_QUEST_REWARD_MULTIPLIER, level, "reward_multiplier");

    /// <summary>A missing or damaged value counts as 1: as 0 it would complete every task at once.</summary>
    float Find(OVRAExperimentName experiment, BucketLevel level, string kind) =>
        find(experiment).Real($"bucket{(int)level + 1}_{kind}", 1);
}
