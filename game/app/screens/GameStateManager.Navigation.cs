namespace Pictaro.App;

/// <summary>The pages of the home screen that others lead back to.</summary>
public enum SCREEN_TYPE { NONE, FRIENDS_TAB, EVENTS_TAB, ARTBOOK_TAB }

/// <summary>The ways to the common screens.</summary>
public sealed partial class GameStateManager
{
    /// <summary>
    /// Back to the main page of the home screen, or to a new one when there is none below. Whoever only closes what lay
    /// over another page finds that again.
    /// </summary>
    public static void Home(GameStateHomeContext? context = null, bool isFromLoadingScreen = false,
        bool checkForPopups = false)
    {
        var states = Instance;
        if (ForceUpdateManager.CheckForForceUpgrade() || PlayerManager.Instance.CheckForAccountSuspension()) return;
        if (states.Contains<GameStateHome>())
        {
            if (!states.Current<GameStateHome>()) GetHomeScreenFromStack()?.GoToMainTab();
            states.PopUntil<GameStateHome>();
        }
        else
            states.Add<GameStateHome, GameStateHomeContext>(
                context ?? new() { isFromLoadingScreen = isFromLoadingScreen });
        if (!checkForPopups) return;
        DynamicPopupManager.Instance.CheckAndShowDynamicPopup();
        EventManager.CheckAndShowReminder();
        EventManager.CheckAndShowAnyEventEndPopup();
    }

    /// <summary>On to the next step of the turn in this game.</summary>
    public static void ShowGameLoadingScreen(string gameId, string opponentName) =>
        Instance.Add<LoadGameLoadingState, LoadGameLoadingScreenContext>(
            new() { GameId = gameId, OpponentName = opponentName });

    /// <summary>The flags say where its list of badges and frames opens.</summary>
    public static void GoToProfile(ProfileData profileData, bool hasFramesToShow = false,
        bool hasBadgeCategoryToShow = false,
        BadgeType badgeType = BadgeType.ART_BOOK, string badgeCategory = "") => GoToProfile(new ProfileModel
        {
            ProfileData = profileData,
            ScreenType = GetCurrentScreenTypeFromHome(),
            HasFramesToShow = hasFramesToShow,
            HasBadgeCategoryToShow = hasBadgeCategoryToShow,
            BadgeTypeToShow = badgeType,
            BadgeCategory = badgeCategory,
        });

    /// <summary>From a guess, whose drawing can be reported there.</summary>
    public static void GoToProfile(ProfileData profileData, BlobId? currentDrawing) =>
        GoToProfile(new ProfileModel { ProfileData = profileData, CurrentDrawing = currentDrawing });

    public static void GoToProfileOf(long playerId) =>
        GoToProfile(PlayerProfileManager.Instance.GetPlayerProfileData(playerId));

    /// <summary>In place of the one that is open, with what has changed.</summary>
    public static void ShowProfileAgain()
    {
        if (Instance.CurrentState() is not GameStateProfile open) return;
        var model = open.Context.Model;
        Instance.Pop(activateNextState: false);
        GoToProfile(model);
    }

    static void GoToProfile(ProfileModel model) =>
        Instance.Add<GameStateProfile, ProfileContext>(new() { Model = model });

    /// <summary>Whoever is there already is only led to the section.</summary>
    public static void GoToShop(StoreProductType targetSectionType, Action? onCloseCallback = null)
    {
        if (StoreManager.Instance.OpenMenu is { } open) open.OnShortcutClicked(targetSectionType);
        else
            Instance.Add<GameStateShop, ShopModel>(
                new() { TargetSectionType = targetSectionType, OnCloseCallback = onCloseCallback });
    }

    public static void GoToSettingScreen() => Instance.Add<GameStateSetting, GameStateContextBase>(new());

    public static void GoToAccountScreen() => Instance.Add<GameStateAccount, GameStateContextBase>(new());

    /// <summary>Without a prompt the address is attached to the account.</summary>
    public static void GoToCorvaneEmailSignUpScreen(CorvaneAccountLoginFlow? loginFlowBase = null) =>
        Instance.Add<GameStateCorvaneEmail, CorvaneEmailContext>(new() { corvaneAccountLoginFlowBase = loginFlowBase });

    public static void GoToCorvaneEmailAuthCode(CorvaneAccountAuthCodeFlow authCodeFlowBase) =>
        Instance.Add<GameStateCorvaneEmailAuthCode, CorvaneEmailAuthCodeContext>(
            new() { corvaneAccountAuthCodeFlowBase = authCodeFlowBase });

    /// <summary>
    /// The page that is open now, to come back to. The events do not count: what is opened from them closes over them.
    /// </summary>
    public static SCREEN_TYPE GetCurrentScreenType() =>
        GetCurrentScreenTypeFromGameStateHome(Instance.CurrentState() as GameStateHome);

    public static SCREEN_TYPE GetCurrentScreenTypeFromGameStateHome(GameStateHome? state) =>
        state?.ViewController?.View.Selected switch
        {
            TabPageIndex.FRIENDS => SCREEN_TYPE.FRIENDS_TAB,
            TabPageIndex.ARTBOOK => SCREEN_TYPE.ARTBOOK_TAB,
            _ => SCREEN_TYPE.NONE,
        };

    public static SCREEN_TYPE GetCurrentScreenTypeFromHome() => GetCurrentScreenType();

    /// <summary>Home, and there to this page.</summary>
    public static void TransitionBasedOnScreenType(SCREEN_TYPE screenType, bool checkForPopups = false)
    {
        if (GetToHomeScreen(checkForPopups && screenType == SCREEN_TYPE.NONE) is not { } home) return;
        if (screenType == SCREEN_TYPE.FRIENDS_TAB) home.GoToFriendsTab();
        else if (screenType == SCREEN_TYPE.EVENTS_TAB) home.GoToEventsTab();
        else if (screenType == SCREEN_TYPE.ARTBOOK_TAB) home.GoToArtBookTab();
        else home.GoToMainTab();
    }

    /// <summary>
    /// The way back from a screen that was opened on this page. The page is found as it was left, with what was searched
    /// there.
    /// </summary>
    public static void GoBackTo(SCREEN_TYPE screenType)
    {
        var below = GetCurrentScreenTypeFromGameStateHome(Instance.gameStates.ElementAtOrDefault(1) as GameStateHome);
        if (screenType != SCREEN_TYPE.NONE && screenType == below) Instance.Pop();
        else TransitionBasedOnScreenType(screenType, checkForPopups: true);
    }

    /// <summary>The player has come by the notice of a game that was started for him.</summary>
    public static bool PossibleDeepLinkFlow =>
        LocalNotificationManager.Instance.ClickedLNID == LocalNotificationID.DX_AUTOSTART_LN;

    /// <summary>The events may have news, or none any more.</summary>
    public static void OnIndicatorChange() => GetHomeScreenFromStack()?.HandleIndicators();

    public static void OnNewColorPackAddedForDisplay() => GetHomeScreenFromStack()?.RefreshShop();

    /// <summary>From the home screen into an event, as if its card had been pressed.</summary>
    public static void DirectTransitionEventType(EventType eventType)
    {
        if (GetHomeScreenFromStack() is not { } home) return;
        home.GoToEventsTab();
        home.EventsTabPage.PressCard(eventType);
    }

    /// <summary>None when the way home is closed.</summary>
    public static HomeScreen? GetToHomeScreen(bool checkForPopups = false)
    {
        Home(checkForPopups: checkForPopups);
        return (Instance.CurrentState() as GameStateHome)?.ViewController?.View.Alive();
    }

    /// <summary>Also while other screens cover it.</summary>
    public static HomeScreen? GetHomeScreenFromStack() =>
        Instance.gameStates.OfType<GameStateHome>().FirstOrDefault(state => state.ViewController != null)
            ?.ViewController!.View.Alive();
}
