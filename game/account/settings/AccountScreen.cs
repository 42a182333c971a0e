/*
 * Shows the player's picture, name, number and connection, and lets him connect or disconnect. The
 * state creates the controller for a view that is already built; the controller wires the buttons,
 * fills the view once and fills it again when the player's own picture has been downloaded.
 * Connecting closes this screen, so the buttons are handed GoToAccountScreen as the way to open it
 * anew. Dispose ends the subscription that the constructor began.
 */
namespace Pictaro.Account;

public sealed class GameStateAccount : GameState<GameStateContextBase, AccountScreen, AccountController>
{
    protected override AccountController Control(AccountScreen view) => new(new(), view);
}

/// <summary>
/// Empty, because the controller reads everything afresh from the managers at each refresh.
/// </summary>
public sealed class AccountModel : ModelBase;

/// <summary>Who the player is, and whether he could find his games on another computer.</summary>
public sealed class AccountScreen : Screen
{
    Portrait picture = null!;
    TextGraphic playerName = null!, speech = null!, HeadingText = null!, explanation = null!;
    Tag PidField = null!;
    SceneObject facebookGreenTick = null!;

    public PushButton Connect { get; private set; } = null!;
    public PushButton appleSignInButton { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("AccountScreen");
        var view = screen.Add<AccountScreen>();
        view.id = "account_screen";
        screen.Panel("Ground", Theme.Ground, 0);
        screen.BackTitleBar(T("Account"));
        var head = screen.Panel("Head", Tone.Sun.Face, Theme.CardRadius).At(Theme.Margin, 178, PlayerCard.Width, 320);
        view.picture = head.Portrait("Picture", 244, rim: true).At(38, 38);
        // Name and number start at 316, clear of the portrait, which ends at 38 + 244 = 282.
        view.playerName = head.Text("Name", "", TextSize.Display, Theme.Ink, Alignment.MiddleLeft).At(316, 76, 660, 96);
        view.PidField = head.Tag("Player", "", Tone.White).At(316, 180);

        screen.Mascot("Mascot", "point", 520, 250, 1390);
        var bubble = screen.Speech("Speech", "").At(480, 760, 564);
        bubble.PointLeft();
        view.speech = bubble.Label;
        var state = screen.Panel("State", Theme.Field).At(Theme.Margin, 1380, PlayerCard.Width, 140);
        state.Icon("Icon", "icon-connect", 64, Theme.Soft).At(42, 38);
        view.HeadingText = state.Text("Heading", "", TextSize.Head, align: Alignment.MiddleLeft).At(148, 22, 740, 56);
        view.explanation = state.Label("Text", "", align: Alignment.MiddleLeft).At(148, 78, 740, 40);
        view.facebookGreenTick = state.Icon("Tick", "icon-check", 56, Tone.Jade.Face).At(916, 42).Object;
        view.appleSignInButton = screen.Button("appleSignInButton", T("Login_With"), Tone.White)
            .At(Theme.Margin, 1596, PlayerCard.Width);
        // Inactive but present, so the controller can attach its listener without asking whether
        // the button exists.
        view.appleSignInButton.Object.Active = false;
        // Pinned to the lower edge, unlike the parts above, which have fixed places counted from
        // the top.
        view.Connect = screen.Button("Connect", "", Tone.Jade).Sized(PlayerCard.Width, null)
            .Pin(Alignment.LowerCenter, 0, -Theme.Margin);
        return screen;
    }

    /// <summary>
    /// Can be called again at any time, as it sets every changing text, icon and tone for both
    /// cases. isConnected means any identity, whereas the tick and the button go by Facebook alone.
    /// With only an Apple sign-in the heading says Logged_In, there is no tick, and the button
    /// keeps its connecting look.
    /// </summary>
    public void RefreshPropertiesAndObjects(long playerId, string name, bool isConnected)
    {
        picture.ShowPlayer(playerId);
        // Escaped so that markup characters in a name are shown and not obeyed.
        playerName.Text = TextGraphic.Escape(name);
        PidField.Text = T("Corvane_ID", ConvertInvariant.ToString(playerId));
        // At home his games lie on this computer, and nowhere else.
        speech.Text = T(!isConnected ? "Account_Text"
            : AppSettings.IsElsewhere ? "Account_Connected_Elsewhere_Text"
            : "Account_Connected_Text");
        HeadingText.Text = T(isConnected ? "Logged_In" : "Not_Connected");
        explanation.Text = T(isConnected ? "Connected_Text" : "Not_Connected_Text");
        // Read here and not passed in, because it decides what the button does: AccountButtons
        // makes the same check on a click and opens the disconnect popup if it is true.
        var isSignedIn = AuthenticationUtil.IsFacebookLoggedIn;
        facebookGreenTick.Active = isSignedIn;
        Connect.Text = T(isSignedIn ? "facebookDisconnect_button" : AccountButtons.LoginKey);
        Connect.Icon = isSignedIn ? "" : "icon-connect";
        Connect.Tone = isSignedIn ? Tone.White : Tone.Jade;
    }
}

public sealed class AccountController : BaseController<AccountModel, AccountScreen>
{
    /// <summary>
    /// Kept in a field so that Dispose unsubscribes from the very object the constructor subscribed
    /// to.
    /// </summary>
    readonly FriendManager friends = FriendManager.Instance;

    public AccountController(AccountModel model, AccountScreen view) : base(model, view)
    {
        view.Connect.OnPointerUpEvent.AddListener(
            () => AccountButtons.OnFacebookButtonClick(GameStateManager.GoToAccountScreen));
        view.appleSignInButton.OnPointerUpEvent.AddListener(
            () => AccountButtons.OnAppleButtonClick(GameStateManager.GoToAccountScreen));
        // Just after connecting the name is still on its way, and the picture follows it.
        friends.OnFacebookPicDownloaded += Refresh;
        // The first filling does not wait for a download; it takes the cached name, or an empty
        // one.
        Refresh(LambdaService.PlayerId);
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "account", "view");
        view.InitializeAdSection();
    }

    /// <summary>
    /// Without this the manager would keep the closed screen alive and go on refreshing it.
    /// </summary>
    protected override void Dispose(bool disposing) => friends.OnFacebookPicDownloaded -= Refresh;

    void Refresh(long playerId)
    {
        // The event carries a player's number, and only the player's own concerns this screen.
        if (playerId != LambdaService.PlayerId) return;
        view.RefreshPropertiesAndObjects(playerId, friends.GetFacebookFriendCachedName(playerId) ?? "",
            AuthenticationUtil.HasIdentity || AuthenticationUtil.IsAppleSignedIn);
    }
}
