namespace Pictaro.Backend.Actions;

/// <summary>A level, the experience it begins at, and what reaching it brings.</summary>
sealed record Level(int Id, int Score, IReadOnlyList<Reward> Rewards);

/// <summary>An amount of "Coins", "Bombs" or "SoloStars", or "Colors:" and the id of a pack.</summary>
sealed record Reward(string Currency, int Amount)
{
    public const string Colors = "Colors:";

    public static Reward Read(JsonElement json) => json.Text("product") is "Colors"
        ? new(Colors + json.Text("product_code"), 1)
        : new(json.Text("product") ?? "", (int)(json.Number("amount") ?? 0));
}

/// <summary>
/// The levels with their rewards: the game's own files, changed by the same experiments that change them for the
/// player.
/// </summary>
sealed class Levels
{
    readonly List<Level> levels;
    readonly JsonElement drawings;

    public Levels(JsonElement levelFile, JsonElement boxFile, ExperimentSet experiments)
    {
        var boxes = boxFile.Items("boxes").ToDictionary(box => box.Text("id") ?? "",
            box => box.Items("rewards").Select(Reward.Read).ToList());
        List<Reward> Rewards(JsonElement level) => level.Member("rewards") is { } rewards
            ? [.. rewards.Items("grant").SelectMany(box => boxes.GetValueOrDefault(box.AsText() ?? "") ?? [])]
            : [];

        var curve = Override(experiments.Variable("px_new_level_curve", "level_curve"));
        var content = Override(experiments.Variable("px_new_content_unlock", "content"));
        var highest = experiments.Number("px_new_level_curve", "max_level", int.MaxValue);
        levels = [.. levelFile.Items("levels").Select(level =>
        {
            var id = (int)(level.Number("id") ?? 0);
            var score = curve.GetValueOrDefault(id).Number("score") ?? level.Number("score") ?? 0;
            var rewards = Rewards(content.GetValueOrDefault(id));
            return new Level(id, (int)score, rewards.Count > 0 ? rewards : Rewards(level));
        }).Where(level => level.Id <= highest)];
        drawings = levelFile.Member("drawing_reward_xp") ?? default;
        GuessExperience = experiments.Number("px_new_level_curve", "guess_success_reward_xp", 0);
    }

    /// <summary>Of two changes of the same level the later one holds, as in the game.</summary>
    static Dictionary<int, JsonElement> Override(string? text)
    {
        var changes = new Dictionary<int, JsonElement>();
        var json = JsonText.TryParse(text ?? "") ?? default;
        foreach (var level in json.Items("levels"))
            changes[(int)(level.Number("id") ?? 0)] = level;
        return changes;
    }

    /// <summary>What a right guess brings.</summary>
    public int GuessExperience { get; }

    /// <summary>What drawing a word of this difficulty brings.</summary>
    public int DrawingExperience(int difficulty) =>
        (int)(drawings.Number(difficulty switch { 3 => "hard", 2 => "medium", _ => "easy" }) ?? 0);

    public int Highest => levels.Count > 0 ? levels[^1].Id : 0;

    public Level For(long experience) =>
        levels.TakeWhile(level => level.Score <= experience).LastOrDefault() ?? new Level(0, 0, []);

    public IEnumerable<Reward> RewardsBetween(int above, int upTo) =>
        levels.Where(level => level.Id > above && level.Id <= upTo).SelectMany(level => level.Rewards);
}
