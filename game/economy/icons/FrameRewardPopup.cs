/*
 * Builds a popup with one row of framed portraits and fills it anew whenever it is shown. Open
 * hands the list of frames to the popup manager under Id, and Takes accepts exactly that shape:
 * one value that is a list of frames. Show writes the text and the portraits before it calls the
 * base, so the contents stand by then. The accept button leads on to the frames of the collection
 * and then hides the popup.
 */
namespace Pictaro.Economy;

/// <summary>Shows the frames that the art book has just brought.</summary>
public sealed class FrameRewardPopup : Popup
{
    public const string Id = "frames_reward";

    TextGraphic info = null!;
    SceneObject frameMenu = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("FrameRewardPopup", Tone.Sun, T("frames_reward_title"), "cheer", closable: true);
        var view = popup.Object.Add<FrameRewardPopup>();
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        view.frameMenu = popup.Row("Frames", 36).Sized(null, 300).Object;
        view.info = popup.Paragraph("Text", "");
        popup.Button("Accept", T("frames_reward_button"), icon: "icon-frame", clicked: view.GoToProfileScreen);
        return popup.Object;
    }

    public static Task Open(IReadOnlyList<FrameIcon> frames) => PopupManager.Instance.ShowAndWait(Id, frames);

    public override bool Takes(object?[] values) => values is [IReadOnlyList<FrameIcon>];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Data that is missing or of another type counts as an empty list, which leaves the row
        // without portraits.
        var frames = inData?.FirstOrDefault() as IReadOnlyList<FrameIcon> ?? [];
        var completed = ArtBookManager.Instance.GetNumberOfCategoriesCompleted();
        info.Text = T("frame_reward_info", completed, Counted("art_book_category", completed));
        frameMenu.DestroyChildren();
        // The portraits share 840 units and each gives up 36 for the gap: three frames get 840 / 3
        // - 36 = 244 each, while one or two stop at 260.
        var size = MathF.Min(260, 840f / Math.Max(1, frames.Count) - 36);
        foreach (var frame in frames)
            frameMenu.Portrait(frame.Icon, size, frame: frame.Icon)
                .Show(FriendManager.Instance.GetProfilePic(LambdaService.PlayerId));
        ArtBookBlocks.Count("tiercomplete", "framerewarddialog", "view",
            variety: string.Join(',', frames.Select(frame => frame.Icon + ":1;")));
        return base.Show(inData, callback);
    }

    protected override void OnShowing(object?[]? inData) => Celebrate();

    void GoToProfileScreen()
    {
        ArtBookBlocks.GoToCollection(frames: true);
        ArtBookBlocks.Count("tiercomplete", "framerewarddialog", "accept");
        Hide(false);
    }
}
