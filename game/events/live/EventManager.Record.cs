namespace Pictaro.Events;

/// <summary>A colour pack that an event grants, and the time from which everybody may buy it.</summary>
public sealed record GrantedColorPack(string PackId, long AvailableEpoch);

// The events in the player's events record.
public abstract partial class EventManager
{
    const string PackId = "packId", AvailableEpoch = "availableEpoch";

    public static Dictionary<EventType, object> AllEventStatsData => State.Stats;
    public static Dictionary<EventType, List<GrantedColorPack>> AllEventColorPacksMapping => State.ColorPacks;

    /// <summary>
    /// Brings the events back from the record. That waits until all else is loaded: without the player's level and the
    /// experiments a running event would count as off, and start anew.
    /// </summary>
    public static void Initialize()
    {
        var record = PlayerManager.Instance.EventsBlob.Data;
        State.Clear();
        MergeAllEventColorPackSaves(record);
        MergeAllEventBlobSaves(record);
        MergeAllEventStatSaves(record);
        foreach (var type in Enum.GetValues<EventType>())
            if (GetEventManagerFromType(type) == null)
                AddEventManagerAndRemoveIfExisting(ConstructEvent(type));
    }

    /// <summary>What is stored now, perhaps by another computer. An error when the server does not say.</summary>
    public static Task<EventsBlob> LoadStored() => NetworkManager.Instance.AskUntilAnswered(
        () => BlobManager.LoadEventListBlob(PlayerManager.Instance.EventsBlob.Owner, create: false),
        record => !record.HasError);

    /// <summary>
    /// Goes on with what is stored now, in the middle of a riddle. False when that has another one, or something here
    /// is not saved yet.
    /// </summary>
    public static bool Follow(EventsBlob stored)
    {
        if (!State.IsSaved || !SoloEventManager.HasSameRiddle(stored.Data)) return false;
        PlayerManager.Instance.EventsBlob = stored;
        Initialize();
        return true;
    }

    /// <summary>Stores all events, and tries until it has.</summary>
    public static void SaveEventBlob() => WhenInGame(() => State.Save());

    /// <summary>The same for an action whose server reads the record. False when it is not stored yet.</summary>
    public static Task<bool> SaveEventBlobAndWait() => State.Save();

    /// <summary>Before it is saved. Events that only a newer version of the game knows stay as they are.</summary>
    public static void WriteTo(EventsData record)
    {
        record.eventsBlobSave = WithOthers(GetAllEventBlobSaves(), record.eventsBlobSave);
        record.eventsStats = WithOthers(GetAllEventStats(), record.eventsStats);
        record.eventsColorPacks = WithOthers(GetAllEventColorPacksBlobSaves(), record.eventsColorPacks);

        static JsonObject WithOthers(JsonObject events, JsonObject stored)
        {
            foreach (var (name, entry) in stored)
                if (!Enum.TryParse<EventType>(name, ignoreCase: true, out _)) events[name] = entry;
            return events;
        }
    }

    public static JsonObject GetAllEventBlobSaves() =>
        AllEventManagers.ToDictionary(manager => manager.eventType.ToString(),
            object? (manager) => manager.GetBlobSave());

    public static JsonObject GetAllEventStats() =>
        AllEventStatsData.ToDictionary(entry => entry.Key.ToString(), object? (entry) => entry.Value);

    public static JsonObject GetAllEventColorPacksBlobSaves() => AllEventColorPacksMapping.ToDictionary(
        entry => entry.Key.ToString(),
        object? (entry) => entry.Value.ConvertAll(GetEventColorPackBlobToSave));

    static JsonObject GetEventColorPackBlobToSave(GrantedColorPack pack) =>
        new() { [PackId] = pack.PackId, [AvailableEpoch] = pack.AvailableEpoch };

    static void MergeAllEventBlobSaves(EventsData record)
    {
        foreach (var (type, value) in ByType(record.eventsBlobSave))
        {
            if (value is not JsonObject entry || !new[] { EVENT_ID, START_TIME, DURATION }.All(entry.ContainsKey))
                continue;
            var manager = Construct(type, MergeEventData(type, entry));
            manager.MergeFrom(entry);
            AddEventManagerAndRemoveIfExisting(manager);
        }
    }

    static EventRun MergeEventData(EventType type, JsonObject entry) => new(
        VariantOf(type),
        Utils.GetStringOrDefault(entry, EVENT_ID),
        Utils.GetLongOrDefault(entry, START_TIME),
        Utils.GetLongOrDefault(entry, DURATION),
        UnlockLevelOf(type));

    static void MergeAllEventStatSaves(EventsData record)
    {
        foreach (var (type, value) in ByType(record.eventsStats))
        {
            if (GetEventManagerFromType(type) != null) continue;
            var manager = ConstructEvent(type);
            AddEventManagerAndRemoveIfExisting(manager);
            AllEventStatsData[type] = manager.MergeFromEventStat(value);
        }
    }

    static void MergeAllEventColorPackSaves(EventsData record)
    {
        foreach (var (type, value) in ByType(record.eventsColorPacks))
            AllEventColorPacksMapping[type] = MergeFromEventColorPacks(value);
    }

    static List<GrantedColorPack> MergeFromEventColorPacks(object? packs) =>
    [
        .. (packs as List<object?> ?? []).OfType<JsonObject>()
            .Where(pack => pack.ContainsKey(PackId) && pack.ContainsKey(AvailableEpoch))
            .Select(pack => new GrantedColorPack(Utils.GetStringOrDefault(pack, PackId),
                Utils.GetLongOrDefault(pack, AvailableEpoch))),
    ];

    /// <summary>Keys that name no event are passed over.</summary>
    static IEnumerable<(EventType Type, object? Value)> ByType(JsonObject entries) =>
        from entry in entries
        from type in Enum.GetValues<EventType>()
        where entry.Key.Equals(type.ToString(), StringComparison.OrdinalIgnoreCase)
        select (type, entry.Value);
}
