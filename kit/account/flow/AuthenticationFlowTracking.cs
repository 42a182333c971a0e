using Corvane.Tracking;

namespace Corvane.Account;

public enum TrackPromptAction { View, Cancel, Submit, Success, Fail, Resend }
public enum TrackFlowState { Refresh, Connect, ConnectFrictionless, CreateConfirm, FrictionlessChoice, Create,
    RecoverWithCredentials, AccountRecovery, Logout, Verify }
public enum TrackAuthCodeReason { OptionalVerification, LoginExisting, SecurityChallenge, UpdateEmail }
public enum TrackEmailLinkReason { OptionalVerification, ManualVerification }
public enum TrackCvisAccount { GameAccount, UserAccount }
public enum TrackAuthenticationPromptSource { TitleScreen, SettingsPage, FriendsList, Inbox, Interstitial,
    LevelLeaderboard, Ftue, Reauthentication }
public enum TrackSettingsAction { Logout, FacebookDisconnect, EmailVerify, EmailUpdate, PasswordChange }

/// <summary>
/// Counts every step of signing in. The names and the step numbers are what the funnels are read by. No context may
/// name an address or a secret.
/// </summary>
public sealed class AuthenticationFlowTracking(TrackServiceBase trackService)
{
    const string CounterAuth = "cvis_auth";
    const string CounterUpdate = "cvis_update";
    const string RealmSettings = "settings_manage";
    const string RealmEmail = "email_edit";
    const string LastStep = "2";

    static readonly TrackedNames<TrackPromptAction> actions = new("unknown_action",
        ["view", "cancel", "submit", "success", "fail", "resend"]);
    static readonly TrackedNames<TrackFlowState> states = new("unknown_state",
    [
        "refresh", "connect", "connect_frictionless", "create_confirm", "frictionless_choice", "create",
        "recover_with_creds", "account_recovery", "logout", "verify",
    ]);
    static readonly int[] firstSteps = [0, 3, 3, 6, 6, 9, 12, 12, 15, 18];
    static readonly TrackedNames<TrackAuthCodeReason> authCodeReasons = new("unknown_auth_code_reason",
        ["verification", "verification_existing", "security_challenge", "email_update"]);
    static readonly TrackedNames<TrackEmailLinkReason> emailLinkReasons = new("unknown_email_link_reason",
        ["verification", "manual_verification"]);
    static readonly TrackedNames<TrackCvisAccount> accounts = new("unknown_cvis_account",
        ["game_account", "user_account"]);
    static readonly TrackedNames<AuthenticationMethod> methods = new("unknown_auth",
    [
        "sso", "email", "email", "email", "phone", "facebook_auth", "apple_auth", "google_auth", "vovad5_anon",
        "siwa_auth", "line",
    ]);
    static readonly TrackedNames<SecurityMethodChoice> choices = new("unknown_security_method_choice",
        ["facebook_auth", "auth_code", "password", "captcha"]);
    static readonly TrackedNames<TrackAuthenticationPromptSource> sources = new("unknown_authentication_prompt_source",
    [
        "title_screen", "settings_page", "friends_list", "inbox", "interstitial", "level_leaderboard", "ftue",
        "reauthentication",
    ]);
    static readonly TrackedNames<TrackSettingsAction> settingsActions = new("unknown_settings_action",
        ["logout", "fb_disconnect", "email_verify", "email_update", "password_change"]);
    static readonly TrackedNames<TrackPromptAction> emailEditSteps = new("unknown_action",
        ["1", "2", "2", "3", "3", "2"]);

    readonly bool hasService = Preconditions.NotNull(trackService, "trackService");
    int sessionCounter = 1;

    public void FlowStep(AuthenticationMethod method, TrackFlowState state, TrackPromptAction action,
        string? context = null) =>
        Count(CounterAuth, methods[method], states[state], actions[action], context, StepNumber(state, action));

    public void FlowStep(TrackCvisAccount account, TrackFlowState state, TrackPromptAction action,
        string? context = null) =>
        Count(CounterAuth, accounts[account], states[state], actions[action], context, StepNumber(state, action));

    public void AuthCode(TrackAuthCodeReason reason, TrackPromptAction action, string? context = null) =>
        Count(CounterAuth, "auth_code", authCodeReasons[reason], actions[action], context);

    public void EmailLink(TrackEmailLinkReason reason, TrackPromptAction action) =>
        Count(CounterAuth, "email_link", emailLinkReasons[reason], actions[action]);

    public void RecoverPrompt(AttachConflict conflict, TrackPromptAction action, string? context = null)
    {
        if (Preconditions.NotNull(conflict, "conflict"))
            Count(CounterAuth, methods[conflict.LoginCredentials.Type], "confirmation_switch_existing",
                actions[action], context);
    }

    public void SecurityChallengePrompt(TrackPromptAction action, SecurityMethodChoice? choice = null,
        string? context = null) =>
        Count(CounterAuth, "security_challenge", "todo_reason", actions[action],
            choice is { } chosen ? choices[chosen] : context, choice is null ? null : context);

    public void CaptchaChallengePrompt(TrackPromptAction action, CaptchaChallengeFlowError? error = null)
    {
        var number = error is { } known ? StringUtil.ToStringInvariant((int)known) : null;
        Count(CounterAuth, "captcha", null, actions[action], number, number);
    }

    /// <summary>The player is shown ways to sign in.</summary>
    public void AuthenticationPrompt(TrackAuthenticationPromptSource source) =>
        Count(CounterAuth, "signup", null, "view", sources[source], LastStep);

    /// <summary>The player has chosen one; none is a guest's way.</summary>
    public void AuthenticationPrompt(TrackAuthenticationPromptSource source, AuthenticationMethod? method) =>
        Count(CounterAuth, "signup", method is { } chosen ? methods[chosen] : "guest_login", "submit",
            sources[source], LastStep);

    public void SettingsAction(TrackSettingsAction action, TrackPromptAction promptAction = TrackPromptAction.Submit,
        string? context = null) =>
        Count(CounterUpdate, RealmSettings, settingsActions[action], actions[promptAction], context, LastStep);

    public void EmailEditAction(TrackPromptAction action, string? context = null) =>
        Count(CounterUpdate, RealmEmail, "update", actions[action], context, emailEditSteps[action]);

    public void EmailEditVerifyAction(TrackPromptAction action, string? context = null) =>
        Count(CounterUpdate, RealmEmail, "email_updated", actions[action], context, "4");

    static string StepNumber(TrackFlowState state, TrackPromptAction action)
    {
        var first = Enum.IsDefined(state) ? firstSteps[(int)state] : -9;
        return StringUtil.ToStringInvariant(first + action switch
        {
            TrackPromptAction.View => 0,
            TrackPromptAction.Cancel or TrackPromptAction.Submit => 1,
            _ => 2,
        });
    }

    /// <summary>The value tells the order of the steps within a run.</summary>
    void Count(string counter, string realm, string? sector, string? @class, string? family = null,
        string? variety = null)
    {
        if (hasService) trackService.LogCount(counter, sessionCounter++, new(realm, sector, @class, family, variety));
    }
}
