namespace Pictaro.Account;

// Being connected with the social network, and what follows when that changes.
public sealed partial class AuthenticationUtil
{
    /// <summary>The player has connected or disconnected.</summary>
    public event Action? OnFacebookConnect;

    static FacebookWrapperBase Network => Game.Cvk.LoginChannelFacebookSettings.FacebookWrapper!;

    /// <summary>Name and password open the account, whether this computer has a token of theirs or not.</summary>
    public static bool HasIdentity => Account?.UserAccount?.Facebook is not null;

    public static bool IsFacebookLoggedIn => HasIdentity && Network.IsLoggedIn;

    public static bool IsAppleSignedIn => Account?.UserAccount?.Siwa is not null;

    /// <summary>The player has connected at some time, so there is no reward for it any more.</summary>
    public static bool IsFacebookConnectFlagSet => PlayerManager.Instance.IsFacebookAlreadyConnected;
    public static bool IsFacebookAlreadyConnected => IsFacebookConnectFlagSet;
    public static bool IsFacebookAlreadyLoggedIn => IsFacebookLoggedIn || IsFacebookConnectFlagSet;

    /// <summary>None while the player is not connected.</summary>
    public static string? SocialUserId =>
        IsFacebookLoggedIn && Network.CurrentAccessToken?.UserId is { Length: > 0 } id ? id : null;

    public static void SaveFacebookConnectedFlag()
    {
        if (!IsFacebookConnectFlagSet) SetConnectedFlag(true);
    }

    public static void ToggleFacebookConnectedFlag()
    {
        SetConnectedFlag(!IsFacebookConnectFlagSet);
        GameStateManager.Home(checkForPopups: true);
    }

    /// <summary>
    /// Hands over what a card is to offer, unless there is nothing to offer or nobody to offer it to.
    /// </summary>
    public static void AddFacebookLoginOnMenuItems(OVRAExperimentName experiment,
        Func<NewPXLoginCardPopupParams, bool> isAvailableForFacebookLogin,
        Action<NewPXLoginCardPopupParams> onSuccessfulFacebookAttach)
    {
        if (IsFacebookLoggedIn || OvraManager.Instance.GetExperimentResult(experiment) is not { } result) return;
        var card = NewPXLoginCardPopupParams.ParseFromOVRA(result.Variables);
        if (!isAvailableForFacebookLogin(card)) return;
        if (IsFacebookConnectFlagSet) card = card with { rewards = [] };
        // The games are safe already. Signing in again brings the friends back.
        if (HasIdentity)
            card = card with { headerId = "Method_Social", bodyId = "Connected_Text", ctaId = AccountButtons.LoginKey };
        onSuccessfulFacebookAttach(card);
    }

    /// <summary>An earlier try may have left somebody else's token.</summary>
    public static void ForgetIdentity() => Network.Logout();

    /// <summary>
    /// For a player whom nobody knows here. He is asked who he is, but not again when this has to be repeated.
    /// </summary>
    public static Task<Result<AccountDetails, LoginErrorInfo>> SignInWithFacebook() =>
        Kit.Flow.Login(AuthenticationMethod.Facebook, createGameAccountIfNotFound: true);

    /// <summary>Attaches the social network, and counts an attempt that comes to nothing.</summary>
    /// <param name="card">The one that was clicked. What any of them has promised is paid wherever one connects.</param>
    public void Connect(TrackAuthenticationPromptSource source, Action connected, Action? before = null,
        Action? conflict = null, Action? failed = null, FacebookMenuItem? card = null)
    {
        // Nothing is promised any more to whoever is connected.
        var promise = card is { IsRewarded: true } ? card : FacebookMenuItem.OfferWithReward();
        promise?.Remember();
        AttachOrHandleConflictFlow(AuthenticationMethod.Facebook, source, Connected, before, conflict, Failed)
            .LogIfAnyErrors(Log<AuthenticationUtil>.Instance, "attach_login");

        void Connected()
        {
            connected();
            promise?.Collect().LogIfAnyErrors(Log<FacebookMenuItem>.Instance, "on_fb_connect");
        }

        void Failed()
        {
            failed?.Invoke();
            CvTrackManager.Instance.LogCounter("fb_connect", 1, "connect", "fail");
        }
    }

    static void SetConnectedFlag(bool value)
    {
        PlayerManager.Instance.IsFacebookAlreadyConnected = value;
        PlayerManager.Instance.SavePlayerBlob(force: true);
    }

    /// <summary>Nothing else can be pressed until it is known whose the token is.</summary>
    static void BarClicks(bool value)
    {
        if (value) PopupManager.Instance.Show("dummy_pop_up");
        else PopupManager.Instance.CloseActivePopup("dummy_pop_up");
    }

    void OnConnected(AuthenticationMethod method)
    {
        if (method != AuthenticationMethod.Facebook) return;
        BarClicks(false);
        Milestone(method, "new_px_fb_connect_success");
        if (IsFacebookConnectFlagSet) PlayerManager.Instance.GiveUpName();
        SaveFacebookConnectedFlag();
        RefreshFriends(isAttached: true);
        CvTrackManager.Instance.LogCounter("fb_connect", 1, "connect", "success");
    }

    /// <summary>The token goes, or the next try would use it again without asking.</summary>
    void OnNotConnected(AuthenticationMethod method)
    {
        if (method != AuthenticationMethod.Facebook) return;
        Network.Logout();
        BarClicks(false);
        Milestone(method, "new_px_fb_connect_fail");
    }

    void RefreshFriends(bool isAttached)
    {
        FriendManager.Instance.RefreshSocial(isAttached, hasPnToSend: false);
        OnFacebookConnect?.Invoke();
    }

    static void Milestone(AuthenticationMethod method, string name)
    {
        if (method == AuthenticationMethod.Facebook) CvTrackManager.Instance.LogMilestone(name, "1");
    }
}
