namespace Pictaro.Events;

/// <summary>The names are stored, and they are the stems of text keys, popup ids and template paths.</summary>
public enum EventType { QUEST_EVENT, SOLO_MODE }

/// <summary>One run of an event as this player sees it. Times are seconds of the server's clock.</summary>
public sealed record EventRun(string Variant, string EventId = "", long StartTime = 0, long Duration = 0,
    int UnlockLevel = 0);

/// <summary>What the home screen says about an event, and the template of the toast that says it.</summary>
public sealed record EventReminder(string Text, string Template, string Kind, string TimerText);

/// <summary>
/// A live event: a feature that an experiment switches on for a time. Making a manager does nothing but store its run,
/// so one can be made to see whether it would be active. Its life begins with <see cref="OnRegistered"/>.
/// </summary>
public abstract partial class EventManager(EventType type, EventRun run) : IDisposable
{
    protected const string EVENT_ID = "id", START_TIME = "startTime", DURATION = "duration",
        UNLOCK_LEVEL = "unlockLevel";
    const string MOTD = "_motd";

    bool hasBegun;

    /// <summary>
    /// Raised when the resources of an event have been loaded that has only just started for the player.
    /// </summary>
    public event Action? OnEventActiveResourceLoad;

    public EventType eventType => type;
    public string variant => run.Variant;
    public string eventId => run.EventId;
    public long startTime => run.StartTime;
    public long duration => run.Duration;
    public int unlockLevel => run.UnlockLevel;

    /// <summary>
    /// The player's level when the manager was made. Whoever rises gets a new manager at the next check.
    /// </summary>
    public int Level { get; } = Math.Max(PlayerManager.Instance.Level, WordManager.Instance.CurrentLevel);

    /// <summary>None until <see cref="EventResourcesLoad"/> has run.</summary>
    public EventReferences? EventReferences { get; protected set; }

    public bool HasCorrectVariant => variant.Equals("variant1", StringComparison.OrdinalIgnoreCase);

    /// <summary>The first and the last second both count.</summary>
    public virtual bool IsEventActive =>
        Now > 0 && startTime > 0 && duration > 0 && Now >= startTime && Now <= startTime + duration
        && HasCorrectVariant && HasExtraConditionForEventActive;

    public virtual bool ShouldShowEventCard => true;

    /// <summary>Puts the dot on the events tab.</summary>
    public virtual bool HasPendingNotification => false;

    /// <summary>
    /// The run is over, and its end has still to be shown or booked. Until then it keeps its place, and no new run
    /// starts; afterwards it calls <see cref="BeginNextRun"/>.
    /// </summary>
    public virtual bool HasEndFlowPending => false;

    /// <summary>All tasks of a milestone are done.</summary>
    public virtual bool HasMilestoneProgress => false;

    public virtual long GetEventEndTime => startTime + duration;
    public long TimeLeftForEvent => Now < 1 ? 0 : Math.Max(0, startTime + duration - Now);
    public string GetTimeLeftForEventAsFormattedString => Countdown(TimeLeftForEvent);

    public string GetEventName => T(GetLocEventName(type) + "_Name");
    public string GetEventDescription => T(GetLocEventName(type) + "_Description");
    public string GetEventMotdPopupId => type.ToString().ToLowerInvariant() + MOTD;

    protected static long Now => SessionManager.ServerTime;

    protected virtual bool HasExtraConditionForEventActive => false;

    /// <summary>The player knows what it is about, and has just been told that it comes.</summary>
    protected virtual bool IsAnnounced => false;

    /// <summary>"Quest_Event" and "Solo_Mode".</summary>
    public static string GetLocEventName(EventType type) =>
        string.Join('_', type.ToString().Split('_').Select(part => part[0] + part[1..].ToLowerInvariant()));

    /// <summary>A span of time as all events show it: its two largest units.</summary>
    public static string Countdown(long seconds) => Utils.SecondsAsFormattedString(seconds, 2, "dhms%");

    public static string CountdownTo(long time) => Countdown(time - Now);

    /// <summary>The event's entry in the events record; it begins with <see cref="AddEventDataToDict"/>.</summary>
    public virtual JsonObject GetBlobSave() => [];

    /// <summary>Takes the stored entry, before <see cref="OnRegistered"/>.</summary>
    public virtual void MergeFrom(JsonObject entry) { }

    public virtual object MergeFromEventStat(object? entry) => new JsonObject();

    public virtual EventReminder? GetReminderData() => null;

    public virtual void CheckAndShowEventEndPopup() { }

    /// <summary>Rewards a completed milestone, and ends with its last popup. False when there is none.</summary>
    public virtual Task<bool> CheckForMilestoneProgress() => Task.FromResult(false);

    /// <summary>The card was pressed. An event with a screen of its own pushes that instead.</summary>
    public virtual void Open(EventsTabPage tab) => tab.ShowEventScreen(type);

    /// <summary>Another manager takes its place, or the game ends.</summary>
    public virtual void Dispose() => GC.SuppressFinalize(this);

    public void ShowEventMotdIfPresent(Action? closed = null) => WhenInGame(() =>
    {
        if (AssetManifest.GetPopupById(GetEventMotdPopupId) == null) closed?.Invoke();
        else PopupManager.Instance.Show(GetEventMotdPopupId, [type.ToString()], (_, _) => closed?.Invoke());
    });

    /// <summary>The manager has taken its place, active or not.</summary>
    protected virtual void OnRegistered() { }

    /// <summary>Runs once, as soon as the registered manager is found active, or has an end to show.</summary>
    protected virtual void CallBackTransition()
    {
        if (eventId == "") return;
        EventResourcesLoad();
        ReadEventMetaFiles(GetEventMetaFilesFromType(type));
        OnEventActiveResourceLoad?.Invoke();
    }

    /// <summary>Sets <see cref="EventReferences"/>.</summary>
    protected virtual void EventResourcesLoad() { }

    /// <summary>For a run that is new to the player, and not for one that comes back from the record.</summary>
    protected virtual void EventActiveResourcesLoad() { }

    protected virtual void ParseEventMetaFile(EventMetaFile metaFile) { }

    protected IReadOnlyList<EventMetaFile> GetEventMetaFilesFromType(EventType wanted) =>
        wanted == type && EventReferences != null ? EventReferences.eventMetaFiles : [];

    /// <summary>A damaged file is logged, and what was read from it before stays.</summary>
    protected void ReadEventMetaFiles(IEnumerable<EventMetaFile> metaFiles)
    {
        foreach (var metaFile in metaFiles)
        {
            try
            {
                ParseEventMetaFile(metaFile);
            }
            catch (Exception e)
            {
                Log<EventManager>.Error(e, "The file \"{0}\" of {1} cannot be read.", metaFile.fileId, type);
            }
        }
    }

    protected JsonObject AddEventDataToDict(JsonObject? entry = null)
    {
        entry ??= [];
        entry[EVENT_ID] = eventId;
        entry[START_TIME] = startTime;
        entry[DURATION] = duration;
        entry[UNLOCK_LEVEL] = unlockLevel;
        return entry;
    }

    void BeginIfActive()
    {
        if (hasBegun || !(IsEventActive || HasEndFlowPending)) return;
        hasBegun = true;
        CallBackTransition();
    }
}

/// <summary>Stands for a type that has no manager of its own. It is never active.</summary>
public sealed class DummyEventManager(EventType type) : EventManager(type, new(OvraManager.Holdout))
{
    public override bool ShouldShowEventCard => false;
}
