namespace Pictaro.Events;

// The colours that an event gives away, and that the shop sells after it.
public abstract partial class EventManager
{
    static EventColorPacks Packs => StoreManager.Instance.EventPacks;

    /// <summary>
    /// The shop has the pack from this time on. One that is on sale stays so: where one run follows the other, its time
    /// would never come.
    /// </summary>
    public static void GrantColorPacksOfEvent(EventType type, string? packId, long timerToDisplay,
        Action? callback = null)
    {
        if (string.IsNullOrEmpty(packId)) return;
        var from = IsProductAvailableToDisplay(packId) ? GetAvailableTimerForProduct(packId) : timerToDisplay;
        AllEventColorPacksMapping.TryAdd(type, []);
        AllEventColorPacksMapping[type].RemoveAll(pack => pack.PackId == packId);
        AllEventColorPacksMapping[type].Add(new(packId, from));
        SaveEventBlob();
        callback?.Invoke();
    }

    /// <summary>-1 for a pack of no event that the player has begun.</summary>
    public static long GetAvailableTimerForProduct(string productId) => AllEventColorPacksMapping.Values
        .SelectMany(packs => packs)
        .FirstOrDefault(pack => pack.PackId == productId)?.AvailableEpoch ?? -1;

    public static bool IsProductAvailableToDisplay(string productId) =>
        GetAvailableTimerForProduct(productId) is > 0 and var from
        && SessionManager.ServerTime >= Math.Max(from, Packs.Find(productId)?.AvailableForPurchase ?? 0);

    /// <summary>Those of its last pack.</summary>
    public static bool HasPlayerAllColorsOfEvent(EventType type) =>
        Packs.GetEventColorPacksOfEvent(type.ToString()) is [.., { ColorProduct.ColorList: { Count: > 0 } colors }]
        && !colors.Except(PlayerManager.Instance.ColorList).Any();

    public static bool HasNewColorToastToShow() =>
        AllEventManagers.Any(manager => HasNewColorToastToShowBasedOnEventType(manager.eventType));

    public static bool HasNewColorToastToShowBasedOnEventType(EventType type) =>
        HasPlayerAllColorsOfEvent(type) && GetEventManagerFromType(type) is { HasUnseenColors: true };

    public static void SeenNewColorToast()
    {
        foreach (var manager in AllEventManagers) SeenNewColorToastBasedOnEventType(manager.eventType);
    }

    public static void SeenNewColorToastBasedOnEventType(EventType type) =>
        GetEventManagerFromType(type)?.SeeNewColors();

    /// <summary>An event that remembers whether the player was told of its colours says so here.</summary>
    protected virtual bool HasUnseenColors => true;

    protected virtual void SeeNewColors() { }
}
