using System.Globalization;

namespace Pictaro.Events;

// All events together: which there are, when one starts, and what the rest of the game asks of them.
public abstract partial class EventManager
{
    /// <summary>In the order in which they are checked.</summary>
    static readonly (EventType Type, OVRAExperimentName Experiment)[] EventTypeToExperimentNameMapping =
    [
        (EventType.SOLO_MODE, OVRAExperimentName.NEW_PX_VQM_EVENT_ON_OFF),
        (EventType.QUEST_EVENT, OVRAExperimentName.NEW_PX_QUEST_EVENT_ON_OFF),
    ];

    /// <summary>The home screen shows what it is given.</summary>
    public static event Action<EventReminder>? OnReminder;

    /// <summary>
    /// One for each type, the highest unlock level first. Empty until the player's records are there.
    /// </summary>
    public static IReadOnlyList<EventManager> AllEventManagers => State.Managers;

    public static bool HasPendingNotifications => AllEventManagers.Any(manager => manager.HasPendingNotification);

    public static bool HasAnyEventMilestoneProgress => AllEventManagers.Any(manager => manager.HasMilestoneProgress);

    public static bool IsAnyEventNotInHoldOut => AllEventManagers.Any(manager =>
        manager.variant.ToLowerInvariant() is not ("" or OvraManager.Holdout or OvraManager.Control));

    static LiveEvents State => Game.Get<LiveEvents>();

    static bool IsInGame => GameStateManager.Instance.CurrentState() is not (GameStateLoadingScreen or LoginState);

    public static EventManager? GetEventManagerFromType(EventType type) =>
        State.Managers.Find(manager => manager.eventType == type);

    /// <summary>Starts at most one event, and shows its message of the day. True if it did.</summary>
    public static bool CheckForEventInitialization(Action? motdClosed = null)
    {
        foreach (var (type, experiment) in EventTypeToExperimentNameMapping)
        {
            if (GetEventManagerFromType(type) is not { } registered) continue;
            // The server's clock may not have been known when it came from the record.
            registered.BeginIfActive();
            // A new one is announced only once, and waits until somebody can read that.
            if (Renewal.IsPlayerGone) continue;
            var assignment = OvraManager.Instance.GetExperimentResult(experiment);
            if (registered.OnEventExperimentLoaded(assignment) is not { } started) continue;
            SaveEventBlob();
            // He may be looking at the events, or at home, where only their dot tells of one that was announced before.
            GameStateManager.GetHomeScreenFromStack()?.EventsTabPage.Refresh();
            GameStateManager.OnIndicatorChange();
            if (!started.IsAnnounced) started.ShowEventMotdIfPresent(motdClosed);
            else if (motdClosed != null) WhenInGame(motdClosed);
            return true;
        }
        return false;
    }

    /// <summary>Events come round: asks for the window that holds now, and starts that run.</summary>
    public static async Task BeginNextRun(EventType type)
    {
        // One that is off comes with all others as soon as they have changed (Renewal).
        var isOn = OvraManager.Instance.GetExperimentResult(ExperimentOf(type)) != null;
        if (isOn && IsOfferOver(type))
            await OvraManager.Instance.LoadExperimentVariantsAsync(
                names: [OvraManager.GetExperimentName(ExperimentOf(type))]);
        // The player may have begun a turn meanwhile, and is told after it.
        if (GameStateManager.Instance.Current<GameStateHome>() && CheckForEventInitialization())
            RecommendedPlayerCacheManager.UpdateCarouselPlayerDocs();
    }

    /// <summary>Rewards the completed milestones, and ends with their last popup. False when there was none.</summary>
    public static async Task<bool> CheckForAllEventMilestoneProgress()
    {
        if (!HasAnyEventMilestoneProgress) return false;
        var hasGranted = false;
        foreach (var manager in AllEventManagers.ToArray()) hasGranted |= await manager.CheckForMilestoneProgress();
        return hasGranted;
    }

    /// <summary>Each is shown once, and goes away by itself: it waits until the player can read it.</summary>
    public static void CheckAndShowReminder() => Renewal.WhenPlayerIsThere(() =>
    {
        if (!GameStateManager.Instance.Current<GameStateHome>()) return;
        foreach (var (type, _) in EventTypeToExperimentNameMapping)
            if (GetEventManagerFromType(type)?.GetReminderData() is { } reminder)
                OnReminder?.Invoke(reminder);
    });

    public static void CheckAndShowAnyEventEndPopup()
    {
        foreach (var manager in AllEventManagers.ToArray()) manager.CheckAndShowEventEndPopup();
    }

    /// <summary>Now, or when the loading and login screens have made way for the game.</summary>
    public static void WhenInGame(Action action)
    {
        var frames = UpdateManager.Instance;
        if (IsInGame) action();
        else frames.OnUpdate += Arrive;

        void Arrive()
        {
            if (!IsInGame) return;
            frames.OnUpdate -= Arrive;
            action();
        }
    }

    /// <summary>The one place that knows the class of each type.</summary>
    static EventManager Construct(EventType type, EventRun run)
    {
        switch (type)
        {
            case EventType.SOLO_MODE: return new SoloEventManager(run);
            case EventType.QUEST_EVENT: return new QuestEventManager(run);
            default:
                Log<EventManager>.Error("{0} has no manager, and is never active.", type);
                return new DummyEventManager(type);
        }
    }

    /// <summary>A manager without a run, which is never active.</summary>
    static EventManager ConstructEvent(EventType type) =>
        Construct(type, new(VariantOf(type), UnlockLevel: type == EventType.QUEST_EVENT ? UnlockLevelOf(type) : 0));

    /// <summary>
    /// The experiment alone opens an event, here and on the server: also one that the player had begun when another
    /// level was enough.
    /// </summary>
    static int UnlockLevelOf(EventType type) =>
        int.TryParse(OvraManager.Instance.GetExperimentResult(ExperimentOf(type))?.Variables
            .GetValueOrDefault(UNLOCK_LEVEL), CultureInfo.InvariantCulture, out var level)
            ? level
            : type == EventType.QUEST_EVENT ? QuestEventManager.LEVEL_UNLOCK : 0;

    /// <summary>
    /// The window that the experiment named when it was loaded has closed since, or the experiment is off.
    /// </summary>
    protected static bool IsOfferOver(EventType type) =>
        OvraManager.Instance.GetExperimentResult(ExperimentOf(type)) is not { } assignment
        || RunOf(type, assignment) is { } offered && Now > offered.StartTime + offered.Duration;

    static OVRAExperimentName ExperimentOf(EventType type) =>
        EventTypeToExperimentNameMapping.First(entry => entry.Type == type).Experiment;

    static string VariantOf(EventType type) =>
        OvraManager.Instance.GetExperimentResult(ExperimentOf(type))?.Variant is { Length: > 0 } known
            ? known
            : OvraManager.Holdout;

    public static void AddEventManagerAndRemoveIfExisting(EventManager manager)
    {
        var managers = State.Managers;
        if (GetEventManagerFromType(manager.eventType) is { } replaced)
        {
            managers.Remove(replaced);
            replaced.Dispose();
        }
        managers.Insert(managers.Count(other => other.unlockLevel >= manager.unlockLevel), manager);
        manager.OnRegistered();
        manager.BeginIfActive();
    }

    /// <summary>The run that an experiment offers, if it names one.</summary>
    static EventRun? RunOf(EventType type, OVRAAssignmentResult assignment)
    {
        var variables = assignment.Variables;
        if (!variables.TryGetValue(START_TIME, out var startText)) return null;
        if (!variables.TryGetValue(DURATION, out var durationText)) return null;
        var invariant = CultureInfo.InvariantCulture;
        if (long.TryParse(startText, invariant, out var start) && long.TryParse(durationText, invariant, out var length))
        {
            var id = type == EventType.SOLO_MODE ? "VQM001" : $"{type.ToString().ToLowerInvariant()}_{start}";
            return new(assignment.Variant ?? "", id, start, length, UnlockLevelOf(type));
        }
        Log<EventManager>.Error("The window of {0} cannot be read.", type);
        return null;
    }

    /// <summary>Makes way for the run that the experiment offers, if this one is over and that one is on.</summary>
    EventManager? OnEventExperimentLoaded(OVRAAssignmentResult? assignment)
    {
        if (IsEventActive || HasEndFlowPending) return null;
        if (assignment == null || RunOf(type, assignment) is not { } offered) return null;
        var next = Construct(type, offered);
        if (!next.IsEventActive) return null;
        var isResumed = HandOver(next);
        if (!isResumed) next.OnEventActiveResourceLoad += next.EventActiveResourcesLoad;
        AddEventManagerAndRemoveIfExisting(next);
        if (isResumed) SaveEventBlob();
        return isResumed ? null : next;
    }

    /// <summary>
    /// Gives the next run what the player has done in it. The one from the record has counted as off for as long as its
    /// experiment was. False for a run that is new to him.
    /// </summary>
    protected virtual bool HandOver(EventManager next)
    {
        if (next.eventId != eventId || next.startTime != startTime) return false;
        next.MergeFrom(GetBlobSave());
        return true;
    }
}
