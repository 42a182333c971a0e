namespace Pictaro.Opponents;

// What the experiments say about recommendations. One without variables switches everything off; a variable that is
// missing or bad keeps its value. Times are in seconds, scores in percent.

public sealed record MatchMakingMasterData(bool RecoFeatureEnabled = false, long RecentRecommendRemoveInterval = 0)
{
    public MatchMakingMasterData ParseFromOVRA(ExperimentVariables read)
    {
        if (read.IsEmpty) return new();
        return new(
            read.Flag("recoFeatureEnabled", RecoFeatureEnabled),
            read.Number("recentRecommendRemoveInterval", RecentRecommendRemoveInterval));
    }
}

/// <summary>From where on a player counts as fast, as a good guesser, and so on.</summary>
public sealed record MatchMakingPlayerProfileData
{
    public int RecentlyActiveTime { get; init; }
    public float HighRandomAcceptanceRate { get; init; }
    public int FastResponseTime { get; init; }
    public int OnlineTimeInterval { get; init; }
    public float EasyPickerScore { get; init; }
    public float MediumPickerScore { get; init; }
    public float HardPickerScore { get; init; }
    public float SpecialPickerScore { get; init; }
    public float GoodDrawerScore { get; init; }
    public float GoodGuesserScore { get; init; }
    public int SimilarLevelRange { get; init; }
    public int HighDrawingCount { get; init; }

    public MatchMakingPlayerProfileData ParseFromOVRA(ExperimentVariables read)
    {
        if (read.IsEmpty) return new();
        return new()
        {
            RecentlyActiveTime = read.Number("recentlyActiveTime", RecentlyActiveTime),
            HighRandomAcceptanceRate = read.Real("highRandomAcceptanceRate", HighRandomAcceptanceRate),
            FastResponseTime = read.Number("fastResponseTime", FastResponseTime),
            OnlineTimeInterval = read.Number("onlineTimeInterval", OnlineTimeInterval),
            EasyPickerScore = read.Real("easyPickerScore", EasyPickerScore),
            MediumPickerScore = read.Real("mediumPickerScore", MediumPickerScore),
            HardPickerScore = read.Real("hardPickerScore", HardPickerScore),
            SpecialPickerScore = read.Real("specialPickerScore", SpecialPickerScore),
            GoodDrawerScore = read.Real("goodDrawerScore", GoodDrawerScore),
            GoodGuesserScore = read.Real("goodGuesserScore", GoodGuesserScore),
            SimilarLevelRange = read.Number("similarLevelRange", SimilarLevelRange),
            HighDrawingCount = read.Number("highDrawingCount", HighDrawingCount),
        };
    }
}

/// <summary>One of the places that recommend players: the carousel, the list of turns, the page of friends.</summary>
public sealed record MatchMakingSurface
{
    public bool RecoFeatureEnabled { get; init; }
    public int MaxRecommended { get; init; }
    public int MinRecommended { get; init; }

    /// <summary>The rules by which its players are found, each with the key of the text on their cards.</summary>
    public IReadOnlyList<(string Rule, string Label)> AllowedLabels { get; init; } = [];
    public int RecommendRefreshTime { get; init; }

    public MatchMakingSurface ParseFromOVRA(ExperimentVariables read)
    {
        if (read.IsEmpty) return new();
        return new()
        {
            RecoFeatureEnabled = read.Flag("recoFeatureEnabled", RecoFeatureEnabled),
            MaxRecommended = read.Number("maxRecommended", MaxRecommended),
            MinRecommended = read.Number("minRecommended", MinRecommended),
            AllowedLabels = read.Value("allowedLabels", AllowedLabels, MatchMakingLabelsData.Parse),
            RecommendRefreshTime = read.Number("recommendRefreshTime", RecommendRefreshTime),
        };
    }
}

public static class MatchMakingLabelsData
{
    /// <summary>The members of an object, in their order. A rule whose label is no text is left out.</summary>
    public static List<(string Rule, string Label)> Parse(string json) =>
    [
        .. (Json.Deserialize(json) as JsonObject ?? [])
            .Where(member => member.Value is string).Select(member => (member.Key, (string)member.Value!)),
    ];
}
