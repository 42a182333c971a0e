/*
 * Turns stored JSON into maps of badges and frames and back again, and does the same for the one
 * badge or frame that is worn. Reading goes through ReadGroups, which checks the type names and
 * leaves the contents to a delegate; writing goes through WriteGroups, which the badges nest
 * twice, by type and by category. Both directions build their field names from the same kind
 * prefix, so "badge" gives "badgeIcon" and "badgeDuration". The class holds no state.
 */
namespace Pictaro.Economy;

/// <summary>
/// The badges and frames of a record or profile. Types are stored by name, for the two enumerations number them
/// differently. What is no badge, frame or known type is passed over.
/// </summary>
public static class IconLists
{
    const string Badge = "badge", Frame = "frame";

    public static BadgeMapping ParseBadgeIconsOfType(object? stored) =>
        ReadGroups<BadgeType, Dictionary<string, List<BadgeIcon>>>(stored, ReadCategories);

    public static FrameMapping ParseFrameIconsOfEvents(object? stored) => ReadGroups<FrameType, List<FrameIcon>>(
        stored, value => ReadIcons(value, Frame, (icon, duration) => new FrameIcon(icon, duration)));

    public static ShownIcon<BadgeType>? ParseBadgeSelected(object? stored) => ReadSelected<BadgeType>(stored, Badge);

    public static ShownIcon<FrameType>? ParseFrameSelected(object? stored) => ReadSelected<FrameType>(stored, Frame);

    /// <summary>None when there is nothing to store; so with the next three.</summary>
    public static JsonObject? GetBlobSaveObject(BadgeMapping badges) =>
        WriteGroups(badges.Where(type => type.Value.Count > 0), categories => WriteGroups(
            categories.Where(category => category.Value.Count > 0),
            icons => icons.ConvertAll(badge => GetBlobSaveDict(Badge, badge.Icon, badge.Duration))));

    /// <summary>
    /// A frame type with an empty list keeps its name with a null value, whereas a badge type
    /// without categories is left out. The result is null only when the map has no types.
    /// </summary>
    public static JsonObject? GetBlobSaveObject(FrameMapping frames) => WriteGroups(frames,
        icons => icons.Count == 0
            ? null
            : icons.ConvertAll(frame => GetBlobSaveDict(Frame, frame.Icon, frame.Duration)));

    public static JsonObject? GetBadgeSelectedBlobSave(ShownIcon<BadgeType>? shown) => WriteSelected(shown, Badge);

    public static JsonObject? GetFrameSelectedBlobSave(ShownIcon<FrameType>? shown) => WriteSelected(shown, Frame);

    /// <summary>
    /// Needs both fields: an empty icon or a type name that TypeOf rejects gives null, as if
    /// nothing were worn.
    /// </summary>
    static ShownIcon<TType>? ReadSelected<TType>(object? stored, string kind) where TType : struct, Enum
    {
        var json = stored as JsonObject;
        var icon = Utils.GetStringOrDefault(json, kind + "Icon");
        return icon != "" && TypeOf<TType>(Utils.GetStringOrDefault(json, kind + "Type")) is { } type
            ? new(type, icon)
            : null;
    }

    static JsonObject? WriteSelected<TType>(ShownIcon<TType>? shown, string kind) where TType : struct, Enum =>
        shown == null ? null : new() { [kind + "Type"] = shown.Type.ToString(), [kind + "Icon"] = shown.Icon };

    /// <summary>
    /// Typed as object so that ConvertAll yields a list of objects, the form in which the groups
    /// are written.
    /// </summary>
    static object? GetBlobSaveDict(string kind, string icon, long duration) =>
        new JsonObject { [kind + "Icon"] = icon, [kind + "Duration"] = duration };

    /// <summary>
    /// An empty sequence gives null, but a null that the delegate returns stays as the value of its
    /// group. Keys are written as text, and two with the same text would make ToDictionary throw.
    /// </summary>
    static JsonObject? WriteGroups<TKey, TGroup>(
        IEnumerable<KeyValuePair<TKey, TGroup>> groups, Func<TGroup, object?> write)
    {
        var json = groups.ToDictionary(group => $"{group.Key}", group => write(group.Value));
        return json.Count > 0 ? json : null;
    }

    /// <summary>
    /// TryParse also accepts digits, so "99" would parse even if no member had that number;
    /// IsDefined turns such values away. Case does not matter, and an empty name fails to parse.
    /// </summary>
    static TType? TypeOf<TType>(string name) where TType : struct, Enum =>
        Enum.TryParse<TType>(name, ignoreCase: true, out var type) && Enum.IsDefined(type) ? type : null;

    /// <summary>
    /// Category names are kept as they are stored, for unlike types they are not checked against an
    /// enumeration. A category without a name or without a readable icon is dropped.
    /// </summary>
    static Dictionary<string, List<BadgeIcon>> ReadCategories(object? stored) => (stored as JsonObject ?? [])
        .Select(category => (category.Key, Icons: ReadBadgeIcons(category.Value)))
        .Where(category => category is { Key.Length: > 0, Icons.Count: > 0 })
        .ToDictionary(category => category.Key, category => category.Icons);

    static List<BadgeIcon> ReadBadgeIcons(object? stored) =>
        ReadIcons(stored, Badge, (icon, duration) => new BadgeIcon(icon, duration));

    /// <summary>
    /// The ICollection constraint lets the same Count test work for lists and dictionaries. As case
    /// is ignored, "art_book" and "ART_BOOK" are one type; assigning by index lets the later one
    /// win, where Add would throw.
    /// </summary>
    static Dictionary<TType, TIcons> ReadGroups<TType, TIcons>(object? stored, Func<object?, TIcons> read)
        where TType : struct, Enum where TIcons : System.Collections.ICollection
    {
        var groups = new Dictionary<TType, TIcons>();
        foreach (var (name, value) in stored as JsonObject ?? [])
            if (TypeOf<TType>(name) is { } type && read(value) is { Count: > 0 } icons) groups[type] = icons;
        return groups;
    }

    /// <summary>
    /// An entry must have both fields to count, so an icon stored without a duration is left out
    /// and not given a default one.
    /// </summary>
    static List<T> ReadIcons<T>(object? stored, string kind, Func<string, long, T> make) =>
    [
        .. from icon in DataFile.Objects(stored)
           where icon.ContainsKey(kind + "Icon") && icon.ContainsKey(kind + "Duration")
           select make(Utils.GetStringOrDefault(icon, kind + "Icon"), Utils.GetLongOrDefault(icon, kind + "Duration")),
    ];
}
