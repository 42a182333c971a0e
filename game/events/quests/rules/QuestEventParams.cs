namespace Pictaro.Events;

/// <summary>By what the experiments multiply goals, skip costs and rewards, for each difficulty.</summary>
public sealed class QuestEventParams
{
    readonly float[] tasks = [1, 1, 1], skipCosts = [1, 1, 1], rewards = [1, 1, 1];

    public float GetTaskMultiplier(BucketLevel level) => tasks[(int)level];

    public float GetSkipCostMultiplier(BucketLevel level) => skipCosts[(int)level];

    public float GetRewardMultiplier(BucketLevel level) => rewards[(int)level];

    public void OnOVRAPXTaskMultiplierExperimentLoaded(ExperimentVariables variables)
    {
        ParseFromOVRA(variables, "task_multiplier", tasks);
        ParseFromOVRA(variables, "skip_cost_multiplier", skipCosts);
    }

    public void OnOVRAPXRewardMultiplierExperimentLoaded(ExperimentVariables variables) =>
        ParseFromOVRA(variables, "reward_multiplier", rewards);

    /// <summary>A missing or damaged value changes nothing: as 0 it would complete every task at once.</summary>
    static void ParseFromOVRA(ExperimentVariables variables, string kind, float[] multipliers)
    {
        for (var bucket = 0; bucket < multipliers.Length; bucket++)
            multipliers[bucket] = variables.Real($"bucket{bucket + 1}_{kind}", multipliers[bucket]);
    }
}
