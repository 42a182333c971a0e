/*
 * Lays out the login screen and hands its parts to LoginController, which attaches the button
 * listeners, fills the owner's line and decides whether the greeting is visible. Build comes first
 * and leaves a default picture showing; the controller then calls Init with the variant from its
 * model.
 */
namespace Pictaro.Account;

/// <summary>The mascot greets the player and offers the two ways on.</summary>
public sealed class LoginScreen : Screen
{
    const float FloorY = 1340;

    /// <summary>
    /// Filled by Build in display order. The first entry is the fallback when no id matches.
    /// </summary>
    readonly List<LoginScreenVariant> screenObjects = [];

    public SceneObject Greeting { get; private set; } = null!;

    /// <summary>Says whose games they are that a guest goes on with.</summary>
    public TextGraphic Owner { get; private set; } = null!;

    public PushButton Guest { get; private set; } = null!;
    public PushButton Connect { get; private set; } = null!;

    /// <summary>Never shown on this platform.</summary>
    public PushButton appleSignInButton { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("LoginScreen");
        var view = screen.Add<LoginScreen>();
        view.id = "login_screen";
        screen.Add<BackKey>();
        screen.Backdrop("Backdrop", Tone.Sun, FloorY);
        screen.Image("Wordmark", "wordmark", 700, 700).At(190, -135);

        var greeting = screen.Speech("Greeting", T("login_ftue")).At(100, 400, 880);
        greeting.Label.Alignment = Alignment.MiddleCenter;
        greeting.Label.Weight = FontWeight.Bold;
        greeting.Label.Size = TextSize.Title;
        greeting.Object.Paragraph("Text", T("login_text"));
        greeting.PointDown(408);
        view.Greeting = greeting.Object;

        // The pose is also the variant's id: "cheer" shows the second picture, while "" or an
        // unlisted id falls back to "wave".
        foreach (var pose in new[] { "wave", "cheer" })
        {
            var variant = screen.Group(pose);
            variant.Mascot("Mascot", pose, 700, 540, 1400);
            view.screenObjects.Add(new(pose, variant));
        }
        // Stays empty unless the controller finds an anonymous account with a name.
        view.Owner = screen.Text("Owner", "", align: Alignment.MiddleCenter).At(60, 1440, 960, 80);
        view.Guest = screen.Button("Guest", T("login_guest"), Tone.Ink).At(120, 1540, 840);
        view.Connect = screen.Button("Connect", T("Login_With"), Tone.White, icon: "icon-people").At(120, 1696, 840);
        view.appleSignInButton = screen.Button("appleSignInButton", T("Login_With"), Tone.White).At(120, 1384, 840);
        view.appleSignInButton.Object.Active = false;
        view.Init("");
        return screen;
    }

    /// <summary>
    /// Sets every picture anew, so a later call replaces the choice that Build made.
    /// </summary>
    public void Init(string screenVariant) =>
        LoginScreenVariant.EnableOrDisableScreenVariants(screenVariant, screenObjects);
}
