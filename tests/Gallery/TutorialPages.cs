/*
 * Shows single tutorial steps over finished screens. An entry of the table first runs the "tools"
 * or "home" builder from Pages.All and only then posts the step, because the step needs its target
 * to stand on the screen already. Home steps are posted twice, once in OnHome and once more in
 * Show.
 */
using Corvane.Ui;
using Pictaro.App;
using Vaelo;

namespace Gallery;

/// <summary>Steps of tutorials about things in all parts of the screen.</summary>
static class TutorialPages
{
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["tutorial"] = page => OnTools(page, "Pencil", "drawing_ftue_step0"),
        ["tutorial-right"] = page => OnTools(page, "Send", "drawing_ftue_step4"),
        ["tutorial-tab"] = page => OnHome(page, "TabBar/ArtBook", "art_book_unlock_step0", true),
        ["tutorial-middle"] = page => OnHome(page, "FirstGame", "homescreen_step0", false),
        ["tutorial-free"] = OnPaper,
        ["tutorial-top"] = page => OnHome(page, "Home/TopBar/Settings", "artbook_feature_info_text", true),
    };

    static void OnPaper(SceneObject page)
    {
        Pages.All["tools"](page);
        var paper = page.Panel("Paper", Theme.White, 0).At(0, 252, 1080, 960).Object;
        Engine.Post(() => FTUELayerScreen.Build(page).ShowFree(paper, Step("bottom"), "drawing_ftue_step3"));
    }

    static void OnTools(SceneObject page, string name, string text)
    {
        Pages.All["tools"](page);
        Show(name, text, true);
    }

    /// <summary>
    /// With isButton false, Show hands over no selectable, as for "FirstGame".
    /// </summary>
    static void OnHome(SceneObject page, string path, string text, bool isButton)
    {
        Pages.All["home"](page);
        // Its lists are filled in the next frame.
        Engine.Post(() => Show(path, text, isButton));
    }

    /// <summary>
    /// The path is looked up from the canvas root when the posted action runs, so it must match the
    /// names of the built objects.
    /// </summary>
    static void Show(string path, string text, bool isButton) => Engine.Post(() =>
    {
        var target = CanvasRoot.Root.Find(path)!;
        FTUELayerScreen.Build(UICanvasRoot.Instance.PopupContainer)
            .Show(target, isButton ? target.Get<CvSelectable>() : null, Step("top"), text, () => { }, () => { });
    });

    /// <summary>
    /// Goes through the real flow parser, so what the JSON leaves out is filled in as for a real
    /// flow.
    /// </summary>
    static FTUEFlowStep Step(string mascotPosition) =>
        FTUEFlowModel.ParseFTUEFlows($$"""{"ftue": [{"id": "a", "steps": [{"mascotPosition": "{{mascotPosition}}"}]}]}""").Single().Steps[0];
}
