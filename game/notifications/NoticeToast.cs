namespace Pictaro.Notifications;

/// <summary>
/// A notice at the top of the window, with the mascot's wave, a title and a line. A click takes it up.
/// </summary>
public sealed class NoticeToast : Component
{
    /// <summary>It fits between the corners of a page's top, where the way back and the settings are.</summary>
    const float Width = 744;
    const float Height = 184, Top = 14, Side = 20, PictureSize = 96, Fade = 0.25f;

    CanvasGroup group = null!;
    TextGraphic title = null!, line = null!;
    Tween? fading;

    public event Action? Clicked;

    /// <summary>On an object that is always active; the toast is its child.</summary>
    public static SceneObject Build(SceneObject parent)
    {
        var root = parent.Group("Notice");
        var view = root.Add<NoticeToast>();
        var toast = root.CardButton("Toast", Tone.Ink, Width, Height, clicked: () => view.Clicked?.Invoke())
            .Pin(Alignment.UpperCenter, 0, Top);
        toast.Block.HasLight = false;
        view.group = toast.Object.Add<CanvasGroup>();
        const float left = Side + PictureSize + Side, width = Width - left - Side;
        toast.Image("Mascot", "mascot-wave", PictureSize, PictureSize).At(Side, 38);
        // A stranger's server may send a text that would cover the page.
        var room = toast.Group("Room");
        room.Add<Clip>();
        var lines = room.Column("Lines", 0).Sized(width, null).Hug(height: true).Pin(Alignment.MiddleLeft, left);
        view.title = lines.Paragraph("Title", "", TextSize.Text, Theme.White, Alignment.MiddleLeft).Sized(width, null);
        view.title.Weight = FontWeight.Bold;
        view.line = lines.Paragraph("Text", "", TextSize.Label, Theme.White, Alignment.MiddleLeft).Sized(width, null);
        toast.Object.Active = false;
        return root;
    }

    /// <summary>Both may hold the name of a player, so nothing in them counts as a tag.</summary>
    public void Show(string heading, string text)
    {
        title.Text = TextGraphic.Escape(heading);
        line.Text = TextGraphic.Escape(text);
        group.Object.Active = true;
        // A click that comes so soon was meant for what lies below.
        group.BlocksPointer = false;
        group.Alpha = 0;
        fading?.Kill();
        fading = Tween.Fade(group, 1, PopupBox.ReadingTime).Then(() => group.BlocksPointer = true);
    }

    public void Hide()
    {
        group.BlocksPointer = false;
        fading?.Kill();
        fading = Tween.Fade(group, 0, Fade).Then(() => group.Object.Active = false);
    }
}
