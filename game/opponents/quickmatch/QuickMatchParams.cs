namespace Pictaro.Opponents;

/// <summary>Which game of a pool is taken: the newest, or the oldest.</summary>
public enum GamePoolSortOrder { LIFO, FIFO }

/// <summary>How quick match searches. Each group has an experiment of its own; times are in seconds.</summary>
public sealed class QuickMatchParams
{
    public QuickMatchMasterParams QuickMatchMasterParams { get; } = new();
    public QuickMatchPlayerPoolParams QuickMatchPlayerPoolParams { get; } = new();
    public QuickMatchGamePoolParams QuickMatchGamePoolParams { get; } = new();
}

public sealed class QuickMatchMasterParams
{
    public string? Variant { get; private set; }
    public bool QuickMatchFeatureEnabled { get; private set; } = true;

    /// <summary>The share of searches that look for somebody to draw for, and not for a drawing to guess.</summary>
    public float DrawGuessRatio { get; private set; } = 0.5f;

    /// <summary>How many candidates a search asks for.</summary>
    public int OpponentCheckCount { get; private set; } = 3;
    public bool LogsEnabled { get; private set; } = true;

    public void ParseFromOVRA(ExperimentVariables read)
    {
        Variant = read.Variant;
        QuickMatchFeatureEnabled = read.Flag("qm_feature_enabled", QuickMatchFeatureEnabled);
        DrawGuessRatio = read.Real("draw_guess_ratio", DrawGuessRatio);
        OpponentCheckCount = read.Number("opponent_check_count", OpponentCheckCount);
        LogsEnabled = read.Flag("qm_logs_enabled", LogsEnabled);
    }
}

public sealed class QuickMatchPlayerPoolParams
{
    public string? Variant { get; private set; }

    /// <summary>For so long somebody counts as looking for a game, or as being there.</summary>
    public int QuickMatchClickWindow { get; private set; } = 300;
    public int OnlineWindow { get; private set; } = 120;

    /// <summary>The lowest is tried first; one below 1 is not tried at all.</summary>
    public int BotOrder { get; private set; } = 1;
    public int QuickMatchOrder { get; private set; } = 2;
    public int OnlineOrder { get; private set; } = 3;

    /// <summary>Whoever has more turns waiting is left in peace.</summary>
    public int ActiveTurnsLimit { get; private set; } = 5;

    public void ParseFromOVRA(ExperimentVariables read)
    {
        Variant = read.Variant;
        QuickMatchClickWindow = read.Number("player_pool_qm_recency", QuickMatchClickWindow);
        OnlineWindow = read.Number("player_pool_online_recency", OnlineWindow);
        BotOrder = read.Number("bot_order", BotOrder);
        QuickMatchOrder = read.Number("qm_order", QuickMatchOrder);
        OnlineOrder = read.Number("online_order", OnlineOrder);
        ActiveTurnsLimit = read.Number("active_turns_limit", ActiveTurnsLimit);
    }
}

public sealed class QuickMatchGamePoolParams
{
    public string? Variant { get; private set; }
    public bool GamePoolEnabled { get; private set; } = true;

    /// <summary>For so long a drawing is on offer.</summary>
    public int GamePoolWindow { get; private set; } = 86400;
    public GamePoolSortOrder GamePoolSortOrder { get; private set; } = GamePoolSortOrder.LIFO;

    /// <summary>Both are switches: a player offers one game in each pool, whatever the number.</summary>
    public int NumQuickMatchGameClones { get; private set; } = 1;
    public int NumAutoStartGameClones { get; private set; } = 1;

    public void ParseFromOVRA(ExperimentVariables read)
    {
        Variant = read.Variant;
        GamePoolEnabled = read.Flag("game_pool_on_off", GamePoolEnabled);
        GamePoolWindow = read.Number("game_pool_recency", GamePoolWindow);
        GamePoolSortOrder = read.Choice("game_pool_sort_order", GamePoolSortOrder);
        NumQuickMatchGameClones = read.Number("num_game_clone_qm", NumQuickMatchGameClones);
        NumAutoStartGameClones = read.Number("num_game_clone_as", NumAutoStartGameClones);
    }
}
