namespace Pictaro.Account;

/// <summary>The first thing that is seen: the pencil fills while the game gets ready.</summary>
public sealed class LoadingScreen : Screen
{
    const float BarWidth = 860;
    const float BarPerSecond = 0.3f;
    const double CONTACT_US_BUTTON_DELAY_MS = 15000;

    /// <summary>Whatever is seen for a shorter time between two starts ends no waiting.</summary>
    const double ShortestGame = 3000;

    /// <summary>From the eraser to the tip within the sprite.</summary>
    const float PencilFrom = 10 / BarWidth, PencilLength = 840 / BarWidth;

    /// <summary>
    /// The game may begin anew long after the program, and then nobody has waited yet. But one start that fails follows
    /// the other.
    /// </summary>
    static double waitedSince, seenAt;

    float progress;
    CvImage fill = null!;
    SceneObject spinner = null!, contactUs = null!;
    TextGraphic errorText = null!, playerId = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("LoadingScreen");
        var view = screen.Add<LoadingScreen>();
        view.id = "loading_screen";
        var now = PXTimers.MilestoneTime();
        if (now - seenAt is < 0 or > ShortestGame) waitedSince = now;
        view.spinner = BuildGround(screen);
        screen.Image("PencilEmpty", "pencil-bar-empty", BarWidth, BarWidth).At(110, 1038);
        view.fill = screen.Image("PencilFull", "pencil-bar-full", BarWidth, BarWidth).At(110, 1038);
        (view.fill.Type, view.fill.FillMethod) = (ImageType.Filled, FillMethod.Horizontal);
        view.errorText = screen.Paragraph("Error", "").At(90, 1570, 900, 120);
        view.contactUs = screen.Button("ContactUs", T("Contact_Us"), Tone.White, ButtonSize.Small,
            clicked: Links.OnCustomerSupportClicked).At(390, 1718, 300).Object;
        view.contactUs.Active = false;
        view.playerId = screen.Text("PlayerId", "", TextSize.Label).At(90, 1830, 900, 44);
        view.SetProgress(0);
        return screen;
    }

    /// <summary>What can be seen before it is known whether there is a game. Hands back the spinner.</summary>
    public static SceneObject BuildGround(SceneObject screen)
    {
        screen.Backdrop("Backdrop", Tone.Sun, 1220);
        screen.Image("Wordmark", "wordmark", 920, 920).At(80, -120);
        screen.Mascot("Mascot", "cheer", 720, 540, 1280);
        var spinner = screen.Spinner().At(410, 1570);
        spinner.IsOnSun = true;
        return spinner.Object;
    }

    /// <summary>Takes the place of the spinner.</summary>
    public void SetErrorMessage(string message)
    {
        errorText.Text = message;
        spinner.Active = false;
    }

    public void DisplayPlayerId(long player) => playerId.Text = T("Corvane_ID", player);

    /// <summary>This screen keeps no preferences; the controller's hard reset clears those of the game.</summary>
    public static void ClearPlayerPref() { }

    protected override void Update()
    {
        SetProgress(progress + BarPerSecond * Engine.DeltaTime);
        // The page is one of the back end's.
        seenAt = PXTimers.MilestoneTime();
        contactUs.Active = seenAt - waitedSince >= CONTACT_US_BUTTON_DELAY_MS
            && Engine.Internet != Reachability.None;
    }

    void SetProgress(float to)
    {
        progress = Math.Min(to, 1);
        fill.FillAmount = PencilFrom + progress * PencilLength;
        Game.Instance.LoadingPercentage = progress * 100;
    }
}
