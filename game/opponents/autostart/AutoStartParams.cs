namespace Pictaro.Opponents;

/// <summary>
/// How games are started for the player. Each of the two ways has an experiment of its own; times are in seconds.
/// </summary>
public sealed class AutoStartParams
{
    public const string AutoStartSourcePoolKey = "pool", AutoStartSourceBotKey = "bot";

    public DxAutoStartParams DxAutoStartParams { get; } = new();
    public TurnsAutoStartParams TurnsAutoStartParams { get; } = new();
}

/// <summary>A game from this source is held back for so many seconds.</summary>
public readonly record struct AutoStartTrigger(string Source, int Time)
{
    public bool IsPool => Source == AutoStartParams.AutoStartSourcePoolKey;
    public bool IsBot => Source == AutoStartParams.AutoStartSourceBotKey;
}

/// <summary>Games that are made ahead, for a player who stays away.</summary>
public sealed class DxAutoStartParams
{
    public string? Variant { get; private set; }
    public bool Enabled { get; private set; } = true;
    public int PoolWindow { get; private set; } = 86400;
    public GamePoolSortOrder GamePoolSortOrder { get; private set; } = GamePoolSortOrder.FIFO;
    public IReadOnlyList<AutoStartTrigger> TriggerProps { get; private set; } =
        [new("bot", 86400), new("pool", 604800), new("pool", 1209600)];
    public int OpponentCheckCount { get; private set; } = 3;

    /// <summary>Whoever is back within this time keeps the games that were made for him.</summary>
    public int GameRefreshTimePeriod { get; private set; } = 43200;
    public bool LogsEnabled { get; private set; } = true;

    /// <summary>An empty list changes nothing, and neither does one that cannot be read.</summary>
    public void ParseDxAutoStartTimeArray(string? json)
    {
        if (ExperimentVariables.Objects(json) is not { } entries) return;
        TriggerProps =
            [.. entries.Select(Read).Where(trigger => trigger.Time > 0 && (trigger.IsPool || trigger.IsBot))];

        static AutoStartTrigger Read(JsonObject entry) =>
            new(Utils.GetStringOrDefault(entry, "source"), Utils.GetIntOrDefault(entry, "time"));
    }

    public void ParseFromOVRA(ExperimentVariables read)
    {
        Variant = read.Variant;
        Enabled = read.Flag("dx_autostart_onoff", Enabled);
        PoolWindow = read.Number("dx_autostart_pool_time", PoolWindow);
        GamePoolSortOrder = read.Choice("dx_autostart_pool_sort", GamePoolSortOrder);
        ParseDxAutoStartTimeArray(read.Text("dx_autostart_time_array"));
        OpponentCheckCount = read.Number("dx_opponent_check_count", OpponentCheckCount);
        GameRefreshTimePeriod = read.Number("dx_game_refresh_time_period", GameRefreshTimePeriod);
        LogsEnabled = read.Flag("dx_logs_enabled", LogsEnabled);
    }
}

/// <summary>A game that comes at once, for a player who has little to do.</summary>
public sealed class TurnsAutoStartParams
{
    public string? Variant { get; private set; }
    public bool Enabled { get; private set; } = true;
    public int PoolWindow { get; private set; } = 3600;
    public GamePoolSortOrder GamePoolSortOrder { get; private set; } = GamePoolSortOrder.LIFO;

    /// <summary>None comes while the player has so many games to play, nor is one held back for later.</summary>
    public int MaxActiveTurnsThreshold { get; private set; } = 3;

    /// <summary>Nor while so many of these games are still untouched.</summary>
    public int MaxGames { get; private set; } = 3;
    public int OpponentCheckCount { get; private set; } = 3;
    public bool LogsEnabled { get; private set; } = true;

    public void ParseFromOVRA(ExperimentVariables read)
    {
        Variant = read.Variant;
        Enabled = read.Flag("turns_autostart_onoff", Enabled);
        PoolWindow = read.Number("turns_autostart_pool_time", PoolWindow);
        GamePoolSortOrder = read.Choice("turns_autostart_pool_sort", GamePoolSortOrder);
        MaxActiveTurnsThreshold = read.Number("turns_autostart_threshold", MaxActiveTurnsThreshold);
        MaxGames = read.Number("max_turns_autostart", MaxGames);
        OpponentCheckCount = read.Number("turns_opponent_check_count", OpponentCheckCount);
        LogsEnabled = read.Flag("turns_logs_enabled", LogsEnabled);
    }
}
