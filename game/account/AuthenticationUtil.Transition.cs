namespace Pictaro.Account;

// From the loading screen to the home screen, or to the choice of how to sign in.
public sealed partial class AuthenticationUtil
{
    /// <summary>Called once when the loading screen is left. For what would otherwise come up over it.</summary>
    public event Action? callBackOnTransition;

    /// <summary>Leaves the loading screen as soon as everything is ready.</summary>
    public void CheckForTransition()
    {
        if (Game.Instance is not { isInitializationDone: true, LoadingPercentage: >= 100 }
            || !OvraManager.Instance.isFirstOvraCallDone
            || GameStateManager.Instance.HasLevelCurveToChange || !NetworkManager.Instance.IsInternetAvailable) return;
        if (ComplianceManager.Instance.IsInTheWay) return;
        UpdateManager.Instance.OnUpdate -= CheckForTransition;
        var loading = (GameStateManager.Instance.CurrentState() as GameStateLoadingScreen)?.ViewController;
        try
        {
            SessionManager.Instance.LogPerformanceMetricComplete();
            FriendManager.Instance.RefreshSocial(isFacebookAttachFlow: false, hasPnToSend: !Renewal.IsPlayerGone);
            Renewal.WhenPlayerIsThere(FriendManager.Instance.SendPushNotifToFriends);
            GameManager.Instance.GameLoaded = true;
            ChooseRoute();
            LoadingController.Succeed();
            FacebookMenuItem.GoOnCollecting();
        }
        catch (Exception e)
        {
            Log<AuthenticationUtil>.Error(e, "Exception while loading Home screen " + e.Message);
            loading?.TryAgain();
        }
        Renewal.WhenPlayerIsThere(CvTrackManager.Instance.OnSessionStart);
        EventsUtil.SafeInvoke(callBackOnTransition, Log<AuthenticationUtil>.Instance);
        FriendManager.CheckForFinderDocUrlNotEncodedAndUpdate()
            .LogIfAnyErrors(Log<FriendManager>.Instance, "repair_picture");
    }

    void ChooseRoute()
    {
        var hasChosen = LoadingController.HasChosen;
        // Others who have a name here can still sign in at the computer of somebody who is suspended.
        var isKnown = (IsFacebookLoggedIn || IsAppleSignedIn) && !PlayerManager.Instance.IsAccountSuspended;
        var goesHome = hasChosen || isKnown || Renewal.Page != null || GameStateManager.PossibleDeepLinkFlow;
        if (AccountState == AccountState.NEW_ACCOUNT && !hasChosen) OnNewAccountGeneration();
        else if (AccountState == AccountState.ACCOUNT_EXIST && !goesHome) OnExistingAccountForceNonGuestLogin();
        else GameStateManager.Home(isFromLoadingScreen: true, checkForPopups: true);
    }

    /// <summary>An experiment decides whether a new player is shown the ways to sign in first.</summary>
    static void OnNewAccountGeneration()
    {
        if (OvraManager.Instance.GetExperimentResult(OVRAExperimentName.NEW_PX_LOGIN) is { } result
            && NewPxLoginMasterData.ParseFromOVRA(result.Variables) is { loginScreenEnabled: true } login)
            LoginState.Show(login.screenVariant ?? "");
        else
            GameStateManager.Home(isFromLoadingScreen: true, checkForPopups: true);
    }

    /// <summary>A guest is offered to connect at every start.</summary>
    static void OnExistingAccountForceNonGuestLogin() => LoginState.Show("");
}
