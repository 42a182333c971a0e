/*
 * Holds the ordered work that turns loaded player records into a running game.
 * LoadingController.Begin walks through the list and moves on to the next frame when the time for
 * the current one is used up. A step that throws ends the walk and makes the controller start the
 * game anew. Tasks started here are not awaited, so later steps cannot rely on their being
 * finished.
 */
namespace Pictaro.Account;

/// <summary>
/// What gets ready once the player's records are there, from top to bottom: several build on those before them.
/// </summary>
static class StartUpSteps
{
    /// <summary>
    /// Begin can pause only between entries, so one long step holds up its frame. With its limit of
    /// 4 ms, steps of 3, 2 and 1 ms run as two in the first frame and the third in the next. The
    /// array is static and is walked again after each reload that gets this far, so a step has to
    /// bear being repeated.
    /// </summary>
    public static readonly Action[] All =
    [
        () => VFXManager.Instance.PlayLoopingSound(VFXManager.LoadingMusic, AudioSourceType.Loading),
        () => Game.Cvk.Preferences.SetBool(AuthenticationUtil.LoggedOut, false),
        () => FinderManager.Instance.InitializeForReloadOnAppResume(),
        () => LocalNotificationManager.Instance.Initialize(),
        SetLoginPopupThresholds,
        () => ComplianceManager.Instance.LoadOVRAData(),
        () => RegionalAgeGateManager.Instance.LoadOVRAData(),
        () => ComplianceManager.Instance.AskForConsent()
            .LogIfAnyErrors(Log<ComplianceManager>.Instance, "AskForConsent"),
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
        () => _ = ComplianceManager.Instance.Init(),
        () => EngagementTracker.Instance.RestoreFromBlobData(PlayerManager.Instance.RollingAverageData),
        () => RecommendedPlayerCacheManager.Instance.Initialize(),
        () => RewardManager.Instance.Initialize(),
        () => SessionManager.Instance.Initialise(),
        () => FTUEManager.Instance.Initialize(),
        EventManager.Initialize,
        GameAssignmentHandler.FollowUpOnAssignedGames,
        () => ErrandManager.Instance.TakeUp(),
        () => IDFAManager.Instance.ShowIDFASystemPromptIfApplicable(),
        () => ComplianceManager.Instance.SetCCPAOptOutFlag(PlayerManager.Instance.CCPAStatus),
        () => GameConstants.PlaybackFFSpeed = PlaybackSpeeds.MEDIUM,
        () => FinderManager.Instance.ResaveFinderDoc(),
        () => FriendManager.Instance.DeleteGamesWithBlockedPlayers()
            .LogIfAnyErrors(Log<FriendManager>.Instance, "DeleteGamesWithBlockedPlayers"),
    ];

    /// <summary>
    /// The thresholds are set only inside the callback, so a step further down should not count on
    /// their being there.
    /// </summary>
    static void SetLoginPopupThresholds() =>
        OvraManager.Instance.UseResult(OVRAExperimentName.NEW_PX_LOGIN_POPUP, result =>
        {
            // Parsing comes before both assignments: if it throws, the two old thresholds stay as
            // they were.
            var popup = NewPXLoginCardPopupParams.ParseFromOVRA(result.Variables);
            SessionManager.Instance.thresholdSessionTimeForFbLoginCheck = popup.sessionTimeGap;
            SessionManager.Instance.thresholdForSessionLoginCount = popup.sessionGap;
        });
}
