using Corvane.Runtime;
using Pictaro.App;
using Vaelo;
using static Pictaro.App.Texts;

namespace Gallery;

/// <summary>Popups that have no words until somebody shows them.</summary>
static class NoticePages
{
    const string News = """
        {"title": {"en_us": "New words"}, "subtext": {"en_us": "Fifty new things are waiting to be drawn."}}
        """;

    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["drawing-shared"] = _ => ShareUtil.TellPlace(),
        ["generic_info"] = _ => Show("generic_info", T("DrawingBlob_Size_Reached"), T("Okay")),
        ["DynamicPopup"] = _ => Show("DynamicPopup", DynamicPopupData.Parse(new JsonReader(News))),
        ["authenticationErrorPopUp"] = _ => Show("authenticationErrorPopUp", T("Email_Auth_NoResult")),
        ["marketing_opt"] = _ => Show("marketing_opt", "mia@example.org"),
        ["welcome_popup"] = _ => Show("welcome_popup", "mia@example.org"),
    };

    static void Show(string id, params object?[] values) => Engine.Post(() => PopupManager.Instance.Show(id, values));
}
