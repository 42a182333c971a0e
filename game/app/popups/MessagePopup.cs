namespace Pictaro.App;

/// <summary>Bad news and a button that closes it. Takes its title, its text and that of its button.</summary>
public abstract class MessagePopup : Popup
{
    TextGraphic title = null!, text = null!;
    PushButton button = null!;

    /// <summary>With the texts that it has until it is given others.</summary>
    protected static SceneObject Build<TPopup>(SceneObject parent, Tone tone, string title, string text, string button)
        where TPopup : MessagePopup, new()
    {
        var popup = parent.Popup(typeof(TPopup).Name, tone, title, "oops");
        var view = popup.Object.Add<TPopup>();
        view.title = popup.Title!;
        view.text = popup.Paragraph("Text", text);
        view.button = popup.Button("Okay", button, clicked: () => view.Hide(false));
        return popup.Object;
    }

    public override bool Takes(object?[] values) => values is [_, _, _];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [var heading, var message, var label, ..])
        {
            title.Text = $"{heading}";
            text.Text = $"{message}";
            button.Text = $"{label}";
        }
        return base.Show(inData, callback);
    }
}
