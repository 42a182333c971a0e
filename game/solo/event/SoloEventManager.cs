namespace Pictaro.Solo;

/// <summary>
/// The solo mode as a live event. Its time is the player's own: rounds with pauses between them, from the night before
/// his first entry on. The experiment only says whether it is on, and from which level.
/// </summary>
public sealed partial class SoloEventManager(EventRun run) : EventManager(EventType.SOLO_MODE, run)
{
    const string ProgressKey = "soloPlayerData", RulesFile = "event_data";

    /// <summary>Without a registered manager, one that is never active.</summary>
    public static SoloEventManager Instance =>
        GetEventManagerFromType(EventType.SOLO_MODE) as SoloEventManager ?? new(new(OvraManager.Holdout));

    /// <summary>
    /// Rules and progress outlive the managers. Until the event has been entered, they say that nothing has happened.
    /// </summary>
    public static SoloEventData SoloEventData => SoloGameManager.Instance.Rules;
    public static SoloPlayerData SoloPlayerData => SoloGameManager.Instance.Progress;

    public bool IsInitialized { get; private set; }
    public bool IsEventUnlocked => unlockLevel >= 1 && Level >= unlockLevel;

    public override bool IsEventActive => IsSwitchedOn && Now > 0 && IsEventUnlocked;

    /// <summary>Also before it opens, but not to whoever has its level and is offered nothing.</summary>
    public override bool ShouldShowEventCard => IsSwitchedOn && Now > 0 && !IsEventCompleted
        && (unlockLevel > 0 || (Level < SoloEventData.UnlockLevel && !IsOfferOver(eventType)));

    public override bool HasPendingNotification => SoloPlayerData.TabIndicatorEnabled;
    public override long GetEventEndTime => EventEndTime;

    bool IsSwitchedOn => OvraManager.GetExperimentVariantAsInt(variant) > 0;

    public override JsonObject GetBlobSave()
    {
        if (SoloPlayerData.EventStartTime == 0) return [];
        var entry = AddEventDataToDict();
        entry[ProgressKey] = SoloPlayerData.GetBlobToSave();
        return entry;
    }

    public override void MergeFrom(JsonObject entry)
    {
        SoloGameManager.Instance.Progress = new();
        SoloPlayerData.ParseBlobData(entry.GetValueOrDefault(ProgressKey) as JsonObject);
    }

    /// <summary>Whether the player has the same riddle in that record, and has not gone on elsewhere.</summary>
    internal static bool HasSameRiddle(EventsData record) =>
        (record.eventsBlobSave.GetValueOrDefault(nameof(EventType.SOLO_MODE)) as JsonObject)
            ?.GetValueOrDefault(ProgressKey) is JsonObject progress
        && Utils.GetLongOrDefault(progress, SoloPlayerData.CurrentLevelIDKey) == SoloPlayerData.CurrentLevelID;

    public override void Open(EventsTabPage tab) => SoloFeatureUIState.Open();

    /// <summary>What the player has asked to be told.</summary>
    public override EventReminder? GetReminderData()
    {
        const string toast = SoloEventReminderToaster.Template;
        if (!IsInitialized || IsInCooldown) return null;
        EventReminder reminder;
        if (SoloPlayerData.DailyWordLimitReminderEnabled && !IsWordLimitReached)
            reminder = new(T("Solo_Words_Are_Back"), toast, SoloEventReminderToaster.WordLimit,
                IsEndInSight ? T("Solo_Event_Ends", CountdownTo(EventEndTime)) : T("SoloEventReminderToaster_text"));
        else if (SoloPlayerData.RoundStartReminderEnabled && CurrentRound is { } round)
            reminder = new(T("Solo_Round_Has_Started", round.RoundId), toast, SoloEventReminderToaster.RoundStart,
                T("Solo_Round_Ends", CountdownTo(round.RoundEnd)));
        else return null;
        SetTabIndicatorEnabled(true);
        return reminder;
    }

    public override void CheckAndShowEventEndPopup()
    {
        if (!SoloPlayerData.EventEndSeen && IsEventCompleted) PopupManager.Instance.Show("SoloEventEndedPopup");
    }

    /// <summary>Does nothing: all progress is in the player's records.</summary>
    public void LoadLocalData() { }

    /// <summary>The rules anew, with what the experiments change of them now.</summary>
    internal void LoadOVRAData() =>
        ReadEventMetaFiles(GetEventMetaFilesFromType(eventType).Where(file => file.fileId == RulesFile));

    public void ShowInfo() => SoloEventMotdPopup.Explain(this);

    public void InitializeSoloEvent()
    {
        IsInitialized = true;
        var begun = SoloPlayerData.EventStartTime;
        if (begun == 0)
        {
            SoloGameManager.Instance.Progress = new() { EventStartTime = Now };
            CvTrackManager.Instance.LogMilestone("solo_mode_event_start", "");
            CvTrackManager.Instance.LogCounter("solo_mode_event_start", SoloPlayerData.EventStartTime);
            SaveEventBlob();
        }
        else if (begun > Now || (begun < startTime && startTime <= Now))
        {
            // The clock was wrong then. Nobody waits for rounds until it has caught up, or finds all of them over.
            SoloPlayerData.EventStartTime = Now;
            SaveEventBlob();
        }
        var rules = SoloEventData;
        SoloPlayerData.PopulateRounds(rules.TotalRounds, rules.RoundDuration, rules.RoundCooldown,
            NightBefore(SoloPlayerData.EventStartTime + rules.RoundCooldown));
        SoloGameManager.Instance.CacheCurrentAddressableSet();
    }

    /// <summary>Also while it is locked: the card has to say until which level.</summary>
    protected override void OnRegistered()
    {
        if (!IsSwitchedOn) return;
        EventResourcesLoad();
        ReadEventMetaFiles(GetEventMetaFilesFromType(eventType));
    }

    protected override void CallBackTransition() => InitializeSoloEvent();

    protected override void EventResourcesLoad() => EventReferences = SoloEventReferences.Shipped;

    protected override void ParseEventMetaFile(EventMetaFile metaFile)
    {
        switch (metaFile.fileId)
        {
            case "levels":
                SoloGameManager.Instance.allLevelData = LevelData.ParseLevelData(metaFile.file);
                break;
            case "ftue":
                FTUEManager.Instance.AddFtueFromFile(metaFile.file);
                break;
            case RulesFile:
                var rules = new SoloEventData();
                rules.Parse(new(metaFile.file));
                rules.ApplyOverrides(Variables);
                SoloGameManager.Instance.Rules = rules;
                break;
        }
    }

    static ExperimentVariables? Variables(OVRAExperimentName experiment) =>
        OvraManager.Instance.GetExperimentResult(experiment) is { } assignment
        && OvraManager.GetExperimentVariantAsInt(assignment.Variant) > 0
            ? new(assignment.Variables)
            : null;
}
