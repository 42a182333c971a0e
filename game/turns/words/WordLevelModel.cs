namespace Pictaro.Turns;

public enum ContentUnlocks { MultiplayerMode, Event1, Event2 }

/// <summary>The levels of the words that players of a level are offered, both ends included.</summary>
public sealed record FilterModel(int MinLevel, int MaxLevel)
{
    /// <summary>None when it is no map. An end that is not named is 0.</summary>
    public static FilterModel? Parse(object? json) =>
        json is JsonObject range ? new(Utils.GetIntOrDefault(range, "min"), Utils.GetIntOrDefault(range, "max")) : null;

    public bool Allows(int level) => level >= MinLevel && level <= MaxLevel;
}

/// <summary>A level of experience.</summary>
public sealed class WordLevelModel
{
    public int ID { get; init; }

    /// <summary>The experience with which it begins.</summary>
    public int Score { get; set; }

    /// <summary>Difficulties without one are not filtered.</summary>
    public Dictionary<WordComplexity, FilterModel> Filters { get; init; } = [];
    public FilterModel? EasyFilterModel => Filters.GetValueOrDefault(WordComplexity.EASY);
    public FilterModel? MediumFilterModel => Filters.GetValueOrDefault(WordComplexity.MEDIUM);
    public FilterModel? HardFilterModel => Filters.GetValueOrDefault(WordComplexity.HARD);

    public List<ContentUnlocks> ContentUnlocks { get; set; } = [];

    /// <summary>What reaching the level brings.</summary>
    public List<LootBoxModel> Grants { get; set; } = [];

    internal static WordLevelModel Read(JsonObject json)
    {
        var level = new WordLevelModel
        {
            ID = Utils.GetIntOrDefault(json, "id"),
            Score = Utils.GetIntOrDefault(json, "score"),
        };
        foreach (var (name, filter) in json.GetValueOrDefault("filter") as JsonObject ?? [])
            if (Enum.TryParse<WordComplexity>(name, ignoreCase: true, out var difficulty)
                && FilterModel.Parse(filter) is { } range)
                level.Filters[difficulty] = range;
        level.ReadRewards(json);
        return level;
    }

    /// <summary>Empty lists leave what the level had.</summary>
    internal void ReadRewards(JsonObject json)
    {
        if (json.GetValueOrDefault("rewards") is not JsonObject rewards) return;
        var unlocks = Texts(rewards, "unlock")
            .Select(
                name => Enum.TryParse<ContentUnlocks>(name, ignoreCase: true, out var content)
                    ? content
                    : (ContentUnlocks?)null);
        if (unlocks.OfType<ContentUnlocks>().ToList() is { Count: > 0 } known) ContentUnlocks = known;
        if (Texts(rewards, "grant").Select(FindBox).OfType<LootBoxModel>().ToList() is { Count: > 0 } grants)
            Grants = grants;
    }

    static LootBoxModel? FindBox(string id)
    {
        var box = LootBoxManager.Instance.GetLootBox(id);
        if (box == null)
            Log<WordLevelManager>.Error("Failed to parse lootbox {0}from experiment{1}", id,
                OVRAExperimentName.NEW_PX_CONTENT_UNLOCK);
        return box;
    }

    static IEnumerable<string> Texts(JsonObject json, string key) =>
        (json.GetValueOrDefault(key) as List<object?> ?? []).OfType<string>();
}
