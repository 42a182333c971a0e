namespace Pictaro.Account;

/// <summary>The first thing that is seen: the pencil fills while the game gets ready.</summary>
public sealed class LoadingScreen : Screen
{
    const float BarWidth = 860;

    /// <summary>From the eraser to the tip within the sprite.</summary>
    const float PencilFrom = 10 / BarWidth, PencilLength = 840 / BarWidth;

    CvImage fill = null!;

    public SceneObject Spinner { get; private set; } = null!;
    public TextGraphic ErrorText { get; private set; } = null!;
    public TextGraphic PlayerId { get; private set; } = null!;
    public PushButton ContactUs { get; private set; } = null!;

    /// <summary>0 to 1.</summary>
    public float Progress
    {
        set => fill.FillAmount = PencilFrom + Math.Clamp(value, 0, 1) * PencilLength;
    }

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("LoadingScreen");
        var view = screen.Add<LoadingScreen>();
        view.id = "loading_screen";
        screen.Backdrop("Backdrop", Tone.Sun, 1220);
        screen.Image("Wordmark", "wordmark", 920, 920).At(80, -120);
        screen.Mascot("Mascot", "cheer", 720, 540, 1280);
        screen.Image("PencilEmpty", "pencil-bar-empty", BarWidth, BarWidth).At(110, 1038);
        view.fill = screen.Image("PencilFull", "pencil-bar-full", BarWidth, BarWidth).At(110, 1038);
        (view.fill.Type, view.fill.FillMethod) = (ImageType.Filled, FillMethod.Horizontal);
        view.Progress = 0;
        var spinner = screen.Spinner().At(410, 1570);
        spinner.IsOnSun = true;
        view.Spinner = spinner.Object;
        view.ErrorText = screen.Paragraph("Error", "").At(90, 1570, 900, 120);
        view.ContactUs = screen.Button("ContactUs", T("Contact_Us"), Tone.White, ButtonSize.Small).At(390, 1718, 300);
        view.ContactUs.Object.Active = false;
        view.PlayerId = screen.Text("PlayerId", "", TextSize.Label).At(90, 1830, 900, 44);
        return screen;
    }
}
