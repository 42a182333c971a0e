namespace Pictaro.Solo;

/// <summary>
/// Chooses the riddles: by lot from one set of twenty until that is used up, and none twice before all have been won.
/// </summary>
public sealed class SoloGameManager
{
    public const int ADDRESSABLE_SET_SIZE = 20;

    public static SoloGameManager Instance => Game.Get<SoloGameManager>();

    public List<LevelData> allLevelData { get; set; } = [];
    public int TotalNumberOfLevels => allLevelData.Count;

    public SoloEventData Rules { get; set; } = new();
    public SoloPlayerData Progress { get; set; } = new();

    static IReadOnlyDictionary<string, bool> Played => PlayerManager.Instance.SoloLevelsPlayed;

    /// <summary>A level stays the player's until he has won it.</summary>
    public void StartGame()
    {
        StartOverIfAllPlayed();
        if (GetCurrentLevelData() is not { } level)
        {
            Log<SoloGameManager>.Error("Cannot find a suitable level");
            TellUnavailable();
            return;
        }
        SoloEventManager.Instance.SetPlayerLevel(level.ID);
        GameStateManager.Instance.Add<SoloDrawingState, SoloDrawingContext>(new() { LevelData = level });
    }

    /// <summary>The first one for an id that no level has.</summary>
    public LevelData? GetCurrentLevelData() =>
        allLevelData.Find(level => level.ID == Progress.CurrentLevelID) ?? allLevelData.FirstOrDefault();

    /// <summary>
    /// The level is won. The next one is saved at once, so that closing the game during the celebration loses nothing.
    /// </summary>
    public void CompleteLevel(LevelData level)
    {
        var solo = SoloEventManager.Instance;
        PlayerManager.Instance.AddToPlayedSoloLevels((int)level.ID);
        StartOverIfAllPlayed();
        solo.IncrementDailyPlayedWords();
        solo.ResetLevelStatus();
        solo.SetPlayerLevel(GetNextRandomLevel());
    }

    /// <summary>Negative when no set has one left.</summary>
    public int GetNextRandomLevel()
    {
        if (GetLevelFromSet(Progress.CurrentlyCachedLevelSetIndex) is >= 0 and var near) return near;
        var sets = Math.Max(1, TotalNumberOfLevels / ADDRESSABLE_SET_SIZE);
        var set = Random.Shared.Next(sets);
        var level = GetLevelFromSet(set);
        for (var tried = 1; level < 0 && tried < sets; tried++) level = GetLevelFromSet(set = (set + 1) % sets);
        SoloEventManager.Instance.SaveCurrentlyCachedLevelSetIndex(set);
        return level;
    }

    /// <summary>One that has not been played, or -1.</summary>
    public int GetLevelFromSet(int set)
    {
        if (set < 0) return -1;
        var open = Enumerable.Range(set * ADDRESSABLE_SET_SIZE, ADDRESSABLE_SET_SIZE)
            .Where(id => id <= TotalNumberOfLevels && !Played.ContainsKey(ConvertInvariant.ToString(id)))
            .ToArray();
        return open.Length == 0 ? -1 : open[Random.Shared.Next(open.Length)];
    }

    /// <summary>Reads the picture of the current level ahead.</summary>
    public void CacheCurrentAddressableSet()
    {
        if (GetCurrentLevelData() is { } level)
            AssetManager.LoadAssetAsync<Sprite>(level.ImageFileName)
                .LogIfAnyErrors(Log<SoloGameManager>.Instance, "cache_level");
    }

    /// <summary>Without its levels or its recogniser the mode cannot be played; the rest of the game can.</summary>
    public static void TellUnavailable(PopupClosed? closed = null) =>
        GenericInfoPopup.Open(T("Solo_Unavailable"), closed);

    /// <summary>
    /// With the first set, which was won longest ago: those of the last one were solved in the past few days.
    /// </summary>
    void StartOverIfAllPlayed()
    {
        if (Played.Count < TotalNumberOfLevels || Played.Count == 0) return;
        CvTrackManager.Instance.LogCounter("solo_mode", 1, "start_game", "all_levels_played");
        PlayerManager.Instance.ClearPlayedSoloLevels();
        Progress.CurrentlyCachedLevelSetIndex = 0;
    }
}
