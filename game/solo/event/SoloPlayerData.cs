namespace Pictaro.Solo;

/// <summary>A round, counted from 1, and the pause before it.</summary>
public sealed record SoloRound(int RoundId, long CooloffStart, long RoundStart, long RoundEnd);

/// <summary>How far the player has come in the solo mode. Times are seconds of the server's clock.</summary>
public sealed class SoloPlayerData
{
    internal const string CurrentLevelIDKey = "current_level";

    const string CurrentlyCachedLevelSetIndexKey = "cache_set_index";
    const string EventStartKey = "event_start", DailyWordCountKey = "word_count";
    const string DailyWordLimitReminderKey = "word_reminder", RoundStartReminderKey = "round_reminder";
    const string TabIndicatorKey = "tab_indicator", EventEndSeenKey = "end_seen";

    readonly Dictionary<SoloHelp, HelpUse> helps = SoloHelp.All.ToDictionary(help => help, _ => new HelpUse());

    public long CurrentLevelID { get; set; } = 1;
    public bool HintRevealed => UseOf(SoloHelp.Hint).IsRevealed;
    public bool WordRevealed => UseOf(SoloHelp.Reveal).IsRevealed;

    /// <summary>The set from which the next level is drawn. The first one holds the easy words.</summary>
    public int CurrentlyCachedLevelSetIndex { get; set; }

    /// <summary>The player's first entry. His rounds are counted from the night before it.</summary>
    public long EventStartTime { get; set; }

    /// <summary>The words won, by the first second of their day.</summary>
    public Dictionary<string, int>? DailyWordCount { get; set; }

    public bool DailyWordLimitReminderEnabled { get; set; }
    public bool RoundStartReminderEnabled { get; set; }
    public bool TabIndicatorEnabled { get; set; }
    public bool EventEndSeen { get; set; }

    /// <summary>Not stored.</summary>
    public SoloRound[] SoloRounds { get; private set; } = [];

    public long FirstRoundStart => SoloRounds.FirstOrDefault()?.RoundStart ?? 0;

    string others = "";

    public HelpUse UseOf(SoloHelp help) => helps[help];

    public void PopulateRounds(int totalRounds, long roundDuration, long roundCooldown, long eventStart) => SoloRounds =
    [
        .. from index in Enumerable.Range(0, Math.Max(0, totalRounds))
        let start = eventStart + index * (roundDuration + roundCooldown)
        select new SoloRound(index + 1, index == 0 ? 0 : start - roundCooldown, start, start + roundDuration),
    ];

    /// <summary>The one that runs or comes next; after the end, the last.</summary>
    public SoloRound? RoundAt(long now) =>
        Array.Find(SoloRounds, round => now < round.RoundStart || now < round.RoundEnd) ?? SoloRounds.LastOrDefault();

    /// <summary>Both ends of the pause count. Nobody waits for his first round.</summary>
    public bool IsInCooldownAt(long now) =>
        RoundAt(now) is { RoundId: > 1 } round && round.CooloffStart <= now && now <= round.RoundStart;

    public long NextRoundStartAt(long now)
    {
        if (RoundAt(now) is not { } round) return 0;
        return IsInCooldownAt(now) || round.RoundId == SoloRounds.Length
            ? round.RoundStart
            : SoloRounds[round.RoundId].RoundStart;
    }

    public JsonObject GetBlobToSave()
    {
        var stored = Members.Write(List, others);
        if (DailyWordCount == null) stored.Remove(DailyWordCountKey);
        return stored;
    }

    public void ParseBlobData(JsonObject? stored)
    {
        if (stored != null) others = Members.Read(stored, List);
    }

    public static Dictionary<string, int> ParseDailyWordCount(JsonObject? days) =>
        days?.Keys.ToDictionary(day => day, day => Utils.GetIntOrDefault(days, day)) ?? [];

    void List(Members m)
    {
        CurrentLevelID = m.Number(CurrentLevelIDKey, CurrentLevelID, missing: 0);
        foreach (var (help, use) in helps) use.IsRevealed = m.Flag(help.RevealedKey, use.IsRevealed, missing: false);
        CurrentlyCachedLevelSetIndex =
            m.Number(CurrentlyCachedLevelSetIndexKey, CurrentlyCachedLevelSetIndex, missing: 0);
        EventStartTime = m.Number(EventStartKey, EventStartTime, missing: 0);
        foreach (var (help, use) in helps) use.LastTime = m.Number(help.TimeKey, use.LastTime, missing: 0);
        DailyWordLimitReminderEnabled =
            m.Flag(DailyWordLimitReminderKey, DailyWordLimitReminderEnabled, missing: false);
        RoundStartReminderEnabled = m.Flag(RoundStartReminderKey, RoundStartReminderEnabled, missing: false);
        TabIndicatorEnabled = m.Flag(TabIndicatorKey, TabIndicatorEnabled, missing: false);
        EventEndSeen = m.Flag(EventEndSeenKey, EventEndSeen, missing: false);
        DailyWordCount = m.Other(
            DailyWordCountKey, DailyWordCount, Utils.GetObjectDict, days => ParseDailyWordCount(days as JsonObject));
    }
}
