/*
 * Opens popups whose text comes from the caller, each with a sample that fits it. The entries
 * ignore the page they are given, and most of them go through Show, which posts the opening
 * instead of doing it within the call. Two pages share the same piece of JSON, one of them with a
 * much longer text.
 */
using Corvane.Runtime;
using Pictaro.Account;
using Pictaro.App;
using Vaelo;
using static Pictaro.App.Texts;

namespace Gallery;

/// <summary>Popups that have no words until somebody shows them.</summary>
static class NoticePages
{
    /// <summary>
    /// Each text is keyed by language. The long page searches for "Fifty", so without that word it
    /// would be no longer than the other.
    /// </summary>
    const string News = """
        {"title": {"en_us": "New words"}, "subtext": {"en_us": "Fifty new things are waiting to be drawn."}}
        """;

    /// <summary>
    /// The long text puts 150 times 12 characters, 1,800 in all, before "Fifty", to try a popup
    /// with more than a few lines.
    /// </summary>
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["drawing-shared"] = _ => ShareUtil.TellPlace(isSaved: true),
        ["copy_line"] = _ => Show(() => CopyPopup.Open(T("Referral_Closed"),
            "dotnet \"/home/mia/games/pictaro/desktop/bin/Debug/net10.0/Pictaro.Desktop.dll\" serve --open")),
        ["copy_line-address"] = _ => Show(() => CopyPopup.OfferAddress("http://127.0.0.1:8889/web/terms?language=en")),
        ["DynamicPopup-long"] = _ => Show(() => DynamicPopup.Open(DynamicPopupData.Parse(new JsonReader(
            News.Replace("Fifty", string.Concat(Enumerable.Repeat("Hear, hear! ", 150)) + "Fifty")))!)),
        ["generic_info"] = _ => Show(() => GenericInfoPopup.Open(T("DrawingBlob_Size_Reached"))),
        ["DynamicPopup"] = _ => Show(() => DynamicPopup.Open(DynamicPopupData.Parse(new JsonReader(News))!)),
        ["authenticationErrorPopUp"] = _ =>
            Show(() => AuthenticationErrorPopUp.Open(T("Email_Auth_NoResult"), default, (_, _) => { })),
        ["marketing_opt"] = _ => Show(() => MarketingOptPopup.Ask("mia@example.org")),
        ["welcome_popup"] = _ => Show(() => WelcomePopup.Ask("mia@example.org")),
    };

    static void Show(Action open) => Engine.Post(open);
}
