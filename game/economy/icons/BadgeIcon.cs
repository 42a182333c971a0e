namespace Pictaro.Economy;

public enum BadgeType { ART_BOOK, QUEST_EVENT, SOLO_MODE }

/// <summary>A badge that a player has earned, by the name of its picture. It runs out at a time in seconds, or never at -1.</summary>
public sealed record BadgeIcon(string Icon, long Duration);

/// <summary>The order differs from that of the badges.</summary>
public enum FrameType { QUEST_EVENT, ART_BOOK, SOLO_MODE }

/// <summary>The same for a frame around the player's picture.</summary>
public sealed record FrameIcon(string Icon, long Duration);
