namespace Pictaro.App;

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
