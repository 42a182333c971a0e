namespace Pictaro.Turns;

/// <summary>The levels that players climb with experience, and how far somebody has come.</summary>
public sealed class WordLevelManager
{
    List<WordLevelModel> levelData = [];

    /// <summary>The level above the highest one, which nobody reaches: it gives the highest an end.</summary>
    WordLevelModel? beyond;

    /// <summary>The highest level, when it is set from afar.</summary>
    int maxLevelId;

    public static WordLevelManager Instance => Game.Get<WordLevelManager>();

    /// <summary>The player has seen the rewards of this level.</summary>
    public event Action<int>? LevelUpEvent;

    public int HighestLevel => levelData.LastOrDefault()?.ID ?? 1;

    /// <summary>Experience for guessing a drawing.</summary>
    public int XpToGrantOnGuessSuccess { get; private set; }

    /// <summary>Experience for drawing an "easy", a "medium" or a "hard" word.</summary>
    public JsonObject? XpToGrantOnDrawing { get; private set; }

    /// <summary>From this level on it is shown.</summary>
    public int MinLevelDisplay { get; private set; }

    public void Initialize()
    {
        var file = Json.Deserialize(AssetManifest.levelsFile) as JsonObject;
        levelData = [.. ReadLevels(file).Select(WordLevelModel.Read).OrderBy(level => level.Score)];
        XpToGrantOnDrawing = file?.GetValueOrDefault("drawing_reward_xp") as JsonObject;
        beyond = null;
        LoadOVRAData();
    }

    public void LoadOVRAData()
    {
        var experiments = OvraManager.Instance;
        experiments.UseVariables(OVRAExperimentName.NEW_PX_LEVEL_CURVE, ApplyLevelCurve);
        experiments.UseVariables(OVRAExperimentName.NEW_PX_CONTENT_UNLOCK, variables =>
        {
            foreach (var (level, changes) in Match(variables, "content")) level.ReadRewards(changes);
        });
        experiments.UseVariables(OVRAExperimentName.NEW_PX_LEVEL_DISPLAY, variables =>
            MinLevelDisplay = variables.Number("MinLevelDisplay", MinLevelDisplay, least: 1));
    }

    /// <summary>
    /// An empty level when there is none for so little experience. Nobody passes over a level, even where an experiment
    /// lets it begin later than the next one.
    /// </summary>
    public WordLevelModel GetLevelForXP(int xp) =>
        levelData.TakeWhile(level => level.Score <= xp).LastOrDefault() ?? new();

    /// <summary>How much of the level is done, from 0 to 1.</summary>
    public float GetCurrentLevelProgress(long xp) => GetCurrentLevelProgress(xp, out _);

    /// <param name="maxScore">The experience with which the level ends; 0 when it has no end.</param>
    public float GetCurrentLevelProgress(long xp, out int maxScore)
    {
        var next = levelData.FindIndex(level => level.Score > xp);
        var (start, end) = next switch
        {
            > 0 => (levelData[next - 1].Score, levelData[next].Score),
            0 => (0, levelData[0].Score),
            _ => beyond == null ? (0, 0) : (levelData[^1].Score, beyond.Score),
        };
        maxScore = end;
        return start >= end ? 0 : Math.Clamp((float)(xp - start) / (end - start), 0, 1);
    }

    /// <summary>The experience with which a level begins and ends; both are the same for the last one.</summary>
    public (int Min, int Max) GetMinMaxXPForLevel(long level)
    {
        if (levelData.Find(model => model.ID == level) is not { } found) return (0, 0);
        return (found.Score, levelData.Find(model => model.ID == level + 1)?.Score ?? found.Score);
    }

    /// <summary>
    /// Shows the player what the server has granted for the level. Ends when that was seen.
    /// </summary>
    public async Task ShowLevelRewardPopup(IReadOnlyDictionary<string, int>? rewards)
    {
        if (rewards is not { Count: > 0 }) return;
        var level = GetLevelForXP(PlayerManager.Instance.PlayerXP).ID;
        RewardManager.Instance.GrantRewards(rewards, null, "level_up");
        await LevelUpRewardPopup.Open(rewards, new Dictionary<string, string>
        {
            ["header"] = "LevelUp_Reward_Title",
            ["body"] = "LevelUp_Reward_Body",
            ["cta"] = "LevelUp_Reward_Cta",
            ["extraHeaderText"] = " " + level,
        });
        CvTrackManager.Instance.LogCounter("dialog_box", 1, "level_up_dialog", "close");
        LevelUpEvent?.Invoke(level);
    }

    void ApplyLevelCurve(ExperimentVariables variables)
    {
        foreach (var (level, changes) in Match(variables, "level_curve"))
            level.Score = Utils.GetIntOrDefault(changes, "score", level.Score);
        XpToGrantOnGuessSuccess = variables.Number("guess_success_reward_xp", XpToGrantOnGuessSuccess);
        if (variables.Number("max_level", maxLevelId) is > 0 and var highest
            && levelData.Exists(level => level.ID <= highest))
        {
            beyond = levelData.Find(level => level.ID == highest + 1) ?? beyond;
            levelData.RemoveAll(level => level.ID > highest);
            maxLevelId = levelData[^1].ID;
            FollowLevelCurve().LogIfAnyErrors(Log<WordLevelManager>.Instance, "CheckForLevelCurveChange");
        }
        WordManager.Instance.InitLevelBasedWordLists();
    }

    /// <summary>
    /// The server keeps the level of every player. When the levels have changed since the last start it has to follow,
    /// and home waits for it. If it cannot, the player goes on with the level that was stored, and the next start tries
    /// again.
    /// </summary>
    async Task FollowLevelCurve()
    {
        var (player, states) = (PlayerManager.Instance, GameStateManager.Instance);
        if (player.PlayerXP <= 0 || !states.Current<GameStateLoadingScreen>() || states.HasLevelCurveToChange) return;
        var hasOtherLevel = GetLevelForXP(player.PlayerXP).ID != player.Level;
        var hasOtherMaximum = player.MaxLevel > 0 && player.MaxLevel < maxLevelId;
        if (!hasOtherLevel && !hasOtherMaximum) return;

        states.HasLevelCurveToChange = true;
        try
        {
            if (hasOtherLevel) await player.SaveOnLevelCurveChange();
            if (hasOtherMaximum) await player.SaveOnMaxLevelChange();
            WordManager.Instance.RefreshValuesOnLevelChange(saveDoc: true);
        }
        finally
        {
            states.HasLevelCurveToChange = false;
        }
    }

    /// <summary>The levels that a text from afar changes, each with its changes.</summary>
    IEnumerable<(WordLevelModel Level, JsonObject Changes)> Match(ExperimentVariables variables, string key)
    {
        foreach (var changes in ReadLevels(Json.Deserialize(variables.Text(key)) as JsonObject))
            if (levelData.Find(level => level.ID == Utils.GetIntOrDefault(changes, "id")) is { } level)
                yield return (level, changes);
    }

    static IEnumerable<JsonObject> ReadLevels(JsonObject? json) =>
        (json?.GetValueOrDefault("levels") as List<object?> ?? []).OfType<JsonObject>();
}
