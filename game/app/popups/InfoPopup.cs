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

/// <summary>The other player has ended the game.</summary>
public sealed class GameAlreadyDeleted : InfoPopup
{
    public static SceneObject Build(SceneObject parent) =>
        Build<GameAlreadyDeleted>(parent, "gameAlreadyDeleted", "oops");

    protected override void OnButtonClick()
    {
        GameStateManager.Home(checkForPopups: true);
        Hide(true);
    }
}

/// <summary>
/// The back end has refused a change. Where the way home would cost the player something, it takes a text that says
/// so, and offers to stay.
/// </summary>
public sealed class InvalidTxBlobUpdatePopup : InfoPopup
{
    TextGraphic message = null!;
    PushButton home = null!, stay = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = Build<InvalidTxBlobUpdatePopup>(parent, "invalid_tx_blob_update", "oops");
        var view = popup.Get<InvalidTxBlobUpdatePopup>()!;
        view.message = popup.Find("Box/Text")!.Get<TextGraphic>()!;
        view.home = popup.Find("Buttons/Button")!.Get<PushButton>()!;
        view.stay = popup.Get<PopupBox>()!.Button("Stay", T("exitGame_stay"), clicked: () => view.Hide(true));
        view.stay.Object.Active = false;
        return popup;
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        var reasonToStay = inData?.FirstOrDefault() as string;
        message.Text = reasonToStay ?? T("invalid_tx_blob_update_text");
        stay.Object.Active = reasonToStay != null;
        home.Tone = reasonToStay == null ? Tone.Jade : Tone.Pale;
        CvTrackManager.Instance.LogCounter("dialog_box", 1, "server_error", "view");
        return base.Show(inData, callback);
    }

    protected override void OnButtonClick()
    {
        GameStateManager.Home(checkForPopups: true);
        Hide(true);
    }
}

/// <summary>The same player has started the game elsewhere. Going on here takes it back.</summary>
public sealed class MultiDevicePlayPopup : InfoPopup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = Build<MultiDevicePlayPopup>(parent, "Multideviceplay", "think");
        popup.Get<MultiDevicePlayPopup>()!.canAndroidBackClose = false;
        return popup;
    }

    protected override void OnButtonClick() => Bootstrap.Reload();
}

/// <summary>This version is too old to play with others.</summary>
public sealed class ForceUpdatePopup : InfoPopup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = Build<ForceUpdatePopup>(parent, "force_update", "point");
        popup.Get<ForceUpdatePopup>()!.canAndroidBackClose = false;
        return popup;
    }

    protected override void OnButtonClick() => Engine.OpenAddress(GameConstants.StoreUrl);
}

/// <summary>Keeps the player from pressing anything for a moment, and shows nothing.</summary>
public sealed class InputBlocker : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var blocker = parent.Group("InputBlocker");
        blocker.Add<HitArea>();
        blocker.Add<InputBlocker>().canAndroidBackClose = false;
        return blocker;
    }
}
