namespace Pictaro.Economy;

/// <summary>Reads the badges and frames of a record or profile. What is no badge, frame or known group is passed over.</summary>
public static class IconLists
{
    /// <summary>By type and category.</summary>
    public static Dictionary<BadgeType, Dictionary<string, List<BadgeIcon>>> ReadBadges(object? stored) =>
        ReadGroups<BadgeType, Dictionary<string, List<BadgeIcon>>>(stored, ReadCategories);

    public static Dictionary<FrameType, List<FrameIcon>> ReadFrames(object? stored) =>
        ReadGroups<FrameType, List<FrameIcon>>(stored, value => ReadIcons(value, "frame", (icon, duration) => new FrameIcon(icon, duration)));

    static Dictionary<string, List<BadgeIcon>> ReadCategories(object? stored) => (stored as JsonObject ?? [])
        .Select(category => (category.Key, Icons: ReadIcons(category.Value, "badge", (icon, duration) => new BadgeIcon(icon, duration))))
        .Where(category => category is { Key.Length: > 0, Icons.Count: > 0 })
        .ToDictionary(category => category.Key, category => category.Icons);

    static Dictionary<TType, TIcons> ReadGroups<TType, TIcons>(object? stored, Func<object?, TIcons> read)
        where TType : struct, Enum where TIcons : System.Collections.ICollection
    {
        var groups = new Dictionary<TType, TIcons>();
        foreach (var (name, value) in stored as JsonObject ?? [])
            if (Enum.TryParse<TType>(name, ignoreCase: true, out var type) && read(value) is { Count: > 0 } icons) groups[type] = icons;
        return groups;
    }

    static List<T> ReadIcons<T>(object? stored, string kind, Func<string, long, T> make) =>
    [
        .. from icon in (stored as List<object?> ?? []).OfType<JsonObject>()
           where icon.ContainsKey(kind + "Icon") && icon.ContainsKey(kind + "Duration")
           select make(Utils.GetStringOrDefault(icon, kind + "Icon"), Utils.GetLongOrDefault(icon, kind + "Duration")),
    ];
}
