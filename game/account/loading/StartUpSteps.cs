namespace Pictaro.Account;

/// <summary>
/// What gets ready once the player's records are there, from top to bottom: several build on those before them. Those still to come
/// stand in their places.
/// </summary>
static class StartUpSteps
{
    public static readonly Action[] All =
    [
        () => VFXManager.Instance.PlayLoopingSound(VFXManager.LoadingMusic, AudioSourceType.Loading),
        () => Game.Cvk.Preferences.SetBool("logged_out", false),
        () => FinderManager.Instance.InitializeForReloadOnAppResume(),
        () => LocalNotificationManager.Instance.Initialize(),
        // ComplianceManager.LoadOVRAData
        // RegionalAgeGateManager.LoadOVRAData
        // the terms, "GDPRWelcome" or "GDPRWelcomeBack", else the age gate
        () => StoreManager.Instance.Initialize(),
        () => LootBoxManager.Instance.Initialize(),
        () => WordLevelManager.Instance.Initialize(),
        () => WordManager.Instance.InitializeWords(),
        // After the levels: the network may answer in the very next frame, and the banner goes by the player's level.
        () => AdManager.Instance.Initialize(),
        () => ArtBookManager.Instance.Initialize(),
        () => FinderManager.Instance.CheckForFinderAndSecureBlobSync(),
        () => FinderManager.Instance.UpdateSelfProgress(saveDoc: false),
        () => PlayerTitleManager.Instance.InitializePlayerTitleData(),
        () => BotManager.Instance.Initialize(),
        () => QuickMatchManager.Instance.Initialize(),
        () => LocalNotificationManager.Instance.OnApplicationStarted(),
        () => AutoStartManager.Instance.Initialize(),
        () => PlayerProfileManager.Instance.Initialize(),
        () => PlayerRecommendationManager.Instance.Initialize(),
        () => HomeScreenManager.Instance.Initialize(),
        () => OvraMatchMakingManager.Instance.Initialize(),
        // ComplianceManager.Init
        () => EngagementTracker.Instance.RestoreFromBlobData(PlayerManager.Instance.RollingAverageData),
        () => RecommendedPlayerCacheManager.Instance.Initialize(),
        () => RewardManager.Instance.Initialize(),
        () => SessionManager.Instance.Initialise(),
        () => FTUEManager.Instance.Initialize(),
        EventManager.Initialize,
        GameAssignmentHandler.FollowUpOnAssignedGames,
        () => IDFAManager.Instance.ShowIDFASystemPromptIfApplicable(),
        // ComplianceManager.SetCCPAOptOutFlag
        () => GameConstants.PlaybackFFSpeed = PlaybackSpeeds.MEDIUM,
        () => FinderManager.Instance.ResaveFinderDoc(),
        () => FriendManager.Instance.DeleteGamesWithBlockedPlayers().LogIfAnyErrors(Log<FriendManager>.Instance, "DeleteGamesWithBlockedPlayers"),
    ];
}
