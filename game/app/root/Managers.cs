/*
 * Lists how each manager is made and when it is taken down, in two tables that hold only recipes.
 * Nothing is constructed until a place's Make is called. The entries of the first table must not
 * touch Game.Cvk. Those of the second may, and a factory with a parameter reads Game.Cvk when it
 * runs, not when the table is filled. The numbers form one sequence across both tables:
 * ComplianceManager with 48 goes after ErrandManager with 47, though they stand in different
 * tables. Never is int.MaxValue and stands for no place in that sequence.
 */
using static Pictaro.App.ManagerPlace;

namespace Pictaro.App;

/// <summary>
/// Every manager of the game, made from top to bottom. The number is its place when all are taken down, lowest first;
/// without one it is only let go of. A manager may use those above it in its constructor, and all others later.
/// </summary>
static class Managers
{
    /// <summary>These know nothing of the kit's packages, which do not exist yet.</summary>
    public static readonly ManagerPlace[] BeforePackages =
    [
        Plain(47, () => new ErrandManager()),
        Plain(40, () => new UIManager()),
        Plain(39, () => new PlayerProfileManager()),
        Plain(38, () => new GameStateManager()),
        Plain(37, () => new GameManager()),
        Plain(36, () => new WordManager()),
        Plain(35, () => new StoreManager()),
        Plain(34, () => new WordLevelManager()),
        Plain(33, () => new QuickMatchManager()),
        Plain(Never, () => new GameAssignmentHandler()),
        Plain(46, () => new ArtBookManager()),
        Plain(Never, () => new AutoStartManager()),
        Plain(32, () => new BotManager()),
        Plain(30, () => new RewardManager()),
        Plain(29, () => new LootBoxManager()),
        OnObject<AdManager>(0, "AdManager"),
        OnObject<VFXManager>(27, "VFXManager"),
        Plain(28, () => new FTUEManager()),
        Plain(26, () => new PlayerTitleManager()),
        Plain(24, () => new FrameManager()),
        Plain(25, () => new BadgeManager()),
        Plain(23, () => new CvTrackManager()),
        Plain(22, () => new UAManager()),
        OnObject<UpdateManager>(21, "UpdateManager"),
        OnObject<DelayRoutineManager>(20, "DelayRoutineManager"),
        OnObject<PeriodicUpdate>(Never, "PeriodicUpdate"),
        Plain(Never, () => new AuthenticationUtil()),
        Plain(19, () => new SessionManager()),
    ];

    /// <summary>
    /// Order counts here: BlobManager takes LambdaService.Instance in its factory, so LambdaService
    /// has to stand above it. LocaleFormatter comes last and reads the translator and the locale
    /// selector out of the localisation package at the moment it is made, so both have to be there
    /// by then. A new manager needs a number that fits the taking down as well as a row that fits
    /// the making: PushNotifManager is made among the single digits but goes at 31, after
    /// RewardManager with 30.
    /// </summary>
    public static readonly ManagerPlace[] WithPackages =
    [
        Plain(18, cvk => new AnalyticsManager(cvk.Analytics)),
        Plain(17, cvk => new OvraManager(cvk.Ovra)),
        Plain(Never, () => new RegionalAgeGateManager()),
        Plain(48, () => new ComplianceManager()),
        Plain(16, cvk => new LambdaService(cvk.ServiceClient)),
        Plain(15, cvk => new PlayerManager(cvk.ServiceClient)),
        Plain(14, () => new InboxManager()),
        Plain(13, () => new GameListManager()),
        Plain(Never, () => new FriendManager()),
        Plain(12, cvk => new BlobManager(cvk.Storage, LambdaService.Instance)),
        Plain(11, () => new FinderManager()),
        Plain(10, cvk => new ConversationManager(cvk.Conversation)),
        Plain(9, cvk => new LocalizationManager(cvk.Localization)),
        Plain(8, cvk => new LocalNotificationManager(cvk.NotificationPackageManager, cvk.Preferences)),
        Plain(31, cvk => new PushNotifManager(cvk)),
        Plain(7, _ => new NetworkManager()),
        Plain(6, () => new PlayerRecommendationManager()),
        Plain(5, () => new OvraMatchMakingManager()),
        Plain(4, () => new RecommendedPlayerCacheManager()),
        Plain(41, () => new HomeScreenManager()),
        Plain(42, () => new DynamicPopupManager()),
        Plain(43, () => new MilestoneManager(Random.Shared)),
        Plain(44, () => new BucketTaskManager()),
        Plain(3, () => new EngagementTracker()),
        Plain(0, () => new LiveEvents()),
        Plain(2, () => new SoloGameManager()),
        Plain(1, () => new AIManager()),
        Plain(45, cvk => new LocaleFormatter(cvk.Localization.Translator!, cvk.Localization.LocaleSelector!)),
    ];
}
