namespace Pictaro.App;

/// <summary>
/// This version is too old to play with others. A stranger's server may say so of any, and must not be the one that has
/// the new version: there the popup itself tells where to get it.
/// </summary>
public sealed class ForceUpdatePopup : InfoPopup
{
    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent)
    {
        var id = AppSettings.IsElsewhere ? "force_update_elsewhere" : "force_update";
        var popup = Build<ForceUpdatePopup>(parent, id, "point");
        popup.Get<ForceUpdatePopup>()!.canAndroidBackClose = false;
        return popup;
    }

    protected override void OnButtonClick()
    {
        if (AppSettings.IsElsewhere) Engine.Quit();
        else Engine.OpenAddress(GameConstants.StoreUrl);
    }
}
