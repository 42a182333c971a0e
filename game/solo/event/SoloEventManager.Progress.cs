namespace Pictaro.Solo;

// Rounds, the words of the day, helps and milestones: what holds now, and what the player changes of it.
public sealed partial class SoloEventManager
{
    const long Day = 86400, EndOfNight = 4 * 3600;

    /// <summary>Nobody wants a countdown of months.</summary>
    const long LongestCountdown = 30 * Day;

    public SoloRound? CurrentRound => SoloPlayerData.RoundAt(Now);
    public int CurrentRoundId => CurrentRound?.RoundId ?? 0;
    public bool IsInCooldown => SoloPlayerData.IsInCooldownAt(Now);
    public long NextRoundStart => SoloPlayerData.NextRoundStartAt(Now);
    public long EventEndTime => SoloPlayerData.SoloRounds.LastOrDefault()?.RoundEnd ?? 0;
    public bool IsEventCompleted => EventEndTime >= 1 && EventEndTime < Now;
    public bool IsEndInSight => EventEndTime - Now <= LongestCountdown;

    /// <summary>How long the event lasts; none while its end is far away.</summary>
    public string? EventEndText => IsEndInSight ? T("Event_Ends_In_time", CountdownTo(EventEndTime)) : null;

    /// <summary>The free mode knows no pauses.</summary>
    public bool IsResting => IsInCooldown && !IsFreeModeActive;

    public bool IsWordLimitReached =>
        SoloPlayerData.DailyWordCount is { } days && days.TryGetValue(Today, out var words)
        && words >= SoloEventData.WordsUpperCap;

    public long NextDayStart => DayStart + Day;

    public long NextHintAvailableIn => NextAvailableIn(SoloHelp.Hint);
    public long NextRevealAvailableIn => NextAvailableIn(SoloHelp.Reveal);
    public bool CanUseHint => CanUse(SoloHelp.Hint);
    public bool CanUseReveal => CanUse(SoloHelp.Reveal);

    public int MilestonesAchieved => GetLastAchievedMilestone()?.Number ?? 0;
    public bool IsFreeModeActive => GetLastAchievedMilestone()?.Number == SoloEventData.Milestones.Count;
    public float MilestoneProgress => SoloEventData.Progress(Stars);

    /// <summary>"4/8".</summary>
    public string MilestoneText => T("VQM001_MilestoneText", MilestonesAchieved, SoloEventData.Milestones.Count);

    static long Stars => PlayerManager.Instance.SoloStars;
    static string Today => ConvertInvariant.ToString(DayStart);

    /// <summary>New words come with the hour at which the first round began.</summary>
    static long DayStart =>
        SoloPlayerData.FirstRoundStart + PXTimeUtil.GetStartOfDayTimestamp(Now - SoloPlayerData.FirstRoundStart);

    public SoloMilestone? GetLastAchievedMilestone() => SoloEventData.LastAchieved(Stars);

    public SoloMilestone? GetNextMilestone() => SoloEventData.Next(Stars);

    /// <summary>Seconds for which the help still rests. A time in the future counts as none.</summary>
    public long NextAvailableIn(SoloHelp help)
    {
        var last = SoloPlayerData.UseOf(help).LastTime;
        return (last <= Now ? last : 0) + SoloEventData.RestOf(help) - Now;
    }

    public bool CanUse(SoloHelp help) => NextAvailableIn(help) < 0;

    /// <summary>What the player still has to pay for it.</summary>
    public int PriceOf(SoloHelp help) =>
        PlayerManager.Instance.StillDue(SoloEventData.PriceOf(help), help.Action);

    /// <summary>Saved with the next level, as is the reset of the helps.</summary>
    public void IncrementDailyPlayedWords()
    {
        var days = SoloPlayerData.DailyWordCount ??= [];
        days[Today] = days.GetValueOrDefault(Today) + 1;
    }

    public void ResetLevelStatus()
    {
        foreach (var help in SoloHelp.All) SoloPlayerData.UseOf(help).IsRevealed = false;
    }

    public void SetCurrentLevelStatusToHintRevealed() => SetRevealed(SoloHelp.Hint);
    public void SetCurrentLevelStatusToAnswerRevealed() => SetRevealed(SoloHelp.Reveal);

    public void SetRevealed(SoloHelp help)
    {
        var use = SoloPlayerData.UseOf(help);
        use.IsRevealed = true;
        use.LastTime = Now;
        SaveEventBlob();
    }

    public void SetPlayerLevel(long level) => Change(progress => progress.CurrentLevelID = level);

    public void SaveCurrentlyCachedLevelSetIndex(int index) =>
        Change(progress => progress.CurrentlyCachedLevelSetIndex = index);

    public void SetDailyWordLimitReminderEnabled(bool toggle) =>
        Change(progress => progress.DailyWordLimitReminderEnabled = toggle);

    public void SetRoundStartReminderEnabled(bool toggle) =>
        Change(progress => progress.RoundStartReminderEnabled = toggle);

    public void SetEventEndSeen() => Change(progress => progress.EventEndSeen = true);

    public void SetTabIndicatorEnabled(bool toggle)
    {
        if (SoloPlayerData.TabIndicatorEnabled == toggle) return;
        Change(progress => progress.TabIndicatorEnabled = toggle);
        HomeScreenManager.Instance.OnIndicatorChange?.Invoke();
    }

    /// <summary>The robot rests, and has new words, while the player sleeps: where he lives, it is four o'clock.</summary>
    static long NightBefore(long time)
    {
        var shift = (long)DateTimeOffset.FromUnixTimeSeconds(time).ToLocalTime().Offset.TotalSeconds - EndOfNight;
        return PXTimeUtil.GetStartOfDayTimestamp(time + shift) - shift;
    }

    static void Change(Action<SoloPlayerData> change)
    {
        change(SoloPlayerData);
        SaveEventBlob();
    }
}
