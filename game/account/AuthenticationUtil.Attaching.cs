using AttachResult = Corvane.Core.Result<Corvane.Account.AccountDetails,
    Corvane.Core.Either<Corvane.Account.AttachConflict, Corvane.Account.LoginErrorInfo>>;

namespace Pictaro.Account;

// Connecting the account with a login, changing to the account that the login has already, and signing out.
public sealed partial class AuthenticationUtil
{
    /// <summary>
    /// What the player has typed on the e-mail screen. Only there while its button is being answered.
    /// </summary>
    public static string EMAIL_TO_SIGN_UP { get; set; } = "";

    /// <summary>What others are still to hear of can only be told as the player who leaves.</summary>
    static readonly TimeSpan PatienceWithErrands = TimeSpan.FromSeconds(5);

    /// <summary>A login that has an account already leads there: the game begins anew as that player.</summary>
    public async Task AttachOrHandleConflictFlow(
        AuthenticationMethod method, TrackAuthenticationPromptSource source, Action? onNoConflictSuccess = null,
        Action? onBeforeAttachFlow = null, Action? onConflict = null, Action? onAttachTaskCancelOrFaulted = null)
    {
        Kit.Tracking.AuthenticationPrompt(source, method);
        onBeforeAttachFlow?.Invoke();
        if (method == AuthenticationMethod.Facebook)
        {
            // A token that an earlier try has left would answer in the player's place.
            Network.Logout();
            BarClicks(true);
        }
        await OnAttachOrHandleConflictFlowCallback(
            Kit.Flow.Attach(method), method, onNoConflictSuccess, onConflict, onAttachTaskCancelOrFaulted);
    }

    /// <summary>Tells the player how it went, unless he has gone back himself.</summary>
    public async Task OnAttachOrHandleConflictFlowCallback(
        Task<AttachResult> attach, AuthenticationMethod method, Action? onNoConflictSuccess = null,
        Action? onConflict = null, Action? onAttachTaskCancelOrFaulted = null)
    {
        AttachResult result;
        try
        {
            result = await attach;
        }
        catch (Exception e)
        {
            if (e is not OperationCanceledException) Log<AuthenticationUtil>.Error(e, "Attaching {0} failed.", method);
            OnNotConnected(method);
            onAttachTaskCancelOrFaulted?.Invoke();
            OpenGenericLoginFailure(T("Authentication_Method_Failure", NameOf(method)), method);
            return;
        }
        if (result.IsSuccessful)
        {
            OnConnected(method);
            onNoConflictSuccess?.Invoke();
            return;
        }
        var (conflict, error) = result.ErrorValue!.Match(found => ((AttachConflict?)found, LoginError.Unknown),
            info => (null, info.LoginError));
        if (conflict is not null && await GuestGamesPopup.MayGo())
        {
            onConflict?.Invoke();
            await ChangeAccount(conflict, method, onAttachTaskCancelOrFaulted);
            return;
        }
        OnNotConnected(method);
        onAttachTaskCancelOrFaulted?.Invoke();
        if (conflict is not null || HasGoneBack(error, result.ErrorInfo)) return;
        // The token of its own identity has run out here, so no second try with a new one can help.
        var key = (method, error) is (AuthenticationMethod.Facebook, LoginError.AuthMethodAlreadyAttached)
            ? "Other_Identity_Attached"
            : GENERIC_LOGIN_ERROR(error) ?? "Authentication_Method_Failure";
        OpenGenericLoginFailure(T(key, NameOf(method)), method);
    }

    /// <summary>
    /// Nothing of the player before may get into the records of the other one, so everything starts anew.
    /// </summary>
    async Task ChangeAccount(AttachConflict conflict, AuthenticationMethod method, Action? failed)
    {
        await PopupManager.Instance.BehindSpinner(SettleAndTell());
        var result = await Kit.Flow.Login(conflict.LoginCredentials, false);
        Kit.Tracking.RecoverPrompt(
            conflict, result.PeekSuccessful ? TrackPromptAction.Success : TrackPromptAction.Fail);
        if (result.IsSuccessful)
        {
            // An address alone does not lead past the offer to connect.
            if (method == AuthenticationMethod.Facebook) LoadingController.BeginAsChosen();
            else Bootstrap.Reload();
            return;
        }
        if (GameStateManager.Instance.Contains<GameStateRecoveryScreen>())
            GameStateManager.Instance.PopUntilAndIncluding<GameStateRecoveryScreen>();
        OnNotConnected(method);
        failed?.Invoke();
        var error = result.ErrorValue!.LoginError;
        if (!HasGoneBack(error, result.ErrorInfo))
            OpenGenericLoginFailure(T(GENERIC_LOGIN_ERROR(error) ?? "Recover_Failure"), method);
    }

    /// <summary>
    /// Lets go of one login: it opens the account no more, here or elsewhere. The account stays on this computer.
    /// </summary>
    public async Task SignOutByAuthenticationMethod(AuthenticationMethod method, Action? onSuccessLogout = null,
        Action? onBeforeSignOutFlow = null, Action? onFailureLogout = null)
    {
        onBeforeSignOutFlow?.Invoke();
        // Whoever was new on the login screen has had an identity from the start. The next one may bring another name.
        if (method == AuthenticationMethod.Facebook) SaveFacebookConnectedFlag();
        foreach (var channel in Kit.Flow.LoginChannels.Where(channel => channel.AuthenticationMethod == method))
        {
            var result = await PopupManager.Instance.BehindSpinner(LetGo(channel));
            Milestone(method, result.PeekSuccessful ? "new_px_fb_disconnect_success" : "new_px_fb_disconnect_fail");
            if (method == AuthenticationMethod.Facebook) RefreshFriends(isAttached: false);
            if (result.IsSuccessful)
            {
                onSuccessLogout?.Invoke();
                continue;
            }
            var key = GENERIC_LOGIN_CHANNEL_ERROR(result.ErrorValue?.LoginChannelFailure)
                ?? "Authentication_Method_Logout_Failure";
            OpenGenericLoginFailure(T(key, NameOf(method)), method, onFailureLogout);
        }
    }

    /// <summary>
    /// When only the answer is lost, the login is gone all the same, and the player must not rely on it.
    /// </summary>
    static async Task<Result<LoginChannelErrorInfo>> LetGo(LoginChannelBase channel)
    {
        var detached = await NetworkManager.Instance.AskUntilAnswered(
            () => Kit.Flow.Detach(channel.AuthenticationMethod), result => result.IsSuccessful);
        return detached.IsSuccessful
            ? await channel.Logout()
            : Result<LoginChannelErrorInfo>.Error(
                new LoginChannelErrorInfo(LoginChannelFailure.Unknown), "Detaching failed.", detached.ErrorInfo);
    }

    /// <summary>
    /// For the player who leaves, who can do nothing else meanwhile: without his login he would go as a guest. False
    /// when others are still to hear of something.
    /// </summary>
    static async Task<bool> SettleAndTell()
    {
        await PlayerManager.Instance.SaveChanges();
        return await ErrandManager.Instance.Finish(PatienceWithErrands);
    }

    /// <summary>Forgets the player on this computer. Who plays next chooses on the login screen.</summary>
    /// <param name="isWarned">He knows that others are still to hear of something.</param>
    public async Task LogOut(bool isWarned = false)
    {
        var haveAllHeard = await PopupManager.Instance.BehindSpinner(SettleAndTell());
        // On another computer he would wait in vain for an answer. Nobody expects one from a guest who leaves.
        if (!haveAllHeard && !isWarned && !IsAnonymousAccount)
        {
            LogoutPopUp.Warn();
            return;
        }
        Kit.Tracking.SettingsAction(TrackSettingsAction.Logout);
        var leaving = Account;
        var result = await Kit.Flow.Logout();
        Kit.Tracking.SettingsAction(TrackSettingsAction.Logout,
            result.PeekSuccessful ? TrackPromptAction.Success : TrackPromptAction.Fail);
        if (!result.IsSuccessful)
        {
            OpenGenericLoginFailure(T("Authentication_Logout_Failure"), AuthenticationMethod.CorvaneSso);
            return;
        }
        if (leaving != null) GiveUp(leaving);
        BeginAtLogin();
    }
}
