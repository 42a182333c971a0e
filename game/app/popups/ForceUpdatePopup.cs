namespace Pictaro.App;

/// <summary>This version is too old to play with others.</summary>
public sealed class ForceUpdatePopup : InfoPopup
{
    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = Build<ForceUpdatePopup>(parent, "force_update", "point");
        popup.Get<ForceUpdatePopup>()!.canAndroidBackClose = false;
        return popup;
    }

    protected override void OnButtonClick() => Engine.OpenAddress(GameConstants.StoreUrl);
}
