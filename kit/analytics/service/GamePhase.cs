namespace Corvane.Analytics;

/// <summary>Where the player is. The names travel to the service.</summary>
public enum GamePhase
{
    InGame,
    InMainMenu,
    InLevelSelection,
    InLoading,
    InDialog,
    InCoreLoop,
    InAppStartLoading,
    InAppResumeLoading,
    InStoreDialog,
    InChatDialog,
    InTradeDialog,
    InLeagueDialog,
    InLeaderboardDialog,
    InMatchmakingDialog,
    InEndOfGameDialog,
    InPvPLoop,
}
