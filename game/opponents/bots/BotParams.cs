namespace Pictaro.Opponents;

/// <summary>One of the players that the game plays itself. A number that is not given is -1.</summary>
public sealed class BotMetaData
{
    public long ID { get; init; }
    public string Name { get; private set; } = "";
    public string Locale { get; private set; } = "";
    public int GuessRate { get; private set; }

    /// <summary>Seconds in which it spells a word.</summary>
    public int OverallGuessTimeLimit { get; private set; }

    public static BotMetaData Parse(JsonObject json) => new()
    {
        ID = Utils.GetLongOrDefault(json, "id"),
        Name = Utils.GetStringOrDefault(json, "name"),
        Locale = Utils.GetStringOrDefault(json, "locale"),
        GuessRate = Utils.GetIntOrDefault(json, "guess_rate", -1),
        OverallGuessTimeLimit = Utils.GetIntOrDefault(json, "overall_guess_time_limit", -1),
    };

    /// <summary>Takes over whatever the other one gives.</summary>
    public void UpdateBotMetaData(BotMetaData secondary)
    {
        if (secondary.Name != "") Name = secondary.Name;
        if (secondary.Locale != "") Locale = secondary.Locale;
        if (secondary.GuessRate >= 0) GuessRate = secondary.GuessRate;
        if (secondary.OverallGuessTimeLimit >= 0) OverallGuessTimeLimit = secondary.OverallGuessTimeLimit;
    }
}

/// <summary>Which bots there are, and how they behave. Times are in seconds.</summary>
public sealed class BotParams
{
    public string? Variant { get; private set; }
    public bool Enabled { get; private set; } = true;

    /// <summary>The bots of so many of the latest games are not chosen for a new one.</summary>
    public int RecentlySeenBotLimit { get; private set; } = 5;

    /// <summary>A bot takes longer to answer while a person waits for the player.</summary>
    public long NoPvPResponseTimeMin { get; private set; } = 120;
    public long NoPvPResponseTimeMax { get; private set; } = 240;
    public long PvPResponseTimeMin { get; private set; } = 300;
    public long PvPResponseTimeMax { get; private set; } = 600;

    /// <summary>Above it a bot answers no more.</summary>
    public int BotMaxStreak { get; private set; } = 5;
    public long BotNudgeInterval { get; private set; } = 172800;
    public int MaxActiveBotGames { get; private set; } = 10;

    /// <summary>Days after which somebody who stays away is offered a new game; 0 for never.</summary>
    public float BotLapsedPlayerInterval { get; private set; } = 10;
    public List<BotMetaData> BotMetaDataList { get; } = [];

    public void ParseFromOVRA(ExperimentVariables read)
    {
        Variant = read.Variant;
        Enabled = read.Flag("enabled", Enabled);
        RecentlySeenBotLimit = read.Number("recentlySeenBotLimit", RecentlySeenBotLimit);
        NoPvPResponseTimeMin = read.Number("no_pvp_moves_response_time_seconds_min", NoPvPResponseTimeMin);
        NoPvPResponseTimeMax = read.Number("no_pvp_moves_response_time_seconds_max", NoPvPResponseTimeMax);
        PvPResponseTimeMin = read.Number("pvp_moves_response_time_seconds_min", PvPResponseTimeMin);
        PvPResponseTimeMax = read.Number("pvp_moves_response_time_seconds_max", PvPResponseTimeMax);
        BotMaxStreak = read.Number("bot_max_streak", BotMaxStreak);
        BotNudgeInterval = read.Number("bot_nudge_interval", BotNudgeInterval);
        MaxActiveBotGames = read.Number("max_active_bot_games", MaxActiveBotGames);
        BotLapsedPlayerInterval = read.Real("bot_lapsed_player_interval", BotLapsedPlayerInterval);
        ParseBotMetaData(read.Text("bot_metadata"));
    }

    /// <summary>Adds the bots of a list, and amends those that are known already.</summary>
    public void ParseBotMetaData(string? json)
    {
        foreach (var bot in (ExperimentVariables.Objects(json) ?? []).Select(BotMetaData.Parse))
        {
            if (Find(bot.ID) is { } known) known.UpdateBotMetaData(bot);
            else if (bot.ID > 0) BotMetaDataList.Add(bot);
        }
    }

    internal BotMetaData? Find(long id) => BotMetaDataList.Find(bot => bot.ID == id);
}
