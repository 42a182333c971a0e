namespace Pictaro.App;

/// <summary>A title, a message and one way on. The texts begin with the popup's id.</summary>
public abstract class InfoPopup : Popup
{
    protected abstract void OnButtonClick();

    protected static SceneObject Build<TPopup>(SceneObject parent, string id, string mascot)
        where TPopup : InfoPopup, new()
    {
        var popup = parent.Popup(typeof(TPopup).Name, Tone.Ink, T(id + "_title"), mascot);
        popup.Paragraph("Text", T(id + "_text"));
        var view = popup.Object.Add<TPopup>();
        popup.Button("Button", T(id + "_button"), clicked: view.OnButtonClick);
        return popup.Object;
    }
}
