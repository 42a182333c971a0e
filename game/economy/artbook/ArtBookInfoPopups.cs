/*
 * Builds the popups that explain the art book, its credits, and its badges and frames.
 * ArtBookFeatureInfoPopup serves both as the announcement that the art book has opened and as
 * plain help: Ask passes two flags to Show, which sets texts, counting and the back button by
 * them, and the way it is hidden becomes the answer. The other popups share one private Build and
 * only close. All of them draw their row of pictures with AddWay.
 */
namespace Pictaro.Economy;

/// <summary>Explains the art book.</summary>
public sealed class ArtBookFeatureInfoPopup : Popup
{
    public const string Id = "artbook_feature_info";

    TextGraphic title = null!;
    PushButton button = null!;
    bool isUnlockTriggered;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("ArtBookFeatureInfoPopup", Tone.Jade, T("artbook_feature_info_title"), "cheer",
            closable: true);
        var view = popup.Object.Add<ArtBookFeatureInfoPopup>();
        view.title = popup.Title!;
        // Hide gets true here and false from the button, which is how Ask tells closing from going
        // on.
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        popup.AddWay("category-animals", ArtBookBlocks.Drop, "badge-animals-3");
        popup.Paragraph("Text", T("artbook_feature_info_text"));
        view.button = popup.Button("Okay", T("art_book_got_it"), clicked: view.OnAssertClick);
        return popup.Object;
    }

    /// <summary>Whether the player wants to go on.</summary>
    /// <param name="hasOpened">It has just opened.</param>
    public static async Task<bool> Ask(bool hasOpened, bool canBackClose = true) =>
        !(await PopupManager.Instance.ShowAndWait(Id, hasOpened, canBackClose)).Cancelled;

    /// <summary>
    /// The order is that of Ask: hasOpened, then canBackClose. Show reads them by position.
    /// </summary>
    public override bool Takes(object?[] values) => values is [bool, bool];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Only a leading true makes it the announcement. Null data gives plain help that the back
        // button can close, while [true, false], as Introduce sends it, gives the announcement
        // without the back button.
        isUnlockTriggered = inData is [true, ..];
        canAndroidBackClose = inData is not [_, false];
        // Set at each showing, because an earlier one may have left the texts of the other kind.
        title.Text = T(isUnlockTriggered ? "artbook_feature_info_congratulations" : "artbook_feature_info_title");
        button.Text = T(isUnlockTriggered ? "art_book_lets_go" : "art_book_got_it");
        if (isUnlockTriggered)
        {
            ArtBookBlocks.Count("motd", "introMOTD", "view");
            CvTrackManager.Instance.LogMilestone("artmastery", "ftue_mastery_intro_start");
        }
        return base.Show(inData, callback);
    }

    /// <summary>
    /// Counts by the flag from the last Show: a click for the announcement, a close for the help.
    /// </summary>
    void OnAssertClick()
    {
        if (isUnlockTriggered) ArtBookBlocks.Count("motd", "introMOTD", "click");
        else ArtBookBlocks.Count("motd", "helpMOTD", "close");
        Hide(false);
    }
}

/// <summary>The popups that only explain.</summary>
static class ArtBookInfoPopups
{
    public static SceneObject BuildCreditsInfo(SceneObject parent) =>
        Build(parent, "ArtBookCreditsInfoPopup", "artbook_credits_info", "tool-pencil", ArtBookBlocks.Drop,
            "token-gift");

    public static SceneObject BuildBadgesAndFrames(SceneObject parent) =>
        Build(parent, "BadgesAndFramesPopup", "badges_and_frames", "tab-art-book", "badge-sea-3", "frame-leaves");

    /// <summary>Pictures with arrows between them: one thing leads to the next.</summary>
    public static void AddWay(this PopupBox popup, params string[] sprites)
    {
        var row = popup.Row("Way", 28).Sized(null, 200);
        foreach (var (place, sprite) in sprites.Index())
        {
            // An arrow stands before each picture but the first, so three sprites give two arrows.
            if (place > 0) row.Icon("Arrow", "icon-next", 48, Theme.Soft);
            row.Image("Picture", sprite, 176, 176);
        }
    }

    /// <summary>
    /// The value of texts is a prefix: "badges_and_frames" leads to "badges_and_frames_title" and
    /// "badges_and_frames_text".
    /// </summary>
    static SceneObject Build(SceneObject parent, string name, string texts, params string[] sprites)
    {
        var popup = parent.Popup(name, Tone.Ink, T(texts + "_title"), "point");
        var view = popup.Object.Add<Popup>();
        popup.AddWay(sprites);
        popup.Paragraph("Text", T(texts + "_text"));
        popup.Button("Okay", T("art_book_got_it"), clicked: () => view.Hide(false));
        return popup.Object;
    }
}
