namespace Pictaro.App;

/// <summary>The ways to the common screens.</summary>
public sealed partial class GameStateManager
{
    /// <summary>Back to the home screen, or to a new one when there is none below.</summary>
    public static void Home(GameStateHomeContext? context = null, bool isFromLoadingScreen = false, bool checkForPopups = false)
    {
        if (Instance is not { } states || ForceUpdateManager.CheckForForceUpgrade() || PlayerManager.Instance!.CheckForAccountSuspension()) return;
        if (states.Contains<GameStateHome>()) states.PopUntil<GameStateHome>();
        else states.Add<GameStateHome, GameStateHomeContext>(context ?? new() { isFromLoadingScreen = isFromLoadingScreen });
        if (checkForPopups) DynamicPopupManager.Instance!.CheckAndShowDynamicPopup();
    }

    /// <summary>Without a prompt the address is attached to the account.</summary>
    public static void GoToCorvaneEmailSignUpScreen(CorvaneAccountLoginFlow? loginFlowBase = null) =>
        Instance?.Add<GameStateCorvaneEmail, CorvaneEmailContext>(new() { corvaneAccountLoginFlowBase = loginFlowBase });

    public static void GoToCorvaneEmailAuthCode(CorvaneAccountAuthCodeFlow authCodeFlowBase) =>
        Instance?.Add<GameStateCorvaneEmailAuthCode, CorvaneEmailAuthCodeContext>(new() { corvaneAccountAuthCodeFlowBase = authCodeFlowBase });
}
