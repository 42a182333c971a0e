namespace Pictaro.App;

/// <summary>Why the game cannot start. Each has a text of its name that says what to do.</summary>
public enum StartProblem
{
    ProfileInUse, InUseBeforeVisit, NoPlaceForData, DataUnusable, NewerData, DataInUse, OthersBackEnd, BackEndSilent,
    ServerSilent, WrongAddress, OtherVersion, OlderAtWork, GameFailed,
}

/// <summary>Stands in place of the game, for whoever has started it without a terminal.</summary>
public static class StartProblemScreen
{
    const string SceneName = "Scenes/Problem", SearchName = "Scenes/Search";

    /// <summary>What is wrong and what to do about it, for the window and the terminal alike.</summary>
    public static string Describe(StartProblem problem, string subject) => T("start_problem_" + problem, subject);

    /// <summary>For as long as it is not known yet whether there is a problem.</summary>
    public static void ShowSearch()
    {
        Scene.Register(SearchName, () => LoadingScreen.BuildGround(CanvasRoot.Root));
        Scene.Load(SearchName);
    }

    public static void Show(StartProblem problem, string subject, Action? tryAgain)
    {
        var text = Describe(problem, subject);
        if (problem == StartProblem.ServerSilent) text += "\n" + T("start_problem_waits");
        Scene.Register(SceneName, () => Build(CanvasRoot.Root, text, tryAgain));
        Scene.Load(SceneName);
    }

    public static void Build(SceneObject parent, string text, Action? tryAgain)
    {
        parent.Backdrop("Backdrop", Tone.Sun, 1220);
        var popup = parent.Popup("StartProblem", Tone.Ink, T("start_problem_title"), "oops");
        popup.Paragraph("Text", text);
        popup.Button("Quit", T("start_problem_quit"), tryAgain == null ? Tone.Jade : Tone.Pale, clicked: Engine.Quit);
        if (tryAgain != null) popup.Button("TryAgain", T("start_problem_try_again"), clicked: () => tryAgain());
    }
}
