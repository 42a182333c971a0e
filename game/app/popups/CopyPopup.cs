namespace Pictaro.App;

/// <summary>A line that the player needs in another program, and a button that copies it.</summary>
public sealed class CopyPopup : Popup
{
    public const string Id = "copy_line";

    string line = "";
    TextGraphic text = null!, shown = null!;
    PushButton copy = null!;

    /// <summary>It may be the only way on from another one, such as the page where a deletion is taken back.</summary>
    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Message("CopyPopup", "", "point");
        var view = popup.Object.Add<CopyPopup>();
        view.text = popup.Paragraph("Text", "", TextSize.Head);
        var paper = popup.Column("Line", 0, new(28, 28, 20, 20));
        var ground = paper.Object.Add<Panel>();
        ground.Color = Theme.Field;
        ground.Radius = Theme.BlockRadius;
        view.shown = paper.Paragraph("Text", "", TextSize.Label);
        popup.Button("Okay", T("Okay"), Tone.Pale, clicked: () => view.Hide(false));
        view.copy = popup.Button("Copy", "", clicked: view.OnCopy);
        return popup.Object;
    }

    public static void Open(string text, string line) => PopupManager.Instance.Show(Id, [text, line]);

    /// <summary>For an address that no program here has opened.</summary>
    public static void OfferAddress(string address) => Open(T("Open_By_Hand"), address);

    public override bool Takes(object?[] values) => values is [string, string];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [string about, string copied])
        {
            text.Text = about;
            line = copied;
            shown.Text = TextGraphic.EscapePath(line);
            copy.Text = T("Copy");
        }
        return base.Show(inData, callback);
    }

    void OnCopy()
    {
        Engine.Clipboard = line;
        copy.Text = T("text_CopyToClipboardToast_Text");
    }
}
