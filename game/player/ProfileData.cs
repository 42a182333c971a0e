namespace Pictaro.Player;

/// <summary>What the profile of one player shows, beside the figures of the player who looks at it.</summary>
public sealed class ProfileData
{
    public long PlayerID { get; init; }
    public bool IsSelf { get; init; }
    public bool IsBot { get; init; }
    public Sprite? PlayerPic { get; set; }

    /// <summary>From 0 to 1.</summary>
    public float LevelProgress { get; set; }
    public GameStatsData SelfGameStatsData { get; } = new();

    /// <summary>None until they are known, and in the player's own profile.</summary>
    public GameStatsData? OpponentGameStatsData { get; set; }
}

public sealed class GameStatsData
{
    public string PlayerName { get; set; } = "";
    public string PlayerEmailID { get; set; } = "";
    public long PlayerLevel { get; set; }
    public long PlayerXP { get; set; }
    public long DrawingsCount { get; set; }

    /// <summary>In percent; -1 until it is known.</summary>
    public float GuessRate { get; set; } = -1;
    public long LongestStreak { get; set; }
    public long GamesPlayedCount { get; set; }
    public long DrawingsGuessed { get; set; }
    public long HardDrawings { get; set; }
}
