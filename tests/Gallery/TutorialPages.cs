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
        ["tutorial-right"] = page => OnTools(page, "Send", "drawing_ftue_step3"),
        ["tutorial-tab"] = page => OnHome(page, "Tabs/Events", "art_book_unlock_step0", true),
        ["tutorial-middle"] = page => OnHome(page, "Jonas", "homescreen_step0", false),
        ["tutorial-free"] = OnPaper,
        ["tutorial-top"] = page => OnHome(page, "Settings", "artbook_feature_info_text", true),
    };

    static void OnPaper(SceneObject page)
    {
        Pages.All["tools"](page);
        var paper = page.Panel("Paper", Theme.White, 0).At(0, 252, 1080, 960).Object;
        Engine.Post(() => FTUELayerScreen.Build(page).ShowFree(paper, Step("bottom"), "drawing_ftue_step2"));
    }

    static void OnTools(SceneObject page, string name, string text)
    {
        Pages.All["tools"](page);
        Show(page, name, text, true);
    }

    static void OnHome(SceneObject page, string path, string text, bool isButton)
    {
        Pages.All["home"](page);
        Show(page, path, text, isButton);
    }

    static void Show(SceneObject page, string path, string text, bool isButton) => Engine.Post(() =>
    {
        var target = page.Find(path)!;
        FTUELayerScreen.Build(page).Show(target, isButton ? target.Get<CvSelectable>() : null, Step("top"), text, () => { }, () => { });
    });

    static FTUEFlowStep Step(string mascotPosition) =>
        FTUEFlowModel.ParseFTUEFlows($$"""{"ftue": [{"id": "a", "steps": [{"mascotPosition": "{{mascotPosition}}"}]}]}""").Single().Steps[0];
}
