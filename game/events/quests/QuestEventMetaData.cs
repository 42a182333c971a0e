namespace Pictaro.Events;

/// <summary>What the player has seen and got in one week's quest.</summary>
public sealed class QuestEventMetaData
{
    const string MILESTONES_COUNT = "milestonesCount", INDICATOR_NEW_MILESTONE = "indicator";
    const string EVENT_END_FLOW_RUN = "eventEndFlow", COLOR_PACKS_GRANTED = "hasGotColorPacks";
    const string SEEN_NEW_COLORS = "hasSeenNewColors", FRAME_EXPIRED_STAT = "isFrameExpiredStat";
    const string GRANTED_MILESTONE = "grantedMilestone";

    public int MilestonesCount { get; init; }

    /// <summary>The number of the last milestone that the server has paid.</summary>
    public int GrantedMilestone { get; set; }

    /// <summary>A milestone has opened that the player has not looked at.</summary>
    public bool HasIndicatorToSeeForNewMilestone
    {
        get;
        set
        {
            field = value;
            HomeScreenManager.Instance.OnIndicatorChange?.Invoke();
        }
    }

    /// <summary>The end has been shown, and the server has booked it.</summary>
    public bool EventEndFlow { get; set; }
    public bool HasGotColorPacks { get; set; }
    public bool HasSeenNewColors { get; set; }
    public bool HasFrameExpiredStatFired { get; set; } = true;

    public static QuestEventMetaData Parse(JsonObject stored) => new()
    {
        MilestonesCount = Utils.GetIntOrDefault(stored, MILESTONES_COUNT),
        HasIndicatorToSeeForNewMilestone = Utils.GetBoolOrDefault(stored, INDICATOR_NEW_MILESTONE),
        EventEndFlow = Utils.GetBoolOrDefault(stored, EVENT_END_FLOW_RUN),
        HasGotColorPacks = Utils.GetBoolOrDefault(stored, COLOR_PACKS_GRANTED),
        HasSeenNewColors = Utils.GetBoolOrDefault(stored, SEEN_NEW_COLORS),
        HasFrameExpiredStatFired = Utils.GetBoolOrDefault(stored, FRAME_EXPIRED_STAT),
        GrantedMilestone = Utils.GetIntOrDefault(stored, GRANTED_MILESTONE),
    };

    public JsonObject GetBlobToSave() => new()
    {
        [MILESTONES_COUNT] = MilestonesCount,
        [INDICATOR_NEW_MILESTONE] = HasIndicatorToSeeForNewMilestone,
        [EVENT_END_FLOW_RUN] = EventEndFlow,
        [COLOR_PACKS_GRANTED] = HasGotColorPacks,
        [SEEN_NEW_COLORS] = HasSeenNewColors,
        [FRAME_EXPIRED_STAT] = HasFrameExpiredStatFired,
        [GRANTED_MILESTONE] = GrantedMilestone,
    };
}
