namespace Pictaro.Economy;

public enum BadgeType { ART_BOOK, QUEST_EVENT, SOLO_MODE }

/// <summary>A badge that a player has earned, by the name of its picture. It runs out at a time in seconds.</summary>
public sealed record BadgeIcon(string Icon, long Duration = BadgeIcon.ForEver)
{
    public const long ForEver = -1;

    public bool IsValid => Duration == ForEver || Duration >= SessionManager.ServerTime;
}

/// <summary>A group of badges, as the profile lists it.</summary>
public sealed record GenericBadgeCategoryInfo(string CategoryName);

/// <summary>The order differs from that of the badges.</summary>
public enum FrameType { QUEST_EVENT, ART_BOOK, SOLO_MODE }

/// <summary>A frame around the player's picture. It runs out as a badge does.</summary>
public sealed record FrameIcon(string Icon, long Duration = BadgeIcon.ForEver)
{
    /// <summary>The duration of a frame that is listed, but still to be earned.</summary>
    public const long NotHeld = long.MinValue;

    public bool IsValid => Icon != "" && (Duration == BadgeIcon.ForEver || Duration >= SessionManager.ServerTime);

    public long GetTimeLeftForFrameExpiry() =>
        SessionManager.ServerTime is > 0 and var now && Duration > now ? Duration - now : 0;

    public string GetTimeLeftForFrameExpiryAsString() =>
        Utils.SecondsAsFormattedString(GetTimeLeftForFrameExpiry(), 2, "dhms%");
}

/// <summary>The badge or frame that a player wears, and the kind of thing it was won for.</summary>
public sealed record ShownIcon<TType>(TType Type, string Icon) where TType : struct, Enum;
